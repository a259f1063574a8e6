// The finger that shows new players where to tap, and the darkened screen around that place.
#pragma once

#include "engine/data/enums.h"
#include "engine/interface.h"
#include "engine/math/math.h"

class RectTransform;

/// The finger taps, or swipes upwards.
ENUM(EFingerAnimationType, MoveCenter, MoveUp)

struct IFingerTutorialController : Interface {
    /// Follows the target: `targetPosition` is called in every frame.
    virtual void Display(EFingerAnimationType animationType, std::function<Vector3()> targetPosition) = 0;
    virtual void Hide() = 0;
};

struct IPointingBackgroundController : Interface {
    /// Darkens everything except the target.
    virtual void Display(RectTransform& target) = 0;
    virtual void Hide() = 0;
};
