/*
 * Runs the panels of the player's item screens: inventory, worn backpack, equipment with a
 * character that can be turned, the picture of a dragged item, and the tabs. EquipmentWindow lists
 * the controllers that appear together. The three container panels open their container on show
 * and close it on hide, and the inventory and backpack also share one slot getter and one set of
 * handlers, which go to the panel where a slot was chosen last. Drops on equipment slots become
 * container actions with a strategy, so the panels do not change the items themselves.
 */
#include "ui/items/player_panels.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "engine/windows/ui_initializable.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "items/icons.h"
#include "items/item_signals.h"
#include "model/attribute.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/screen/item_windows.h"
#include "model/signals/items.h"
#include "player/progress/perk_service.h"
#include "ui/framework/close_view.h"
#include "world/linkable.h"

// A declaration is enough, as the type serves only as a template argument of OpenWindow.
struct PerksWindow;

REGISTER_COMPONENT(InventoryView)
REGISTER_COMPONENT(BackpackView)
REGISTER_COMPONENT(CharacterEquipmentView)
REGISTER_COMPONENT(EquipmentView)
REGISTER_COMPONENT(DragView)
REGISTER_COMPONENT(FastMenuToggleView)
REGISTER_COMPONENT(FastMenuView)
REGISTER_UI(InventoryViewController)

// --- the inventory ---

ContainerItemLinkableItemSlot* InventoryView::GetSlotOfType(EObjectType type) const {
    for (auto* slot : *linkableContainerItems)
        if (slot->ObjectType() == type) return slot;
    return nullptr;
}

void InventoryViewController::OnShow() {
    // Runs when a slot is chosen. It makes this panel the current source of the slot before the
    // handlers wake, so that they do not act on a choice in the backpack.
    auto choose = [this] {
        slots_.CurrentGetter(this);
        handlers_.ActivateHandlers();
    };
    if (hud_) hud_->SetInventoryNotificationVisible(false);
    Open(ExpandableUid(), choose, [this] { handlers_.DeactivateHandlers(); });
    // Nothing is chosen yet when the window appears, so the handlers start switched off until
    // choose runs.
    handlers_.DeactivateHandlers();
    View().TextNoRoom->GetObject().SetActive(false);
    contexts_.game.isGamePaused(true);
}
// Has to undo the pause set in OnShow, or the game would stay paused after the window closes.
void InventoryViewController::OnHide() {
    CloseContainer();
    contexts_.game.isGamePaused(false);
}
void InventoryViewController::ShowNoRoom(const std::vector<ItemVo>& left) {
    constexpr float ReadS = 5;
    std::vector<std::string> things;
    // With titles Wood and Stone and counts 12 and 3, the line reads "No room for Wood × 12, Stone
    // × 3". The no-break spaces keep a title's end and its count on the same line.
    for (const ItemVo& item : left)
        things.push_back(Format("{0}\u00a0×\u00a0{1}", texts_.GetLocalization(item.Type).title, item.Count));
    SceneObject& line = View().TextNoRoom->GetObject();
    View().TextNoRoom->Value("No room for " + Join(things, ", "));
    line.SetActive(true);
    left_ = left;
    shownAt_ = clock_.UnscaledTime();
    // Unscaled time is used because the game is paused while this window is open. Keeping the
    // timer in reading_ lets ForgetNoRoom end it early.
    reading_ = timers_.After(
        ReadS, [&line] { line.SetActive(false); }, TimeIn::Unscaled);
}
void InventoryViewController::ForgetNoRoom(const ContainerItemEntity& moved) {
    bool isOne = moved.hasObjectType() && std::ranges::count(left_, moved.objectType(), &ItemVo::Type) > 0;
    // The exact comparison of floats works because shownAt_ is a plain copy of a reading of the
    // same clock. Once the clock has moved on, moving one stack of a listed type drops the whole
    // warning, even if several types were listed.
    if (!isOne || clock_.UnscaledTime() == shownAt_) return; // not for items that did fit, which move at once
    left_.clear();
    reading_.End();
    View().TextNoRoom->GetObject().SetActive(false);
}

// --- the backpack ---

namespace {

/// Shows ten slots, and unlocks as many as the backpack has. The backpack and its container have the same `Uid`.
class BackpackViewController final
    : public ALinkableContainerViewController<BackpackView, IBackpackViewController, IInitializable> {
public:
    void Initialize() override {
        // Must come before the loop below, which subscribes to the slots that exist at that
        // moment.
        View().linkableContainerItems->Resize(10);
        // The panel and its slots all listen, so a backpack can be dropped anywhere on it. Once
        // one is worn, PutOn returns at once and these listeners have no effect on ordinary drops.
        wearing_ += PointerEvents::Of(View()).drop.Add([this](PointerEvent&) { PutOn(); });
        for (Slot* slot : Slots()) wearing_ += slot->Pointer().drop.Add([this](PointerEvent&) { PutOn(); });
    }
    void BlinkNonEmptySlots() override {
        // An empty slot reports an empty Uid.
        for (Slot* slot : Slots())
            if (slot->EntityUid() != Uid()) dynamic_cast<ContainerItemBlinkingSlot&>(*slot).Blink();
    }
    // The Uid is ignored because ShowWorn looks up the worn backpack afresh, which lets putting on
    // and taking off share one path.
    void OnBackpackEquipped(Uid) override { ShowWorn(); }
    void OnBackpackUnequipped() override { ShowWorn(); }

protected:
    void OnShow() override { ShowWorn(); }
    void OnHide() override { CloseContainer(); }
    // Left empty on purpose of the fixed layout: the panel keeps its ten slots whatever the
    // capacity, and ShowWorn locks the surplus.
    void Resize(const ContainerEntity&) override {}

private:
    void ShowWorn() {
        const ContainerItemEntity* worn = EcsEquipmentUtils::WornBackpack(contexts_.containers, contexts_.items);
        Uid backpack = worn ? worn->uid() : Uid();
        auto choose = [this] {
            slots_.CurrentGetter(this);
            handlers_.ActivateHandlers();
        };
        View().wearsNone->SetActive(!worn);
        Open(backpack, choose, [this] { handlers_.DeactivateHandlers(); });
        ContainerEntity* container = contexts_.containers.GetEntityWithUid(backpack);
        int capacity = container ? container->capacity() : 0, index = 0;
        // With a capacity of 6, indexes 0 to 5 are unlocked and 6 to 9 locked. Without a container
        // the capacity is 0, so all ten are locked.
        for (Slot* slot : Slots()) dynamic_cast<ContainerItemBlinkingSlot&>(*slot).SetLocked(index++ >= capacity);
    }
    /// A player without a backpack can drop one here to put it on.
    void PutOn() {
        constexpr auto Backpack = EEquipmentType::Backpack;
        if (EcsEquipmentUtils::FindEquippedItem(contexts_.containers, contexts_.items, Backpack)) return;
        // The empty Uid stands for the item already in the slot; the check above has ruled one
        // out. The slot index comes from the equipment view, whose GetItem throws if it has no
        // backpack slot.
        ContainerActionExtensions::CreateDropContainerSlot(
            contexts_.actions, contexts_.containers.equipmentEntity()->uid(), Uid(), equipment_.GetItem(Backpack).Index,
            std::make_shared<EquipmentDropStrategy>(contexts_.actions, contexts_.items, Backpack, bus_));
    }

    IMultiContainerItemSlotGetter& slots_ = Need();
    IHandlersMediator& handlers_ = Need();
    IEquipmentView& equipment_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions wearing_;
};
REGISTER_UI(BackpackViewController)

} // namespace

// --- equipment ---

EquipmentSlotInfo EquipmentView::Find(EEquipmentType equipmentType) const {
    int index = 0;
    for (auto& slot : *linkableContainerItems) {
        auto* worn = dynamic_cast<EquipmentContainerItemSlot*>(slot.Get());
        if (worn && worn->EquipmentType == equipmentType) return {index, *worn};
        // Slots of another kind are counted too, so the index remains the position in the whole
        // list. PutOn passes it on as the slot to drop into.
        index++;
    }
    return {};
}
// Meant for callers that can go on without the slot: it logs and returns false where GetItem
// throws.
bool EquipmentView::HasSlotOfType(EEquipmentType equipmentType) const {
    if (Find(equipmentType).Value) return true;
    Log::Error("[EquipmentView] Equipment type not supported {0}", NameOf(equipmentType));
    return false;
}
EquipmentSlotInfo EquipmentView::GetItem(EEquipmentType equipmentType) const {
    EquipmentSlotInfo found = Find(equipmentType);
    if (!found.Value) throw std::invalid_argument("[EquipmentView] No slot with type: " + NameOf(equipmentType));
    return found;
}

void CharacterEquipmentView::Turn(float pixels) {
    // A drag of 90 pixels turns the view by 30 degrees. The float literal matters, since 1 / 3 in
    // integers would be 0.
    constexpr float DegreesPerPixel = 1 / 3.f; // independent of the frame rate
    rotationY_ += pixels * DegreesPerPixel;
}
void CharacterEquipmentView::Follow() {
    GameEntity* player = game_->playerEntity();
    if (!player || !player->hasPosition() || !player->hasRotation()) return;
    const Transform* shown = player->hasLink() && player->link().View ? player->link().View->LinkTransform() : nullptr;
    // If the player has no linked view at the moment, the camera keeps its previous subject.
    if (shown) eye_->subject = &shown->GetObject();
    // The drag angle is applied on top of the player's own rotation, so the chosen side stays in
    // view when the player turns.
    cameraContainer_->Place(player->position(), player->rotation() * Quaternion::Euler({0, rotationY_, 0}));
    if (place_) LookAside();
}

/// Turns the camera aside, so that the character appears in its area of the window at the usual size.
void CharacterEquipmentView::LookAside() {
    Rect screen = place_->GetCanvas()->Rectangle().ScreenRect();
    // This is the tangent of the angle to the area's centre. On a 1920 by 1080 screen with the
    // area centred at x = 1500, the offset is 540 / 540 = 1; a field of view of 60 degrees makes
    // it tan 30, about 0.577.
    float aside = (place_->ScreenRect().Center().x - screen.Center().x) / (screen.height / 2) *
                  std::tan(eye_->fieldOfView / 2 / Rad2Deg);
    Transform& eye = eye_->GetTransform();
    // Moving back by the root keeps the character's depth along the turned view axis at distance_,
    // and so its size. For 0.577 the factor is about 1.155, and the yaw below becomes 150 degrees.
    // It starts from the stored distance_, because scaling the current position would add up with
    // every frame.
    eye.LocalPosition({0, eye.LocalPosition().y, distance_ * std::sqrt(1 + aside * aside)});
    eye.LocalEulerAngles({0, 180 - std::atan(aside) * Rad2Deg, 0});
}

namespace {

class EquipmentViewController final : public ALinkableContainerViewController<EquipmentView, IUiInitializable> {
public:
    void InitializeUi() override {
        // The character view is created once and then only switched on and off, so the drag
        // handler below can go on using it.
        character_ = container_.InstantiateTemplate(View().characterTemplate.name, {}).Get<CharacterEquipmentView>();
        character_->GetObject().SetActive(false);
        character_->StandIn(View().ImageTableItems->Rectangle());
        turned_ = PointerEvents::Of(*View().ImageTableItems).drag.Add([this](PointerEvent& event) {
            character_->Turn(event.delta.x);
        });
    }

protected:
    void OnShow() override {
        camera_.SetCameraBlurEnabled(true);
        Open(contexts_.containers.equipmentEntity()->uid(), nullptr, nullptr);
        character_->ResetTurn();
        // Places the camera before it is switched on, so that it does not start from where it was
        // left last time.
        character_->Follow();
        character_->GetObject().SetActive(true);
    }
    void OnHide() override {
        camera_.SetCameraBlurEnabled(false);
        character_->GetObject().SetActive(false);
        CloseContainer();
    }
    void Resize(const ContainerEntity&) override {}
    void DropSlot(int index, Slot& slot) override {
        // The slot decides which type of equipment the strategy is made for. A slot of another
        // class would make this cast throw std::bad_cast.
        EEquipmentType type = dynamic_cast<EquipmentContainerItemSlot&>(slot).EquipmentType;
        ContainerActionExtensions::CreateDropContainerSlot(
            contexts_.actions, contexts_.containers.equipmentEntity()->uid(), slot.EntityUid(), index,
            std::make_shared<EquipmentDropStrategy>(contexts_.actions, contexts_.items, type, bus_));
    }

private:
    SignalBus& bus_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    Container& container_ = Need();
    Ref<CharacterEquipmentView> character_;
    Subscription turned_;
};
REGISTER_UI(EquipmentViewController)

} // namespace

// Controllers are listed as strings, so the compiler will not notice when a class is renamed and
// its entry here is not.
struct EquipmentWindow final : WindowBase {
    EquipmentWindow()
        : WindowBase("Equipment",
                     {"DragViewController", "SurvivalPointsLimitViewController", "SmallSurvivalPointsViewController",
                      "CoinsViewController", "InventoryViewController", "BackpackViewController",
                      "AttributePointsViewController", "AttributesPanelViewController", "EquipmentViewController",
                      "FastMenuViewController", "CloseViewController", "DamageViewController"}) {}
};
REGISTER_UI(EquipmentWindow)

// --- the picture that follows a dragged item ---

namespace {

class DragViewController final : public Extends<UiController<DragView>, IDragSlotHandler> {
public:
    void DrawSlot(const ContainerItemEntity& item, const Vector3& position) override {
        // Icon and count are set when a different item starts to be drawn; later calls for the
        // same item just move the picture.
        if (drawn_ != item.uid()) {
            drawn_ = item.uid();
            View().Slot->GetObject().SetActive(true);
            View().Image->Sprite(icons_.GetIconObject(item.objectType()));
            View().Count->Value(Format("{0}", item.count()));
        }
        View().Slot->GetTransform().Position(position);
    }
    void HideSlot() override {
        // Repeated calls are harmless, as only the first one after a drawing finds a Uid. Clearing
        // it also makes the next drag of the same item draw afresh.
        if (std::exchange(drawn_, Uid()) != Uid()) View().Slot->GetObject().SetActive(false);
    }

protected:
    void OnHide() override { HideSlot(); } // the finger may still be on the screen

private:
    IIconsDatabase& icons_ = Need();
    Uid drawn_;
};
REGISTER_UI(DragViewController)

} // namespace

// --- the tabs of the player's screens ---

void FastMenuToggleView::SetStatus(bool active) {
    iconImage->Color(active ? selectedColor : unselectedColor);
    selectImage->GetObject().SetActive(active);
}
void FastMenuView::SetStatus(const FastMenuToggleView& chosen) {
    // Tabs are compared by address, so the argument must be one of this view's own tabs; a copy
    // would leave all three unselected.
    for (FastMenuToggleView* tab : All()) tab->SetStatus(tab == &chosen);
}

namespace {

class FastMenuViewController final
    : public Extends<UiController<FastMenuView>, IFastMenuViewController, IUiInitializable> {
public:
    void InitializeUi() override {
        subscriptions_ += View().toggleEquipment->button->onClick.Add([this] { OpenInventory(true); });
        subscriptions_ += View().toggleBlueprints->button->onClick.Add([this] { OpenCraft(true); });
        subscriptions_ += View().togglePerks->button->onClick.Add([this] { OpenPerks(); });
        subscriptions_ += bus_.Subscribe<SignalAddItemInContainer>([this](const SignalAddItemInContainer& signal) {
            // Clothes taken off arrive from the equipment and are nothing new to the player. The
            // backpack is not counted as own here, so a stack moved from it does light the dot.
            bool isOwn = signal.FromContainerUid == container_.equipmentEntity()->uid() ||
                         signal.FromContainerUid == container_.inventoryEntity()->uid();
            if (signal.IsInventoryOrInbox && !isOwn) View().toggleEquipment->SetNotificationVisible(true);
        });
    }
    void OpenInventory(bool isBackWindow) override {
        if (isBackWindow) CloseWindow(bus_, EWindowLayer::Local);
        OpenWindow<EquipmentWindow>(bus_, EWindowLayer::Local);
        Choose(*View().toggleEquipment);
    }
    void OpenCraft(bool isBackWindow) override {
        // Stays empty when there is no window to go back from, so the code that handles the
        // request must check it before calling.
        std::function<void()> leave;
        if (isBackWindow) leave = [this] { CloseWindow(bus_, EWindowLayer::Local); };
        input_.CreateEntity().AddOpenBlueprints(leave);
        Choose(*View().toggleBlueprints);
    }

protected:
    void OnShow() override {
        // Clears the dots first, because the perks dot is then set from the points the player has
        // now.
        HideNotifications();
        View().togglePerks->SetNotificationVisible(perks_.CanLearn(attribute_.playerEntity()->perkPoints()));
    }
    void OnHide() override { HideNotifications(); }

private:
    void Choose(FastMenuToggleView& tab) {
        View().SetStatus(tab);
        tab.SetNotificationVisible(false);
    }
    void OpenPerks() {
        CloseWindow(bus_, EWindowLayer::Local);
        OpenWindow<PerksWindow>(bus_, EWindowLayer::Local);
        Choose(*View().togglePerks);
    }
    void HideNotifications() {
        for (FastMenuToggleView* tab : View().All()) tab->SetNotificationVisible(false);
    }

    AttributeContext& attribute_ = Need();
    ContainerContext& container_ = Need();
    InputContext& input_ = Need();
    IPerkService& perks_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_UI(FastMenuViewController)

} // namespace
