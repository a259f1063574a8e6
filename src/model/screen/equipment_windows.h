// Interfaces through which the item systems use the equipment window.
#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"
#include "engine/scene/ref.h"
#include "model/records/keys.h"
#include "model/uid.h"

class ContainerItemEntity;
class EquipmentContainerItemSlot;

struct EquipmentSlotInfo {
    int Index = 0; // in the equipment container
    Ref<EquipmentContainerItemSlot> Value;
};

/// The equipment window. Its slots have the same indices as in the equipment container.
struct IEquipmentView : Interface {
    virtual int EquipmentSlotsCount() const = 0;
    /// Logs an error if there is no such slot.
    virtual bool HasSlotOfType(EEquipmentType equipmentType) const = 0;
    /// Returns the first slot of that type. Throws if no slot has it.
    virtual EquipmentSlotInfo GetItem(EEquipmentType equipmentType) const = 0;
};

/// The picture of a stack of items that follows the finger.
struct IDragSlotHandler : Interface {
    /// `position` is on the canvas.
    virtual void DrawSlot(const ContainerItemEntity& item, const Vector3& position) = 0;
    virtual void HideSlot() = 0;
};

struct IBackpackViewController : Interface {
    virtual void BlinkNonEmptySlots() = 0;
    virtual void OnBackpackEquipped(Uid item) = 0;
    virtual void OnBackpackUnequipped() = 0;
};
