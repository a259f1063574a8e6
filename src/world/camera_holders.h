// The cameras of the world and of the canvas.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"

class Camera;
class Transform;
class VirtualCamera;

struct ICameraHolder : Interface {
    /// Null until there is a camera.
    virtual Camera* GetCamera() const = 0;
};

/// The player's camera, which follows one of two virtual cameras: third person or first person.
struct IPlayerCameraHolder : ICameraHolder {
    virtual float TargetHeight() const = 0;
    virtual void TargetHeight(float height) = 0;
    /// The point from which the player's throws start.
    virtual Transform* GetProjectilePlace() const = 0;
    virtual Transform* Follow() const = 0;
    virtual void Follow(Transform* target) = 0;
    virtual Transform* LookAt() const = 0;
    virtual void LookAt(Transform* target) = 0;
    virtual void Init(VirtualCamera& thirdPersonCamera, VirtualCamera& firstPersonCamera) = 0;
    /// Third person, then first person; empty before `Init`.
    virtual std::vector<VirtualCamera*> VirtualCameras() const = 0;
    virtual VirtualCamera* GetThirdPersonVc() const = 0;
    virtual VirtualCamera* GetFirstPersonVc() const = 0;
    /// Blurs the world behind an open window.
    virtual void SetCameraBlurEnabled(bool enabled) = 0;
    /// Call this once a frame, after the rules of play.
    virtual void Update() = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual void SetFirstPerson(bool firstPerson) = 0;
};

class IUiCameraHolder : public ICameraHolder {};

struct ICanvasHolder : Interface {
    virtual Rect GetRect() const = 0;
    virtual Vector3 GetPositionFromScreenPosition(const Vector2& screenPosition) const = 0;
    virtual bool ScreenPointToLocalPointInRectangle(const Vector2& screenPoint, Vector2& localPoint) const = 0;
};

struct ICrosshairService : Interface {
    virtual bool CanFocusCrosshair() = 0;
    virtual Vector2 GetCrosshairScreenPosition(const Vector3& worldPosition) = 0;
};
