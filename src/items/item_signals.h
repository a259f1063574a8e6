// Signals about items, for the player and for the rest of the game.
#pragma once

#include "model/signals/items.h"

class AttributeActionContext;
class AttributeContext;
class ContainerContext;
class ContainerEntity;
class ILocationViewHolder;
class SignalBus;

/// Adds coins to the player's money. `name` is the source of the coins, and `argument` describes it in more detail.
void GainCoins(AttributeActionContext& attributeAction, const AttributeContext& attribute, int coins, std::string name,
               std::string argument = "");
/// Returns a name such as "Loot". Empty if there is no source.
std::string NameOfSource(std::optional<ItemToContainerSource> source);

/// `from` is empty if the items were not in a container.
SignalAddItemInContainer ItemsAdded(EObjectType type, int count, std::optional<ItemToContainerSource> source,
                                    const ContainerContext& container, Uid from, const ContainerEntity& to,
                                    const ILocationViewHolder& location);
