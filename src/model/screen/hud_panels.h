// Interfaces through which the systems use the HUD's panels.
#pragma once

#include "engine/interface.h"
#include "model/uid.h"

class BuffEntity;
class InteractLinkableCrosshair;
class Sprite;

struct IDisplayLogViewController : Interface {
    /// Adds a line. Lines appear one after another. If a waiting line has the same message, their counts are added up.
    virtual void Display(const std::string& message, bool displayShadow, std::shared_ptr<const Sprite> icon,
                         int count) = 0;
};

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
    /// Sets the crosshair that shows shots and hits.
    virtual void Initialize(InteractLinkableCrosshair& crosshair) = 0;
    virtual void OnShoot() = 0;
    virtual void OnHit() = 0;
};
