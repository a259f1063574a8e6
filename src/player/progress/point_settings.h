// Survival points, attribute points and what they cost.
#pragma once

#include "model/tables/rows.h"

/// Rates of exchange and prices.
class ITransactionBase {
public:
    virtual ~ITransactionBase() = default;
    /// How many survival points a day of play can earn.
    virtual int SurvivalPointsDailyLimit() const = 0;
    /// How many perk points are sold at once.
    virtual int PerkPointsExchange() const = 0;
    virtual int CoinsPerPerkPoint() const = 0;
    /// How many survival points are sold at once, at least.
    virtual int SurvivalPointsExchange() const = 0;
    virtual int SurvivalPointsPerCoins() const = 0;
    virtual int UninstallWeaponModuleCost() const = 0; // coins
};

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
    virtual const AttributeUpgrade& GetAttributeValueByPoints(EPlayerAttribute attribute, int attributePoints) const = 0;
};
