/*
 * Shows the player's weapons and lets them add, make, buy or remove modules. The main controller
 * keeps no copy of the choice: it reads the selected row and looks the weapon up by uid each time.
 * Its buttons go straight to the module service or open a popup, and a popup hands its own closing
 * to that service as a callback. Results come back through a listener for moved items, which fills
 * the module list again. The views turn a weapon and an optional module into bars and text.
 */
#include "ui/crafting/weapon_workbench.h"

#include "combat/weapon_modules.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "items/container_service.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "items/transaction_service.h"
#include "items/upkeep.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/container_item.h"
#include "model/events/container_item.h"
#include "model/screen/item_windows.h"
#include "ui/items/missing_things.h"

REGISTER_COMPONENT(PlayerWeaponView)
REGISTER_COMPONENT(PlayerWeaponCollection)
REGISTER_COMPONENT(WeaponModulePlacementView)
REGISTER_COMPONENT(WeaponModulePlacementCollection)
REGISTER_COMPONENT(AvailableWeaponModuleView)
REGISTER_COMPONENT(AvailableWeaponModuleCollection)
REGISTER_COMPONENT(WeaponCharacteristicSlider)
REGISTER_COMPONENT(WeaponModuleCharacteristicsView)
REGISTER_COMPONENT(WeaponModuleView)
REGISTER_COMPONENT(WeaponModuleParameter)
REGISTER_COMPONENT(WeaponModuleParameterCollection)
REGISTER_COMPONENT(WeaponModuleParametersView)
REGISTER_COMPONENT(WeaponModuleUninstallView)
REGISTER_COMPONENT(WeaponModuleInstallView)
REGISTER_COMPONENT(WeaponModuleCraftItemView)
REGISTER_COMPONENT(WeaponModuleCraftItemCollection)
REGISTER_COMPONENT(WeaponModuleInstallLackingView)

// --- views ---

void WeaponCharacteristicSlider::SetWithDelta(float value, float max, float newValue) {
    // The front bar gets the smaller of the two values and the back bar the larger, so the
    // difference between them is the change. If 20 of at most 80 becomes 30, the text is 20, the
    // delta +10, the front bar 0.25 and the back bar 0.375.
    bool grows = value < newValue, changes = value != newValue;
    // A maximum of zero gives an empty bar and avoids a division by zero.
    auto part = [max](float amount) { return max > 0 ? amount / max : 0; };
    // In the default rounding mode, nearbyint takes halves to the even number: 2.5 becomes 2 and
    // 3.5 becomes 4.
    auto rounded = [](float number) { return static_cast<int>(std::nearbyint(number)); };
    textValue->Value(Format("{0}", rounded(value)));
    // The sign is chosen separately, so the number comes from the absolute difference. It is
    // rounded after the subtraction, not taken from two rounded values. Equal values leave the
    // text empty.
    textDelta->Value(changes ? Format("{0}{1}", grows ? "+" : "-", rounded(std::abs(newValue - value))) : "");
    const Color& color = grows ? positiveColor : negativeColor;
    textDelta->Color(color);
    backSlider->Color(color);
    // A loss fills the bars in the same way and differs in colour and sign: 30 of 80 that becomes
    // 20 also gives 0.25 in front and 0.375 behind.
    frontSlider->Amount(part(std::min(value, newValue)));
    backSlider->Amount(changes ? part(std::max(value, newValue)) : 0);
}

void WeaponModuleCharacteristicsView::Configure(const ContainerItemEntity& item, const WeaponModuleVo* module) {
    EObjectType type = item.objectType();
    const WeaponVo& now = item.weapon();
    // The best weapon of this type sets the full length of each bar. Without a module the weapon
    // is compared with itself, so no delta appears.
    WeaponVo best = characteristics_->CalcMaxWeapon(type),
             then = module ? characteristics_->CalcNewWeapon(now, *module) : now;
    float lasts = item.hasMaxDurability() ? item.maxDurability() : 0; // the maximum, as modules do not repair weapons
    durability->SetWithDelta(lasts, static_cast<float>(characteristics_->CalcMaxDurability(type)),
                             module ? characteristics_->CalcNewDurability(lasts, *module) : lasts);
    attackRange->SetWithDelta(now.maxAttackDistance, best.maxAttackDistance, then.maxAttackDistance);
    minDamage->SetWithDelta(now.damage.min, best.damage.min, then.damage.min);
    maxDamage->SetWithDelta(now.damage.max, best.damage.max, then.damage.max);
    critChance->SetWithDelta(now.CritPercent(), best.CritPercent(), then.CritPercent());
}

void WeaponModuleView::SetAvailable(Button& button, bool available) {
    button.Interactable(available);
    button.Target()->Color(available ? availableColor : disabledColor);
}

/// Uses the names and units of the weapon's description.
static void Tell(const WeaponModuleEffect& effect, WeaponModuleParameter& row) {
    // A copy, because the critical chance is scaled below and the module's settings must not
    // change.
    float delta = effect.delta;
    std::string_view name;
    // The critical chance is a fraction in the settings and a percentage on screen, so 0.05 is
    // shown as +5. The other effects are shown in the unit they are stored in.
    switch (effect.effectType) {
    case EWeaponModuleEffect::Durability: name = "Durability"; break;
    case EWeaponModuleEffect::AttackDistance: name = "Attack range"; break;
    case EWeaponModuleEffect::MinDamage: name = "Min damage"; break;
    case EWeaponModuleEffect::MaxDamage: name = "Max damage"; break;
    case EWeaponModuleEffect::Noise: name = "Noise"; break;
    case EWeaponModuleEffect::CriticalDamageChance: name = "Crit chance", delta *= 100; break;
    }
    row.textName->Value(std::string(name));
    // The pattern supplies the sign and the number comes without it, or a loss would get two minus
    // signs. At most two decimals are written: -1.5 gives -1.5, and 2 gives +2.
    row.textDelta->Value(Format(delta < 0 ? "-{0:0.##}" : "+{0:0.##}", std::abs(delta)));
}

void WeaponModuleParametersView::Configure(EWeaponModuleType type) {
    constexpr int room = 6;
    // Cleared before the lookup, so that no effects of the previous module remain if this type has
    // no settings.
    parameterCollection->Clear();
    const WeaponModuleVo* module = modules_->Get(type);
    if (!module) return;
    const ObjectLocalizationValue& text = texts_->GetLocalization(module->objectType);
    imageIcon->Sprite(icons_->GetIconObject(module->objectType));
    textTitle->Value(text.title);
    textDescription->Value(text.description);
    for (const WeaponModuleEffect& effect : module->effects) {
        // There is room for six rows. Further effects of a module are left out, in the order of
        // its settings.
        if (parameterCollection->Count() == room) break;
        Tell(effect, parameterCollection->Create());
    }
}

// --- controllers ---

namespace {

/// A question in front of the window. It is no window of its own.
template <class TView>
class AModulePopup : public Extends<UiController<TView>, IUiInitializable> {
public:
    // Derived classes subscribe their own buttons and then call this. Close is virtual and runs
    // here once before any Open, so that the popup starts hidden. An override has to cope with
    // having nothing to forget yet.
    void InitializeUi() override {
        subscriptions_ += this->View().buttonClose->onClick.Add([this] { Close(); });
        Close();
    }

protected:
    // A popup does not outlive its window: when the window comes back, the old question is gone.
    void OnHide() override { Close(); }
    // The close button, the service's callback and the hiding of the window can all lead here,
    // even for the same question. Overrides therefore have to bear repeated calls.
    virtual void Close() { this->View().viewRoot->SetActive(false); }
    void ShowRoot() { this->View().viewRoot->SetActive(true); }
    // The module service receives this and decides when to call it. The function holds a plain
    // pointer to the controller, so it must not be called after the controller is destroyed.
    std::function<void()> Closing() {
        return [this] { Close(); };
    }
    Subscriptions subscriptions_;
};

class WeaponModuleUninstallViewController final : public AModulePopup<WeaponModuleUninstallView> {
public:
    void InitializeUi() override {
        // module_ is read at the press and not at the subscription, so one handler serves every
        // later Open.
        subscriptions_ += View().buttonUninstall->onClick.Add([this] { modules_.UninstallModule(module_, Closing()); });
        AModulePopup::InitializeUi();
    }
    // The price is read again for each question. The callback may be null, in which case closing
    // tells nobody.
    void Open(Uid module, std::function<void()> onClose) {
        module_ = module;
        onClose_ = std::move(onClose);
        View().textCost->Value(Format("{0}", prices_.UninstallWeaponModuleCost()));
        ShowRoot();
    }

protected:
    void Close() override {
        AModulePopup::Close();
        module_ = {};
        // The callback is taken out before it is called. It runs at most once for each Open, even
        // if it leads back to Close or the service closes the popup again.
        if (auto onClose = std::exchange(onClose_, nullptr)) onClose();
    }

private:
    IWeaponModuleService& modules_ = Need();
    ITransactionBase& prices_ = Need();
    Uid module_;
    std::function<void()> onClose_;
};
REGISTER_UI(WeaponModuleUninstallViewController)

/// Shows the effect of a module before it is added. Another one may have to be removed first, for coins.
class WeaponModuleInstallViewController final : public AModulePopup<WeaponModuleInstallView> {
public:
    void InitializeUi() override {
        // Both buttons send the same call. Only what the player is told differs, as Open shows one
        // of them, depending on whether the place is free.
        for (auto& button : {View().buttonInstall, View().buttonCleanAndInstall})
            subscriptions_ += button->onClick.Add([this] { modules_.InstallModule(module_, weapon_, Closing()); });
        AModulePopup::InitializeUi();
    }
    void Open(EWeaponModuleType type, Uid module, Uid weapon, bool isPlacementFree) {
        module_ = module;
        weapon_ = weapon;
        // Exactly one of the two is active. The second stands next to the case where another
        // module has to go first.
        View().buttonInstall->GetObject().SetActive(isPlacementFree);
        View().buttonCleanAndInstall->GetObject().SetActive(!isPlacementFree);
        View().textUninstallCost->Value(Format("{0}", prices_.UninstallWeaponModuleCost()));
        View().parametersView->Configure(type);
        ShowRoot();
    }

protected:
    void Close() override {
        AModulePopup::Close();
        module_ = weapon_ = {};
    }

private:
    IWeaponModuleService& modules_ = Need();
    ITransactionBase& prices_ = Need();
    Uid module_, weapon_;
};
REGISTER_UI(WeaponModuleInstallViewController)

/// For a module that the player does not have: they can make or buy it.
class WeaponModuleInstallLackingViewController final : public AModulePopup<WeaponModuleInstallLackingView> {
public:
    void InitializeUi() override {
        // Making and buying differ only in the method of the service. Both take the type, because
        // there is no module entity yet whose uid could be passed.
        subscriptions_ += View().buttonCraftAndInstall->GetButton().onClick.Add(
            [this] { modules_.CraftAndInstall(type_, weapon_, Closing()); });
        subscriptions_ +=
            View().buttonBuyAndInstall->onClick.Add([this] { modules_.BuyAndInstall(type_, weapon_, Closing()); });
        AModulePopup::InitializeUi();
    }
    void Open(EWeaponModuleType type, Uid weapon) {
        const WeaponModuleReceipt* receipt = receipts_.GetReceipt(type);
        // Without a receipt there is nothing to make and no price to work out, so the popup stays
        // closed.
        if (!receipt) return;
        type_ = type;
        weapon_ = weapon;
        View().parametersView->Configure(type);
        // Rows are created anew for each module, so those of the last one have to go first.
        View().craftItemCollection->Clear();
        for (const ItemVo& item : receipt->income) {
            FractionResourceItemView& row = *View().craftItemCollection->Create().resource;
            row.SetObjectType(item.Type);
            // The first number is what the player has and the second what is needed: with 3 of 5
            // the row gets 3 and 5.
            row.SetCount(containers_.GetCurrentPlayerCountByType(item.Type), item.Count);
        }
        View().textMissing->Value(missing_.Describe(receipt->income));
        View().buttonCraftAndInstall->SetAvailable(transactions_.HasItemsForTransaction(receipt->income));
        // The price is worked out from the full list of ingredients, not from the missing ones
        // alone.
        View().buyCost->Value(Format("{0}", transactions_.ConvertItemsToCoins(receipt->income)));
        ShowRoot();
    }

protected:
    void Close() override {
        AModulePopup::Close();
        // Only the weapon is forgotten. Open sets type_ again before it shows the popup.
        weapon_ = {};
    }

private:
    IWeaponModuleService& modules_ = Need();
    IWeaponModuleReceiptBase& receipts_ = Need();
    ITransactionService& transactions_ = Need();
    IContainerService& containers_ = Need();
    MissingThings& missing_ = Need();
    EWeaponModuleType type_{};
    Uid weapon_;
};
REGISTER_UI(WeaponModuleInstallLackingViewController)

} // namespace

struct WeaponModuleWindow final : WindowBase {
    // The popups are controllers of this same window and not windows of their own, so they have to
    // be listed here beside the main one.
    WeaponModuleWindow()
        : WindowBase("WeaponModule", {"CoinsViewController", "WeaponModuleInstallViewController",
                                      "WeaponModuleInstallLackingViewController", "WeaponModuleUninstallViewController",
                                      "WeaponModuleViewController"}) {}
};
REGISTER_UI(WeaponModuleWindow)

namespace {

/// A selected weapon fills the list of places, and a selected place the list of modules. A selected module is shown on
/// the weapon.
class WeaponModuleViewController final
    : public Extends<UiController<WeaponModuleView>, IWeaponModuleViewController, IUiInitializable>,
      public Object,
      public IInContainerListener,
      public IInContainerRemovedListener {
public:
    void InitializeUi() override {
        WeaponModuleView& view = View();
        subscriptions_ += view.buttonClose->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
        subscriptions_ += view.installModuleButton->onClick.Add([this] { Install(); });
        subscriptions_ += view.uninstallModuleButton->onClick.Add([this] { Uninstall(); });
        subscriptions_ += view.modulePlacementCollection->OnSelected.Add([this](auto* place) { ShowModules(place); });
        subscriptions_ += view.moduleCollection->OnSelected.Add([this](auto* module) { ShowModule(module); });
        subscriptions_ += view.weaponCollection->OnSelected.Add([this](auto* weapon) { ShowWeapon(weapon); });
        // Dragging over the image turns the weapon on the stage by the distance moved since the
        // last event. When the drag ends, the weapon returns to its normal position.
        PointerEvents& fingers = PointerEvents::Of(*view.dragImage);
        subscriptions_ += fingers.drag.Add([this](PointerEvent& event) { stage_.RotateWeapon(event.delta); });
        subscriptions_ += fingers.endDrag.Add([this](PointerEvent&) { stage_.ResetWeaponRotation(); });
    }

    void Open() override {
        OpenWindow<WeaponModuleWindow>(bus_, EWindowLayer::Local);
        WeaponModuleView& view = View();
        // Rows from an earlier visit may name weapons that the player no longer has, so all three
        // lists are emptied and built again.
        view.weaponCollection->Clear();
        view.moduleCollection->Clear();
        view.modulePlacementCollection->Clear();
        // Passing no module disables both buttons and empties the explanation. A player without
        // weapons needs this, as no selection follows to set them.
        ShowModule(nullptr);
        // Each row must have its uid before SelectFirst runs, because Weapon finds the entity
        // through the uid of the selected row.
        for (ContainerItemEntity* weapon : service_.GetAllPlayerWeapons())
            view.weaponCollection->Add(icons_.GetIconObject(weapon->objectType())).EntityUid = weapon->uid();
        view.weaponCollection->SelectFirst();
        // Asked after the selection, so it is null only if there is no usable weapon. One of the
        // two objects is always active and the other is not.
        view.ofWeapon->SetActive(Weapon());
        view.unarmed->SetActive(!Weapon());
    }

    // Any item that was moved may be a module.
    void OnInContainer(ContainerItemEntity&, Uid) override {
        // Shows the list again for the place that is still selected. If none is selected,
        // ShowModules returns at once.
        ShowModules(View().modulePlacementCollection->Selected());
    }
    void OnInContainerRemoved(ContainerItemEntity&) override {
        ShowModules(View().modulePlacementCollection->Selected());
    }

protected:
    void OnShow() override {
        stage_.EnableStage();
        // This entity exists only to listen and stands for no item. It lives from OnShow to
        // OnHide.
        ears_ = &containerItem_.CreateEntity();
        listening_ = ears_->Listen(*this);
    }
    void OnHide() override {
        stage_.DisableStage();
        // Listening ends before the entity is marked as destroyed. The pointer is emptied in the
        // same step, so hiding twice does not mark it twice.
        listening_.End();
        if (ears_) std::exchange(ears_, nullptr)->isDestroyed(true);
    }

private:
    // Null if no row is selected, or if the weapon of the selected row no longer exists. Each
    // caller has to check.
    ContainerItemEntity* Weapon() const {
        PlayerWeaponView* weapon = View().weaponCollection->Selected();
        return weapon ? containerItem_.GetEntityWithUid(weapon->EntityUid) : nullptr;
    }

    void ShowWeapon(const PlayerWeaponView* chosen) {
        ContainerItemEntity* weapon = Weapon();
        if (!chosen || !weapon) return;
        WeaponModuleView& view = View();
        EObjectType type = weapon->objectType();
        view.characteristicsView->Configure(*weapon, nullptr);
        // No module is given, so the stage shows the weapon without a preview.
        stage_.ShowInWeaponsWorkbench(chosen->EntityUid, {});
        view.modulePlacementCollection->Clear();
        // There is one place for each type of module that this weapon accepts. A type without
        // settings still gets its place, but no name.
        for (EWeaponModuleType module : service_.GetWeaponAvailableModules(chosen->EntityUid)) {
            WeaponModulePlacementView& place = view.modulePlacementCollection->Add(placeIcons_.Get(module));
            place.ModuleType = module;
            if (const WeaponModuleVo* settings = modules_.Get(module))
                place.nameText->Value(texts_.GetLocalization(settings->objectType).title);
        }
        // Comes after all places have been added. The selection then fills the list of modules.
        view.modulePlacementCollection->SelectFirst();
        view.textTitle->Value(texts_.GetLocalization(type).title);
        // Stars need a quality, and an item without one must not be asked for it.
        view.starsView->GetObject().SetActive(weapon->hasQuality());
        if (weapon->hasQuality()) view.starsView->SetStars(weapon->quality(), improvements_.GetMaxItemQuality(type));
    }

    void ShowModules(const WeaponModulePlacementView* place) {
        ContainerItemEntity* weapon = Weapon();
        if (!place || !weapon) return;
        View().moduleCollection->Clear();
        // These remember whether the list already offers a module on the weapon, or one that the
        // player carries. Together they decide on the extra row at the end.
        bool isFitted = false, isCarried = false;
        for (ContainerItemEntity* module : service_.GetWeaponAndPlayerModules(place->ModuleType, weapon->uid())) {
            AvailableWeaponModuleView& row = View().moduleCollection->Add(icons_.GetIconObject(module->objectType()));
            row.EntityUid = module->uid();
            row.ModuleType = module->weaponModuleType();
            // A module is installed if the item that contains it is this weapon. Any other
            // container means that the player carries it.
            row.SetInstalled(module->inContainer().Uid == weapon->uid());
            (row.IsInstalled() ? isFitted : isCarried) = true;
        }
        const WeaponModuleVo* lacking = modules_.Get(place->ModuleType);
        // The extra row offers a module that has to be made or bought. It is left out if the
        // player carries one, or if one is fitted and no second can be added. If none is fitted
        // but something else blocks it, the row still appears, and WhyNot can explain the reason.
        if (!lacking || isCarried || (isFitted && !service_.CanInstallModule(place->ModuleType, weapon->uid()))) return;
        AvailableWeaponModuleView& row = View().moduleCollection->Add(icons_.GetIconObject(lacking->objectType));
        // EntityUid keeps its default value here. Install recognises by it that the module does
        // not exist yet.
        row.ModuleType = place->ModuleType;
        row.SetInstalled(false);
        row.iconImage->Color({1, 1, 1, 0.4f});
    }

    void ShowModule(const AvailableWeaponModuleView* module) {
        ContainerItemEntity* weapon = Weapon();
        // The weapon and the row are tested first, as either can be null. The same check by the
        // service decides whether WhyNot has something to explain.
        View().SetAvailable(*View().installModuleButton,
                            weapon && module && !module->IsInstalled() &&
                                service_.CanInstallModule(module->ModuleType, weapon->uid()));
        View().SetAvailable(*View().uninstallModuleButton,
                            module && module->IsInstalled()); // only installed modules can be removed
        View().textWhyNot->Value(weapon && module ? WhyNot(*module, weapon->uid()) : "");
        if (!weapon) return;
        // The weapon's numbers already include installed modules.
        View().characteristicsView->Configure(
            *weapon, module && !module->IsInstalled() ? modules_.Get(module->ModuleType) : nullptr);
        // The stage also receives the type of an installed module. Only the numbers treat it
        // differently, because it is already counted in them.
        stage_.ShowInWeaponsWorkbench(weapon->uid(), module ? std::optional(module->ModuleType) : std::nullopt);
    }

    /// Explains why the chosen module cannot be installed.
    std::string WhyNot(const AvailableWeaponModuleView& module, Uid weapon) const {
        // There is nothing to explain if the module is already on the weapon or could be added
        // now.
        if (module.IsInstalled() || service_.CanInstallModule(module.ModuleType, weapon)) return {};
        // A module in the way is named, so that the player knows which one to remove. If there is
        // none, the only reason left to tell is that the slots are used up.
        const ContainerItemEntity* other = service_.GetModuleInTheWay(module.ModuleType, weapon);
        return other ? Format("{0}: remove it first", texts_.GetLocalization(other->objectType()).title)
                     : "No slot is left on this weapon";
    }

    void Install() {
        ContainerItemEntity* weapon = Weapon();
        AvailableWeaponModuleView* module = View().moduleCollection->Selected();
        if (!weapon || !module || module->IsInstalled()) return;
        // A row without an entity stands for a module that the player lacks, so the popup offers
        // to make or buy it. An existing module is installed at once, without a question.
        if (module->EntityUid == Uid()) lacking_.Open(module->ModuleType, weapon->uid());
        else service_.InstallModule(module->EntityUid, weapon->uid(), nullptr);
    }
    void Uninstall() {
        AvailableWeaponModuleView* module = View().moduleCollection->Selected();
        // No callback is passed. The removed module changes its container, and the listener then
        // fills the list again.
        if (module && module->IsInstalled()) uninstall_.Open(module->EntityUid, nullptr);
    }

    WeaponModuleUninstallViewController& uninstall_ = Need();
    WeaponModuleInstallLackingViewController& lacking_ = Need();
    SignalBus& bus_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IWeaponModuleService& service_ = Need();
    IImprovementService& improvements_ = Need();
    IWeaponsWorkbenchStageService& stage_ = Need();
    IWeaponModuleBase& modules_ = Need();
    IWeaponModulePlacementIconBase& placeIcons_ = Need();
    IIconsDatabase& icons_ = Need();
    IObjectLocalizer& texts_ = Need();
    Subscriptions subscriptions_;
    ContainerItemEntity* ears_ = nullptr; // notified when any item is moved
    Subscription listening_;
};
REGISTER_UI(WeaponModuleViewController)

} // namespace
