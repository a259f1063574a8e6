// Destroys things in the world, and what belongs to them. Systems flag them as destroyed; they are removed at the end
// of the frame.
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/action_commands.h"

namespace {

// The stored value is a point in time on the clock of `time_`, not a duration. An entity whose
// time equals the present one is already due.
struct DestroyAfterSystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* entity : group_)
            if (entity->destroyAfterTime() <= time_.Time()) entity->isDestroyed(true);
    }

    ITimeProvider& time_ = Need();
    GameContext& game_ = Need();
    // Members are initialised in the order of their declaration, so `group_` must stay below
    // `game_`.
    Group<GameEntity> group_ = game_.GetGroup(GameMatcher::DestroyAfterTime());
};
REGISTER_GAME_SYSTEM(DestroyAfterSystem)

/// Destroys objects without health. Characters die by other rules.
struct DestroyObjectSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Health().Added(); }
    bool Filter(const GameEntity& entity) const override {
        // Health of exactly 0 counts as dead. An entity that has the flag already is passed over,
        // so its focus is not given up a second time.
        return entity.hasObjectType() && entity.hasHealth() && entity.health() <= 0 && !entity.isDestroyed();
    }
    void ExecuteOne(GameEntity& entity) override {
        ActionExtensions::LoseFocus(action_, entity);
        entity.isDestroyed(true);
    }

    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(DestroyObjectSystem)

struct DestroyChildesSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Destroyed().Added(); }
    // Children are looked up by the uid of their parent, so an entity without one has nothing to
    // pass on.
    bool Filter(const GameEntity& entity) const override { return entity.isDestroyed() && entity.hasUid(); }
    void ExecuteOne(GameEntity& entity) override {
        // The flag does not alter who a child's parent is, so the set that is looped over stays as
        // it was.
        for (GameEntity* child : game_.GetEntitiesWithParent(entity.uid())) child->isDestroyed(true);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(DestroyChildesSystem)

struct DestroyGameEntityWithOwnerSystem final : ICleanupSystem {
    void Cleanup() override {
        // An owned entity that has a uid joins `destroyed_` as soon as it is flagged, so the loop
        // takes `GetEntities()` instead of walking the group itself.
        for (GameEntity* entity : destroyed_.GetEntities())
            for (GameEntity* owned : game_.GetEntitiesWithOwner(entity->uid())) owned->isDestroyed(true);
    }

    GameContext& game_ = Need();
    Group<GameEntity> destroyed_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Destroyed(), GameMatcher::Uid()));
};
REGISTER_GAME_SYSTEM(DestroyGameEntityWithOwnerSystem)

/// Removes the use button in the next frame.
struct DestroyInteractingObjectSystem final : ICleanupSystem {
    void Cleanup() override {
        // The request carries the uid and no pointer, because the object is gone by the time the
        // button is removed.
        for (GameEntity* entity : group_) action_.CreateEntity().AddRemoveInteractingFromItem(entity->uid());
    }

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    // One of the last two is enough: an object that is still in use counts even if it can no
    // longer be interacted with.
    Group<GameEntity> group_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Uid(), GameMatcher::Destroyed())
                                                  .AnyOf(GameMatcher::CanBeInteracted(), GameMatcher::Interacting()));
};
REGISTER_GAME_SYSTEM(DestroyInteractingObjectSystem)

} // namespace
