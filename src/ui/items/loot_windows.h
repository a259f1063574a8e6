// The contents of crates, bodies and chests, beside the player's own items.
#pragma once

#include "engine/windows/availability_buttons.h"
#include "model/action.h"
#include "model/events/game.h"
#include "model/screen/item_windows.h"
#include "ui/items/player_panels.h"

class StackPassing;

// --- the "take all" button ---

/// Moves everything from the container of a view to the inventory.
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

/// Moves everything to the inventory from a container with an inner compartment.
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

// --- a container of loot: items can only be taken out ---

/// Files call this view "DropContainerView". The class with that name is the container in the world.
class DropContainerPanelView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    Ref<AButtonAvailableOrNot> TakeAllItemsButton;
    DERIVED_FIELDS(DropContainerPanelView, UiView, (linkableContainerItems, Part()),
                   (TakeAllItemsButton, Part("[DropContainer] Button - TakeAll")))
};

// --- a container with an inner compartment, which may be locked ---

class InnerDropContainerView final : public UiView {
public:
    Ref<LinkableContainerItems> linkableContainerItems;
    Ref<Button> UnlockButton;
    Ref<Text> TextUnlockSurvivalPoints;
    Ref<AButtonAvailableOrNot> TakeAllItemsButton; // takes from both parts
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

// --- the player's own chest ---

/// Files call this view "ChestView". The class with that name is the chest in the world.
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
    /// The chest that is open, if any.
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
