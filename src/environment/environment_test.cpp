/*
 * Runs chosen systems in a small world and checks what they make of the clock, the weather, the
 * temperature and the saving of games. Each fixture names its systems, binds the services they
 * need and leaves the tables to the container. A test then sets the time or an entity, runs frames
 * and reads the result from entities, views or services. Expected values come from the tables
 * where possible, so that these can be tuned without breaking the tests.
 */
#include "engine/math/fake_random.h"
#include "environment/clock_face.h"
#include "environment/environment_settings.h"
#include "environment/location_effects.h"
#include "environment/rain_service.h"
#include "environment/sky_views.h"
#include "environment/temperature_debuffs.h"
#include "environment/temperature_settings.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/buff.h"
#include "model/buff_action.h"
#include "model/components/standard.h"
#include "model/components/temperature.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/environment.h"
#include "model/match.h"
#include "model/records/object_type.h"
#include "model/scheduler.h"
#include "model/tables/tables.h"
#include "places/location_view.h"
#include "world/fake_location.h"
#include "world/match.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

struct Place final : IPlaceWarmth {
    bool isWarm = true;
    bool IsWarm() const override { return isWarm; }
};

// The base of all fixtures here. It replaces the location and its warmth with objects that a test
// can change between two frames.
struct EnvironmentTest : testing::Test {
    // Has to stay above `environment`, whose initializer already uses the contexts of the game.
    WorldHarness game;
    Place place;
    EnvironmentContext& environment = game.contexts.environment();
    FakeLocationHolder location;

    // Derived fixtures pass other systems and bind their own services in their constructors, after
    // these bindings.
    explicit EnvironmentTest(std::vector<std::string_view> systems = {"time_of_day.cpp"}) : game(std::move(systems)) {
        Container& container = *game.container;
        container.Bind<ILocationViewHolder>().FromInstance(location);
        container.Bind<IPlaceWarmth>().FromInstance(static_cast<IPlaceWarmth&>(place));
        Tables::Bind<IEnvironmentSettings>(container);
        Tables::Bind<IWeatherBase>(container);
        Tables::Bind<ITimeOfDayBase>(container);
        Tables::Bind<IDayHourDegreesBase>(container);
        Tables::Bind<ITemperatureBase>(container);
        Tables::Bind<IClothingTemperatureBase>(container);
        Tables::Bind<ITemperatureDebuffBase>(container);
        container.Bind<RenderSettings>().FromInstance(game.engine.render);
    }
    // Hours may go past 23 to reach later days: hour 31 is 7 o'clock on the second day, or 111600
    // seconds. The environment entity has to exist before the call.
    void Clock(int hour, int minute = 0) {
        environment.environmentEntity()->ReplaceTimeTotalSeconds((hour * 60 + minute) * 60);
    }
};

TEST_F(EnvironmentTest, ASavedClockContinuesInTheCurrentLocation) {
    auto& view = game.engine.scenes.Create("Station").Add<LocationView>();
    view.locationType = ELocationType::Station;
    location.view = view;
    // Created before the first frame, so that the systems find a saved clock when they start.
    EnvironmentEntity& saved = environment.CreateEntity();
    saved.isEnvironment(true);
    saved.AddTimeTotalSeconds(500000);
    saved.AddLocationType(ELocationType::FishermanVillage); // the game ended on a trip
    game.Frames();
    // These 2.5 seconds hold two whole ticks of 60 game seconds each, so the clock goes from
    // 500000 to 500120. The remaining half second adds nothing yet.
    game.Frames(10, 0.25f);
    // Comparing addresses shows that the saved entity itself went on, and not a new one with the
    // same values.
    EXPECT_EQ(environment.environmentEntity(), &saved);
    EXPECT_EQ(saved.timeTotalSeconds(), 500000 + 2 * 60);
    // The location in the scene wins over the saved one.
    EXPECT_EQ(saved.locationType(), ELocationType::Station);
    EXPECT_TRUE(environment.playerEntity());
}

TEST_F(EnvironmentTest, TheHourDecidesBetweenDayAndNight) {
    game.Frames();
    // Without a saved clock the time starts at 20000 seconds, which is 5:33:20.
    EXPECT_EQ(environment.environmentEntity()->timeTotalSeconds(), 20000);
    struct {
        int hour;
        ETimeOfDay time;
    } cases[] = {{5, ETimeOfDay::Night},
                 {6, ETimeOfDay::Day},
                 {19, ETimeOfDay::Day},
                 {20, ETimeOfDay::Night},
                 {24 + 7, ETimeOfDay::Day}};
    for (auto& c : cases) {
        // The last minute of the hour shows that the minutes do not count: 5:59 is still night,
        // and 19:59 is still day.
        Clock(c.hour, 59);
        game.Frames();
        EXPECT_EQ(environment.environmentEntity()->timeOfDay(), c.time) << c.hour;
    }
}

TEST_F(EnvironmentTest, ClothesHelpAgainstTheCurrentWeather) {
    ContainerEntity& equipment = game.contexts.container().CreateEntity();
    equipment.AddUid(UidGenerator::Next());
    equipment.isEquipment(true);
    game.Frames();
    // Returns a copy, so earlier results can be compared with later ones after the entity has
    // changed.
    auto felt = [&](int hour) {
        Clock(hour);
        game.Frames();
        return environment.playerEntity()->temperature();
    };
    Temperature night = felt(3), noon = felt(14);
    EXPECT_EQ(night.WeatherStatusType, EWeatherStatusType::Cold);
    EXPECT_EQ(noon.WeatherStatusType, EWeatherStatusType::Heat);
    ContainerItemEntity& coat = game.contexts.containerItem().CreateEntity();
    coat.AddObjectType(EObjectType::Windbreaker);
    // The coat counts as worn because it names the uid of the equipment as its container.
    coat.AddInContainer(equipment.uid());
    // The multiplier measures the distance from comfort on either side. The same coat therefore
    // adds 1 in the heat of 14 o'clock and takes 1 away in the cold of 3 o'clock.
    EXPECT_EQ(felt(14).Multiplier, noon.Multiplier + 1);
    // The text after << appears when the check fails, so it describes the failure and not the
    // rule.
    EXPECT_EQ(felt(3).Multiplier, night.Multiplier - 1) << "the coat does not help against cold";
    // A place that is not warm takes away the heat of noon, even with the coat on.
    place.isWarm = false;
    EXPECT_EQ(felt(14).Multiplier, 0);
    place.isWarm = true;

    GameEntity& swimmer = game.game.CreateEntity();
    swimmer.isPlayer(true);
    swimmer.AddInWater(1);
    // Water cancels the heat as well, while the cold of the night stays as it was with the coat.
    EXPECT_EQ(felt(14).Multiplier, 0);
    EXPECT_EQ(felt(3).Multiplier, night.Multiplier - 1) << "water changes how cold it feels";
}

// The temperature is written by hand in this test, so each combination of side and strength can be
// tried directly.
struct DebuffTest : EnvironmentTest {
    DebuffTest() : EnvironmentTest({"temperature_debuffs.cpp"}) {
        game.container->BindInterfacesTo<WeatherDebuffFactory>().AsSingle();
    }
};

TEST_F(DebuffTest, HeatAndColdAffectThePlayerOnlyWhileTheyLast) {
    AttributeEntity& attributes = game.contexts.attribute().CreateEntity();
    attributes.AddUid(UidGenerator::Next());
    attributes.isPlayer(true);
    EnvironmentEntity& player = environment.CreateEntity();
    player.isPlayer(true);
    game.Frames();
    auto& rows = game.container->Resolve<ITemperatureDebuffBase>().Debuffs();
    BuffActionContext& actions = game.contexts.buffAction();
    // Goes through all 24 steps, 12 in each pass. The sides alternate, so debuffs of one side have
    // to go when the other begins, and the second pass shows that they can come back after their
    // removal.
    for (int tick = 0; tick < 2; tick++)
        for (int multiplier = 0; multiplier < 6; multiplier++)
            for (auto side : {EWeatherStatusType::Heat, EWeatherStatusType::Cold}) {
                player.ReplaceTemperature({multiplier, side});
                game.Frames();
                std::set<std::string> expected, present;
                // Works out from the table which debuffs should be present: those of the current
                // side whose comparison holds for this multiplier.
                for (auto& row : rows)
                    if (row.BaseTemperatureValue().WeatherStatusType == side &&
                        Check(row.operatorType, row.BaseTemperatureValue().Multiplier, multiplier))
                        expected.insert(row.id);
                // does what the systems for buffs would do
                for (BuffActionEntity* action : actions.GetGroup(BuffActionMatcher::ApplyBuff()).GetEntities()) {
                    // The buff gets its uid, owner and model before ApplyAction, which is given
                    // that uid.
                    BuffEntity& buff = game.contexts.buff().CreateEntity();
                    buff.AddUid(UidGenerator::Next());
                    buff.AddOwner(action->applyBuff().SubjectUid);
                    buff.AddBuffModel(action->applyBuff().Model);
                    action->applyBuff().Model->ApplyAction(buff.uid());
                    // A request that is carried out has to disappear, or the next step would carry
                    // it out again.
                    action->Destroy();
                }
                for (BuffActionEntity* action : actions.GetGroup(BuffActionMatcher::RemoveBuff()).GetEntities()) {
                    BuffEntity& buff = *game.contexts.buff().GetEntityWithUid(action->removeBuff().BuffUid);
                    // The model is reached through the buff, so it has to undo its effect before
                    // the buff is destroyed.
                    buff.buffModel()->RemoveAction(buff.uid());
                    buff.Destroy();
                    action->Destroy();
                }
                // A set would hide a debuff that was applied twice, so the result of insert is
                // checked too. The cast throws if the player has a buff of another kind.
                for (BuffEntity* buff : game.contexts.buff().GetEntitiesWithOwner(attributes.uid()))
                    EXPECT_TRUE(present.insert(dynamic_cast<EnvironmentBuff&>(*buff->buffModel()).Id).second);
                EXPECT_EQ(present, expected) << multiplier;
                // One more frame lets the schedulers follow the buffs. There has to be one for
                // each active debuff, with none left over from earlier steps.
                game.Frames();
                EXPECT_EQ(game.contexts.scheduler().Count(), static_cast<int>(expected.size()));
            }
}

struct WeatherTest : EnvironmentTest {
    // With a part of 0 the random number favours rain, and with 1 it is against it.
    FakeRandom random{0};
    WeatherTest() : EnvironmentTest({"EnvironmentInitializeSystem", "EnableRainSystem", "SunRotationSystem"}) {
        game.container->Bind<IRandomProvider>().FromInstance(random);
        game.container->BindInterfacesTo<RainService>().AsSingle();
        game.container->BindInterfacesTo<SkyStarsHolder>().AsSingle();
        // Runs after the bindings, because the systems need these services, and creates the
        // environment entity that Rains() uses.
        game.Frames();
    }
    // Sets the clock and gives the systems one real second, in four frames, to react. The checks
    // below are exact to one game second, so the clock must not run on meanwhile.
    bool Rains(int time) {
        environment.environmentEntity()->ReplaceTimeTotalSeconds(time);
        game.Frames(4, 0.25f);
        return game.container->Resolve<IRainService>().HasRain();
    }
};

TEST_F(WeatherTest, RainEndsAndTheNextRainComesLater) {
    RainyWeatherSettings settings = game.container->Resolve<IWeatherBase>().RainyWeatherSettings();
    auto hours = [](float count) { return static_cast<int>(count * 3600); };
    GameEntity& clouds = game.game.CreateEntity();
    clouds.AddClouds(false);
    // With a duration of 2 hours and a cooldown of 3, for example, the rain would end at 107200
    // and the next could begin at 118000.
    int start = 100000, end = start + hours(settings.duration), next = end + hours(settings.cooldownAfterSpawn);
    EXPECT_TRUE(Rains(start));
    EXPECT_TRUE(clouds.clouds().RainEnabled);
    // The last second still belongs to the rain, which stops one second later.
    EXPECT_TRUE(Rains(end));
    EXPECT_FALSE(Rains(end + 1));
    EXPECT_FALSE(clouds.clouds().RainEnabled);
    EXPECT_FALSE(Rains(next - 1));
    random.part = 1;
    EXPECT_FALSE(Rains(next)); // rain was possible, but the random number was against it
    random.part = 0;
    // The failed attempt starts a wait of its own. Even a favourable random number changes nothing
    // until it is over.
    EXPECT_FALSE(Rains(next + hours(settings.cooldownAfterTrying) - 1));
    EXPECT_TRUE(Rains(next + hours(settings.cooldownAfterTrying)));

    auto& rain = game.container->Resolve<IRainService>();
    // It rains at this point. Once rain is stopped and forbidden, a random attempt must not bring
    // it back, but its time is still noted.
    rain.SetRainState(false);
    rain.CanStartRain(false);
    rain.SetRandomRainState(1);
    EXPECT_FALSE(rain.HasRain() || clouds.clouds().RainEnabled);
    EXPECT_EQ(rain.LastTimeOfSettingRandomRainState(), environment.environmentEntity()->timeTotalSeconds());
}

TEST_F(WeatherTest, TheSunRisesAndSets) {
    GameEntity& sun = game.game.CreateEntity();
    sun.isSun(true);
    auto& view = game.engine.scenes.Create("Sun").Add<SunView>();
    view.Link(sun, game.game);
    sun.AddLink(view);
    auto height = [&](int hour) { // height of the sun, in degrees
        Clock(hour);
        game.Frames(2);
        // The view looks along the light, so a sun straight above has a forward y of -1 and a
        // height of 90. A y of -0.5 gives 30 degrees.
        return -std::asin(view.GetTransform().Forward().y) * Rad2Deg;
    };
    SunSettings settings = game.container->Resolve<IWeatherBase>().SunSettings();
    // Halfway between rising and setting, so hours of 6 and 20 would give 13.
    float noon = (settings.timeSettings.startTime + settings.timeSettings.endTime) / 2;
    EXPECT_NEAR(height(static_cast<int>(noon)), 90, 1);
    EXPECT_EQ(sun.radius(), 1);
    // One o'clock of the next day, because the clock moves on through this test.
    EXPECT_LT(height(24 + 1), -30);
    EXPECT_LT(sun.radius(), 1);
    // The radius also serves as the strength of the sun, which picks the colour of the sky from
    // the gradient.
    EXPECT_EQ(game.engine.render.ambient.sky,
              game.container->Resolve<IWeatherBase>().EnvironmentSettings().skyGradient.At(sun.radius()));
    EXPECT_NEAR(height(24 + static_cast<int>(settings.timeSettings.startTime)), settings.angleSettings.sunrise, 1);

    auto& clock = game.engine.scenes.Create("Clock").Add<ClockFace>();
    clock.hourHand = game.engine.scenes.Create("Hour").GetTransform();
    clock.minuteHand = game.engine.scenes.Create("Minute").GetTransform();
    // Called for its effect alone: it sets the clock to 15:00 on the third day and runs two
    // frames.
    height(48 + 15);
    // At three the hour hand points to the right. A product above 0.95 allows about 18 degrees of
    // error.
    EXPECT_GT(clock.hourHand->Up().Dot(Vector3::Right()), 0.95f) << "the hour hand is not at three";
    EXPECT_GT(clock.minuteHand->Up().Dot(Vector3::Up()), 0.95f);
    // The hand has to point left, to nine, although the time is now 16:00.
    clock.stoppedAt = 9;
    height(48 + 16);
    EXPECT_GT(clock.hourHand->Up().Dot(-Vector3::Right()), 0.95f) << "a stopped clock runs";

    // After a year the count of seconds is above 31 million, where neighbouring float values are 2
    // apart. An angle taken from such a float would move in jerks, which the loop below would
    // notice.
    constexpr int YearS = 365 * 24 * 3600;
    Clock(365 * 24 + 12);
    // Lets the sun settle at its new place before its movement is watched.
    game.Frames(50);
    environment.environmentEntity()->ReplaceTimeTotalSeconds(YearS + 12 * 3600 + 60); // a second later
    for (int frame = 0; frame < 20; frame++) {
        // A copy, since the frame changes the rotation of the entity.
        Quaternion before = sun.rotation();
        game.Frames();
        EXPECT_NE(sun.rotation(), before) << "the sun stands still between two ticks of the clock";
    }
}

struct MatchTest : EnvironmentTest {
    MatchTest()
        : EnvironmentTest({"MatchInitializeSystem", "MatchCurrentTimeSystem", "FpsSystem", "MatchPersistenceSystem"}) {
        game.container->BindInterfacesTo<FpsService>().AsSingle();
        game.Frames();
    }
};

TEST_F(MatchTest, TheGameIsSavedEveryFiveSeconds) {
    auto saves = game.contexts.action().GetGroup(ActionMatcher::SaveGame());
    // Starts the count afresh, because the constructor has already run a frame.
    game.contexts.match().ReplacePersistenceTimer(0);
    // 19 frames make 4.75 seconds, and one more makes exactly 5. A quarter has no rounding error
    // in binary, so the limit is met on the twentieth frame.
    game.Frames(19, 0.25f);
    EXPECT_EQ(saves.Count(), 0);
    game.Frames(1, 0.25f);
    EXPECT_EQ(saves.Count(), 1);
    // The results have two decimals: the average of 3.125 / 3 becomes 1.04, and 0.125 becomes
    // 0.12, not 0.13.
    FpsData data = game.container->Resolve<IFpsService>().CalcMatchFpsData({0.125f, 1, 2});
    EXPECT_EQ(data.MinFps, 0.12);
    EXPECT_EQ(data.MaxFps, 2);
    EXPECT_EQ(data.AvgFps, 1.04);
}

} // namespace
