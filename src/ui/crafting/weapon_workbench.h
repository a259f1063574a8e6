// The window of the weapon workbench: the player's weapons, the module places of the chosen weapon, and the modules
// that fit there.
#pragma once

#include "engine/canvas/scroll_list.h"
#include "engine/windows/availability_buttons.h"
#include "model/records/weapon_module_settings.h"
#include "model/records/weapon_vo.h"
#include "model/uid.h"
#include "ui/items/thing_views.h"

class ContainerItemEntity;
struct IIconsDatabase;
struct IObjectLocalizer;
struct IWeaponCharacteristicsService;

// --- lists to choose from ---

class ASelectableView : public UiView {
public:
    // clickImage is the one that receives the taps: the list listens for clicks on it, not on the
    // icon. selectedImage is the mark whose object is switched on and off.
    Ref<Image> iconImage, selectedImage, clickImage;
    bool IsSelected() const { return isSelected_; }
    // Changes only this view's flag and mark. To choose a view, call SetSelected on its list,
    // which also unmarks the others and notifies the observers.
    void SetSelected(bool selected) {
        isSelected_ = selected;
        selectedImage->GetObject().SetActive(selected);
    }
    DERIVED_FIELDS(ASelectableView, UiView, (iconImage, Part()), (selectedImage, Part()), (clickImage, Part()))

private:
    bool isSelected_ = false;
};

/// A list in which one view can be selected.
template <class TView>
class SelectableCollection : public UiListCollection<TView> {
public:
    /// Notified on each selection, even of the same view again. Gets null when the selection ends.
    Observers<TView*> OnSelected;
    // Null until something is selected and again after Clear. The view belongs to the list, so
    // don't keep the pointer beyond Clear.
    TView* Selected() const { return selected_; }

    /// Adds a view that a tap selects.
    TView& Add(std::shared_ptr<const Sprite> icon) {
        TView& view = this->Create();
        view.iconImage->Sprite(std::move(icon));
        // The copied view may come with its mark switched on. This brings the mark in line with
        // the flag, which starts as false.
        view.SetSelected(false);
        // The handler keeps a reference to the view, so it must be gone before the view is. Clear
        // therefore drops the taps first.
        taps_ += PointerEvents::Of(*view.clickImage).click.Add([this, &view](PointerEvent&) { SetSelected(view); });
        return view;
    }
    // Leaves exactly one view marked, provided that `view` belongs to this list. With views A, B
    // and C, SetSelected(B) passes false, true, false. The observers are told last, so they
    // already find the new view in Selected().
    void SetSelected(TView& view) {
        for (TView* each : *this) each->SetSelected(each == &view);
        selected_ = &view;
        OnSelected.Notify(selected_);
    }
    // On an empty list this does nothing and notifies nobody, so a caller that depends on the
    // notification must handle the empty case itself.
    void SelectFirst() {
        if (this->Count() > 0) SetSelected((*this)[0]);
    }
    // Empties the list and scrolls back to the start for the next filling. The observers hear null
    // only if something was selected, and selected_ is already null by then. The views are gone at
    // that point, so an observer must not touch the one it was given earlier.
    void Clear() override {
        taps_.Clear();
        UiListCollection<TView>::Clear();
        if (scrollRect) scrollRect->Position(0);
        if (std::exchange(selected_, nullptr)) OnSelected.Notify(nullptr);
    }

    // May be missing, for a list that does not scroll: Clear checks it before use.
    Ref<ScrollList> scrollRect;
    DERIVED_FIELDS(SelectableCollection, ViewMaker, (scrollRect, Near()))

private:
    TView* selected_ = nullptr;
    Subscriptions taps_;
};

class PlayerWeaponView final : public ASelectableView {
public:
    // Add does not set this. Whoever fills the list must do so, because observers of the selection
    // receive nothing but the view.
    Uid EntityUid;
};
class PlayerWeaponCollection final : public SelectableCollection<PlayerWeaponView> {};

/// A place for one kind of module.
class WeaponModulePlacementView final : public ASelectableView {
public:
    Ref<Text> nameText;
    // Holds the enum's zero value until the code that fills the list sets it; Add sets only the
    // icon and the mark.
    EWeaponModuleType ModuleType{};
    DERIVED_FIELDS(WeaponModulePlacementView, ASelectableView, (nameText, Part()))
};
class WeaponModulePlacementCollection final : public SelectableCollection<WeaponModulePlacementView> {};

/// A module that is on the weapon, that the player carries, or that they still have to make or buy.
class AvailableWeaponModuleView final : public ASelectableView {
public:
    // Separate from the selection mark, so that a module can be shown as installed and selected at
    // the same time.
    Ref<Image> highlightImage;
    Color defaultColor, installedColor;
    Uid EntityUid; // empty if the player does not have it
    EWeaponModuleType ModuleType{};
    bool IsInstalled() const { return isInstalled_; }
    // Changes the look and the flag of the view, not the weapon. Call it with false too: until the
    // first call the highlight keeps the colour of its template, which need not be defaultColor.
    void SetInstalled(bool installed) {
        isInstalled_ = installed;
        highlightImage->Color(installed ? installedColor : defaultColor);
    }
    DERIVED_FIELDS(AvailableWeaponModuleView, ASelectableView, (highlightImage, Part()), defaultColor, installedColor)

private:
    bool isInstalled_ = false;
};
class AvailableWeaponModuleCollection final : public SelectableCollection<AvailableWeaponModuleView> {};

// --- the weapon's values ---

/// A bar that shows how a value would rise or fall.
class WeaponCharacteristicSlider final : public Widget {
public:
    Ref<Image> frontSlider, backSlider;
    Ref<Text> textValue, textDelta;
    Color positiveColor, negativeColor;
    // Shows a value without a change by passing it as the new value too: SetDefault(40, 100)
    // becomes SetWithDelta(40, 100, 40), a difference of 0.
    void SetDefault(float value, float max) { SetWithDelta(value, max, value); }
    void SetWithDelta(float value, float max, float newValue);
    DERIVED_FIELDS(WeaponCharacteristicSlider, Widget, (frontSlider, Required()), (backSlider, Required()),
                   (textValue, Required()), (textDelta, Required()), positiveColor, negativeColor)
};
class WeaponModuleCharacteristicsView final : public UiView {
public:
    Ref<WeaponCharacteristicSlider> durability, attackRange, minDamage, maxDamage, critChance;
    /// Shows the weapon with `module` added, if there is one.
    void Configure(const ContainerItemEntity& weapon, const WeaponModuleVo* module);
    DERIVED_FIELDS(WeaponModuleCharacteristicsView, UiView, (durability, Required()), (attackRange, Required()),
                   (minDamage, Required()), (maxDamage, Required()), (critChance, Required()))

private:
    Needed<IWeaponCharacteristicsService> characteristics_{this};
};

// Holds the parts of the window and, apart from SetAvailable, no behaviour. Each of the three
// lists keeps its own selection and nothing here links them: whoever observes OnSelected has to
// refill the lists that depend on the choice.
class WeaponModuleView final : public UiView {
public:
    Ref<Button> buttonClose, installModuleButton, uninstallModuleButton;
    Ref<WeaponModulePlacementCollection> modulePlacementCollection;
    Ref<AvailableWeaponModuleCollection> moduleCollection;
    Ref<PlayerWeaponCollection> weaponCollection;
    Ref<Text> textTitle, textWhyNot; // textWhyNot: why the chosen module does not fit
    Ref<ItemStarsView> starsView;
    Ref<Image> dragImage; // a drag on it turns the weapon
    Ref<WeaponModuleCharacteristicsView> characteristicsView;
    Ref<SceneObject> ofWeapon, unarmed; // only one of them is shown
    Color availableColor, disabledColor;
    void SetAvailable(Button& button, bool available);
    DERIVED_FIELDS(WeaponModuleView, UiView, (buttonClose, Part()), (installModuleButton, Part()),
                   (uninstallModuleButton, Part()), (modulePlacementCollection, Near()), (moduleCollection, Near()),
                   (weaponCollection, Near()), (textTitle, Part()), (textWhyNot, Part()), (starsView, Near()),
                   (dragImage, Part()), (characteristicsView, Near()), (ofWeapon, Required()), (unarmed, Required()),
                   availableColor, disabledColor)
};

// --- the questions before a module is added or removed ---

class WeaponModuleParameter final : public UiView {
public:
    Ref<Text> textName, textDelta;
    DERIVED_FIELDS(WeaponModuleParameter, UiView, (textName, Part()), (textDelta, Part()))
};
class WeaponModuleParameterCollection final : public UiListCollection<WeaponModuleParameter> {};
/// The benefits of a module.
class WeaponModuleParametersView final : public UiView {
public:
    Ref<Text> textTitle, textDescription;
    Ref<Image> imageIcon;
    Ref<WeaponModuleParameterCollection> parameterCollection;
    // The type is enough, as the view has its own access to the icons, the texts and the module
    // data through the services below.
    void Configure(EWeaponModuleType type);
    DERIVED_FIELDS(WeaponModuleParametersView, UiView, (textTitle, Part()), (textDescription, Part()),
                   (imageIcon, Part()), (parameterCollection, Near()))

private:
    Needed<IIconsDatabase> icons_{this};
    Needed<IObjectLocalizer> texts_{this};
    Needed<IWeaponModuleBase> modules_{this};
};

class WeaponModuleUninstallView final : public UiView {
public:
    Ref<Button> buttonUninstall, buttonClose;
    Ref<SceneObject> viewRoot;
    Ref<Text> textCost;
    DERIVED_FIELDS(WeaponModuleUninstallView, UiView, (buttonUninstall, Part()), (buttonClose, Part()),
                   (viewRoot, Required()), (textCost, Part()))
};
class WeaponModuleInstallView final : public UiView {
public:
    Ref<WeaponModuleParametersView> parametersView;
    Ref<Text> textUninstallCost;
    Ref<Button> buttonInstall, buttonCleanAndInstall, buttonClose;
    Ref<SceneObject> viewRoot;
    DERIVED_FIELDS(WeaponModuleInstallView, UiView, (parametersView, Near()), (textUninstallCost, Part()),
                   (buttonInstall, Part()), (buttonCleanAndInstall, Part()), (buttonClose, Part()),
                   (viewRoot, Required()))
};
// Wraps a single resource view, so that the list below can make one copy for each resource.
class WeaponModuleCraftItemView final : public UiView {
public:
    Ref<FractionResourceItemView> resource;
    DERIVED_FIELDS(WeaponModuleCraftItemView, UiView, (resource, Near()))
};
class WeaponModuleCraftItemCollection final : public UiListCollection<WeaponModuleCraftItemView> {};
// Shows the same parameters view as the install question, with a list of resources below it.
// Crafting has a button that can appear as unavailable, while buying has a plain one.
class WeaponModuleInstallLackingView final : public UiView {
public:
    Ref<WeaponModuleParametersView> parametersView;
    Ref<WeaponModuleCraftItemCollection> craftItemCollection;
    Ref<AButtonAvailableOrNot> buttonCraftAndInstall;
    Ref<Button> buttonBuyAndInstall, buttonClose;
    Ref<Text> buyCost, textMissing;
    Ref<SceneObject> viewRoot;
    DERIVED_FIELDS(WeaponModuleInstallLackingView, UiView, (parametersView, Near()), (craftItemCollection, Near()),
                   (buttonCraftAndInstall, Part()), (buttonBuyAndInstall, Part()), (buttonClose, Part()),
                   (buyCost, Part()), (textMissing, Part()), (viewRoot, Required()))
};
