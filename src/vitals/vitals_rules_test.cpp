/*
 * Checks the rules for health, hunger, thirst, oxygen and stamina by running a small player world
 * frame by frame. The tests set vitals directly on the player's attribute entity and let simulated
 * time pass. Then they compare the new vitals, the active buffs or the hints that were sent over
 * the signal bus.
 */
#include "model/components/standard.h"
#include "model/game.h"
#include "player/player_harness.h"
#include "vitals/attribute_commands.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

/// All rules of the body, for a player with all vitals at 100.
struct VitalsRulesTest : testing::Test {
    PlayerWorld world{
        {"buff_systems.cpp", "vitals_rules.cpp", "change_systems.cpp", "scheduler.cpp", "EngineTimeProvider"}};
    // Declared before the subscription that fills it, so it is destroyed later and is still alive
    // whenever the callback can run.
    std::vector<SignalDisplayHint> hints;
    Subscription hear =
        world.bus.Subscribe<SignalDisplayHint>([this](const SignalDisplayHint& hint) { hints.push_back(hint); });

    VitalsRulesTest() {
        world.Frames();
        world.Attributes();
        world.Frames(3);
    }
    AttributeEntity& Player() { return world.Attributes(); }

    std::set<std::string> Buffs() {
        std::set<std::string> names;
        for (BuffEntity* buff : world.contexts.buff().GetEntitiesWithOwner(world.player))
            names.insert(buff->buffModel()->Name);
        return names;
    }
    // One frame is 1/16 second, which a float holds exactly, so the steps add up without rounding
    // errors: Seconds(4.25f) runs 68 frames. Parts of a frame are cut off.
    void Seconds(float seconds) { world.Frames(static_cast<int>(seconds * 16), 0.0625f); }
};

} // namespace

TEST_F(VitalsRulesTest, BuffsDependOnHealthHungerThirstAndOxygen) {
    EXPECT_THAT(Buffs(), UnorderedElementsAre("Rest", "Tired", "ThirstWears", "HungerWears", "Thirst", "Hunger",
                                              "WellFed", "Refreshed"));
    struct Case {
        float health, hunger, thirst, oxygen;
        std::set<std::string> buffs;
    };
    for (auto& [health, hunger, thirst, oxygen, buffs] : std::vector<Case>{
             {100, 60, 60, 60, {"Thirst", "Hunger"}},
             {25, 60, 60, 60, {"Thirst", "Hunger", "WoundsHungry", "WoundsThirsty"}},
             {100, 25, 25, 60, {"Thirst", "Hunger", "TooHungry", "Parched"}},
             {100, 0, 0, 0, {"Starving", "Dry", "Drowning", "TooHungry", "Parched"}},
             {100, 80, 80, 60, {"Thirst", "Hunger", "WellFed", "Refreshed"}},
         }) {
        Player().ReplaceHealth(health);
        Player().ReplaceHunger(hunger);
        Player().ReplaceThirst(thirst);
        Player().ReplaceOxygen(oxygen);
        // Two very short frames let the buffs follow the new vitals, while the vitals themselves
        // hardly fall.
        world.Frames(2, 0.001f);
        auto all = buffs;
        all.insert({"Rest", "Tired", "ThirstWears", "HungerWears"});
        EXPECT_EQ(Buffs(), all) << "at health " << health << ", hunger " << hunger;
    }
}

TEST_F(VitalsRulesTest, VitalsFallEachSecond) {
    Player().ReplaceHunger(60); // neither fed nor hungry
    Player().ReplaceThirst(60);
    Seconds(4.25f);
    EXPECT_EQ(Player().hunger(), 54) << "twice 1, three times as fast as the table says";
    EXPECT_EQ(Player().thirst(), 52);
    EXPECT_EQ(Player().activeMaxStamina(), 98);
}

TEST_F(VitalsRulesTest, ThirstChangesTheRecoveryOfStamina) {
    // Over two seconds, 20 points is the plain gain. Thirst at 90 doubles it, thirst at 20 halves
    // it, and hunger at 20 stops it.
    for (auto [hunger, thirst, gained] : {std::tuple(60.f, 60.f, 20.f), {60, 90, 40}, {60, 20, 10}, {20, 60, 0}}) {
        Player().ReplaceHunger(hunger);
        Player().ReplaceThirst(thirst);
        // The buffs get half a second to match the new hunger and thirst. Stamina and its maximum
        // are set after that, so recovery at the previous rate does not count.
        Seconds(0.5f);
        Player().ReplaceStamina(30);
        Player().ReplaceActiveMaxStamina(100);
        Seconds(2);
        EXPECT_NEAR(Player().stamina(), 30 + gained, 1) << "at hunger " << hunger << ", thirst " << thirst;
    }
}

TEST_F(VitalsRulesTest, StaminaReturnsSomeSecondsAfterItRanOut) {
    Player().ReplaceThirst(60);
    Player().ReplaceStamina(0);
    Seconds(4.75f);
    EXPECT_EQ(Player().stamina(), 0);
    Seconds(2);
    EXPECT_GT(Player().stamina(), 5);
}

TEST_F(VitalsRulesTest, VitalityHealsAfterTheTutorial) {
    Player().ReplaceHunger(60);
    Player().AddVitality(50);
    for (auto [isCompleted, health] : {std::pair(false, 40.f), {true, 41.f}}) {
        world.tutorial.isCompleted = isCompleted;
        Player().ReplaceHealth(40);
        Seconds(2);
        EXPECT_NEAR(Player().health(), health, 0.01f);
    }
}

TEST_F(VitalsRulesTest, SmallWoundsHealCompletely) {
    world.tutorial.isCompleted = true;
    Player().ReplaceHunger(60);
    Player().AddVitality(50);
    float most = Player().permanentMaxHealth();
    // With a maximum of 100, losing 8 leaves 92, above the limit of 90 in NeedsBandages, and heals
    // fully. Losing 12 leaves 88 and does not.
    for (auto [lost, isWhole] : {std::pair(0.08f, true), {0.12f, false}}) {
        Player().ReplaceActiveMaxHealth(most * (1 - lost));
        Player().ReplaceHealth(most * (1 - lost));
        Seconds(20);
        EXPECT_EQ(Player().health() == most, isWhole) << Player().health();
    }
}

TEST_F(VitalsRulesTest, OxygenFallsUnderWaterAndReturnsAbove) {
    world.body.AddLink({});
    Player().ReplaceOxygen(60);
    // The second case goes on from the first: 60 loses 10 a second to reach 40, then gains 15 a
    // second to reach 70.
    for (auto [depth, oxygen] : {std::pair(1.5f, 40.f), {1.4f, 70.f}}) {
        world.body.ReplaceInWater(depth);
        Seconds(2);
        EXPECT_EQ(Player().oxygen(), oxygen);
    }
    world.body.ReplaceInWater(1.5f);
    static_cast<GameContext&>(world.body.ItsContext()).isWindowOpened(true); // the player has found a box under water
    // The same depth took 20 points in two seconds above, but with the window open nothing may be
    // lost.
    Seconds(2);
    EXPECT_EQ(Player().oxygen(), 70);
}

TEST_F(VitalsRulesTest, ThirstyPlayersAreOfferedHelp) {
    for (float thirst : {10.5f, 10.f, 9.f}) {
        Player().ReplaceThirst(thirst);
        world.Frames(1, 0.001f);
    }
    ASSERT_EQ(hints.size(), 2u);
    EXPECT_EQ(hints[0].Message, "Restore thirst?");
    EXPECT_EQ(hints[0].CompleteActionSourceType, CompleteActionSourceType::Ads);
    hints[0].ExecuteAction();
    // No frame runs after the action, so the command is still there to be counted.
    EXPECT_EQ(world.contexts.attributeAction().GetGroup(AttributeActionMatcher::RestoreThirst()).Count(), 1);
}
