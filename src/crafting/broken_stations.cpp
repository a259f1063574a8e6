// What is in a station when it breaks is the player's: what it has made, and what the rest was to be made of.
#include "crafting/craft_services.h"
#include "crafting/receipts.h"
#include "crafting/station_setup.h"
#include "engine/data/text.h"
#include "engine/ecs/reactive_system.h"
#include "engine/signals/signal_bus.h"
#include "items/container_actions.h"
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

// Reacts when a station is marked destroyed, and gives the player its finished products plus the
// ingredients of the portions still in work. The slot is only read: what is given are amounts
// worked out from its count.
class BrokenStationSystem final : public AEachReactiveSystem<GameEntity> {
protected:
    Trigger GetTrigger() const override {
        return GameMatcher::Destroyed().Added().If(GameMatcher::Station(), GameMatcher::Parent());
    }
    // The ground has to remain. If it is destroyed too, or the station has none, nothing is given
    // and no message appears.
    bool Filter(const GameEntity& station) const override {
        const GameEntity* ground = ParentOf(game_, station);
        return Matches(station) && ground && !ground->isDestroyed();
    }
    void ExecuteOne(GameEntity& station) override {
        const ContainerItemEntity* slot = slots_.GetStationSlot(station.uid());
        // An empty slot ends it here, so an idle station breaks without a message.
        if (!slot || !slot->hasObjectType() || !slot->hasCount()) return;
        int made = slot->count(), unfinished = crafts_.GetUnfinishedAmount(station.uid());
        // The slot holds the full count from the start of a craft, so unfinished portions are
        // taken off. With 10 pieces in the slot, 2 per portion and 3 portions unfinished, made
        // becomes 4 and the ingredients of 3 portions are given. If there is no receipt, the whole
        // count is given as made.
        if (unfinished > 0)
            if (const StationReceipt* receipt =
                    receipts_.GetReceiptNullable(station.station().Type, slot->objectType())) {
                made -= unfinished * receipt->outcome.Count;
                for (const ItemVo& item : receipt->income) Give({item.Type, item.Count * unfinished});
            }
        if (made > 0) Give({slot->objectType(), made});
        bus_.Fire(SignalInfoMessage{
            Format("{0} broke. You have taken what was in it", texts_.GetLocalization(station.objectType()).title)});
    }

private:
    void Give(const ItemVo& item) {
        ContainerActionExtensions::GiveToPlayer(containerAction_, container_, item, ItemToContainerSource::Craft);
    }

    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    SignalBus& bus_ = Need();
    IStationSlotService& slots_ = Need();
    IStationCraftService& crafts_ = Need();
    IStationReceiptService& receipts_ = Need();
    IObjectLocalizer& texts_ = Need();
};
REGISTER_GAME_SYSTEM(BrokenStationSystem)

} // namespace
