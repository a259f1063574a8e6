// Survival points, attribute points and what they cost.
#pragma once

#include "model/tables/rows.h"

struct ActionToSurvivalPoints {
    EPlayerAction action{};
    int survivalPoints = 0;
    FIELDS(ActionToSurvivalPoints, (action, Key()), survivalPoints)
};

class ISurvivalPointsByActionBase {
public:
    virtual ~ISurvivalPointsByActionBase() = default;
    virtual int GetSurvivalPointsByAction(EPlayerAction action) const = 0;
};

struct ZombieKillToSurvivalPoints {
    EEnemyType enemyType{};
    int survivalPoints = 0;
    int suddenSurvivalPoints = 0; // for one that had not noticed the player
    FIELDS(ZombieKillToSurvivalPoints, (enemyType, Key()), survivalPoints, suddenSurvivalPoints)
};

class ISurvivalPointsByKillBase {
public:
    virtual ~ISurvivalPointsByKillBase() = default;
    virtual const ZombieKillToSurvivalPoints* GetSurvivalKillByEnemyKill(EEnemyType enemyType) const = 0;
};

/// What one more point in an attribute gives.
struct AttributeUpgrade {
    float delta = 0;
    int coinsPrice = 0;
    FIELDS(AttributeUpgrade, delta, coinsPrice)
};

struct AttributePointSettings {
    EPlayerAttribute attribute{};
    std::vector<AttributeUpgrade> upgrades; // the first point, the second…
    FIELDS(AttributePointSettings, (attribute, Key()), upgrades)
};

class IAttributePointSettingsBase {
public:
    virtual ~IAttributePointSettingsBase() = default;
    /// The upgrade that the n-th point buys. An error if there is none.
    virtual const AttributeUpgrade& GetAttributeValueByPoints(EPlayerAttribute attribute,
                                                              int attributePoints) const = 0;
    /// The same, or null.
    virtual const AttributeUpgrade* GetUpgradeNullable(EPlayerAttribute attribute, int attributePoints) const = 0;
};

/// What an upgrade is good for, in the player's words.
std::string GainOf(EPlayerAttribute attribute, const AttributeUpgrade& upgrade);
