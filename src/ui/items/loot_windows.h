// What lies in crates, bodies and chests, beside what the player carries.
#pragma once

#include "engine/windows/availability_buttons.h"
#include "model/action.h"
#include "model/events/game.h"
#include "ui/items/player_panels.h"

class ITransactionBase;
class ITransactionService;
class StackPassing;

// --- taking everything ---

/// The button of a view that empties one container into the inventory.
template <class TView>
class TakeAllItemsContainerHandler final : public Implements<IInitializable> {
public:
    void Initialize() override {
        pressed_ = view_.TakeAllItemsButton->GetButton().onClick.Add(
            [this] { containerAction_.CreateEntity().AddTakeAllItemsFromContainer(container_); });
    }
    void Configure(Uid container) {
        container_ = container;
        InitButtonActiveState();
    }
    void InitButtonActiveState() {
        view_.TakeAllItemsButton->SetAvailable(containerItem_.GetEntitiesWithInContainer(container_).Count() > 0);
    }

private:
    TView& view_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    Uid container_;
    Subscription pressed_;
};

/// The same for a container and the compartment within it.
template <class TView>
class ComplexTakeAllItemsContainerHandler final : public Implements<IInitializable> {
public:
    void Initialize() override {
        pressed_ = view_.TakeAllItemsButton->GetButton().onClick.Add([this] {
            for (Uid uid : {main_, inner_}) containerAction_.CreateEntity().AddTakeAllItemsFromContainer(uid);
        });
    }
    void ConfigureMain(Uid container) {
        main_ = container;
        InitButtonActiveState();
    }
    void ConfigureInner(Uid container) {
        inner_ = container;
        InitButtonActiveState();
    }
    void InitButtonActiveState() { view_.TakeAllItemsButton->SetAvailable(CanTakeFrom(main_) || CanTakeFrom(inner_)); }

private:
    bool CanTakeFrom(Uid uid) const {
        ContainerEntity* container = container_.GetEntityWithUid(uid);
        return container && !container->isLocked() && containerItem_.GetEntitiesWithInContainer(uid).Count() > 0;
    }

    TView& view_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    ContainerContext& container_ = Need();
    Uid main_, inner_;
    Subscription pressed_;
};

// --- one container of loot: things are only taken out ---

/// "DropContainerView" in files; the container in the world has that name here.
class DropContainerPanelView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    Ref<AButtonAvailableOrNot> TakeAllItemsButton;
    DERIVED_FIELDS(DropContainerPanelView, UiView, (linkableContainerItems, Part()),
                   (TakeAllItemsButton, Part("[DropContainer] Button - TakeAll")))
};

/// The game stands still while it is open.
class DropContainerViewController final
    : public ALinkableContainerViewController<DropContainerPanelView, IInitializable, ITakeButtonsViewController> {
public:
    void Initialize() override;
    void InitTakeButtons() override;

protected:
    void OnShow() override;
    void OnHide() override;
    void DropSlot(int, Slot&) override {}

private:
    void SetOpened(bool opened);

    SignalBus& bus_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    TakeAllItemsContainerHandler<DropContainerPanelView>& takeAll_ = Need();
    Uid container_;
    Subscription opening_;
};

// --- one with a compartment inside, which may be locked ---

class InnerDropContainerView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    Ref<Button> UnlockButton;
    Ref<Text> TextUnlockSurvivalPoints;
    Ref<AButtonAvailableOrNot> TakeAllItemsButton; // for both
    void ShowUnlockButton(bool show, int survivalPoints);
    DERIVED_FIELDS(InnerDropContainerView, UiView, (linkableContainerItems, Part()),
                   (UnlockButton, Part("[InnerContainer] Button - Unlock")), (TextUnlockSurvivalPoints, Part()),
                   (TakeAllItemsButton, Part("[InnerContainer] Button - TakeAll")))
};
class ComplexDropContainerView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    DERIVED_FIELDS(ComplexDropContainerView, UiView, (linkableContainerItems, Part()))
};

class ComplexDropContainerViewController final
    : public ALinkableContainerViewController<ComplexDropContainerView, IInitializable, ITakeButtonsViewController> {
public:
    void Initialize() override;
    void InitTakeButtons() override;

protected:
    void OnShow() override;
    void OnHide() override;
    void DropSlot(int, Slot&) override {}

private:
    SignalBus& bus_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ComplexTakeAllItemsContainerHandler<InnerDropContainerView>& takeAll_ = Need();
    Uid container_;
    Subscription opening_;
};

/// Survival points open its lock.
class InnerDropContainerViewController final
    : public Extends<
          ALinkableContainerViewController<InnerDropContainerView, IInitializable, ITakeButtonsViewController>,
          IContainerLockedRemovedListener> {
public:
    void Initialize() override;
    void InitTakeButtons() override;
    void OnLockedRemoved(ContainerEntity&) override { ShowContainer(); }

protected:
    void OnShow() override { ShowContainer(); }
    void OnHide() override { CloseContainer(); }
    bool CanDragAndDrop(int) const override { return !IsLocked(); }
    void SelectSlot(Slot& slot) override;
    void DropSlot(int, Slot&) override {}

private:
    ContainerEntity* Container() const { return contexts_.containers.GetEntityWithUid(container_); }
    bool IsLocked() const { return Container() && Container()->isLocked(); }
    int Price() const;
    void ShowContainer();
    void Unlock();

    SignalBus& bus_ = Need();
    ActionContext& action_ = Need();
    ComplexTakeAllItemsContainerHandler<InnerDropContainerView>& takeAll_ = Need();
    ITransactionService& transactions_ = Need();
    ITransactionBase& prices_ = Need();
    Uid container_;
    Subscription opening_, unlocking_;
};

// --- a chest, where the player keeps things ---

/// "ChestView" in files, likewise.
class ChestPanelView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    Ref<AButtonAvailableOrNot> TakeAllItemsButton, PutAwayButton;
    DERIVED_FIELDS(ChestPanelView, UiView, (linkableContainerItems, Part()),
                   (TakeAllItemsButton, Part("[ChestView] Button - TakeAll")),
                   (PutAwayButton, Part("[ChestView] Button - PutAway")))
};

class ChestViewController final : public AExpandableViewController<ChestPanelView, IChestViewController,
                                                                   ITakeButtonsViewController, IInitializable>,
                                  public IGameDestroyedListener {
public:
    void Initialize() override;
    void SetChestUid(Uid chest) override { chest_ = chest; }
    /// None while the player has none before him.
    std::optional<Uid> OpenChest() const { return IsActive() ? std::optional(chest_) : std::nullopt; }
    void InitTakeButtons() override;
    void OnDestroyed(GameEntity&) override { CloseWindow(bus_, EWindowLayer::Local); }

protected:
    void OnShow() override;
    void OnHide() override;
    Uid ExpandableUid() const override { return chest_; }

private:
    SignalBus& bus_ = Need();
    TakeAllItemsContainerHandler<ChestPanelView>& takeAll_ = Need();
    StackPassing& passing_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    Uid chest_;
    Subscription breaking_, puttingAway_;
};
