/*
 * Copies the entities of a location into a `LocationState` and creates them again from it. Writing
 * selects entities with a matcher and a filter for each list, and leaves out what belongs to the
 * player or to an owner that is gone. Reading works on its own corrected copy, takes the items in
 * portions, and adds the flags and components that are set on loading rather than taken from the
 * state. The location itself comes last, because a state without its `Uid` ends the reading there.
 */
#include "engine/container/named_services.h"
#include "engine/time/date_time.h"
#include "items/loot.h"
#include "items/object_settings.h"
#include "model/attribute_point.h"
#include "model/components/constructions_map.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/mission_trigger.h"
#include "model/records/object_type.h"
#include "model/restorable.h"
#include "model/systems/uid_generator.h"
#include "places/location_settings.h"
#include "saves/entity_access.h"
#include "saves/item_places.h"
#include "saves/limits.h"
#include "saves/state_access.h"
#include "world/location_parts.h"

namespace {

using namespace EntityAccess;

struct LocationStateAccess final : Implements<ILocationStateAccess> {
    void WriteState(LocationState& state) override {
        using M = GameMatcher;
        // One reading of the clock serves both the restorables and the craft stations, so they are
        // written against the same moment.
        EndsAnew endsAnew{dateTime_.UtcNow().ToUnixTimeSeconds()};
        ItemPlaces places(container_, containerItem_, game_);
        // `places` keeps out items that belong to the player's save and those in drop containers,
        // which get `None`.
        WriteAll(containerItem_, ContainerItemMatcher::ObjectType().NoneOf(ContainerItemMatcher::NonSerializable()),
                 state.ContainerItems, [&](auto& item) { return places.Of(item) == ESavePlace::Location; });
        WriteAll(game_, M::Door().NoneOf(M::Place()), state.Doors, All);
        WriteAll(game_, M::Loot().NoneOf(M::NonSerializable()), state.Loots, All);
        WriteAll(game_, M::Resource(), state.Resources, All);
        WriteAll(game_, M::Blockage().NoneOf(M::NonSerializable()), state.Blockages, All);

        // Objects whose owner no longer exists are not saved.
        auto ownedBy = [this](auto& thing, auto isOwner) {
            // A thing without an owner passes before `isOwner` is asked. One whose owner cannot be
            // found is refused.
            if (!thing.hasOwner()) return true;
            const GameEntity* owner = game_.GetEntityWithUid(thing.owner().Uid);
            return owner && isOwner(*owner);
        };
        // Keeps things without an owner and things of an existing owner other than the player.
        auto isNotPlayers = [&](auto& thing) { return ownedBy(thing, [](auto& owner) { return !owner.isPlayer(); }); };
        WriteAll(
            restorable_, RestorableMatcher::Uid(), state.Restorables,
            [&](auto& restorable) { return ownedBy(restorable, [](auto& owner) { return owner.isLocation(); }); },
            endsAnew);
        WriteAll(game_, M::AllOf(M::Station(), M::Index()), state.GameStations, isNotPlayers);
        WriteAll(craftStation_,
                 CraftStationMatcher::AllOf(CraftStationMatcher::Uid(), CraftStationMatcher::Station())
                     .NoneOf(CraftStationMatcher::Blueprint()),
                 state.CraftStations, isNotPlayers, endsAnew);
        WriteAll(missionTrigger_, MissionTriggerMatcher::MissionId(), state.MissionTriggers, All);
        WriteOne(game_, M::Location(), state.Location);
        // Follows `WriteOne`, which fills the rest of `state.Location`, because this value is
        // worked out from the game and item contexts.
        state.Location.LeftInBoxes = LeftInBoxes(game_, containerItem_);
        WriteAll(game_, Constructions(), state.Constructions, isNotPlayers);
        WriteAll(container_, ContainerMatcher::AllOf(ContainerMatcher::Uid(), ContainerMatcher::Chest()), state.Chests,
                 isNotPlayers);
    }

    void ReadState(const LocationState& saved) override { ReadGradually(saved).Finish(); }
    Gradual ReadGradually(const LocationState& saved) override {
        // The copy lives in the coroutine, so the spans into it stay valid across the rests, and
        // the caller's state is not changed.
        LocationState state = WithIdentityOfItsOwn(saved);
        auto loaded = [](auto& entity) { entity.isLoaded(true); };
        constexpr size_t FewMilliseconds = 4000;
        std::span<const ContainerItemState> items = state.ContainerItems;
        while (!items.empty()) {
            // Takes at most 4000 items before each rest: 9000 items are read as 4000, 4000 and
            // 1000. An empty list skips the loop and its rests.
            auto next = items.first(std::min(items.size(), FewMilliseconds));
            items = items.subspan(next.size());
            ReadAll(containerItem_, next, loaded, All);
            co_await Gradual::Rest();
        }
        // From here on there is no further rest, so the remaining lists and the location are read
        // in one step.
        ReadAll(
            game_, state.Doors,
            [](auto& door) {
                door.AddDoor(EDoorType::Default);
                door.AddObjectType(EObjectType::Door);
                door.isCanBeInteracted(true);
            },
            All);
        ReadAll(
            game_, state.Loots,
            [this](auto& loot) {
                loot.isLoot(true);
                loot.isInstantiate(true);
                loot.isCanBeInteracted(true);
                // The type is optional in a save, so it is checked before it is looked up.
                loot.isFurniture(loot.hasObjectType() && IsFurniture(loot.objectType()));
            },
            All);
        ReadAll(
            game_, state.Resources,
            [this](auto& resource) {
                resource.isResource(true);
                resource.isLoaded(true);
                // Relies on the filter below, which lets through only resources that have
                // settings. Without it, this pointer could be null.
                resource.AddRespawnTime(SettingsOf(resource.objectType())->respawnTime);
                resource.isInstantiate(true);
                // A resource is growing if it has a countdown or its durability is used up. With
                // durability 0 and no countdown it is hidden and waits for its respawn; with a
                // countdown it is hidden but not pending; with durability 5 and no countdown it is
                // visible and usable.
                bool grows = resource.hasCountdown() || (resource.hasDurability() && resource.durability() <= 0);
                resource.isInvisible(grows);
                resource.isCanBeInteracted(!grows);
                resource.isPendingRespawn(grows && !resource.hasCountdown()); // appears when the player does not look
            },
            [this](auto& resource) {
                // A missing type is treated as `None`, so it goes through the same lookup and is
                // refused if that has no settings.
                auto type = resource.ObjectType.value_or(EObjectType::None);
                bool isKnown = SettingsOf(type);
                if (!isKnown) Log::Error("[LocationStateAccess] There is no resource {0} here any more", type);
                return isKnown;
            });
        ReadAll(
            game_, state.Blockages,
            [](auto& blockage) {
                blockage.isBlockage(true);
                blockage.isLoaded(true);
            },
            All);
        ReadAll(restorable_, state.Restorables, loaded, All);
        ReadAll(game_, state.GameStations, loaded, All);
        ReadAll(craftStation_, state.CraftStations, loaded, All);
        ReadAll(
            missionTrigger_, state.MissionTriggers, [](auto& trigger) { trigger.AddUid(UidGenerator::Next()); }, All);
        ReadAll(game_, state.Constructions, loaded, All); // another system places them when the ground is ready
        ReadAll(
            container_, state.Chests,
            [](auto& chest) {
                chest.isChest(true);
                chest.isLoaded(true);
            },
            All);
        if (!state.Location.Uid) co_return; // saved before locations had a `Uid`
        ReadOne(game_, state.Location, [](auto& location) {
            location.isLocation(true);
            location.isLoaded(true);
        });
    }

    /// Corrects a location that was saved with the player's `Uid`.
    LocationState WithIdentityOfItsOwn(LocationState state) const {
        // Needs the player's entity to be there already. Without it, or if the identities differ,
        // the state is returned as it came.
        auto* player = attributePoint_.playerEntity();
        if (!player || !player->hasUid() || state.Location.Uid != player->uid()) return state;
        Log::Error("[LocationStateAccess] The location was saved with the player's Uid");
        Uid fresh = UidGenerator::Next();
        // Replaces the identity in the whole state, not just in the location, so that references
        // stay in step. If the player is 12 and `fresh` is 90, a location 12 and a restorable with
        // owner 12 both become 90, and the restorable still finds its owner.
        EachValue(&state, TypeOf<LocationState>(), [&](std::string_view, void* value, const TypeInfo& type) {
            if (&type == &TypeOf<Uid>() && *static_cast<Uid*>(value) == player->uid())
                *static_cast<Uid*>(value) = fresh;
        });
        return state;
    }
    /// Whether the loot is a construction, such as barbed wire.
    bool IsFurniture(EObjectType type) const {
        // A type without a row in the settings does not count as furniture.
        const ObjectSettingVo* settings = FindRow(objects_.AllObjects(), &ObjectSettingVo::type, type);
        return settings && settings->objectGroup == ObjectGroupType::Structure;
    }
    const LocationResourceVo* SettingsOf(EObjectType resource) const {
        // Returns null if there is no current location, if the location has no settings, or if
        // they do not list the resource. Callers must check for this.
        auto view = location_.Value();
        auto* settings = view ? locations_.TryGetSettings(view->LocationType()) : nullptr;
        return settings ? FindRow(settings->locationResources, &LocationResourceVo::objectType, resource) : nullptr;
    }

    AttributePointContext& attributePoint_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    CraftStationContext& craftStation_ = Need();
    GameContext& game_ = Need();
    MissionTriggerContext& missionTrigger_ = Need();
    RestorableContext& restorable_ = Need();
    ILocationSettingsBase& locations_ = Need();
    IObjectsSettingBase& objects_ = Need();
    ILocationViewHolder& location_ = Need();
    IDateTimeService& dateTime_ = Need();
};
REGISTER_MATCH_SERVICE(LocationStateAccess)

} // namespace
