/*
 * Lets the player pay for an action with coins, survival points, keys or a video. A signal brings
 * the action and its price, and the controller of the matching window fills its view, resets its
 * handlers and configures them with a wrapped form of the action. A press on a button makes the
 * handler check the payment and run the action. Coins and keys are taken only if the action
 * reports that it was carried out. The wrapper then resets all handlers of the window, so one
 * offer cannot be paid for twice.
 */
#include "ui/popups/pay_for_action.h"

#include "engine/container/named_services.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "items/container_service.h"
#include "items/container_settings.h"
#include "items/containers.h"
#include "items/object_localizer.h"
#include "items/transaction_service.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/items.h"
#include "model/components/reward_vo.h"
#include "model/components/standard.h"
#include "model/components/virtual_balance_source.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "model/signals/execute_action.h"
#include "model/signals/prompts.h"
#include "model/systems/match_mode_service.h"
#include "services/ads/ads_service.h"
#include "ui/items/loot_windows.h"
#include "ui/player/survival_point_views.h"

REGISTER_COMPONENT(ActionForCoinsView)
REGISTER_COMPONENT(ActionForSurvivalPointsView)
REGISTER_COMPONENT(ActionForVideoView)
REGISTER_COMPONENT(VideoAdOrCoinsView)
REGISTER_COMPONENT(KeysCoinsOrAdsView)

// --- the windows ---

struct ActionForAdWindow final : WindowBase, IPopUp {
    ActionForAdWindow() : WindowBase("ActionForAd", {"ActionForVideoViewController"}) {}
};
REGISTER_UI(ActionForAdWindow)

class ActionForCoinsWindow final : public WindowBase, public IPopUp {
public:
    std::string Name() const override { return "ActionForCoins"; }

protected:
    // The list depends on the current match mode, so it is put together here and not passed to the
    // constructor as in the other windows.
    void AddControllers() override {
        // The player's coins and the button that buys more are in front of the dark background.
        if (matchMode_.CurrentMode() == EMatchMode::Regular) AddControllersNamed({"CoinsViewController"});
        AddControllersNamed({"ActionForCoinsViewController"});
    }

private:
    IMatchModeService& matchMode_ = Need();
};
REGISTER_UI(ActionForCoinsWindow)

struct ActionForSurvivalPointsWindow final : WindowBase, IPopUp {
    ActionForSurvivalPointsWindow()
        : WindowBase("ActionForSurvivalPoints",
                     {"SmallSurvivalPointsViewController", "ActionForSurvivalPointsViewController"}) {}
};
REGISTER_UI(ActionForSurvivalPointsWindow)

struct VideoAdOrCoinsWindow final : WindowBase, IPopUp {
    VideoAdOrCoinsWindow() : WindowBase("VideoAdOrCoins", {"VideoAdOrCoinsViewController"}) {}
};
REGISTER_UI(VideoAdOrCoinsWindow)

struct VideoAdOrKeysWindow final : WindowBase, IPopUp {
    VideoAdOrKeysWindow() : WindowBase("VideoAdOrKeys", {"KeysCoinsOrAdsViewController"}) {}
};
REGISTER_UI(VideoAdOrKeysWindow)

namespace {

// --- one handler for each way to pay ---

/// Between `Configure` and `Reset`, a press of the button runs the action and takes the payment.
class AActionHandler {
public:
    // Called once for a button. The handler keeps a single subscription, and a press without a
    // configured action does nothing.
    void Initialize(Button& button) {
        pressed_ = button.onClick.Add([this] {
            if (executeAction_) Pay();
        });
    }
    // Only the action is dropped. The price and the other settings stay, but they are not used
    // without an action, and `Configure` overwrites them.
    void Reset() { executeAction_ = nullptr; }

protected:
    // Protected and not virtual, so a handler cannot be deleted through this base class.
    ~AActionHandler() = default;
    virtual void Pay() = 0;
    /// Runs the action, and returns whether it was carried out. The action may reset this handler.
    bool Execute(CompleteActionSourceType source) const {
        // Without the copy, such a reset would destroy the function while it is still running.
        auto action = executeAction_;
        return action && action(source);
    }

    PaidAction executeAction_;

private:
    Subscription pressed_;
};

class ActionForCoinsHandler final : public AActionHandler {
public:
    void Configure(PaidAction action, int coins, EIapSourceType source) {
        executeAction_ = std::move(action);
        coins_ = coins;
        source_ = source;
    }

protected:
    void Pay() override {
        // Even after a purchase the player may have too few coins.
        auto pay = [this, coins = coins_, source = source_, action = executeAction_](int bought) {
            // This may run long after the press, when a purchase is complete. It therefore uses
            // the price, the source and the action captured at the press, and not the members,
            // which may have been reset or configured again.
            const AttributeEntity& player = *attribute_.playerEntity();
            // The order matters: first the price, then the action, and the charge last. With a
            // price of 100, a balance of 30 and 50 coins bought, 80 is too little and the action
            // does not run. With 70 bought it runs, and the coins are taken only if it returns
            // true.
            if (bought + player.coins() < coins || !action(CompleteActionSourceType::Coins)) return;
            attributeAction_.CreateEntity().AddChangeCoins({std::string(NameOf(source)), ""}, player.uid(), -coins);
        };
        // With enough coins the payment goes ahead at once, and 0 stands for nothing bought.
        // Otherwise the player is offered a purchase, and `pay` is handed over to continue after
        // it.
        if (attribute_.playerEntity()->coins() >= coins_) pay(0);
        else
            signal_.CreateEntity().AddSignalFrictionPurchase({.rewardType = ERewardType::Coins, .amount = coins_}, pay,
                                                             source_);
    }

private:
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    SignalContext& signal_ = Need();
    int coins_ = 0;
    EIapSourceType source_{};
};
REGISTER_SERVICE(ActionForCoinsHandler)

class ActionForSurvivalPointsHandler final : public AActionHandler {
public:
    void Configure(PaidAction action, int points, std::string source) {
        executeAction_ = std::move(action);
        points_ = points;
        source_ = std::move(source);
    }

protected:
    void Pay() override {
        // The service gets the action as a callback, and its result tells whether the action was
        // carried out. The lambda owns a copy, because the action resets this handler while it
        // runs.
        transactions_.SpendSurvivalPoints(
            points_, [action = executeAction_] { return action(CompleteActionSourceType::SurvivalPoints); }, source_);
    }

private:
    ITransactionService& transactions_ = Need();
    int points_ = 0;
    std::string source_;
};
REGISTER_SERVICE(ActionForSurvivalPointsHandler)

class ActionForKeysHandler final : public AActionHandler {
public:
    void Configure(PaidAction action, int keys) {
        executeAction_ = std::move(action);
        keys_ = keys;
    }

protected:
    void Pay() override {
        // The alert leaves the action configured, so the player can still pay in another way in
        // the same window.
        if (containers_.GetCurrentPlayerCountByType(EObjectType::DropContainerKey) < keys_)
            return ShowAlert(bus_, "Not enough keys");
        int keys = keys_; // a copy, because the action may start the next payment
        // The keys are subtracted only after the action has succeeded, so a refused action costs
        // nothing.
        if (Execute(CompleteActionSourceType::Keys)) containerAction_.CreateEntity().AddSubtractKeys(keys);
    }

private:
    ContainerActionContext& containerAction_ = Need();
    IContainerService& containers_ = Need();
    SignalBus& bus_ = Need();
    int keys_ = 0;
};
REGISTER_SERVICE(ActionForKeysHandler)

/// If a video fails despite an internet connection, it counts as watched.
class ActionForAdHandler final : public AActionHandler, public IStateListener {
public:
    void Initialize(Button& button) {
        AActionHandler::Initialize(button);
        // Asked only once, during initialization. After that, this handler does not change the
        // visibility of the button.
        button.GetObject().SetActive(videos_.Exist());
    }
    // `closeAction` must be callable, because the ad callbacks call it without a check.
    void Configure(PaidAction action, std::function<void()> closeAction, std::string adPlace) {
        executeAction_ = std::move(action);
        closeAction_ = std::move(closeAction);
        adPlace_ = std::move(adPlace);
    }

    void OnAdComplete() override {
        // The result is not used: the window closes even if the action was not carried out. The
        // action given by the controllers also resets this handler, so a second completion would
        // find nothing to run.
        Execute(CompleteActionSourceType::Ads);
        closeAction_();
    }
    // A video that is closed early gives nothing, and the window closes without running the
    // action.
    void OnAdClose() override { closeAction_(); }
    void OnAdForbidden() override { closeAction_(); }
    void OnAdFail(bool networkOrHttpError) override {
        // After a network or HTTP error nothing happens, so the window stays open and the player
        // can press again. After any other failure the action runs as if the video had been
        // watched.
        if (!networkOrHttpError) OnAdComplete();
    }
    void OnAdFailToPlay(bool networkOrHttpError) override { OnAdFail(networkOrHttpError); }

protected:
    void Pay() override { videos_.Show(AdRequest::Create(adPlace_, this)); }

private:
    IRewardVideoService& videos_ = Need();
    std::function<void()> closeAction_;
    std::string adPlace_;
};
REGISTER_SERVICE(ActionForAdHandler)

// --- the windows' controllers ---

template <class TView, ISignalExecuteAction TSignal>
class AActionViewController : public Extends<UiController<TView>, IInitializable> {
public:
    void Initialize() override {
        subscriptions_ += bus_.Subscribe<TSignal>([this](const TSignal& signal) {
            this->View().Show(signal.GetMessage(), signal.GetValue());
            // Clears what is left of an earlier offer that was closed without payment. It has to
            // come before `Open`, because afterwards it would clear the new offer.
            Reset();
            Open(signal);
        });
        for (Button* button : {this->View().CloseArea.Get(), this->View().CloseButton.Get()})
            subscriptions_ += button->onClick.Add([this] { Close(); });
    }

protected:
    // Configures the handlers of this window. The view is already filled and the handlers are
    // reset when it is called.
    virtual void Open(const TSignal& signal) = 0;
    // Must reset every handler of the window and not only the one that was paid with, because all
    // of them hold the same action.
    virtual void Reset() = 0;

    /// Returns a function that runs the action, and then calls `Reset`, so that the player cannot pay again.
    PaidAction PassOn(const TSignal& signal) {
        return [this, action = signal.GetExecuteAction()](CompleteActionSourceType source) {
            // A signal without an action counts as carried out, so the payment is still taken. The
            // reset below also follows a refusal, so another attempt needs a new signal.
            bool isDone = !action || action(source);
            Reset();
            return isDone;
        };
    }
    // Works like `PassOn` and also closes the window, whatever the result. It is meant for
    // payments that end with the action. The video handler gets `PassOn` instead, because it
    // closes the window through its own `closeAction`.
    PaidAction Finish(const TSignal& signal) {
        return [this, passOn = PassOn(signal)](CompleteActionSourceType source) {
            bool isDone = passOn(source);
            Close();
            return isDone;
        };
    }
    void Close() { this->CloseWindow(bus_, EWindowLayer::Local); }

private:
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
};

class ActionForVideoViewController final : public AActionViewController<ActionForVideoView, SignalActionForAd> {
public:
    void Initialize() override {
        // The base version subscribes to the signal and connects the close buttons, so an override
        // has to call it.
        AActionViewController::Initialize();
        ad_.Initialize(*View().VideoAdButton);
    }

protected:
    void Open(const SignalActionForAd& signal) override {
        ad_.Configure(
            PassOn(signal), [this] { Close(); }, signal.AdPlace);
    }
    void Reset() override { ad_.Reset(); }

private:
    ActionForAdHandler& ad_ = Need();
};
REGISTER_UI(ActionForVideoViewController)

class ActionForCoinsViewController final : public AActionViewController<ActionForCoinsView, SignalActionForCoins> {
public:
    void Initialize() override {
        AActionViewController::Initialize();
        coins_.Initialize(*View().CoinsButton);
    }

protected:
    void Open(const SignalActionForCoins& signal) override {
        coins_.Configure(Finish(signal), signal.Coins, signal.IapSourceType);
    }
    void Reset() override { coins_.Reset(); }

private:
    ActionForCoinsHandler& coins_ = Need();
};
REGISTER_UI(ActionForCoinsViewController)

class ActionForSurvivalPointsViewController final
    : public AActionViewController<ActionForSurvivalPointsView, SignalActionForSurvivalPoints> {
public:
    void Initialize() override {
        AActionViewController::Initialize();
        points_.Initialize(*View().SurvivalPointsButton);
    }

protected:
    void Open(const SignalActionForSurvivalPoints& signal) override {
        // The source is passed on as text here, because `SpendSurvivalPoints` is given a string
        // and not the enum value.
        points_.Configure(Finish(signal), signal.SurvivalPoints, std::string(NameOf(signal.IapSourceType)));
    }
    void Reset() override { points_.Reset(); }
    // This window has no room for the daily limit.
    void OnShow() override { balance_.Clock->SetActive(false); }
    // Undoes `OnShow`, so that the small view is left with its clock on.
    void OnHide() override { balance_.Clock->SetActive(true); }

private:
    ActionForSurvivalPointsHandler& points_ = Need();
    SmallSurvivalPointsView& balance_ = Need();
};
REGISTER_UI(ActionForSurvivalPointsViewController)

class VideoAdOrCoinsViewController final : public AActionViewController<VideoAdOrCoinsView, SignalVideoAdOrCoins> {
public:
    void Initialize() override {
        AActionViewController::Initialize();
        coins_.Initialize(*View().CoinsButton);
        ad_.Initialize(*View().VideoAdButton);
    }

protected:
    void Open(const SignalVideoAdOrCoins& signal) override {
        coins_.Configure(Finish(signal), signal.Coins, signal.IapSourceType);
        ad_.Configure(
            PassOn(signal), [this] { Close(); }, signal.AdPlace);
        // The offers share one signal type, so their origin is read from its fields. The inventory
        // is known by its ad place, and a chest by the lack of one together with the source
        // `ExpandContainer`.
        bool isChest = signal.AdPlace.empty() && signal.IapSourceType == EIapSourceType::ExpandContainer;
        View().TextWhy->Value(signal.AdPlace == "InventoryExpand" ? WhyMoreRoom(signal.Coins)
                              : isChest                           ? "One more slot in this chest."
                                                                  : "");
    }
    void Reset() override {
        coins_.Reset();
        ad_.Reset();
    }

private:
    /// Explains the offer, because the player only wanted to craft or take something.
    std::string WhyMoreRoom(int price) {
        const ContainerEntity* inventory = container_.inventoryEntity();
        // The explanation needs the capacity and the price of a slot, so it is left out if either
        // is unknown.
        if (!inventory || !inventory->hasCapacity() || !inventory->hasContainerSettings()) return "";
        // Counts the slots in use. A stack whose count is 0 still has an entity but takes up no
        // room.
        int taken = 0;
        for (const ContainerItemEntity* stack : containerItem_.GetEntitiesWithInContainer(inventory->uid()))
            taken += stack->hasCount() && stack->count() > 0;
        // At 100 coins for a slot, a price of 300 gives 3 slots. The lower bound of 1 prevents a
        // division by zero if no slot price is set.
        int more = price / std::max(inventory->containerSettings().priceForExpandOneSlot, 1);
        std::string gain = Format(more > 1 ? "This gives you {0} more slots." : "This gives you one more slot.", more);
        // The free alternatives are named only if the inventory is full. With 12 of 12 slots taken
        // the player reads both parts, and with 11 only what the payment gives.
        return taken < inventory->capacity() ? gain : "It is full. " + WayWithoutPayment() + "\n" + gain;
    }
    // Looks for a way to get room for free, in this order: a larger backpack that the player
    // carries, a larger one in the open chest, and then general advice.
    std::string WayWithoutPayment() {
        auto size = [this](const ContainerItemEntity* backpack) {
            // A backpack is an item, and the container with the same uid holds its capacity. A
            // null pointer, or an item without such a container, has size 0.
            const ContainerEntity* inside = backpack ? container_.GetEntityWithUid(backpack->uid()) : nullptr;
            return inside && inside->hasCapacity() ? inside->capacity() : 0;
        };
        int worn = size(EcsEquipmentUtils::WornBackpack(container_, containerItem_));
        // Describes the first backpack in `things` that is larger than the worn one, which need
        // not be the largest. If the worn one holds 10, a backpack for 16 is offered as 6 more
        // things, and another one for 10 is passed over.
        auto tell = [&](const auto& things, std::string_view way) -> std::string {
            for (const ContainerItemEntity* thing : things)
                if (int more = size(thing) - worn; thing->isBackpack() && more > 0)
                    return Format(way, ToLower(texts_.GetLocalization(thing->objectType()).title),
                                  Format(more == 1 ? "{0} more thing" : "{0} more things", more));
            return "";
        };
        std::string way =
            tell(EcsEquipmentUtils::CarriedItems(container_, containerItem_), "Put on your {0} first: it holds {1}.");
        // The chest is searched only if one is open and the player carries no larger backpack,
        // because putting on a carried one needs no swap.
        if (auto chest = chest_->OpenChest(); chest && way.empty())
            way = tell(containerItem_.GetEntitiesWithInContainer(*chest),
                       "Swap something for the {0} in this chest and put it on: it holds {1}.");
        return way.empty() ? "Eat, drink or drop something, or put it in your train's chest." : way;
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IObjectLocalizer& texts_ = Need();
    Lazy<ChestViewController> chest_ = Need();
    ActionForCoinsHandler& coins_ = Need();
    ActionForAdHandler& ad_ = Need();
};
REGISTER_UI(VideoAdOrCoinsViewController)

class KeysCoinsOrAdsViewController final : public AActionViewController<KeysCoinsOrAdsView, SignalKeysCoinsOrAds> {
public:
    void Initialize() override {
        AActionViewController::Initialize();
        // Each handler is tied to its own button once. What a press costs is set later, in `Open`.
        keys_.Initialize(*View().KeysButton);
        coins_.Initialize(*View().CoinsButton);
        ad_.Initialize(*View().VideoAdButton);
    }

protected:
    void Open(const SignalKeysCoinsOrAds& signal) override {
        keys_.Configure(Finish(signal), signal.Keys);
        coins_.Configure(Finish(signal), signal.Keys, signal.IapSourceType);
        ad_.Configure(
            PassOn(signal), [this] { Close(); }, signal.AdPlace);
    }
    // The three offers end together, so a payment made in one way also turns off the other two
    // buttons.
    void Reset() override {
        keys_.Reset();
        coins_.Reset();
        ad_.Reset();
    }

private:
    ActionForKeysHandler& keys_ = Need();
    ActionForCoinsHandler& coins_ = Need();
    ActionForAdHandler& ad_ = Need();
};
REGISTER_UI(KeysCoinsOrAdsViewController)

} // namespace
