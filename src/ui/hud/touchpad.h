// The area of the screen that turns the camera.
#pragma once

#include "engine/canvas/pointer_events.h"
#include "engine/windows/window.h"

class InputContext;

/// Drags turn the camera. Taps use the object under the finger.
class TouchpadView final : public UiView, public IPointerDownHandler, public IPointerUpHandler, public IDragHandler {
public:
    static constexpr int CaughtMouse = -3; // number of the simulated finger for a mouse that turns the camera

    Observers<Vector2> Velocity; // in canvas units, to the right and down

    void SetTouchAction(std::function<void(Vector2)> action) { touchAction_ = std::move(action); }
    void SetActivated(bool activated) { activated_ = activated; }
    /// Takes over a drag that began on another control.
    void SetDragPointerEventData(const PointerEvent& event);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override { SetDragPointerEventData(event); }
    void OnPointerUp(PointerEvent& event) override;
    DERIVED_FIELDS(TouchpadView, UiView, touchThresholdDeltaPos)

private:
    float touchThresholdDeltaPos = 12; // in pixels; a finger that moves farther is no tap
    std::function<void(Vector2)> touchAction_;
    bool activated_ = true;
};

class TouchpadViewController final : public Extends<UiController<TouchpadView>, IInitializable> {
public:
    void Initialize() override;
    void SetDragPointerEventData(const PointerEvent& event) { View().SetDragPointerEventData(event); }

private:
    InputContext& input_ = Need();
    Subscription velocity_;
};
