// What the player looks at.
#pragma once

#include "engine/math/math.h"

class IDetectInteractableService {
public:
    virtual ~IDetectInteractableService() = default;
    virtual float RayCastDistance() const = 0;
    virtual void RayCastDistance(float distance) = 0;
    /// Whether something that can be used is in sight.
    virtual bool Detect(const Vector3& position, const Vector3& lookDirection) = 0;
};

/// What an attack would hit.
class IDetectTargetService {
public:
    virtual ~IDetectTargetService() = default;
    virtual bool Detect(const Vector3& position, const Vector3& lookDirection) = 0;
    virtual void RemoveFocusing() = 0;
};
