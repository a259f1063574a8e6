#include "train/locomotive_transition.h"

#include "engine/container/named_services.h"
#include "engine/scene/transform.h"
#include "engine/signals/signal_bus.h"
#include "engine/streams/stream.h"
#include "engine/windows/windows_controller.h"
#include "model/game.h"
#include "model/signals/prompts.h"
#include "places/location_service.h"
#include "train/travel_service.h"
#include "world/place_now.h"

class MapWindow;

namespace {

/// Stops the train when it has left the location, and opens the map for the player to choose a destination.
struct DefaultLocomotiveTransitionStrategy final : Implements<ILocomotiveTransitionStrategy> {
    void Update(GameEntity&, GameEntity& throttle) override {
        if (!location_.IsLocationLoaded() || locomotive_.IsInLocationBorder() || !throttle.isUsed()) return;
        locomotive_.StopMove();
        bool isOpen = IsOpen<MapWindow>(windows_); // the player may have opened the map already
        if (!isOpen) travelService_.ShowMap();
    }

    IWindowsController& windows_ = Need();
    ILocationService& location_ = Need();
    ILocomotiveService& locomotive_ = Need();
    ITravelService& travelService_ = Need();
};
REGISTER_SERVICE(DefaultLocomotiveTransitionStrategy)

/// The normal behaviour of the lever.
class IDefaultLocomotiveThrottleUsableHandler : public ILocomotiveThrottleUsableHandler {};

/// Moves the driver into the cab. The handler in the holder does everything else, or the normal one if there is none.
struct LocomotiveThrottleSimpleUsableHandler final : Implements<ILocomotiveThrottleUsableHandler> {
    bool CanBeUsed(GameEntity& entity, GameEntity* owner) override { return Current().CanBeUsed(entity, owner); }
    void PreHandleUseBegin(GameEntity& entity, GameEntity* owner) override {
        Current().PreHandleUseBegin(entity, owner);
    }
    void HandleUseBegin(GameEntity& entity, GameEntity* owner) override {
        if (owner && !IsInCab(*owner)) StepIn(*owner);
        Current().HandleUseBegin(entity, owner);
    }
    void HandleUseExecute(GameEntity& entity, GameEntity* owner) override { Current().HandleUseExecute(entity, owner); }
    void HandleUseComplete(GameEntity& entity, GameEntity* owner) override {
        Current().HandleUseComplete(entity, owner);
    }
    void Reset(GameEntity& entity) override { Current().Reset(entity); }

    ILocomotiveThrottleUsableHandler& Current() const {
        auto* custom = custom_.Value();
        return custom ? *custom : usual_;
    }
    /// Whether the player is well inside the barriers that rise when the train starts. The steps are outside.
    bool IsInCab(const GameEntity& train) const {
        constexpr Bounds Cab{{0, 2.7f, -3.7f}, {1.1f, 1.7f, 1.65f}};
        const GameEntity* player = game_.playerEntity();
        return player && player->hasPosition() && train.hasTransform() && train.transform() &&
               Cab.Contains(train.transform()->InverseTransformPoint(player->position()));
    }
    void StepIn(const GameEntity& train) {
        GameEntity* player = game_.playerEntity();
        if (!player || !train.hasPlayerRespawnPoints() || train.playerRespawnPoints().empty()) return;
        const Vector3& cab = train.playerRespawnPoints().front();
        player->ReplacePosition(cab);
        PlaceNow(*player, cab);
    }

    GameContext& game_ = Need();
    IDefaultLocomotiveThrottleUsableHandler& usual_ = Need();
    ILocomotiveCustomThrottleUsableHandlerHolder& custom_ = Need();
};
REGISTER_SERVICE(LocomotiveThrottleSimpleUsableHandler)

/// Keeps the player on a moving train, and never lets the train leave without the player.
struct DefaultLocomotiveThrottleUsableHandler final : Implements<IDefaultLocomotiveThrottleUsableHandler> {
    bool CanBeUsed(GameEntity& entity, GameEntity*) override {
        return locomotive_->IsPlayerStayOverLocomotive() || (!entity.isUsed() && IsAtCab(entity));
    }
    void PreHandleUseBegin(GameEntity& entity, GameEntity* owner) override {
        if (!CanBeUsed(entity, owner)) bus_.Fire(SignalInfoMessage{"Go back to train in order to travel"});
    }
    void HandleUseBegin(GameEntity&, GameEntity* owner) override {
        if (owner) owner->isLocked(true);
        bus_.Fire(SignalInfoMessage{"The map opens when the train has left this place"});
    }
    void HandleUseExecute(GameEntity&, GameEntity*) override {}
    void HandleUseComplete(GameEntity&, GameEntity* owner) override {
        if (owner) owner->isLocked(false);
        if (locomotive_->IsInLocationBorder())
            bus_.Fire(SignalInfoMessage{"The train has stopped. The lever starts it again"});
    }
    void Reset(GameEntity&) override {}

    /// Whether the player is on the steps or on a platform beside them, within reach of the lever.
    bool IsAtCab(const GameEntity& lever) const {
        constexpr Bounds Around{{0, -0.4f, -1.6f}, {2.9f, 0.7f, 2}};
        const GameEntity* player = game_.playerEntity();
        return player && player->hasPosition() && lever.hasTransform() && lever.transform() &&
               Around.Contains(lever.transform()->InverseTransformPoint(player->position()));
    }

    GameContext& game_ = Need();
    Lazy<ILocomotiveService> locomotive_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_SERVICE(DefaultLocomotiveThrottleUsableHandler)

struct LocomotiveCustomThrottleUsableHandlerHolder final
    : AHolder<ILocomotiveThrottleUsableHandler*, ILocomotiveCustomThrottleUsableHandlerHolder> {};
REGISTER_MATCH_SERVICE(LocomotiveCustomThrottleUsableHandlerHolder)

struct LocomotiveTransitionService final : Implements<ILocomotiveTransitionService> {
    explicit LocomotiveTransitionService(ILocomotiveTransitionStrategy& usual) : usual_(usual), current_(&usual) {}
    void SetStrategy(ILocomotiveTransitionStrategy& strategy) override { current_ = &strategy; }
    void Reset() override { current_ = &usual_; }
    void Update(GameEntity& locomotive, GameEntity& throttle) override { current_->Update(locomotive, throttle); }

    ILocomotiveTransitionStrategy& usual_;
    ILocomotiveTransitionStrategy* current_;
};
REGISTER_MATCH_SERVICE(LocomotiveTransitionService)

} // namespace
