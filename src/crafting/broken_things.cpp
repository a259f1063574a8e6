// When a construction breaks, the player gets its contents, its products, and the material of unfinished products and
// upgrades.
#include "crafting/craft_services.h"
#include "crafting/crafting_settings.h"
#include "crafting/receipts.h"
#include "crafting/station_setup.h"
#include "engine/data/text.h"
#include "engine/ecs/reactive_system.h"
#include "engine/signals/signal_bus.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "items/object_localizer.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/prompts.h"
#include "world/game_extensions.h"

namespace {

// Empties whatever breaks on ground that remains. Stored items are moved out as they are, while
// products, ingredients and upgrade materials are worked out by InWork and given as new amounts.
// One message is sent for both, and only if there was something to take.
struct BrokenThingSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::Destroyed().Added().If(GameMatcher::Place(), GameMatcher::Parent());
    }
    // A thing that goes together with its ground, or has no ground, is left alone: nothing is
    // given.
    bool Filter(const GameEntity& thing) const override {
        const GameEntity* ground = ParentOf(game_, thing);
        return Matches(thing) && ground && !ground->isDestroyed();
    }
    void ExecuteOne(GameEntity& thing) override {
        // Runs for each thing, as a thing may hold items without being a station. The flag then
        // gathers the results of both steps.
        bool wasEmpty = !TakeOut(thing.uid());
        // The station is looked up by the uid of the thing itself. One that is no station has no
        // such entity and skips the loop.
        if (const CraftStationEntity* station = craftStation_.GetEntityWithUid(thing.uid()))
            for (const ItemVo& item : InWork(*station)) {
                ContainerActionExtensions::GiveToPlayer(containerAction_, container_, item,
                                                        ItemToContainerSource::Craft);
                wasEmpty = false;
            }
        if (wasEmpty) return;
        bus_.Fire(SignalInfoMessage{
            Format("{0} broke. You took what was in it", texts_.GetLocalization(thing.objectType()).title)});
    }

    /// Moves each item without changing it. Returns false if there was none.
    bool TakeOut(Uid chest) {
        ContainerEntity* inside = container_.GetEntityWithUid(chest);
        // Returning false for an empty container keeps the message from claiming that something
        // was taken.
        if (!inside || containerItem_.GetEntitiesWithInContainer(chest).Count() == 0) return false;
        // No item is touched one by one here: it is the capacity of 0 that makes the contents
        // leave.
        ContainerExtensions::SetCapacity(container_, containerItem_, *inside, 0);
        return true;
    }
    // Lists what the station's work is worth: the materials of a running upgrade, the ingredients
    // of unfinished portions and the finished pieces. It changes nothing and may return an empty
    // list.
    std::vector<ItemVo> InWork(const CraftStationEntity& station) const {
        std::vector<ItemVo> items;
        EStationType type = station.station().Type;
        // The list is a copy, so adding to it below leaves the upgrade settings as they are.
        if (station.isUpgrading()) items = upgrades_.GetUpgradeSettings(type, station.level()).itemsForUpgrade;
        const ContainerItemEntity* slot = slots_.GetStationSlot(station.uid());
        // Returns the list instead of an empty one, because the materials of an upgrade are due
        // even when the slot is empty.
        if (!slot || !slot->hasObjectType() || !slot->hasCount()) return items;
        int made = slot->count(), unfinished = crafts_.GetUnfinishedAmount(station.uid());
        if (unfinished > 0)
            if (const StationReceipt* receipt = receipts_.GetReceiptNullable(type, slot->objectType())) {
                // The count covers the whole craft, finished or not. With 12 pieces in the slot, 3
                // per portion and 1 portion unfinished, 9 are given as products and the
                // ingredients of 1 portion come back.
                made -= unfinished * receipt->outcome.Count;
                for (const ItemVo& item : receipt->income) items.push_back({item.Type, item.Count * unfinished});
            }
        if (made > 0) items.push_back({slot->objectType(), made});
        return items;
    }

    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    ContainerActionContext& containerAction_ = Need();
    CraftStationContext& craftStation_ = Need();
    SignalBus& bus_ = Need();
    IStationSlotService& slots_ = Need();
    IStationCraftService& crafts_ = Need();
    IStationReceiptService& receipts_ = Need();
    IStationUpgradeBase& upgrades_ = Need();
    IObjectLocalizer& texts_ = Need();
};
REGISTER_GAME_SYSTEM(BrokenThingSystem)

} // namespace
