// What an enemy does around its home, the entity that spawned it.
#include "enemies/ai_task_builder.h"
#include "enemies/enemy_settings.h"
#include "enemies/nav_mesh_service.h"
#include "enemies/tree_nodes.h"
#include "engine/container/named_services.h"
#include "engine/math/random.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

using GameEntityExtensions::GetPosition;

namespace {

/// Returns the enemy's home. Null if the home has no position, such as a location where nothing was marked.
GameEntity* HomeOf(const GameEntity& enemy, GameContext& game) {
    GameEntity* home = OwnerOf(game, enemy);
    // A home that cannot be located counts as none, because callers pass the result straight on to
    // `GetPosition`.
    return home && (home->hasTransform() || home->hasPosition() || home->hasLink()) ? home : nullptr;
}

GameEntity* TargetOf(const GameEntity& enemy, GameContext& game) {
    // Callers treat a missing target and a uid that finds no entity alike: both are null.
    return enemy.hasTarget() ? game.GetEntityWithUid(enemy.target().Uid) : nullptr;
}

// Compares squares, which saves the root. The limit itself is outside: at an offset of (3, 0, 4)
// and a radius of 5, 25 < 25 is false. Height counts too.
bool IsNear(const Vector3& a, const Vector3& b, float radius) { return (a - b).SqrMagnitude() < radius * radius; }

bool IsAtHome(const GameEntity& home, const Vector3& position, float radius) {
    Vector3 middle = GetPosition(home);
    // Bounds are relative to the home, so the position is shifted first: for a home at (10, 0, 0),
    // the place (12, 0, 1) is tested as (2, 0, 1). The radius matters only for a home without
    // bounds.
    return home.hasBounds() ? home.bounds().Contains(position - middle) : IsNear(middle, position, radius);
}

// --- idling and wandering ---

struct ChanceIdleActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues&) override {
        // The chance is passed as a function, so it is looked up when the tree asks for it and not
        // while the tree is built. The function refers to the enemy, which must therefore outlive
        // the tree.
        BehaviourTreeBuilderExtensions::RandomChance(
            tree, std::string(Name()), random_, [this, &enemy] { return settings_.Get(enemy.enemyType()).idleChance; });
    }

    IRandomProvider& random_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_AI_TASK(ChanceIdleActionBuilder)

struct IdleActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues&) override {
        // Each call draws a new length from the range of this enemy type, so that waits differ.
        BehaviourTreeBuilderExtensions::WaitCustomTime(tree, std::string(Name()), time_, [this, &enemy] {
            return settings_.Get(enemy.enemyType()).idleRange.Random(random_);
        });
    }

    ITimeProvider& time_ = Need();
    IZombieSettingsBase& settings_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_AI_TASK(IdleActionBuilder)

/// Picks the next end point: a waypoint of the enemy's home, or a random place around it.
struct WanderAroundHomeActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        const GameEntity* home = HomeOf(enemy, game_);
        // Without a usable home, the middle is wherever the enemy stands at that moment, so its
        // walks can lead it further and further away.
        Vector3 middle = GetPosition(home ? *home : enemy);
        if (home && home->hasWayPoints() && !home->wayPoints().empty()) {
            auto& points = home->wayPoints();
            // Waypoints are offsets from the home: with the home at (10, 0, 0), the waypoint (2,
            // 0, 3) gives (12, 0, 3). The test for an empty list above is needed, as there would
            // be no valid index.
            enemy.ReplaceEndPoint(middle +
                                  points[static_cast<size_t>(random_.Range(0, static_cast<int>(points.size())))]);
            return true;
        }
        float distance = settings_.Get(enemy.enemyType()).wanderRange.Random(random_);
        Vector2 way = random_.GetNormalizedVector2() * distance;
        // The second coordinate of the flat direction becomes z: (0.6, 0.8) at a distance of 5
        // gives an offset of (3, 0, 4). The place need not be walkable, since
        // `GoToEndPointActionBuilder` looks for the nearest one that is.
        enemy.ReplaceEndPoint(middle + Vector3{way.x, 0, way.y});
        return true;
    }

    GameContext& game_ = Need();
    IZombieSettingsBase& settings_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_AI_TASK(WanderAroundHomeActionBuilder)

/// Sets out for the end point, or for the nearest place to it that an enemy can walk on.
struct GoToEndPointActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        if (!enemy.hasEndPoint()) return false;
        Vector3 end = enemy.endPoint();
        // Used up before the search, so that a place that cannot be reached is dropped instead of
        // being tried again.
        enemy.RemoveEndPoint();
        NavMeshHit place;
        // Looks up to 20 metres around the end point. The mask -1 has all bits set and so excludes
        // no area.
        if (!mesh_.SamplePosition(end, place, 20, -1)) return false;
        enemy.ReplaceAiDesiredPosition(place.position);
        return true;
    }

    INavMeshService& mesh_ = Need();
};
REGISTER_AI_TASK(GoToEndPointActionBuilder)

struct HasEndPointConditionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override { return enemy.hasEndPoint(); }
};
REGISTER_AI_TASK(HasEndPointConditionBuilder)

struct MoveStoppedConditionBuilder final : AInstantTaskBuilder {
    // Asks for the goal and not for the speed, so an enemy that staggers on its way still counts
    // as moving.
    bool Run(GameEntity& enemy) override { return !enemy.hasAiDesiredPosition(); }
};
REGISTER_AI_TASK(MoveStoppedConditionBuilder)

struct IsTargetInLookRangeConditionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        const GameEntity* target = TargetOf(enemy, game_);
        if (!target) return false;
        Vector3 way = GetPosition(*target) - GetPosition(enemy), ahead = enemy.lookDirection();
        // Height is left out of both directions, so a target on a slope is not missed. The angle
        // counts to either side: a `lookAngle` of 60 covers 120 in total.
        return Angle(way.Flat().Normalized(), ahead.Flat()) < settings_.Get(enemy.enemyType()).lookAngle;
    }

    GameContext& game_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_AI_TASK(IsTargetInLookRangeConditionBuilder)

// --- the lair ---

struct StayInLairZoneConditionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        const GameEntity* home = HomeOf(enemy, game_);
        // Fails without a home, whereas the check of the target below then falls back on the
        // enemy's own place.
        return home && IsAtHome(*home, GetPosition(enemy), settings_.Get(enemy.enemyType()).wanderRange.max);
    }

    GameContext& game_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_AI_TASK(StayInLairZoneConditionBuilder)

struct TargetInLairZoneConditionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        const GameEntity *home = HomeOf(enemy, game_), *target = TargetOf(enemy, game_);
        if (!target) return false;
        float radius = settings_.Get(enemy.enemyType()).wanderRange.max;
        // The longest wandering distance serves as the radius in both cases, and bounds of the
        // home take precedence over it.
        return home ? IsAtHome(*home, GetPosition(*target), radius)
                    : IsNear(GetPosition(enemy), GetPosition(*target), radius);
    }

    GameContext& game_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_AI_TASK(TargetInLairZoneConditionBuilder)

/// Puts the enemy 15 to 20 metres behind the player, where the ground is no higher. Does not check for walls.
struct AppearActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* player = game_.playerEntity();
        if (!player) return false;
        constexpr float Radius = 0.4f, Touch = 0.02f; // metres; without `Touch`, the ground below would be in the way
        for (float distance : {15.f, 16.5f, 18.f, 19.5f}) {
            // The centre is raised by the radius. With a player at the origin who looks along (0,
            // 0, 1), the first try is (0, 0.4, -15), and the sphere of 0.38 ends 0.02 above level
            // ground.
            Vector3 place = GetPosition(*player) + Vector3{0, Radius, 0} - player->lookDirection() * distance;
            // One collider is enough room, as only the question whether there is any overlap
            // matters.
            if (rays_.OverlapSphereNonAlloc(place, Radius - Touch, colliders_, LayerMasks::Ground, Triggers::Ignore))
                continue;
            enemy.ReplaceTarget(player->uid());
            // The height comes from the ray cast, because `place` is raised by the radius. Nothing
            // on the enemy changes if all four distances are blocked.
            enemy.ReplacePosition(rays_.GetMapPositionByRayCast(place.x, place.z));
            return true;
        }
        return false;
    }

    GameContext& game_ = Need();
    IRayCastProvider& rays_ = Need();
    std::array<Collider*, 1> colliders_{};
};
REGISTER_AI_TASK(AppearActionBuilder)

} // namespace
