#pragma once

#include "model/screen/equipment_windows.h"

/// For tests: the player has a slot for everything that can be worn.
struct FakeEquipmentView final : IEquipmentView {
    int EquipmentSlotsCount() const override { return 7; }
    bool HasSlotOfType(EEquipmentType) const override { return true; }
    EquipmentSlotInfo GetItem(EEquipmentType type) const override { return {static_cast<int>(type) - 1, {}}; }
};
