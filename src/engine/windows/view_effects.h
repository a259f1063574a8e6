// Small movements that give the UI its feel.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/tween/tween.h"

ENUM(EAnimationTarget, Left, Right, Up, Down)

/// Appears out of nothing with a little punch.
void FadeIn(RectTransform& rectangle, CanvasGroup& group, std::function<void()> complete = nullptr);
/// A panel leaves to that side, and comes back from there.
void CollapseAnimation(RectTransform& rectangle, EAnimationTarget target, std::function<void()> complete = nullptr);
void ExpandAnimation(RectTransform& rectangle, EAnimationTarget target, std::function<void()> complete = nullptr);

/// A punch with every click, as long as the button lives.
void AddEffectOnButton(Button& button);
/// On all buttons that are on and below an object.
void EnableButtonEffects(const SceneObject& view);

/// Scales while it is pressed.
class PressOffset : public Component, public IPointerDownHandler, public IPointerUpHandler {
public:
    Ref<Transform> target; // its own object, if a file says nothing
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    DERIVED_FIELDS(PressOffset, Component, target)

protected:
    PressOffset(const Vector3& offset, float seconds) : offset_(offset), seconds_(seconds) {}
    void OnLinked() override; // a finger may be quicker than its first frame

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

/// Calls once for each press that lasts so long, while the finger is still down. Ends with the subscription.
Subscription OnPointerStay(Component& component, float seconds, std::function<void(PointerEvent&)> callback);
/// Calls when a press that lasted so long, without a drag, ends.
Subscription OnPointerUpAfter(Component& component, float seconds, std::function<void(PointerEvent&)> callback);
