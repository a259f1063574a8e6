#pragma once

#include "player/progress/perk_settings.h"

class PerkEntity;

class IPerkService {
public:
    virtual ~IPerkService() = default;
    /// The player has not come far enough for it.
    virtual bool IsLockedByLevel(const PerkEntity& perk) const = 0;
    virtual bool IsPurchased(const PerkEntity& perk) const = 0;
    /// Whether he can learn one now, with so many perk points.
    virtual bool CanLearn(int perkPoints) const = 0;
    /// Perk points for all that he has not learned.
    virtual int CostOfTheRest() const = 0;
};

class IPerkLocalizer {
public:
    virtual ~IPerkLocalizer() = default;
    /// Logs a miss, and gives a stand-in.
    virtual PerkLocalizationValue GetValue(EPerkType perkType) const = 0;
};
