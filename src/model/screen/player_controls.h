// Interfaces through which the systems use the HUD's controls and the view of the player's health.
#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"

/// The stick that moves the player.
struct IMoveController : Interface {
    /// Right and forward, with a length of at most 1.
    virtual Vector2 Velocity() const = 0;
    virtual void OnJumpComplete() = 0;
    /// Releases the stick, so that the player stands still.
    virtual void Reset() = 0;
};

struct ISwimController : Interface {
    /// 1 for up, -1 for down.
    virtual float VerticalSwimVelocity() const = 0;
};

struct IStealthModeController : Interface {
    virtual void SetStealthMode(bool stealthMode) = 0;
    virtual void SetStealthButtonState(bool enable) = 0;
};

struct IInteractViewController : Interface {
    /// Shows or hides the dot for new items in the inventory.
    virtual void SetInventoryNotificationVisible(bool visible) = 0;
};

struct IDamageViewController : Interface {
    /// `percent` is the health divided by its maximum, from 0 to 1.
    virtual void SetHealth(float percent) = 0;
    /// Shows from which side a hit came.
    virtual void AddTakeDamage(const Vector3& playerLookDirection, const Vector3& damageDirection) = 0;
};

struct IKnockedViewController : Interface {
    virtual void SetPanelActive(bool active) = 0;
};

/// The HUD's buttons, for developers with a keyboard.
struct IHudButtons : Interface {
    virtual void Interact() = 0;
    virtual void OpenInventory() = 0;
    virtual void OpenCraft() = 0;
};
