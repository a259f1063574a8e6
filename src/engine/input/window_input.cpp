/*
 * Translates window events into calls on the input and the device. Keys arrive as names and are
 * matched to `EKey` first; names without a match are dropped. Calls on the input only queue
 * events, so the game sees them in its next input phase.
 */
#include "engine/input/window_input.h"

#include "engine/data/text.h"

namespace {

/// Converts names such as "W", "1" or "Left Shift". Returns none for keys that the game does not use.
std::optional<EKey> KeyOf(std::string_view name) {
    if (name.size() == 1 && name[0] >= '0' && name[0] <= '9') return ParseEnum<EKey>(Format("Digit{0}", name));
    // Drops the side, so "Left Shift" and "Right Shift" are both `Shift`. The arrow "Left" has no
    // space and stays whole.
    if (size_t space = name.find(' '); space != name.npos) name.remove_prefix(space + 1);
    if (name == "Return") return EKey::Enter;
    if (name == "Ctrl") return EKey::Control;
    return ParseEnum<EKey>(name);
}

} // namespace

bool HandOn(std::span<const DisplayEvent> events, Input& input, IDevice& device) {
    bool open = true;
    for (const DisplayEvent& event : events) {
        switch (event.kind) {
            using enum DisplayEvent::Kind;
        // Only notes the wish to close; the remaining events are still passed on.
        case Quit: open = false; break;
        case Resized: {
            // Changes a copy of the current screen, which keeps its other values.
            ScreenInfo screen = device.Screen();
            screen.width = RoundToInt(event.position.x);
            screen.height = RoundToInt(event.position.y);
            device.Screen(screen);
            break;
        }
        case FocusGained: device.Focus(true); break;
        case FocusLost:
            input.LetGo();
            device.Focus(false);
            break;
        case KeyDown:
        case KeyUp:
            if (auto key = KeyOf(event.key)) input.Key(*key, event.kind == KeyDown);
            break;
        case KeyNamed:
            if (auto key = KeyOf(event.key)) input.Name(*key, event.name);
            break;
        case MouseMoved: input.MouseMove(event.position, event.moved); break;
        case MouseDown:
        case MouseUp:
            // Moves the cursor first, so that a touch begins or ends where the click happened. The
            // movement is zero, as none is reported here.
            input.MouseMove(event.position, {});
            // The numbers 0 to 2 match the order of `EMouseButton`; higher ones have no entry
            // there.
            if (event.number <= 2) input.MouseButton(static_cast<EMouseButton>(event.number), event.kind == MouseDown);
            break;
        case Wheel: input.Wheel(event.moved.y); break;
        case FingerDown: input.Touch(event.number, ETouchPhase::Down, event.position); break;
        case FingerMoved: input.Touch(event.number, ETouchPhase::Move, event.position); break;
        case FingerUp: input.Touch(event.number, ETouchPhase::Up, event.position); break;
        }
    }
    return open;
}
