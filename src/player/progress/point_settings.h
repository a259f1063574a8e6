// Survival points, attribute points and their prices.
#pragma once

#include "engine/interface.h"
#include "model/tables/rows.h"

struct ActionToSurvivalPoints {
    EPlayerAction action{};
    int survivalPoints = 0;
    FIELDS(ActionToSurvivalPoints, (action, Key()), survivalPoints)
};

struct ISurvivalPointsByActionBase : Interface {
    virtual int GetSurvivalPointsByAction(EPlayerAction action) const = 0;
};

struct ZombieKillToSurvivalPoints {
    EEnemyType enemyType{};
    int survivalPoints = 0;
    int suddenSurvivalPoints = 0; // if the enemy had not noticed the player
    FIELDS(ZombieKillToSurvivalPoints, (enemyType, Key()), survivalPoints, suddenSurvivalPoints)
};

struct ISurvivalPointsByKillBase : Interface {
    virtual const ZombieKillToSurvivalPoints* GetSurvivalKillByEnemyKill(EEnemyType enemyType) const = 0;
};

/// The effect of one more point in an attribute.
struct AttributeUpgrade {
    float delta = 0;
    int coinsPrice = 0;
    FIELDS(AttributeUpgrade, delta, coinsPrice)
};

struct AttributePointSettings {
    EPlayerAttribute attribute{};
    std::vector<AttributeUpgrade> upgrades; // for the first point, the second…
    FIELDS(AttributePointSettings, (attribute, Key()), upgrades)
};

struct IAttributePointSettingsBase : Interface {
    /// Returns the upgrade for the n-th point. Throws if there is none.
    virtual const AttributeUpgrade& GetAttributeValueByPoints(EPlayerAttribute attribute,
                                                              int attributePoints) const = 0;
    virtual const AttributeUpgrade* GetUpgradeNullable(EPlayerAttribute attribute, int attributePoints) const = 0;
};

/// Returns the effect of an upgrade as a text for the player.
std::string GainOf(EPlayerAttribute attribute, const AttributeUpgrade& upgrade);
