#pragma once

#include "engine/canvas/controls.h"
#include "engine/engine.h"

/// Calls back when the button is pressed, but not for the second of two quick taps. Use it for a button that pays at
/// once and then shows another price.
inline Subscription OnSinglePress(Button& button, std::function<void()> pay) {
    return button.onClick.Add([&button, pay = std::move(pay), pressedAt = -1.f]() mutable {
        const Clock& clock = button.GetEngine().clock;
        float now = clock.UnscaledTime(), quick = 0.3f + clock.UnscaledDeltaTime(); // a click may be a frame late
        if (now - std::exchange(pressedAt, now) >= quick) pay();
    });
}
