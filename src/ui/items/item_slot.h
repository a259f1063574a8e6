// A slot for one stack. It draws the stack and reports touches.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/pointer_events.h"
#include "engine/interface.h"
#include "engine/signals/signal_bus.h"
#include "engine/tween/tween.h"
#include "model/container_item.h"
#include "model/events/container_item.h"
#include "model/screen/equipment_windows.h"
#include "ui/framework/linkable_ui_view.h"

struct IIconsDatabase;

struct IItemSlot : Interface {
    virtual Uid EntityUid() const = 0; // empty if the slot is empty
    virtual EObjectType ObjectType() const = 0;
    virtual int Count() const = 0;
};

class ContainerItemLinkableItemSlot : public LinkableUiView<ContainerItemEntity>,
                                      public IItemSlot,
                                      public IContainerItemCountListener,
                                      public IContainerItemObjectTypeListener,
                                      public IContainerItemSelectedItemListener,
                                      public IContainerItemSelectedItemRemovedListener,
                                      public IContainerItemDurabilityListener,
                                      public IContainerItemMaxDurabilityListener {
public:
    Ref<Image> BackgroundImage, ImageSelect, ImageIcon, ImageDurability;
    Ref<SceneObject> Durability;
    Ref<Text> TextCount;
    bool isSeenEmpty = true; // false for slots that nothing can be put into
    DERIVED_FIELDS(ContainerItemLinkableItemSlot, LinkableUiView, (BackgroundImage, Part()), (ImageSelect, Part()),
                   (ImageIcon, Part()), (ImageDurability, Part()), (Durability, Required()), (TextCount, Part()),
                   isSeenEmpty)

    Uid EntityUid() const override { return entityUid_; }
    EObjectType ObjectType() const override { return objectType_; }
    int Count() const override { return count_; }

    Observers<ContainerItemLinkableItemSlot&> selected, deselected;
    /// Reports all touches. A tap opens the item's description, a drag does not.
    PointerEvents& Pointer() const { return PointerEvents::Of(*BackgroundImage); }

    void Reset() override;
    void OnCount(ContainerItemEntity&, int value) override { SetCount(value); }
    void OnObjectType(ContainerItemEntity&, EObjectType value) override { SetObjectType(value); }
    void OnSelectedItem(ContainerItemEntity&) override { SetSelect(true); }
    void OnSelectedItemRemoved(ContainerItemEntity&) override { SetSelect(false); }
    void OnDurability(ContainerItemEntity& entity, float) override { DrawDurability(entity); }
    void OnMaxDurability(ContainerItemEntity& entity, float) override { DrawDurability(entity); }

protected:
    void Listen(ContainerItemEntity& entity) override;
    void Unlisten(ContainerItemEntity& entity) override;
    void OnStarted() override;
    virtual void SetCount(int count);
    virtual void SetObjectType(EObjectType type);
    void SetSelect(bool select);

private:
    void DrawDurability(const ContainerItemEntity& entity);

    Uid entityUid_;
    EObjectType objectType_{};
    int count_ = 0;
    Needed<IIconsDatabase> icons_{this};
    Needed<SignalBus> bus_{this};
    Subscriptions listening_, fingers_;
    bool dragged_ = false; // whether the finger on this slot has begun a drag
};

/// A slot with a plus can be bought.
class ContainerItemExpandableSlot final : public ContainerItemLinkableItemSlot {
public:
    Ref<Image> Plus, LockedImageFrame;
    bool InventorySlot = false; // within the capacity
    bool IsPlus() const { return isPlus_; }
    void SetPlusVisible(bool visible);
    DERIVED_FIELDS(ContainerItemExpandableSlot, ContainerItemLinkableItemSlot, (Plus, Part()),
                   (LockedImageFrame, Part()))

private:
    bool isPlus_ = false;
};

/// A slot for a backpack. It blinks if the backpack cannot be moved because of its contents.
class ContainerItemBlinkingSlot final : public ContainerItemLinkableItemSlot {
public:
    Ref<Image> LockedImageFrame;
    Color signalColor;
    void SetLocked(bool locked) { LockedImageFrame->GetObject().SetActive(locked); }
    void Blink();
    void Reset() override;
    DERIVED_FIELDS(ContainerItemBlinkingSlot, ContainerItemLinkableItemSlot, (LockedImageFrame, Part()), signalColor)

private:
    Tween blinking_;
};

/// Holds one item of one kind of clothing or weapon.
class EquipmentContainerItemSlot final : public ContainerItemLinkableItemSlot {
public:
    EEquipmentType EquipmentType{};
    Ref<Image> EmptyIcon;
    void Reset() override;
    DERIVED_FIELDS(EquipmentContainerItemSlot, ContainerItemLinkableItemSlot, EquipmentType, (EmptyIcon, Part()))

protected:
    void SetCount(int) override {}
    void SetObjectType(EObjectType type) override;
};
