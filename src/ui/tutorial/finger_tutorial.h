// The finger that shows a new player where to press, and the dark around that place.
#pragma once

#include "engine/data/enums.h"
#include "engine/math/math.h"

class RectTransform;

/// The finger taps, or strokes upwards.
ENUM(EFingerAnimationType, MoveCenter, MoveUp)

class IFingerTutorialController {
public:
    virtual ~IFingerTutorialController() = default;
    /// Asks for its target's place in the world in every frame, and so follows it.
    virtual void Display(EFingerAnimationType animationType, std::function<Vector3()> targetPosition) = 0;
    virtual void Hide() = 0;
};

class IPointingBackgroundController {
public:
    virtual ~IPointingBackgroundController() = default;
    /// All but the target is darkened.
    virtual void Display(RectTransform& target) = 0;
    virtual void Hide() = 0;
};
