/*
 * Runs the repair window from the signal that opens it to the change to the station's own window.
 * RestorableController gives the uid to the items and time controllers before it opens the window,
 * because both read it in OnShow. RestorableViewsHandler follows the entity and decides which of
 * the two view roots is visible. The controllers turn button presses into restoration actions, and
 * the results come back through the entity's listeners.
 */
#include "ui/crafting/restorable_window.h"

#include "crafting/restoration.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/ui_initializable.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "model/craft_station.h"
#include "model/restorable_action.h"
#include "model/screen/item_windows.h"
#include "ui/items/missing_things.h"
#include "ui/items/thing_views.h"
#include "world/camera_holders.h"

REGISTER_COMPONENT(RestorableItemSlot)
REGISTER_COMPONENT(RestorableItemsView)
REGISTER_COMPONENT(RestorableTimeView)

struct RestorableWindow final : WindowBase {
    // The controllers are named by strings, which the compiler does not check against the classes
    // below.
    RestorableWindow()
        : WindowBase("StationRepair",
                     {"RestorableController", "DragViewController", "SurvivalPointsLimitViewController",
                      "SmallSurvivalPointsViewController", "CoinsViewController", "InventoryViewController",
                      "BackpackViewController", "RestorableTimeViewController", "RestorableItemsViewController",
                      "CloseViewController", "DamageViewController"}) {}
};
REGISTER_UI(RestorableWindow)

// --- the views ---

void RestorableItemSlot::Reset() {
    ContainerItemLinkableItemSlot::Reset();
    GetObject().SetActive(false);
}
void RestorableItemSlot::Listen(ContainerItemEntity& item) {
    // Undoes the hiding in Reset, since a slot can be linked again later.
    GetObject().SetActive(true);
    ContainerItemLinkableItemSlot::Listen(item);
}
void RestorableItemSlot::SetCount(int count) {
    ContainerItemLinkableItemSlot::SetCount(count);
    // The capacity comes from the linked item, so an item must be linked whenever a count is set.
    // With a capacity of 5, a count of 3 shows 3/5 with the 3 in red, and a count of 5 turns that
    // number green.
    int capacity = LinkedEntity()->capacity();
    TextCount->Value(Format("<size=25><color={0}>{1}</color></size>/{2}", count < capacity ? "#FF0000" : "#4CCE77",
                            count, capacity));
}

void RestorableItemsView::SetObjectType(EObjectType type) {
    RestorableIcon->Sprite(icons_->GetIcon(type));
    TextTitle->Value(texts_->GetLocalization(type).title);
}
void RestorableItemsView::SetCanBeRestored(bool can, bool canFill) {
    RestoreButton->SetAvailable(can);
    // At most one of the two buttons is available. When the repair can start, filling is off even
    // if canFill is true. When neither is possible, both are off.
    FillButton->SetAvailable(!can && canFill);
}

void RestorableTimeView::Listen(RestorableEntity& restorable) {
    listening_ += restorable.Listen(*this);
    const RestorableSettings* settings = settings_->GetNullable(restorable.objectType());
    // Must be set before the countdown is shown below, as OnCountdown divides by it. Without
    // settings it is 0, and the slider is then left alone.
    time_ = settings ? settings->restorationTimeS : 0;
    // The configured price is a starting value, which OnCoins replaces when the entity reports its
    // own.
    TextSkipRestorationCost->Value(Format("{0}", settings ? settings->coinsToSkipTime : 0));
    // Shows a countdown that is already running without waiting for its next change.
    if (restorable.hasCountdown()) OnCountdown(restorable, restorable.countdown().CurrentTimeS);
}
void RestorableTimeView::OnCountdown(RestorableEntity&, float secondsLeft) {
    // The slider shows the finished share: with a duration of 60 and 15 seconds left it stands at
    // 0.75. The check avoids a division by zero.
    if (time_ > 0) SliderTime->Value(1 - secondsLeft / time_);
    TextRestorationTime->Value(TimeUtils::SecondsToString(static_cast<int64_t>(std::max(secondsLeft, 0.f))));
}
void RestorableTimeView::OnCoins(RestorableEntity&, int coins) { TextSkipRestorationCost->Value(Format("{0}", coins)); }

namespace {

/// Shows one of two parts: the missing items or the time left.
class RestorableViewsHandler final : public Implements<>,
                                     public Object,
                                     public IRestoringListener,
                                     public IRestoringRemovedListener,
                                     public IRestoredListener {
public:
    void Link(Uid restorableUid) {
        RestorableEntity* restorable = restorable_.GetEntityWithUid(restorableUid);
        if (!restorable) return;
        listening_ = restorable->Listen(*this);
        // The callbacks serve later changes, so the present state has to be applied here.
        Show(*restorable);
    }
    void Unlink() { listening_ = {}; }

    void OnRestoring(RestorableEntity& restorable) override { Show(restorable); }
    void OnRestored(RestorableEntity& restorable) override { Show(restorable); }
    // Hides both parts directly. Show would bring the missing items back if the entity is no
    // longer restoring but not yet marked as restored.
    void OnRestoringRemoved(RestorableEntity&) override {
        items_.ViewRoot->SetActive(false);
        time_.ViewRoot->SetActive(false);
    }

private:
    // An entity that is neither restoring nor restored shows the items, a restoring one shows the
    // time, and a restored one shows neither.
    void Show(const RestorableEntity& restorable) {
        items_.ViewRoot->SetActive(!restorable.isRestored() && !restorable.isRestoring());
        time_.ViewRoot->SetActive(!restorable.isRestored() && restorable.isRestoring());
    }

    RestorableContext& restorable_ = Need();
    RestorableItemsView& items_ = Need();
    RestorableTimeView& time_ = Need();
    Subscription listening_;
};
REGISTER_MATCH_SERVICE(RestorableViewsHandler)

/// The player can drag missing items here, or fill them all in with one button.
class RestorableItemsViewController final
    : public ALinkableContainerViewController<RestorableItemsView, IUiInitializable, IItemAddHandler,
                                              IItemRemoveHandler>,
      public IContainerItemCountListener {
public:
    // The handlers read uid_ when a button is pressed, so subscribing once is enough for each
    // station configured later.
    void InitializeUi() override {
        pressed_ += View().FillButton->GetButton().onClick.Add(
            [this] { restorableAction_.CreateEntity().AddFillRestorationItems(uid_); });
        pressed_ += View().RestoreButton->GetButton().onClick.Add(
            [this] { restorableAction_.CreateEntity().AddStartRestoration(uid_); });
    }
    /// Takes effect the next time the view is shown.
    void Configure(Uid restorable) { uid_ = restorable; }

    void OnCount(ContainerItemEntity&, int) override { UpdateButtons(); }
    void HandleAddingItems(EObjectType, int, bool) override { OnItemsChanged(); }
    void HandleRemovingItems(EObjectType, int, bool) override { OnItemsChanged(); }
    void OnInContainer(ContainerItemEntity& item, Uid containerUid) override {
        // Items that are not restorable slots are dropped before the panel's own handling sees
        // them.
        if (!item.isRestorableSlot()) return;
        AContainerPanel::OnInContainer(item, containerUid);
        UpdateButtons();
    }
    void OnInContainerRemoved(ContainerItemEntity&) override {}

protected:
    void OnShow() override {
        const RestorableEntity* restorable = restorable_.GetEntityWithUid(uid_);
        if (!restorable || restorable->isRestored()) return; // shows nothing, as the station's own window opens
        camera_.SetCameraBlurEnabled(true);
        Open(uid_, nullptr, nullptr);
        UpdateButtons();
        View().SetObjectType(restorable->objectType());
        // Runs after Open because slots without a linked item are skipped. The subscriptions keep
        // the buttons current while the counts change.
        for (Slot* slot : Slots())
            if (ContainerItemEntity* item = slot->LinkedEntity()) counts_ += item->Listen(*this);
    }
    void OnHide() override {
        // Ended before the container closes, so that no count change updates the buttons during
        // the closing.
        counts_.Clear();
        CloseContainer();
        camera_.SetCameraBlurEnabled(false);
    }
    // This override and the next two are empty, so resizing, selecting and dragging out have no
    // effect here. Dropping an item in is handled below.
    void Resize(const ContainerEntity&) override {}
    void SelectSlot(Slot&) override {}
    void DragSlot(Slot&, const PointerEvent&) override {}
    void DropSlot(int index, Slot& slot) override {
        ContainerActionExtensions::CreateDropContainerSlot(contexts_.actions, uid_, slot.EntityUid(), index, drop_);
    }

private:
    void OnItemsChanged() {
        // Item changes can be reported while the view is hidden, when there is nothing to update.
        // OnCount needs no such check, as its subscriptions end in OnHide.
        if (IsActive()) UpdateButtons();
    }
    // Collects what the slots still lack and sets the text and both buttons from it. A slot with
    // capacity 10 and count 4 needs 6. If the player owns 2, its select image is off, 6 pieces are
    // listed as missing, and filling is possible. If the player owns 6, the image is on.
    void UpdateButtons() {
        std::vector<ItemVo> missing;
        bool canAddItems = false;
        for (Slot* slot : Slots()) {
            const ContainerItemEntity* item = slot->LinkedEntity();
            if (!item || !item->hasObjectType()) continue;
            // An item without a count is treated as holding 0, so its whole capacity is needed.
            int needed = item->capacity() - (item->hasCount() ? item->count() : 0),
                owned = containers_.GetCurrentPlayerCountByType(item->objectType());
            slot->ImageSelect->GetObject().SetActive(needed <= owned);
            // A full slot keeps its select image on but is not listed as missing.
            if (needed <= 0) continue;
            missing.push_back({item->objectType(), needed});
            // One owned piece of one missing type is enough to offer filling, even if it does not
            // complete the slot.
            canAddItems |= owned > 0;
        }
        View().TextMissing->Value(missing_.Describe(missing));
        View().SetCanBeRestored(restorables_.CanBeRestored(uid_), canAddItems);
    }

    RestorableContext& restorable_ = Need();
    RestorableActionContext& restorableAction_ = Need();
    IRestorableService& restorables_ = Need();
    IContainerService& containers_ = Need();
    MissingThings& missing_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    // Built from restorables_, so it must stay declared after it: members are initialized in the
    // order of their declaration.
    std::shared_ptr<IDropSlotStrategy> drop_ = std::make_shared<RestorableDropStrategy>(contexts_.items, restorables_);
    Uid uid_;
    Subscriptions pressed_, counts_;
};
REGISTER_UI(RestorableItemsViewController)

/// When the time is over, the station works and its own window replaces this one.
class RestorableTimeViewController final : public Extends<UiController<RestorableTimeView>, IUiInitializable>,
                                           public Object,
                                           public IRestoredListener {
public:
    void InitializeUi() override {
        pressed_ = View().ButtonSkipRestorationTime->onClick.Add(
            [this] { restorableAction_.CreateEntity().AddSkipRestorationTime(uid_); });
    }
    /// Takes effect the next time the view is shown.
    void Configure(Uid restorable) { uid_ = restorable; }

    void OnRestored(RestorableEntity&) override {
        const CraftStationEntity* station = craftStation_.GetEntityWithUid(uid_);
        // Without a craft station under this uid there is no window to change to, and this one
        // stays open.
        if (!station) return;
        // Closing is passed along as a callback with the signal, instead of being done at once.
        signal_.CreateEntity().AddSignalOpenStation(uid_, station->station().Type,
                                                    [this] { CloseWindow(bus_, EWindowLayer::Local); });
    }

protected:
    void OnShow() override {
        RestorableEntity* restorable = restorable_.GetEntityWithUid(uid_);
        if (!restorable) return;
        listening_ = restorable->Listen(*this);
        // Releases an entity that the view may still follow before it is linked to the configured
        // one.
        View().Unlink();
        View().Link(*restorable);
        if (restorable->isRestored()) OnRestored(*restorable); // it was finished while another window covered this one
    }
    void OnHide() override {
        // From here on the end of the repair is not noticed. OnShow makes up for this by checking
        // isRestored.
        listening_ = {};
        View().Unlink();
    }

private:
    RestorableContext& restorable_ = Need();
    RestorableActionContext& restorableAction_ = Need();
    CraftStationContext& craftStation_ = Need();
    SignalContext& signal_ = Need();
    SignalBus& bus_ = Need();
    Uid uid_;
    Subscription pressed_, listening_;
};
REGISTER_UI(RestorableTimeViewController)

class RestorableController final : public Extends<NoViewController, IInitializable> {
public:
    void Initialize() override {
        opening_ = bus_.Subscribe<SignalOpenRestorableWindow>([this](const SignalOpenRestorableWindow& signal) {
            uid_ = signal.RestorableUid;
            items_.Configure(uid_);
            time_.Configure(uid_);
            OpenWindow<RestorableWindow>(bus_, EWindowLayer::Local);
        });
    }

protected:
    // Links on each show, as OnHide has unlinked. The uid is kept from the signal for that reason.
    void OnShow() override { views_.Link(uid_); }
    void OnHide() override { views_.Unlink(); }

private:
    RestorableItemsViewController& items_ = Need();
    RestorableTimeViewController& time_ = Need();
    RestorableViewsHandler& views_ = Need();
    SignalBus& bus_ = Need();
    Subscription opening_;
    Uid uid_;
};
REGISTER_SERVICE(RestorableController)

} // namespace
