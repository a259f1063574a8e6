// Small animations for windows and buttons.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/tween/tween.h"

ENUM(EAnimationTarget, Left, Right, Up, Down)

/// Fades the group in, while the size of the rectangle swings a little.
void FadeIn(RectTransform& rectangle, CanvasGroup& group, std::function<void()> complete = nullptr);
/// Moves a panel out to that side.
void CollapseAnimation(RectTransform& rectangle, EAnimationTarget target, std::function<void()> complete = nullptr);
/// Moves a panel to its place. `Left` brings it in from the right, `Right` from the left. With `Up` and `Down` it
/// starts where it is.
void ExpandAnimation(RectTransform& rectangle, EAnimationTarget target, std::function<void()> complete = nullptr);

/// Lets the button's size swing a little after each click.
void AddEffectOnButton(Button& button);
/// Adds this effect to all buttons on and below an object.
void EnableButtonEffects(const SceneObject& view);

/// Scales the target while the button is pressed.
class PressOffset : public Component, public IPointerDownHandler, public IPointerUpHandler {
public:
    Ref<Transform> target; // by default the component's own object
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    DERIVED_FIELDS(PressOffset, Component, target)

protected:
    PressOffset(const Vector3& offset, float seconds) : offset_(offset), seconds_(seconds) {}
    void OnLinked() override; // not `OnStarted`, because the button may be pressed before its first frame

private:
    Vector3 offset_, start_;
    float seconds_;
    Tween moving_;
    bool pressed_ = false;
};
class FlatUiButtonOffset : public PressOffset {
public:
    FlatUiButtonOffset() : PressOffset({0.05f, 0.05f, 0}, 0.1f) {}
};
class MenuButtonOffset final : public PressOffset {
public:
    MenuButtonOffset() : PressOffset({-0.05f, -0.05f, 0}, 0.2f) {}
};

/// Calls back once for each press that lasts this long, while the finger is still down. Ends with the subscription.
Subscription OnPointerStay(Component& component, float seconds, std::function<void(PointerEvent&)> callback);
/// Calls back when a press that lasted this long, and was not a drag, ends.
Subscription OnPointerUpAfter(Component& component, float seconds, std::function<void(PointerEvent&)> callback);
