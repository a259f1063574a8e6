// Keeps moving and attached things in the scene in step with their entities.
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"

namespace {

/// Moves the scene object, not the `Position` of the entity.
struct MotionSystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* entity : moving_)
            if (Transform* transform = entity->transform().Get())
                transform->Position(transform->Position() + entity->motion() * time_.DeltaTime());
    }

    ITimeProvider& time_ = Need();
    GameContext& game_ = Need();
    Group<GameEntity> moving_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::Motion(), GameMatcher::Transform()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(MotionSystem)

/// A velocity is valid only in the frame in which it was set.
struct VelocityCleanupSystem final : ICleanupSystem {
    void Cleanup() override {
        for (GameEntity* entity : group_) Silently(entity->velocity()) = {};
    }

    GameContext& game_ = Need();
    Group<GameEntity> group_ = game_.GetGroup(GameMatcher::Velocity());
};
REGISTER_GAME_SYSTEM(VelocityCleanupSystem)

struct UpdatePhysicsLateFixedSystem final : ILateFixedSystem {
    void LateFixed() override {
        for (GameEntity* entity : bodies_)
            if (Rigidbody* body = entity->rigidbody().Get())
                Silently(entity->position()) = body->GetTransform().Position();
    }

    GameContext& game_ = Need();
    Group<GameEntity> bodies_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Link(), GameMatcher::Rigidbody(), GameMatcher::Position())
                           .NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(UpdatePhysicsLateFixedSystem)

// --- parents: the view of a child becomes a child of the parent's view ---

struct ParentSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Parent().Added(); }
    void ExecuteOne(GameEntity& child) override {
        Uid uid = child.parent().Uid;
        GameEntity* parent = uid == Uid::Empty() ? nullptr : game_.GetEntityWithUid(uid);
        if (!parent) return;
        if (parent->hasTransform()) child.ReplaceParentTransform(parent->transform());
        else child.ReplaceParent(uid); // the parent has no view yet: look again in the next frame
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(ParentSystem)

struct RemoveParentSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Parent().Removed().If(GameMatcher::ParentTransform()); }
    void ExecuteOne(GameEntity& entity) override { entity.RemoveParentTransform(); }
};
REGISTER_GAME_SYSTEM(RemoveParentSystem)

} // namespace
