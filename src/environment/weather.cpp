// Rain comes and goes with the game's clock. Clouds follow the player and show it.

#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/math/random.h"
#include "engine/render/render_settings.h"
#include "environment/environment_settings.h"
#include "environment/rain_service.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/temperature.h"
#include "world/game_extensions.h"

namespace {

// Leaves out clouds already marked as destroyed, so the service and both cloud systems below work
// on the same living clouds.
Group<GameEntity> Clouds(GameContext& game) {
    return game.GetGroup(GameMatcher::AllOf(GameMatcher::Clouds()).NoneOf(GameMatcher::Destroyed()));
}

} // namespace

RainService::RainService(GameContext& game, EnvironmentContext& environment, IRandomProvider& random)
    : clouds_(Clouds(game)), environment_(environment), random_(random) {}

// Without an environment entity the time is 0, and a rain or a try recorded then counts as made at
// second 0.
int RainService::Now() const {
    EnvironmentEntity* world = environment_.environmentEntity();
    return world ? world->timeTotalSeconds() : 0;
}

void RainService::SetRandomRainState(float chance) {
    // The try is recorded even if the draw fails, because EnableRainSystem counts
    // cooldownAfterTrying from here. With a chance of 0.3, a draw of 0.2 asks for rain and a draw
    // of 0.3 does not.
    lastTimeOfSettingRandomRainState_ = Now();
    SetRainState(random_.Value() < chance);
}

void RainService::SetRainState(bool rains) {
    hasRain_ = rains && canStartRain_;
    // The start time stays as it was when rain stops, since the cooldown after the rain is worked
    // out from it. Asking for rain while it rains starts its duration anew.
    if (hasRain_) rainStartTime_ = Now();
    for (GameEntity* clouds : clouds_.GetEntities()) clouds->ReplaceClouds(hasRain_);
}

REGISTER_MATCH_SERVICE(RainService)

namespace {

// Ends a rain that has lasted its duration, and in dry weather tries to start another once both
// cooldowns are over.
struct EnableRainSystem final : IntervalExecuteSystem {
    EnableRainSystem() : IntervalExecuteSystem(1) {}

    void UpdateInterval() override {
        EnvironmentEntity* world = environment_.environmentEntity();
        if (!world) return;
        auto& settings = weather_.RainyWeatherSettings();
        auto now = static_cast<float>(world->timeTotalSeconds());
        // In dry weather this is when the last rain was due to end. A start at 7200 with a
        // duration of 2 gives 14400, and a cooldownAfterSpawn of 3 then bars new rain until 25200.
        float end = static_cast<float>(rain_.RainStartTime()) + settings.duration * Hour;
        if (rain_.HasRain()) {
            // A call that ends the rain makes no try for a new one, as the tries are in the other
            // branch.
            if (end < now) rain_.SetRainState(false);
        } else if (end + settings.cooldownAfterSpawn * Hour <= now &&
                   static_cast<float>(rain_.LastTimeOfSettingRandomRainState()) + settings.cooldownAfterTrying * Hour <=
                       now) {
            rain_.SetRandomRainState(settings.chanceOfSpawning);
        }
    }

    // The settings count in hours, the game's clock in seconds.
    static constexpr float Hour = 3600;

    EnvironmentContext& environment_ = Need();
    IRainService& rain_ = Need();
    IWeatherBase& weather_ = Need();
};
REGISTER_GAME_SYSTEM(EnableRainSystem)

// --- clouds; these systems are not in the list of systems, as an installer adds them ---

struct CloudsInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        // Takes over the present state, as SetRainState only tells clouds that exist when it is
        // called.
        GameExtensions::CreateEnvironment(game_, "Clouds", {}, {}).AddClouds(rain_.HasRain());
    }

    GameContext& game_ = Need();
    IRainService& rain_ = Need();
};
REGISTER_SERVICE(CloudsInitializeSystem)

struct CloudsMovementSystem final : IExecuteSystem {
    void Execute() override {
        auto& settings = weather_.CloudsSettings();
        GameEntity* player = game_.playerEntity();
        // Without a player the clouds keep their last middle and go on turning.
        if (player && player->hasPosition())
            middle_ = Lerp(middle_, player->position(), time_.DeltaTime() * settings.speedMovingToPlayer);
        for (GameEntity* clouds : clouds_.GetEntities()) {
            Vector3 angles = clouds->rotation().EulerAngles();
            clouds->ReplaceRotation(Quaternion::Euler({angles.x, angles.y + settings.rotationSpeed, angles.z}));
            clouds->ReplacePosition(middle_);
        }
    }

    GameContext& game_ = Need();
    // Must stay below game_, which its initializer uses: members are set in the order of their
    // declaration.
    Group<GameEntity> clouds_ = Clouds(game_);
    ITimeProvider& time_ = Need();
    IWeatherBase& weather_ = Need();
    // Kept between calls, so that the clouds glide after the player. With a DeltaTime of 0.02 and
    // a speed of 0.5 they cover 1% of the remaining way.
    Vector3 middle_;
};
REGISTER_SERVICE(CloudsMovementSystem)

struct CloudsColorSystem final : IExecuteSystem {
    void Execute() override {
        EnvironmentEntity* world = environment_.environmentEntity();
        // Night goes before rain: rainy clouds take the night colours too.
        if (world && world->timeOfDay() == ETimeOfDay::Night)
            return Apply(weather_.CloudsSettings().nightCloudsColorSettings);
        for (GameEntity* clouds : clouds_)
            Apply(clouds->clouds().RainEnabled ? weather_.RainyWeatherSettings().cloudsColorSettings
                                               : weather_.CloudsSettings().dayCloudsColorSettings);
    }

    void Apply(const CloudsColorSettings& colors) {
        // With 60 game seconds to a real one, a DeltaTime of 0.02 and a multiplier of 0.01, part
        // is 0.012, so the sky goes 1.2% of the way from its present colour.
        float part = colors.speedMultiplierToChangeColor * static_cast<float>(settings_.RealSecondToGameSeconds()) *
                     time_.DeltaTime();
        render_.sky.cloudLight = Lerp(render_.sky.cloudLight, colors.lightColor, part);
        render_.sky.cloudShadow = Lerp(render_.sky.cloudShadow, colors.shadowColor, part);
    }

    GameContext& game_ = Need();
    Group<GameEntity> clouds_ = Clouds(game_);
    EnvironmentContext& environment_ = Need();
    ITimeProvider& time_ = Need();
    IWeatherBase& weather_ = Need();
    IEnvironmentSettings& settings_ = Need();
    RenderSettings& render_ = Need();
};
REGISTER_SERVICE(CloudsColorSystem)

} // namespace
