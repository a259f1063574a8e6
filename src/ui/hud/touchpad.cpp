#include "ui/hud/touchpad.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "model/input.h"

REGISTER_COMPONENT(TouchpadView)
REGISTER_UI(TouchpadViewController)

void TouchpadView::SetDragPointerEventData(const PointerEvent& event) {
    if (!activated_) return;
    // A drag turns the camera equally far on small and large screens.
    float scale = event.finger == CaughtMouse ? 1 : Rectangle().Size().x / Rectangle().ScreenRect().width;
    Velocity.Notify(Vector2{event.delta.x, -event.delta.y} * scale);
}

/// The second of two quick taps is meant for a button that has just gone, so it counts only as a drag.
void TouchpadView::OnPointerDown(PointerEvent& event) {
    event.dragsAtOnce = true;
    if (!GetEngine().pointers.IsSettled(event.position, event.finger)) event.moved = 2 * touchThresholdDeltaPos;
}

void TouchpadView::OnPointerUp(PointerEvent& event) {
    if (event.moved <= touchThresholdDeltaPos && !event.lost && touchAction_) touchAction_(event.position);
}

void TouchpadViewController::Initialize() {
    View().SetTouchAction([this](Vector2 position) { input_.CreateEntity().AddTouchScreen(position); });
    velocity_ = View().Velocity.Add([this](Vector2 value) { input_.CreateEntity().AddRotateVelocity(value); });
}
