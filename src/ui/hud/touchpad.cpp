#include "ui/hud/touchpad.h"

#include "engine/container/named_services.h"
#include "model/input.h"

REGISTER_COMPONENT(TouchpadView)
REGISTER_SERVICE(TouchpadViewController)

void TouchpadView::OnDrag(PointerEvent& event) {
    if (!activated_) return;
    SetDragPointerEventData(event);
    dragMagnitude_ += event.delta.Magnitude();
}

void TouchpadView::OnPointerUp(PointerEvent& event) {
    bool isHand = event.finger >= -1; // a caught mouse lets go because a window opened, not to tap
    if (std::exchange(dragMagnitude_, 0.f) <= touchThresholdDeltaPos && isHand && touchAction_)
        touchAction_(event.position);
}

void TouchpadViewController::Initialize() {
    View().SetTouchAction([this](Vector2 position) { input_.CreateEntity().AddTouchScreen(position); });
    velocity_ = View().Velocity.Add([this](Vector2 value) { input_.CreateEntity().AddRotateVelocity(value); });
}
