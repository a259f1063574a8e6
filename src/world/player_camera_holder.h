// Holds the player's camera for all other code. Views fill it in any order as they come into the scene.
#pragma once

#include "camera/camera_rig.h"
#include "world/camera_holders.h"

// Keeps references to the player's camera, its brain, two virtual cameras and three transforms,
// and hands them out through IPlayerCameraHolder. SetCamera, SetBrain and SetProjectilePlace are
// not part of that interface, so a view that fills them needs this class itself. The getters
// return what is held at that moment, which can be null before the matching part is set;
// RayCastProvider::GetHitPoint, for one, tests GetCamera for that.
class PlayerCameraHolder final : public Implements<IPlayerCameraHolder> {
public:
    // Set by the camera's view.
    void SetCamera(Camera& camera) { camera_ = camera; }
    void SetBrain(CameraBrain& brain) { brain_ = brain; }
    // Takes a pointer where the two setters above take references, so a caller can also pass null
    // to leave no place set.
    void SetProjectilePlace(Transform* place) { projectilePlace_ = place; }

    Camera* GetCamera() const override { return camera_.Get(); }
    float TargetHeight() const override;
    void TargetHeight(float height) override;
    Transform* GetProjectilePlace() const override { return projectilePlace_.Get(); }
    Transform* Follow() const override { return follow_.Get(); }
    void Follow(Transform* target) override;
    Transform* LookAt() const override { return lookAt_.Get(); }
    void LookAt(Transform* target) override;
    void Init(VirtualCamera& thirdPersonCamera, VirtualCamera& firstPersonCamera) override;
    std::vector<VirtualCamera*> VirtualCameras() const override;
    VirtualCamera* GetThirdPersonVc() const override { return thirdPerson_.Get(); }
    VirtualCamera* GetFirstPersonVc() const override { return firstPerson_.Get(); }
    void SetCameraBlurEnabled(bool enabled) override;
    void Update() override;
    void SetEnabled(bool enabled) override;
    void SetFirstPerson(bool firstPerson) override;

private:
    void ShowBody(bool isSeen);

    Ref<Camera> camera_;
    Ref<CameraBrain> brain_;
    Ref<VirtualCamera> thirdPerson_, firstPerson_;
    Ref<Transform> follow_, lookAt_, projectilePlace_;
};
