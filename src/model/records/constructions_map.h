// The building grid: its cells and the constructions on them.
#pragma once

#include "engine/data/json.h"
#include "model/uid.h"

/// A cell, relative to the construction container. A step is 0.5 m along x and z, and 1.5 m along y. A storey is two
/// steps high: floors and walls are on the even step, furniture and stairs on the odd step above. A floor tile covers 6
/// × 6 cells.
struct ConstructionPlace {
    static constexpr float WIDTH = 0.5f, LENGTH = 0.5f, HEIGHT = 1.5f;

    int x = 0, y = 0, z = 0;

    static constexpr ConstructionPlace Zero() { return {}; }
    static constexpr ConstructionPlace One() { return {1, 1, 1}; }
    static constexpr ConstructionPlace Up() { return {0, 1, 0}; }
    static constexpr ConstructionPlace Down() { return {0, -1, 0}; }
    static constexpr ConstructionPlace Forward() { return {0, 0, 1}; }
    static constexpr ConstructionPlace Back() { return {0, 0, -1}; }
    static constexpr ConstructionPlace Right() { return {1, 0, 0}; }
    static constexpr ConstructionPlace Left() { return {-1, 0, 0}; }

    constexpr auto operator<=>(const ConstructionPlace&) const = default;
    constexpr ConstructionPlace operator+(const ConstructionPlace& o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr ConstructionPlace operator-(const ConstructionPlace& o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr ConstructionPlace operator-() const { return {-x, -y, -z}; }
    constexpr ConstructionPlace operator*(int n) const { return {x * n, y * n, z * n}; }

    bool IsFurniture() const { return y % 2 != 0; }
    bool IsFloor() const { return y % 2 == 0 && x % 6 == 0 && z % 6 == 0; }
    /// Whether the cell is on the edge between two tiles that are neighbours along x.
    bool IsWallPlaceXAxis() const { return std::abs(x % 6) == 3 && z % 6 == 0; }
    bool IsWall() const { return y % 2 == 0 && (IsWallPlaceXAxis() || (std::abs(z % 6) == 3 && x % 6 == 0)); }
};

/// "x: 6, y: 1, z: -2"
inline std::string ToText(const ConstructionPlace& place) {
    return "x: " + std::to_string(place.x) + ", y: " + std::to_string(place.y) + ", z: " + std::to_string(place.z);
}

/// Written as "6|1|-2" in files.
template <>
struct CustomField<ConstructionPlace> {
    static constexpr std::string_view Name = "cell";
    static void Read(const Json& json, ConstructionPlace& value, JsonReader& reader);
    static Json Write(const ConstructionPlace& value);
};

template <>
struct std::hash<ConstructionPlace> {
    size_t operator()(const ConstructionPlace& p) const {
        return (size_t(p.x) * 397 ^ size_t(p.y)) * 397 ^ size_t(p.z);
    }
};

/// Each construction takes only one cell, whatever its size.
class ConstructionsMap {
public:
    void Add(const ConstructionPlace& place, Uid uid) { cells_[place] = uid; }
    bool Remove(const ConstructionPlace& place) { return cells_.erase(place) > 0; }
    /// Empty if the cell is free.
    Uid GetAttachedObject(const ConstructionPlace& place) const {
        auto found = cells_.find(place);
        return found == cells_.end() ? Uid::Empty() : found->second;
    }
    bool IsEmpty(const ConstructionPlace& place) const { return GetAttachedObject(place) == Uid::Empty(); }
    bool ContainObject(const ConstructionPlace& place, Uid uid) const { return GetAttachedObject(place) == uid; }

private:
    std::unordered_map<ConstructionPlace, Uid> cells_;
};
