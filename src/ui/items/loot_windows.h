// What lies in crates, bodies and chests, beside what the player carries.
#pragma once

#include "engine/windows/availability_buttons.h"
#include "model/action.h"
#include "model/events/game.h"
#include "model/screen/item_windows.h"
#include "ui/items/player_panels.h"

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
