#include "ui/hud/touchpad.h"

#include "engine/container/named_services.h"
#include "model/input.h"

REGISTER_COMPONENT(TouchpadView)
REGISTER_UI(TouchpadViewController)

void TouchpadView::SetDragPointerEventData(const PointerEvent& event) {
    if (!activated_) return;
    // A finger turns as far on a small screen as on a large one.
    float scale = event.finger == CaughtMouse ? 1 : Rectangle().Size().x / Rectangle().ScreenRect().width;
    Velocity.Notify(Vector2{event.delta.x, -event.delta.y} * scale);
}

void TouchpadView::OnDrag(PointerEvent& event) {
    if (!activated_) return;
    SetDragPointerEventData(event);
    if (event.finger != CaughtMouse) dragMagnitude_ += event.delta.Magnitude();
}

void TouchpadView::OnPointerUp(PointerEvent& event) {
    bool isHand = event.finger >= PointerEvent::Mouse; // the button that a key meant may have gone
    if (std::exchange(dragMagnitude_, 0.f) <= touchThresholdDeltaPos && touchAction_ && isHand)
        touchAction_(event.position);
}

void TouchpadViewController::Initialize() {
    View().SetTouchAction([this](Vector2 position) { input_.CreateEntity().AddTouchScreen(position); });
    velocity_ = View().Velocity.Add([this](Vector2 value) { input_.CreateEntity().AddRotateVelocity(value); });
}
