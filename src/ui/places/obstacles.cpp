/*
 * Runs two windows that offer a way past an obstacle for items or for coins. The controller of
 * locked doors opens its own window on a signal, remembers the door and its price, and starts the
 * payment itself before it asks for the door to be unlocked. The controller of blockages is told
 * its uid beforehand, reads the price from the entity when shown, and leaves both the payment and
 * the removal to the action it creates. Neither changes the obstacle's lock or visibility
 * directly: they create action entities and close the window when the result is reported back.
 */
#include "ui/places/obstacles.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "items/transaction_service.h"
#include "model/action.h"
#include "model/components/blockage_vo.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/records/blockage_vo.h"
#include "model/screen/item_windows.h"
#include "model/signals/prompts.h"
#include "places/locked_doors.h"
#include "world/tutorial_info.h"

REGISTER_COMPONENT(LockedDoorView)
REGISTER_COMPONENT(BlockageRemoveView)

struct LockedDoorWindow final : WindowBase, IPopUp {
    LockedDoorWindow() : WindowBase("LockedDoor", {"LockedDoorViewController"}) {}
};
REGISTER_UI(LockedDoorWindow)

struct BlockageRemoveWindow final : WindowBase, IPopUp {
    BlockageRemoveWindow()
        : WindowBase("Blockage remove window", {"QuestTooltipViewController", "BlockageRemoveViewController"}) {}
};
REGISTER_UI(BlockageRemoveWindow)

namespace {

/// The player opens a door with items and strength, or pays coins instead.
class LockedDoorViewController final : public Extends<UiController<LockedDoorView>, IInitializable> {
public:
    void Initialize() override {
        OfferForActionView& offer = *View().offerForActionView;
        // Subscribed at initialization and not on showing, because this signal is what opens the
        // window.
        subscriptions_ +=
            bus_.Subscribe<SignalShowLockedDoor>([this](const SignalShowLockedDoor& signal) { Show(signal); });
        subscriptions_ += offer.buttonMoney->onClick.Add([this] { PayCoins(); });
        subscriptions_ += offer.buttonResource->GetButton().onClick.Add([this] { PayItems(); });
        subscriptions_ += View().buttonCloseWindow->onClick.Add([this] { Close(); });
    }

private:
    void Show(const SignalShowLockedDoor& signal) {
        OpenWindow<LockedDoorWindow>(bus_, EWindowLayer::Local);
        door_ = signal.DoorUid;
        // Keeps the address of the settings record and not a copy, so the record has to stay in
        // place for as long as a payment may use it.
        price_ = &doors_.GetByDoorType(signal.DoorType);
        View().textDoorName->Value(price_->name);
        View().textDescription->Value(price_->description);
        OfferForActionView& offer = *View().offerForActionView;
        offer.ShowItemsWithAttributes(price_->resources, price_->attributesConsumption);
        // The coin price is worked out from the items alone. The attributes that the door consumes
        // are not part of it, and `PayCoins` takes none.
        offer.textCostValue->Value(Format("{0}", transactions_.ConvertItemsToCoins(price_->resources)));
        // Both conditions must hold: with all the items but too little of an attribute, the button
        // is still unavailable.
        offer.buttonResource->SetAvailable(transactions_.HasItemsForTransaction(price_->resources) &&
                                           transactions_.HasEnoughAttributes(price_->attributesConsumption));
    }
    void PayCoins() {
        if (!price_) return;
        // The door's uid is copied into the callback, because `door_` may name another door by the
        // time the coins are there. The callback returns true only when it has asked for the
        // unlocking, and false when the door is gone or no longer locked.
        transactions_.TransactCoinsByItems(
            price_->resources,
            [this, door = door_] {
                const GameEntity* locked = game_.GetEntityWithUid(door);
                if (!locked || !locked->isLocked()) return false; // the player has travelled on while buying coins
                Unlock(door);
                return true;
            },
            EIapSourceType::UnlockDoor);
    }
    void PayItems() {
        if (!price_) return;
        // The attributes are taken in the callback of the item transaction, next to the unlocking,
        // and not before the items are dealt with.
        transactions_.TransactItems(price_->resources, [this] {
            transactions_.TransactAttributeMaxActive(price_->attributesConsumption);
            Unlock(door_);
        });
    }
    void Unlock(Uid door) {
        // The window is not closed here. Closing travels with the action as its callback, so it
        // waits for whoever carries out the unlocking.
        action_.CreateEntity().AddUnlockDoor(door, [this] { Close(); });
    }
    void Close() { CloseWindow(bus_, EWindowLayer::Local); }

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    ILockedDoorBase& doors_ = Need();
    ITransactionService& transactions_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    Uid door_;
    // `Close` leaves it as it is; the next `Show` replaces it together with `door_`.
    const LockedDoorVo* price_ = nullptr; // null until a door was shown
};
REGISTER_UI(LockedDoorViewController)

/// Closes when the way is free. In the tutorial the player must use items and not coins.
class BlockageRemoveViewController final
    : public Extends<UiController<BlockageRemoveView>, IBlockageRemoveViewController, IUiInitializable,
                     ITutorialRelatedObject>,
      public Object,
      public IInvisibleListener {
public:
    void InitializeUi() override {
        pressed_ += View().OfferForActionView->buttonResource->GetButton().onClick.Add([this] { RemoveForItems(); });
        // Reads `blockage_` at the press, so the request names the blockage that is configured at
        // that moment.
        pressed_ += View().OfferForActionView->buttonMoney->onClick.Add(
            [this] { action_.CreateEntity().AddRemoveBlockageForCoins(blockage_); });
        for (Button* button : {View().ButtonCloseWindow.Get(), View().CloseArea.Get()})
            pressed_ += button->onClick.Add([this] { Close(); });
    }
    // Needed before each opening: `OnShow` looks the blockage up by this uid, and `Close` empties
    // it again.
    void Configure(Uid blockage) override { blockage_ = blockage; }
    void HandleStartTutorial() override { View().OfferForActionView->SetCanUseMoney(false); }
    void HandleCompleteTutorial() override { View().OfferForActionView->SetCanUseMoney(true); }
    // This is how a successful removal closes the window, since neither of the payment buttons
    // does so itself.
    void OnInvisible(GameEntity&) override { Close(); }

protected:
    void OnShow() override {
        GameEntity* blockage = Blockage();
        if (!blockage) return;
        // Comes before the check for a price, so that the window also closes for a blockage that
        // has none. Assigning replaces the subscription to an earlier blockage.
        listening_ = blockage->Listen(*this);
        OfferForActionView& offer = *View().OfferForActionView;
        // Also set before the check below: without a price `HasItems` is false, and the button
        // becomes unavailable instead of keeping its last state.
        offer.buttonResource->SetAvailable(HasItems());
        if (!blockage->hasBlockageVo()) return;
        const BlockageVo& price = blockage->blockageVo();
        View().TextName->Value(price.name);
        View().TextDescription->Value(price.description);
        offer.textCostValue->Value(Format("{0}", transactions_.ConvertItemsToCoins(price.requiredItems)));
        offer.ShowItems(price.requiredItems);
    }

private:
    GameEntity* Blockage() const { return game_.GetEntityWithUid(blockage_); }
    // False also when the blockage is gone or has no price, so a caller needs no check of its own
    // before it creates the request.
    bool HasItems() const {
        const GameEntity* blockage = Blockage();
        return blockage && blockage->hasBlockageVo() &&
               transactions_.HasItemsForTransaction(blockage->blockageVo().requiredItems);
    }
    void RemoveForItems() {
        // Asked again at the press, because the button's state dates from `OnShow` and the items
        // may have changed since.
        if (!HasItems())
            return Log::Error(
                "[BlockageRemoveViewController] ForResourcesButton was active without resources, something went wrong");
        action_.CreateEntity().AddRemoveBlockageForItems(blockage_);
    }
    void Close() {
        // Must come before `blockage_` is emptied, because `Blockage` finds the entity by that
        // uid.
        if (GameEntity* blockage = Blockage()) blockage->isOpened(false);
        listening_ = {}; // here and not in `OnHide`, because an offer of coins may only cover the window
        blockage_ = {};
        CloseWindow(bus_, EWindowLayer::Local);
    }

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    ITransactionService& transactions_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions pressed_;
    Subscription listening_;
    Uid blockage_;
};
REGISTER_UI(BlockageRemoveViewController)

} // namespace
