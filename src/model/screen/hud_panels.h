// Interfaces through which the systems use the HUD's panels.
#pragma once

#include "engine/interface.h"
#include "model/uid.h"

class BuffEntity;
class InteractLinkableCrosshair;
class Sprite;

struct IDisplayLogViewController : Interface {
    /// Lines appear one after another. As with `SignalDisplayLog`, equal lines with a count are added up.
    virtual void Display(const std::string& message, bool displayShadow, std::shared_ptr<const Sprite> icon,
                         int count) = 0;
};

/// The icons of the player's buffs.
struct IBuffsViewController : Interface {
    virtual void AddBuff(BuffEntity& buff) = 0;
    virtual void RemoveBuff(BuffEntity& buff) = 0;
    virtual void ClearAllBuffs() = 0;
};

/// The progress of a container search.
struct IInspectionController : Interface {
    virtual void Show(Uid container) = 0;
    virtual void Hide() = 0;
};

struct IWeaponCrosshairHandler : Interface {
    /// Sets the crosshair that is visible.
    virtual void Initialize(InteractLinkableCrosshair& crosshair) = 0;
    virtual void OnShoot() = 0;
    virtual void OnHit() = 0;
};
