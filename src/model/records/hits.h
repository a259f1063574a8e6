// Where a hit or a touch met an object.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/ref.h"

class Transform;

struct InteractedInfo {
    Vector3 HitPoint, HitNormal;
    float Distance = -1;     // -1: unknown
    int64_t ObjectHash = -1; // -1: not an object that is linked to an entity
    Ref<::Transform> Transform;
};

struct AttackInfo {
    Vector3 ShotDirection;
    float AttackDamage = 0;
    std::optional<::InteractedInfo> InteractedInfo;
};
