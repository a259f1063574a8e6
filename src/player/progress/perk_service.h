#pragma once

#include "engine/interface.h"
#include "player/progress/perk_settings.h"

class PerkEntity;

struct IPerkService : Interface {
    /// Whether the player's level is too low for the perk.
    virtual bool IsLockedByLevel(const PerkEntity& perk) const = 0;
    virtual bool IsPurchased(const PerkEntity& perk) const = 0;
    /// Whether the player can learn a perk now, with that many perk points.
    virtual bool CanLearn(int perkPoints) const = 0;
    /// Returns the perk points for everything that the player has not learned.
    virtual int CostOfTheRest() const = 0;
};

struct IPerkLocalizer : Interface {
    /// If the perk has no texts, logs an error and returns a placeholder.
    virtual PerkLocalizationValue GetValue(EPerkType perkType) const = 0;
};
