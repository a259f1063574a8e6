/*
 * Turns reported events into the state that the game reads during one frame. Reports only wait in
 * `coming_`; at the input phase, `Take()` clears what belonged to the last frame and replays them
 * in order. The left mouse button and the cursor also go through `Take(const TouchEvent&)`, so
 * mouse and fingers share the same rules and the same list.
 */
#include "engine/input/input.h"

namespace {

template <class... Cases>
struct Match : Cases... {
    using Cases::operator()...;
};
template <class... Cases>
Match(Cases...) -> Match<Cases...>; // clang 14 needs this line

constexpr int Mouse = -1;

} // namespace

std::string Input::Spell(std::string text) const {
    // An unknown word only loses its braces: "{Foo}" becomes "Foo". The search goes on one
    // character further, so a replacement that itself begins with a brace is not replaced again.
    for (size_t open = 0; (open = text.find('{', open)) != text.npos; open++) {
        std::string word = text.substr(open + 1, text.find('}', open) - open - 1);
        auto key = ParseEnum<EKey>(word);
        text.replace(open, word.size() + 2, key ? NameOn(*key) : word);
    }
    return text;
}

void Input::Take() {
    // Only `pressed` is cleared; `held` has to last until a release or a `LetGoEvent`.
    for (auto& key : keys_) key.pressed = false;
    for (auto& button : buttons_) button.pressed = false;
    mouseMoved_ = {};
    wheelMoved_ = 0;
    touches_.clear();

    for (auto& event : std::exchange(coming_, {})) {
        std::visit(Match{[&](const KeyEvent& e) {
                             keys_[static_cast<size_t>(e.key)].Turn(e.down);
                             isAtDesk_ = true;
                         },
                         [&](const ButtonEvent& e) {
                             buttons_[static_cast<size_t>(e.button)].Turn(e.down);
                             isAtDesk_ = true;
                             if (e.button != EMouseButton::Left) return;
                             // The release is passed on even if the cursor is locked by now, or a
                             // touch begun earlier would never end. Without such a touch, it is
                             // dropped below.
                             if (!e.down) Take(TouchEvent{Mouse, ETouchPhase::Up, mouse_});
                             else if (!cursorLocked_ && !fingers_.contains(Mouse))
                                 Take(TouchEvent{Mouse, ETouchPhase::Down, mouse_});
                         },
                         [&](const MoveEvent& e) {
                             mouse_ = e.position;
                             mouseMoved_ += e.moved;
                             // A position without movement, as sent along with a click, does not
                             // count as use of the mouse.
                             isAtDesk_ |= e.moved != Vector2();
                             Take(TouchEvent{Mouse, ETouchPhase::Move, mouse_});
                         },
                         [&](float notches) { wheelMoved_ += notches; }, [&](const TouchEvent& e) { Take(e); },
                         [&](LetGoEvent) {
                             for (auto& key : keys_) key.held = false;
                             for (auto& button : buttons_) button.held = false;
                             // Walks over a copy, because each `Lost` erases its finger from
                             // `fingers_`.
                             for (auto& [finger, place] : std::map(fingers_))
                                 Take(TouchEvent{finger, ETouchPhase::Lost, place});
                         }},
                   event);
    }
}

void Input::Take(const TouchEvent& touch) {
    if (touch.finger >= 0) isAtDesk_ = false; // the mouse is finger −1
    bool isKnown = fingers_.contains(touch.finger);
    if (!isKnown && touch.phase != ETouchPhase::Down) return; // no button is held, or `LetGo` has ended the touch
    if (touch.phase == ETouchPhase::Down || touch.phase == ETouchPhase::Move) fingers_[touch.finger] = touch.position;
    else fingers_.erase(touch.finger);
    // Joins successive movements of the same finger.
    if (touch.phase == ETouchPhase::Move && !touches_.empty()) {
        // Only the last entry is compared, so the order among several fingers is kept: moves of
        // fingers 1, 2, 1 stay three entries.
        TouchEvent& last = touches_.back();
        if (last.finger == touch.finger && last.phase == ETouchPhase::Move) {
            last.position = touch.position;
            return;
        }
    }
    touches_.push_back(touch);
}
