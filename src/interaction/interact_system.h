// Base classes of systems that react when the player looks at an object or presses the use button. The systems for a
// type of object are beside the other rules of that type. If an object has several types, the first of these systems in
// `systems.list` handles it.
#pragma once

#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/game.h"
#include "model/input.h"
#include "model/signal.h"
#include "model/systems/game_modes.h"

/// The first system that handles a press removes it, so later systems do not see it.
class AInteractSystem : public AReactiveSystemWithPool<InputEntity> {
protected:
    /// Returns whether the press was handled.
    virtual bool TakePress() = 0;

    /// Null while the player looks at nothing usable.
    const InteractInfo* Info() const {
        auto& info = game_.interactInfo();
        return info ? &*info : nullptr;
    }
    /// Returns null if there is no object in focus, or if it no longer exists.
    GameEntity* ObjectInFocus() const {
        const InteractInfo* info = Info();
        return info && info->Parameters ? game_.GetEntityWithUid(info->Parameters->GetInteractedObjectUid()) : nullptr;
    }

    Trigger GetTrigger() const final { return InputMatcher::Interact().Added(); }
    bool Filter(const InputEntity& entity) const override {
        return entity.isInteract() && !entity.isDestroyed() && game_.hasInteractInfo();
    }
    void Execute(std::span<InputEntity* const> requests) final {
        if (!TakePress()) return;
        for (InputEntity* request : requests) request->isDestroyed(true); // several fingers make one press
    }

    GameContext& game_ = Need();
};

class AInteractingFilterSystem : public AEachReactiveSystem<ActionEntity> {
protected:
    /// Returns false if the object is of another type.
    virtual bool Offer(GameEntity& object) = 0;

    /// Shows the use button for the object. Always returns true.
    template <class TParameters>
    bool Show(const GameEntity& object, InteractType type, bool success, const auto&... parameters) {
        game_.ReplaceInteractInfo(
            InteractInfo{type, std::make_shared<TParameters>(object.uid(), parameters...), success});
        return true;
    }
    /// Like `Show`, for an object that reacts when the player looks at it.
    template <class TParameters>
    bool Mark(GameEntity& object, InteractType type, const auto&... parameters) {
        object.isInteracting(true);
        return Show<TParameters>(object, type, true, parameters...);
    }
    static EObjectType TypeOf(const auto& object) {
        return object.hasObjectType() ? object.objectType() : EObjectType{};
    }

    Trigger GetTrigger() const final { return ActionMatcher::InteractingWithItem().Added(); }
    void ExecuteOne(ActionEntity& command) final {
        GameEntity* object = game_.GetEntityWithUid(command.interactingWithItem().ItemUid);
        if (object && Offer(*object)) command.isDestroyed(true);
    }

    GameContext& game_ = Need();
};

/// The base class for types of objects that have their own command.
class AInteractWithObjectSystem : public AInteractSystem {
protected:
    virtual bool IsOfKind(const GameEntity& object) const = 0;
    virtual void Command(ActionEntity& action, Uid object) = 0;

    bool TakePress() final {
        GameEntity* object = ObjectInFocus();
        bool isMoved = object && Info()->Type == InteractType::PlacedObject; // in building mode it is moved, not used
        if (!object || isMoved || !IsOfKind(*object)) return false;
        Command(action_.CreateEntity(), object->uid());
        return true;
    }

private:
    ActionContext& action_ = Need();
};

class AInteractedSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    virtual bool IsOfKind(const GameEntity& object) const = 0;
    virtual bool WorksWhileSwimming() const { return false; }

    Trigger GetTrigger() const final { return GameMatcher::Interacted().Added(); }
    bool Filter(const GameEntity& entity) const final {
        return entity.isInteracted() && !entity.isDestroyed() && IsOfKind(entity) &&
               (IsIn(game_, {GameMode::Game}) || (WorksWhileSwimming() && IsIn(game_, {GameMode::Swimming})));
    }

    GameContext& game_ = Need();
};

class AOpenInteractedSystem : public AInteractedSystem {
protected:
    virtual void Open(GameEntity& object, Uid uid) = 0;
    void Execute(std::span<GameEntity* const> objects) final { Open(*objects.back(), objects.back()->uid()); }

    SignalContext& signal_ = Need();
};

class ALookAwaySystem : public AEachReactiveSystem<ActionEntity> {
protected:
    virtual void LookAway(ActionEntity& command, Uid uid, GameEntity* object) = 0;

    Trigger GetTrigger() const final { return ActionMatcher::RemoveInteractingFromItem().Added(); }
    void ExecuteOne(ActionEntity& command) final {
        Uid uid = command.removeInteractingFromItem().ItemUid;
        LookAway(command, uid, game_.GetEntityWithUid(uid));
    }

    GameContext& game_ = Need();
};
