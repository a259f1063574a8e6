/*
 * Implements the station upgrade, level bonus and recipe tables behind their interfaces, as plain
 * lists of rows that the table macros fill. Lookups go by station type first and then by level,
 * and a missing station row throws. Two of the tables also have a Check, which tests the rules
 * that the lookups and recipes rely on. The recipe check reads the other tables through their
 * interfaces, and follows recipes across stations and handcraft to find loops that create items
 * from nothing.
 */
#include "crafting/crafting_settings.h"

#include "model/records/blueprint_receipts.h"
#include "model/tables/tables.h"

namespace {

struct StationUpgrades {
    EStationType type{};
    std::vector<StationUpgradeSettings> values;
    FIELDS(StationUpgrades, (type, Key()), values)
};

struct StationUpgradeBase final : IStationUpgradeBase {
    std::vector<StationUpgrades> values;

    const std::vector<StationUpgradeSettings>& GetUpgrades(EStationType type) const {
        return OrThrow(FindRow(values, &StationUpgrades::type, type), "[{0}] No upgrade settings for {1}",
                       "StationUpgradeBase", type)
            .values;
    }

    // A row with an empty upgrade list gives the lowest int, so a caller who compares levels must
    // allow for level 1 itself.
    int GetMaxLevel(EStationType type) const override {
        int highest = std::numeric_limits<int>::min();
        for (const StationUpgradeSettings& upgrade : GetUpgrades(type)) highest = std::max(highest, upgrade.level);
        return highest;
    }
    // Rows are keyed by the level that they lead to, so a station at level 1 gets the row with
    // level 2. At the highest level there is no such row and this throws.
    const StationUpgradeSettings& GetUpgradeSettings(EStationType type, int currentLevel) const override {
        return OrThrow(FindRow(GetUpgrades(type), &StationUpgradeSettings::level, currentLevel + 1),
                       "[{0}] No upgrade settings {1}", "StationUpgradeBase", currentLevel);
    }

    // Row 0 must lead to level 2, row 1 to level 3. A gap would stop a station for good, as
    // GetUpgradeSettings looks only for the next level.
    void Check(TableCheck& check) const {
        for (const StationUpgrades& station : values)
            for (size_t i = 0; i < station.values.size(); i++)
                check.Expect(station.values[i].level == static_cast<int>(i) + 2,
                             "{0}: the levels must be 2, 3, 4 and so on", station.type);
    }

    FIELDS(StationUpgradeBase, values)
};

struct StationBonuses {
    EStationType type{};
    std::vector<StationLevelBonus> values;
    FIELDS(StationBonuses, (type, Key()), values)
};

struct StationLevelBonusBase final : IStationLevelBonusBase {
    std::vector<StationBonuses> values;

    StationLevelBonus GetBonus(EStationType type, int currentLevel) const override {
        auto* station = FindRow(values, &StationBonuses::type, type);
        auto& bonuses = OrThrow(station, "[{0}] No data for {1}", "StationLevelBonusBase", type).values;
        if (bonuses.empty()) {
            Log::Error("[StationLevelBonusBase] No bonuses at all for {0}. Returning new", type);
            return {currentLevel, 0};
        }
        auto* row = FindRow(bonuses, &StationLevelBonus::level, currentLevel);
        // The fallback is the last row in table order, so rows should be sorted by level. With
        // rows for levels 1 and 2, level 3 gets the bonus of level 2.
        return row ? *row : bonuses.back();
    }

    FIELDS(StationLevelBonusBase, values)
};

struct StationReceiptsBase final : IStationReceiptsBase {
    std::vector<StationReceipt> receipts;

    const std::vector<StationReceipt>& Receipts() const override { return receipts; }

    void Check(TableCheck& check) const {
        auto& upgrades = check.Table<IStationUpgradeBase>();
        auto& bonuses = check.Table<IStationLevelBonusBase>();
        for (const StationReceipt& receipt : receipts) {
            auto expect = [&](bool holds, std::string_view fault) {
                check.Expect(holds, "{0} of {1}: {2}", receipt.outcome.Type, receipt.stationType, fault);
            };
            // The result is not needed. The call throws if the station has no bonus row.
            bonuses.GetBonus(receipt.stationType, 1);
            // The search stops at the first recipe with this station and product, so a different
            // address means that this one is a repeat.
            expect(&receipt == &*std::ranges::find_if(receipts,
                                                      [&](auto& r) {
                                                          return r.stationType == receipt.stationType &&
                                                                 r.outcome.Type == receipt.outcome.Type;
                                                      }),
                   "a second recipe is never found");
            // The floor of 1 lets stations without upgrades have recipes for level 1.
            expect(receipt.requiredStationLevel <= std::max(1, upgrades.GetMaxLevel(receipt.stationType)),
                   "the station never reaches the level that this needs");
            expect(receipt.processTimeS > 0 && receipt.outcome.Count > 0 && !receipt.income.empty(),
                   "takes no time, takes nothing or gives nothing");
        }
        CheckChains(check);
    }

    /// No chain of recipes may multiply an item. For example, a recycled shirt must not give more rags than it takes to
    /// make another shirt.
    void CheckChains(TableCheck& check) const {
        std::vector<std::pair<std::vector<ItemVo>, ItemVo>> recipes; // by hand and at stations
        for (auto& receipt : receipts) recipes.emplace_back(receipt.income, receipt.outcome);
        for (auto& receipt : check.Table<IBlueprintReceiptsBase>().Receipts())
            recipes.emplace_back(receipt.income, receipt.outcome);

        using Amounts = std::map<EObjectType, float>;
        auto sum = [](const std::vector<ItemVo>& items, const Amounts& amounts) {
            float all = 0;
            for (const ItemVo& item : items)
                if (auto found = amounts.find(item.Type); found != amounts.end())
                    all += found->second * static_cast<float>(item.Count);
            return all;
        };
        for (auto& [ingredients, product] : recipes) {
            constexpr int Rounds = 50; // in each, the amounts reach one more step of a chain
            Amounts amounts;           // how much of the product is needed to make one piece of each item from it
            for (int round = 0; round < Rounds; round++) {
                Amounts next{{product.Type, 1.f}};
                for (auto& [income, outcome] : recipes) {
                    float each = sum(income, amounts) / static_cast<float>(outcome.Count);
                    // Zero means that no ingredient can be traced back to the product yet. The
                    // product itself stays at 1, or a loop would change the unit that all is
                    // measured in.
                    if (each == 0 || outcome.Type == product.Type) continue;
                    float& least = next.emplace(outcome.Type, each).first->second;
                    // Of several ways to make an item, the cheapest one counts, as a player would
                    // use it.
                    least = std::min(least, each);
                }
                // Compares the previous round with the new one and stops when nothing changes.
                if (std::exchange(amounts, next) == next) break;
            }
            float needed = sum(ingredients, amounts);
            // If a shirt takes 4 rags and recycles into 5, a rag costs 0.2 shirts, so a new shirt
            // costs 0.8 and the check fails. With 4 rags back it costs 1 and passes; the 0.01
            // absorbs rounding.
            check.Expect(needed == 0 || needed > static_cast<float>(product.Count) - 0.01f,
                         "{0} {1} can be made from {2} {1}", product.Count, product.Type, needed);
        }
    }

    FIELDS(StationReceiptsBase, receipts)
};

struct BlueprintReceiptsBase final : IBlueprintReceiptsBase {
    std::vector<BlueprintReceipt> receipts;

    const std::vector<BlueprintReceipt>& Receipts() const override { return receipts; }

    FIELDS(BlueprintReceiptsBase, receipts)
};

} // namespace

REGISTER_TABLE(IStationUpgradeBase, StationUpgradeBase)
REGISTER_TABLE(IStationLevelBonusBase, StationLevelBonusBase)
REGISTER_TABLE(IStationReceiptsBase, StationReceiptsBase)
REGISTER_TABLE(IBlueprintReceiptsBase, BlueprintReceiptsBase)
