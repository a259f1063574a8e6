// Scenarios rely on waiting times, prices and counts in the shipped tables and in BaseGameLoop/. These tests check
// them.
#include "crafting/crafting_settings.h"
#include "enemies/ai_trees.h"
#include "enemies/enemy_settings.h"
#include "items/container_settings.h"
#include "items/object_settings.h"
#include "items/transaction_service.h"
#include "items/upkeep_settings.h"
#include "model/records/blueprint_receipts.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/records/player_attribute_vo.h"
#include "model/records/player_parameters.h"
#include "model/records/weapon_module_settings.h"
#include "model/records/weapon_vo.h"
#include "model/tables/tables.h"
#include "places/harvest_tools.h"
#include "places/location_settings.h"
#include "places/locked_doors.h"
#include "places/object_spawn_settings.h"
#include "player/player_settings.h"
#include "player/progress/experience_settings.h"
#include "player/progress/perk_settings.h"
#include "player/progress/point_settings.h"
#include "services/purchases/catalogue.h"
#include "vitals/vital_settings.h"
#include "world/in_game_settings.h"
#include "world/presentation.h"

#include <gmock/gmock.h>

namespace {

// Checks that numbers in the game's tables and in the scenarios' own tables keep the relations
// that scenarios and fair play depend on. Game loads a table by its interface, or from a given
// path, and Scenario does the same below BaseGameLoop/. The fixture keeps each loaded table alive,
// so tests can hold references and compare several tables at once. ThingRelations builds on it
// with sums of slots and coins for lists of items. No game is run: the tests read values and
// calculate with them.
struct PlayRelations : testing::Test {
    Resources resources;

    std::vector<std::shared_ptr<void>> tables;

    /// Returns the game's own table, or the table in the file.
    template <class I>
    const I& Game(const std::string& path = "") {
        auto table = Tables::Load<I>(resources, path);
        // Throwing is needed because the method returns a reference and has nothing to refer to.
        // The test framework reports the exception as a failure of this test and goes on with the
        // others.
        if (!table) throw DataError("There is no table " + path + " for " + NameOf(IdOf<I>));
        // The fixture holds the table until the test ends. Without this, the returned reference
        // would depend on someone else keeping the table.
        tables.push_back(table);
        return *table;
    }
    template <class I>
    const I& Scenario(const std::string& path) {
        return Game<I>("BaseGameLoop/" + path);
    }
};

// Vitality is not among these values; tests that depend on it check it separately.
void HasVitalsOf100(const InitialPlayerParameters& player) {
    for (float vital : {player.initialHealth, player.initialHunger, player.initialThirst, player.initialStamina,
                        player.initialStrength, player.initialOxygen})
        EXPECT_EQ(vital, 100);
}

/// Returns how much a buff changes a value in this time.
float After(float seconds, const ChangeAttributeIntervalBuff& buff) {
    // Only whole intervals count. A buff of −1 every 30 s gives −1 after 31 s and 0 after 29 s.
    // The tests therefore often ask for a moment slightly past the expected interval.
    return buff.delta * std::floor(seconds / static_cast<float>(buff.intervalSec));
}

} // namespace

TEST_F(PlayRelations, ANewPlayerHasSensibleValues) {
    auto& player = Game<IPlayerParametersBase>();
    HasVitalsOf100(player.Parameters());
    EXPECT_EQ(player.Parameters().initialSurvivalPoints, 0);
    // The two limits belong to prices checked further down: 5 coins open a locked container or buy
    // a slot, and complex containers cost at least 20. A start with 5 to 19 coins can pay the
    // former but not the latter.
    EXPECT_GE(player.Parameters().initialCoins, 5)
        << "the player cannot pay for a locked container or a slot of the inventory";
    EXPECT_LT(player.Parameters().initialCoins, 20) << "the player can pay for something that must lead to the store";

    // Speeds are compared exactly, because a walk of fixed duration ends elsewhere if the speed
    // changes. At 4 units per second, three seconds cover 12 units.
    EXPECT_EQ(Game<IPlayerGameParameters>().Speed(), 4) << "scenarios walk for a fixed time";
    EXPECT_EQ(Game<ISwimmingSettingsBase>().SwimmingSpeed(), 2);
    auto& climb = Game<IClimbingSettingsBase>().Settings();
    EXPECT_THAT(
        (std::array{climb.climbingSpeed, climb.distanceToTopUntilClimb, climb.climbUpMotion, climb.climbForwardMotion}),
        testing::ElementsAre(1, 2.5f, 1.1f, 1));
    EXPECT_EQ(Game<ISecondBreathSettingsBase>().SecondBreathSettings().clicksNumberToActivate, 6);
}

TEST_F(PlayRelations, ADragTurnsTheViewAsFarAsScenariosExpect) {
    auto& camera = Game<ICameraBase>();
    EXPECT_EQ(Game<IDefaultInGameSettingsBase>().GetDefaultSettings().CameraSensitivity, 3)
        << "scenarios expect that a pixel of a drag turns the view by 0.12 degrees";
    // The lower limit is exact, so that a long drag ends at a known angle. The upper one only has
    // to leave room for 20 degrees.
    EXPECT_EQ(camera.Settings().MinEulerX, -30);
    EXPECT_GE(camera.Settings().MaxEulerX, 20);
    EXPECT_EQ(camera.Settings().DefaultPitch, 0);
}

TEST_F(PlayRelations, ExchangeRatesAndProductsFitTheScenarios) {
    auto& rates = Game<ITransactionBase>();
    // The perk test below converts its prices with these rates, so a change here also shifts the
    // sums there.
    EXPECT_EQ(rates.SurvivalPointsPerCoins(), 10);
    EXPECT_EQ(rates.SurvivalPointsExchange(), 10);
    EXPECT_EQ(rates.PerkPointsExchange(), 1);
    EXPECT_EQ(rates.CoinsPerPerkPoint(), 45);

    // Both stores are checked, since each has its own catalogue and a product may be lacking in
    // just one.
    for (auto* path : {"tables/GoogleInAppDatabase", "tables/AppleInAppDatabase"}) {
        auto& catalogue = Game<IInAppDatabase>(path);
        auto* afterEveryTopUp = catalogue.GetProduct(EProductName::Coins_250);
        EXPECT_TRUE(afterEveryTopUp && afterEveryTopUp->isFrictionless) << path;
        for (auto [reward, price] : {std::pair(ERewardType::Coins, 150), std::pair(ERewardType::Gasoline, 1)}) {
            // Only the last offer is examined, so the check relies on the sorting to put a
            // sufficient one there. The test for an empty list must come first, because `back()`
            // needs an element.
            auto offers = catalogue.GetSortedProductsWithReward(reward);
            EXPECT_TRUE(!offers.empty() && catalogue.GetTotalRewardAmountByType(*offers.back(), reward) >= price)
                << path << ": no product for players who lack " << price << " " << NameOf(reward);
        }
    }
}

TEST_F(PlayRelations, PerkPricesFitTheScenariosAndLevelsPayForAllPerks) {
    auto& table = Scenario<IPerkBase>("Perk/Test_PerkBase");
    for (EPerkType type : {EPerkType::Medic, EPerkType::HungerControl}) EXPECT_EQ(table.GetParameters(type).size(), 2u);
    auto* medic = table.Get(EPerkType::Medic);
    EXPECT_GT(medic->requiredLevel, 1) << "a new player can already buy this perk";

    // With too few coins: a perk point for coins, then survival points for coins, each with a visit to the store.
    auto& rates = Game<ITransactionBase>();
    // The price in perk points is converted to coins. At 45 coins a point, one point costs 45 and
    // fits into the product of 50 coins, while two would cost 90 and fail.
    int firstPrice = medic->costOfUnblocking * rates.CoinsPerPerkPoint();
    int secondPrice = medic->costOfDevelopment / rates.SurvivalPointsPerCoins();
    // What remains after buying 50 coins and paying the first price. A player who starts with 10
    // coins keeps 10 + 50 − 45 = 15, so developing the perk must cost at least 16 coins, or 160
    // survival points.
    int left = Game<IPlayerParametersBase>().Parameters().initialCoins + 50 - firstPrice;
    EXPECT_LE(firstPrice, 50) << "the smallest coin product of the scenario does not cover the price";
    EXPECT_LT(left, secondPrice) << "the second price must lead to the store too";

    auto& points = Scenario<IPerkPointsByLevelBase>("Perk/Test_PerkPointsByLevelBase");
    // In the scenario's table, levels 3 and 5 are the only ones that may give perk points, so the
    // others are checked for zero as well.
    for (int level = 1; level <= Game<IExperienceLevelBase>().MaxLevel(); level++)
        EXPECT_EQ(points.GetPointsByLevel(level) > 0, level == 3 || level == 5) << level;

    // Adds up the points of all levels in the game's own table and compares them with the cost of
    // unblocking each perk once. Development is not included, since it is paid with survival
    // points.
    int paid = 0, cost = 0;
    for (int level = 1; level <= Game<IExperienceLevelBase>().MaxLevel(); level++)
        paid += Game<IPerkPointsByLevelBase>().GetPointsByLevel(level);
    for (const PerkVo& perk : Game<IPerkBase>().All()) cost += perk.costOfUnblocking;
    EXPECT_GE(paid, cost) << "the points for levels do not pay for all perks";
}

TEST_F(PlayRelations, ExperienceLevelsFitTheScenarios) {
    auto& levels = Scenario<IExperienceLevelBase>("Experience/TestExperienceLevelBase");
    // The samples cover the start, values inside the first levels and the cap: even 999999 points
    // must not lead beyond level 10. The first pair is written out because it fixes the type of
    // the list.
    for (auto [experience, level] : {std::pair(0, 1), {5, 1}, {20, 2}, {43, 3}, {60, 4}, {999999, 10}})
        EXPECT_EQ(levels.GetLevelByExperience(experience), level) << experience;
    auto& actions = Scenario<IExperienceByActionBase>("Experience/TestExperienceByActionBase");
    // Goes through all actions, so that one which should teach nothing cannot add points
    // unnoticed. Two crafts give 20 points, which is level 2 in the samples above.
    for (EPlayerAction action : AllOf<EPlayerAction>())
        EXPECT_EQ(actions.GetExperienceByAction(action), action == EPlayerAction::FoodAndDrink ? 19
                                                         : action == EPlayerAction::Craft      ? 10
                                                                                               : 0)
            << NameOf(action);
    EXPECT_EQ(Game<IExperienceLevelBase>().GetLevelByExperience(0), 1);
}

TEST_F(PlayRelations, VitalsChangeAsFastAsScenariosExpect) {
    // Both folders have their own start values, and the calculations below assume bars of 100.
    for (auto* path : {"PlayerAttributes", "InventoryActions"}) {
        auto& player = Scenario<IPlayerParametersBase>(std::string(path) + "/InitialPlayerParametersBase");
        HasVitalsOf100(player.Parameters());
        EXPECT_EQ(player.Parameters().initialVitality, 100) << "scenarios measure skills from this value";
    }
    EXPECT_EQ(Scenario<IPlayerParametersBase>("InventoryActions/InitialPlayerParametersBase").Parameters().initialCoins,
              100);

    auto& rules = Scenario<IPlayerAttributesBase>("PlayerAttributes/PlayerAttributesBase");
    auto& hunger = rules.HungerSettings();
    auto& thirst = rules.ThirstSettings();
    auto& stamina = rules.StaminaSettings();
    auto& oxygen = rules.OxygenSettings();
    // Some of these limits are exact and others open. An equality means that a scenario compares
    // the value itself; with `LE`, it is enough that the bar has dropped by one at that time.
    EXPECT_LE(After(31, hunger.decreaseHungerBuff), -1);
    EXPECT_EQ(After(6, hunger.decreaseHealthWhenZeroHungerBuff), -1);
    EXPECT_EQ(After(11, hunger.increaseHealthBuff.increaseBuff), 1);
    EXPECT_EQ(hunger.increaseHealthBuff.hungerFromPermanentMaxThreshold, 0.8f);
    EXPECT_EQ(hunger.stopStaminaRegBuff.hungerFromPermanentMaxThreshold, 0.25f);
    // Together with the next line, this encloses the interval: nothing may happen within 10.5 s,
    // but a point must be gone after 21 s. An interval of 20 s passes, one of 10 s or 25 s does
    // not.
    EXPECT_EQ(After(10.5f, thirst.decreaseThirstBuff), 0);
    EXPECT_LE(After(21, thirst.decreaseThirstBuff), -1);
    EXPECT_LE(After(9, thirst.decreaseHealthWhenZeroThirstBuff), -1);
    EXPECT_EQ(thirst.decreaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier, 0.5f);
    EXPECT_EQ(thirst.increaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier, 1.4f);
    EXPECT_EQ(stamina.restoreStaminaCurrentFromActiveMaxBuff.multiplier, 0.1f);
    EXPECT_EQ(stamina.stopStaminaRegWhenZero.elapsedSec, 5);
    // The maximum of hunger, thirst and stamina shrinks at the same pace, so one condition serves
    // the three buffs. Its parameter is generic and needs just the two fields.
    auto wearsDown = [](auto& buff) { return buff.fromPermanentMaxMultiplier == 0.1f && buff.intervalSec == 60; };
    EXPECT_TRUE(wearsDown(hunger.decreaseHungerActiveMaxBuff) && wearsDown(thirst.decreaseThirstActiveMaxBuff) &&
                wearsDown(stamina.decreaseStaminaActiveMaxBuff));
    // The change is negative and applies per second: −10 empties a bar of 100 in exactly 10 s, and
    // −9 would leave 10.
    EXPECT_LE(oxygen.changeOxygenUnderWaterPerSecond.delta * 10, -100)
        << "the player can hold their breath for more than 10 s";
    // Six seconds above the water must make up for two below it. If a second under water costs 10,
    // the bar lacks 20, and each second of breathing has to return at least 3.34.
    EXPECT_GE(oxygen.regenerateOxygenAboveTheWater.delta * 6, -oxygen.changeOxygenUnderWaterPerSecond.delta * 2);
    EXPECT_LE(After(1, oxygen.changeHealthWhenZeroOxygenBuff), -1);
    // The threshold is a negative share, so a value below zero means that crafting does make the
    // player hungrier in these scenarios.
    EXPECT_LT(rules.ExhaustionSettings().hungerExhaustion.craftExhaustion.attributeFromPermanentMaxThreshold, 0);
}

// Assumes one point per level and puts all of them into a single attribute. The lookup must have a
// value for that many points in each of the four attributes, or a player who specialises would run
// into an exception.
TEST_F(PlayRelations, AllAttributePointsCanBeSpentOnOneAttribute) {
    for (auto attribute :
         {EPlayerAttribute::Strength, EPlayerAttribute::Stamina, EPlayerAttribute::Vitality, EPlayerAttribute::Stealth})
        EXPECT_NO_THROW(Game<IAttributePointSettingsBase>().GetAttributeValueByPoints(
            attribute, Game<IExperienceLevelBase>().MaxLevel()))
            << NameOf(attribute);
}

TEST_F(PlayRelations, HungerThirstAndDrowningKillDespiteVitality) {
    auto& rules = Game<IPlayerAttributesBase>();
    auto& points = Game<IAttributePointSettingsBase>();
    // Takes the worst case, a player who puts each point into vitality. The changes of the points
    // are added one after another, because each point has its own.
    float vitality = Game<IPlayerParametersBase>().Parameters().initialVitality;
    for (int point = 1; point <= Game<IExperienceLevelBase>().MaxLevel(); point++)
        vitality += points.GetAttributeValueByPoints(EPlayerAttribute::Vitality, point).delta;
    // Vitality heals a hundredth of itself per second, so a starving player dies only if the loss
    // is faster. With a vitality of 200, that is 2 a second: −5 every 2 s passes, −4 every 2 s
    // only balances it and fails.
    for (auto& buff : {rules.HungerSettings().decreaseHealthWhenZeroHungerBuff,
                       rules.ThirstSettings().decreaseHealthWhenZeroThirstBuff,
                       rules.OxygenSettings().changeHealthWhenZeroOxygenBuff})
        EXPECT_LT(buff.delta / static_cast<float>(buff.intervalSec), -vitality / 100) << buff.buffName;
}

TEST_F(PlayRelations, BandagesAreWorthTheirPrice) {
    auto& fed = Game<IPlayerAttributesBase>().HungerSettings().increaseHealthBuff.increaseBuff;
    // Health gained in a minute of waiting: from vitality, at a hundredth per second, and from
    // being well fed. A vitality of 20 gives 12, and a buff of 1 every 10 s another 6, so bandages
    // would have to heal at least 18.
    float aMinute = Game<IPlayerParametersBase>().Parameters().initialVitality / 100 * 60 + After(60, fed);
    EXPECT_LE(aMinute, Game<IConsumableObjectsBase>().GetConsumableNullable(EObjectType::Bandages)->health)
        << "bandages heal less than a minute of waiting";
    EXPECT_GT(aMinute, 5) << "players without bandages have to wait too long";
}

TEST_F(PlayRelations, HalfAMinuteOfCraftingMakesNobodyHungry) {
    auto& costs = Game<IPlayerAttributesBase>().ExhaustionSettings();
    // The cost of one craft is a negative share of the bar. At −0.001, 150 crafts take 0.15 and
    // pass; at −0.002 they take 0.3 and fail. Hunger and thirst are held to the same limit.
    for (auto& cost : {costs.hungerExhaustion.craftExhaustion, costs.thirstExhaustion.craftExhaustion})
        EXPECT_GT(150 * cost.attributeFromPermanentMaxThreshold, -0.2f) << "150 planks cost a fifth of the bar";
}

TEST_F(PlayRelations, CraftingTeachesLessThanHarvesting) {
    constexpr auto Craft = EPlayerAction::Craft, Harvest = EPlayerAction::Harvest;
    auto& experience = Game<IExperienceByActionBase>();
    auto& points = Game<ISurvivalPointsByActionBase>();
    // Both comparisons are strict, so equal rewards fail too. The rule holds for experience as
    // well as for survival points, which come from separate tables.
    EXPECT_LT(experience.GetExperienceByAction(Craft), experience.GetExperienceByAction(Harvest))
        << "a plank teaches more than the stroke that gives its wood";
    EXPECT_LT(points.GetSurvivalPointsByAction(Craft), points.GetSurvivalPointsByAction(Harvest));
}

TEST_F(PlayRelations, EnemiesAreAsStrongAsScenariosExpect) {
    auto& aggressive = Scenario<IZombieSettingsBase>("Ai/AggressiveZombieSettingsBase");
    auto& attack = aggressive.Get(EEnemyType::T1_Zombie_simple).phaseSettings[0].FirstAttack;
    // What the player heals during the 30 s of the fight, at a hundredth of the vitality per
    // second.
    float healed = Game<IPlayerParametersBase>().Parameters().initialVitality / 100 * 30;
    // Counts the weakest damage and only the strokes of 25 s, while healing runs for the full 30
    // s. With a cooldown of 2 s, each enemy strikes 12 times; at 5 damage, three of them deal 180,
    // enough against 100 health and 30 healed. At 3 damage they deal 108 and fail.
    EXPECT_GT(3 * attack.Damage.min * std::floor(25 / attack.AttackCooldown), 100 + healed)
        << "three enemies need more than 30 s to kill the player";

    auto& dummy = Scenario<IZombieSettingsBase>("Ai/DummyZombieSettingsBase").Get(EEnemyType::T1_Zombie_simple);
    // The exact health matters to the weapon test below, where a single shot has to reach it.
    EXPECT_EQ(dummy.phaseSettings[0].MaxHealth, 20);
    EXPECT_EQ(dummy.MaxWakeCount(), 1);
    EXPECT_LT(dummy.phaseSettings[0].TimeBeforeWake, 11);
    EXPECT_FALSE(
        Scenario<IAiBTreeSettingsBase>("Ai/TestAiBTreeSettingsBase").Get(EEnemyType::T1_Zombie_simple).empty());
}

namespace {

/// Relations between items: their prices, and how many slots they fill.
struct ThingRelations : PlayRelations {
    // Can be initialised here because the members of the base class, which Game uses, are
    // constructed first.
    const IObjectsSettingBase& objects = Game<IObjectsSettingBase>();

    int StackOf(EObjectType type) const { return objects.GetObject(type).maxItemCountInSlot; }
    // Rounds each entry up to whole stacks: 200 pieces at 50 a stack fill 4 cells, 201 fill 5.
    // Entries are not merged, so two entries of the same type count separately even if they would
    // fit into one stack. The stack size must be at least 1.
    int CellsOf(const std::vector<ItemVo>& items) const {
        int cells = 0;
        for (const ItemVo& item : items) cells += (item.Count + StackOf(item.Type) - 1) / StackOf(item.Type);
        return cells;
    }
    // Uses the price of a single piece times the count, so an empty list is worth 0.
    int CoinsOf(const std::vector<ItemVo>& items) const {
        int coins = 0;
        for (const ItemVo& item : items) coins += objects.GetObject(item.Type).coinsEquivalentPerOne * item.Count;
        return coins;
    }
    const std::vector<ItemVo>& Items(const std::string& path) { return Scenario<IDefaultItemsBase>(path).Items(); }
    /// Expects that the items fill exactly `cells` stacks.
    void FillsCells(const std::string& path, int cells) {
        // Checks the number of entries and that each is a full stack. Both are needed: ten
        // half-filled entries also take ten cells, but would still accept another item of their
        // type.
        auto& items = Items(path);
        EXPECT_EQ(items.size(), static_cast<size_t>(cells)) << path;
        for (const ItemVo& item : items) EXPECT_EQ(item.Count, StackOf(item.Type)) << path;
    }
};

// Both ends belong to the range.
MATCHER_P2(IsBetween, least, most, "") { return least <= arg && arg <= most; }

} // namespace

TEST_F(ThingRelations, StartItemsAndSlotsFitTheScenarios) {
    auto& inventory = Scenario<IInventorySettingsBase>("InventoryActions/InventorySettingsBase").ContainerSettings();
    // The lists of ten and nine full stacks below depend on this capacity: ten leave no free slot
    // and nine leave exactly one.
    EXPECT_EQ(inventory.startCapacity, 10);
    EXPECT_GE(inventory.maxExpandSlots, 5);
    EXPECT_EQ(inventory.priceForExpandOneSlot, 5);
    using enum EObjectType;
    for (auto type : {Apple, BottleOfWater, Berries, MechanicalParts, RubberParts, Bolts})
        EXPECT_EQ(StackOf(type), 10) << NameOf(type);
    EXPECT_EQ(StackOf(Wood), 50);
    EXPECT_GE(StackOf(Plank), 10);

    // This is a copy, so the wood added below does not change the table that later lines load.
    auto withWood = Game<IDefaultItemsBase>().Items();
    EXPECT_LE(CellsOf(withWood), 4);
    // Reserves nine free slots beside the start items. If these take 4 cells, a new inventory
    // needs at least 13.
    EXPECT_GE(Game<IInventorySettingsBase>().ContainerSettings().startCapacity, CellsOf(withWood) + 9)
        << "a new inventory has too few free slots to build a small house";
    // Adds 200 pieces of wood, which fill 4 slots at 50 a stack. With at most 4 slots for the
    // start items, 8 of the scenario's 10 are taken.
    withWood.push_back({Wood, 200});
    EXPECT_LE(CellsOf(withWood), inventory.startCapacity);
    EXPECT_GE(Game<IBackpackBase>().Get(MilitaryBackpack).capacity, 2);

    // Order and counts both matter here: the same items in another order fail.
    EXPECT_THAT(Items("InventoryActions/DefaultItemsBase"),
                testing::ElementsAre(ItemVo{Apple, 1}, ItemVo{BottleOfWater, 2}, ItemVo{IronOre, 1}));
    FillsCells("InventoryActions/Split_Full_DefaultItemsBase", 10);
    FillsCells("DropContainer/DefaultItemsBase_Inventory_One_Slot_Empty", 9);
    FillsCells("Loot/LootTest_DefaultItemsBase_InventoryFull", 10);
    for (auto* empty : {"Loot/LootTest_DefaultItemsBase", "Craft/Blueprint/EmptyInventory_DefaultItemsBase"})
        EXPECT_TRUE(Items(empty).empty());
}

TEST_F(ThingRelations, LootContainersFitTheScenarios) {
    // Works for the rows of the three tables, which have different types but share these two
    // fields.
    auto inspects = [](auto& row) { EXPECT_EQ(row.inspectionTimeS, 2) << NameOf(row.containerId); };
    std::ranges::for_each(Game<ISimpleDropContainersBase>().DropContainers(), inspects);
    for (auto& row : Game<ILockedDropContainersBase>().DropContainers()) {
        inspects(row);
        // The price equals the smallest number of coins a new player may start with, so neither
        // can change alone.
        EXPECT_EQ(row.unlockCoinsPrice, 5) << "a new player must be able to pay this";
        EXPECT_EQ(row.unlockKeysAmount, 1);
    }
    for (auto& row : Game<IComplexDropContainersBase>().DropContainers()) {
        inspects(row);
        // The lower end lies just above what a new player can own, which leads to the store. The
        // upper end is the 50 coins of the smallest product, so one purchase is enough.
        EXPECT_THAT(row.unlockCoinsPrice, IsBetween(20, 50))
            << "too cheap for the store, or more than the smallest product";
    }
    EXPECT_EQ(Game<IGlobalContainerSettingsBase>().ContainerCapacity(), 10);
    EXPECT_EQ(Game<IGlobalContainerSettingsBase>().InnerContainerCapacity(), 4);
    EXPECT_THAT(CellsOf(Items("DropContainer/DropContainerItems")), IsBetween(1, 5));
    // Equal limits leave no room for chance, so the number of containers is the same on each run.
    for (auto& row : Scenario<IHouseSettingsBase>("DropContainer/FixedContainersCount_HouseSettingsBase").AllSettings())
        EXPECT_EQ(row.minContainersCount, row.maxContainersCount);
    EXPECT_EQ(Scenario<ILocationBase>("ReloadGamePersistence/OasisBaseTest").Locations().size(), 1u);
    // Loading is the whole check: Game throws if the table is not there.
    for (std::string folder : {"InventoryActions", "DropContainer", "ReloadGamePersistence"})
        Scenario<IObjectSpawnSettingsBase>(folder + "/ObjectSpawnSettings");
}

TEST_F(ThingRelations, RecipesForCraftingByHandFitTheScenarios) {
    // The two numbers agree only if no ingredient exceeds its stack. Sixty pieces of wood at 50 a
    // stack would take two cells for one entry and fail.
    for (auto& receipt : Game<IBlueprintReceiptsBase>().Receipts())
        EXPECT_EQ(CellsOf(receipt.income), static_cast<int>(receipt.income.size()))
            << NameOf(receipt.outcome.Type) << " needs more than one slot for an ingredient";
    // The position in the table matters: the second recipe must make a weapon. Inserting a recipe
    // before it fails the test, and `at` throws if there are fewer than two.
    auto& second = Game<IBlueprintReceiptsBase>().Receipts().at(1);
    EXPECT_EQ(objects.GetObject(second.outcome.Type).equipmentType, EEquipmentType::Weapon);
    // Start items and ingredients are rounded up separately, so the sum is the most that they can
    // take, even if some of them would share a stack.
    EXPECT_LE(CellsOf(Game<IDefaultItemsBase>().Items()) + CellsOf(second.income), 10);

    auto outcomes = [](auto& receipts) {
        std::vector<EObjectType> types;
        for (auto& receipt : receipts) types.push_back(receipt.outcome.Type);
        return types;
    };
    using enum EObjectType;
    auto& receipts = Scenario<IStationReceiptsBase>("BuildFurniture/ReceiptsBase").Receipts();
    EXPECT_THAT(outcomes(receipts), testing::IsSupersetOf({WoodenFloor, FootballHelmet, DesertEagle}));
    // Compares with the first entry of each inventory, so the planks have to stay first in both
    // lists. The size is tested before the ingredient is read, since an empty list has no first
    // element.
    for (auto& receipt : receipts) // each inventory must have more planks than one craft needs
        for (auto* path : {"BuildFurniture/DefaultItemsBase", "BuildFurniture/DefaultItemsBase_InventoryFull"})
            EXPECT_TRUE(receipt.income.size() == 1 && receipt.income[0].Type == Plank &&
                        receipt.income[0].Count < Items(path)[0].Count);

    auto& lacking = Scenario<IStationReceiptsBase>("BuildFurniture/LackingItemsReceiptsBase").Receipts().at(0);
    auto missing = lacking.income;
    // Removes the two ingredients that are not to be bought, by type and count. If the recipe
    // asked for 3 planks instead of 2, that entry would stay and the next check would count four.
    std::erase_if(missing, [](auto& item) { return item == ItemVo{Plank, 2} || item == ItemVo{Gasoline, 1}; });
    EXPECT_EQ(missing.size(), 3u);
    // The price of the three remaining ingredients together, counts included.
    EXPECT_EQ(CoinsOf(missing), 27);
    EXPECT_EQ(lacking.watchAdToCountEquivalent, 3);
}

/// Stations take time, and most need upgrades. Less material makes them worth using.
TEST_F(ThingRelations, CraftingAtAStationNeedsLessMaterialThanByHand) {
    std::map<EObjectType, float> byHand; // price of the material in coins
    // Divides by the number of pieces made, so that recipes with different yields can be compared:
    // 6 coins of material for 3 pieces count as 2 for each.
    auto material = [&](auto& receipt) {
        return static_cast<float>(CoinsOf(receipt.income)) / static_cast<float>(receipt.outcome.Count);
    };
    for (auto& receipt : Game<IBlueprintReceiptsBase>().Receipts()) byHand[receipt.outcome.Type] = material(receipt);
    // Recipes without a counterpart by hand are passed over. For the others the station must be
    // strictly cheaper, and the same price fails.
    for (auto& receipt : Game<IStationReceiptsBase>().Receipts())
        if (auto same = byHand.find(receipt.outcome.Type); same != byHand.end()) {
            EXPECT_LT(material(receipt), same->second) << NameOf(receipt.stationType) << ": " << NameOf(same->first);
        }
}

/// At a tree or a boulder, the player can buy the missing tool. The crafting window sells its material instead.
TEST_F(ThingRelations, ToolsCostAsMuchAsTheirMaterial) {
    // Compares whole recipes without dividing by the yield, because the price of the outcome
    // already includes its count. A tool worth 12 coins needs ingredients worth exactly 12; if one
    // way were cheaper, players would have a reason to avoid the other.
    for (auto& receipt : Game<IBlueprintReceiptsBase>().Receipts())
        if (objects.GetObject(receipt.outcome.Type).objectGroup == ObjectGroupType::Tool) {
            EXPECT_EQ(CoinsOf({receipt.outcome}), CoinsOf(receipt.income)) << NameOf(receipt.outcome.Type);
        }
}

TEST_F(ThingRelations, StationTimesAndPricesFitTheScenarios) {
    using enum EStationType;
    auto& receipts = Scenario<IStationReceiptsBase>("Station/Test_StationCraft_ReceiptsBase").Receipts();
    // Stops the test if the number differs, because the lines below read both recipes by index.
    ASSERT_EQ(receipts.size(), 2u);
    EXPECT_EQ(receipts[0].outcome, (ItemVo{EObjectType::Apple, 1}));
    EXPECT_THAT(receipts[0].income, testing::ElementsAre(ItemVo{EObjectType::Nail, 1}));
    // The window is narrow because scenarios wait for the craft: it must neither end early nor
    // outlast the wait.
    EXPECT_THAT(receipts[0].processTimeS, IsBetween(8, 9));
    EXPECT_LE(receipts[0].skipTimePrice, 25);
    EXPECT_EQ(receipts[1].requiredStationLevel, 2);
    auto& upgrade =
        Scenario<IStationUpgradeBase>("Station/Test_StationUpgradeBase").GetUpgradeSettings(BasicWorkbench, 1);
    EXPECT_EQ(upgrade.upgradeTimeS, 5);
    EXPECT_THAT(CoinsOf(upgrade.itemsForUpgrade), IsBetween(1, 50));
    // A bonus would shorten the crafting time checked above, so the first level must not have one.
    EXPECT_EQ(Scenario<IStationLevelBonusBase>("Station/Test_StationLevelBonusBase")
                  .GetBonus(BasicWorkbench, 1)
                  .processingSpeedBuffPercent,
              0);

    auto* broken =
        Scenario<IRestorableBase>("Restorable/Test_RestorableBase").GetNullable(EObjectType::CarpentersWorkbench);
    // The pointer is null if the table has no row for the workbench, so the test has to stop
    // before reading it.
    ASSERT_TRUE(broken);
    EXPECT_EQ(broken->itemsToRestore.size(), 2u);
    // Demands more than 2.1 s of restoration for each coin of the price. At 10 coins it must last
    // longer than 21 s. If the price falls in step with the remaining time, the first coin then
    // drops off after more than 2 s.
    EXPECT_GT(broken->restorationTimeS, 2.1f * static_cast<float>(broken->coinsToSkipTime))
        << "the price drops before the scenario reads it";
}

TEST_F(ThingRelations, ANewKitchenOrGardenIsUsefulAtOnce) {
    int meals = 0;
    for (auto& receipt : Game<IStationReceiptsBase>().Receipts()) {
        // Looks only at what a kitchen can cook before its first upgrade.
        if (receipt.stationType != EStationType::KitchenTable || receipt.requiredStationLevel > 1) continue;
        // A meal must be worth more than its ingredients, or cooking would destroy value.
        EXPECT_GT(CoinsOf({receipt.outcome}), CoinsOf(receipt.income)) << NameOf(receipt.outcome.Type);
        meals++;
    }
    EXPECT_GE(meals, 4);

    // Returns the seeds of the first recipe that makes the outcome and uses any, and 0 if there is
    // none. Both returns must have the same type, because the lambda's result type is deduced from
    // them.
    auto seedsFor = [](auto& receipts, EObjectType outcome) {
        for (auto& receipt : receipts)
            for (const ItemVo& item : receipt.income)
                if (receipt.outcome.Type == outcome && item.Type == EObjectType::Seeds) return item.Count;
        return 0;
    };
    // A bed for 3 seeds and radishes for 2 use up the five exactly and pass; one seed more in
    // either recipe fails.
    int bed = seedsFor(Game<IBlueprintReceiptsBase>().Receipts(), EObjectType::GardenBed);
    EXPECT_LE(bed + seedsFor(Game<IStationReceiptsBase>().Receipts(), EObjectType::Radish), 5)
        << "five seeds are not enough for a garden bed and its first radishes";
}

TEST_F(ThingRelations, WeaponsAndTheirModulesFitTheScenarios) {
    using enum EObjectType;
    auto eagle = Game<IWeaponBase>().Get(DesertEagle);
    EXPECT_EQ(eagle.attackType, EWeaponAttackType::Range);
    EXPECT_GE(eagle.reloadTimeSec, 0.5f) << "one press would fire twice";

    // The repair recipe has to be the first row of the scenario's table; an empty table makes `at`
    // throw.
    auto& repair = Scenario<IRepairBase>("RepairAndImprovement/RepairBase").RepairSettings().at(0);
    EXPECT_EQ(repair.objectType, DesertEagle);
    EXPECT_THAT(repair.itemsToRepair, testing::ElementsAre(ItemVo{Plank, 2}, ItemVo{Stone, 1}));
    EXPECT_THAT(CoinsOf(repair.itemsToRepair), IsBetween(1, 100));
    auto* stars =
        Scenario<IImprovementBase>("RepairAndImprovement/ImprovementBase").TryGetImprovementSettings(DesertEagle);
    // Guards the reads below: the row must exist, and the improvements at index 0 and 1 need that
    // many stars.
    ASSERT_TRUE(stars && stars->MaxQuality() >= 3);
    for (int star : {0, 1}) EXPECT_THAT(stars->improvements[star].resources, testing::ElementsAre(ItemVo{Plank, 1}));
    EXPECT_THAT(CoinsOf(stars->improvements[1].resources), IsBetween(1, 100));

    auto& modules =
        Scenario<IWeaponAvailableModuleBase>("WeaponModule/ModuleTest_WeaponAvailableModuleBase").Get(DesertEagle);
    // The silencer must come first in the list. `at` throws on an empty list, so the later uses of
    // `modules[0]` have an element.
    EXPECT_EQ(modules.at(0), EWeaponModuleType::Silencer);
    EXPECT_TRUE(Scenario<IWeaponModuleBase>("WeaponModule/ModuleTest_WeaponModuleBase").Get(modules[0]));
    EXPECT_TRUE(
        Scenario<IWeaponModuleReceiptBase>("WeaponModule/ModuleTest_WeaponModuleReceiptBase").GetReceipt(modules[0]));

    auto& weapons = Scenario<IWeaponBase>("Ai/TestWeaponBase");
    auto bat = weapons.Get(BaseballBat);
    // Without critical strikes and with equal limits, each hit does the same damage, so a scenario
    // can calculate the health that is left.
    EXPECT_TRUE(bat.attackType == EWeaponAttackType::Melee && bat.criticalStrikeProbability == 0 &&
                bat.damage.min == bat.damage.max);
    auto& dummy = Scenario<IZombieSettingsBase>("Ai/DummyZombieSettingsBase").Get(EEnemyType::T1_Zombie_simple);
    // Uses the lowest damage, so that the shot kills whatever value is drawn. The enemy has 20
    // health, as checked in the test of the enemies.
    EXPECT_GE(weapons.Get(Ak47).damage.min, dummy.phaseSettings[0].MaxHealth) << "one shot must kill the enemy";
}

TEST_F(ThingRelations, LockedDoorsFitTheScenarios) {
    auto& doors = Scenario<ILockedDoorBase>("Door/LockedDoorBaseTest");
    auto& wood = doors.GetByDoorType(EDoorType::Wood);
    // The order of the resources counts too. Opening the door also takes 10 stamina, checked in
    // the next line.
    EXPECT_THAT(wood.resources, testing::ElementsAre(ItemVo{EObjectType::Plank, 1}, ItemVo{EObjectType::Stone, 2}));
    EXPECT_THAT(wood.attributesConsumption, testing::ElementsAre(PlayerAttributeVo{EPlayerAttribute::Stamina, 10}));
    // The lower limit makes sure that the missing resources have a price at all.
    EXPECT_THAT(CoinsOf(doors.GetByDoorType(EDoorType::Metal).resources), IsBetween(1, 100));
    EXPECT_FALSE(doors.HasSettings(EDoorType::Default));
}

/// The places for loot and resources in a scene, and in the templates that it uses.
struct ScenePlaces {
    std::set<EResourceType> loot;
    std::set<EObjectType> resources;

    // Walks through arrays and objects down to the plain values, which have no children and end
    // the recursion. A "use" entry leads into the named template, so places inside templates count
    // for the scene as well. Templates must not use each other in a circle, since nothing here
    // stops one. The two kinds of places are read on the spot and not searched further.
    void Look(const Json& json, Resources& files) {
        for (const Json& item : json.Items()) Look(item, files);
        for (auto& [name, member] : json.Entries()) {
            if (name == "use") Look(*files.Load("templates/" + member.AsText()), files);
            else if (name == "LootPlace") loot.insert(FromJson<EResourceType>(member["resourceType"]));
            else if (name == "LocationResourcePlace") resources.insert(FromJson<EObjectType>(member["objectType"]));
            else Look(member, files);
        }
    }
};

/// Starts with everything that can be found, harvested or carried from the start, and crafts everything that is
/// possible.
TEST_F(ThingRelations, EveryItemCanBeObtained) {
    std::set<EObjectType> had;
    for (const ItemVo& item : Game<IDefaultItemsBase>().Items()) had.insert(item.Type);
    for (const LootChanceVo& loot : Game<IObjectSpawnSettingsBase>().GetLootChances()) had.insert(loot.type);
    auto& scenes = Game<ILocationSceneBase>();
    auto& lootBase = Game<ILootBase>();
    std::map<ELocationType, ScenePlaces> places;
    // Locations without a scene are passed over; their entry in `places` is created empty later,
    // so nothing can be harvested there.
    for (ELocationType type : AllOf<ELocationType>())
        if (auto* scene = scenes.GetSceneName(type)) {
            places[type].Look(*resources.Load("scenes/" + *scene), resources);
            for (EResourceType kind : places[type].loot)
                for (const LootVo& loot : lootBase.GetAllByType(kind)) had.insert(loot.objectType);
        }
    auto take = [&](const std::vector<ResourceInDropContainer>& resources) {
        for (auto& resource : resources) had.insert(resource.objectType);
    };
    // Contents of locked containers are not added, so an item that is found only there needs
    // another source to pass.
    for (auto& row : Game<ISimpleDropContainersBase>().DropContainers()) take(row.resources);
    for (auto& row : Game<IComplexDropContainersBase>().DropContainers()) {
        take(row.resources);
        take(row.lockedResources);
    }
    auto& tools = Game<IToolForHarvestBase>();
    auto& locations = Game<ILocationSettingsBase>();
    auto& stations = Game<IStationsSettingBase>();

    // Adds the outcome once each ingredient has been had. Amounts do not matter, because sources
    // are taken as repeatable.
    auto make = [&](const std::vector<ItemVo>& income, EObjectType outcome) {
        if (std::ranges::all_of(income, [&](auto& item) { return had.contains(item.Type); })) had.insert(outcome);
    };
    // Repeats until a pass adds nothing. One find can open up others: a tool gives wood, wood
    // gives planks, and planks give a station with new recipes. Comparing sizes is enough, because
    // the set only grows, and this also guarantees an end.
    for (size_t before = 0; before != had.size();) {
        before = had.size();
        // Harvesting needs three things: the location has settings for the resource, its scene
        // contains such a place, and the matching tool has been had.
        for (ELocationType type : AllOf<ELocationType>())
            if (auto* location = locations.TryGetSettings(type))
                for (auto& resource : location->locationResources)
                    if (places[type].resources.contains(resource.objectType) &&
                        had.contains(tools.GetToolTypeByResource(resource.objectType)))
                        for (const ItemVo& item : resource.outcomeItems) had.insert(item.Type);
        for (auto& receipt : Game<IBlueprintReceiptsBase>().Receipts()) make(receipt.income, receipt.outcome.Type);
        // Loops over a copy of the set, because `make` inserts into the original meanwhile. A
        // station gained from one recipe is seen by the next, as the copy is renewed for each. The
        // type None can be in the set too and has no object to look up, so the group of wood is
        // asked for instead.
        for (auto& receipt : Game<IStationReceiptsBase>().Receipts())
            for (EObjectType station : std::set(had))
                if (objects.GetObject(station == EObjectType::None ? EObjectType::Wood : station).objectGroup ==
                        ObjectGroupType::Station &&
                    stations.GetStationSetting(station).stationType == receipt.stationType)
                    make(receipt.income, receipt.outcome.Type);
    }
    // The search above leaves out objects of the world, gifts, rewards, offers, finds of later trips, and keys, which
    // only exist in old saves and open nothing.
    using enum EObjectType;
    had.insert({Tree, StoneBoulder, Note, Door, DropContainer, DropContainerKey, Coin, SIG_SG552, M16_A1, SteyrAUG,
                FN_SCAR_L});
    // Goes through the whole table of objects, so a newly added one fails here until it has a
    // source or joins the exceptions above.
    for (const ObjectSettingVo& object : objects.AllObjects())
        EXPECT_TRUE(had.contains(object.type)) << NameOf(object.type);
}

/// From afar, the player must be able to tell ore from a loose stone.
TEST_F(ThingRelations, ResourcesLookLikeNoOtherObject) {
    auto& templates = Game<IObjectBase>();
    // Counts by template name how many entries use each look, over all objects and not just
    // resources.
    std::map<std::string, int> users;
    for (const ObjectData& object : templates.Objects())
        for (const Template& look : object.Prefabs) users[look.name]++;
    for (ELocationType type : AllOf<ELocationType>()) {
        auto* location = Game<ILocationSettingsBase>().TryGetSettings(type);
        if (!location) continue;
        // One use is the resource itself. If ore shared its template with a loose stone, the count
        // would be 2; a template that no object lists gives 0 and fails as well.
        for (auto& resource : location->locationResources)
            EXPECT_EQ(users[templates.Get(resource.objectType).name], 1) << NameOf(resource.objectType);
    }
}
