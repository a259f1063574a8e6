/*
 * Animates panels and buttons with tweens, and turns pointer events into press effects and
 * long-press callbacks. Panels get their end points from SideOf. PressOffset remembers the resting
 * scale between pointer down and up, while the two long-press functions keep a timer in a
 * PressTimer that the returned subscription owns.
 */
#include "engine/windows/view_effects.h"

#include "engine/engine.h"
#include "engine/tween/scene_tweens.h"

REGISTER_COMPONENT(FlatUiButtonOffset)
REGISTER_COMPONENT(MenuButtonOffset)

namespace {

const Vector3 Punch{0.05f, 0.05f, 0.05f};

struct Side {
    Vector2 out;  // where a panel ends when it leaves
    Vector2 from; // where it starts when it comes back
};

// A panel 300 wide at (0, 20) leaves to the left at (-300, 20) and comes back from (300, 20). For
// Up and Down, `from` is the present position, so nothing jumps.
Side SideOf(const RectTransform& rectangle, EAnimationTarget target) {
    Vector2 size = {rectangle.Rect().width, rectangle.Rect().height}, at = rectangle.AnchoredPosition();
    switch (target) {
    case EAnimationTarget::Left: return {{-size.x, at.y}, {size.x, at.y}};
    case EAnimationTarget::Right: return {{size.x, at.y}, {-size.x, at.y}};
    case EAnimationTarget::Up: return {{at.x, size.y}, at};
    case EAnimationTarget::Down: return {{at.x, -size.y}, at};
    }
    throw std::out_of_range("This EAnimationTarget does not exist");
}

/// Measures how long a press lasts.
struct PressTimer {
    Subscriptions events;
    Subscription timer;
    // Set when the press has lasted long enough, and cleared when it is read.
    bool ripe = false;
};

} // namespace

void FadeIn(RectTransform& rectangle, CanvasGroup& group, std::function<void()> complete) {
    group.Alpha(0);
    SequenceOf(group)
        .Append(PunchScale(rectangle.GetTransform(), Punch, 0.5f))
        .Join(FadeTo(group, 1, 0.5f))
        .OnComplete(std::move(complete));
}

void CollapseAnimation(RectTransform& rectangle, EAnimationTarget target, std::function<void()> complete) {
    AnchoredMoveTo(rectangle, SideOf(rectangle, target).out, 0.4f).Ease(Ease::InBack).OnComplete(std::move(complete));
}

void ExpandAnimation(RectTransform& rectangle, EAnimationTarget target, std::function<void()> complete) {
    rectangle.AnchoredPosition(SideOf(rectangle, target).from);
    Vector2 at = rectangle.AnchoredPosition();
    bool sideways = target == EAnimationTarget::Left || target == EAnimationTarget::Right;
    // The move ends at 0 on its own axis and keeps the other coordinate, so a panel's resting
    // place has to be 0 on that axis.
    AnchoredMoveTo(rectangle, sideways ? Vector2{0, at.y} : Vector2{at.x, 0}, 0.4f)
        .Ease(Ease::OutBack)
        .OnComplete(std::move(complete));
}

void AddEffectOnButton(Button& button) {
    // Keeps the subscription on the button itself, so that it ends together with the button.
    struct Effect final : Component {
        Subscription click;
    };
    // One effect for each button, so enabling the effects again does not add a second swing to a
    // click.
    if (button.GetObject().Get<Effect>()) return;
    button.GetObject().Add<Effect>().click = button.onClick.Add([&button] {
        // Finishes a swing that is still running. Otherwise quick clicks would start the next one
        // from a size in mid-swing.
        TweensOf(button).CompleteAll(button.GetTransform());
        PunchScale(button.GetTransform(), Punch, 0.5f).Unscaled();
    });
}

void EnableButtonEffects(const SceneObject& view) {
    for (Button* button : view.GetAllInChildren<Button>()) AddEffectOnButton(*button);
}

void PressOffset::OnLinked() {
    if (!target) target = GetTransform();
}

// The resting size is read only at the first finger of a press, and not while a tween runs: a
// quick second press would otherwise take a half-restored scale for the resting size, and the
// button would drift.
void PressOffset::OnPointerDown(PointerEvent&) {
    Button* button = target->GetObject().Get<Button>();
    if (button && !button->Interactable()) return;
    // A second finger finds the target already scaled.
    if (!std::exchange(pressed_, true) && !moving_.IsRunning()) start_ = target->LocalScale();
    moving_ = ScaleTo(*target, start_ + offset_, seconds_).Unscaled(); // even in a menu that pauses the game
}

void PressOffset::OnPointerUp(PointerEvent&) {
    // The first finger to lift restores the size. Later ones find the press already over.
    if (!std::exchange(pressed_, false)) return;
    if (!moving_.IsRunning() && target->LocalScale() != start_ + offset_) return; // other code has set another size
    moving_ = ScaleTo(*target, start_, seconds_).Ease([](float t) { return Ease::OutBack(t, 0.5f); }).Unscaled();
}

Subscription OnPointerStay(Component& component, float seconds, std::function<void(PointerEvent&)> callback) {
    auto press = std::make_shared<PressTimer>();
    auto& events = PointerEvents::Of(component);
    Timers& timers = component.GetEngine().timers;
    press->events += events.down.Add([=, &timers, press = press.get()](PointerEvent& event) {
        // The event is copied, because the timer fires after this handler has returned. A release
        // before then ends the timer.
        press->timer = timers.After(seconds, [callback, event]() mutable { callback(event); });
    });
    press->events += events.up.Add([press = press.get()](PointerEvent&) { press->timer.End(); });
    // The subscription's only job is to own `press`, and with it the handlers and the timer. The
    // handlers hold plain pointers, since shared ones would make `press` own itself and never be
    // freed.
    return Subscription([press] {});
}

Subscription OnPointerUpAfter(Component& component, float seconds, std::function<void(PointerEvent&)> callback) {
    auto press = std::make_shared<PressTimer>();
    auto& events = PointerEvents::Of(component);
    Timers& timers = component.GetEngine().timers;
    // Stops the timer and tells whether the press was long enough. A drag ignores the answer, but
    // the flag is now cleared, so the release that follows does not call back.
    auto drop = [press = press.get()] {
        press->timer.End();
        return std::exchange(press->ripe, false);
    };
    press->events += events.down.Add([=, &timers, press = press.get()](PointerEvent&) {
        press->timer = timers.After(seconds, [press] { press->ripe = true; });
    });
    press->events += events.drag.Add([drop](PointerEvent&) { drop(); });
    press->events += events.up.Add([drop, callback](PointerEvent& event) {
        if (drop()) callback(event);
    });
    return Subscription([press] {});
}
