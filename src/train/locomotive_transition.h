// What driving the train does: at the border of a location the map opens.
#pragma once

#include "engine/container/holder.h"
#include "engine/signals/signal_bus.h"
#include "engine/streams/stream.h"
#include "train/locomotive_service.h"

class ILocationService;
class ITravelService;

class LocomotiveTransitionService final : public Implements<ILocomotiveTransitionService> {
public:
    explicit LocomotiveTransitionService(ILocomotiveTransitionStrategy& usual) : usual_(usual), current_(&usual) {}
    void SetStrategy(ILocomotiveTransitionStrategy& strategy) override { current_ = &strategy; }
    void Reset() override { current_ = &usual_; }
    void Update(GameEntity& locomotive, GameEntity& throttle) override { current_->Update(locomotive, throttle); }

private:
    ILocomotiveTransitionStrategy& usual_;
    ILocomotiveTransitionStrategy* current_;
};

/// Stops a train that is driven out of the location, and lets the player choose where to go.
class DefaultLocomotiveTransitionStrategy final : public Implements<ILocomotiveTransitionStrategy> {
public:
    void Update(GameEntity& locomotive, GameEntity& throttle) override;

private:
    ILocationService& location_ = Need();
    ILocomotiveService& locomotive_ = Need();
    ITravelService& travelService_ = Need();
};

/// Empty outside of the tutorial.
class ILocomotiveCustomThrottleUsableHandlerHolder : public IHolder<ILocomotiveThrottleUsableHandler*> {
public:
    using Interfaces = TypeList<ILocomotiveCustomThrottleUsableHandlerHolder>;
};

class LocomotiveCustomThrottleUsableHandlerHolder final
    : public AHolder<ILocomotiveThrottleUsableHandler*, ILocomotiveCustomThrottleUsableHandlerHolder> {};

/// What the lever does on a usual day.
class IDefaultLocomotiveThrottleUsableHandler : public ILocomotiveThrottleUsableHandler {};

/// Nobody can walk off a train that is driven, nor send it away without him.
class DefaultLocomotiveThrottleUsableHandler final : public Implements<IDefaultLocomotiveThrottleUsableHandler> {
public:
    bool CanBeUsed(GameEntity& entity, GameEntity* owner) override;
    void PreHandleUseBegin(GameEntity& entity, GameEntity* owner) override;
    void HandleUseBegin(GameEntity& entity, GameEntity* owner) override;
    void HandleUseExecute(GameEntity&, GameEntity*) override {}
    void HandleUseComplete(GameEntity& entity, GameEntity* owner) override;
    void Reset(GameEntity&) override {}

private:
    /// On its steps, or on a platform beside it: the lever is at hand.
    bool IsAtCab(const GameEntity& lever) const;

    GameContext& game_ = Need();
    Lazy<ILocomotiveService> locomotive_ = Need();
    SignalBus& bus_ = Need();
};

/// The lever's own handler: asks the one in the holder, or else the usual one. Who pulls it stands in the cab.
class LocomotiveThrottleSimpleUsableHandler final : public Implements<ILocomotiveThrottleUsableHandler> {
public:
    bool CanBeUsed(GameEntity& entity, GameEntity* owner) override { return Current().CanBeUsed(entity, owner); }
    void PreHandleUseBegin(GameEntity& entity, GameEntity* owner) override {
        Current().PreHandleUseBegin(entity, owner);
    }
    void HandleUseBegin(GameEntity& entity, GameEntity* owner) override {
        if (owner && !locomotive_->IsPlayerStayOverLocomotive()) StepIn(*owner);
        Current().HandleUseBegin(entity, owner);
    }
    void HandleUseExecute(GameEntity& entity, GameEntity* owner) override { Current().HandleUseExecute(entity, owner); }
    void HandleUseComplete(GameEntity& entity, GameEntity* owner) override {
        Current().HandleUseComplete(entity, owner);
    }
    void Reset(GameEntity& entity) override { Current().Reset(entity); }

private:
    ILocomotiveThrottleUsableHandler& Current() const {
        auto* custom = custom_.Value();
        return custom ? *custom : usual_;
    }
    void StepIn(const GameEntity& train);

    GameContext& game_ = Need();
    Lazy<ILocomotiveService> locomotive_ = Need();
    IDefaultLocomotiveThrottleUsableHandler& usual_ = Need();
    ILocomotiveCustomThrottleUsableHandlerHolder& custom_ = Need();
};
