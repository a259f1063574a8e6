// Keys or fingers: words and pictures that tell the player what to press follow what he plays with.
#pragma once

#include "engine/scene/scene_object.h"

/// Stands on a canvas and watches what the player touches.
class AtDesk final : public Component, public IFrameHook {
public:
    void Frame() override;
    /// Whether he was last seen at a keyboard or a mouse.
    bool Is() const { return is_; }
    /// Where nobody watches he has fingers.
    static bool Is(const Scenes& scenes);

private:
    bool is_ = true;
};
