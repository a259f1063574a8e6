#include "interaction/detect_services.h"

#include "engine/container/named_services.h"
#include "engine/physics/collider.h"
#include "engine/scene/camera_rig.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/weapon_vo.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/systems/game_modes.h"
#include "model/systems/linked_entity_repository.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"
#include "world/scene_link.h"

bool ADetectService::IsLookOnObject(const Vector3& position, const Vector3& lookDirection, RaycastHit& hit,
                                    float distance, uint32_t layerMask, Triggers triggers, bool exactly) const {
    if (exactly) return rays_.Raycast(position, lookDirection, hit, distance, layerMask, triggers);
    return rays_.SphereCast(position, 0.3f, lookDirection, hit, distance, layerMask, triggers);
}

bool ADetectService::IsAnythingNear(const Vector3& place, float distance, uint32_t layerMask) const {
    std::array<Collider*, 1> near;
    return rays_.OverlapSphereNonAlloc(place, distance, near, layerMask, Triggers::Collide) > 0;
}

bool ADetectService::HasObstacles(const Vector3& position, const Vector3& objectPosition, float rayCastDistance,
                                  const Transform& objectTransform, bool checkTriggers) const {
    RaycastHit hit;
    Vector3 way = objectPosition - position;
    // No further than to that point: past the edge of a thing that is looked at there is always something.
    if (!rays_.Raycast(position, way.Normalized(), hit, std::min(rayCastDistance, way.Magnitude()), LayerMasks::All,
                       checkTriggers ? Triggers::Collide : Triggers::Ignore))
        return false;
    if (hit.object == &objectTransform.GetObject() || hit.object->Layer() == Layers::PlayerLayer) return false;
    GameEntity* entity = GetEntityByTransform(&objectTransform);
    return !entity || GetEntityByTransform(&hit.object->GetTransform()) != entity;
}

Vector3 ADetectService::BeforeWalls(const Vector3& from, const Vector3& place) const {
    constexpr float Gap = 0.05f;
    RaycastHit hit;
    Vector3 way = place - from;
    return rays_.Raycast(from, way.Normalized(), hit, way.Magnitude(), LayerMasks::AllWithoutPlayer,
                         Triggers::Ignore) &&
                   StopsCameras(*hit.collider)
               ? hit.point - way.Normalized() * Gap
               : place;
}

GameEntity* ADetectService::GetEntityByTransform(const Transform* transform) const {
    return LinkedEntityOf(linkedEntities_, transform);
}

// --- what can be used ---

Vector3 DetectInteractableService::EyesOr(const Vector3& position) const {
    const GameEntity* player = game_.playerEntity();
    return player && player->hasLookPoint() && player->lookPoint() ? player->lookPoint()->Position() : position;
}

bool DetectInteractableService::Detect(const Vector3& sight, const Vector3& lookDirection) {
    const GameEntity* player = game_.playerEntity();
    GameEntity* ladder =
        player && player->hasOnLadder() ? game_.GetEntityWithUid(player->onLadder().LadderUid) : nullptr;
    if (ladder && ladder->hasTransform() && ladder->transform()) { // he can let go of it, and nothing else
        AddInteracting(*ladder->transform());
        return true;
    }
    Vector3 position = BeforeWalls(EyesOr(sight), sight); // the line of sight may pass his head inside a house
    bool isInteractable =
        LookAtInteractable(position, lookDirection, rayCastDistance_) || LookBefore(position, lookDirection);
    if (!isInteractable && !LookAtFloor(position, lookDirection) && last_) RemoveInteracting();
    return isInteractable;
}

bool DetectInteractableService::LookAtInteractable(const Vector3& position, const Vector3& lookDirection, float reach) {
    if (!IsIn(game_, {GameMode::Game, GameMode::PreEditPlacement, GameMode::Swimming})) return false;
    for (bool exactly : {true, false}) { // what is under the crosshair goes before what is beside it
        RaycastHit hit;
        if (!IsLookOnObject(position, lookDirection, hit, reach, LayerMasks::Interactable, Triggers::Collide,
                            exactly) ||
            HasObstacles(position, hit.point, reach, hit.object->GetTransform(), hit.collider->IsTrigger()))
            continue;
        AddInteracting(hit.object->GetTransform());
        return true;
    }
    return false;
}

bool DetectInteractableService::LookBefore(const Vector3& position, const Vector3& lookDirection) {
    constexpr float Reach = 3, Step = 12, Lowest = 60; // metres; degrees below the horizon
    if (lookDirection.y > 0.25f) return false;         // he looks up and away
    static const uint32_t enemies = Layers::Mask({"Ai"});
    RaycastHit hit;
    if (!IsIn(game_, {GameMode::Game, GameMode::Swimming}) ||
        !IsAnythingNear(position, Reach, LayerMasks::Interactable))
        return false;
    constexpr float Danger = 8; // metres
    if (IsLookOnObject(position, lookDirection, hit, Danger, enemies, Triggers::Ignore)) {
        const GameEntity* enemy = GetEntityByTransform(&hit.object->GetTransform());
        if (!enemy || !(enemy->isDead() || enemy->isFakeDead())) return false;
    }
    Vector3 ahead = Vector3{lookDirection.x, 0, lookDirection.z}.Normalized();
    float pitch = std::asin(std::clamp(-lookDirection.y, -1.f, 1.f)) * Rad2Deg;
    auto lookDown = [&](const Vector3& from, float lower) {
        for (; lower <= Lowest; lower += Step) {
            float angle = lower * Deg2Rad;
            if (LookAtInteractable(from, ahead * std::cos(angle) - Vector3::Up() * std::sin(angle), Reach)) return true;
        }
        return false;
    };
    if (lookDown(position, pitch + Step)) return true;
    constexpr float OwnBody = 0.35f; // ends there
    Vector3 eyes = EyesOr(position);
    return lookDown(BeforeWalls(eyes, eyes + ahead * OwnBody), pitch) ||
           LookAtInteractable(eyes, -Vector3::Up(), Reach); // at his feet
}

bool DetectInteractableService::LookAtFloor(const Vector3& position, const Vector3& lookDirection) {
    RaycastHit hit;
    if (!IsIn(game_, {GameMode::PreEditPlacement}) ||
        !IsLookOnObject(position, lookDirection, hit, rayCastDistance_, LayerMasks::Floor, Triggers::Ignore) ||
        HasObstacles(position, hit.point, rayCastDistance_, hit.object->GetTransform(), false))
        return false;
    AddInteracting(hit.object->GetTransform());
    return true;
}

void DetectInteractableService::AddInteracting(Transform& transform) {
    if (last_ && last_ != &transform) RemoveInteracting();
    if (game_.hasInteractInfo()) game_.ReplaceInteractInfo({}); // whoever classifies the command fills it again
    last_ = transform;
    GameEntity* entity = GetEntityByTransform(&transform);
    if (entity && !entity->isIgnoreInteracting()) action_.CreateEntity().AddInteractingWithItem(entity->uid());
}

void DetectInteractableService::RemoveInteracting() {
    GameEntity* entity = GetEntityByTransform(last_.Get());
    if (!entity) return;
    action_.CreateEntity().AddRemoveInteractingFromItem(entity->uid());
    last_ = nullptr;
}

// --- what can be attacked ---

bool DetectTargetService::Detect(const Vector3& position, const Vector3& lookDirection) {
    GameEntity* player = game_.playerEntity();
    if (!player) return false;
    auto reach = Reach(*player);
    if (reach && LookAtTarget(*player, position, lookDirection, *reach)) return true;
    RemoveFocusing();
    return false;
}

std::optional<float> DetectTargetService::Reach(const GameEntity& player) const {
    ContainerItemEntity* item =
        player.hasItemInHands() ? containerItem_.GetEntityWithUid(player.itemInHands().ItemUid) : nullptr;
    if (!item || !item->hasWeapon()) return std::nullopt;
    const WeaponVo& weapon = item->weapon();
    return weapon.attackType == EWeaponAttackType::Range ? weapon.maxAttackDistance : meleeDistance_;
}

bool DetectTargetService::LookAtTarget(GameEntity& player, const Vector3& position, const Vector3& lookDirection,
                                       float reach) {
    RaycastHit hit;
    if (!IsIn(game_, {GameMode::Game, GameMode::PreEditPlacement}) || !player.hasLookPoint() || !player.lookPoint() ||
        !IsLookOnObject(position, lookDirection, hit, reach, LayerMasks::InteractableAndAi, Triggers::Ignore) ||
        HasObstacles(player.lookPoint()->Position(), hit.point, reach, hit.object->GetTransform(), false))
        return false;

    Transform& transform = hit.object->GetTransform();
    if (last_ && last_ != &transform) RemoveFocusing();
    last_ = transform;
    GameEntity* entity = GetEntityByTransform(&transform);
    bool isOwnTrain = entity && entity->isLocomotive(); // a red crosshair would say: shoot here
    if (entity && !entity->isIgnoreInteracting() && !isOwnTrain && (entity->hasHealth() || entity->isAi()))
        player.ReplaceTarget(entity->uid());
    return true;
}

void DetectTargetService::RemoveFocusing() {
    if (!last_) return;
    last_ = nullptr;
    GameEntity* player = game_.playerEntity();
    if (player && player->hasTarget()) player->RemoveTarget();
}

REGISTER_SERVICE(DetectInteractableService)
REGISTER_SERVICE(DetectTargetService)
