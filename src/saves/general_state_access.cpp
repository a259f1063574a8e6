#include "engine/container/named_services.h"
#include "engine/time/date_time.h"
#include "items/container_settings.h"
#include "missions/mission_graph.h"
#include "model/attribute.h"
#include "model/attribute_point.h"
#include "model/buff.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_completed.h"
#include "model/perk.h"
#include "model/quest.h"
#include "model/restorable.h"
#include "model/systems/uid_generator.h"
#include "model/travel.h"
#include "player/progress/perk_settings.h"
#include "saves/entity_access.h"
#include "saves/item_places.h"
#include "saves/state_access.h"
#include "vitals/buff_model.h"

#include <any>

namespace {

using namespace EntityAccess;

struct GeneralStateAccess final : Implements<IGeneralStateAccess> {
    void WriteState(GeneralState& state) override {
        // After a match the contexts are empty, and a save would take everything from the player.
        if (!game_.playerEntity()) throw std::logic_error("There is no player to save");
        EndsAnew endsAnew{dateTime_.UtcNow().ToUnixTimeSeconds()};
        WriteOne(container_, ContainerMatcher::Inventory(), state.Inventory);
        if (state.Inventory.Capacity) *state.Inventory.Capacity -= SlotsOfWornThings();
        WriteOne(container_, ContainerMatcher::Equipment(), state.Equipment);
        WriteOne(container_, ContainerMatcher::Inbox(), state.Inbox);
        WriteOne(attribute_, AttributeMatcher::Player(), state.PlayerAttributes);
        if (game_.isPlayerKnocked()) state.PlayerAttributes.Health = 0; // 0: the next match starts with full health
        ItemPlaces places(container_, containerItem_, game_);
        WriteAll(containerItem_, ContainerItemMatcher::ObjectType().NoneOf(ContainerItemMatcher::NonSerializable()),
                 state.ContainerItems, [&](auto& item) { return places.Of(item) == ESavePlace::Player; });
        WriteOne(environment_, EnvironmentMatcher::Environment(), state.Environment);
        WriteOne(attributePoint_, AttributePointMatcher::Player(), state.AttributePoint);
        WriteOne(travel_, TravelMatcher::Traveler(), state.Traveler, endsAnew);
        WriteAll(perk_, PerkMatcher::AllOf(PerkMatcher::PerkType(), PerkMatcher::Level()), state.Perks, All);
        auto counts = [this](EMissionId id) {
            return IsKnown(id) && graphs_.GetMissionType(id) != EMissionType::Tutorial;
        };
        WriteAll(mission_, MissionMatcher::MissionId(), state.Missions,
                 [&](auto& mission) { return counts(mission.missionId()); });
        WriteAll(missionCompleted_, MissionCompletedMatcher::MissionId(), state.MissionsCompleted,
                 [&](auto& mission) { return counts(mission.missionId()); });
        WriteAll(quest_, QuestMatcher::InMission(), state.Quests,
                 [&](auto& quest) { return counts(quest.inMission().MissionId); });

        auto isPlayers = [this](auto& thing) {
            const GameEntity* owner = thing.hasOwner() ? game_.GetEntityWithUid(thing.owner().Uid) : nullptr;
            return owner && owner->isPlayer();
        };
        WriteAll(craftStation_,
                 CraftStationMatcher::AllOf(CraftStationMatcher::Uid(), CraftStationMatcher::Station())
                     .NoneOf(CraftStationMatcher::Blueprint()),
                 state.CraftStations, isPlayers, endsAnew);
        WriteAll(restorable_, RestorableMatcher::Uid(), state.Restorables, isPlayers, endsAnew);
        WriteAll(game_, GameMatcher::AllOf(GameMatcher::Station(), GameMatcher::Index()), state.GameStations,
                 isPlayers);
        WriteAll(container_, ContainerMatcher::AllOf(ContainerMatcher::Uid(), ContainerMatcher::Chest()), state.Chests,
                 isPlayers);
        WriteAll(game_, Constructions(), state.Constructions, isPlayers);
    }

    void ReadState(const GeneralState& state) override {
        auto loaded = [](auto& entity) { entity.isLoaded(true); };
        // An old save may lack one of these containers. Then a new one is created.
        if (state.Inventory.Uid)
            ReadOne(container_, state.Inventory, [this](auto& container) {
                container.AddContainerSettings(inventorySettings_.ContainerSettings());
                container.AddName("inventory");
                container.isInventory(true);
            });
        if (state.Equipment.Uid)
            ReadOne(container_, state.Equipment, [](auto& container) {
                container.AddName("equipment");
                container.isEquipment(true);
            });
        if (state.Inbox.Uid)
            ReadOne(container_, state.Inbox, [](auto& container) {
                container.AddContainerSettings({});
                container.AddName("inbox");
                container.isInbox(true);
            });
        auto player = [](auto& entity) {
            entity.isPlayer(true);
            entity.isLoaded(true);
        };
        ReadOne(attribute_, state.PlayerAttributes, player);
        ReadAll(containerItem_, state.ContainerItems, loaded, All);
        ReadOne(environment_, state.Environment, [](auto& environment) {
            environment.isEnvironment(true);
            environment.isLoaded(true);
        });
        AttributePointState points = state.AttributePoint;
        if (!points.Uid) points.Uid = state.Inventory.Owner ? *state.Inventory.Owner : UidGenerator::Next();
        ReadOne(attributePoint_, points, player);
        ReadOne(travel_, state.Traveler, [](auto& traveler) {
            traveler.isTraveler(true);
            traveler.isTraveling(traveler.hasTimestamp());
        });
        ReadAll(perk_, state.Perks, Nothing,
                [this](auto& perk) { return perk.PerkType && perks_.Get(*perk.PerkType); });

        auto numbered = [](auto& entity) { entity.AddUid(UidGenerator::Next()); };
        auto isKnown = [this](auto& mission) { return mission.MissionId && IsKnown(*mission.MissionId); };
        ReadAll(mission_, state.Missions, numbered, isKnown);
        ReadAll(missionCompleted_, state.MissionsCompleted, numbered, isKnown);
        ReadAll(
            quest_, state.Quests,
            [&](auto& quest) {
                numbered(quest);
                quest.AddQuestParams({});
            },
            [this](auto& quest) { return quest.InMission && IsKnown(*quest.InMission); });
        ReadAll(game_, state.Constructions, loaded, All);
        ReadAll(craftStation_, state.CraftStations, loaded, All);
        ReadAll(restorable_, state.Restorables, loaded, All);
        ReadAll(game_, state.GameStations, loaded, All);
        ReadAll(
            container_, state.Chests,
            [](auto& chest) {
                chest.isChest(true);
                chest.isLoaded(true);
            },
            All);
    }

    /// Returns the slots that equipment adds. They are not saved, because the equipment adds them again after loading.
    int SlotsOfWornThings() const {
        int slots = 0;
        for (BuffEntity* buff : buff_.GetGroup(BuffMatcher::BuffModel()))
            if (auto* bonus = dynamic_cast<const IncreaseCapacityBuffModel*>(buff->buffModel().get()))
                slots += bonus->AddedSlots;
        return slots;
    }
    bool IsKnown(EMissionId mission) const {
        bool isKnown = graphs_.HasMissionById(mission);
        if (!isKnown) Log::Error("[GeneralStateAccess] There is no mission {0} any more", mission);
        return isKnown;
    }

    ContainerContext& container_ = Need();
    AttributeContext& attribute_ = Need();
    ContainerItemContext& containerItem_ = Need();
    EnvironmentContext& environment_ = Need();
    AttributePointContext& attributePoint_ = Need();
    TravelContext& travel_ = Need();
    PerkContext& perk_ = Need();
    MissionContext& mission_ = Need();
    MissionCompletedContext& missionCompleted_ = Need();
    QuestContext& quest_ = Need();
    CraftStationContext& craftStation_ = Need();
    RestorableContext& restorable_ = Need();
    GameContext& game_ = Need();
    BuffContext& buff_ = Need();
    IInventorySettingsBase& inventorySettings_ = Need();
    IPerkBase& perks_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IDateTimeService& dateTime_ = Need();
};
REGISTER_MATCH_SERVICE(GeneralStateAccess)

} // namespace
