/*
 * Decides what can stand where on the grids of construction containers, and turns a type and a
 * cell into a finished construction. A question about a cell first finds the container that has
 * it, the given one or an attached one, and then the occupant in that container's map. Support is
 * worked out from the occupants on each request and is not stored, so the map must be up to date
 * before anyone asks. For creation, the factory makes the entity and picks the first fitting
 * constructor, whose `Complete` adds the shared parts around its own `InternalConstruct`.
 */
#include "building/constructions_service.h"

#include "building/construction_place_utils.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/scene/transform.h"
#include "engine/streams/call.h"
#include "items/container_settings.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/components/constructions_map.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/systems/uid_generator.h"
#include "world/game_extensions.h"
#include "world/presentation.h"

using namespace ConstructionPlaceVectorExtensions;

namespace {

Quaternion RotationOf(const GameEntity& entity) { return entity.hasRotation() ? entity.rotation() : Quaternion(); }

// Bounds and place are both relative to the container, so no transform is needed. A container
// without bounds has no cells.
bool HasCell(const GameEntity& container, const ConstructionPlace& place) {
    return container.hasBounds() && container.bounds().Contains(ToVector3(place));
}

/// The deck of a carriage counts as a floor.
bool IsDeck(const GameEntity& container, const ConstructionPlace& place) {
    // A container on the ground has no deck: there, the lowest storey needs a real floor before
    // anything can stand on it.
    return !container.isOnGround() && place.y == 0 && place.IsFloor() && HasCell(container, place);
}

std::string_view WhatItNeeds(ESectionType section) {
    switch (section) {
    case ESectionType::Wall: return "A wall needs a floor beside it";
    case ESectionType::Floor: return "There is nothing to hold it up";
    default: return "It needs a floor to stand on";
    }
}

/// Traps are placed like floors, but support nothing.
bool IsTrap(const ConstructionSettingVo& setting) {
    // A trap has no mark of its own. A floor whose `supportType` is exactly `Pillar` is taken for
    // one, so a new floor with that setting would no longer count in `IsFloor` or `IsBarred`.
    return setting.sectionType == ESectionType::Floor && setting.supportType == ESectionType::Pillar;
}

bool IsRealFloor(const ConstructionSettingVo& setting) {
    return setting.sectionType == ESectionType::Floor && !IsTrap(setting);
}

bool IsGroundFloor(const ConstructionSettingVo& setting, const ConstructionPlace& place) {
    return IsRealFloor(setting) && place.y == 0;
}

std::string_view WhatIsInTheWay(const ConstructionSettingVo& setting, const ConstructionSettingVo& occupant,
                                const ConstructionPlace& place) {
    // Only a real floor on storey 0 gets a special text. A second floor in its cell gets the hint
    // about the roof; a trap, which is also of the floor section, is told that it needs bare
    // ground.
    if (!IsGroundFloor(occupant, place)) return "There is something there already";
    return IsRealFloor(setting) ? "There is a floor there. Look up to build a roof" : "It needs bare ground";
}

// Checks the shape of the cell only, not its support. A `section` with two flags set matches no
// case and throws, so a construction must have exactly one section.
bool IsValidPlace(ESectionType section, const ConstructionPlace& place) {
    switch (section) {
    case ESectionType::None:
    case ESectionType::Stairs: return place.IsFurniture();
    case ESectionType::Floor: return place.IsFloor();
    case ESectionType::Wall: return place.IsWall();
    case ESectionType::Pillar: throw std::logic_error("[ConstructionsService] Pillars cannot be built");
    }
    throw std::invalid_argument("[ConstructionsService] sectionType");
}

} // namespace

// A container on the ground must have an owner; for any other, the player entity must exist.
Uid OwnerOfWhatStandsOn(const GameEntity& container, const GameContext& game) {
    return container.isOnGround() ? container.owner().Uid : game.playerEntity()->uid();
}

static bool IsBuiltOn(GameContext& game, const Vector3& place, Call<bool(const GameEntity& piece)> counts) {
    constexpr float HalfTile = 1.5f, Trunk = 0.5f; // metres
    using M = GameMatcher;
    for (const GameEntity* ground : game.GetGroup(M::AllOf(M::ConstructionContainer(), M::OnGround(), M::Position())))
        for (const GameEntity* piece : game.GetEntitiesWithParent(ground->uid())) {
            if (!piece->hasPlace() || !counts(*piece)) continue;
            // The position of the container is added without its rotation, so ground containers
            // count as unturned. Height is ignored: a piece on an upper storey counts like one on
            // the ground. With a limit of 1.5 + 0.5 = 2 m on each axis, a piece at x = 10 covers
            // points between x = 8 and x = 12 if z is as near.
            Vector3 way = ground->position() + ToVector3(piece->place()) - place;
            if (std::max(std::abs(way.x), std::abs(way.z)) < HalfTile + Trunk) return true;
        }
    return false;
}

bool IsBuiltOn(GameContext& game, const Vector3& place) {
    return IsBuiltOn(game, place, [](const GameEntity&) { return true; });
}

// Looks up the settings of the pieces it tests, so a placed piece whose type has no row makes this
// throw.
bool IsBarred(GameContext& game, const IConstructionsBase& constructions, const Vector3& place) {
    return IsBuiltOn(game, place,
                     [&](const GameEntity& piece) { return !IsTrap(constructions.Get(piece.objectType())); });
}

GameEntity* ConstructionsService::GetClosestContainer() const {
    const GameEntity* player = game_.playerEntity();
    if (!player || !player->hasPosition()) return nullptr;
    GameEntity* closest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (GameEntity* container :
         game_.GetGroup(GameMatcher::AllOf(GameMatcher::ConstructionContainer()).NoneOf(GameMatcher::Destroyed()))) {
        if (!container->hasTransform() || !container->hasBounds()) continue;
        Vector3 local = container->transform()->InverseTransformPoint(player->position());
        const Bounds& bounds = container->bounds();
        if (!bounds.Contains(local)) continue;
        float distance = (local - bounds.center).SqrMagnitude();
        // Distance decides only between two containers of the same sort. If the closest so far is
        // on the ground, a deck replaces it even from farther away; if the closest is a deck, the
        // ground cannot replace it. The order in which the group lists them therefore does not
        // matter here.
        bool isBetter = closest && closest->isOnGround() != container->isOnGround()
                            ? closest->isOnGround() // on a deck, players build there and not on the ground below
                            : distance <= least;
        if (!isBetter) continue;
        closest = container;
        least = distance;
    }
    return closest;
}

const ConstructionSettingVo& ConstructionsService::SettingOf(const GameEntity& construction) const {
    return constructions_.Get(construction.objectType());
}

bool ConstructionsService::IsFloor(const GameEntity& entity) const { return IsRealFloor(SettingOf(entity)); }

std::optional<FindContainerResult> ConstructionsService::Find(GameEntity& container,
                                                              const ConstructionPlace& place) const {
    // The container's own cells come first; neighbours are asked only for places outside its
    // bounds.
    if (HasCell(container, place)) return FindContainerResult{&container, place};
    return attached_.Find(container, place);
}

// `place` is in the grid of `container`, but the occupant can belong to an attached container.
// Null means that no container has the cell, that the container has no map, or that no entity is
// found for the cell.
GameEntity* ConstructionsService::Occupant(GameEntity& container, const ConstructionPlace& place) const {
    auto found = Find(container, place);
    if (!found || !found->ContainerEntity->hasConstructionsMap()) return nullptr;
    return game_.GetEntityWithUid(found->ContainerEntity->constructionsMap().GetAttachedObject(found->LocalPlace));
}

bool ConstructionsService::HasSupportObject(GameEntity& container, const ConstructionSettingVo& setting,
                                            const ConstructionPlace& place, int rotationPlace,
                                            std::optional<Uid> ignored) const {
    // A support point is only a candidate. What stands there must also list `place` among the
    // cells that it supports, turned as it is now, so the question is asked from both sides.
    for (const ConstructionPlace& point :
         ConstructionPlaceUtils::GetSupportPoints(setting.sectionType, place, rotationPlace)) {
        std::vector<ConstructionPlace> carried;
        // An empty `ignored` equals no uid, so then every carrier counts.
        if (const GameEntity* carrier = Occupant(container, point); carrier && carrier->uid() != ignored) {
            const ConstructionSettingVo& other = SettingOf(*carrier);
            // The sections are bit flags: a carrier for floors and walls has 2 | 4 = 6, and 6 & 4
            // is not zero, so a wall passes. For stairs, 6 & 16 is 0, and `carried` stays empty.
            if (static_cast<int>(other.supportType) & static_cast<int>(setting.sectionType))
                carried = ConstructionPlaceUtils::GetSupportedPointsBySection(
                    other.sectionType, point, setting.sectionType, RotationOf(*carrier));
        }
        // This also catches an ignored carrier: if a floor that lies on the deck is being moved,
        // the things on it can still rest on the deck itself.
        if (carried.empty() && IsDeck(container, point)) // the deck supports things even below a trap
            carried =
                ConstructionPlaceUtils::GetSupportedPointsBySection(ESectionType::Floor, point, setting.sectionType, 0);
        if (std::ranges::find(carried, place) != carried.end()) return true;
    }
    // Reached when no support point helped. Anything of the floor section, traps included, may lie
    // on storey 0 without a carrier; all other sections are refused.
    return setting.sectionType == ESectionType::Floor && place.y == 0; // on the ground
}

bool ConstructionsService::StaysUp(GameEntity& container, const GameEntity& construction,
                                   std::optional<Uid> without) const {
    const ConstructionSettingVo& setting = SettingOf(construction);
    const ConstructionPlace& place = construction.place();
    // The entity stores a quaternion, but support is calculated in steps, so the rotation is
    // converted back first. `without` names a construction that is treated as if it were already
    // gone.
    int turn = ConstructionPlaceUtils::GetRotationFromQuaternion(setting.sectionType, place, RotationOf(construction));
    return HasSupportObject(container, setting, place, turn, without);
}

bool ConstructionsService::CanBuild(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                                    int rotationPlace, FindContainerResult& result,
                                    std::optional<Uid> selfObjectUid) const {
    const ConstructionSettingVo& setting = constructions_.Get(objectType);
    auto found = Find(containerEntity, place);
    // `result` is overwritten in any case, so nothing from an earlier call remains in it. The
    // tests below run from the most basic reason to the most specific, and the first that fails
    // gives the text.
    result = found.value_or(FindContainerResult());
    const GameEntity* occupant = Occupant(containerEntity, place);
    if (!found) result.WhyNot = "Nothing can be built here";
    else if (occupant && occupant->uid() != selfObjectUid) {
        result.WhyNot = WhatIsInTheWay(setting, SettingOf(*occupant), place);
        // The occupant is reported only if it is not a ground floor, so a null `Occupant` does not
        // mean that the cell is free.
        if (!IsGroundFloor(SettingOf(*occupant), place)) result.Occupant = occupant;
    } else if (!IsValidPlace(setting.sectionType, place) ||
               !HasSupportObject(containerEntity, setting, place, rotationPlace, selfObjectUid))
        result.WhyNot = WhatItNeeds(setting.sectionType);
    // An empty text is the sign of success, so each new reason for refusal must set `WhyNot`.
    return result.WhyNot.empty();
}

bool ConstructionsService::CanMove(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                                   const Quaternion& rotation) const {
    const ConstructionSettingVo& setting = constructions_.Get(objectType);
    // The construction is looked up by its cell, so `place` must be where it stands now and not
    // where it will go. If nobody is there, no carrier is ignored below.
    const GameEntity* self = Occupant(containerEntity, place);
    auto itself = self ? std::optional(self->uid()) : std::nullopt;
    return std::ranges::none_of(
        ConstructionPlaceUtils::GetSupportedPointsBySection(setting.sectionType, place, setting.supportType, rotation),
        [&](const ConstructionPlace& point) {
            const GameEntity* carried = Occupant(containerEntity, point);
            // `hasPlace` comes before `StaysUp`, which reads the place without a check.
            return carried && carried->hasPlace() && !StaysUp(containerEntity, *carried, itself);
        });
}

bool ConstructionsService::StaysUp(const GameEntity& constructionEntity) const {
    GameEntity* container = ParentOf(game_, constructionEntity);
    // Without a parent container there is no grid to fall from, so the answer is true.
    return !container || StaysUp(*container, constructionEntity);
}

void ConstructionsService::ConstructionDestroyed(GameEntity& constructionEntity) {
    // Requested before the early return, so the surfaces are rebaked even if the container is gone
    // or has no map.
    action_.CreateEntity().AddRebakeAllSurfaces(GameEntityExtensions::GetPosition(constructionEntity));
    GameEntity* container = ParentOf(game_, constructionEntity);
    if (!container || container->isDestroyed() || !container->hasConstructionsMap() || !constructionEntity.hasPlace())
        return;
    ConstructionPlace place = constructionEntity.place();
    // Removed before the neighbours are tested: `StaysUp` looks for carriers in this map and would
    // otherwise still find the destroyed one. That is why no uid to ignore is passed below.
    Silently(container->constructionsMap()).Remove(place);
    constructionEntity.isNoSupport(true);

    // All bits of -1 are set, so every section matches. Whether a piece really falls is decided by
    // `StaysUp`, not by this filter.
    constexpr auto Everything = static_cast<ESectionType>(-1);
    for (const ConstructionPlace& point : ConstructionPlaceUtils::GetSupportedPointsBySection(
             SettingOf(constructionEntity).sectionType, place, Everything, RotationOf(constructionEntity))) {
        GameEntity* carried = Occupant(*container, point);
        // Goes one step only. What rests on a piece marked here is not visited, and keeps its
        // support as long as that piece is in the map.
        if (carried && carried->hasPlace() && !StaysUp(*container, *carried)) carried->isNoSupport(true);
    }
}

std::optional<FindContainerResult> AttachedContainerService::Find(const GameEntity& fromContainerEntity,
                                                                  const ConstructionPlace& placePosition) {
    if (!fromContainerEntity.hasAttachedEntities() || !fromContainerEntity.hasPosition()) return {};
    // The numbers of the place are added as they are, and rotation is not applied. With containers
    // at x = 10 and x = 22, the place x = 13 is 23 in the world and 1 in the neighbour.
    Vector3 world = fromContainerEntity.position() + AsVector3(placePosition);
    std::optional<FindContainerResult> closest;
    float least = std::numeric_limits<float>::max();
    for (Uid uid : fromContainerEntity.attachedEntities()) {
        GameEntity* container = game_.GetEntityWithUid(uid);
        if (!container || !container->hasPosition() || !container->hasBounds()) continue;
        Vector3 local = world - container->position();
        // If several neighbours contain the point, the one whose origin is nearest to it wins.
        if (!container->bounds().Contains(local) || local.SqrMagnitude() >= least) continue;
        closest = FindContainerResult{container, AsPlace(local)};
        least = local.SqrMagnitude();
    }
    return closest;
}

// --- creation ---

IConstructor& FurnitureFactory::ConstructorOf(EObjectType objectType) const {
    ObjectGroupType group = objects_.GetObject(objectType).objectGroup;
    // The three constructors in this file exclude one another by group and type, so their order
    // does not matter. A new one that overlaps with them would make it matter.
    for (IConstructor* constructor : constructors_)
        if (constructor->CanConstruct(group, objectType)) return *constructor;
    throw std::logic_error(Format("[FurnitureFactory] Failed create entity for: {0}", objectType));
}

GameEntity& FurnitureFactory::Create(GameEntity& containerEntity, EObjectType objectType,
                                     const ConstructionPlace& place, const Quaternion& rotation) {
    // The constructor and the health are looked up before the entity exists, so a type that lacks
    // either throws without leaving a half-made entity behind.
    IConstructor& constructor = ConstructorOf(objectType);
    auto health = static_cast<float>(constructions_.Get(objectType).health);
    GameEntity& construction = game_.CreateEntity();
    construction.AddUid(UidGenerator::Next());
    construction.AddObjectType(objectType);
    construction.AddPlace(place);
    construction.AddRotation(rotation);
    construction.AddHealth(health);
    constructor.Complete(containerEntity, construction);
    return construction;
}

void FurnitureFactory::Restore(GameEntity& containerEntity, GameEntity& construction) {
    // The choice of the constructor is inside the `try` as well, so a saved type that no
    // constructor accepts is logged like one that a table lacks.
    try {
        ConstructorOf(construction.objectType()).Complete(containerEntity, construction);
    } catch (const std::exception& fault) { // affects one type only; the others are still built
        Log::Warning("[FurnitureFactory] {0} cannot be built, and stays in the save: {1}", construction, fault.what());
    }
}

void AConstructor::Complete(GameEntity& containerEntity, GameEntity& construction) {
    // A construction on the train belongs to the player, any other to its location, with contents and products.
    construction.ReplaceOwner(OwnerOfWhatStandsOn(containerEntity, game_));
    // If a table lacks the type, this throws: nothing is built, and everything stays in the save.
    templates_.Get(construction.objectType());
    // Read before `InternalConstruct`, so that a missing row throws before any component is added.
    // Only the maximum comes from the table here; the current health is left alone, so a restored
    // construction keeps its damage.
    auto health = static_cast<float>(constructions_.Get(construction.objectType()).health);
    InternalConstruct(construction);
    construction.AddPermanentMaxHealth(health);
    construction.AddParent(containerEntity.uid());
    construction.isInstantiate(true);
    construction.isFurniture(true);
    construction.isAimable(true);
}

bool ChestConstructor::CanConstruct(ObjectGroupType groupType, EObjectType objectType) const {
    return groupType == ObjectGroupType::Station && objectType == EObjectType::Chest;
}

void ChestConstructor::InternalConstruct(GameEntity& construction) {
    const ContainerSettings& settings = chests_.GetSettingsByType(construction.objectType());
    construction.isChest(true);
    construction.isCanBeInteracted(true);
    // Chest and container share one uid, which is how the contents are found again. Without this
    // return, a restored chest would get a second container under the same uid.
    if (container_.GetEntityWithUid(construction.uid())) return; // the container came from a save
    // `Complete` has set the owner by now, so the container gets the same owner as the chest.
    ContainerEntity& container = ContainerExtensions::CreateChest(
        container_, construction.uid(), construction.objectType(),
        construction.hasOwner() ? std::optional(construction.owner().Uid) : std::nullopt);
    container.AddContainerSettings(settings);
    container.AddCapacity(settings.startCapacity);
}

bool InteractableConstructor::CanConstruct(ObjectGroupType groupType, EObjectType objectType) const {
    return groupType == ObjectGroupType::Station && objectType != EObjectType::Chest;
}

void InteractableConstructor::InternalConstruct(GameEntity& construction) {
    construction.AddStation(stations_.GetStationSetting(construction.objectType()).stationType);
    construction.isCanBeInteracted(true);
}

// Structures need no parts of their own: the empty `InternalConstruct` of the base class is
// enough.
bool StructureConstructor::CanConstruct(ObjectGroupType groupType, EObjectType) const {
    return groupType == ObjectGroupType::Structure;
}

REGISTER_MATCH_SERVICE(AttachedContainerService)
REGISTER_SERVICE(ChestConstructor)
REGISTER_MATCH_SERVICE(ConstructionsService)
REGISTER_MATCH_SERVICE(FurnitureFactory)
REGISTER_SERVICE(InteractableConstructor)
REGISTER_SERVICE(StructureConstructor)
