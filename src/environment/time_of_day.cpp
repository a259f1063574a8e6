// The world's clock, which counts game seconds. It switches between day and night, and sets the temperature.

#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "environment/environment_settings.h"
#include "environment/rain_service.h"
#include "environment/temperature_settings.h"
#include "model/components/temperature.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "world/location_parts.h"

namespace {

constexpr int FirstMorning = 20000; // game seconds: 5:33

/// Creates everything that did not come from a save. The type of the location always comes from the loaded location.
struct EnvironmentInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        EnvironmentEntity* world = environment_.environmentEntity();
        if (!world) {
            world = &environment_.CreateEntity();
            world->isEnvironment(true);
            world->AddTimeTotalSeconds(FirstMorning);
            // This is only a first value. `TimeOfDaySystem` replaces it according to the settings
            // as soon as it reacts to the time.
            world->AddTimeOfDay(ETimeOfDay::Day);
        }
        // A world from a save may already have a type, so it is replaced rather than added.
        if (auto location = location_.Value()) world->ReplaceLocationType(location->LocationType());

        // The player is looked up separately from the world, so either can be created while the
        // other comes from a save.
        if (environment_.playerEntity()) return;
        EnvironmentEntity& player = environment_.CreateEntity();
        player.isPlayer(true);
        player.AddTemperature({});
    }

    EnvironmentContext& environment_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(EnvironmentInitializeSystem)

struct TimeSystem final : IntervalExecuteSystem {
    TimeSystem() : IntervalExecuteSystem(1) {}

    void UpdateInterval() override {
        EnvironmentEntity* world = environment_.environmentEntity();
        // The total is not wound back at midnight; readers take the remainder of a day themselves.
        // Setting it is also what wakes the clock systems below.
        if (world) world->ReplaceTimeTotalSeconds(world->timeTotalSeconds() + settings_.RealSecondToGameSeconds());
    }

    EnvironmentContext& environment_ = Need();
    IEnvironmentSettings& settings_ = Need();
};
REGISTER_GAME_SYSTEM(TimeSystem)

/// Runs at every tick of the clock.
class AClockSystem : public AEachReactiveSystem<EnvironmentEntity> {
protected:
    // `hour` is a whole hour from 0 to 23.
    virtual void Update(EnvironmentEntity& world, int hour) = 0;

    Trigger GetTrigger() const final {
        return EnvironmentMatcher::TimeTotalSeconds().Added().If(EnvironmentMatcher::Environment());
    }
    // The division drops the minutes before the remainder is taken: 100000 seconds are 27 full
    // hours, which is 3 o'clock on the second day.
    void ExecuteOne(EnvironmentEntity& world) final { Update(world, world.timeTotalSeconds() / 3600 % 24); }
};

struct TimeOfDaySystem final : AClockSystem {
    void Update(EnvironmentEntity& world, int hour) override {
        const TimeSettings& day = settings_.DayTimeSettings();
        auto now = static_cast<float>(hour);
        // The start hour belongs to the day and the end hour to the night. With 6 and 18, day
        // lasts from 6:00 until 18:00.
        world.ReplaceTimeOfDay(day.startTime <= now && now < day.endTime ? ETimeOfDay::Day : ETimeOfDay::Night);
    }

    ITimeOfDayBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(TimeOfDaySystem)

struct EnvironmentTemperatureSystem final : AClockSystem {
    void Update(EnvironmentEntity& world, int hour) override {
        // An hour without a row throws, but degrees without a row still give the closest
        // temperature. Setting the world's temperature then starts `PlayerTemperatureSystem`.
        world.ReplaceTemperature(temperatures_.GetTemperatureByDegrees(degrees_.GetDegreesByDayHour(hour)));
    }

    IDayHourDegreesBase& degrees_ = Need();
    ITemperatureBase& temperatures_ = Need();
};
REGISTER_GAME_SYSTEM(EnvironmentTemperatureSystem)

/// Clothes make heat hotter, or cold colder, as their table says. Clothes that are too warm by day help at night. In
/// water, in rain and in cool places it is never too hot.
struct PlayerTemperatureSystem final : AReactiveSystemWithPool<EnvironmentEntity> {
    // Only the world's temperature is watched. New clothes or a step into water therefore count
    // when that is next set, and the player's own value, set below, does not start this system
    // again.
    Trigger GetTrigger() const override {
        return EnvironmentMatcher::Temperature().Added().If(EnvironmentMatcher::Environment());
    }
    void Execute(std::span<EnvironmentEntity* const> worlds) override {
        EnvironmentEntity* player = environment_.playerEntity();
        if (!player) return;
        Temperature felt = worlds.front()->temperature();
        bool isHot = felt.WeatherStatusType == EWeatherStatusType::Heat;
        if (ContainerEntity* equipment = container_.equipmentEntity())
            for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(equipment->uid())) {
                // The weather decides which half of a cell such as "1H2C" counts, so such clothes
                // always add to it. Only a cell with a single step can be of the opposite kind.
                auto cloth = clothes_.GetClothingTemperature(item->objectType(), felt.WeatherStatusType);
                if (!cloth) continue;
                // In a cold of 2, clothes with "1C" make it 3 and clothes with "1H" make it 1. The
                // limit of 0 keeps warm clothes from turning cold into heat. In heat, clothes of
                // the cold kind change nothing.
                if (cloth->WeatherStatusType == felt.WeatherStatusType) felt.Multiplier += cloth->Multiplier;
                else if (!isHot) felt.Multiplier = std::max(felt.Multiplier - cloth->Multiplier, 0);
            }
        // Cooling is applied last, so it also takes away the heat that clothes have added. Cold
        // passes through unchanged.
        player->ReplaceTemperature(isHot && IsCooled() ? Temperature() : felt);
    }

    // One reason is enough. The body, the rain service and the place may each be null, and then
    // that reason does not count.
    bool IsCooled() const {
        const GameEntity* body = game_.playerEntity();
        return (body && body->hasInWater()) || (rain_ && rain_->HasRain()) || (place_ && !place_->IsWarm());
    }

    EnvironmentContext& environment_ = Need();
    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IClothingTemperatureBase& clothes_ = Need();
    IRainService* rain_ = Need();
    IPlaceWarmth* place_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerTemperatureSystem)

} // namespace
