// The player's items and equipment, and the tabs that lead there.
#pragma once

#include "camera/portrait.h"
#include "engine/canvas/scroll_list.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "items/object_localizer.h"
#include "model/screen/player_controls.h"
#include "ui/items/item_handlers.h"
#include "world/camera_holders.h"

// --- the inventory ---

class InventoryView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    Ref<Button> ButtonUse, ButtonPutOn, ButtonPlacement, ButtonSplit, ButtonDrop;
    Ref<Text> TextNoRoom;
    /// The first slot that holds an item of this type, or null.
    ContainerItemLinkableItemSlot* GetSlotOfType(EObjectType type) const;
    DERIVED_FIELDS(InventoryView, UiView, (linkableContainerItems, Part()),
                   (ButtonUse, Part("[InventoryView] Button - Use")),
                   (ButtonPutOn, Part("[InventoryView] Button - PutOn")),
                   (ButtonPlacement, Part("[InventoryView] Button - Placement")),
                   (ButtonSplit, Part("[InventoryView] Button - Split")),
                   (ButtonDrop, Part("[InventoryView] Button - Drop")), (TextNoRoom, Part()))
};

/// The game is paused while the inventory is open.
class InventoryViewController final : public AExpandableViewController<InventoryView, IInitializable> {
public:
    void Initialize() override {
        leaving_ = bus_.Subscribe<SignalNoRoom>([this](const SignalNoRoom& signal) { ShowNoRoom(signal.Left); });
    }
    void OnInContainer(ContainerItemEntity& item, Uid containerUid) override {
        AExpandableViewController::OnInContainer(item, containerUid);
        ForgetNoRoom(item);
    }
    void OnInContainerRemoved(ContainerItemEntity& item) override {
        AExpandableViewController::OnInContainerRemoved(item);
        ForgetNoRoom(item);
    }

protected:
    void OnShow() override;
    void OnHide() override;
    Uid ExpandableUid() const override { return contexts_.containers.inventoryEntity()->uid(); }

private:
    void ShowNoRoom(const std::vector<ItemVo>& left);
    /// Removes the warning as soon as one of the items that did not fit is moved.
    void ForgetNoRoom(const ContainerItemEntity& moved);

    IMultiContainerItemSlotGetter& slots_ = Need();
    IHandlersMediator& handlers_ = Need();
    IInteractViewController* hud_ = Need(); // its button has a dot until new items have been seen
    IObjectLocalizer& texts_ = Need();
    SignalBus& bus_ = Need();
    Timers& timers_ = Need();
    const Clock& clock_ = Need();
    std::vector<ItemVo> left_; // items that did not fit
    float shownAt_ = 0;
    Subscription leaving_, reading_;
};

// --- the backpack ---

class BackpackView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    Ref<SceneObject> wearsNone; // explains why the cells are locked
    DERIVED_FIELDS(BackpackView, UiView, (linkableContainerItems, Part()), (wearsNone, Part()))
};

// --- equipment ---

/// A camera that shows only the player's character, in a free area of the window. It moves with the character, and a
/// drag turns it around them.
class CharacterEquipmentView final : public Component, public IFrameHook {
public:
    void StandIn(::RectTransform& place) { place_ = place; }
    void Turn(float pixels);
    void ResetTurn() { rotationY_ = 0; }
    void Frame() override { Follow(); }
    void Follow();
    DERIVED_FIELDS(CharacterEquipmentView, Component, cameraContainer_, (eye_, Required()))

protected:
    void OnLinked() override { distance_ = eye_->GetTransform().LocalPosition().z; }

private:
    void LookAside();

    Ref<::Transform> cameraContainer_;
    Ref<Portrait> eye_;
    Ref<::RectTransform> place_; // the area on the screen
    float distance_ = 0;
    Needed<GameContext> game_{this};
    float rotationY_ = 0; // in degrees
};

class EquipmentView final : public Extends<UiView, IEquipmentView> {
public:
    Ref<StaticLinkableContainerItems> linkableContainerItems;
    Ref<Image> ImageTableItems; // a drag on it turns the character
    Template characterTemplate;
    int EquipmentSlotsCount() const override { return linkableContainerItems->Count(); }
    bool HasSlotOfType(EEquipmentType equipmentType) const override;
    EquipmentSlotInfo GetItem(EEquipmentType equipmentType) const override;
    DERIVED_FIELDS(EquipmentView, UiView, (linkableContainerItems, Part()), (ImageTableItems, Part()),
                   characterTemplate)

private:
    EquipmentSlotInfo Find(EEquipmentType equipmentType) const;
};

// --- the picture that follows a dragged item ---

class DragView final : public UiView {
public:
    Ref<::RectTransform> Slot;
    Ref<::Image> Image;
    Ref<Text> Count;
    DERIVED_FIELDS(DragView, UiView, (Slot, Required()), (Image, Part()), (Count, Part()))

protected:
    void OnLinked() override { Slot->GetObject().SetActive(false); }
};

// --- the tabs of the player's screens ---

class FastMenuToggleView final : public UiView {
public:
    Ref<Button> button;
    Ref<Image> iconImage, selectImage;
    Ref<SceneObject> notifications; // a dot that says that something is new
    Color selectedColor, unselectedColor;
    void SetStatus(bool active);
    void SetNotificationVisible(bool visible) { notifications->SetActive(visible); }
    DERIVED_FIELDS(FastMenuToggleView, UiView, (button, Near()), (iconImage, Part()), (selectImage, Part()),
                   (notifications, Required()), selectedColor, unselectedColor)
};
class FastMenuView final : public UiView {
public:
    Ref<FastMenuToggleView> toggleEquipment, toggleBlueprints, togglePerks;
    std::array<FastMenuToggleView*, 3> All() const {
        return {toggleEquipment.Get(), toggleBlueprints.Get(), togglePerks.Get()};
    }
    void SetStatus(const FastMenuToggleView& chosen);
    DERIVED_FIELDS(FastMenuView, UiView, (toggleEquipment, Required()), (toggleBlueprints, Required()),
                   (togglePerks, Required()))
};
