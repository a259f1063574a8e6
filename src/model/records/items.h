// Table rows about items that components and commands use too.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

/// A number of items of one type: an ingredient, a result, a price or a starting item.
struct ItemVo {
    EObjectType Type{};
    int Count = 0;

    bool operator==(const ItemVo&) const = default;
    FIELDS(ItemVo, Type, Count)
};

/// The contents of a box with a given name.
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
