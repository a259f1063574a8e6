// What the rules of play ask of the HUD: the player's fingers, and how the player fares.
#pragma once

#include "engine/math/math.h"

/// The stick.
class IMoveController {
public:
    virtual ~IMoveController() = default;
    /// Right and forward, at most 1 long.
    virtual Vector2 Velocity() const = 0;
    virtual void OnJumpComplete() = 0;
    /// Lets go of it: the player stands.
    virtual void Reset() = 0;
};

class ISwimController {
public:
    virtual ~ISwimController() = default;
    /// 1 while the player wants up, -1 for down.
    virtual float VerticalSwimVelocity() const = 0;
};

class IStealthModeController {
public:
    virtual ~IStealthModeController() = default;
    virtual void SetStealthMode(bool stealthMode) = 0;
    virtual void SetStealthButtonState(bool enable) = 0;
};

class IInteractViewController {
public:
    virtual ~IInteractViewController() = default;
    /// The dot that says that something new is in the inventory.
    virtual void SetInventoryNotificationVisible(bool visible) = 0;
};

class IDamageViewController {
public:
    virtual ~IDamageViewController() = default;
    /// Of its maximum, 0 to 1.
    virtual void SetHealth(float percent) = 0;
    /// Shows from which side a hit came.
    virtual void AddTakeDamage(const Vector3& playerLookDirection, const Vector3& damageDirection) = 0;
};

class IKnockedViewController {
public:
    virtual ~IKnockedViewController() = default;
    virtual void SetPanelActive(bool active) = 0;
};

/// The buttons, for the keyboard of a developer.
class IHudButtons {
public:
    virtual ~IHudButtons() = default;
    virtual void Interact() = 0;
    virtual void OpenInventory() = 0;
    virtual void OpenCraft() = 0;
};
