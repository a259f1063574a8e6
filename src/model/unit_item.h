// The items of entities in the `Unit` context, and their format in saves.
#pragma once

#include "engine/math/math.h"

struct ItemAccessState;

struct Item {
    int Id = 0, Amount = 0;

    bool operator==(const Item&) const = default;
    ItemAccessState GetState() const;
};

struct ItemAccessState {
    int Id = 0, Amount = 0;

    bool operator==(const ItemAccessState&) const = default;
    Item ToItem() const { return {Id, Amount}; }
};

inline ItemAccessState Item::GetState() const { return {Id, Amount}; }

/// Copies components of an entity to a record and back, like the generated model/property_access.h. The record has the
/// field `int Id`, and the optional fields `Position` and `Items`.
namespace Ecs::Unit {

struct IdPropertyAccess {
    static void SetObjectValue(auto& entity, const auto& record) { entity.AddId(record.Id); }
    static void SetPropertyValue(const auto& entity, auto& record) { record.Id = entity.id(); }
    static void Reset(auto& record) { record.Id = -1; }
};

struct PositionPropertyAccess {
    static void SetObjectValue(auto& entity, const auto& record) {
        if (record.Position) entity.AddPosition(*record.Position);
    }
    static void SetPropertyValue(const auto& entity, auto& record) {
        if (entity.hasPosition()) record.Position = entity.position();
    }
    static void Reset(auto& record) { record.Position.reset(); }
};

/// If the component is missing, the record gets an empty list instead of none.
struct ItemsPropertyAccess {
    static void SetObjectValue(auto& entity, const auto& record) {
        if (!record.Items) return;
        std::vector<Item> items;
        for (auto& item : *record.Items) items.push_back(item.ToItem());
        entity.AddItems(std::move(items));
    }
    static void SetPropertyValue(const auto& entity, auto& record) {
        record.Items.emplace();
        if (!entity.hasItems()) return;
        for (auto& item : entity.items()) record.Items->push_back(item.GetState());
    }
    static void Reset(auto& record) { record.Items.reset(); }
};

} // namespace Ecs::Unit
