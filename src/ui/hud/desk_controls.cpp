// Keyboard and mouse play with fingers on the HUD, so that a desk needs no rules of its own.

#include "engine/engine.h"

namespace {

/// Of several objects the first one that a finger could touch.
struct DeskKey {
    EKey key{};
    std::vector<std::string> touches;
    FIELDS(DeskKey, key, touches)
};
struct DeskMouseButton {
    EMouseButton button{};
    std::vector<std::string> touches;
    FIELDS(DeskMouseButton, button, touches)
};

class DeskControls final : public Component, public IFrameHook {
    std::string stick, touchpad;
    EKey forward{}, left{}, back{}, right{};
    EKey mouse{}; // frees the mouse, and catches it again
    std::vector<DeskKey> keys;
    std::vector<DeskMouseButton> mouseButtons;

public:
    DERIVED_FIELDS(DeskControls, Component, stick, touchpad, forward, left, back, right, mouse, keys, mouseButtons)

    void Frame() override {
        Walk();
        Look();
        int finger = FirstKey;
        for (const DeskKey& key : keys) Press(finger++, key.touches, key.key);
        for (const DeskMouseButton& button : mouseButtons) {
            if (GetInput().CursorLocked()) Press(finger, button.touches, button.button); // else it is a finger itself
            else Up(finger);
            finger++;
        }
    }

private:
    static constexpr int Walking = 100, Looking = 101, FirstKey = 102; // fingers that no hand has

    Input& GetInput() const { return GetEngine().input; }
    bool IsDown(int finger) const { return fingers_.contains(finger); }
    void Down(int finger, Vector2 point) {
        fingers_[finger] = point;
        GetInput().Touch(finger, ETouchPhase::Down, point);
    }
    void Up(int finger) {
        if (auto found = fingers_.extract(finger)) GetInput().Touch(finger, ETouchPhase::Up, found.mapped());
    }

    /// Where a finger would meet an object. What lies over its middle may leave its corners free.
    std::optional<Vector2> PointOn(const std::string& name) const {
        SceneObject* object = GetEngine().scenes.FindObject(name);
        RectTransform* rectangle = object ? object->GetTransform().Rectangle() : nullptr;
        if (!rectangle) return std::nullopt;
        Rect area = rectangle->ScreenRect();
        for (Vector2 part : {Vector2{0.5f, 0.5f}, {0.1f, 0.1f}, {0.9f, 0.1f}, {0.1f, 0.9f}, {0.9f, 0.9f}}) {
            Vector2 point{area.x + area.width * part.x, area.y + area.height * part.y};
            for (SceneObject* hit = GetEngine().canvases.HitTest(point); hit; hit = hit->Parent())
                if (hit == object) return point;
        }
        return std::nullopt;
    }

    void Walk() {
        auto axis = [this](EKey up, EKey down) {
            return static_cast<float>(GetInput().IsHeld(up) - GetInput().IsHeld(down));
        };
        Vector2 way{axis(right, left), axis(forward, back)};
        if (way == Vector2() || !GetEngine().scenes.FindObject(stick)) return Up(Walking);
        if (!IsDown(Walking)) {
            auto point = PointOn(stick);
            if (!point) return;
            Down(Walking, *point);
            if (!mouseCaught_) mouseCaught_ = true; // who walks with keys looks with the mouse
        }
        constexpr float Far = 1000; // pixels; the stick ends before that
        GetInput().Touch(Walking, ETouchPhase::Move, fingers_[Walking] + way.Normalized() * Far);
    }

    void Look() {
        Input& input = GetInput();
        if (input.WasPressed(mouse)) mouseCaught_ = !mouseCaught_.value_or(false);
        auto point = mouseCaught_.value_or(false) ? PointOn(touchpad) : std::nullopt;
        if (input.CursorLocked() != point.has_value()) {
            input.CursorLocked(point.has_value());
            input.CursorVisible(!point);
        }
        if (!point) return Up(Looking);
        if (input.MouseMoved() == Vector2()) return;
        if (!IsDown(Looking)) Down(Looking, *point);
        fingers_[Looking] += input.MouseMoved();
        input.Touch(Looking, ETouchPhase::Move, fingers_[Looking]);
    }

    template <class TKey>
    void Press(int finger, const std::vector<std::string>& objects, TKey key) {
        if (!GetInput().IsHeld(key)) return Up(finger);
        if (!GetInput().WasPressed(key) || IsDown(finger)) return;
        for (const std::string& object : objects)
            if (auto point = PointOn(object)) return Down(finger, *point);
    }

    std::map<int, Vector2> fingers_;  // on the screen
    std::optional<bool> mouseCaught_; // none until the player walks or chooses
};
REGISTER_COMPONENT(DeskControls)

} // namespace
