// The building grid: its cells, and what stands on them.
#pragma once

#include "model/uid.h"

/// A cell, counted from the construction container: x and z in steps of 0.5, y in steps of 1.5.
struct ConstructionPlace {
    int x = 0, y = 0, z = 0;

    auto operator<=>(const ConstructionPlace&) const = default;
    FIELDS(ConstructionPlace, x, y, z)
};

template <>
struct std::hash<ConstructionPlace> {
    size_t operator()(const ConstructionPlace& p) const {
        return (size_t(p.x) * 397 ^ size_t(p.y)) * 397 ^ size_t(p.z);
    }
};

/// A construction takes one cell, its own place, whatever its size.
class ConstructionsMap {
public:
    void Add(const ConstructionPlace& place, Uid uid) { cells_[place] = uid; }
    bool Remove(const ConstructionPlace& place) { return cells_.erase(place) > 0; }
    /// Empty if nothing stands there.
    Uid GetAttachedObject(const ConstructionPlace& place) const {
        auto found = cells_.find(place);
        return found == cells_.end() ? Uid::Empty() : found->second;
    }
    bool IsEmpty(const ConstructionPlace& place) const { return GetAttachedObject(place) == Uid::Empty(); }
    bool ContainObject(const ConstructionPlace& place, Uid uid) const { return GetAttachedObject(place) == uid; }

private:
    std::unordered_map<ConstructionPlace, Uid> cells_;
};
