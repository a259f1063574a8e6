/*
 * Finds what the player looks at, both to use it and to attack it. For use, Detect gathers
 * candidates in things_, drops those out of reach, out of place or unseen, and picks the one with
 * the lowest order. The choice is published as an action entity and kept in last_, which the next
 * call compares with. InAFight judges whether the player fights or aims, which holds back trees
 * and loot. For attacks, the weapon in hand sets the distance, and a hit on a living thing of the
 * Ai kind becomes the player's target.
 */
#include "interaction/detect_services.h"

#include "camera/camera_rig.h"
#include "engine/container/named_services.h"
#include "engine/physics/collider.h"
#include "engine/scene/camera.h"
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

// The inexact form casts a sphere of radius 0.3, so it also finds things that the line of sight
// narrowly misses.
bool ADetectService::IsLookOnObject(const Vector3& position, const Vector3& lookDirection, RaycastHit& hit,
                                    float distance, uint32_t layerMask, Triggers triggers, bool exactly) const {
    if (exactly) return rays_.Raycast(position, lookDirection, hit, distance, layerMask, triggers);
    return rays_.SphereCast(position, 0.3f, lookDirection, hit, distance, layerMask, triggers);
}

/// Whether `other` is part of the open shelf on which the thing stands. The player can reach through such a shelf.
static bool Holds(const Transform& other, const Transform& thing) {
    const Transform* shelf = thing.Parent();
    auto* board = shelf ? shelf->GetObject().Get<Collider>() : nullptr;
    // A parent whose collider stops cameras is a closed box, not an open shelf.
    if (!board || StopsCameras(*board)) return false;
    const Transform* part = &other;
    while (part && part != shelf) part = part->Parent();
    // The climb ends either at the shelf or, with null, above the topmost parent, so a non-null
    // part means it belongs to the shelf.
    return part;
}

// Returns the spot where the thing is seen from `from`, or nothing if something else is in the
// way. That spot is `point` itself if the way is free or only the thing's own shelf blocks it.
std::optional<Vector3> ADetectService::SeenAt(const Vector3& from, const Vector3& point, const Transform& thing,
                                              bool triggersToo, float reach) const {
    RaycastHit hit;
    Vector3 way = point - from;
    if (const GameEntity* usable = triggersToo ? GetEntityByTransform(&thing) : nullptr)
        triggersToo = !usable->hasDoor(); // a door is a trigger only while it is open
    // Looks no further than that point, as there is always something behind the edge of a thing.
    if (!rays_.Raycast(from, way.Normalized(), hit, std::min(reach, way.Magnitude()),
                       LayerMasks::All & ~LayerMasks::Player, triggersToo ? Triggers::Collide : Triggers::Ignore))
        return point;
    if (hit.object == &thing.GetObject()) return hit.point;
    if (Holds(hit.object->GetTransform(), thing)) return point;
    // Another collider of the same entity does not hide the thing, so the hit on it counts as
    // seen.
    GameEntity* entity = GetEntityByTransform(&thing);
    return entity && GetEntityByTransform(&hit.object->GetTransform()) == entity ? std::optional(hit.point)
                                                                                 : std::nullopt;
}

// Gives back `place` unchanged if no wall is met, which IsSeenFrom relies on when it compares for
// equality. With a wall 2 m along the way the result lies at 1.95 m.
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

// --- fights ---

void InAFight::Look(const Vector3& position, const Vector3& lookDirection, bool isAtWork) {
    // Has to run before Aims and Fights are asked: it stores the line of sight and drops the
    // answers kept from the last look. Each answer is then worked out at most once per look.
    from_ = position;
    direction_ = lookDirection;
    isAtWork_ = isAtWork;
    aims_ = fights_ = std::nullopt;
    constexpr float Near = 10; // metres
    // Renewed on each look while hunters are near an armed player, so IsNow stays true for
    // LooksRoundS after the last such look.
    if (hunters_.AreWithin(Near) && HasWeapon()) foughtAt_ = clock_.Time();
}

bool InAFight::Aims() const {
    if (!aims_) aims_ = IsAtAnEnemy();
    return *aims_;
}

bool InAFight::Fights() const {
    if (!fights_) fights_ = HasWeapon() && IsNow();
    return *fights_;
}

bool InAFight::IsAtAnEnemy() const {
    static const uint32_t enemies = Layers::Mask({"Ai"});
    constexpr float Danger = 8; // metres
    RaycastHit hit;
    if (!IsLookOnObject(from_, direction_, hit, Danger, enemies, Triggers::Ignore) ||
        HasObstacles(from_, hit.point, hit.object->GetTransform()))
        return false;
    const GameEntity* enemy = GetEntityByTransform(&hit.object->GetTransform());
    // A hit that belongs to no entity still counts as an enemy. Only a known dead or seemingly
    // dead one does not.
    return !enemy || !(enemy->isDead() || enemy->isFakeDead());
}

bool InAFight::IsNow() const {
    constexpr float Far = 40; // metres
    // A recent fight counts even during work. Work only rules out the tests of where the player
    // looks, as those may meet an enemy by chance.
    if (clock_.Time() - foughtAt_ < LooksRoundS) return true;
    if (isAtWork_) return false;
    if (Aims()) return true;
    RaycastHit hit;
    // This ray meets all layers but the player's, so a wall in front of an enemy hides it.
    if (!rays_.Raycast(from_, direction_, hit, Far, LayerMasks::AllWithoutPlayer, Triggers::Ignore)) return false;
    const GameEntity* aimedAt = GetEntityByTransform(&hit.object->GetTransform());
    return aimedAt && aimedAt->isAi() && !aimedAt->isDead();
}

// Looks at all worn equipment, not just at what is in the hands. Without an equipment entity the
// player is unarmed.
bool InAFight::HasWeapon(bool onlyGuns) const {
    const ContainerEntity* worn = container_.equipmentEntity();
    if (!worn) return false;
    for (const ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(worn->uid()))
        if (item->hasWeapon() && !item->isDestroyed() &&
            (!onlyGuns || item->weapon().attackType == EWeaponAttackType::Range))
            return true;
    return false;
}

// --- what can be used ---

static bool IsOpenDoor(const GameEntity& thing) { return thing.hasDoor() && thing.isOpened(); }

/// Whether the player's current task is about the thing.
static bool IsOfTask(const GameEntity& thing) {
    return thing.hasMarked() && thing.marked().Info.Type == EMarkerType::Quest;
}

bool DetectInteractableService::Detect(const Vector3& sight, const Vector3& lookDirection) {
    const GameEntity* player = game_.playerEntity();
    // While the player is on a ladder nothing else is looked for, and things_ keeps what an
    // earlier call found.
    GameEntity* ladder =
        player && player->hasOnLadder() ? game_.GetEntityWithUid(player->onLadder().LadderUid) : nullptr;
    if (ladder && ladder->hasTransform() && ladder->transform()) { // the player can only let go of it
        AddInteracting(*ladder->transform());
        return true;
    }
    // Distances are measured from the eyes, while the line of sight starts at `sight`. Without a
    // look point both start at the same place.
    eyes_ = player && player->hasLookPoint() && player->lookPoint() ? player->lookPoint()->Position() : sight;
    sight_ = BeforeWalls(eyes_, sight); // the camera may be behind a wall
    direction_ = lookDirection;
    // Must follow the two lines above and precede Choose, whose tests ask fight_ about this very
    // look.
    fight_.Look(sight_, direction_, atWork_ != Uid::Empty());

    Transform* chosen = Choose();
    if (chosen) AddInteracting(*chosen);
    else if (!LookAtFloor() && last_) RemoveInteracting();
    // A note seen while aiming at an enemy is still announced as chosen, but the caller gets
    // false. The entity cannot be null here, as Add takes no collider without one.
    return chosen && !(GetEntityByTransform(chosen)->isNote() && fight_.Aims());
}

// Takes the best thing, unless that is a tree not yet worked on, or a door while the player looks
// down. Either gives way to loot at the player's feet.
Transform* DetectInteractableService::Choose() {
    FindThings();
    const Thing* best = Best([](const Thing&) { return true; });
    if (!best) return nullptr;
    // For a direction of length 1 this is about 53 degrees below the horizon.
    constexpr float Down = -0.8f; // height of the line of sight: players who look further down do not want the door
    bool isNewTree = best->entity->isResource() && best->entity->uid() != atWork_;
    bool canWait = isNewTree || (best->entity->hasDoor() && direction_.y < Down);
    const Thing* atFeet = canWait ? Best([this](const Thing& thing) { return LiesAtFeet(thing); }) : nullptr;
    return &(atFeet ? atFeet : best)->collider->GetTransform();
}

const DetectInteractableService::Thing* DetectInteractableService::Best(Call<bool(const Thing&)> counts) const {
    const Thing* best = nullptr;
    std::pair<ERank, float> first;
    for (const Thing& thing : things_) {
        // The cheap tests come first, as IsSeen casts several rays.
        if (!counts(thing) || !IsInReach(thing) || !IsItsTime(thing)) continue;
        auto order = Order(thing);
        // On a tie the earlier thing stays, and those looked at are gathered first. An unseen
        // thing must not set `first`, or it would shut out a visible one behind it in order.
        if ((best && order >= first) || !IsSeen(thing)) continue;
        first = order;
        best = &thing;
    }
    return best;
}

// The lower pair wins: the rank decides, and the degrees count only between things of equal rank.
std::pair<DetectInteractableService::ERank, float> DetectInteractableService::Order(const Thing& thing) const {
    const GameEntity& object = *thing.entity;
    if (IsOfHouse(object)) return {ERank::House, 0.f};
    if (thing.isUnderCrosshair && !IsUsedUp(object)) return {ERank::UnderCrosshair, 0.f};
    // An empty thing comes after all other things within this angle of the crosshair.
    if (thing.isUnderCrosshair) return {ERank::Nearby, object.isNote() ? 55.f : 35.f};

    // A metre weighs as much as a degree: 12 degrees at 2 m make 14 and beat 10 degrees at 5 m,
    // which make 15. Things outside the picture start from 90.
    float degrees = thing.fromCrosshair.value_or(90);
    degrees += Distance(eyes_, thing.body.ClosestPoint(eyes_));       // prefers the nearer of two things
    if (&thing.collider->GetTransform() == last_.Get()) degrees -= 3; // prevents flicker between two things
    if (object.uid() == atWork_) degrees -= 30;
    // A thing of the player's task comes first, but a distant one does not come before things within reach.
    else if (IsOfTask(object)) degrees -= thing.toEdge.Magnitude() < Reach ? 30 : 5;
    else if (IsOpenDoor(object) && !IsLookedAtFromAfar(thing)) return {ERank::OpenDoor, degrees};
    else if (object.isResource() && IsBesidePlayer(thing)) return {ERank::TreeBesidePlayer, degrees};
    else if (object.isDropContainer() || object.isLoot() || object.isNote() || object.hasDoor()) degrees -= 5;
    // Loot at 12 degrees and 2 m that was also chosen last time ends at 12 + 2 - 3 - 5 = 6.
    return {ERank::Nearby, degrees};
}

// Decides by angle and distance on the ground whether a thing counts at all. The early returns go
// from the surest case to the weaker ones, so their order matters.
bool DetectInteractableService::IsInReach(const Thing& thing) const {
    constexpr float AtHand = 1.2f, // metres: things this near count even if they are half behind the player
        Shoulders = 0.4f,          // metres to either side of the way ahead
        AtFeet = 0.45f;            // metres
    // Degrees from the line of sight, for things behind and beside the player, and for trees that the player passes.
    constexpr float Behind = 120, Beside = 80, Passing = 20;
    constexpr float Middle = 25; // degrees from the crosshair
    const GameEntity& object = *thing.entity;
    if (thing.isUnderCrosshair) return true;
    if (thing.toMiddle.Magnitude() < AtFeet && !object.hasDoor()) return true; // a door this close was just passed
    // Things behind the player's back no longer count.
    Vector3 ahead = direction_.Flat();
    if (!thing.fromCrosshair || Angle(ahead, thing.toMiddle) > Behind) return false;
    float away = thing.toEdge.Magnitude(), aside = Angle(ahead, thing.toEdge);
    // Things of a task count at whatever distance they were found. The thing being worked on
    // counts until it is 80 degrees aside.
    if (IsOfTask(object) || (object.uid() == atWork_ && aside < Beside)) return true;

    // The product is how far the thing lies beside the way ahead. At 2 m, 10 degrees give 0.35 m
    // and pass, 15 degrees give 0.52 m and do not. The limit of 90 is needed because the sine is
    // small again behind the player.
    bool isInFront = aside < 90 && away * std::sin(aside * Deg2Rad) < Shoulders;
    // The player may want to close it if it is in the way.
    if (IsOpenDoor(object)) return isInFront || IsLookedAtFromAfar(thing);
    // The camera is behind the player, so the screen also shows things beside the player, even near the crosshair.
    float reach = object.isLadder() ? FarReach : Reach; // players climb in front of the rungs, but may be behind them
    bool isInMiddle = away < reach && *thing.fromCrosshair < Middle;
    if (object.isResource()) { // trees swap the weapon for an axe, so not every tree counts
        bool walks = input_.hasMoveVelocity() && input_.moveVelocity() != Vector3();
        // A walking player takes only trees within 20 degrees of the way ahead, so passing a tree
        // does not select it.
        if (walks && aside > Passing) return false;
        if (IsBesidePlayer(thing)) return isInMiddle && !fight_.HasGun(); // the player may aim past the tree
        return isInFront || thing.lookedAt || away < Reach;
    }
    // A thing 1 m away still counts at 100 degrees aside, but one 1.5 m away has to be within 80,
    // unless another test lets it in.
    float widest = away < AtHand ? Behind : Beside;
    return isInFront || thing.lookedAt || isInMiddle || (away < Reach && aside < widest);
}

// Order gives such trees a rank of their own, and IsInReach accepts them only near the crosshair
// and without a gun.
bool DetectInteractableService::IsBesidePlayer(const Thing& thing) const {
    constexpr float Aside = 60; // degrees from the line of sight
    return Angle(direction_.Flat(), thing.toEdge) > Aside;
}

// Tells a door that the player aims for from an open one that merely stands close by, which gets
// the rank OpenDoor.
bool DetectInteractableService::IsLookedAtFromAfar(const Thing& door) {
    constexpr float Afar = 1; // metres
    return door.lookedAt && door.toEdge.Magnitude() > Afar;
}

bool DetectInteractableService::IsItsTime(const Thing& thing) const {
    const GameEntity& object = *thing.entity;
    // While the player chooses what to move, things that cannot be moved must not hide those that can.
    bool isFixed = IsIn(game_, {GameMode::PreEditPlacement}) && !object.hasPlace();
    // Used-up and fixed things remain available to a player who points exactly at them.
    if (!thing.isUnderCrosshair && (IsUsedUp(object) || isFixed)) return false;
    if (object.isResource()) return !fight_.Fights();
    const GameEntity* owner = object.isDropContainer() ? OwnerOf(game_, object) : nullptr; // a location owns its boxes
    // While the player aims at an enemy, a box that is looked at still counts, but a body does
    // not, as it may lie in the line of fire.
    bool isBody = owner && owner->hasEnemyType();
    // Notes pass even while the player aims. Detect then returns false for them.
    return object.isNote() || (thing.lookedAt && !isBody) || !fight_.Aims();
}

bool DetectInteractableService::LiesAtFeet(const Thing& thing) const {
    constexpr float Step = 1.1f, Low = 0.9f; // metres
    const GameEntity& object = *thing.entity;
    // Only loot not yet inspected counts. With the eyes at 1.7 m, its middle has to be lower than
    // 0.8 m.
    return (object.isLoot() || object.isDropContainer()) && !object.isInspected() && thing.toEdge.Magnitude() < Step &&
           thing.body.center.y < eyes_.y - Low;
}

void DetectInteractableService::FindThings() {
    constexpr float Up = 0.25f; // looking up further than this ignores everything nearby
    things_.clear();
    if (!IsIn(game_, {GameMode::Game, GameMode::PreEditPlacement, GameMode::Swimming})) return;
    // The exact ray goes first, because Add skips colliders it already knows. The other way round,
    // the thing under the crosshair would be listed without its mark.
    AddLookedAt(true);
    AddLookedAt(false);
    // When choosing what to move, only things looked at count. The limit of 0.25 is about 14
    // degrees above the horizon.
    if (IsIn(game_, {GameMode::PreEditPlacement}) || direction_.y > Up) return;
    // Room for at most 32 colliders. Only the first `count` entries are filled, and the loop must
    // not read beyond them.
    std::array<Collider*, 32> near;
    int count = rays_.OverlapSphereNonAlloc(eyes_ - Vector3::Up() * 0.5f, FarReach, near, LayerMasks::Interactable,
                                            Triggers::Collide);
    for (Collider* collider : std::span(near).first(static_cast<size_t>(count))) Add(*collider, {}, false);
}

// The obstacle test is told whether the hit is a trigger, so that it can meet the thing in the
// same way as the cast did.
void DetectInteractableService::AddLookedAt(bool exactly) {
    RaycastHit hit;
    if (IsLookOnObject(sight_, direction_, hit, rayCastDistance_, LayerMasks::Interactable, Triggers::Collide,
                       exactly) &&
        !HasObstacles(sight_, hit.point, hit.object->GetTransform(), hit.collider->IsTrigger(), rayCastDistance_))
        Add(*hit.collider, hit.point, exactly);
}

void DetectInteractableService::Add(Collider& collider, std::optional<Vector3> lookedAt, bool isUnderCrosshair) {
    const GameEntity* entity = GetEntityByTransform(&collider.GetTransform());
    bool isKnown = std::ranges::count(things_, &collider, &Thing::collider);
    // Walls and other parts of the house are taken only if looked at. Otherwise they would crowd
    // the list, as they surround the player.
    if (!entity || entity->isIgnoreInteracting() || isKnown || (!lookedAt && IsOfHouse(*entity))) return;
    Bounds body = collider.Bounds();
    // Both vectors are flat, so height plays no part in reach. The pointers serve the current
    // look, and FindThings clears the list before the next one.
    things_.push_back({&collider, entity, body, lookedAt, isUnderCrosshair, FromCrosshair(body),
                       (body.ClosestPoint(eyes_) - eyes_).Flat(), (body.center - eyes_).Flat()});
}

// Means placed things other than furniture and doors. While the player chooses what to move
// nothing counts as such, so these parts can be picked like the rest.
bool DetectInteractableService::IsOfHouse(const GameEntity& thing) const {
    bool isMoved = IsIn(game_, {GameMode::PreEditPlacement});
    return thing.hasPlace() && !thing.place().IsFurniture() && !thing.hasDoor() && !isMoved;
}

bool DetectInteractableService::IsUsedUp(const GameEntity& thing) const {
    // A thing of the task never counts as used up, even when empty.
    if (!thing.isInspected() || IsOfTask(thing)) return false;
    auto isEmpty = [this](Uid container) { return containerItem_.GetEntitiesWithInContainer(container).Count() == 0; };
    // A thing may hold items directly or in compartments that it owns, and all of them have to be
    // empty.
    for (const ContainerEntity* compartment : container_.GetEntitiesWithOwner(thing.uid()))
        if (!isEmpty(compartment->uid())) return false;
    return isEmpty(thing.uid());
}

// A thing counts as seen from the eyes, through a note that covers it or, for notes alone, from
// the camera up to 10 m away.
bool DetectInteractableService::IsSeen(const Thing& thing) const {
    constexpr float Far = 10; // metres
    const Camera* camera = camera_.GetCamera();
    return IsSeenFrom(eyes_, thing, FarReach) || IsUnderReadNote(thing) ||
           (thing.entity->isNote() && camera && IsSeenFrom(camera->GetTransform().Position(), thing, Far));
}

bool DetectInteractableService::IsSeenFrom(const Vector3& place, const Thing& thing, float reach) const {
    auto* sheet = ViewOf<const IUsedFromOneSide>(thing.entity);
    // A sheet cannot be used from behind, so it is not seen from there.
    if (sheet && !sheet->IsTurnedTo(place)) return false;
    bool triggersToo = thing.collider->IsTrigger() && !thing.entity->isDropContainer(); // bodies may cover each other
    // One visible point is enough, so a half-hidden thing still counts. Without a looked-at point
    // the middle is tried twice, which does no harm.
    std::array points{thing.body.center, thing.body.ClosestPoint(place), thing.lookedAt.value_or(thing.body.center)};
    return std::ranges::any_of(points, [&](const Vector3& point) {
        auto seen = SeenAt(place, point, thing.collider->GetTransform(), triggersToo, reach);
        // The spot seen must also be reachable from the thing's own middle. If a wall lies
        // between, BeforeWalls returns another point and the comparison fails.
        return seen && BeforeWalls(thing.body.center, *seen) == *seen; // a part of the thing may stick out of a wall
    });
}

// Lets the player take what a note covers once the note was read: the two boxes have to overlap
// and the note itself has to be in view.
bool DetectInteractableService::IsUnderReadNote(const Thing& thing) const {
    return std::ranges::any_of(things_, [&](const Thing& sheet) {
        return sheet.entity->isNote() && sheet.entity->isInspected() && sheet.body.Intersects(thing.body) &&
               !HasObstacles(eyes_, sheet.body.ClosestPoint(eyes_), sheet.collider->GetTransform());
    });
}

// Walks along the line of sight in half metres and takes the point of the box nearest to each
// step. The result is the smallest angle among those in the picture, or nothing if none is. A
// rayCastDistance_ of 3 gives 7 steps.
std::optional<float> DetectInteractableService::FromCrosshair(const Bounds& body) const {
    constexpr float Step = 0.5f; // metres
    const Camera* camera = camera_.GetCamera();
    Vector3 eye = camera ? camera->GetTransform().Position() : sight_;
    std::optional<float> least;
    for (float way = 0; way <= rayCastDistance_; way += Step) {
        Vector3 nearest = body.ClosestPoint(sight_ + direction_ * way);
        // No angle exceeds 180, so the first point in the picture replaces that start value.
        if (IsInPicture(nearest)) least = std::min(least.value_or(180), Angle(direction_, nearest - eye));
    }
    return least;
}

bool DetectInteractableService::IsInPicture(const Vector3& point) const {
    Camera* camera = camera_.GetCamera();
    auto place = camera ? camera->WorldToViewport(point) : std::nullopt;
    // The point has to lie in front of the camera and between the left and right edges. There is
    // no lower limit for y, so things at the feet still count.
    return place && place->z > 0 && std::abs(place->x - 0.5f) < 0.5f && place->y < 1;
}

// Lets the floor be chosen, but only while the player picks what to move. Detect calls it when no
// thing was found.
bool DetectInteractableService::LookAtFloor() {
    RaycastHit hit;
    if (!IsIn(game_, {GameMode::PreEditPlacement}) ||
        !IsLookOnObject(sight_, direction_, hit, rayCastDistance_, LayerMasks::Floor, Triggers::Ignore) ||
        HasObstacles(sight_, hit.point, hit.object->GetTransform(), false, rayCastDistance_))
        return false;
    AddInteracting(hit.object->GetTransform());
    return true;
}

void DetectInteractableService::AddInteracting(Transform& transform) {
    // The old thing has to be let go before last_ changes, as RemoveInteracting reads it to name
    // the entity. Staying on the same thing sends no removal.
    if (last_ && last_ != &transform) RemoveInteracting();
    if (game_.hasInteractInfo()) game_.ReplaceInteractInfo({}); // the system for the object's type fills it again
    last_ = transform;
    GameEntity* entity = GetEntityByTransform(&transform);
    // A new action is made on each call, also while the same thing stays chosen.
    if (entity && !entity->isIgnoreInteracting()) action_.CreateEntity().AddInteractingWithItem(entity->uid());
}

void DetectInteractableService::RemoveInteracting() {
    // Cleared first, so that the thing loses its advantage in Order and IsInReach even if its
    // entity is gone.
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
    // Without a weapon in hand there is no reach, and the focus is dropped just as when nothing is
    // hit.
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
    // Guns bring their own distance, while all other weapons share one.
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
    // Drops the old target first. RemoveFocusing also clears last_ and hasFocus_, so both are set
    // after it.
    if (last_ != &transform) RemoveFocusing();
    last_ = transform;
    hasFocus_ = true;
    GameEntity* entity = GetEntityByTransform(&transform);
    // Walls and trains have health too, but a red crosshair would tell the player to shoot at them.
    if (entity && !entity->isIgnoreInteracting() && entity->isAi()) player.ReplaceTarget(entity->uid());
    // True for whatever can be hit, even if it did not become the target.
    return true;
}

/// A shot hits if nothing blocks the way to one of the points of the body.
bool DetectTargetService::CanHit(const GameEntity& player, const RaycastHit& hit, float reach) const {
    const Transform& transform = hit.object->GetTransform();
    // LookAtTarget has checked that the look point exists before it calls this.
    Vector3 eyes = player.lookPoint()->Position();
    const GameEntity* enemy = GetEntityByTransform(&transform);
    // At melee distance, or without target points, the way to the spot that was hit decides.
    if (reach <= meleeDistance_ || !enemy || !enemy->hasTargetPoints())
        return !HasObstacles(eyes, hit.point, transform, false, reach);
    // Points that are gone are skipped. If none is left, the enemy cannot be hit.
    return std::ranges::any_of(enemy->targetPoints(),
                               [&](auto& point) { return point && HasLineOfFire(rays_, eyes, point->Position()); });
}

void DetectTargetService::RemoveFocusing() {
    // Does its work once per focus, so Detect may call it on each look that finds nothing.
    if (!std::exchange(hasFocus_, false)) return;
    last_ = nullptr;
    GameEntity* player = game_.playerEntity();
    if (player && player->hasTarget()) player->RemoveTarget();
}

REGISTER_SERVICE(DetectInteractableService)
REGISTER_SERVICE(DetectTargetService)
