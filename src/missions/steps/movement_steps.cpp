// Steps that teach the player to move and fight, and the first trip of the train.
#include "engine/ecs/interval_execute_system.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/hits.h"
#include "model/components/weapon_vo.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/input.h"
#include "world/game_extensions.h"
#include "world/linkable.h"
#include "world/location_parts.h"

/// The direction in which the player is told to turn. Any direction will do.
ENUM(SwipeSideType, Right, Left, Any)

namespace {

// Waits until the player entity has a jump time. Each check ends sneaking before it looks, so a
// player who sneaks again during the step is brought out of it at the next check.
struct JumpStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        tree.Until("JumpStepNode", [&game] {
            game.playerEntity()->isStealthMode(false); // ends sneaking, which hides the jump button
            return game.playerEntity()->hasJumpTime();
        });
    }
};
REGISTER_QUEST_NODE(JumpStepNode)

struct PlayerMoveStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity&, InputContext& input) {
        // Compared with the squared length, which saves a square root, so the shortest touch that
        // counts is about 0.26 long. A velocity of (0.2, 0.1) gives 0.05 and is ignored, while
        // (0.2, 0.2) gives 0.08 and counts.
        constexpr float LeastSquared = 0.07f; // anything less is an accidental touch
        tree.Until("MovePlayer", Latched([&input] {
                       return input.hasMoveVelocity() && input.moveVelocity().SqrMagnitude() >= LeastSquared;
                   }));
    }
};
REGISTER_QUEST_NODE(PlayerMoveStepNode)

struct PlayerRotateDirectionStepNode final : QuestStepNode {
    float threshold = 0; // degrees
    SwipeSideType swipeSide{};
    DERIVED_FIELDS(PlayerRotateDirectionStepNode, QuestStepNode, threshold, swipeSide)

    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        // The first check stores the rotation in `begin`, and later checks measure from there. The
        // turn is not summed up: 30 degrees one way and 30 back leave an angle of 0. With a
        // threshold of 0, the first check already holds.
        tree.Until("PlayerRotateDirection", Latched([this, &game, begin = std::optional<Quaternion>()]() mutable {
                       const Quaternion& now = game.playerEntity()->rotation();
                       if (!begin) begin = now;
                       return Angle(*begin, now) >= threshold;
                   }));
    }
};
REGISTER_QUEST_NODE(PlayerRotateDirectionStepNode)

struct PlayerStealthStepNode final : QuestStepNode {
    bool targetState = false;
    DERIVED_FIELDS(PlayerStealthStepNode, QuestStepNode, targetState)
    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        // Compares the state and not a change of it, so a player who is already in `targetState`
        // passes at the first check.
        tree.Until("PlayerStealthStepNode",
                   [this, &game] { return game.playerEntity()->isStealthMode() == targetState; });
    }
};
REGISTER_QUEST_NODE(PlayerStealthStepNode)

struct PlayerAttackStepNode final : QuestStepNode {
    InValue<EObjectType> weaponType;
    DERIVED_FIELDS(PlayerAttackStepNode, QuestStepNode, weaponType)

    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        // Read once, when the tree is built; the check below keeps its own copy.
        EObjectType type = weaponType.Get();
        // The group requires both components, so the loop can read them without asking whether
        // they are there.
        auto attacks = game.GetGroup(GameMatcher::AllOf(GameMatcher::Weapon(), GameMatcher::WeaponAttackInfos()));
        tree.Until(Format("Attack with {0}", type), [attacks, type] {
            for (GameEntity* weapon : attacks)
                if (weapon->weapon().type == type && !weapon->weaponAttackInfos().empty()) return true;
            return false;
        });
    }
};
REGISTER_QUEST_NODE(PlayerAttackStepNode)

/// Done when the old location has been left. Until then, a marker follows the place behind the train from which the
/// enemies come.
struct RideTrainStepNode final : QuestStepNode {
    void FillBody(TreeBuilder& tree, QuestEntity& quest, GameContext& game, EnvironmentContext& environment,
                  ILocationViewHolder& location, ITimeProvider& time) {
        auto* property = GetProperty<MarkerProperty>();
        if (!property)
            throw std::invalid_argument(
                "[TaskBuilder] RideTrainStepNode, markerProperty of quest step cannot be null.");
        struct Ride {
            // Empty if there was no location at the start; the ride then succeeds at its first
            // check.
            std::optional<ELocationType> from;
            Uid marker;
        };
        // Shared by the three callbacks, which run after FillBody has returned, so a local
        // variable would be gone by then.
        auto ride = std::make_shared<Ride>();
        tree.Do(
            "Ride train",
            [&quest, &game, &environment, &location, property, ride] {
                ride->from = LocationOf(environment);
                ride->marker = GameExtensions::CreateEmptyMarker(game, EnemiesPlace(game), property->InfoFor(quest),
                                                                 location.Value()->LocationUid())
                                   .uid();
            },
            [&game, &environment, &time, ride] {
                constexpr float Speed = 20; // in a frame of 0.02 s, the marker covers 20 × 0.02 = 40% of its way
                // Having no location also differs from `from`, so the step ends as soon as the
                // location type is removed, before another one is set.
                if (!ride->from || LocationOf(environment) != ride->from) return ETaskStatus::Success;
                // Looked up by uid in each frame, since the marker may have been destroyed
                // meanwhile. The ride goes on without it.
                if (GameEntity* marker = game.GetEntityWithUid(ride->marker))
                    marker->ReplacePosition(Lerp(marker->position(), EnemiesPlace(game), Speed * time.DeltaTime()));
                return ETaskStatus::Continue;
            },
            [&game, ride] {
                if (GameEntity* marker = game.GetEntityWithUid(ride->marker)) marker->isDestroyed(true);
            });
    }

    static std::optional<ELocationType> LocationOf(const EnvironmentContext& environment) {
        return environment.hasLocationType() ? std::optional(environment.locationType()) : std::nullopt;
    }
    /// Returns a point behind the carriage.
    static Vector3 EnemiesPlace(GameContext& game) {
        // The offset is in the carriage's own space, so the point turns with the train. For an
        // unrotated, unscaled carriage at (0, 0, 100), it is (0, 1.5, 83).
        return game.carriageEntity()->link().View->LinkTransform()->TransformPoint({0, 1.5f, -17});
    }
};
REGISTER_QUEST_NODE(RideTrainStepNode)

} // namespace
