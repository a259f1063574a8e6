// The scene objects of the player's camera.
#pragma once

#include "world/linkable_view.h"
#include "world/player_camera_holder.h"

// Bind the scene's camera objects to the player's camera holder. The first view carries the real
// camera with its brain and reacts to linking, disabling and rotation; the second carries the two
// virtual cameras, both of them required.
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
    Ref<Transform> projectilePlace; // where what the player throws begins to fly

    Needed<PlayerCameraHolder> cameraHolder_{this};
};

class VirtualCameraView final : public ObjectView {
public:
    DERIVED_FIELDS(VirtualCameraView, ObjectView, (thirdPersonCamera, Required()), (firstPersonCamera, Required()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<VirtualCamera> thirdPersonCamera, firstPersonCamera;
    // The interface is enough here, whereas CameraView needs the concrete PlayerCameraHolder.
    Needed<IPlayerCameraHolder> cameraHolder_{this};
};
