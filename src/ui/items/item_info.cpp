/*
 * Shows a small description panel beside a tapped item. ItemInfoShowManager receives the signal,
 * sorts the object type into a kind and passes the signal to the first controller of that kind.
 * The controller stores the type and the uid, follows the entity if there is one, opens its
 * window, places the view beside the slot and fills it through UpdateView(), which some kinds
 * extend. Controllers keep the uid instead of a pointer and look the item up again when needed, so
 * an item without an entity, such as one in a recipe, is described by its type alone.
 */
#include "ui/items/item_info.h"

#include "crafting/crafting_settings.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/signals/windows.h"
#include "items/container_service.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "items/object_settings.h"
#include "items/upkeep.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/events/container_item.h"
#include "model/records/blueprint_receipts.h"
#include "model/records/object_type.h"
#include "model/records/weapon_vo.h"
#include "places/location_settings.h"
#include "ui/items/player_panels.h"

REGISTER_COMPONENT(ResourceItemInfoView)
REGISTER_COMPONENT(ConsumableItemInfoView)
REGISTER_COMPONENT(ClothingItemInfoView)
REGISTER_COMPONENT(OtherItemInfoView)
REGISTER_COMPONENT(ItemInfoTextValue)
REGISTER_COMPONENT(WeaponCharacteristicsView)
REGISTER_COMPONENT(WeaponItemInfoView)

// --- views ---

void AItemInfoView::Describe(EObjectType type) {
    const ObjectLocalizationValue& text = texts_->GetLocalization(type);
    TextItemCaption->Value(text.title);
    TextInfo->Value(text.description);
    ImageIcon->Sprite(icons_->GetIconObject(type));

    std::vector<std::string> places;
    for (ELocationType location : objects_->GetObject(type).locations) places.push_back(locations_->GetTitle(location));
    // Without a known place the label is hidden, so its unfinished sentence is not seen.
    textFoundOnLocations->GetObject().SetActive(!places.empty());
    textFoundOnLocations->Value("Can be found on " + ::Join(places, ", "));
    // Some panels have no such label, and for them the description ends here.
    if (!textProducedInStation) return;
    std::vector<std::string> ways;
    if (auto station = helper_->GetStationToProduce(type))
        ways.push_back("in " + texts_->GetLocalization(*station).title);
    if (helper_->IsMadeByHand(type)) ways.push_back("by hand");
    // Station and handwork can both apply. An item made in a station titled "Forge" and also by
    // hand reads "Produced in Forge or by hand".
    textProducedInStation->Value(ways.empty() ? "No station to produce" : "Produced " + ::Join(ways, " or "));
}

void AItemInfoView::OfferToPass(EPassing way) {
    ButtonPass->GetObject().SetActive(way != EPassing::None);
    // The last text also covers EPassing::None, but the button is hidden in that case.
    TextPass->Value(way == EPassing::Take ? "Take" : way == EPassing::PutIn ? "Put in the chest" : "Take off");
}

void AItemInfoView::StandBeside(const Vector3& slot, ::RectTransform& buttons) {
    // Kept for Frame(), which needs the height of the button row after the panel has been placed.
    buttons_ = buttons;
    // The slot comes in world coordinates and is turned into the view's own, where a negative x
    // lies left of the origin. The pivot then sits on the panel edge that faces the slot, so the
    // panel grows away from it whatever its width.
    Vector3 place = GetTransform().InverseTransformPoint(slot);
    bool toTheRight = place.x < 0;
    MovablePivot->Pivot({toTheRight ? 0.f : 1.f, 0.5f});
    // Beside the panel with the item, so that its buttons stay free.
    constexpr float leftPanels = 650, rightPanels = 754;
    Rect screen = Rectangle().Rect();
    // The panel stands 220 units from the slot but not over the item panels. On a screen from -960
    // to 960 the left limit is -310: a slot at -700 would give -480 and is moved to -310, while a
    // slot at -400 gives -180 and stays. On the right the limit is 206, so a slot at 500 gives 206
    // instead of 280.
    float x = toTheRight ? std::max(place.x + 220, screen.x + leftPanels)
                         : std::min(place.x - 220, screen.x + screen.width - rightPanels);
    // The panel's centre is shifted 150 units towards the middle: a slot at y -300 gives -150, and
    // one at 300 gives 150.
    MovablePivot->AnchoredPosition({x, place.y + (place.y < 0 ? 150.f : -150.f)});
}

/// Fits the height to the content, and keeps the panel on the screen.
void AItemInfoView::Frame() {
    Rect own = MovablePivot->Rect(), whole = Rectangle().Rect();
    Vector2 place = MovablePivot->AnchoredPosition();
    // If the panel is larger than the space, low exceeds high, which std::clamp does not allow.
    // The midpoint is used then, so the panel sticks out equally on both sides: 30 and 10 give 20.
    auto within = [](float value, float low, float high) {
        return low < high ? std::clamp(value, low, high) : (low + high) / 2;
    };
    constexpr float margin = 20;
    // The lower limit is measured from the bottom of the view. It is the plain margin unless the
    // action buttons are visible.
    float bottom = margin;
    if (buttons_ && buttons_->GetObject().ActiveInHierarchy()) {
        ::Rect row = buttons_->ScreenRect();
        // Lifts the limit above the button row, but not so far that the panel would leave the top.
        // In a view 1080 high that starts at -540, a row ending at -400 gives 160. A panel 600
        // high could go up to 460, so 160 holds. One 950 high allows only 110, and it overlaps the
        // buttons rather than the upper edge.
        auto top = Rectangle().FromScreen({row.x, row.y + row.height});
        if (top) bottom = std::max(margin, std::min(top->y - whole.y + margin, whole.height - own.height - margin));
    }
    // Subtracting own.x and own.y turns limits for the panel's edges into limits for its pivot.
    // For a panel 500 wide in a view from -960 to 960, a pivot on the left edge may lie between
    // -940 and 440, and one on the right edge between -440 and 940.
    Vector2 fitting{within(place.x, whole.x + margin - own.x, whole.x + whole.width - margin - own.x - own.width),
                    within(place.y, whole.y + bottom - own.y, whole.y + whole.height - margin - own.y - own.height)};
    // The position is written only if it differs, so a panel that already fits is left untouched.
    if (!(fitting == place)) MovablePivot->AnchoredPosition(fitting);
}

void ItemInfoTextValue::SetNameAndValue(const std::string& name, const std::string& value) {
    textName->Value(name);
    textValue->Value(value);
    // Filling a row also shows it again, which undoes the Disable() that comes before a new
    // weapon.
    GetObject().SetActive(true);
}
void ItemInfoTextValue::SetNameAndValue(const std::string& name, float value) {
    SetNameAndValue(name, Format("{0:0.##}", value));
}

bool WeaponCharacteristicsView::TrySetWeaponCharacteristics(const ContainerItemEntity& item, float durability) {
    // Rows are hidden before the first return, so neither a failed call nor a weapon with fewer
    // values leaves old rows visible.
    for (auto& element : elements) element->Disable();
    if (!item.hasWeapon()) return false;
    const WeaponVo& weapon = item.weapon();
    bool melee = weapon.attackType == EWeaponAttackType::Melee;
    if (!melee && weapon.attackType != EWeaponAttackType::Range) return false;
    // The rows are found by position, and at() throws if one is missing. A melee weapon needs five
    // elements and a ranged one six.
    elements.at(0)->SetNameAndValue("Damage", Format("{0:0.##} - {1:0.##}", weapon.damage.min, weapon.damage.max));
    elements.at(1)->SetNameAndValue("Crit bonus", weapon.criticalDamageMultiplier);
    // The probability is a fraction and is shown as a percentage: 0.15 becomes 15.
    elements.at(2)->SetNameAndValue("Crit chance", weapon.criticalStrikeProbability * 100);
    elements.at(3)->SetNameAndValue("Durability", durability);
    if (melee) {
        // Row 4 holds a different value for each attack type. Row 5 stays hidden for melee
        // weapons.
        elements.at(4)->SetNameAndValue("Attack range", weapon.maxAttackDistance);
    } else {
        elements.at(4)->SetNameAndValue("Spread", weapon.spread);
        elements.at(5)->SetNameAndValue("Reload Time", weapon.reloadTimeSec);
    }
    return true;
}

// --- windows with one panel each ---

#define ITEM_INFO_WINDOW(Kind)                                                                                         \
    class Kind##ItemInfoWindow final : public WindowBase, public IPopUp, public IAttached {                            \
    public:                                                                                                            \
        std::string Name() const override { return #Kind "ItemInfo"; }                                                 \
                                                                                                                       \
    protected:                                                                                                         \
        void AddControllers() override { AddControllersNamed({#Kind "ItemInfoViewController"}); }                      \
    };                                                                                                                 \
    REGISTER_UI(Kind##ItemInfoWindow)

// The macro builds the controller's name from the kind. A controller class must therefore keep the
// matching name, such as ResourceItemInfoViewController, or its window will ask for one that does
// not exist.
ITEM_INFO_WINDOW(Resource)
ITEM_INFO_WINDOW(Weapon)
ITEM_INFO_WINDOW(Consumable)
ITEM_INFO_WINDOW(Clothing)
ITEM_INFO_WINDOW(Other)

namespace {

// The common course of a panel. Derived controllers add their content in UpdateView() and call
// this version first for the shared part.
template <EItemInfo Info, class TView, class TWindow>
class AItemInfoViewController : public Extends<UiController<TView>, IItemInfoViewController, IInitializable>,
                                public Object,
                                public IInContainerListener {
public:
    void Initialize() override {
        subscriptions_ += bus_.Subscribe<SignalCloseItemInfo>([this](const SignalCloseItemInfo&) { Close(); });
        for (auto& button : {this->View().ButtonCloseBack, this->View().ButtonBackground})
            subscriptions_ += button->onClick.Add([this] { Close(); });
        subscriptions_ += this->View().ButtonPass->onClick.Add([this] { Pass(); });
    }

    EItemInfo Kind() const final { return Info; }

    void HandleShow(const SignalShowItemInfo& signal) override {
        constexpr float TwoTapsS = 0.4f;
        // The time of the previous tap is fetched and replaced in one step, so a tap on another
        // item also restarts the measure. Unscaled time keeps the interval independent of the
        // speed of the game.
        float now = this->View().GetEngine().clock.UnscaledTime(), before = std::exchange(tappedAt_, now);
        // A second tap on the same item within 0.4 seconds passes it on at once: taps at 10.0 and
        // 10.3 do, taps at 10.0 and 10.5 do not. The test must come before uid_ is overwritten. An
        // item without an entity has its pass button hidden and so cannot get through.
        if (signal.EntityUid == uid_ && now - before < TwoTapsS &&
            this->View().ButtonPass->GetObject().ActiveInHierarchy())
            return Pass();
        type_ = signal.ItemType;
        uid_ = signal.EntityUid;
        ContainerItemEntity* item = Item();
        // The item shown before is let go first. Otherwise its move or destruction could still
        // reach this panel.
        following_.Clear();
        if (item) {
            following_ += item->Listen(*this);
            following_ += item->OnDestroy([this](Entity&) { Close(); });
        }
        // An open window is reused for another item of the same kind, and just its place and
        // content change.
        if (!this->View().IsShow()) {
            // This controller listens to the signal too. It is fired only while its own window is
            // closed, so it does not shut a panel that is in use.
            bus_.Fire(SignalCloseItemInfo{}); // closes the panel of another kind of item
            OpenWindow<TWindow>(bus_, EWindowLayer::Local);
        }
        // The parent of the drop button is taken as the row of action buttons that the panel has
        // to keep clear of.
        this->View().StandBeside(signal.SlotWorldPosition, *inventory_.ButtonDrop->Rectangle().Parent());
        this->View().OfferToPass(item ? passing_.WayOf(*item) : EPassing::None);
        // Comes after type_ and uid_ have been set, since the content is read from them.
        UpdateView();
    }

    /// The text and the buttons only apply to the item's old place.
    void OnInContainer(ContainerItemEntity& moved, Uid) final {
        if (&moved == Item()) Close();
    }

protected:
    virtual void UpdateView() { this->View().Describe(type_); }
    /// Null for an item that is in no container, such as one in a recipe.
    ContainerItemEntity* Item() const { return uid_ == Uid() ? nullptr : containerItem_.GetEntityWithUid(uid_); }

    ContainerItemContext& containerItem_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    EObjectType type_ = EObjectType::None;
    Uid uid_;

private:
    void Close() { this->CloseWindow(bus_, EWindowLayer::Local); }
    void Pass() {
        // The item may have vanished since the panel opened. The panel then closes without passing
        // anything.
        if (ContainerItemEntity* item = Item()) passing_.Pass(*item);
        Close();
    }
    StackPassing& passing_ = Need();
    InventoryView& inventory_ = Need();
    // Bound to the item on show and cleared with each new one, while subscriptions_ holds the
    // buttons and signals for good.
    Subscriptions following_;
    float tappedAt_ = 0;
};

struct ResourceItemInfoViewController final
    : AItemInfoViewController<EItemInfo::Resource, ResourceItemInfoView, ResourceItemInfoWindow> {
    void UpdateView() override {
        AItemInfoViewController::UpdateView();
        // Both numbers go by type and not by entity, so they also work for an item in a recipe.
        // One is the player's count, the other that of the inbox container.
        View().textInventory->Value(Format("{0}", containers_.GetCurrentPlayerCountByType(type_)));
        View().textInbox->Value(
            Format("{0}", containers_.GetCurrentItemCountInContainerByType(type_, container_.inboxEntity()->uid())));
    }

    IContainerService& containers_ = Need();
    ContainerContext& container_ = Need();
};
REGISTER_UI(ResourceItemInfoViewController)

struct ConsumableItemInfoViewController final
    : AItemInfoViewController<EItemInfo::Consumable, ConsumableItemInfoView, ConsumableItemInfoWindow> {
    void UpdateView() override {
        AItemInfoViewController::UpdateView();
        View().textEffects->Value(Effects());
    }

    std::string Effects() const {
        const ConsumableObjectVo* thing = consumables_.GetConsumableNullable(type_);
        // An object without a consumable entry gets this text, while an entry whose values are all
        // zero or less gives an empty one.
        if (!thing) return "No effects";
        // Positive values give one line each, in the order of the list. Health 20, hunger 0 and
        // thirst 5 give "Restores 20 health" and "Restores 5 thirst".
        std::vector<std::string> lines;
        for (auto [value, name] : {std::pair(thing->health, "health"),
                                   {thing->hunger, "hunger"},
                                   {thing->stamina, "stamina"},
                                   {thing->thirst, "thirst"}})
            if (value > 0) lines.push_back(Format("Restores {0} {1}", value, name));
        return Join(lines, "\n");
    }
    IConsumableObjectsBase& consumables_ = Need();
};
REGISTER_UI(ConsumableItemInfoViewController)

struct ClothingItemInfoViewController final
    : AItemInfoViewController<EItemInfo::Clothing, ClothingItemInfoView, ClothingItemInfoWindow> {};
REGISTER_UI(ClothingItemInfoViewController)

struct OtherItemInfoViewController final
    : AItemInfoViewController<EItemInfo::Other, OtherItemInfoView, OtherItemInfoWindow> {};
REGISTER_UI(OtherItemInfoViewController)

/// An item that exists is shown with its own stars and wear.
struct WeaponItemInfoViewController final
    : AItemInfoViewController<EItemInfo::Weapon, WeaponItemInfoView, WeaponItemInfoWindow>,
      public IContainerItemDurabilityListener,
      public IContainerItemMaxDurabilityListener,
      public IContainerItemQualityListener {
    void Initialize() override {
        // The base version must run as well, since it connects the close and pass buttons.
        AItemInfoViewController::Initialize();
        subscriptions_ += View().ButtonRepair->GetButton().onClick.Add([this] { Ask<SignalShowRepairItemInfo>(); });
        subscriptions_ +=
            View().ButtonImprovement->GetButton().onClick.Add([this] { Ask<SignalShowImprovementItemInfo>(); });
    }

    void OnDurability(ContainerItemEntity& item, float) override {
        // Wear affects just the repair button here, so the rest is not rebuilt. The item is still
        // followed after the panel has closed, hence the test for visibility.
        if (View().IsShow() && item.hasObjectType()) ShowRepair(item);
    }
    // Maximum durability is among the listed characteristics and quality sets the stars, so these
    // changes rebuild the whole content.
    void OnMaxDurability(ContainerItemEntity&, float) override { UpdateView(); }
    void OnQuality(ContainerItemEntity&, int) override { UpdateView(); }

    void UpdateView() override {
        AItemInfoViewController::UpdateView();
        WeaponItemInfoView& view = View();
        ContainerItemEntity* item = Item();
        bool hasStars = item && item->hasQuality();
        view.ItemStarsView->GetObject().SetActive(hasStars);
        if (hasStars) view.ItemStarsView->SetStars(item->quality(), improvements_.GetMaxItemQuality(type_));
        // The number listed as durability is the maximum, not what is left. It is 0 for an item
        // that has none.
        float durability = item && item->hasMaxDurability() ? item->maxDurability() : 0;
        // The call fills the rows and its result decides whether they are seen. Without an entity
        // it is skipped and the block is hidden.
        view.WeaponCharacteristicsView->GetObject().SetActive(
            item && view.WeaponCharacteristicsView->TrySetWeaponCharacteristics(*item, durability));

        // Repair and improvement are offered for a weapon in the player's inventory or equipment,
        // not for one in a chest or a recipe.
        bool own = item && IsPlayers(*item);
        // The parent is switched as well, so whatever else it holds disappears together with the
        // button.
        view.ButtonRepair->GetObject().Parent()->SetActive(own);
        view.ButtonRepair->GetObject().SetActive(own && repairs_.HasRepairSettings(type_));
        view.ButtonImprovement->GetObject().SetActive(own && improvements_.HasImprovementSettings(type_));
        // Past this point item cannot be null, because own includes that test. The lines that
        // follow depend on it.
        if (!own) return;
        ShowRepair(*item);
        if (item->hasQuality() && improvements_.HasImprovementSettings(type_))
            view.ButtonImprovement->SetAvailable(!improvements_.HasMaxQuality(uid_));
    }

    bool IsPlayers(const ContainerItemEntity& item) const {
        // Either container may be missing, and an item may lie in none. Both cases count as not
        // owned.
        auto lies = [&](const ContainerEntity* container) {
            return container && item.hasInContainer() && item.inContainer().Uid == container->uid();
        };
        return lies(container_.inventoryEntity()) || lies(container_.equipmentEntity());
    }
    void ShowRepair(const ContainerItemEntity& item) {
        // If either value is missing, the button keeps its present state.
        if (!item.hasDurability() || !item.hasMaxDurability()) return;
        float now = item.durability(), full = item.maxDurability();
        // Compares with a tolerance relative to the larger value, so rounding does not make a full
        // weapon look worn. At 100 the limit is about 0.0001: 99.99995 counts as full, and 99.9
        // can be repaired. If both values are 0, nothing is left to repair.
        View().ButtonRepair->SetAvailable(std::abs(full - now) > 1e-6f * std::max(std::abs(full), std::abs(now)));
    }
    template <class TSignal>
    void Ask() {
        // Both signals need a real item, so the request is dropped for a default uid or an unset
        // type.
        if (uid_ != Uid() && type_ != EObjectType::None) bus_.Fire(TSignal{uid_, type_});
    }

    IRepairService& repairs_ = Need();
    IImprovementService& improvements_ = Need();
    ContainerContext& container_ = Need();
};
REGISTER_UI(WeaponItemInfoViewController)

struct ItemInfoHelper final : Implements<IItemInfoHelper> {
    std::optional<EObjectType> GetStationToProduce(EObjectType type) const override {
        // The first receipt with this outcome wins, even if several stations make the item. The
        // station type is turned into an object type through its name, so a station must be
        // spelled the same in both enums.
        for (const StationReceipt& receipt : stations_.Receipts())
            if (receipt.outcome.Type == type) return ParseEnum<EObjectType>(NameOf(receipt.stationType));
        return {};
    }
    bool IsMadeByHand(EObjectType type) const override {
        return std::ranges::any_of(blueprints_.Receipts(),
                                   [type](auto& receipt) { return receipt.outcome.Type == type; });
    }

    IStationReceiptsBase& stations_ = Need();
    IBlueprintReceiptsBase& blueprints_ = Need();
};
REGISTER_SERVICE(ItemInfoHelper)

struct ItemInfoShowManager final : Implements<IInitializable> {
    void Initialize() override {
        // The search stops at the first panel of the right kind. If there is none, the tap has no
        // effect.
        asked_ = bus_.Subscribe<SignalShowItemInfo>([this](const SignalShowItemInfo& signal) {
            EItemInfo kind = KindOf(signal.ItemType);
            for (IItemInfoViewController* panel : panels_)
                if (panel->Kind() == kind) return panel->HandleShow(signal);
        });
    }

    EItemInfo KindOf(EObjectType type) const {
        // The weapon base is asked first and overrides the object settings. An object whose
        // equipment type is Weapon but which is missing from that base is sorted by its group
        // below.
        if (weapons_.Has(type)) return EItemInfo::Weapon;
        const ObjectSettingVo& thing = objects_.GetObject(type);
        // The equipment type comes before the group: boots in the Resource group still open the
        // clothing panel. The cases are listed without a default, so a compiler can warn when a
        // new type is added.
        switch (thing.equipmentType) {
        case EEquipmentType::Head:
        case EEquipmentType::Underwear:
        case EEquipmentType::Outerwear:
        case EEquipmentType::Backpack:
        case EEquipmentType::Pants:
        case EEquipmentType::Boots: return EItemInfo::Clothing;
        case EEquipmentType::None:
        case EEquipmentType::Weapon: break;
        }
        if (thing.objectGroup == ObjectGroupType::Resource) return EItemInfo::Resource;
        // Any group other than Resource and Consumable ends up as Other, so an object that fits
        // nowhere else still gets a panel.
        return thing.objectGroup == ObjectGroupType::Consumable ? EItemInfo::Consumable : EItemInfo::Other;
    }

    IWeaponBase& weapons_ = Need();
    IObjectsSettingBase& objects_ = Need();
    SignalBus& bus_ = Need();
    std::vector<IItemInfoViewController*> panels_ = Need();
    Subscription asked_;
};
REGISTER_SERVICE(ItemInfoShowManager)

} // namespace
