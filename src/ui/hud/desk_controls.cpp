// Keyboard and mouse control. A key simulates a finger on a control of the HUD, so that keys follow the rules of
// touches.

#include "ui/hud/desk_controls.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/graphics.h"
#include "engine/engine.h"
#include "engine/tween/scene_tweens.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "ui/hud/key_caps.h"
#include "ui/hud/touchpad.h"
#include "world/game_extensions.h"

bool ADeskControls::Reacts(const SceneObject& object) {
    const Button* button = object.Get<Button>();
    return !button || button->Reacts();
}
SceneObject& ADeskControls::StickBase(SceneObject& area) {
    return area.Children().empty() ? area : *area.Children().front();
}
bool ADeskControls::IsThere(const std::string& view) const { return GetEngine().scenes.FindObject(view) != nullptr; }
bool ADeskControls::IsWithin(const DeskKey& key) const {
    return key.within.empty() || std::ranges::any_of(key.within, [this](auto& view) { return IsThere(view); });
}
std::vector<SceneObject*> ADeskControls::Choices() const {
    auto stays = [](const SceneObject* choice) { return !choice->IsDestroyed(); }; // others are being destroyed
    std::vector<SceneObject*> all;
    for (const std::string& row : rows)
        if (const SceneObject* object = GetEngine().scenes.FindObject(row))
            std::ranges::copy_if(object->Children(), std::back_inserter(all), stays);
    return all;
}

void DeskLook::Show(bool isPlain) {
    if (std::exchange(isPlain_, isPlain) == isPlain) return;
    RectTransform& place = RectTransform::Of(GetObject());
    auto* group = GetObject().Get<CanvasGroup>();
    if (!group) group = &GetObject().Add<CanvasGroup>();
    if (isPlain) byHand_ = {place.AnchorMin(), place.AnchorMax(), place.AnchoredPosition(), group->Alpha()};
    if (anchor) place.Anchors(isPlain ? anchor->min : byHand_.min, isPlain ? anchor->max : byHand_.max);
    if (at) place.AnchoredPosition(isPlain ? *at : byHand_.at);
    TweensOf(*this).KillAll(place.GetTransform()); // ends the animation of a press, which also sets the scale
    place.GetTransform().LocalScale(Vector3::One() * (isPlain ? scale : 1));
    group->Alpha(isPlain ? alpha : byHand_.alpha);
}

namespace {

/// Add it to a text about touches. Players with a keyboard read `text` instead.
struct DeskWords final : Component, IFrameHook {
    void Frame() override {
        const Input& input = GetEngine().input;
        Text& shown = *GetObject().Get<Text>();
        if (!byHand_) byHand_ = shown.Value();
        shown.Value(input.IsAtDesk() ? input.Spell(text) : *byHand_);
    }
    DERIVED_FIELDS(DeskWords, Component, text)

    std::string text;
    std::optional<std::string> byHand_;
};
REGISTER_COMPONENT(DeskWords)

class DeskControls final : public ADeskControls, public IFrameHook {
public:
    void Construct(GameContext* game) { game_ = game; }
    /// Gives a control that has just appeared the same look as the others.
    void Show(DeskLook& look) {
        look.Show(isPlain_);
        caps_.KeepReadable();
    }

    void Frame() override {
        FollowHands();
        LetGo();
        Walk();
        Look();
        ChangeWindow();
        Press(leave, leaves);
        Answer();
        for (const DeskKey& key : keys) Press(key);
        for (const DeskMouseButton& button : mouseButtons) Press(button);
        Choose();
        caps_.Update();
    }

private:
    // Numbers for the fingers that keys simulate. −1 is the mouse.
    static constexpr int Walking = -2, Changing = -4, FirstButton = -10, FirstKey = -20;
    static int FingerOf(EKey key) { return FirstKey - static_cast<int>(key); }
    static int FingerOf(EMouseButton button) { return FirstButton - static_cast<int>(button); }

    Input& GetInput() const { return GetEngine().input; }
    bool IsAtDesk() const { return GetInput().IsAtDesk(); }
    float Now() const { return GetEngine().clock.UnscaledTime(); }
    bool IsDown(int finger) const { return fingers_.contains(finger); }
    void Touch(int finger, ETouchPhase phase, Vector2 point) { GetEngine().pointers.Touch({finger, phase, point}); }
    void PutDown(int finger, Vector2 point) {
        fingers_[finger] = point;
        Touch(finger, ETouchPhase::Down, point);
    }
    void Lift(int finger) {
        if (auto found = fingers_.extract(finger)) Touch(finger, ETouchPhase::Up, found.mapped());
    }

    /// Returns a point where a finger could press the object. If its middle is covered, tries the corners.
    std::optional<Vector2> PointOn(const SceneObject* object) const {
        RectTransform* rectangle = object ? object->GetTransform().Rectangle() : nullptr;
        if (!rectangle || !Reacts(*object)) return std::nullopt;
        Rect area = rectangle->ScreenRect();
        for (Vector2 part : {Vector2{0.5f, 0.5f}, {0.1f, 0.1f}, {0.9f, 0.1f}, {0.1f, 0.9f}, {0.9f, 0.9f}}) {
            Vector2 point{area.x + area.width * part.x, area.y + area.height * part.y};
            for (SceneObject* hit = GetEngine().canvases.HitTest(point); hit; hit = hit->Parent())
                if (hit == object) return point;
        }
        return std::nullopt;
    }
    std::optional<Vector2> PointOn(const std::string& name) const {
        return PointOn(GetEngine().scenes.FindObject(name));
    }
    std::optional<Vector2> PointOn(const std::vector<std::string>& names) const {
        for (const std::string& name : names)
            if (auto point = PointOn(name)) return point;
        return std::nullopt;
    }

    void Walk() {
        auto axis = [this](EKey up, EKey down) {
            return static_cast<float>(GetInput().IsHeld(up) - GetInput().IsHeld(down));
        };
        Vector2 way{axis(right, left), axis(forward, back)};
        if (way == Vector2() || !GetEngine().scenes.FindObject(stick)) return Lift(Walking);
        if (!IsDown(Walking)) {
            if (!PointOn(stick)) return;
            const SceneObject& base = StickBase(*GetEngine().scenes.FindObject(stick));
            PutDown(Walking, base.GetTransform().Rectangle()->ScreenRect().Center()); // so that the stick does not move
        }
        constexpr float Far = 1000; // in pixels, beyond the stick's edge
        Touch(Walking, ETouchPhase::Move, fingers_[Walking] + way.Normalized() * Far);
    }

    bool IsOfHud(const SceneObject* object) const {
        while (object && !std::ranges::count(hud, object->Name())) object = object->Parent();
        return object;
    }
    /// Returns the touchpad, or null if the mouse cannot turn the camera because a control in the middle of the screen
    /// needs clicks. Markers and the object in focus do not count.
    SceneObject* TouchpadForMouse() const {
        SceneObject* pad = IsAtDesk() ? GetEngine().scenes.FindObject(touchpad) : nullptr;
        const ScreenInfo& screen = GetEngine().device.Screen();
        Vector2 middle{static_cast<float>(screen.width) / 2, static_cast<float>(screen.height) / 2};
        return pad && IsOfHud(GetEngine().canvases.HitTest(middle)) ? pad : nullptr;
    }

    /// Decides whether to catch a released mouse again, and which look the controls have.
    void FollowHands() {
        for (const TouchEvent& touch : GetInput().Touches()) {
            bool ends = touch.phase == ETouchPhase::Up || touch.phase == ETouchPhase::Lost;
            if (touch.finger == PointerEvent::Mouse) FollowMouse(touch);
            else if (ends) hands_.erase(touch.finger);
            else hands_.insert(touch.finger);
        }
        for (EKey key : {forward, left, back, right})
            if (GetInput().WasPressed(key)) CatchMouse(true);

        bool isPlain = IsAtDesk() && mouseCaught_;
        bool isPressing = !fingers_.empty() && fingers_.begin()->first <= Changing;
        if (isPlain == isPlain_ || isPressing || !hands_.empty()) return; // controls must not move under a finger
        isPlain_ = isPlain;
        ShowLooks();
    }
    /// A click into the world catches the mouse. A drag does not, because then the player uses the mouse like a finger
    /// on the stick or the touchpad.
    void FollowMouse(const TouchEvent& touch) {
        constexpr float Click = 12; // in pixels
        if (touch.phase == ETouchPhase::Down) {
            const SceneObject* hit = GetEngine().canvases.HitTest(touch.position);
            bool isWorld = hit && (hit->Name() == touchpad || hit->Name() == stick);
            pressedWorld_ = isWorld ? std::optional(touch.position) : std::nullopt;
        } else if (pressedWorld_) {
            isDragging_ |= Distance(touch.position, *pressedWorld_) > Click;
            if (touch.phase == ETouchPhase::Up && !isDragging_) mouseCaught_ = true;
        }
    }
    void CatchMouse(bool isCaught) {
        mouseCaught_ = isCaught;
        isDragging_ = false;
    }
    void ShowLooks() {
        for (DeskLook* look : GetObject().Parent()->GetAllInChildren<DeskLook>(true)) look->Show(isPlain_);
        caps_.KeepReadable();
    }

    void Look() {
        Input& input = GetInput();
        if (input.WasPressed(mouse)) CatchMouse(!mouseCaught_);
        SceneObject* pad = TouchpadForMouse();
        bool wasCovered = std::exchange(isCovered_, !pad);
        if (wasCovered && pad && !isDragging_) mouseCaught_ = true; // a window was closed
        bool turnsCamera = pad && mouseCaught_;
        if (input.CursorLocked() != turnsCamera) {
            input.CursorLocked(turnsCamera);
            input.CursorVisible(!turnsCamera);
        }
        if (!turnsCamera || input.MouseMoved() == Vector2()) return;
        PointerEvent drag; // sent directly, because a touch would arrive one frame later
        drag.finger = TouchpadView::CaughtMouse;
        drag.delta = input.MouseMoved();
        SendPointer(*pad, EPointerEvent::Drag, drag);
    }

    /// Lifts the fingers of released keys. Runs before all new presses of the frame, because lifting a finger can open
    /// a window.
    void LetGo() {
        for (auto& [finger, point] : std::map(fingers_)) {
            bool isHeld = finger <= FirstKey      ? GetInput().IsHeld(static_cast<EKey>(FirstKey - finger))
                          : finger <= FirstButton ? GetInput().IsHeld(static_cast<EMouseButton>(FirstButton - finger))
                                                  : true;
            if (!isHeld) Lift(finger);
        }
    }
    /// A key can have several uses. The first control that can be touched keeps the key until it is released.
    template <class TKey>
    bool IsFree(TKey key) const {
        return GetInput().WasPressed(key) && !IsDown(FingerOf(key));
    }
    template <class TKey>
    bool Press(TKey key, const std::vector<std::string>& touches) {
        auto point = IsFree(key) ? PointOn(touches) : std::nullopt;
        if (point) PutDown(FingerOf(key), *point);
        return point.has_value();
    }
    void Press(const DeskKey& key) {
        if (!IsFree(key.key) || !IsWithin(key)) return;
        if (!key.word.empty()) return Tap(key);
        if (key.insteadOf && PointOn(key.touches)) Lift(FingerOf(*key.insteadOf));
        if (key.window.empty()) return void(Press(key.key, key.touches));
        bool isOpen = IsThere(key.window);
        if (!isOpen && Press(key.key, key.touches)) return;
        if (!Press(key.key, leaves) || isOpen) return;
        next_ = &key;
        nextUntil_ = Now() + 1;
    }
    /// Presses the button once, however long the key is held, so that the player does only what the button said. Quick
    /// repeated presses continue the same action, and start no other.
    void Tap(const DeskKey& key) {
        constexpr float AgainS = 0.5f;
        auto point = PointOn(key.touches);
        const SceneObject* word = point ? GetEngine().scenes.FindObject(key.word) : nullptr;
        std::string deed = word ? word->Get<Text>()->Value() : std::string();
        if (Now() - std::exchange(tappedAt_, Now()) >= AgainS) deed_ = deed;
        if (!point || deed != deed_) return;
        PutDown(FingerOf(key.key), *point);
        Touch(FingerOf(key.key), ETouchPhase::Up, *point);
    }
    void Press(const DeskMouseButton& button) {
        if (GetInput().CursorLocked() && !WasTouching()) Press(button.button, button.touches);
        else if (!GetInput().CursorLocked()) Lift(FingerOf(button.button)); // the free mouse touches the screen itself
    }
    /// One quick click can close a window and catch the mouse in the same frame. It must not also act in the world.
    bool WasTouching() const {
        return std::ranges::any_of(GetInput().Touches(), [](const TouchEvent& touch) {
            return touch.finger == PointerEvent::Mouse && touch.phase == ETouchPhase::Down;
        });
    }

    float ReloadS() const {
        const GameEntity* weapon = game_ ? ThingInHands(*game_) : nullptr;
        return weapon && weapon->hasWeapon() ? weapon->weapon().reloadTimeSec : 0;
    }

    /// Confirms messages. A player who is fighting or working presses the same keys, and has not read a new message
    /// yet. So the first press only counts after a pause that is longer than those between the earlier presses.
    /// Messages that follow at once can be answered at any speed.
    void Answer() {
        constexpr float NoticedS = 0.3f;  // how long a message must be visible before it can be answered
        constexpr float PauseS = 0.5f;    // the shortest pause before an answer
        constexpr float Uneven = 1.5f;    // a busy player sometimes pauses this many times longer than before
        constexpr float NextMessageS = 1; // presses this soon after an answer are for the next message
        auto isAny = [this](auto is) { return is(answers.click) || std::ranges::any_of(answers.keys, is); };
        bool isPressed = isAny([this](auto key) { return GetInput().WasPressed(key); });
        float sincePress = Now() - pressedUntil_;
        float longest = std::max(1.3f, ReloadS() + PauseS); // between two presses of a player who is busy
        float needed = sincePress < longest ? std::clamp(sincePress * Uneven, PauseS, longest) : PauseS;
        if (isAny([this](auto key) { return GetInput().IsHeld(key); })) pressedUntil_ = Now();
        if (!PointOn(answers.touches)) {
            if (std::exchange(isAsked_, false)) Lift(Walking); // the stick needs a new touch after a message
            unaskedUntil_ = Now();
            if (isPressed && Now() - answeredAt_ > NextMessageS) pause_ = pause_ > 0 ? needed : PauseS;
            return;
        }
        isAsked_ = true;
        tappedAt_ = Now(); // so that quick presses after the answer start no action
        deed_.clear();
        if (!isPressed) return;
        if (Now() - unaskedUntil_ < NoticedS || sincePress < pause_) return void(pause_ = std::min(pause_, needed));
        for (EKey key : answers.keys) Press(key, answers.touches);
        Press(DeskMouseButton{answers.click, answers.touches, {}});
        answeredAt_ = Now();
        pause_ = 0;
    }

    /// Opens the next window after the last one was closed.
    void ChangeWindow() {
        Lift(Changing);
        if (!next_ || Now() > nextUntil_) return;
        auto point = PointOn(next_->touches);
        if (!point) return;
        PutDown(Changing, *point);
        next_ = nullptr;
    }

    void Choose() {
        for (size_t i = 0; i < 9; i++) {
            auto digit = static_cast<EKey>(static_cast<size_t>(EKey::Digit1) + i);
            if (!IsFree(digit)) continue;
            auto choices = Choices();
            auto point = i < choices.size() ? PointOn(choices[i]) : std::nullopt;
            if (point) PutDown(FingerOf(digit), *point);
        }
    }

    std::map<int, Vector2> fingers_;      // simulated fingers on the screen
    bool mouseCaught_ = true;             // the mouse turns the camera whenever possible
    bool isDragging_ = false;             // the mouse is used like a finger
    bool isCovered_ = false;              // a window covers the touchpad
    std::optional<Vector2> pressedWorld_; // where the free mouse was pressed
    std::set<int> hands_;                 // real fingers on the screen
    bool isPlain_ = false;
    const DeskKey* next_ = nullptr; // the key whose window opens next
    float nextUntil_ = 0;
    bool isAsked_ = false; // a text is waiting for an answer
    float unaskedUntil_ = 0;
    float pressedUntil_ = 0; // last time any answer key was held
    float pause_ = 0;        // required before the next answer; 0 after an answer
    float answeredAt_ = -1;
    float tappedAt_ = 0;
    std::string deed_; // the action that the player has begun with the key
    KeyCaps caps_{*this};
    GameContext* game_ = nullptr; // none in the menu
};
REGISTER_COMPONENT(DeskControls)

} // namespace

REGISTER_COMPONENT(DeskLook)

void DeskLook::OnStarted() {
    for (const SceneObject* above = GetObject().Parent(); above; above = above->Parent())
        for (const SceneObject* beside : above->Children())
            if (auto* controls = beside->Get<DeskControls>()) return controls->Show(*this);
}
