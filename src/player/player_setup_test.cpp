// The player's attributes at the start of a new and of a saved game, and the effects of points and levels.
#include "items/execute_action_service.h"
#include "items/transaction_service.h"
#include "model/attribute_point_action.h"
#include "model/game.h"
#include "player/player_harness.h"
#include "player/progress/daily_service.h"
#include "vitals/attribute_commands.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Runs the systems named in `world` on a player that a test sets up. The fixture itself plays the
// limit of survival points and the payment, and keeps what the systems ask of them in the fields
// below for the tests to read.
struct PlayerSetupTest : testing::Test, ISurvivalPointsLimit, IExecuteActionService {
    PlayerWorld world{
        {"attribute_points.cpp", "player_setup.cpp", "levels.cpp", "change_systems.cpp", "EngineTimeProvider"}};
    Contexts& contexts = world.contexts;
    DateTimeService dateTime{world.clock};
    std::vector<int> levelUps;
    Subscription hear =
        world.bus.Subscribe<SignalPlayerLevelUp>([this](const SignalPlayerLevelUp& s) { levelUps.push_back(s.Level); });

    PlayerSetupTest() {
        // Pairs of a level and the experience it needs: 25 gives level 2, and 45 gives level 3.
        world.Table<IExperienceLevelBase>(R"({ "levelByExperienceVos": [[1, 10], [2, 20], [3, 40]] })");
        // Level 1 gives 1 perk point and level 3 gives 5. Level 2 has no row, so going from 0 to 3
        // gives 6.
        world.Table<IPerkPointsByLevelBase>(R"({ "values": [[1, 1], [3, 5]] })");
        world.container->Bind<ISurvivalPointsLimit>().FromInstance(static_cast<ISurvivalPointsLimit&>(*this));
        world.container->Bind<IExecuteActionService>().FromInstance(static_cast<IExecuteActionService&>(*this));
        world.container->Bind<IDateTimeService>().FromInstance(dateTime);
        world.container->Bind<IDailyService>().FromInstance(daily);
    }
    /// Runs when the systems exist, as loading a save does.
    struct Loading : IInitializeSystem {
        std::function<void()> load = [] {};
        void Initialize() override { load(); }
    } loading;

    // `load` must be set before the system is added, or Initialize might run the empty default.
    // The second frame leaves room for commands that one system creates, such as RestoreVitality,
    // to be carried out by another.
    void Start(std::function<void()> load) {
        loading.load = std::move(load);
        world.feature->Add(loading);
        world.Frames(2);
    }
    AttributeEntity& Player() { return *contexts.attribute().playerEntity(); }
    AttributePointEntity& Points() { return *contexts.attributePoint().playerEntity(); }

    // Gives the same number to the unspent points and to each attribute. The effects of points
    // look up the attributes by uid, so it has to be the player's. Being loaded, the entity keeps
    // PlayerAttributePointsInitializeSystem from making its own. The attributes are not marked as
    // loaded here, so without Load the player still counts as new.
    void GivePoints(int points) {
        AttributePointEntity& entity = contexts.attributePoint().CreateEntity();
        entity.AddUid(world.player);
        entity.isPlayer(true);
        entity.isLoaded(true);
        entity.AddAttributePoints(points);
        entity.AddStrengthPoints(points);
        entity.AddStaminaPoints(points);
        entity.AddStealthPoints(points);
        entity.AddVitalityPoints(points);
    }
    /// Creates what a save file would contain.
    void Load(int experience) {
        // The level and the permanent maxima are left out, since the tests check that they are
        // worked out from the experience and the points.
        AttributeEntity& saved = contexts.attribute().CreateEntity();
        saved.AddHealth(30);
        saved.AddActiveMaxHealth(80);
        saved.AddThirst(40);
        saved.AddActiveMaxThirst(60);
        saved.AddExperience(experience);
        saved.isPlayer(true);
        saved.isLoaded(true);
    }

    struct Daily : IDailyService {
        int days = 0;
        bool IsDailyHandled() const override { return false; }
        void SetHandledForToday() override { days++; }
    } daily;

    int resets = 0;
    int PointsGain() const override { return 3; }
    int TotalLimit() const override { return 100; }
    int ExtraLimit() const override { return 0; }
    void ResetLimit() override { resets++; }
    int GainSurvivalPoints(int points) override { return points; }
    void AddExtraLimit(int) override {}

    std::string question;
    int price = 0;
    PaidAction paid;
    // Only keeps the offer. A test can look at the state before the payment and then pay by
    // calling `paid`.
    void Execute(const std::string& message, int coinsPrice, const std::string&, PaidAction executeAction,
                 EIapSourceType) override {
        question = message;
        price = coinsPrice;
        paid = executeAction;
    }
};

} // namespace

TEST_F(PlayerSetupTest, ANewPlayerIsHealthy) {
    Start([&] { GivePoints(0); });
    EXPECT_EQ(Player().uid(), world.player);
    for (float hundred :
         {Player().health(), Player().activeMaxHealth(), Player().permanentMaxHealth(), Player().hunger(),
          Player().permanentMaxHunger(), Player().thirst(), Player().stamina(), Player().permanentMaxStamina()})
        EXPECT_EQ(hundred, 100);
    EXPECT_EQ(Player().vitality(), 5);
    EXPECT_EQ(Player().coins(), 7);
    EXPECT_EQ(Player().level(), 0);
    EXPECT_EQ(Player().armor(), 0);
    EXPECT_EQ(contexts.attribute().survivalPointsLimit().PointsGain, 3);
    // VitalityByPointsSystem asks for thirst, hunger and vitality to be restored by commands. None
    // may be left over.
    EXPECT_EQ(contexts.attributeAction().Count(), 0);
}

TEST_F(PlayerSetupTest, ASavedPlayerIsRestored) {
    Start([&] {
        GivePoints(2);
        Load(25);
    });
    EXPECT_EQ(Player().health(), 30);
    EXPECT_EQ(Player().activeMaxHealth(), 80);
    // 100 at the start, and 5 and 7 for the two points in strength.
    EXPECT_EQ(Player().permanentMaxHealth(), 112);
    EXPECT_EQ(Player().thirst(), 40);
    EXPECT_EQ(Player().activeMaxThirst(), 60);
    EXPECT_EQ(Player().permanentMaxThirst(), 103);
    EXPECT_EQ(Player().strength(), 10);
    EXPECT_EQ(Player().permanentMaxStrength(), 22);
    // Vitality is not in the save. It is filled up to 5 at the start plus 3 for two points, which
    // also raise the maximum of thirst to 103.
    EXPECT_EQ(Player().vitality(), 8);
    EXPECT_EQ(world.body.basicStealth(), 30);

    EXPECT_EQ(Player().level(), 2) << "the level does not follow from the experience";
    EXPECT_THAT(levelUps, ElementsAre()) << "the level is rewarded again";
    // Still the 2 that were given: a level reached before the save adds none.
    EXPECT_EQ(Points().attributePoints(), 2);
}

/// After an update, the table may have fewer upgrades than the player has points.
TEST_F(PlayerSetupTest, StrengthPointsBeyondTheLastUpgradeHaveNoEffect) {
    Start([&] {
        GivePoints(5);
        Load(25);
    });
    // The sum stops at the first missing upgrade, so 5 points give the same 12 as 2 points do.
    EXPECT_EQ(Player().permanentMaxHealth(), 112);
    EXPECT_EQ(Player().permanentMaxThirst(), 103);
    EXPECT_EQ(Points().strengthPoints(), 5);
}

TEST_F(PlayerSetupTest, ANewLevelGivesAttributePointsAndPerkPoints) {
    Start([&] { GivePoints(0); });
    AttributeActionExtensions::ChangeExperience(contexts.attributeAction(), world.player, 20);
    AttributeActionExtensions::ChangeExperience(contexts.attributeAction(), world.player,
                                                10); // 30 in all, or 45 with the coefficient
    world.Frames(2);
    EXPECT_EQ(world.screen.told, "+45 experience;");
    EXPECT_THAT(levelUps, ElementsAre(3));
    // One point for each of the levels 1 to 3, although they were reached in one step.
    EXPECT_EQ(Points().attributePoints(), 3);
    EXPECT_EQ(Player().perkPoints(), 6);
    AttributeActionExtensions::ChangeExperience(contexts.attributeAction(), world.player, -40);
    world.Frames(2);
    // At most 5 experience is left, too little for level 1, but a level once reached is kept.
    EXPECT_EQ(Player().level(), 3);
}

TEST_F(PlayerSetupTest, UpgradingStrengthCostsPointsAndHealsThePlayer) {
    Start([&] { GivePoints(1); });
    Player().ReplaceHealth(10);
    Player().ReplaceActiveMaxOxygen(75); // 20 more than the permanent maximum, by a perk
    contexts.attributePointAction().CreateEntity().isIncrementStrengthPoints(true);
    world.Frames(2);
    EXPECT_EQ(question, "Do you want to upgrade STRENGTH?\n+7 health, breath\nHeals you fully");
    EXPECT_EQ(price, 20);
    EXPECT_EQ(Points().strengthPoints(), 1);

    paid(CompleteActionSourceType::SurvivalPoints);
    // The payment only changes the points. The effects follow when the systems see the new number.
    world.Frames();
    EXPECT_EQ(Points().strengthPoints(), 2);
    EXPECT_EQ(Points().attributePoints(), 0);
    EXPECT_EQ(Player().health(), 112);
    EXPECT_EQ(Player().permanentMaxOxygen(), 62);
    EXPECT_EQ(Player().activeMaxOxygen(), 82);
}

TEST_F(PlayerSetupTest, TheLimitOfSurvivalPointsIsResetEachDay) {
    // An hour before midnight, on a day when the next day is in another month.
    auto evening = std::chrono::sys_days(std::chrono::January / 31 / 2024) + std::chrono::hours(23);
    world.clock.UtcNow(evening);
    Start([&] { GivePoints(0); });
    auto left = [&] { return contexts.attribute().survivalPointsLimitEntity()->countdown().CurrentTimeS; };
    EXPECT_NEAR(left(), 3600, 3);
    world.clock.UtcNow(evening + std::chrono::minutes(50)); // no system ran in the meantime
    world.Frames();
    // The countdown follows the clock, not the number of frames: 23:50 leaves ten minutes.
    EXPECT_NEAR(left(), 600, 3);
    EXPECT_EQ(resets, 0);
    world.clock.UtcNow(evening + std::chrono::hours(3));
    world.Frames(3);
    EXPECT_EQ(resets, 1);
    EXPECT_EQ(daily.days, 1);
    // It is 02:00 on the next day, and the countdown runs to the midnight after.
    EXPECT_NEAR(left(), 22 * 3600, 3);
}

TEST(PlayerAttributePoints, ANewPlayerHasNone) {
    // No points are given here, so the system has to create the entity.
    PlayerWorld world{{"PlayerAttributePointsInitializeSystem"}};
    world.Frames();
    EXPECT_EQ(world.contexts.attributePoint().playerEntity()->vitalityPoints(), 0);
    EXPECT_NE(world.contexts.attributePoint().playerEntity()->uid(), Uid::Empty());
}
