/*
 * Runs the game with a sped-up clock and checks the sun, the change of day and night, and the
 * rain. Each test sets the speed in the shared environmentSettings_ before it loads the location,
 * then sets the hour through TimeInHours. The Frame after that lets the game take over the new
 * hour before anything is read from the environment, the sun or the clouds.
 */
#include "environment/rain_service.h"
#include "model/contexts.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/records/temperature.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"

namespace {

class TimeOfDayPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override {
        KeepStateInMemory();
        ResourceSubstitute::AddSubstitute<IEnvironmentSettings>(environmentSettings_);
        DisableAppReview();
        MakeTutorialCompleted();
    }

    static float TimeInHours() {
        return static_cast<float>(Contexts::sharedInstance().environment().environmentEntity()->timeTotalSeconds()) /
               3600;
    }
    // Stores whole game seconds, so a fraction of a second is dropped: 1.5 hours become 5400.
    static void TimeInHours(float hours) {
        Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(
            static_cast<int>(hours * 3600));
    }

    std::shared_ptr<Mock::EnvironmentSettings> environmentSettings_ = std::make_shared<Mock::EnvironmentSettings>();
};

/// The sun moves in the evening.
TEST_F(TimeOfDayPlayableTest, Sunset) {
    // At this speed a pause of 2 seconds covers 2000 game seconds, so the ten steps run from 16:00
    // to about 21:33.
    environmentSettings_->realSecondToGameSeconds = 1000;
    Load("TestLocation");
    GameEntity* sun = GameWorld().sunEntity();
    TimeInHours(16);
    Frame();
    for (int i = 0; i < 10; i++) {
        Quaternion before = sun->rotation();
        Pause(2);
        EXPECT_NE(sun->rotation(), before);
    }
}

/// Night follows the day, and another day follows the night.
TEST_F(TimeOfDayPlayableTest, FullDay_ManualTest) {
    environmentSettings_->realSecondToGameSeconds = 1000;
    Load("TestLocation");
    TimeInHours(10);
    Frame();
    std::vector<ETimeOfDay> times;
    float darkest = 1;
    // 40 pauses of 2000 game seconds make about 22 hours, from 10:00 to about 8:13 the next
    // morning, so exactly one night is passed.
    for (int i = 0; i < 40; i++) {
        ETimeOfDay now = Contexts::sharedInstance().environment().environmentEntity()->timeOfDay();
        // Notes a time of day only when it changes, which leaves three entries for the whole run.
        if (times.empty() || times.back() != now) times.push_back(now);
        darkest = std::min(darkest, GameWorld().sunEntity()->radius());
        Pause(2);
    }
    EXPECT_EQ(times, (std::vector{ETimeOfDay::Day, ETimeOfDay::Night, ETimeOfDay::Day}));
    EXPECT_LT(darkest, 0.6f);
    EXPECT_EQ(GameWorld().sunEntity()->radius(), 1);
}

TEST_F(TimeOfDayPlayableTest, RainyWeather) {
    environmentSettings_->realSecondToGameSeconds = 40;
    Load("TestLocation");
    SceneServices().Resolve<IRainService>().CanStartRain(true); // usually off in the first location
    TimeInHours(12);
    Frame();
    auto hasRain = [] { return (*GameWorld().GetGroup(GameMatcher::Clouds()).begin())->clouds().RainEnabled; };
    // The hour at which the rain starts is not fixed, so the clock skips ahead hour by hour until
    // the clouds report it.
    while (!hasRain()) {
        TimeInHours(TimeInHours() + 1);
        Pause(2);
    }
    Picture("rain");
    // At 40 game seconds per second this is about 13 game minutes, short enough for the rain to
    // last. The two hours added below take the clock past its end.
    Pause(20);
    EXPECT_TRUE(hasRain());
    TimeInHours(TimeInHours() + 2);
    Pause(2);
    EXPECT_FALSE(hasRain());
    Pause(10);
    EXPECT_FALSE(hasRain());
}

} // namespace
