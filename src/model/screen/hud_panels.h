// What the rules of play show on the HUD.
#pragma once

#include "model/uid.h"

class BuffEntity;
class InteractLinkableCrosshair;
class Sprite;

class IDisplayLogViewController {
public:
    virtual ~IDisplayLogViewController() = default;
    /// Lines wait for each other. As with `SignalDisplayLog`, those that count the same add up.
    virtual void Display(const std::string& message, bool displayShadow, std::shared_ptr<const Sprite> icon,
                         int count) = 0;
};

/// The icons of the player's buffs.
class IBuffsViewController {
public:
    virtual ~IBuffsViewController() = default;
    virtual void AddBuff(BuffEntity& buff) = 0;
    virtual void RemoveBuff(BuffEntity& buff) = 0;
    virtual void ClearAllBuffs() = 0;
};

/// How far the search of a container is.
class IInspectionController {
public:
    virtual ~IInspectionController() = default;
    virtual void Show(Uid container) = 0;
    virtual void Hide() = 0;
};

class IWeaponCrosshairHandler {
public:
    virtual ~IWeaponCrosshairHandler() = default;
    /// The one that is in sight.
    virtual void Initialize(InteractLinkableCrosshair& crosshair) = 0;
    virtual void OnShoot() = 0;
    virtual void OnHit() = 0;
};
