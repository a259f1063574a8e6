/*
 * Prepares the data that announces changes of items and coins. `GainCoins` passes a change on as a
 * new entity in the attribute action context, while `ItemsAdded` fills a signal and returns it, so
 * sending it is up to the caller. Both read the state as it is at the call, so the source
 * container must still be found by its uid at that time.
 */
#include "items/item_signals.h"

#include "items/containers.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/virtual_balance_source.h"
#include "model/container.h"
#include "model/signals/prompts.h"
#include "world/location_parts.h"

void GainCoins(AttributeActionContext& attributeAction, const AttributeContext& attribute, int coins, std::string name,
               std::string argument) {
    // Without a player entity the coins are dropped, and no entity is created.
    if (const AttributeEntity* player = attribute.playerEntity())
        attributeAction.CreateEntity().AddChangeCoins({std::move(name), std::move(argument)}, player->uid(), coins);
}

std::string NameOfSource(std::optional<ItemToContainerSource> source) { return source ? NameOf(*source) : ""; }

SignalAddItemInContainer ItemsAdded(EObjectType type, int count, std::optional<ItemToContainerSource> source,
                                    const ContainerContext& container, Uid from, const ContainerEntity& to,
                                    const ILocationViewHolder& location) {
    Ref<ILocationView> view = location.Value();
    std::string locationName = view ? view->LocationName() : "";
    // "None" stands for a missing view as well as for a view with an empty name.
    SignalAddItemInContainer signal{.ObjectType = type,
                                    .AddedCount = count,
                                    .Source = source,
                                    .IsInventoryOrInbox = ContainerExtensions::IsInventoryOrInbox(container, to),
                                    .ToContainerName = to.hasName() ? to.name() : "",
                                    .LocationName = locationName.empty() ? "None" : locationName,
                                    .FromContainerUid = from};
    if (to.isInbox()) signal.Aside = ", in your inbox";
    // If `from` matches no container, `DropContainerID` and `WasCarried` keep their defaults.
    if (const ContainerEntity* old = container.GetEntityWithUid(from)) {
        if (old->hasContainerID()) signal.DropContainerID = old->containerID();
        signal.WasCarried = old->isInventory() || old->isInbox() || old->isEquipment() || old->isBackpack();
    }
    return signal;
}
