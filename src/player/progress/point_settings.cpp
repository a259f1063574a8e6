/*
 * Answers what points cost and bring, from tables that are registered at the end under their
 * interfaces. The lookups differ in how they treat a missing row: an action is worth 0, a kill
 * gives null, and an attribute either throws or gives null, depending on the method. Attribute
 * points count from 1, while their upgrades are stored from index 0. A separate function turns an
 * upgrade into text for the player.
 */
#include "player/progress/point_settings.h"

#include "items/transaction_service.h"
#include "model/tables/tables.h"

namespace {

struct TransactionBase final : ITransactionBase {
    int survivalPointsDailyLimit = 0;
    int perkPointsExchange = 0, coinsPerPerkPoint = 0;
    int survivalPointsExchange = 0, survivalPointsPerCoins = 0;
    int uninstallWeaponModuleCost = 0;

    int SurvivalPointsDailyLimit() const override { return survivalPointsDailyLimit; }
    int PerkPointsExchange() const override { return perkPointsExchange; }
    int CoinsPerPerkPoint() const override { return coinsPerPerkPoint; }
    int SurvivalPointsExchange() const override { return survivalPointsExchange; }
    int SurvivalPointsPerCoins() const override { return survivalPointsPerCoins; }
    int UninstallWeaponModuleCost() const override { return uninstallWeaponModuleCost; }

    // Zero and negative values are both reported.
    void Check(TableCheck& check) const { check.Expect(survivalPointsPerCoins > 0, "a coin buys no survival points"); }

    FIELDS(TransactionBase, survivalPointsDailyLimit, perkPointsExchange, coinsPerPerkPoint, survivalPointsExchange,
           survivalPointsPerCoins, uninstallWeaponModuleCost)
};

struct SurvivalPointsByActionBase final : ISurvivalPointsByActionBase {
    std::vector<ActionToSurvivalPoints> actionToSurvivalPointsVos;

    // An action without a row earns nothing, so the table needs rows only for actions that pay.
    int GetSurvivalPointsByAction(EPlayerAction action) const override {
        auto* row = FindRow(actionToSurvivalPointsVos, &ActionToSurvivalPoints::action, action);
        return row ? row->survivalPoints : 0;
    }

    FIELDS(SurvivalPointsByActionBase, actionToSurvivalPointsVos)
};

struct SurvivalPointsByKillBase final : ISurvivalPointsByKillBase {
    std::vector<ZombieKillToSurvivalPoints> survivalPointsByEnemyKillVos;

    // Returns a pointer into the table, or null for a type without a row, so callers have to check
    // it.
    const ZombieKillToSurvivalPoints* GetSurvivalKillByEnemyKill(EEnemyType enemyType) const override {
        return FindRow(survivalPointsByEnemyKillVos, &ZombieKillToSurvivalPoints::enemyType, enemyType);
    }

    // Tries the lookup for the values of the enum, where null counts as a failure. A new enemy
    // type therefore needs a row here too.
    void Check(TableCheck& check) const {
        check.ExpectEach<EEnemyType>("{0} pays no survival points",
                                     [&](EEnemyType type) { return GetSurvivalKillByEnemyKill(type); });
    }

    FIELDS(SurvivalPointsByKillBase, survivalPointsByEnemyKillVos)
};

struct AttributePointSettingsBase final : IAttributePointSettingsBase {
    std::vector<AttributePointSettings> attributePointSettings;

    // For callers that know the point exists. An unknown attribute throws in OrThrow, and a number
    // out of range throws in at(): 0 points become -1, which turns into a huge index.
    const AttributeUpgrade& GetAttributeValueByPoints(EPlayerAttribute attribute, int attributePoints) const override {
        auto& row = OrThrow(FindRow(attributePointSettings, &AttributePointSettings::attribute, attribute),
                            "[{0}] No value for attribute {1}", "AttributePointSettingsBase", attribute);
        return row.upgrades.at(static_cast<size_t>(attributePoints - 1));
    }

    // For callers that may ask beyond the end, such as for the next upgrade at the maximum. With
    // three upgrades, 1 to 3 give an entry, while 0 and 4 give null.
    const AttributeUpgrade* GetUpgradeNullable(EPlayerAttribute attribute, int attributePoints) const override {
        auto* row = FindRow(attributePointSettings, &AttributePointSettings::attribute, attribute);
        // The range is checked before the cast, as operator[] below does no check. std::ssize is
        // signed, so it compares with an int without conversion to unsigned.
        bool isThere = row && attributePoints > 0 && attributePoints <= std::ssize(row->upgrades);
        return isThere ? &row->upgrades[static_cast<size_t>(attributePoints - 1)] : nullptr;
    }

    FIELDS(AttributePointSettingsBase, attributePointSettings)
};

} // namespace

// Writes the number with at most two decimals and the gain right behind it, so each text brings
// its own space or percent sign. A delta of 5 for Stealth gives "+5% harder to see".
std::string GainOf(EPlayerAttribute attribute, const AttributeUpgrade& upgrade) {
    const char* gain = "";
    switch (attribute) {
    case EPlayerAttribute::Strength: gain = " health, breath\nHeals you fully"; break;
    case EPlayerAttribute::Stamina: gain = " stamina, energy\nRests you fully"; break;
    case EPlayerAttribute::Vitality: gain = " hunger, thirst\nFeeds you fully"; break;
    case EPlayerAttribute::Stealth: gain = "% harder to see"; break;
    // Other attributes show the number alone.
    default: break;
    }
    return Format("+{0:0.##}{1}", upgrade.delta, gain);
}

REGISTER_TABLE(ITransactionBase, TransactionBase)
REGISTER_TABLE(ISurvivalPointsByActionBase, SurvivalPointsByActionBase)
REGISTER_TABLE(ISurvivalPointsByKillBase, SurvivalPointsByKillBase)
REGISTER_TABLE(IAttributePointSettingsBase, AttributePointSettingsBase)
