// Everything that the player pays or is paid.
#pragma once

#include "engine/interface.h"
#include "model/records/items.h"
#include "model/records/purchase_types.h"
#include "model/uid.h"

/// A price in vital values, such as health.
struct PlayerAttributeVo;

/// Checks the balance, offers to buy what is missing, runs the caller's action and only then charges. If the action
/// returns false, it costs nothing.
struct ITransactionService : Interface {
    virtual bool HasItemsForTransaction(const std::vector<ItemVo>& items) = 0;
    /// Takes the items, then runs the action. Does nothing while items are missing.
    virtual void TransactItems(const std::vector<ItemVo>& items, std::function<void()> action) = 0;
    virtual void TransactCoinsByItems(const std::vector<ItemVo>& items, std::function<bool()> callback,
                                      EIapSourceType source) = 0;
    virtual void TransactCoins(int coins, std::function<bool()> callback, EIapSourceType source) = 0;
    virtual void TransactAttributeMaxActive(const std::vector<PlayerAttributeVo>& attributes) = 0;
    /// If the tank does not contain enough, it is filled up from the cans that the player carries.
    virtual void TransactFuel(int fuel, std::function<bool()> callback) = 0;
    /// Returns the fuel in the tank and in the cans that the player carries.
    virtual int FuelAtHand() = 0;
    virtual bool HasEnoughAttributes(const std::vector<PlayerAttributeVo>& attributes) = 0;
    virtual int ConvertItemsToCoins(const std::vector<ItemVo>& items) = 0;
    /// `source` is a label for analytics.
    virtual void GainSurvivalPoints(int points, bool ignoreLimit, const std::string& source) = 0;
    virtual void SpendSurvivalPoints(int points, std::function<bool()> callback, const std::string& source) = 0;
    virtual void GainPerkPoints(int points) = 0;
    virtual void SpendPerkPoints(int points, std::function<bool()> callback) = 0;
    virtual void TransactCoinsAfterConfirmation(const std::string& message, int coins, std::function<void()> action,
                                                EIapSourceType source) = 0;
};

/// The limit on the survival points that a day of play can bring.
struct ISurvivalPointsLimit : Interface {
    /// The points gained since the last reset.
    virtual int PointsGain() const = 0;
    virtual int TotalLimit() const = 0;
    virtual int ExtraLimit() const = 0;
    virtual void ResetLimit() = 0;
    /// Returns how many points are granted.
    virtual int GainSurvivalPoints(int points) = 0;
    virtual void AddExtraLimit(int points) = 0;
};

struct ITransactionBase;

/// Exchange rates and prices.
struct ITransactionBase : Interface {
    virtual int SurvivalPointsDailyLimit() const = 0;
    /// The number of perk points that are sold at once.
    virtual int PerkPointsExchange() const = 0;
    virtual int CoinsPerPerkPoint() const = 0;
    /// The smallest number of survival points that are sold at once.
    virtual int SurvivalPointsExchange() const = 0;
    virtual int SurvivalPointsPerCoins() const = 0;
    virtual int UninstallWeaponModuleCost() const = 0; // coins
};
