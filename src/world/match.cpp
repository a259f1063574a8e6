/*
 * Keeps the running figures of a match and applies its sky. An initialize system first puts the
 * components in place that the execute systems then change on each run: the match time, the time
 * since the last save request and the samples of the frame rate. The sky is driven by a change
 * instead: when a match entity gets a sky component, a reactive system passes its name to the
 * service, which takes the colour from a material.
 */
#include "world/match.h"

#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/render/render_settings.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/match.h"
#include "world/presentation.h"

// The rate of the latest frame alone: a frame of 0.02 s gives 50.
float FpsService::GetFps() const { return 1 / time_.DeltaTime(); }

FpsData FpsService::CalcMatchFpsData(const std::vector<float>& samples) const {
    // Without samples there is no smallest element to read and no count to divide by, so all
    // figures stay 0.
    if (samples.empty()) return {};
    // For example, 59.876 becomes 5987.6, then 5988, then 59.88.
    auto rounded = [](double value) { return std::nearbyint(value * 100) / 100; };
    auto [min, max] = std::ranges::minmax_element(samples);
    return {rounded(*min), rounded(*max),
            rounded(std::accumulate(samples.begin(), samples.end(), 0.0) / static_cast<double>(samples.size()))};
}

REGISTER_MATCH_SERVICE(FpsService)

namespace {

struct SkyService final : Implements<ISkyService> {
    void SetSky(std::string_view name) override {
        const Material& material = materials_.Get(name);
        render_.daylight = false;
        // Both ends get the same colour, so there is no gradient between them.
        render_.sky.zenith = render_.sky.horizon = material.color;
    }

    IMaterialsBase& materials_ = Need();
    RenderSettings& render_ = Need();
};
REGISTER_MATCH_SERVICE(SkyService)

struct MatchInitializeSystem final : IInitializeSystem {
    // The execute systems use these components without checking that they exist, so they must be
    // there before the first run.
    void Initialize() override {
        game_.ReplaceInteractInfo({});
        game_.ReplaceWeaponInteractInfo({});
        match_.ReplaceCurrentTime(0);
        match_.ReplaceFps({});
        match_.ReplacePersistenceTimer(0);
    }

    GameContext& game_ = Need();
    MatchContext& match_ = Need();
};
REGISTER_GAME_SYSTEM(MatchInitializeSystem)

struct MatchCurrentTimeSystem final : IExecuteSystem {
    void Execute() override { Silently(match_.currentTime()) += time_.DeltaTime(); }

    MatchContext& match_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(MatchCurrentTimeSystem)

/// Requests a save every 5 s.
struct MatchPersistenceSystem final : IExecuteSystem {
    void Execute() override {
        float& passed = Silently(match_.persistenceTimer());
        passed += time_.DeltaTime();
        if (passed < 5) return;
        // Time beyond 5 s is dropped, not carried over: with frames of 0.3 s, a request comes
        // every 5.1 s.
        passed = 0;
        action_.CreateEntity().isSaveGame(true);
    }

    MatchContext& match_ = Need();
    ActionContext& action_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(MatchPersistenceSystem)

/// Keeps only the latest 1800 to 3600 samples, as a match may last for hours.
struct FpsSystem final : IExecuteSystem {
    void Execute() override {
        auto& samples = Silently(match_.fps()).FpsList;
        // At 3600 samples the oldest 1800 go at once, and the new one makes 1801. Erasing at the
        // front shifts all that remain, so this is done once in 1800 runs and not in each.
        // Comparing with == is enough because a run adds just one sample.
        if (samples.size() == Most) samples.erase(samples.begin(), samples.begin() + Most / 2);
        samples.push_back(fps_.GetFps());
    }

    static constexpr size_t Most = 3600;
    MatchContext& match_ = Need();
    IFpsService& fps_ = Need();
};
REGISTER_GAME_SYSTEM(FpsSystem)

struct SkySystem final : AReactiveSystemWithPool<MatchEntity> {
    SkySystem(MatchContext& match, ISkyService& sky) : AReactiveSystemWithPool(match), sky_(sky) {}

    Trigger GetTrigger() const override { return MatchMatcher::Sky().Added(); }
    // The component may have been removed again since the trigger.
    bool Filter(const MatchEntity& entity) const override { return entity.hasSky(); }
    // Only the first entity counts, and the list must not be empty here.
    void Execute(std::span<MatchEntity* const> matches) override { sky_.SetSky(matches.front()->sky().Name); }

    ISkyService& sky_;
};
REGISTER_GAME_SYSTEM(SkySystem)

} // namespace
