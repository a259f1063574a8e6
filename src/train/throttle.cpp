// Handles that the player switches on and off, such as the throttle. The view of their owner creates them.

#include "engine/ecs/reactive_system.h"
#include "engine/signals/signal_bus.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/game_ecs_systems.h"
#include "model/screen/progress_windows.h"
#include "model/signals/prompts.h"
#include "model/systems/game_modes.h"
#include "model/systems/linked_entity_repository.h"
#include "train/use_handler.h"
#include "world/game_extensions.h"
#include "world/interactable_view.h"
#include "world/linkable.h"
#include "world/scene_link.h"

namespace {

// Turns the player's press into a change of the `Used` flag. The other two systems take it from
// there: `UpdateUsableSystem` runs the use while the flag is set, and `CompleteUseSystem` ends it
// when the flag goes.
struct UsableInteractedSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Interacted().Added(); }
    bool Filter(const GameEntity& entity) const override {
        // `hasUseHandle` is a precondition of `Begin`, which dereferences the handler without a
        // test.
        return IsIn(game_, {GameMode::Game, GameMode::Swimming}) && entity.isUsable() && entity.hasUseHandle() &&
               entity.isInteracted() && !entity.isDestroyed();
    }
    void ExecuteOne(GameEntity& handle) override {
        if (handle.isLocked()) Refuse();
        else if (handle.isUsed() || Begin(handle)) handle.isUsed(!handle.isUsed());
    }

    /// Says why the lever is locked: the player has a task here, or has to travel to a task with the map button.
    void Refuse() {
        // Without a quest controller or a goal, the message is the one about the task here.
        bool isSentAway = tasks_ && tasks_->Goal();
        if (bus_)
            bus_->Fire(SignalInfoMessage{isSentAway ? "Use the map button to travel to your task"
                                                    : "Finish your task here first"});
    }
    // `PreHandleUseBegin` comes before the question, so a handler gets that call even when the use
    // is then refused. `HandleUseBegin` follows only if the handle can be used.
    bool Begin(GameEntity& handle) {
        IUseHandler& use = *handle.useHandle();
        GameEntity* owner = OwnerOf(game_, handle);
        use.PreHandleUseBegin(handle, owner);
        if (!use.CanBeUsed(handle, owner)) return false;
        use.HandleUseBegin(handle, owner);
        return true;
    }

    GameContext& game_ = Need();
    SignalBus* bus_ = Need();
    const IQuestViewController* tasks_ = Need();
};
REGISTER_GAME_SYSTEM(UsableInteractedSystem)

struct UpdateUsableSystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* handle : used_.GetEntities()) {
            IUseHandler& use = *handle->useHandle();
            GameEntity* owner = OwnerOf(game_, *handle);
            if (use.CanBeUsed(*handle, owner)) use.HandleUseExecute(*handle, owner);
            else handle->isUsed(false);
        }
    }

    GameContext& game_ = Need();
    // Must stay below `game_`: members are initialized in the order of their declaration, and this
    // one is built from the context.
    Group<GameEntity> used_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::UseHandle(), GameMatcher::Used()));
};
REGISTER_GAME_SYSTEM(UpdateUsableSystem)

struct CompleteUseSystem final : AEachReactiveSystem<GameEntity> {
    // Both ways of ending a use arrive here, the player's second press and a failed `CanBeUsed`,
    // so the handler completes in one place. The condition keeps out entities without a handler.
    Trigger GetTrigger() const override { return GameMatcher::Used().Removed().If(GameMatcher::UseHandle()); }
    void ExecuteOne(GameEntity& handle) override {
        handle.useHandle()->HandleUseComplete(handle, OwnerOf(game_, handle));
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteUseSystem)

std::vector<GameEntity*> StaticEntitiesOf(const GameContext& game, const GameEntity& owner) {
    std::vector<GameEntity*> entities;
    for (GameEntity* owned : game.GetEntitiesWithOwner(owner.uid()))
        if (owned->isStatic()) entities.push_back(owned);
    return entities;
}

/// Links handles to their views, which are parts of the owner's view.
struct CreateUsableSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::StaticEntityOwner().Added(); }
    void ExecuteOne(GameEntity& owner) override {
        auto view = owner.staticEntityOwner();
        if (!view) return;
        auto entities = StaticEntitiesOf(game_, owner);
        // The view appends what it creates to `entities`, since the steps below go on with the
        // same vector.
        if (entities.empty()) view->CreateStaticEntities(owner, game_, entities);
        // Has to come before the loop, which dereferences the `link` of each entity; for the
        // locomotive, that link is set in `ConfigureStatic`.
        view->ConfigureStatic(entities, game_);
        for (GameEntity* entity : entities) {
            ILinkable& handle = *entity->link().View;
            handle.Link(*entity, game_);
            linkedEntities_.Add(handle.Hash(), *entity);
        }
    }

    GameContext& game_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
};
REGISTER_GAME_SYSTEM(CreateUsableSystem)

struct DestroyStaticEntitiesSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Destroyed().Added(); }
    bool Filter(const GameEntity& entity) const override {
        // The uid is needed because `StaticEntitiesOf` searches by it.
        return entity.isDestroyed() && entity.hasStaticEntityOwner() && entity.hasUid();
    }
    void ExecuteOne(GameEntity& owner) override {
        // The loop runs over a separate vector, so destroying entities cannot disturb it.
        for (GameEntity* entity : StaticEntitiesOf(game_, owner)) entity->Destroy();
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(DestroyStaticEntitiesSystem)

struct InteractingUsableFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        if (!object.isUsable()) return false;
        // Asks the same question as `Begin`, so that the offer agrees with what a press can do. An
        // object without a handler counts as in reach.
        bool isInReach = !object.hasUseHandle() || object.useHandle()->CanBeUsed(object, OwnerOf(game_, object));
        if (!isInReach) return false; // offers nothing that cannot be used, such as the throttle from the ground
        // Only views that implement `IUsedInItsOwnWay` supply a name and a deed; the throttle
        // gives "Lever" and "Pull".
        auto* own = ViewOf<const IUsedInItsOwnWay>(&object);
        return Mark<UsableInteractParameters>(object, InteractType::Usable, object.isUsed(),
                                              own ? own->Name() : std::string(), own ? own->Deed() : std::string());
    }
};
REGISTER_GAME_SYSTEM(InteractingUsableFilterSystem)

} // namespace
