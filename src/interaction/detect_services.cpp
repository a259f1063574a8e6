#include "interaction/detect_services.h"

#include "engine/container/named_services.h"
#include "engine/physics/collider.h"
#include "engine/scene/camera.h"
#include "engine/scene/camera_rig.h"
#include "engine/time/clock.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/marker_info.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/constructions_map.h"
#include "model/systems/game_modes.h"
#include "model/systems/linked_entity_repository.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/interactable_view.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"
#include "world/scene_link.h"

bool ADetectService::IsLookOnObject(const Vector3& position, const Vector3& lookDirection, RaycastHit& hit,
                                    float distance, uint32_t layerMask, Triggers triggers, bool exactly) const {
    if (exactly) return rays_.Raycast(position, lookDirection, hit, distance, layerMask, triggers);
    return rays_.SphereCast(position, 0.3f, lookDirection, hit, distance, layerMask, triggers);
}

bool ADetectService::HasObstacles(const Vector3& from, const Vector3& point, const Transform& thing, bool triggersToo,
                                  float reach) const {
    RaycastHit hit;
    Vector3 way = point - from;
    if (const GameEntity* usable = triggersToo ? GetEntityByTransform(&thing) : nullptr)
        triggersToo = !usable->hasDoor(); // a trigger only while it is open
    // No further than to that point: past the edge of a thing that is looked at there is always something.
    if (!rays_.Raycast(from, way.Normalized(), hit, std::min(reach, way.Magnitude()),
                       LayerMasks::All & ~LayerMasks::Player, triggersToo ? Triggers::Collide : Triggers::Ignore))
        return false;
    if (hit.object == &thing.GetObject()) return false;
    GameEntity* entity = GetEntityByTransform(&thing);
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
    look_ = {position, lookDirection, {}, {}};
    constexpr float Near = 10; // metres
    if (hunters_.AreWithin(Near) && HasWeapon()) foughtAt_ = clock_.Time();
    bool isInteractable = LookAtInteractable(position, lookDirection) || LookAround(position, lookDirection);
    if (!isInteractable && !LookAtFloor(position, lookDirection) && last_) RemoveInteracting();
    const GameEntity* thing = isInteractable ? GetEntityByTransform(last_.Get()) : nullptr;
    return isInteractable && !(thing && thing->isNote() && Aims());
}

Transform* DetectInteractableService::LookedAt(const Vector3& position, const Vector3& lookDirection,
                                               bool exactly) const {
    RaycastHit hit;
    if (!IsLookOnObject(position, lookDirection, hit, rayCastDistance_, LayerMasks::Interactable, Triggers::Collide,
                        exactly) ||
        HasObstacles(position, hit.point, hit.object->GetTransform(), hit.collider->IsTrigger(), rayCastDistance_))
        return nullptr;
    Transform& transform = hit.object->GetTransform();
    const GameEntity* thing = GetEntityByTransform(&transform);
    auto isPassedBy = [&] { // his line of sight begins beside his shoulder, and so may a tree
        Vector3 ahead = lookDirection.Flat().Normalized();
        return thing->isResource() && !IsInReach(*thing, hit.collider->Bounds(), EyesOr(position), ahead, true, Beside);
    };
    auto isTurnedAway = [&] {
        return IsTurnedAway(*thing, EyesOr(position)) && IsTurnedAway(*thing, CameraOr(position));
    };
    bool isPassedOver = thing && (thing->isIgnoreInteracting() || CanWait(*thing) || isTurnedAway() ||
                                  (!exactly && (IsLeftAlone(*thing) || IsUnmoved(*thing) || isPassedBy())));
    return isPassedOver ? nullptr : &transform;
}

bool DetectInteractableService::LookAtInteractable(const Vector3& position, const Vector3& lookDirection) {
    if (!IsIn(game_, {GameMode::Game, GameMode::PreEditPlacement, GameMode::Swimming})) return false;
    for (bool exactly : {true, false}) { // what is under the crosshair goes before what is beside it
        Transform* transform = LookedAt(position, lookDirection, exactly);
        if (!transform) continue;
        const GameEntity* thing = GetEntityByTransform(transform);
        // Unless it is a wall behind a thing past whose edge he looks.
        if (exactly && thing && !IsUsable(thing) && !IsIn(game_, {GameMode::PreEditPlacement}) &&
            IsUsable(GetEntityByTransform(LookedAt(position, lookDirection, false))))
            continue;
        bool isWanted = exactly && IsUsable(thing) && !IsUsedUp(*thing);
        float beside = !exactly || !IsUsable(thing) ? Beside : thing->isNote() ? BesideNote : OnIt;
        if (isWanted || !LookAround(position, lookDirection, beside, transform))
            Offer(*transform, position, lookDirection);
        return true;
    }
    return false;
}

bool DetectInteractableService::Aims() const {
    if (!look_.aims) look_.aims = IsAtAnEnemy(look_.from, look_.direction);
    return *look_.aims;
}

bool DetectInteractableService::Fights() const {
    if (!look_.fights) look_.fights = HasWeapon() && IsInAFight(look_.from, look_.direction);
    return *look_.fights;
}

bool DetectInteractableService::IsAtAnEnemy(const Vector3& position, const Vector3& lookDirection) const {
    static const uint32_t enemies = Layers::Mask({"Ai"});
    constexpr float Danger = 8; // metres
    RaycastHit hit;
    if (!IsLookOnObject(position, lookDirection, hit, Danger, enemies, Triggers::Ignore) ||
        HasObstacles(position, hit.point, hit.object->GetTransform()))
        return false;
    const GameEntity* enemy = GetEntityByTransform(&hit.object->GetTransform());
    return !enemy || !(enemy->isDead() || enemy->isFakeDead());
}

bool DetectInteractableService::HasWeapon() const {
    const ContainerEntity* worn = container_.equipmentEntity();
    if (!worn) return false;
    for (const ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(worn->uid()))
        if (item->hasWeapon() && !item->isDestroyed()) return true;
    return false;
}

bool DetectInteractableService::IsInAFight(const Vector3& position, const Vector3& lookDirection) const {
    constexpr float Far = 40;      // metres
    constexpr float Breath = 1.5f; // seconds: who has just got up looks round for him
    if (clock_.Time() - foughtAt_ < Breath) return true;
    if (atWork_ != Uid::Empty()) return false; // somebody may pass behind his tree
    if (Aims()) return true;
    RaycastHit hit;
    if (!rays_.Raycast(position, lookDirection, hit, Far, LayerMasks::AllWithoutPlayer, Triggers::Ignore)) return false;
    const GameEntity* aimedAt = GetEntityByTransform(&hit.object->GetTransform());
    return aimedAt && aimedAt->isAi() && !aimedAt->isDead();
}

bool DetectInteractableService::CanWait(const GameEntity& thing) const {
    return (thing.isResource() && Fights()) || (thing.isDropContainer() && OwnerOf(game_, thing) && Aims());
}

Transform* DetectInteractableService::AtHisFeet(const Vector3& lookDirection, const Vector3& eyes) const {
    constexpr float Step = 0.9f, Low = 0.9f, Behind = 100; // metres, and degrees
    std::array<Collider*, 32> near;
    int count = rays_.OverlapSphereNonAlloc(eyes - Vector3::Up() * 1.2f, Step + 0.3f, near, LayerMasks::Interactable,
                                            Triggers::Collide);
    Transform* nearest = nullptr;
    float least = Step;
    for (Collider* collider : std::span(near).first(static_cast<size_t>(count))) {
        Transform& transform = collider->GetTransform();
        const GameEntity* thing = GetEntityByTransform(&transform);
        if (!IsUsable(thing) || !(thing->isLoot() || thing->isDropContainer()) || thing->isInspected()) continue;
        Bounds body = collider->Bounds();
        Vector3 way = (body.ClosestPoint(eyes) - eyes).Flat();
        if (way.Magnitude() >= least || body.center.y > eyes.y - Low) continue;
        if (way.Magnitude() > 0.2f && Angle(lookDirection.Flat(), way) > Behind) continue;
        if (HasObstacles(eyes, body.center, transform, false, FarReach)) continue;
        least = way.Magnitude();
        nearest = &transform;
    }
    return nearest;
}

void DetectInteractableService::Offer(Transform& transform, const Vector3& position, const Vector3& lookDirection) {
    const GameEntity* thing = GetEntityByTransform(&transform);
    bool isNewTree = thing && thing->isResource() && thing->uid() != atWork_;
    Transform* lower = isNewTree ? AtHisFeet(lookDirection, EyesOr(position)) : nullptr;
    AddInteracting(lower ? *lower : transform);
}

bool DetectInteractableService::LookAround(const Vector3& position, const Vector3& lookDirection, float beside,
                                           const Transform* lookedAt) {
    constexpr float Up = 0.25f; // from there on he looks away from all that
    if (!IsIn(game_, {GameMode::Game, GameMode::Swimming}) || lookDirection.y > Up) return false;
    std::array<Collider*, 32> found;
    Vector3 eyes = EyesOr(position), chest = eyes - Vector3::Up() * 0.5f;
    int count = rays_.OverlapSphereNonAlloc(chest, FarReach, found, LayerMasks::Interactable, Triggers::Collide);
    std::span<Collider* const> near = std::span(found).first(static_cast<size_t>(count));

    constexpr float Unseen = 90, Keeps = 3; // degrees; the latter so that two do not flicker
    Vector3 ahead = lookDirection.Flat().Normalized();
    Transform* best = nullptr;
    float least = std::numeric_limits<float>::max();
    for (Collider* collider : near) {
        Transform& transform = collider->GetTransform();
        const GameEntity* thing = GetEntityByTransform(&transform);
        if (!IsUsable(thing) || IsUsedUp(*thing)) continue;
        Bounds body = collider->Bounds();
        auto fromCrosshair = FromCrosshair(body, position, lookDirection);
        if (&transform != lookedAt && !IsInReach(*thing, body, eyes, ahead, fromCrosshair.has_value(), beside))
            continue;
        if (CanWait(*thing) || (!thing->isNote() && Aims())) continue;
        Vector3 way = body.ClosestPoint(eyes) - eyes;
        float off = fromCrosshair.value_or(Unseen) + way.Magnitude(); // of two at the crosshair the nearer one
        off -= Worth(*thing, way.Flat().Magnitude());
        if (&transform == last_.Get()) off -= Keeps;
        if (off >= least || (!IsSeen(*thing, *collider, eyes) && !IsUnderReadNote(body, eyes, near))) continue;
        least = off;
        best = &transform;
    }
    if (best) Offer(*best, position, lookDirection);
    return best;
}

bool DetectInteractableService::IsSeen(const GameEntity& thing, const Collider& collider, const Vector3& eyes) const {
    constexpr float Far = 10; // metres
    return IsSeenFrom(eyes, thing, collider, FarReach) ||
           (thing.isNote() && IsSeenFrom(CameraOr(eyes), thing, collider, Far));
}

bool DetectInteractableService::IsSeenFrom(const Vector3& place, const GameEntity& thing, const Collider& collider,
                                           float reach) const {
    bool triggersToo = collider.IsTrigger() && !thing.isDropContainer(); // the dead lie one over the other
    Bounds body = collider.Bounds();
    return !IsTurnedAway(thing, place) &&
           std::ranges::any_of(std::array{body.center, body.ClosestPoint(place)}, [&](auto& point) {
               return !HasObstacles(place, point, collider.GetTransform(), triggersToo, reach);
           });
}

bool DetectInteractableService::IsUnderReadNote(const Bounds& body, const Vector3& eyes,
                                                std::span<Collider* const> near) const {
    return std::ranges::any_of(near, [&](Collider* collider) {
        const GameEntity* note = GetEntityByTransform(&collider->GetTransform());
        Bounds sheet = collider->Bounds();
        return note && note->isNote() && note->isInspected() && sheet.Intersects(body) &&
               !HasObstacles(eyes, sheet.ClosestPoint(eyes), collider->GetTransform());
    });
}

bool DetectInteractableService::IsUsable(const GameEntity* entity) {
    bool isOfHouse = entity && entity->hasPlace() && !entity->place().IsFurniture() && !entity->hasDoor();
    return entity && !entity->isIgnoreInteracting() && !isOfHouse;
}

bool DetectInteractableService::IsOpenDoor(const GameEntity& thing) { return thing.hasDoor() && thing.isOpened(); }

bool DetectInteractableService::IsTurnedAway(const GameEntity& thing, const Vector3& eyes) {
    auto* view = ViewOf<const IUsedFromOneSide>(&thing);
    return view && !view->IsTurnedTo(eyes);
}

bool DetectInteractableService::IsLeftAlone(const GameEntity& thing) const {
    return IsOpenDoor(thing) || IsUsedUp(thing);
}

bool DetectInteractableService::IsUnmoved(const GameEntity& thing) const {
    return IsIn(game_, {GameMode::PreEditPlacement}) && !thing.hasPlace();
}

bool DetectInteractableService::IsOfTask(const GameEntity& thing) {
    return thing.hasMarked() && thing.marked().Info.Type == EMarkerType::Quest;
}

bool DetectInteractableService::IsInPicture(const Vector3& point) const {
    Camera* camera = camera_.GetCamera();
    auto place = camera ? camera->WorldToViewport(point) : std::nullopt;
    return place && place->z > 0 && std::abs(place->x - 0.5f) < 0.5f && place->y < 1;
}

Vector3 DetectInteractableService::CameraOr(const Vector3& position) const {
    const Camera* camera = camera_.GetCamera();
    return camera ? camera->GetTransform().Position() : position;
}

std::optional<float> DetectInteractableService::FromCrosshair(const Bounds& body, const Vector3& sight,
                                                              const Vector3& lookDirection) const {
    constexpr float Step = 0.5f; // metres
    Vector3 eye = CameraOr(sight);
    std::optional<float> least;
    for (float way = 0; way <= rayCastDistance_; way += Step) {
        Vector3 nearest = body.ClosestPoint(sight + lookDirection * way);
        if (IsInPicture(nearest)) least = std::min(least.value_or(180), Angle(lookDirection, nearest - eye));
    }
    return least;
}

bool DetectInteractableService::IsUsedUp(const GameEntity& thing) const {
    if (!thing.isInspected() || IsOfTask(thing)) return false;
    auto isEmpty = [this](Uid container) { return containerItem_.GetEntitiesWithInContainer(container).Count() == 0; };
    for (const ContainerEntity* compartment : container_.GetEntitiesWithOwner(thing.uid()))
        if (!isEmpty(compartment->uid())) return false;
    return isEmpty(thing.uid());
}

/// What his task is about goes before all others at hand, but not before what he stands at.
float DetectInteractableService::Worth(const GameEntity& thing, float distance) const {
    constexpr float FirstOfAll = 30, Something = 5, LastOfAll = -180;
    if (thing.uid() == atWork_) return FirstOfAll;
    if (IsOfTask(thing)) return distance < Reach ? FirstOfAll : Something;
    if (IsOpenDoor(thing)) return LastOfAll;
    return thing.isDropContainer() || thing.isLoot() || thing.isNote() || thing.hasDoor() ? Something : 0;
}

bool DetectInteractableService::IsInReach(const GameEntity& thing, const Bounds& body, const Vector3& eyes,
                                          const Vector3& ahead, bool isInPicture, float beside) const {
    constexpr float AtHand = 1.2f, Shoulders = 0.4f, AtHisFeet = 0.45f; // metres
    constexpr float Behind = 120, Passing = 20, Standing = 45;          // degrees
    Vector3 toEdge = (body.ClosestPoint(eyes) - eyes).Flat(), toMiddle = (body.center - eyes).Flat();
    if (toMiddle.Magnitude() < AtHisFeet && !thing.hasDoor()) return true; // he has just come through that
    // What he has turned his back on is over for him.
    if (!isInPicture || Angle(ahead, toMiddle) > Behind) return false;
    float distance = toEdge.Magnitude(), angle = Angle(ahead, toEdge);
    if (IsOfTask(thing) || (thing.uid() == atWork_ && angle < Beside)) return true;

    bool isBefore = angle < 90 && distance * std::sin(angle * Deg2Rad) < Shoulders;
    if (IsOpenDoor(thing)) return isBefore;  // he closes it if it stands in his way
    if (thing.isResource() && HasWeapon()) { // it would become an axe at each tree that he passes
        bool walks = input_.hasMoveVelocity() && input_.moveVelocity() != Vector3();
        return angle < (walks ? Passing : Standing) && (isBefore || distance < Reach);
    }
    if (distance < AtHand) beside *= 1.5f; // the camera is behind him
    return isBefore || (distance < Reach && angle < beside);
}

bool DetectInteractableService::LookAtFloor(const Vector3& position, const Vector3& lookDirection) {
    RaycastHit hit;
    if (!IsIn(game_, {GameMode::PreEditPlacement}) ||
        !IsLookOnObject(position, lookDirection, hit, rayCastDistance_, LayerMasks::Floor, Triggers::Ignore) ||
        HasObstacles(position, hit.point, hit.object->GetTransform(), false, rayCastDistance_))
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
    atWork_ = Uid::Empty();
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
        !CanHit(player, hit, reach))
        return false;

    Transform& transform = hit.object->GetTransform();
    if (last_ != &transform) RemoveFocusing();
    last_ = transform;
    hasFocus_ = true;
    GameEntity* entity = GetEntityByTransform(&transform);
    // Walls and trains have health too, but a red crosshair would say: shoot here.
    if (entity && !entity->isIgnoreInteracting() && entity->isAi()) player.ReplaceTarget(entity->uid());
    return true;
}

/// A shot goes to one of the points of its body, where nothing stops it.
bool DetectTargetService::CanHit(const GameEntity& player, const RaycastHit& hit, float reach) const {
    const Transform& transform = hit.object->GetTransform();
    Vector3 eyes = player.lookPoint()->Position();
    const GameEntity* enemy = GetEntityByTransform(&transform);
    if (reach <= meleeDistance_ || !enemy || !enemy->hasTargetPoints())
        return !HasObstacles(eyes, hit.point, transform, false, reach);
    return std::ranges::any_of(enemy->targetPoints(),
                               [&](auto& point) { return point && HasLineOfFire(rays_, eyes, point->Position()); });
}

void DetectTargetService::RemoveFocusing() {
    if (!std::exchange(hasFocus_, false)) return;
    last_ = nullptr;
    GameEntity* player = game_.playerEntity();
    if (player && player->hasTarget()) player->RemoveTarget();
}

REGISTER_SERVICE(DetectInteractableService)
REGISTER_SERVICE(DetectTargetService)
