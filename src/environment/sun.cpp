// Moves the sun across the sky by day, and on below the earth at night.

#include "engine/ecs/interval_execute_system.h"
#include "engine/render/render_settings.h"
#include "engine/scene/transform.h"
#include "environment/environment_settings.h"
#include "environment/location_effects.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "world/game_extensions.h"

namespace {

struct SunInitializeSystem final : IInitializeSystem {
    void Initialize() override { GameExtensions::CreateSun(game_); }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(SunInitializeSystem)

struct SunRotationSystem final : IExecuteSystem {
    void Execute() override {
        GameEntity* sun = game_.sunEntity();
        // The rotation below turns about the transform's own right axis, so a sun without a linked
        // transform has to wait for a later frame.
        if (!sun || !sun->hasLink() || !sun->hasTransform()) return;
        const SunSettings& settings = weather_.SunSettings();
        // The remainder is taken as a `double`, so the narrower type has to hold no more than the
        // 86400 seconds of one day.
        auto now = static_cast<float>(std::fmod(SmoothTime(), Day));
        float rise = settings.timeSettings.startTime * Hour, set = settings.timeSettings.endTime * Hour;
        auto [sunrise, sunset] = settings.angleSettings;
        render_.globals.Float("Hour", now / Hour);

        float strength = 1, angle;
        bool isDay = rise <= now && now <= set;
        if (isDay) {
            angle = Lerp(sunrise, sunset, (now - rise) / (set - rise));
        } else {
            // The hours after midnight belong to the night that began the evening before, so a day
            // is added to them. With sunrise at 6 and sunset at 18 the night lasts 12 hours: 21:00
            // gives 0.25, and 3:00 gives (3 + 24 - 18) / 12 = 0.75.
            float night = Day - (set - rise), part = (now < rise ? now + Day - set : now - set) / night;
            strength = settings.nightSunIntensity.At(part);
            // The added full turn brings the sun back to its sunrise angle from below, without a
            // jump in the morning. From angles of 0 and 180, the middle of the night gives 270.
            angle = Lerp(sunset, sunrise + 360, part);
        }
        sun->ReplaceRadius(strength);
        sun->ReplaceRotation(Quaternion::AngleAxis(angle, sun->transform()->Right()));
        render_.ambient.sky = weather_.EnvironmentSettings().skyGradient.At(strength);
        render_.ambient.equator = weather_.EnvironmentSettings().equatorGradient.At(strength);
        if (auto stars = stars_.Value()) stars->SetAlpha(isDay ? 0 : 1 - strength);
    }

    static constexpr float Hour = 3600, Day = 24 * Hour;

    /// The clock ticks once a second, but the sun moves smoothly. It is never more than one tick behind.
    double SmoothTime() {
        EnvironmentEntity* world = environment_.environmentEntity();
        double time = world ? world->timeTotalSeconds() : 0;
        // The first argument glides towards the clock, and the second is the floor one tick behind
        // it. With 60 game seconds per tick, the clock at 1000 and the last value 940, a frame of
        // 0.1 seconds gives max(946, 940) = 946. In the first frame the floor lifts the value from
        // 0 to 940 at once.
        lastTimeTotalSeconds_ = std::max(std::lerp(lastTimeTotalSeconds_, time, double{Clamp01(time_.DeltaTime())}),
                                         time - settings_.RealSecondToGameSeconds());
        return lastTimeTotalSeconds_;
    }

    GameContext& game_ = Need();
    EnvironmentContext& environment_ = Need();
    ITimeProvider& time_ = Need();
    IEnvironmentSettings& settings_ = Need();
    IWeatherBase& weather_ = Need();
    ISkyStarsHolder& stars_ = Need();
    RenderSettings& render_ = Need();
    double lastTimeTotalSeconds_ = 0; // a `float` is too coarse after 200 days
};
REGISTER_GAME_SYSTEM(SunRotationSystem)

} // namespace
