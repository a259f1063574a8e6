// For developers: a walk through a scene without the game's systems. See the scene "develop/Tracks".

#include "engine/canvas/pointer_events.h"
#include "engine/engine.h"
#include "engine/physics/character_controller.h"
#include "ui/hud/stick.h"

namespace {

/// Walks with W, A, S and D, or with a stick on the screen. Tab catches and releases the mouse.
class MonoController final : public Component, public IFrameHook {
public:
    Ref<Transform> camera;         // a child of the controller
    Ref<StickView> stickBehaviour; // may be null
    float speed = 4;               // in metres per second
    DERIVED_FIELDS(MonoController, Component, (camera, Required()), stickBehaviour, speed)

    /// In degrees.
    void Turn(float pitch, float yaw) {
        xAxis_ = std::clamp(xAxis_ + pitch, -89.f, 89.f);
        GetTransform().Rotation(Quaternion::Euler(0, yaw, 0) * GetTransform().Rotation());
        camera->Rotation(GetTransform().Rotation() * Quaternion::Euler(xAxis_, 0, 0));
    }

    void Frame() override {
        Input& input = GetEngine().input;
        if (input.WasPressed(EKey::Tab)) {
            input.CursorLocked(!input.CursorLocked());
            input.CursorVisible(!input.CursorLocked());
        }
        if (input.CursorLocked()) Turn(-input.MouseMoved().y, input.MouseMoved().x);

        Vector3 direction = moveVelocity_;
        if (input.IsHeld(EKey::W)) direction += Vector3::Forward();
        if (input.IsHeld(EKey::S)) direction -= Vector3::Forward();
        if (input.IsHeld(EKey::D)) direction += Vector3::Right();
        if (input.IsHeld(EKey::A)) direction -= Vector3::Right();
        float seconds = GetEngine().clock.DeltaTime();
        GetObject().Get<CharacterController>()->Move(
            GetTransform().Rotation() * (direction.Normalized() * (speed * seconds)) + Physics::Gravity() * seconds);
    }

protected:
    void OnStarted() override {
        if (stickBehaviour)
            stickBehaviour->Subscribe(
                [this](Vector2 value) {
                    moveVelocity_ = {value.x, 0, value.y};
                },
                [] { return false; });
    }

private:
    float xAxis_ = 0;
    Vector3 moveVelocity_; // from the stick
};
REGISTER_COMPONENT(MonoController)

/// An area of the screen that turns the camera with a drag. A finger that hardly moves is a tap.
struct DevelopTouchpadView final : Widget, public IPointerDownHandler, public IDragHandler, public IPointerUpHandler {
    Ref<MonoController> controller;
    float sensitivity = 0.65f, touchThresholdDeltaPos = 10; // degrees per pixel; pixels
    Observers<Vector2> onTap;
    DERIVED_FIELDS(DevelopTouchpadView, Widget, (controller, Required()), sensitivity, touchThresholdDeltaPos)

    void OnPointerDown(PointerEvent&) override { dragged_ = 0; }
    void OnDrag(PointerEvent& event) override {
        controller->Turn(-sensitivity * event.delta.y, sensitivity * event.delta.x);
        dragged_ += event.delta.Magnitude();
    }
    void OnPointerUp(PointerEvent& event) override {
        if (dragged_ <= touchThresholdDeltaPos) onTap.Notify(event.position);
    }

    float dragged_ = 0; // in pixels, since the finger came down
};
REGISTER_COMPONENT(DevelopTouchpadView)

} // namespace
