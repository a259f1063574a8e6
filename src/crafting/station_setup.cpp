/*
 * Builds the entities behind a station, ties them to its view in the scene and gives it a slot for
 * its products. `InitStations` comes first: it matches views to game entities by index, creates
 * the missing ones and registers those that can be broken. `StationCraftInitService` then makes or
 * completes the craft entity under the same `Uid` and links it to the view, which the game entity
 * must have by then. The slot is added in that step, or by the restore strategy if the station is
 * still broken. The station for crafting by hand skips all this and is created with its slot when
 * the systems start.
 */
#include "crafting/station_setup.h"

#include "crafting/craft_services.h"
#include "crafting/restoration.h"
#include "crafting/station_view.h"
#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "engine/log/log.h"
#include "items/containers.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/game_ecs_systems.h"
#include "model/restorable.h"
#include "model/systems/uid_generator.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

// --- the entity of the game ---

namespace {

// Used for doubled entities as well as doubled views. The index is all that ties a view to its
// entity, so with a double the right pair cannot be told.
[[noreturn]] void FailDoubled(int index) {
    throw std::logic_error(Format("[GameStationInitService] Two stations with index {0}", index));
}

} // namespace

// All restorable stations share this one strategy. It holds a plain reference to `slots`, which
// must therefore outlive every holder of the strategy.
GameStationInitService::GameStationInitService(GameContext& game, ILinkedEntityRepository& linkedEntities,
                                               IRestorableFactory& restorables, IStationSlotService& slots)
    : game_(game), linkedEntities_(linkedEntities), restorables_(restorables),
      strategy_(std::make_shared<StationRestoreStrategy>(slots)) {}

void GameStationInitService::InitStations(const std::vector<Ref<StationView>>& views, Uid ownerUid) {
    // The owner's living stations by index. Destroyed ones are left out, so they neither count as
    // doubles nor get matched to a view.
    std::map<int, GameEntity*> stations;
    for (GameEntity* entity : game_.GetEntitiesWithOwner(ownerUid))
        if (entity->hasStation() && entity->hasIndex() && !entity->isDestroyed() &&
            !stations.emplace(entity->index(), entity).second)
            FailDoubled(entity->index());

    std::set<int> seen;
    for (const Ref<StationView>& view : views) {
        // Empty references and views without a type are skipped, so one bad entry does not stop
        // the set-up of the rest.
        if (!view) continue;
        if (view->stationType == EStationType::None) {
            Log::Error("[GameStationInitService] Station is None: {0}", view->GetObject().Path());
            continue;
        }
        // Without this check, a second view with the same index would find the first one's entity
        // in the map and silently share it.
        if (!seen.insert(view->Index()).second) FailDoubled(view->Index());
        // An unknown index inserts a null here, and the reference stores the new entity in the
        // map. With entities for 1 and 2 and views for 1, 2 and 3, only 3 is created.
        GameEntity*& station = stations[view->Index()];
        if (!station) station = &GameExtensions::CreateStation(game_, view->Index(), view->stationType, ownerUid);
        // Makes it possible to call `InitStations` again: a station that is already set up is not
        // linked or registered twice.
        if (!station->isInitialized()) Init(*view, *station, ownerUid);
    }
}

// The view decides the object type and replaces the one the entity may already have.
void GameStationInitService::Init(StationView& view, GameEntity& station, Uid ownerUid) {
    station.ReplaceObjectType(view.objectType);
    station.isCanBeInteracted(true);
    station.isFurniture(true);
    LinkSceneView(view, station, game_, linkedEntities_);
    station.isInitialized(true);
    if (view.IsRestorable()) restorables_.CreateOrInitExisting(station.uid(), ownerUid, view.objectType, strategy_);
}

// --- the entity that crafts ---

void StationCraftInitService::CreateOrInit(GameEntity& gameStation) {
    Uid uid = gameStation.uid();
    // An existing craft entity is kept with its level and its work. Only a missing one is created,
    // from the owner and type of the game entity.
    CraftStationEntity* station = craftStation_.GetEntityWithUid(uid);
    if (!station)
        station = &CraftStationExtensions::CreateStation(craftStation_, uid, gameStation.owner().Uid,
                                                         gameStation.station().Type);
    CreateOrInit(*station, gameStation);
}

void StationCraftInitService::CreateOrInit(CraftStationEntity& craftStation, GameEntity& gameStation) {
    Uid uid = craftStation.uid();
    if (gameStation.hasObjectType()) craftStation.ReplaceObjectType(gameStation.objectType());
    // Without a restorable entity the station counts as whole. A broken one gets no slot here,
    // which is why `GetStationSlot` returns null for it until the repair.
    const RestorableEntity* broken = restorable_.GetEntityWithUid(uid);
    // A repair that has just ended may already have created the slot.
    if (!craftStation.hasOutcomeSlot() && (!broken || broken->isRestored())) slots_.InitStationSlot(uid);
    // A craft may already be running at this point, and the system that updates its price passes
    // over stations without `Coins`.
    if (craftStation.isInProcessing()) crafts_.InitSpeedUpCoins(craftStation);

    // The view is linked last, so it receives a station that already has its object type and, if
    // whole, its slot.
    auto* view = ViewOf<ICraftStationLinkable>(&gameStation);
    if (!view) throw std::logic_error(Format("[StationCraftInitService] {0} has no view of a station", uid));
    view->Link(craftStation);
}

// --- its slot ---

ContainerItemEntity* StationSlotService::GetStationSlot(Uid stationUid) const {
    // Null also for an unknown `Uid`, so callers need not check the station first.
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    return station && station->hasOutcomeSlot() ? containerItem_.GetEntityWithUid(station->outcomeSlot().SlotUid)
                                                : nullptr;
}

// The station's `Uid` also serves as the `Uid` of its container. Slots for the repair can be in
// the same container and must not be taken for the product slot.
ContainerItemEntity* StationSlotService::TryFindExisting(Uid stationUid) const {
    for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(stationUid))
        if (!item->isRestorableSlot() && !item->isDestroyed()) return item;
    return nullptr;
}

void StationSlotService::InitStationSlot(Uid stationUid) {
    CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    // Not an error: a repair can end before the craft entity exists. `CreateOrInit` then asks for
    // the slot again.
    if (!station) return;
    if (station->station().Type == EStationType::Blueprint)
        return Log::Error("[StationSlotService] Station is blueprint");
    // A station refers to one slot only, so a second would cut it off from the products in the
    // first.
    if (station->hasOutcomeSlot())
        return Log::Error("[StationSlotService] Station already has slot item {0}", station->station().Type);
    // Looking for an existing slot first keeps the items in it. A new one is created only if there
    // is none.
    ContainerItemEntity* slot = TryFindExisting(stationUid);
    if (slot) ContainerItemExtensions::InitStationSlot(*slot);
    else slot = &ContainerItemExtensions::CreateStationSlot(containerItem_, stationUid);
    station->AddOutcomeSlot(slot->uid());
}

namespace CraftStationExtensions {

namespace {

// Shared by both kinds of station. Level 1 is the start from which upgrades count.
CraftStationEntity& InternalCreateStation(CraftStationContext& context, Uid uid, EStationType type) {
    CraftStationEntity& station = context.CreateEntity();
    station.AddUid(uid);
    station.AddStation(type);
    station.AddLevel(1);
    return station;
}

} // namespace

// Takes a new `Uid`, as there is no `GameEntity` to share one with.
CraftStationEntity& CreateBlueprintStation(CraftStationContext& context) {
    CraftStationEntity& station = InternalCreateStation(context, UidGenerator::Next(), EStationType::Blueprint);
    station.isBlueprint(true);
    return station;
}

// `uid` must be that of the `GameEntity`, since the two entities find each other only by it.
CraftStationEntity& CreateStation(CraftStationContext& context, Uid uid, Uid ownerUid, EStationType type) {
    CraftStationEntity& station = InternalCreateStation(context, uid, type);
    station.AddOwner(ownerUid);
    return station;
}

} // namespace CraftStationExtensions

namespace {

/// The player's hands are an invisible station.
struct BlueprintInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        CraftStationEntity& station = CraftStationExtensions::CreateBlueprintStation(craftStation_);
        // The slot is added directly because `InitStationSlot` refuses blueprint stations.
        station.AddOutcomeSlot(ContainerItemExtensions::CreateBlueprintSlot(containerItem_, station.uid()).uid());
    }

    CraftStationContext& craftStation_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
REGISTER_GAME_SYSTEM(BlueprintInitializeSystem)

} // namespace

REGISTER_MATCH_SERVICE(GameStationInitService)
REGISTER_MATCH_SERVICE(StationCraftInitService)
REGISTER_MATCH_SERVICE(StationSlotService)
