// What the rules of items tell the player and the rest of the game.
#pragma once

#include "model/signals/items.h"

class AttributeActionContext;
class AttributeContext;
class ContainerContext;
class ContainerEntity;
class ILocationViewHolder;
class SignalBus;

/// Coins that reach the player are no items any more. `argument` says more than `name` about where they come from.
void GainCoins(AttributeActionContext& attributeAction, const AttributeContext& attribute, int coins, std::string name,
               std::string argument = "");
/// "Loot"; empty for none.
std::string NameOfSource(std::optional<ItemToContainerSource> source);

/// `from` is empty for what did not lie anywhere.
SignalAddItemInContainer ItemsAdded(EObjectType type, int count, std::optional<ItemToContainerSource> source,
                                    const ContainerContext& container, Uid from, const ContainerEntity& to,
                                    const ILocationViewHolder& location);
