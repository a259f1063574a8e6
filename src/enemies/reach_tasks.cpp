// What an enemy can reach: the player, the train or a construction.
#include "building/constructions_service.h"
#include "enemies/ai_service.h"
#include "enemies/ai_task_builder.h"
#include "engine/container/named_services.h"
#include "engine/math/random.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/scene_object.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

using GameEntityExtensions::GetPosition;

namespace {

// Climbs from the object that was hit through its parents until one has the entity's transform, so
// a hit on a child counts as a hit on the entity. If the climb passes the topmost parent, `object`
// is null and the answer is no.
bool IsPartOf(const RaycastHit& hit, const GameEntity& entity) {
    if (!entity.hasTransform()) return false;
    const SceneObject* object = hit.object;
    while (object && &object->GetTransform() != entity.transform().Get()) object = object->Parent();
    return object;
}

} // namespace

// For a player, measures to the height nearest the enemy's eye within the 0.3 below the aim. With
// an aim at 1.7, an eye at 1.5 measures level, an eye at 0.5 measures to 1.4 and an eye at 2
// measures to 1.7. Other targets are measured to the aim itself.
float ReachTo(const Vector3& eye, Vector3 aim, const GameEntity& target) {
    constexpr float Breast = 0.3f; // metres below the player's eyes
    if (target.isPlayer()) aim.y = std::clamp(eye.y, aim.y - Breast, aim.y);
    return Distance(eye, aim);
}

// `way` gives both direction and length, so the ray ends at the aim and things behind it do not
// matter. Neither the target itself nor anything on the player's layer blocks, whoever the target
// is.
bool IsBlocked(IRayCastProvider& rays, const Vector3& from, const Vector3& way, const GameEntity& target,
               uint32_t layers) {
    RaycastHit hit;
    return rays.Raycast(from, way.Normalized(), hit, way.Magnitude(), layers, Triggers::Ignore) &&
           hit.object->Layer() != Layers::PlayerLayer && !IsPartOf(hit, target);
}

namespace {

struct AttackActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* target = ai_.GetTarget(enemy);
        // A target in the water is turned down before any attack is considered.
        const AiAttackData* attack = target && !target->hasInWater() ? ChooseAttack(enemy, *target) : nullptr;
        if (!attack) return false;
        if (target->isPlayer()) target->isInteracted(true); // other enemies can hear the blow
        // Set before the attack itself, so that the data is there once the enemy has AiAttack.
        enemy.ReplaceAiCurrentAttackData(*attack);
        enemy.ReplaceAiAttack(target->uid());
        return true;
    }

    /// Returns null if no attack can be used now.
    const AiAttackData* ChooseAttack(const GameEntity& enemy, const GameEntity& target) {
        // Needs an enemy with a look point and phase settings.
        Vector3 eye = enemy.lookPoint()->Position(), aim = ai_.GetTargetPosition(enemy, target);
        float reach = ReachTo(eye, aim, target);
        bool isTrain = target.isLocomotive();
        const AiPhaseSettingsVo& phase = enemy.aiPhaseSettings();
        // The train can be struck at any distance, so for it only the cooldown counts.
        auto canUse = [&](const AiAttackData& attack, bool coolsDown) {
            return !coolsDown && (isTrain || reach <= attack.MaxDistance);
        };
        bool first = canUse(phase.FirstAttack, enemy.hasAiFirstAttackCooldown());
        bool second = canUse(phase.SecondAttack, enemy.hasAiSecondAttackCooldown());
        // The view is checked last, so no rays are cast while neither attack can be used. The
        // train needs no free view.
        if ((!first && !second) || (!isTrain && IsHidden(enemy, eye, aim, target))) return nullptr;
        // Chance decides only when both can be used. Otherwise `first` already tells which one is
        // left.
        if (first && second) first = random_.Value() >= 0.5f;
        return first ? &phase.FirstAttack : &phase.SecondAttack;
    }
    /// Enemies that stand shoulder to shoulder do not block each other's view, or neither would ever strike.
    bool IsHidden(const GameEntity& enemy, const Vector3& eye, const Vector3& aim, const GameEntity& target) {
        constexpr float Shoulder = 0.5f; // metres
        static const uint32_t others = Layers::Mask({"Ai"});
        // Two rays share the work. The first runs from the start of the blow to the aim and
        // ignores the Ai layer. The second sees nothing but that layer and starts 0.5 along the
        // way from the eye: with an aim 2 away it covers the last 1.5. If the aim is nearer than
        // 0.5, nothing is left for it to cover.
        Vector3 from = StartOfBlow(GetPosition(enemy), eye), way = aim - eye,
                past = way.Normalized() * std::min(Shoulder, way.Magnitude());
        return IsBlocked(rays_, from, aim - from, target, LayerMasks::All & ~others) ||
               IsBlocked(rays_, eye + past, way - past, target, others);
    }

    IAiService& ai_ = Need();
    IRandomProvider& random_ = Need();
    IRayCastProvider& rays_ = Need();
};
REGISTER_AI_TASK(AttackActionBuilder)

/// Returns the player, or null if dead or swimming. Swimmers cannot fight back and are left alone.
GameEntity* LivingPlayer(const GameContext& game) {
    GameEntity* player = game.playerEntity();
    return player && !player->isPlayerDead() && !player->hasInWater() ? player : nullptr;
}

struct PathToPlayerExistsConditionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* player = LivingPlayer(game_);
        // Only asks whether there is such a place. MoveToTargetActionBuilder asks again when it
        // needs the place itself.
        return player && ai_.PlaceToStrike(enemy, *player);
    }

    GameContext& game_ = Need();
    IAiService& ai_ = Need();
};
REGISTER_AI_TASK(PathToPlayerExistsConditionBuilder)

struct MoveToTargetActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* target = ai_.GetTarget(enemy);
        if (!target) return false;
        // Only a construction lets the enemy keep its old goal. For other targets the goal is
        // worked out anew on each run.
        if (target->isFurniture() && IsOnItsWay(enemy, *target)) return true;
        enemy.ReplaceAiDesiredPosition(Goal(enemy, *target));
        return true;
    }

    Vector3 Goal(GameEntity& enemy, const GameEntity& target) {
        // If there is no place to strike from, the enemy heads for the target's own position.
        if (!target.isLocomotive()) return ai_.PlaceToStrike(enemy, target).value_or(GetPosition(target));
        // Must come before the read below, so that the point returned is the current one.
        train_.UpdateTrainTargetPoint(enemy);
        return enemy.trainTargetPoint();
    }
    /// Whether the enemy is already on its way to a place beside the construction, and needs no other.
    bool IsOnItsWay(const GameEntity& enemy, const GameEntity& construction) {
        // Measures from where the enemy is heading, not from where it stands.
        return enemy.hasAiDesiredPosition() && Distance(enemy.aiDesiredPosition(), GetPosition(construction)) <=
                                                   ai_.GetPotentialMaxAttackDistance(enemy);
    }

    IAiService& ai_ = Need();
    ITrainService& train_ = Need();
};
REGISTER_AI_TASK(MoveToTargetActionBuilder)

/// Picks the construction nearest to the player, out of those that the enemy can strike. If that is a floor, the next
/// construction in the list that is no floor replaces it, even if it is farther away.
struct FindConstructionToAttackActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* player = LivingPlayer(game_);
        GameEntity* construction = player ? Choose(enemy, GetPosition(*player)) : nullptr;
        // Replaced only on success, so a failed search leaves the earlier target in place.
        if (construction) enemy.ReplaceTarget(construction->uid());
        return construction;
    }

    GameEntity* Choose(const GameEntity& enemy, const Vector3& player) {
        Vector3 center = ai_.GetDetectionRadiusCenter(enemy);
        float radius = ai_.GetDetectionRadius(enemy), nearest = std::numeric_limits<float>::max();
        GameEntity* chosen = nullptr;
        for (GameEntity* construction : attackable_) {
            Vector3 position = GetPosition(*construction);
            // The distance comes first, so places to strike are looked for only within the
            // detection radius. That radius is around the enemy's detection centre, while the
            // choice below goes by distance to the player.
            if ((position - center).SqrMagnitude() > radius * radius || !ai_.PlaceToStrike(enemy, *construction))
                continue;
            // `nearest` keeps the floor's value here. With a floor at 4 and then a wall at 9, the
            // wall is chosen, and a later construction must be closer than 4 to take its place.
            if (chosen && constructions_.IsFloor(*chosen) && !constructions_.IsFloor(*construction))
                chosen = construction;
            // Squared, as is `nearest`. On a tie the earlier one stays.
            float distance = (position - player).SqrMagnitude();
            if (distance >= nearest) continue;
            chosen = construction;
            nearest = distance;
        }
        return chosen;
    }

    GameContext& game_ = Need();
    IAiService& ai_ = Need();
    IConstructionsService& constructions_ = Need();
    // Furniture without health is not considered.
    Group<GameEntity> attackable_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::Furniture(), GameMatcher::Health()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_AI_TASK(FindConstructionToAttackActionBuilder)

} // namespace
