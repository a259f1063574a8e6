// What the rules of items ask of the windows that show them.
#pragma once

#include "engine/math/math.h"
#include "persistence/tables/keys.h"

class ContainerItemEntity;

class IEquipmentView {
public:
    virtual ~IEquipmentView() = default;
    /// Logs a miss.
    virtual bool HasSlotOfType(EEquipmentType equipmentType) const = 0;
    /// The index of the slot in the equipment container.
    virtual int GetSlotIndex(EEquipmentType equipmentType) const = 0;
};

/// The picture of a stack that follows the finger.
class IDragSlotHandler {
public:
    virtual ~IDragSlotHandler() = default;
    /// `position` is on the canvas.
    virtual void DrawSlot(const ContainerItemEntity& item, const Vector3& position) = 0;
    virtual void HideSlot() = 0;
};

class IBackpackViewController {
public:
    virtual ~IBackpackViewController() = default;
    virtual void BlinkNonEmptySlots() = 0;
};
