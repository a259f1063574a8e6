// The locomotive and its carriages on the track.
#pragma once

#include "crafting/station_view.h"
#include "engine/interface.h"
#include "engine/tween/tween.h"
#include "train/locomotive_service.h"
#include "train/throttle_view.h"
#include "train/use_handler.h"
#include "world/dolly_path.h"

class ActionContext;
class BoxCollider;
class GameContext;
struct IMatchModeService;
class PlayerRespawnPlace;

struct IDollyCartView : Interface {
    virtual void AddCartTail(DollyCartTail& tail) = 0;
};

class DollyCartView : public LinkableView,
                      public IDollyCartView,
                      public IDollyPathListener,
                      public IDollyPositionListener {
public:
    void AddCartTail(DollyCartTail& tail) override { dollyCart_->AddTail(tail); }
    void OnDollyPath(GameEntity& entity, const Ref<DollyPath>& value) override;
    void OnDollyPosition(GameEntity& entity, float position, PositionUnits positionUnit) override;
    DERIVED_FIELDS(DollyCartView, LinkableView, (dollyCart_, Near()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<DollyCart> dollyCart_;
};

/// The throttle: two levers that move together. The `speed` of their entity is how far they have moved, from 0 to 1.
class LocomotiveMoveHandleView final : public UsableView, public IUsedInItsOwnWay {
public:
    std::string Name() const override { return "Lever"; }
    std::string Deed() const override { return "Pull"; }
    void Locked(bool locked);
    void OnUsed(GameEntity& entity) override;
    void OnUsedRemoved(GameEntity& entity) override;
    DERIVED_FIELDS(LocomotiveMoveHandleView, UsableView, rendererSecond_, (throttleHandle1_, Required()),
                   (throttleHandle2_, Required()))

protected:
    void ConfigureHighlight(IObjectHighlightHandler& handler) override;

private:
    void Move(GameEntity& entity, float height, float speed);

    Ref<Model> rendererSecond_;
    Ref<Transform> throttleHandle1_, throttleHandle2_;
    Tween moving_;
};

/// Keeps the player on board while the train is driven. Burns when the train is lost.
class LocomotiveView final : public DollyCartView,
                             public IStaticEntityOwner,
                             public IDeadListener,
                             public IDeadRemovedListener,
                             public IGameLockedListener,
                             public IGameLockedRemovedListener {
public:
    void OnDollyPosition(GameEntity& entity, float position, PositionUnits positionUnit) override;
    void OnDead(GameEntity& entity) override;
    void OnDeadRemoved(GameEntity& entity) override;
    void OnLocked(GameEntity& entity) override;
    void OnLockedRemoved(GameEntity& entity) override;
    /// Creates the throttle lever.
    void CreateStaticEntities(GameEntity& owner, GameContext& game, std::vector<GameEntity*>& entities) override;
    void ConfigureStatic(const std::vector<GameEntity*>& entities, GameContext& game) override;

    DERIVED_FIELDS(LocomotiveView, DollyCartView, playerRespawnPlace_, (moveHandleView_, Near()), borderColliders_,
                   bounds_, (target_, Required()), (wreck_, Required()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    void ShowBorders(bool on);
    /// Sets the place where the player comes back to life if there is no other.
    void SetRespawnPoint(GameEntity& entity);

    Ref<PlayerRespawnPlace> playerRespawnPlace_;
    Ref<LocomotiveMoveHandleView> moveHandleView_;
    std::vector<Ref<BoxCollider>> borderColliders_;
    Bounds bounds_;           // where the player is aboard; `LocomotiveService` adds the lower steps
    Ref<SceneObject> target_; // what the player can aim at in the wave mode
    Ref<SceneObject> wreck_;  // shown and heard when the train has been destroyed
    Needed<ILocomotiveThrottleUsableHandler> throttle_{this};
    Needed<IMatchModeService> matchMode_{this};
    Needed<ISoundFxHelper> boom_{this};
};

struct ICarriageView : Interface {
    virtual const std::vector<Ref<StationView>>& StationViews() const = 0;
    virtual const std::vector<Ref<ChestView>>& ChestViews() const = 0;
};

class CarriageView final : public LinkableView, public ICarriageView, public IGameOwnerListener {
public:
    const std::vector<Ref<StationView>>& StationViews() const override { return stationViews_; }
    const std::vector<Ref<ChestView>>& ChestViews() const override { return chestViews_; }
    void OnOwner(GameEntity& entity, Uid value) override;
    DERIVED_FIELDS(CarriageView, LinkableView, (dollyCartTail_, Near()), (stationViews_, Near()), (chestViews_, Near()),
                   (deck_, Required()), buildingGround_)

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<DollyCartTail> dollyCartTail_;
    std::vector<Ref<StationView>> stationViews_;
    std::vector<Ref<ChestView>> chestViews_;
    Ref<Transform> deck_;
    Bounds buildingGround_; // where the player can build, measured from the deck
};

/// A railing along a tile of the deck. It disappears if there is a wall or a door at that edge.
class RailingView final : public Component, public IFrameHook {
public:
    void Frame() override;
    DERIVED_FIELDS(RailingView, Component, (model_, Near()), (collider_, Near()))

private:
    Ref<Model> model_;
    Ref<Collider> collider_;
    Needed<GameContext> game_{this};
    Needed<ActionContext> action_{this};
};
