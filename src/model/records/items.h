// Rows about items that components and commands carry too.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

/// An amount of one kind: what a recipe takes and gives, a price, a starting item.
struct ItemVo {
    EObjectType Type{};
    int Count = 0;

    bool operator==(const ItemVo&) const = default;
    FIELDS(ItemVo, Type, Count)
};

/// What lies in a box that is known by its name.
struct BoxContent {
    std::string Box;
    std::vector<ItemVo> Items;

    bool operator==(const BoxContent&) const = default;
    FIELDS(BoxContent, Box, Items)
};

struct LootChanceVo {
    EObjectType type{};
    float weight = 0;

    float Weight() const { return weight; }
    FIELDS(LootChanceVo, type, weight)
};

struct ContainerSettings {
    int startCapacity = 0;         // slots
    int maxExpandSlots = 0;        // slots that can be added
    int priceForExpandOneSlot = 0; // coins

    FIELDS(ContainerSettings, startCapacity, maxExpandSlots, priceForExpandOneSlot)
};
