#pragma once

#include "engine/scene/component.h"

/// Turns its object with the mouse while the right button is held. For developers.
class CameraRotation final : public Component, public IFrameHook {
public:
    void Frame() override;
    DERIVED_FIELDS(CameraRotation, Component, sensitivity_, maxVertical_, minVertical_)

private:
    float sensitivity_ = 1, maxVertical_ = 85, minVertical_ = -85; // degrees per pixel, and limits in degrees
    float angleVertical_ = 0, angleHorizontal_ = 0;
};
