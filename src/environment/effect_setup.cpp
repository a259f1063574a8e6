// Effects of the camera are created with the camera. These systems wait for them and pass on the settings of the
// location.

#include "engine/ecs/system.h"
#include "engine/scene/scenes.h"
#include "engine/time/timers.h"
#include "environment/fog.h"
#include "environment/water_effects.h"
#include "model/game_ecs_systems.h"
#include "model/systems/location_initialize_system.h"
#include "world/location_parts.h"

namespace {

/// Calls a function ten times a second until it returns true.
class Attempts {
public:
    explicit Attempts(Timers& timers) : timers_(timers) {}
    // The callback of the timer holds `this`, so the object must stay in place while the timer
    // runs.
    void Begin(std::function<bool()> attempt) {
        timer_ = timers_.Every(0.1f, [this, attempt = std::move(attempt)] {
            if (attempt()) timer_.End();
        });
    }
    // Also gives up attempts that have not succeeded yet.
    void End() { timer_.End(); }

private:
    Timers& timers_;
    Subscription timer_;
};

struct ConfigureCameraFogSettingsSystem final : IInitializeSystem, ITearDownSystem {
    explicit ConfigureCameraFogSettingsSystem(Timers& timers) : attempts_(timers) {}
    void Initialize() override {
        attempts_.Begin([this] {
            auto location = location_.Value();
            // Without a location the right side is not evaluated. SetFog returns false while there
            // is no camera, and then the next attempt follows a tenth of a second later.
            return location && fog_.SetFog(location->FogSettings());
        });
    }
    // The attempt uses members of this system, so it must not run after the teardown.
    void TearDown() override { attempts_.End(); }

    Attempts attempts_;
    IFogService& fog_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureCameraFogSettingsSystem)

struct ConfigureUnderWaterPostProcessingSystem final : ALocationInitializeSystem, ITearDownSystem {
    explicit ConfigureUnderWaterPostProcessingSystem(Timers& timers) : attempts_(timers) {}
    void TearDown() override { attempts_.End(); }

    void InitializeLocation() override {
        attempts_.Begin([this] {
            auto& [underWater] = scenes_.KnownOf<IUnderWaterPostProcessingService>();
            auto location = location_.Value();
            // The effect and the location can appear in either order. As long as one is missing,
            // the next attempt looks up both again.
            if (underWater.empty() || !location) return false;
            // The settings remain part of the location, and the effect gets their address. If
            // several effects are known, the first one receives them.
            underWater.front()->SetSettings(&location->UnderWaterPostProcessingSettings());
            return true;
        });
    }

    Attempts attempts_;
    Scenes& scenes_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureUnderWaterPostProcessingSystem)

struct ConfigureWaterDepthGrabTextureSystem final : IInitializeSystem, ITearDownSystem {
    explicit ConfigureWaterDepthGrabTextureSystem(Timers& timers) : attempts_(timers) {}
    void Initialize() override {
        // Needs no location. The switch fails until there is a camera, and its result decides
        // whether to try again.
        attempts_.Begin([this] { return water_.SwitchToMain(); });
    }
    void TearDown() override { attempts_.End(); }

    Attempts attempts_;
    IWaterDepthTextureGrabService& water_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureWaterDepthGrabTextureSystem)

} // namespace
