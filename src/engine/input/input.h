// Keys, mouse and fingers.
#pragma once

#include "engine/data/enums.h"
#include "engine/math/math.h"
#include "engine/time/frame_loop.h"

#include <map>
#include <variant>

ENUM(EKey, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, Digit0, Digit1, Digit2, Digit3,
     Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Tab, Space, Enter, Escape, Backspace, Shift, Control, Alt, Left,
     Right, Up, Down, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12)
ENUM(EMouseButton, Left, Right, Middle)
ENUM(ETouchPhase, Down, Move, Up, Lost) // Lost: ended by the system, for example by a phone call

/// An event from a finger, or from the left mouse button. Positions are in pixels from the lower left corner of the
/// screen.
struct TouchEvent {
    int finger;
    ETouchPhase phase;
    Vector2 position;
};

/// A window, a test or a scenario can report events at any time. They take effect in the next `EPhase::Input`.
class Input {
public:
    explicit Input(FrameLoop& loop) : take_(loop.On(EPhase::Input, [this] { Take(); })) {}

    // --- reporting events ---

    void Key(EKey key, bool down) { coming_.push_back(KeyEvent{key, down}); }
    void MouseButton(EMouseButton button, bool down) { coming_.push_back(ButtonEvent{button, down}); }
    /// Takes both the position of the cursor and the movement of the mouse, as a locked cursor does not move.
    void MouseMove(Vector2 position, Vector2 moved) { coming_.push_back(MoveEvent{position, moved}); }
    void Wheel(float notches) { coming_.push_back(notches); }
    void Touch(int finger, ETouchPhase phase, Vector2 position) {
        coming_.push_back(TouchEvent{finger, phase, position});
    }
    /// Releases all keys, buttons and fingers. Use this when the window loses the focus, or when the phone rings.
    void LetGo() { coming_.push_back(LetGoEvent{}); }
    void Name(EKey key, std::string written) { names_[key] = std::move(written); }

    // --- reading the state ---

    bool IsHeld(EKey key) const { return keys_[static_cast<size_t>(key)].held || WasPressed(key); }
    /// Whether the key was pressed in this frame.
    bool WasPressed(EKey key) const { return keys_[static_cast<size_t>(key)].pressed; }
    bool IsHeld(EMouseButton button) const { return buttons_[static_cast<size_t>(button)].held || WasPressed(button); }
    bool WasPressed(EMouseButton button) const { return buttons_[static_cast<size_t>(button)].pressed; }

    /// Returns the letter on a key. An `EKey` is a position on an American keyboard: `EKey::W` is "Z" on a French one.
    std::string NameOn(EKey key) const {
        auto known = names_.find(key);
        return known == names_.end() ? std::string(NameOf(key)) : known->second;
    }
    /// Returns the text with "{W}", or any other key in braces, replaced by what is written on that key.
    std::string Spell(std::string text) const;

    Vector2 MousePosition() const { return mouse_; }
    /// In pixels to the right and up, in this frame.
    Vector2 MouseMoved() const { return mouseMoved_; }
    /// In notches away from the user, in this frame.
    float WheelMoved() const { return wheelMoved_; }

    /// A locked cursor stays in the window, and cannot press anything on the canvas.
    bool CursorLocked() const { return cursorLocked_; }
    void CursorLocked(bool locked) { cursorLocked_ = locked; }
    bool CursorVisible() const { return cursorVisible_; }
    void CursorVisible(bool visible) { cursorVisible_ = visible; }

    /// The touches of this frame, in order. The mouse is finger −1.
    const std::vector<TouchEvent>& Touches() const { return touches_; }

    /// Whether the player last used a keyboard or a mouse, not a touch screen.
    bool IsAtDesk() const { return isAtDesk_; }

private:
    struct KeyEvent {
        EKey key;
        bool down;
    };
    struct ButtonEvent {
        EMouseButton button;
        bool down;
    };
    struct MoveEvent {
        Vector2 position, moved;
    };
    struct LetGoEvent {};
    struct Switch {
        bool held = false, pressed = false;
        void Turn(bool down) {
            pressed |= down && !held;
            held = down;
        }
    };

    void Take();
    void Take(const TouchEvent& touch);

    std::vector<std::variant<KeyEvent, ButtonEvent, MoveEvent, float, TouchEvent, LetGoEvent>> coming_;
    std::array<Switch, static_cast<size_t>(EKey::F12) + 1> keys_;
    std::array<Switch, static_cast<size_t>(EMouseButton::Middle) + 1> buttons_;
    Vector2 mouse_, mouseMoved_;
    float wheelMoved_ = 0;
    bool cursorLocked_ = false, cursorVisible_ = true, isAtDesk_ = true;
    std::vector<TouchEvent> touches_;
    std::map<int, Vector2> fingers_; // positions of the fingers on the screen
    std::map<EKey, std::string> names_;
    Subscription take_;
};
