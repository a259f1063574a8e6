#include "player/camera_views.h"

#include "engine/engine.h"
#include "model/game.h"

REGISTER_COMPONENT(CameraView)
REGISTER_COMPONENT(VirtualCameraView)

void CameraView::OnLink(GameEntity& entity) {
    cameraHolder_->SetCamera(*camera);
    cameraHolder_->SetBrain(*brain);
    cameraHolder_->SetProjectilePlace(projectilePlace.Get());
    cameraHolder_->SetCameraBlurEnabled(false);
    ObjectView::OnLink(entity);
}

/// A match may end behind an open window, and what comes next must be sharp.
void CameraView::OnDisabled() {
    GetEngine().render.blur = 0;
    ObjectView::OnDisabled();
}

void CameraView::OnRotation(GameEntity& entity, Quaternion value) {
    ObjectView::OnRotation(entity, value);
    entity.ReplaceLookDirection(GetTransform().Forward());
}

void VirtualCameraView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    cameraHolder_->Init(*thirdPersonCamera, *firstPersonCamera);
}
