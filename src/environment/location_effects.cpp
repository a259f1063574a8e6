/*
 * Gives effects that depend on the player a target as soon as there is one. The installer
 * component hands each effect it found to the service, which repeats a callback until that
 * callback reports success. Grass, trees, renderers and stars wait for the player's transform;
 * water waits for the camera instead. The installer gathers the returned subscriptions, and
 * destroying it clears them.
 */
#include "environment/location_effects.h"

#include "engine/container/named_services.h"
#include "engine/scene/scene_object.h"
#include "engine/time/timers.h"
#include "environment/water_effects.h"
#include "model/game.h"
#include "world/camera_holders.h"

REGISTER_MATCH_SERVICE(SkyStarsHolder)
REGISTER_SERVICE(LocationEffectService)

Transform* LocationEffectService::Player() const {
    GameEntity* player = game_.playerEntity();
    using M = GameMatcher;
    // Entities with a place and a parent but no link yet are still to appear in the scene. One of
    // them is enough to hold the effects back, even if the player is already there.
    auto toCome = game_.GetGroup(M::AllOf(M::Place(), M::Parent()).NoneOf(M::Link(), M::Destroyed()));
    if (toCome.Count() > 0) return nullptr;
    return player && player->hasLink() && player->hasTransform() ? player->transform().Get() : nullptr;
}

Subscription LocationEffectService::Begin(Effect effect, std::function<bool()> begin) {
    auto& wait = waits_[effect];
    // A second call for the same effect ends the first wait, so an earlier follower can't be given
    // the player later.
    if (wait) wait->End();
    // The callback gets only a weak pointer to its own subscription; a shared one could make the
    // two keep each other alive.
    wait = std::make_shared<Subscription>();
    *wait = timers_.Every(
        1,
        [wait = std::weak_ptr(wait), begin = std::move(begin)] {
            if (begin())
                if (auto done = wait.lock()) done->End();
        },
        TimeIn::Frames);
    return Subscription([wait] { wait->End(); });
}

template <class T>
Subscription LocationEffectService::FollowPlayer(Effect effect, T& follower, void (*then)(T&)) {
    return Begin(effect, [this, follower = Ref<T>(follower), then] {
        Transform* player = Player();
        // True ends the wait: with a follower that is gone, there is nothing left to do. If only
        // the player is missing, this is false and the next frame tries again.
        if (!player || !follower) return !follower;
        follower->SetTarget(*player);
        if (then) then(*follower);
        return true;
    });
}

Subscription LocationEffectService::SetGrassEngine(IGrassEngine& engine) {
    // Runs at once; only the target waits for the player.
    engine.Initialize();
    return FollowPlayer(Grass, engine);
}

Subscription LocationEffectService::SetTreeAnimation(ITreeAnimationService& trees) {
    return FollowPlayer(Trees, trees);
}

Subscription LocationEffectService::SetRendererDisableService(IRendererDisableService& disabler) {
    return FollowPlayer(Renderers, disabler);
}

Subscription LocationEffectService::SetSkyStart(ISkyStarsService& stars) {
    return FollowPlayer<ISkyStarsService>(Stars, stars, [](ISkyStarsService& stars) { stars.RegenerateSky(); });
}

Subscription LocationEffectService::SetWaterDepthEffect(IWaterDepthTextureGrab& grab) {
    return Begin(Water, [this, grab = Ref<IWaterDepthTextureGrab>(grab)] {
        Camera* camera = camera_.GetCamera();
        if (camera && grab) grab->SetTargetCamera(*camera);
        return camera || !grab;
    });
}

namespace {

/// Starts the effects of a location, and ends them with it.
struct LocationEffectInstaller final : Component, IInstaller {
    DERIVED_FIELDS(LocationEffectInstaller, Component, (grassEngine_, Near()), (rendererDisable_, Near()),
                   (treesAnimation_, Near()), (waterDepth_, Near()), (skyStars_, Near()))

    void InstallBindings(Container&) override {
        if (grassEngine_) running_ += effects_->SetGrassEngine(*grassEngine_);
        if (rendererDisable_) running_ += effects_->SetRendererDisableService(*rendererDisable_);
        if (treesAnimation_) running_ += effects_->SetTreeAnimation(*treesAnimation_);
        if (waterDepth_) running_ += effects_->SetWaterDepthEffect(*waterDepth_);
        // The stars must stay last, as this return skips whatever follows.
        if (!skyStars_) return;
        running_ += effects_->SetSkyStart(*skyStars_);
        stars_->Value(skyStars_);
    }

    void OnDestroyed() override { running_.Clear(); }

    Ref<IGrassEngine> grassEngine_;
    Ref<IRendererDisableService> rendererDisable_;
    Ref<ITreeAnimationService> treesAnimation_;
    Ref<IWaterDepthTextureGrab> waterDepth_;
    Ref<ISkyStarsService> skyStars_;
    Needed<ILocationEffectService> effects_{this};
    Needed<ISkyStarsHolder> stars_{this};
    Subscriptions running_;
};
REGISTER_COMPONENT(LocationEffectInstaller)

} // namespace
