// The point where a hit or a touch met an object.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/ref.h"

class Transform;

struct InteractedInfo {
    Vector3 HitPoint, HitNormal;
    float Distance = -1; // -1: unknown
    Ref<::Transform> Transform;
};

struct AttackInfo {
    Vector3 ShotDirection;
    float AttackDamage = 0;
    std::optional<::InteractedInfo> InteractedInfo;
};
