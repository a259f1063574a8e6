/*
 * Translates layer names to numbers and bit masks by their position in one table, so moving a name
 * changes its number: "Default" is 0 and "Ground" is 6.
 */
#include "engine/scene/layers.h"

namespace Layers {
namespace {

constexpr std::string_view names[] = {
    "Default",
    "Ignore Raycast",
    "Water",
    "UI",
    "Player",
    "Interactable",
    "Ground",
    "Floor",
    "Ai",
    "ZombieHead",
    "ZombieTorso",
    "ZombieLeg",
    "Train",
    "CharacterEquipment",
    "BuildingTrigger",
    "Foliage",
    "Zone",
    "Opening",
};

} // namespace

int ByName(std::string_view name) {
    auto found = std::find(std::begin(names), std::end(names), name);
    return found == std::end(names) ? -1 : static_cast<int>(found - std::begin(names));
}

std::string_view NameOf(int layer) {
    return layer >= 0 && layer < static_cast<int>(std::size(names)) ? names[layer] : std::string_view();
}

// An unknown name adds no bit and raises no error. {"Default", "Ground"} gives 1 | 64 = 65.
uint32_t Mask(std::initializer_list<std::string_view> wanted) {
    uint32_t mask = 0;
    for (auto name : wanted)
        if (int layer = ByName(name); layer >= 0) mask |= 1u << layer;
    return mask;
}

} // namespace Layers
