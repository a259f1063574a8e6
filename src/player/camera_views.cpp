// The scene objects of the player's camera.
#include "engine/engine.h"
#include "model/game.h"
#include "world/linkable_view.h"
#include "world/player_camera_holder.h"

namespace {

// Gives the scene's camera, brain and projectile place to the camera holder when an entity is
// linked, and keeps the entity's look direction in step with its rotation.
class CameraView final : public ObjectView {
public:
    void OnRotation(GameEntity& entity, Quaternion value) override;

    DERIVED_FIELDS(CameraView, ObjectView, (camera, Near()), (brain, Near()), projectilePlace)

protected:
    void OnLink(GameEntity& entity) override;
    void OnDisabled() override;

private:
    Ref<Camera> camera;
    Ref<CameraBrain> brain;
    Ref<Transform> projectilePlace; // where the visible traces of shots start

    Needed<PlayerCameraHolder> cameraHolder_{this};
};
REGISTER_COMPONENT(CameraView)

class VirtualCameraView final : public ObjectView {
public:
    DERIVED_FIELDS(VirtualCameraView, ObjectView, (thirdPersonCamera, Required()), (firstPersonCamera, Required()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<VirtualCamera> thirdPersonCamera, firstPersonCamera;
    Needed<IPlayerCameraHolder> cameraHolder_{this};
};
REGISTER_COMPONENT(VirtualCameraView)

} // namespace

// The holder is filled before the base class links the entity, so whatever that starts already
// finds the camera there.
void CameraView::OnLink(GameEntity& entity) {
    cameraHolder_->SetCamera(*camera);
    cameraHolder_->SetBrain(*brain);
    // Handed over as a pointer, as this field is declared without the Near() of the other two.
    cameraHolder_->SetProjectilePlace(projectilePlace.Get());
    cameraHolder_->SetCameraBlurEnabled(false);
    ObjectView::OnLink(entity);
}

/// Ends the blur, as a match may end behind an open window.
void CameraView::OnDisabled() {
    GetEngine().render.blur = 0;
    ObjectView::OnDisabled();
}

void CameraView::OnRotation(GameEntity& entity, Quaternion value) {
    ObjectView::OnRotation(entity, value);
    // Read from the transform and not from `value`, so it has to follow the base call.
    entity.ReplaceLookDirection(GetTransform().Forward());
}

void VirtualCameraView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    // Both cameras are dereferenced here, so the scene must set them, as Required() demands.
    cameraHolder_->Init(*thirdPersonCamera, *firstPersonCamera);
}
