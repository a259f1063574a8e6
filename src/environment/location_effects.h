// Effects that follow the player in a location: grass, trees, water, stars.
#pragma once

#include "engine/container/holder.h"
#include "engine/container/service.h"
#include "engine/scene/ref.h"
#include "engine/streams/subscription.h"

struct IWaterDepthTextureGrab;
class Transform;

struct IGrassEngine : Interface {
    virtual void Initialize() = 0;
    virtual void SetTarget(Transform& target) = 0;
};

struct ITreeAnimationService : Interface {
    virtual void SetTarget(Transform& target) = 0;
};

struct IRendererDisableService : Interface {
    virtual void SetTarget(Transform& target) = 0;
};

struct ISkyStarsService : Interface {
    virtual void SetTarget(Transform& target) = 0;
    virtual void RegenerateSky() = 0;
    virtual void SetAlpha(float alpha) = 0;
    virtual void UpdateImmediately() = 0;
};
class ISkyStarsHolder : public IHolder<Ref<ISkyStarsService>> {};

/// Each effect begins when the player is in the scene, and ends with the subscription that the function returns.
struct ILocationEffectService : Interface {
    virtual Subscription SetGrassEngine(IGrassEngine& engine) = 0;
    virtual Subscription SetTreeAnimation(ITreeAnimationService& trees) = 0;
    virtual Subscription SetRendererDisableService(IRendererDisableService& disabler) = 0;
    virtual Subscription SetWaterDepthEffect(IWaterDepthTextureGrab& grab) = 0;
    virtual Subscription SetSkyStart(ISkyStarsService& stars) = 0;
};

class GameContext;
struct IPlayerCameraHolder;
class Timers;

class SkyStarsHolder final : public AHolder<Ref<ISkyStarsService>, ISkyStarsHolder> {};

class LocationEffectService final : public Implements<ILocationEffectService> {
public:
    LocationEffectService(GameContext& game, IPlayerCameraHolder& camera, Timers& timers)
        : game_(game), camera_(camera), timers_(timers) {}

    Subscription SetGrassEngine(IGrassEngine& engine) override;
    Subscription SetTreeAnimation(ITreeAnimationService& trees) override;
    Subscription SetRendererDisableService(IRendererDisableService& disabler) override;
    Subscription SetWaterDepthEffect(IWaterDepthTextureGrab& grab) override;
    Subscription SetSkyStart(ISkyStarsService& stars) override;

private:
    enum Effect { Grass, Trees, Renderers, Water, Stars, Count };

    /// Returns null until the player and all their constructions are in the scene, as grass grows around constructions.
    Transform* Player() const;
    /// Calls `begin` in each frame until it returns true. For each type of effect, only the newest one waits.
    Subscription Begin(Effect effect, std::function<bool()> begin);
    template <class T>
    Subscription FollowPlayer(Effect effect, T& follower, void (*then)(T&) = nullptr);

    GameContext& game_;
    IPlayerCameraHolder& camera_;
    Timers& timers_;
    std::array<std::shared_ptr<Subscription>, Count> waits_;
};
