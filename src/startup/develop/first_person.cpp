// For developers: a walk through a scene without the game's own rules. See the scene "develop/Tracks".

#include "engine/canvas/pointer_events.h"
#include "engine/engine.h"
#include "engine/physics/character_controller.h"

namespace {

/// Walks with W, A, S and D. Tab gives the mouse to the view and takes it back.
class MonoController final : public Component, public IFrameHook {
public:
    Ref<Transform> camera; // below the controller
    float speed = 4;       // metres a second
    DERIVED_FIELDS(MonoController, Component, camera, speed)

    /// Degrees, up or down and around.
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

        Vector3 direction;
        if (input.IsHeld(EKey::W)) direction += Vector3::Forward();
        if (input.IsHeld(EKey::S)) direction -= Vector3::Forward();
        if (input.IsHeld(EKey::D)) direction += Vector3::Right();
        if (input.IsHeld(EKey::A)) direction -= Vector3::Right();
        float seconds = GetEngine().clock.DeltaTime();
        GetObject().Get<CharacterController>()->Move(GetTransform().Rotation() * (direction.Normalized() * (speed * seconds)) + Physics::Gravity() * seconds);
    }

private:
    float xAxis_ = 0;
};
REGISTER_COMPONENT(MonoController)

/// A piece of the screen that turns the view when somebody drags over it.
class DevelopTouchpadView final : public Widget, public IDragHandler {
public:
    Ref<MonoController> controller;
    float sensitivity = 0.65f;
    DERIVED_FIELDS(DevelopTouchpadView, Widget, controller, sensitivity)

    void OnDrag(PointerEvent& event) override { controller->Turn(-sensitivity * event.delta.y, sensitivity * event.delta.x); }
};
REGISTER_COMPONENT(DevelopTouchpadView)

} // namespace
