// What scripted play rests on: it waits, pays and counts by the shipped tables and by its own under BaseGameLoop/. A table
// that is changed fails here, with the relation that it breaks.
#include "characters/ai/ai_trees.h"
#include "characters/ai/enemy_settings.h"
#include "persistence/tables/experience.h"
#include "persistence/tables/perks.h"
#include "persistence/tables/player_attributes.h"
#include "persistence/tables/player_settings.h"
#include "persistence/tables/points.h"
#include "persistence/tables/tables.h"
#include "services/purchases/catalogue.h"

#include <gmock/gmock.h>

namespace {

// Tests take their tables through Game and Scenario, which return plain references; the fixture
// owns what they point to. GoogleTest builds a new fixture for each test, so no test sees a table
// that another one has loaded.
struct PlayRelations : testing::Test {
    Resources resources;

    // Keeps each loaded table alive until the test ends, because callers hold references only. A
    // shared_ptr<void> still destroys its object as the type it was made with.
    std::vector<std::shared_ptr<void>> tables;

    /// The game's own, or the one in that file.
    template <class I>
    const I& Game(const std::string& path = "") {
        // Load gives null for a file that does not exist. That becomes an exception here, so a
        // test ends with the name of the table and never goes on with an empty reference.
        auto table = Tables::Load<I>(resources, path);
        if (!table) throw DataError("There is no table " + path + " for " + NameOf(IdOf<I>));
        tables.push_back(table);
        return *table;
    }
    template <class I>
    const I& Scenario(const std::string& path) { return Game<I>("BaseGameLoop/" + path); }
};

// The comparison is exact, which floats allow here because 100 has an exact representation.
void HasSevenVitalsOf100(const InitialPlayerParameters& player) {
    for (float vital : {player.initialHealth, player.initialHunger, player.initialThirst, player.initialStamina,
                        player.initialStrength, player.initialOxygen, player.initialVitality})
        EXPECT_EQ(vital, 100);
}

/// How much a buff changes in so many seconds.
float After(float seconds, const ChangeAttributeIntervalBuff& buff) {
    // Only whole intervals count. With a delta of -1 and an interval of 5 s, 11 s give floor(2.2)
    // = 2 steps, so -2. Rounding the number of steps, not the product, keeps this right for
    // negative deltas too.
    return buff.delta * std::floor(seconds / static_cast<float>(buff.intervalSec));
}

} // namespace

TEST_F(PlayRelations, ANewPlayer) {
    auto& player = Game<IPlayerParametersBase>();
    HasSevenVitalsOf100(player.Parameters());
    EXPECT_EQ(player.Parameters().initialSurvivalPoints, 0);
    // Together with the next line this holds the starting coins between 5 and 19. Perks counts on
    // the same value.
    EXPECT_GE(player.Parameters().initialCoins, 5) << "pays a locked container or a slot of the inventory";
    EXPECT_LT(player.Parameters().initialCoins, 20) << "pays nothing that must lead to the store";

    // At this speed a walk of 3 s covers 12 units, so another speed would end each timed walk in
    // another place.
    EXPECT_EQ(Game<IPlayerGameParameters>().Speed(), 4) << "scenarios walk by time";
    EXPECT_EQ(Game<ISwimmingSettingsBase>().SwimmingSpeed(), 2);
    auto& climb = Game<IClimbingSettingsBase>().Settings();
    // One array puts all four values into a single failure message. The order of the expected
    // numbers must follow the order of the members here.
    EXPECT_THAT((std::array{climb.climbingSpeed, climb.distanceToTopUntilClimb, climb.climbUpMotion, climb.climbForwardMotion}),
                testing::ElementsAre(1, 2.5f, 1.1f, 1));
    EXPECT_EQ(Game<ISecondBreathSettingsBase>().SecondBreathSettings().clicksNumberToActivate, 6);
}

TEST_F(PlayRelations, Aiming) {
    auto& camera = Game<ICameraBase>();
    EXPECT_EQ(Game<IDefaultInGameSettingsBase>().GetDefaultSettings().CameraSensitivity, 3) << "a drag of a pixel is 0.1 degrees";
    // The lower limit is held exactly, while the upper one may be any value from 20 up.
    EXPECT_EQ(camera.Settings().MinEulerX, -30);
    EXPECT_GE(camera.Settings().MaxEulerX, 20);
    EXPECT_EQ(camera.Settings().DefaultPitch, 0);
}

TEST_F(PlayRelations, Money) {
    auto& rates = Game<ITransactionBase>();
    EXPECT_EQ(rates.SurvivalPointsPerCoins(), 10);
    EXPECT_EQ(rates.SurvivalPointsExchange(), 10);
    EXPECT_EQ(rates.PerkPointsExchange(), 1);
    EXPECT_EQ(rates.CoinsPerPerkPoint(), 45);

    for (auto* path : {"tables/GoogleInAppDatabase", "tables/AppleInAppDatabase"}) {
        auto& catalogue = Game<IInAppDatabase>(path);
        // The product may be missing from a catalogue, so the pointer is tested before its flag is
        // read.
        auto* afterEveryTopUp = catalogue.GetProduct(EProductName::Coins_250);
        EXPECT_TRUE(afterEveryTopUp && afterEveryTopUp->isFrictionless) << path;
        for (auto [reward, price] : {std::pair(ERewardType::Coins, 150), std::pair(ERewardType::Gasoline, 1)}) {
            // Only the last offer in the sorted order is measured against the price. The test for
            // an empty list must come first, since back() on an empty list is undefined.
            auto offers = catalogue.GetSortedProductsWithReward(reward);
            EXPECT_TRUE(!offers.empty() && catalogue.GetTotalRewardAmountByType(*offers.back(), reward) >= price)
                << path << ": nothing to offer to who lacks " << price << " " << NameOf(reward);
        }
    }
}

TEST_F(PlayRelations, Perks) {
    auto& table = Scenario<IPerkBase>("Perk/Test_PerkBase");
    for (EPerkType type : {EPerkType::Medic, EPerkType::HungerControl}) EXPECT_EQ(table.GetParameters(type).size(), 2u);
    auto* medic = table.Get(EPerkType::Medic);
    EXPECT_GT(medic->requiredLevel, 1) << "a new player may not have it yet";

    // Bought from nothing: a perk point for coins, then survival points for coins, with a visit to the store each time.
    auto& rates = Game<ITransactionBase>();
    // Unblocking costs perk points, and Money holds a perk point at 45 coins. One point is thus 45
    // coins and fits under the limit of 50 below; two would be 90 and fail.
    int firstPrice = medic->costOfUnblocking * rates.CoinsPerPerkPoint();
    // The result is cut to whole coins: at 10 survival points for a coin, a cost of 155 counts as
    // 15.
    int secondPrice = medic->costOfDevelopment / rates.SurvivalPointsPerCoins();
    // What remains after one product of 50 coins and the first price. With 19 coins at the start
    // and a price of 45 that is 19 + 50 - 45 = 24, so the second price has to be 25 coins or more.
    int left = Game<IPlayerParametersBase>().Parameters().initialCoins + 50 - firstPrice;
    EXPECT_LE(firstPrice, 50) << "the smallest coin product of the scenario covers it";
    EXPECT_LT(left, secondPrice) << "the second price must lead to the store too";

    auto& points = Scenario<IPerkPointsByLevelBase>("Perk/Test_PerkPointsByLevelBase");
    // The scenario's points are checked up to the highest level of the shipped game. Levels 3 and
    // 5 must give points, and every other level must give none.
    for (int level = 1; level <= Game<IExperienceLevelBase>().MaxLevel(); level++)
        EXPECT_EQ(points.GetPointsByLevel(level) > 0, level == 3 || level == 5) << level;
}

TEST_F(PlayRelations, Experience) {
    auto& levels = Scenario<IExperienceLevelBase>("Experience/TestExperienceLevelBase");
    // The samples enclose the thresholds: level 2 begins above 5 and no later than 20. The huge
    // last value shows that experience past the end stays at level 10.
    for (auto [experience, level] : {std::pair(0, 1), {5, 1}, {20, 2}, {43, 3}, {60, 4}, {999999, 10}})
        EXPECT_EQ(levels.GetLevelByExperience(experience), level) << experience;
    auto& actions = Scenario<IExperienceByActionBase>("Experience/TestExperienceByActionBase");
    // Goes through all actions, so one that starts to give experience in this table fails even if
    // no scenario performs it.
    for (EPlayerAction action : AllOf<EPlayerAction>())
        EXPECT_EQ(actions.GetExperienceByAction(action),
                  action == EPlayerAction::FoodAndDrink ? 19 : action == EPlayerAction::Craft ? 10 : 0)
            << NameOf(action);
    EXPECT_EQ(Game<IExperienceLevelBase>().GetLevelByExperience(0), 1);
}

TEST_F(PlayRelations, Vitals) {
    for (auto* path : {"PlayerAttributes", "InventoryActions"}) {
        auto& player = Scenario<IPlayerParametersBase>(std::string(path) + "/InitialPlayerParametersBase");
        HasSevenVitalsOf100(player.Parameters());
    }
    EXPECT_EQ(Scenario<IPlayerParametersBase>("InventoryActions/InitialPlayerParametersBase").Parameters().initialCoins, 100);

    auto& rules = Scenario<IPlayerAttributesBase>("PlayerAttributes/PlayerAttributesBase");
    auto& hunger = rules.HungerSettings();
    auto& thirst = rules.ThirstSettings();
    auto& stamina = rules.StaminaSettings();
    auto& oxygen = rules.OxygenSettings();
    // An upper limit on the wait: with a delta of -1, any interval up to 31 s passes.
    EXPECT_LE(After(31, hunger.decreaseHungerBuff), -1);
    // Equality bounds the interval on both sides. With a delta of -1 it must be above 3 s and at
    // most 6 s, as 3 s would already give two steps.
    EXPECT_EQ(After(6, hunger.decreaseHealthWhenZeroHungerBuff), -1);
    EXPECT_EQ(After(11, hunger.increaseHealthBuff.increaseBuff), 1);
    // The literals carry an f because EXPECT_EQ compares exactly, and 0.8 as a double differs from
    // 0.8 as a float.
    EXPECT_EQ(hunger.increaseHealthBuff.hungerFromPermanentMaxThreshold, 0.8f);
    EXPECT_EQ(hunger.stopStaminaRegBuff.hungerFromPermanentMaxThreshold, 0.25f);
    // Nothing may be lost by 10.5 s, but something must be by 21 s. With a delta of -1 the
    // interval therefore lies above 10.5 s and at most at 21 s.
    EXPECT_EQ(After(10.5f, thirst.decreaseThirstBuff), 0);
    EXPECT_LE(After(21, thirst.decreaseThirstBuff), -1);
    EXPECT_LE(After(9, thirst.decreaseHealthWhenZeroThirstBuff), -1);
    EXPECT_EQ(thirst.decreaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier, 0.5f);
    EXPECT_EQ(thirst.increaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier, 1.4f);
    EXPECT_EQ(stamina.restoreStaminaCurrentFromActiveMaxBuff.multiplier, 0.1f);
    EXPECT_EQ(stamina.stopStaminaRegWhenZero.elapsedSec, 5);
    auto wearsDown = [](auto& buff) { return buff.fromPermanentMaxMultiplier == 0.1f && buff.intervalSec == 60; };
    EXPECT_TRUE(wearsDown(hunger.decreaseHungerActiveMaxBuff) && wearsDown(thirst.decreaseThirstActiveMaxBuff) &&
                wearsDown(stamina.decreaseStaminaActiveMaxBuff));
    EXPECT_LE(oxygen.changeOxygenUnderWaterPerSecond.delta * 10, -100) << "out of breath after 10 s";
    // Six seconds of air must give back at least what two seconds under water take. At -10 a
    // second that is 20 in 6 s, or about 3.4 a second.
    EXPECT_GE(oxygen.regenerateOxygenAboveTheWater.delta * 6, -oxygen.changeOxygenUnderWaterPerSecond.delta * 2);
    EXPECT_LE(After(1, oxygen.changeHealthWhenZeroOxygenBuff), -1);
    EXPECT_LT(rules.ExhaustionSettings().hungerExhaustion.craftExhaustion.attributeFromPermanentMaxThreshold, 0);
}

TEST_F(PlayRelations, StarvingKillsInSpiteOfVitality) {
    auto& rules = Game<IPlayerAttributesBase>();
    auto& points = Game<IAttributePointSettingsBase>();
    float vitality = Game<IPlayerParametersBase>().Parameters().initialVitality;
    // Takes the hardest case, in which each level gained puts its point into vitality. Level 1
    // brings none, so a highest level of 10 adds the points 1 to 9.
    for (int point = 1; point < Game<IExperienceLevelBase>().MaxLevel(); point++)
        vitality += points.GetAttributeValueByPoints(EPlayerAttribute::Vitality, point).delta;
    // Compares loss per second with a gain of a hundredth of vitality per second. At a vitality of
    // 150 a buff must take more than 1.5 a second: -10 every 5 s is -2 and passes.
    for (auto& buff : {rules.HungerSettings().decreaseHealthWhenZeroHungerBuff, rules.ThirstSettings().decreaseHealthWhenZeroThirstBuff,
                       rules.OxygenSettings().changeHealthWhenZeroOxygenBuff})
        EXPECT_LT(buff.delta / static_cast<float>(buff.intervalSec), -vitality / 100) << buff.buffName;
}

TEST_F(PlayRelations, Enemies) {
    auto& aggressive = Scenario<IZombieSettingsBase>("Ai/AggressiveZombieSettingsBase");
    auto& attack = aggressive.Get(EEnemyType::T1_Zombie_simple).phaseSettings[0].FirstAttack;
    // Health regained in 30 s at a hundredth of vitality per second: a vitality of 100 gives 30.
    float healed = Game<IPlayerParametersBase>().Parameters().initialVitality / 100 * 30;
    // Counts the weakest hits of three enemies, and only whole cooldowns within 25 s. A minimum of
    // 5 with a cooldown of 2.5 s gives 3 * 5 * 10 = 150, which beats 100 + 30.
    EXPECT_GT(3 * attack.Damage.min * std::floor(25 / attack.AttackCooldown), 100 + healed) << "three of them need less than 30 s";

    auto& dummy = Scenario<IZombieSettingsBase>("Ai/DummyZombieSettingsBase").Get(EEnemyType::T1_Zombie_simple);
    EXPECT_EQ(dummy.phaseSettings[0].MaxHealth, 20);
    EXPECT_EQ(dummy.MaxWakeCount(), 1);
    EXPECT_LT(dummy.phaseSettings[0].TimeBeforeWake, 11);
    EXPECT_FALSE(Scenario<IAiBTreeSettingsBase>("Ai/TestAiBTreeSettingsBase").Get(EEnemyType::T1_Zombie_simple).empty());
}
