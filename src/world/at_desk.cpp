/*
 * Decides in each frame whether the player uses fingers or a desk; touches are read first, so a
 * key or mouse movement in the same frame wins.
 */
#include "world/at_desk.h"

#include "engine/engine.h"

REGISTER_COMPONENT(AtDesk)

void AtDesk::Frame() {
    const Input& input = GetEngine().input;
    for (const TouchEvent& touch : input.Touches())
        if (touch.finger >= 0) is_ = false; // no key has such a finger
    is_ |= input.MouseMoved() != Vector2() || input.WasPressed(EMouseButton::Left);
    for (int key = 0; key <= static_cast<int>(EKey::F12); key++) is_ |= input.WasPressed(static_cast<EKey>(key));
}

bool AtDesk::Is(const Scenes& scenes) {
    auto* watching = scenes.FindFirst<AtDesk>();
    return watching && watching->is_;
}
