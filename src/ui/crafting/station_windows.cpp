// The windows of a station: one for crafting, one for upgrades, and a header that switches between them. They change
// nothing themselves: they send commands, and learn the results from the station's entity.
#include "crafting/craft_services.h"
#include "crafting/receipts.h"
#include "crafting/station_setup.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/windows.h"
#include "model/components/craft_request.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"
#include "ui/crafting/station_views.h"
#include "ui/framework/single_press.h"
#include "world/camera_holders.h"

// --- the windows ---

class AStationWindow : public WindowBase {
protected:
    // Fixes the order for both windows: the shared controllers come first, then those of the page,
    // then the header and the closing ones. A window supplies only the middle part through
    // AddPage. The strings match the class names given to REGISTER_UI, so a renamed controller has
    // to be renamed here too.
    void AddControllers() override {
        AddControllersNamed({"DragViewController", "SurvivalPointsLimitViewController",
                             "SmallSurvivalPointsViewController", "CoinsViewController", "InventoryViewController",
                             "BackpackViewController"});
        AddPage();
        AddControllersNamed({"StationMenuChangeViewController", "CloseViewController", "DamageViewController"});
    }
    virtual void AddPage() = 0;
};
// The page needs both controllers: the list of recipes reports its selection to the one that
// starts the craft.
class StationCraftWindow final : public AStationWindow {
public:
    std::string Name() const override { return "StationCraft"; }

protected:
    void AddPage() override {
        AddControllersNamed({"StationCraftContainerViewController", "StationCraftStartViewController"});
    }
};
REGISTER_UI(StationCraftWindow)

class StationUpgradeWindow final : public AStationWindow {
public:
    std::string Name() const override { return "StationUpgrade"; }

protected:
    void AddPage() override { AddControllersNamed({"StationUpgradeViewController"}); }
};
REGISTER_UI(StationUpgradeWindow)

namespace {

// --- crafting ---

class StationCraftStartViewController final : public ACraftStartViewController<StationCraftStartView> {
public:
    // The handlers capture this or the view and read stationUid_ only when they run. They are
    // added once and still serve whichever station is open at the time.
    void Initialize() override {
        ACraftStartViewController::Initialize();
        StationCraftStartView& view = View();
        subscriptions_ +=
            bus_.Subscribe<SignalCannotExpandDuringCraft>([&view](const SignalCannotExpandDuringCraft& signal) {
                // Blueprint stations are left out, so a full inventory shows no message here for
                // them.
                if (signal.StationType != EStationType::Blueprint)
                    view.Notification->DisplayNotification("Inventory is full", false);
            });
        // A command is a new entity that carries the station's uid. Nothing is changed on the view
        // here: it is redrawn when the station's own events arrive.
        subscriptions_ += view.ButtonTake->onClick.Add(
            [this] { craftStationAction_.CreateEntity().AddTakeCraftedItem(stationUid_); });
        subscriptions_ += view.ButtonSpeedUpOne->onClick.Add(
            [this] { craftStationAction_.CreateEntity().AddSpeedUpSingle(stationUid_); });
        subscriptions_ += view.ButtonSpeedUpAll->onClick.Add(
            [this] { craftStationAction_.CreateEntity().AddSpeedUpAll(stationUid_); });
        // The ingredients depend on the amount, so they are worked out again whenever the slider
        // moves.
        subscriptions_ += view.SliderCraftAmount->onChange.Add([this](float) { UpdateView(); });
        // Only the slider is moved. No limit is checked here, so the range is left to the slider
        // itself.
        subscriptions_ += view.ButtonCraftPlus->onClick.Add(
            [&view] { view.SliderCraftAmount->Value(view.SliderCraftAmount->Value() + 1); });
        subscriptions_ += view.ButtonCraftMinus->onClick.Add(
            [&view] { view.SliderCraftAmount->Value(view.SliderCraftAmount->Value() - 1); });
        // The signal avoids a direct link to the header's controller, which is subscribed to it
        // and does the switching.
        subscriptions_ += view.ButtonUpgrade->onClick.Add([this] { bus_.Fire(SignalChangeStationMenuToUpgrade{}); });
    }
    // Called by the list of recipes, which knows the lock of the selected row.
    void SelectLocked(bool locked) { View().isCurrentSlotLocked = locked; }

protected:
    void OnUpdateView() override {
        const CraftStationEntity* station = GetStation();
        // The station may be gone, or none may have been chosen yet. The view then keeps what it
        // showed.
        if (!station) return;
        // Looks only at whether the station's level allows the recipe, not at the ingredients.
        View().ButtonStart->SetAvailable(upgrades_.IsUnlocked(stationUid_, outcomeItem_.Type));
        View().ItemResultView->SetObjectType(outcomeItem_.Type);
        bool busy = station->isInProcessing() || station->isCompleted();
        // A busy station shows the ingredients of the work it has, not of the slider. The amount
        // is raised to at least 1, so a reported 0 still lists the ingredients for one item, while
        // 3 stays 3. An idle station uses the slider.
        ShowIngredients(busy ? std::max(crafts_.GetStationCraftingAmount(stationUid_), 1) : View().SelectedAmount());
    }
    CraftRequest GetCraftRequest() const override {
        return CraftRequest::Station(stationUid_, outcomeItem_.Type, View().SelectedAmount(), nullptr);
    }

private:
    IStationCraftService& crafts_ = Need();
    IStationUpgradeService& upgrades_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_UI(StationCraftStartViewController)

class StationCraftContainerViewController final
    : public ACraftContainerViewController<StationCraftContainerView, StationCraftContainerItemView,
                                           StationCraftStartViewController>,
      public Object,
      public ICraftStationLevelListener {
public:
    explicit StationCraftContainerViewController(StationCraftStartViewController& start)
        : ACraftContainerViewController(start) {}

    // A new level can unlock several recipes at once, so each row is checked again before the
    // update.
    void OnLevel(CraftStationEntity&, int) override {
        for (auto* recipe : *View().SlotsCollection) ShowLock(*recipe);
        UpdateView();
    }

protected:
    // Without a station the list is empty. The lookups below do the same for a missing receipt: no
    // ingredients, and a count of 0.
    std::vector<ItemVo> GetAllOutcomeItems() const override {
        return Station() ? receipts_.GetAllOutcomeItemsSortedByLevel(Station()->station().Type) : std::vector<ItemVo>();
    }
    std::vector<ItemVo> GetIncomeItems(EObjectType type) const override {
        const StationReceipt* receipt = Receipt(type);
        return receipt ? receipt->income : std::vector<ItemVo>();
    }
    int GetOutcomeCount(EObjectType type) const override {
        const StationReceipt* receipt = Receipt(type);
        return receipt ? receipt->outcome.Count : 0;
    }
    void UpdateSlot(StationCraftContainerItemView& recipe, const ItemVo& item) override {
        ACraftContainerViewController::UpdateSlot(recipe, item);
        recipe.textLevelToUnlock->Value(Format("{0}", upgrades_.GetRequiredLevel(stationUid_, item.Type)));
        // ShowLock takes the type from the row and not from the item, so it has to come after the
        // base class has handled the row.
        ShowLock(recipe);
    }

    /// The recipe stays selected until the player has taken the items.
    bool IsBusy() const { return Station() && (Station()->isInProcessing() || Station()->isCompleted()); }
    bool CanSelectSlot(const StationCraftContainerItemView&) const override { return !IsBusy(); }
    // While the station is busy, the selection is taken from the item in the station's slot and
    // not from the player. That restores the right recipe when the window is opened again in the
    // middle of the work.
    StationCraftContainerItemView& GetSlotToSelect() const override {
        if (!IsBusy()) return ACraftContainerViewController::GetSlotToSelect();
        const ContainerItemEntity* made = slots_.GetStationSlot(stationUid_);
        // An empty slot, or an item without a type, counts as None. Unless a row has that type,
        // the search ends in the error below.
        EObjectType type = made && made->hasObjectType() ? made->objectType() : EObjectType::None;
        for (auto* recipe : *View().SlotsCollection)
            if (recipe->ObjectType == type) return *recipe;
        Log::Error("[StationCraftContainerView] No slot of type {0}", type);
        // The method returns a reference and so has to name some row, even after the error.
        return ACraftContainerViewController::GetSlotToSelect();
    }
    void OnSlotSelected(StationCraftContainerItemView& recipe) override { start_.SelectLocked(recipe.IsLocked); }

    void OnShow() override {
        ACraftContainerViewController::OnShow();
        // Listening lasts only while the page is shown. The station is looked up each time, as a
        // different one may have been opened since.
        if (CraftStationEntity* station = Station()) listening_ = station->Listen(*this);
        camera_.SetCameraBlurEnabled(true);
    }
    void OnHide() override {
        // Undoes OnShow in reverse order. Dropping the subscription first means that no level
        // event reaches a page that is being hidden.
        listening_ = {};
        camera_.SetCameraBlurEnabled(false);
        ACraftContainerViewController::OnHide();
    }

private:
    // Looked up on each call and not stored, so a station that has disappeared gives null and not
    // a stale pointer. Callers have to check for it.
    CraftStationEntity* Station() const { return craftStation_.GetEntityWithUid(stationUid_); }
    const StationReceipt* Receipt(EObjectType type) const {
        return Station() ? receipts_.GetReceiptNullable(Station()->station().Type, type) : nullptr;
    }
    void ShowLock(StationCraftContainerItemView& recipe) const {
        recipe.SetLocked(!upgrades_.IsUnlocked(stationUid_, recipe.ObjectType));
    }

    CraftStationContext& craftStation_ = Need();
    IStationUpgradeService& upgrades_ = Need();
    IStationReceiptService& receipts_ = Need();
    IStationSlotService& slots_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    Subscription listening_;
};
REGISTER_UI(StationCraftContainerViewController)

// --- upgrades ---

class StationUpgradeViewController final
    : public Extends<UiController<StationUpgradeView>, IInitializable, IItemAddHandler, IItemRemoveHandler> {
public:
    void Initialize() override {
        pressed_ += View().ButtonUpgradeItems->GetButton().onClick.Add(
            [this] { craftStationAction_.CreateEntity().AddUpgradeForItems(stationUid_); });
        pressed_ += OnSinglePress(*View().ButtonUpgradeSurvivalPoints, [this] {
            craftStationAction_.CreateEntity().AddUpgradeForSurvivalPoints(stationUid_);
        });
    }
    /// Takes effect the next time the view is shown.
    void Configure(Uid station) { stationUid_ = station; }
    // Type and count are ignored, because the whole cost is shown again in any case.
    void HandleAddingItems(EObjectType, int, bool) override { OnItemsChanged(); }
    void HandleRemovingItems(EObjectType, int, bool) override { OnItemsChanged(); }

protected:
    void OnShow() override {
        CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid_);
        if (!station) return Log::Error("[StationUpgradeViewController] Invalid station uid {0}", stationUid_);
        camera_.SetCameraBlurEnabled(true);
        // The view may still be linked to the station from the last time, so it is released before
        // the new link.
        View().Unlink();
        View().Link(*station);
    }
    void OnHide() override { // also called when another window covers this one
        camera_.SetCameraBlurEnabled(false);
        View().Unlink();
    }

private:
    void OnItemsChanged() {
        // Items can change while this page is hidden or has no station. ShowItems needs a linked
        // station, so both are checked.
        if (IsActive() && View().LinkedEntity()) View().ShowItems();
    }

    CraftStationActionContext& craftStationAction_ = Need();
    CraftStationContext& craftStation_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    Uid stationUid_;
    Subscriptions pressed_;
};
REGISTER_UI(StationUpgradeViewController)

// --- switching between the pages ---

class StationMenuChangeViewController final
    : public Extends<UiController<StationMenuChangeView>, IStationMenuChangeViewController, IInitializable>,
      public Object,
      public IGameDestroyedListener {
public:
    void Initialize() override {
        subscriptions_ += View().OpenCraft->button->onClick.Add([this] { ChangeToCraft(); });
        subscriptions_ += View().OpenUpgrade->button->onClick.Add([this] { ChangeToUpgrade(); });
        subscriptions_ += bus_.Subscribe<SignalChangeStationMenuToUpgrade>(
            [this](const SignalChangeStationMenuToUpgrade&) { ChangeToUpgrade(); });
    }
    // The way in for a station. One that is being upgraded opens on the upgrade page, as the craft
    // page is closed to it. In other cases, even if no station is found, the craft page opens.
    void OpenStation(Uid station) override {
        stationUid_ = station;
        if (Station() && Station()->isUpgrading()) OpenUpgradePage();
        else OpenCraftPage();
    }
    // The thing in the world that carries the station is gone, so the window cannot stay open.
    void OnDestroyed(GameEntity&) override { CloseWindow(bus_, EWindowLayer::Local); }

protected:
    void OnShow() override {
        if (CraftStationEntity* station = Station()) View().Link(*station);
        // The same uid names two entities: the craft station, which the view follows, and the
        // object in the world, whose destruction is watched here.
        if (GameEntity* thing = game_.GetEntityWithUid(stationUid_)) breaking_ = thing->Listen(*this);
    }
    void OnHide() override {
        // Hiding keeps stationUid_, because a switch of pages closes the window and then opens the
        // other one for the same station.
        breaking_ = {};
        View().Unlink();
    }

private:
    CraftStationEntity* Station() const { return craftStation_.GetEntityWithUid(stationUid_); }

    void ChangeToCraft() {
        // The tab is already unavailable during an upgrade, so arriving here points to a mistake
        // elsewhere. It is logged, and the present page stays open.
        if (Station() && Station()->isUpgrading())
            return Log::Error("[StationMenuChangeViewController] Craft opened during upgrade");
        CloseWindow(bus_, EWindowLayer::Local);
        OpenCraftPage();
    }
    void ChangeToUpgrade() {
        // Needed besides the state of the tab, because the signal from the craft page also leads
        // here and does not pass through the tab. Finished items that still wait to be taken do
        // not prevent the switch.
        if (Station() && Station()->isInProcessing())
            return Log::Error("[StationMenuChangeViewController] Upgrade opened during craft");
        // Both pages live in the Local layer, so the old one is closed before the other takes its
        // place.
        CloseWindow(bus_, EWindowLayer::Local);
        OpenUpgradePage();
    }
    void OpenCraftPage() {
        // The page's controller has to know the station before the window opens, since its OnShow
        // looks the station up by uid.
        craft_.OpenStation(stationUid_);
        OpenWindow<StationCraftWindow>(bus_, EWindowLayer::Local);
        ShowTabs(true);
    }
    void OpenUpgradePage() {
        upgrade_.Configure(stationUid_);
        OpenWindow<StationUpgradeWindow>(bus_, EWindowLayer::Local);
        ShowTabs(false);
    }
    // Passing a single flag guarantees that exactly one of the two tabs is selected.
    void ShowTabs(bool craft) {
        View().OpenCraft->SetSelected(craft);
        View().OpenUpgrade->SetSelected(!craft);
    }

    GameContext& game_ = Need();
    CraftStationContext& craftStation_ = Need();
    StationCraftContainerViewController& craft_ = Need();
    StationUpgradeViewController& upgrade_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    Subscription breaking_;
    Uid stationUid_;
};
REGISTER_UI(StationMenuChangeViewController)

} // namespace
