/*
 * Runs the perk systems in a small world whose purse records payments and can refuse them. The
 * tests request upgrades through the flag on the perk entity, let frames pass, and then look at
 * the level, the payments and the effect on healing, oxygen or thirst. The helpers remove the
 * commands they have counted, so that they can be called several times in one test.
 */
#include "engine/container/named_services.h"
#include "environment/temperature_debuffs.h"
#include "environment/temperature_settings.h"
#include "items/purse.h"
#include "model/container_item.h"
#include "model/perk.h"
#include "model/records/object_type.h"
#include "model/systems/player_actions.h"
#include "player/player_harness.h"
#include "player/progress/perk_handlers.h"
#include "player/progress/perk_service.h"

#include "items/object_settings.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct PerksTest : testing::Test {
    PlayerWorld world{{"perks.cpp", "EngineTimeProvider", "ConsumeItemSystem", "DestroyPlayerActionSystem",
                       "IntervalAccumulatorSystem", "IntervalSystem"}};
    Purse purse;

    PerksTest() {
        // Medic costs 2 perk points, then 200 survival points, and needs player level 3. IronLungs
        // needs level 6, one more than the player has at first. ColdResistance has a single level,
        // with duration 2 and repeat period 5.
        world.Table<IPerkBase>(
            R"({ "perks": [["Medic", 2, 200, 3], ["IronLungs", 1, 250, 6], ["ColdResistance", 1, 300, 5]],
                 "medicParams": [[3], [6]], "ironLungsParams": [[10], [25]], "coldResistance": [[2, 5]] })");
        world.Table<IConsumableObjectsBase>(
            R"({ "consumableSettings": [["Apple", 0, 15, 5, 0], ["Bandages", 10, 0, 0, 0]] })");
        world.container->Bind<ITransactionService>().FromInstance(purse);
        BindServices(*world.container, {"PerkService", "PerkHandlers", "WeatherDebuffFactory"});
        BindAll<IPerkHandler>(*world.container);
        world.Attributes().AddLevel(5);
        world.Frames(2);
    }
    // Dereferences the result without a check, so the type must be in the table above.
    PerkEntity& Perk(EPerkType type) { return *world.contexts.perk().GetEntityWithPerkType(type); }
    // Returns the level after the attempt, so a refused upgrade shows as an unchanged number.
    int Upgrade(EPerkType type) {
        Perk(type).isUpgradePerk(true);
        world.Frames(2);
        return Perk(type).level();
    }
    /// Returns for each of ten seconds whether the weather made the player thirsty.
    std::string Suffers(std::string weather) {
        auto buff = world.container->Resolve<IWeatherDebuffFactory>().Create(
            {.changeValue = -1, .repeatPeriodSec = 1, .baseTemperature = std::move(weather)});
        Uid uid = UidGenerator::Next();
        buff->ApplyAction(uid);
        std::string seconds;
        for (int second = 0; second < 10; second++) {
            // Four frames of 0.25 make one second, and so one character of the result.
            world.Frames(4, 0.25f);
            auto thirst = world.contexts.attributeAction().GetGroup(AttributeActionMatcher::ChangeThirst());
            seconds += thirst.Count() ? "x" : ".";
            // Removed so that the next second sees only its own change.
            for (auto* change : thirst.GetEntities()) change->Destroy();
        }
        buff->RemoveAction(uid);
        return seconds;
    }
    // Uses up one Bandages item and adds up the resulting health changes: 10 from the item
    // settings, plus what the perk gives.
    float Heals() {
        ContainerItemEntity& item = world.contexts.containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(EObjectType::Bandages);
        PlayerActionExtensions::CreateConsumeFood(world.contexts.playerAction(), item.uid());
        world.Frames();
        float delta = 0;
        for (auto* change :
             world.contexts.attributeAction().GetGroup(AttributeActionMatcher::ChangeHealth()).GetEntities()) {
            delta += change->changeHealth().Delta;
            change->isDestroyed(true);
        }
        return delta;
    }
};

} // namespace

TEST_F(PerksTest, LevelsAreBoughtOneByOne) {
    EXPECT_EQ(Upgrade(EPerkType::IronLungs), 0) << "the perk is learned although the player's level is too low";
    EXPECT_EQ(purse.Paid(), "");
    EXPECT_EQ(Upgrade(EPerkType::Medic), 1);
    EXPECT_EQ(purse.Paid(), "2 perk;");
    // The purse refuses the payment, so the callback must not raise the level.
    purse.isFull = false;
    EXPECT_EQ(Upgrade(EPerkType::Medic), 1);
    purse.isFull = true;
    EXPECT_EQ(Upgrade(EPerkType::Medic), 2);
    EXPECT_EQ(purse.Paid(), "200 survival PerkUpgrade;");
    // Medic has two entries of parameters, so a third level is refused before anything is paid.
    EXPECT_EQ(Upgrade(EPerkType::Medic), 2) << "there is a third level";
    EXPECT_EQ(purse.Paid(), "");
}

TEST_F(PerksTest, EachLevelOfAPerkReplacesThePreviousLevel) {
    EXPECT_EQ(Heals(), 10);
    Upgrade(EPerkType::Medic);
    EXPECT_EQ(Heals(), 13);
    Upgrade(EPerkType::Medic);
    // This is 10 + 6. If the first level stayed active as well, it would be 10 + 3 + 6 = 19.
    EXPECT_EQ(Heals(), 16);

    world.Attributes().ReplaceLevel(6);
    Upgrade(EPerkType::IronLungs);
    Upgrade(EPerkType::IronLungs);
    // Only the second level counts, 100 + 25, and the permanent value stays as it was.
    EXPECT_EQ(world.Attributes().activeMaxOxygen(), 125);
    EXPECT_EQ(world.Attributes().permanentMaxOxygen(), 100);
}

TEST_F(PerksTest, ColdResistanceProtectsForAWhile) {
    EXPECT_EQ(Suffers("2C"), "xxxxxxxxxx");
    Upgrade(EPerkType::ColdResistance);
    // Two seconds of protection at the start of each period of five, then three seconds without.
    EXPECT_EQ(Suffers("2C"), "..xxx..xxx");
    // Resistance to cold leaves the other kind of weather unchanged.
    EXPECT_EQ(Suffers("2H"), "xxxxxxxxxx");
}
