// The description of an item that the player taps: a small panel beside the item. Each kind of item has its own panel.
#pragma once

#include "engine/interface.h"
#include "engine/signals/signal_bus.h"
#include "engine/windows/availability_buttons.h"
#include "engine/windows/window.h"
#include "model/signals/prompts.h"
#include "ui/items/passing.h"
#include "ui/items/thing_views.h"

class ContainerItemEntity;
struct IIconsDatabase;
struct ILocationSettingsBase;
struct IObjectLocalizer;
struct IObjectsSettingBase;

struct IItemInfoHelper : Interface {
    /// Returns the first station that makes this item, by the object type of the station.
    virtual std::optional<EObjectType> GetStationToProduce(EObjectType type) const = 0;
    virtual bool IsMadeByHand(EObjectType type) const = 0;
};

enum class EItemInfo { Resource, Weapon, Consumable, Clothing, Other };

struct IItemInfoViewController : Interface {
    virtual EItemInfo Kind() const = 0;
    virtual void HandleShow(const SignalShowItemInfo& signal) = 0;
};

/// The part that all panels share.
class AItemInfoView : public UiView, public IFrameHook {
public:
    Ref<::RectTransform> MovablePivot;
    Ref<Image> ImageIcon;
    Ref<Text> TextItemCaption, TextInfo;
    Ref<Button> ButtonCloseBack, ButtonBackground;
    Ref<Text> textFoundOnLocations, textProducedInStation; // the second is null in the panel of other items
    Ref<Button> ButtonPass;                                // moves the item to the other side of the window
    Ref<Text> TextPass;

    void Describe(EObjectType type);
    void OfferToPass(EPassing way);
    /// Puts the panel on the side of the slot that faces the middle of the screen, above the action buttons.
    void StandBeside(const Vector3& slot, ::RectTransform& buttons);
    void Frame() override;
    DERIVED_FIELDS(AItemInfoView, UiView, (MovablePivot, Required()), (ImageIcon, Required()),
                   (TextItemCaption, Required()), (TextInfo, Required()), (ButtonCloseBack, Required()),
                   (ButtonBackground, Required()), (textFoundOnLocations, Required()), textProducedInStation,
                   (ButtonPass, Required()), (TextPass, Required()))

private:
    Needed<IIconsDatabase> icons_{this};
    Needed<IObjectsSettingBase> objects_{this};
    Needed<ILocationSettingsBase> locations_{this};
    Needed<IObjectLocalizer> texts_{this};
    Needed<IItemInfoHelper> helper_{this};
    Ref<::RectTransform> buttons_;
};

class ResourceItemInfoView final : public AItemInfoView {
public:
    Ref<Text> textInventory, textInbox;
    DERIVED_FIELDS(ResourceItemInfoView, AItemInfoView, (textInventory, Required()), (textInbox, Required()))
};
class ConsumableItemInfoView final : public AItemInfoView {
public:
    Ref<Text> textEffects;
    DERIVED_FIELDS(ConsumableItemInfoView, AItemInfoView, (textEffects, Required()))
};
class ClothingItemInfoView final : public AItemInfoView {};
class OtherItemInfoView final : public AItemInfoView {};

/// A name and a number.
class ItemInfoTextValue final : public Widget {
public:
    Ref<Text> textName, textValue;
    void SetNameAndValue(const std::string& name, const std::string& value);
    void SetNameAndValue(const std::string& name, float value);
    void Disable() { GetObject().SetActive(false); }
    DERIVED_FIELDS(ItemInfoTextValue, Widget, (textName, Required()), (textValue, Required()))
};
class WeaponCharacteristicsView final : public UiView {
public:
    std::vector<Ref<ItemInfoTextValue>> elements;
    /// Returns false if the item is not a weapon.
    bool TrySetWeaponCharacteristics(const ContainerItemEntity& item, float durability);
    DERIVED_FIELDS(WeaponCharacteristicsView, UiView, (elements, Near()))
};
class WeaponItemInfoView final : public AItemInfoView {
public:
    Ref<AButtonAvailableOrNot> ButtonRepair, ButtonImprovement;
    Ref<::WeaponCharacteristicsView> WeaponCharacteristicsView;
    Ref<::ItemStarsView> ItemStarsView;
    DERIVED_FIELDS(WeaponItemInfoView, AItemInfoView, (ButtonRepair, Required()), (ButtonImprovement, Required()),
                   (WeaponCharacteristicsView, Near()), (ItemStarsView, Near()))
};
