/*
 * Shows loot containers and the chest in their windows and keeps their buttons up to date. The
 * signal for a loot container only stores its uid; OnShow reads it later, so the signal has to
 * come before the window is shown. The two controllers of the complex window hear the same signal,
 * take one uid each and share one take-all handler. The chest uid arrives through SetChestUid
 * instead. The window structs at the end list their controllers by name.
 */
#include "ui/items/loot_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "items/transaction_service.h"
#include "model/game.h"
#include "model/signals/items.h"
#include "ui/items/passing.h"

REGISTER_COMPONENT_AS(DropContainerView, DropContainerPanelView)
REGISTER_COMPONENT(InnerDropContainerView)
REGISTER_COMPONENT(ComplexDropContainerView)
REGISTER_COMPONENT_AS(ChestView, ChestPanelView)
REGISTER_SERVICE(TakeAllItemsContainerHandler<DropContainerPanelView>)
REGISTER_SERVICE(TakeAllItemsContainerHandler<ChestPanelView>)
REGISTER_SERVICE(ComplexTakeAllItemsContainerHandler<InnerDropContainerView>)
REGISTER_UI(ChestViewController)

// --- a container of loot ---

namespace {

/// The game is paused while the container is open.
class DropContainerViewController final
    : public ALinkableContainerViewController<DropContainerPanelView, IInitializable, ITakeButtonsViewController> {
public:
    void Initialize() override {
        opening_ = bus_.Subscribe<SignalOpenDropContainer>(
            [this](const SignalOpenDropContainer& signal) { container_ = signal.DropContainerUid; });
    }
    void InitTakeButtons() override {
        // While the window is hidden, container_ may name an old container, so the button is left
        // alone.
        if (IsActive()) takeAll_.InitButtonActiveState();
    }

protected:
    void OnShow() override {
        contexts_.game.isGamePaused(true);
        camera_.SetCameraBlurEnabled(true);
        takeAll_.Configure(container_);
        Open(container_, nullptr, nullptr);
        SetOpened(true);
    }
    // Undoes what OnShow set up: the opened mark, the pause, the blur and the container panel. The
    // cleanup request comes last, once the panel has let go of a container that may be among the
    // emptied ones.
    void OnHide() override {
        SetOpened(false);
        contexts_.game.isGamePaused(false);
        camera_.SetCameraBlurEnabled(false);
        CloseContainer();
        contexts_.actions.CreateEntity().isDestroyAllEnemyEmptyDropContainer(true);
    }
    void DropSlot(int, Slot&) override {}

private:
    void SetOpened(bool opened) {
        // The container may be gone from the world by the time the window closes, and then there
        // is nothing to mark.
        if (GameEntity* thing = contexts_.game.GetEntityWithUid(container_)) thing->isOpened(opened);
    }

    SignalBus& bus_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    TakeAllItemsContainerHandler<DropContainerPanelView>& takeAll_ = Need();
    Uid container_;
    Subscription opening_;
};
REGISTER_UI(DropContainerViewController)

// --- a container with an inner compartment ---

class ComplexDropContainerViewController final
    : public ALinkableContainerViewController<ComplexDropContainerView, IInitializable, ITakeButtonsViewController> {
public:
    void Initialize() override {
        opening_ = bus_.Subscribe<SignalOpenComplexContainer>(
            [this](const SignalOpenComplexContainer& signal) { container_ = signal.MainContainerUid; });
    }
    void InitTakeButtons() override {
        if (IsActive()) takeAll_.InitButtonActiveState();
    }

protected:
    void OnShow() override {
        camera_.SetCameraBlurEnabled(true);
        // Sets one half of the shared handler; the inner controller sets the other. Both calls
        // refresh the button, so its state is right after the second one, whichever that is.
        takeAll_.ConfigureMain(container_);
        Open(container_, nullptr, nullptr);
    }
    void OnHide() override {
        camera_.SetCameraBlurEnabled(false);
        CloseContainer();
        contexts_.actions.CreateEntity().isDestroyAllEnemyEmptyDropContainer(true);
    }
    void DropSlot(int, Slot&) override {}

private:
    SignalBus& bus_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ComplexTakeAllItemsContainerHandler<InnerDropContainerView>& takeAll_ = Need();
    Uid container_;
    Subscription opening_;
};
REGISTER_UI(ComplexDropContainerViewController)

} // namespace

void InnerDropContainerView::ShowUnlockButton(bool show, int survivalPoints) {
    UnlockButton->GetObject().SetActive(show);
    TextUnlockSurvivalPoints->Value(Format("{0}", survivalPoints));
}

namespace {

/// The player pays survival points to open the lock.
class InnerDropContainerViewController final
    : public Extends<
          ALinkableContainerViewController<InnerDropContainerView, IInitializable, ITakeButtonsViewController>,
          IContainerLockedRemovedListener> {
public:
    void Initialize() override {
        opening_ = bus_.Subscribe<SignalOpenComplexContainer>(
            [this](const SignalOpenComplexContainer& signal) { container_ = signal.InnerContainerUid; });
        unlocking_ = View().UnlockButton->onClick.Add([this] { Unlock(); });
    }
    void InitTakeButtons() override {
        if (IsActive()) takeAll_.InitButtonActiveState();
    }
    void OnLockedRemoved(ContainerEntity&) override { ShowContainer(); }

protected:
    void OnShow() override { ShowContainer(); }
    void OnHide() override { CloseContainer(); }
    // Both this and SelectSlot look up the lock at the time of the touch, so locked contents are
    // shown but cannot be moved, and no flag has to be reset after unlocking.
    bool CanDragAndDrop(int) const override { return !IsLocked(); }
    void SelectSlot(Slot& slot) override {
        if (!IsLocked()) AContainerPanel::SelectSlot(slot);
    }
    void DropSlot(int, Slot&) override {}

private:
    ContainerEntity* Container() const { return contexts_.containers.GetEntityWithUid(container_); }
    // A container that does not exist counts as unlocked, so after a true result Container() can
    // be used without a null check.
    bool IsLocked() const { return Container() && Container()->isLocked(); }
    // With 3 coins and a rate of 10 the price is 30. Without a container or a coin value it is 0,
    // but Unlock returns before it would use that 0.
    int Price() const {
        return Container() && Container()->hasCoins() ? Container()->coins() * prices_.SurvivalPointsPerCoins() : 0;
    }
    // Runs when the window is shown and again when the lock is removed, so that the take-all
    // state, the unlock button and the lock frames change together. An empty locked compartment
    // gets no unlock button.
    void ShowContainer() {
        takeAll_.ConfigureInner(container_);
        View().ShowUnlockButton(IsLocked() && contexts_.items.GetEntitiesWithInContainer(container_).Count() > 0,
                                Price());
        Open(container_, nullptr, nullptr);
        // Has to follow Open, which links the slots to their items; the lock frame goes on filled
        // slots only. The cast throws std::bad_cast on another kind of slot, so this panel needs
        // ContainerItemBlinkingSlot throughout.
        for (Slot* slot : Slots())
            dynamic_cast<ContainerItemBlinkingSlot&>(*slot).SetLocked(IsLocked() && slot->EntityUid() != Uid());
    }
    void Unlock() {
        if (!IsLocked() || !Container()->hasCoins()) return;
        // The player may have to buy points first. If the lock is open by then, nothing is spent.
        auto unlock = [this, uid = container_] {
            // The uid is copied into the callback and looked up again, because by the time of
            // payment container_ may name another container and the entity may be gone.
            ContainerEntity* container = contexts_.containers.GetEntityWithUid(uid);
            if (!container || !container->isLocked()) return false;
            // This is a request; the panel changes later, when the lock is removed and
            // OnLockedRemoved runs.
            action_.CreateEntity().AddUnlockInnerContainer(uid, CompleteActionSourceType::SurvivalPoints);
            return true;
        };
        transactions_.SpendSurvivalPoints(Price(), unlock, "UnlockInnerContainer");
    }

    SignalBus& bus_ = Need();
    ActionContext& action_ = Need();
    ComplexTakeAllItemsContainerHandler<InnerDropContainerView>& takeAll_ = Need();
    ITransactionService& transactions_ = Need();
    ITransactionBase& prices_ = Need();
    Uid container_;
    Subscription opening_, unlocking_;
};
REGISTER_UI(InnerDropContainerViewController)

} // namespace

// --- the player's chest ---

void ChestViewController::Initialize() {
    puttingAway_ = View().PutAwayButton->GetButton().onClick.Add([this] { passing_.PutAwayKnown(); });
}
void ChestViewController::InitTakeButtons() {
    if (!IsActive()) return;
    takeAll_.InitButtonActiveState();
    View().PutAwayButton->SetAvailable(!passing_.KnownToChest().empty());
}
void ChestViewController::OnShow() {
    camera_.SetCameraBlurEnabled(true);
    takeAll_.Configure(chest_);
    InitTakeButtons();
    Open(chest_, nullptr, nullptr);
    if (GameEntity* chest = contexts_.game.GetEntityWithUid(chest_)) breaking_ = chest->Listen(*this);
}
void ChestViewController::OnHide() {
    // Ended first, so that a chest destroyed after the window is hidden does not make OnDestroyed
    // close some other window in the local layer.
    breaking_ = {};
    camera_.SetCameraBlurEnabled(false);
    CloseContainer();
}

// --- the windows ---

struct DropContainerWindow final : WindowBase {
    // The strings have to match registered controller names, and the compiler does not check them.
    DropContainerWindow()
        : WindowBase("DropContainer",
                     {"DragViewController", "SurvivalPointsLimitViewController", "SmallSurvivalPointsViewController",
                      "CoinsViewController", "InventoryViewController", "BackpackViewController",
                      "DropContainerViewController", "CloseViewController", "DamageViewController"}) {}
};
REGISTER_UI(DropContainerWindow)

struct ComplexDropContainerWindow final : WindowBase {
    ComplexDropContainerWindow()
        : WindowBase("ComplexContainer",
                     {"DragViewController", "SurvivalPointsLimitViewController", "SmallSurvivalPointsViewController",
                      "CoinsViewController", "InventoryViewController", "BackpackViewController",
                      "InnerDropContainerViewController", "ComplexDropContainerViewController", "CloseViewController",
                      "DamageViewController"}) {}
};
REGISTER_UI(ComplexDropContainerWindow)

struct ChestWindow final : WindowBase {
    ChestWindow()
        : WindowBase("Chest",
                     {"DragViewController", "SurvivalPointsLimitViewController", "SmallSurvivalPointsViewController",
                      "CoinsViewController", "InventoryViewController", "BackpackViewController", "ChestViewController",
                      "CloseViewController", "DamageViewController"}) {}
};
REGISTER_UI(ChestWindow)
