/*
 * Two windows each sell one product through a shared base controller. `Offer` asks the store for
 * the product, fills in the view and shows its root only if the product is sold; `Buy` passes the
 * choice on to `WindowPurchase`, which hides the offer until the store answers. One controller is
 * driven by a signal that may bring an action waiting for the player's answer. The other is driven
 * by `Open`, which picks a product for the reward that is wanted. Both call `Listen` while
 * initializing, so the buttons are connected before an offer appears.
 */
#include "ui/store/purchase_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/time/timers.h"
#include "engine/windows/window.h"
#include "items/transaction_service.h"
#include "model/attribute.h"
#include "model/screen/progress_windows.h"
#include "ui/items/missing_things.h"
#include "ui/store/window_purchase.h"

// Outside the unnamed namespace, because other files open these windows by their classes.

struct IapPurchaseWindow final : WindowBase, IPopUp {
    // The controllers are given as strings, so renaming one of their classes means changing the
    // name here too.
    IapPurchaseWindow()
        : WindowBase("IapPurchase", {"GameIapPurchaseStatusViewController", "IapPurchaseViewController"}) {}
};
REGISTER_UI(IapPurchaseWindow)

struct FrictionlessIapPurchaseWindow final : WindowBase, IPopUp {
    FrictionlessIapPurchaseWindow()
        : WindowBase("FrictionlessIapPurchase",
                     {"GameIapPurchaseStatusViewController", "FrictionlessIapPurchaseViewController"}) {}
};
REGISTER_UI(FrictionlessIapPurchaseWindow)

namespace {

template <class TView>
class AProductViewController : public UiController<TView> {
protected:
    // Call this once: a second call would connect the buttons again, and one press would then act
    // twice. Both ways to close go through the virtual `Decline`, so a derived class can add to
    // it.
    void Listen() {
        TView& view = this->View();
        view.Root->SetActive(false);
        for (Button* button : {view.CloseArea.Get(), view.CloseButton.Get()})
            pressed_ += button->onClick.Add([this] { Decline(); });
        pressed_ += view.ButtonBuy->onClick.Add([this] { Buy(); });
    }
    /// Returns whether the store sells the product.
    bool Offer(const InAppProduct* product) {
        TView& view = this->View();
        // A null product ends like one that the store does not know: the root is hidden, and the
        // texts keep their earlier values.
        StoreProductPtr sold = product ? purchases_.GetProductByName(product->productName) : nullptr;
        view.Root->SetActive(sold != nullptr);
        if (!sold) return false;
        view.ProductName->Value(ToUpper(product->name));
        view.BigProductIcon->Sprite(icons_.Get(product->productName));
        // Needs a product with at least one reward. Only the first reward's amount is shown.
        view.RewardAmount->Value(Format("{0}", product->rewards.front().amount));
        view.PriceAndCurrency->Value(sold->priceText);
        return true;
    }
    void Close() { this->CloseWindow(bus_, EWindowLayer::Local); }
    virtual void Decline() { Close(); }
    virtual void Buy() = 0;

    IInAppDatabase& catalogue_ = Need();
    IPurchaseService& purchases_ = Need();
    IStoreProductIcons& icons_ = Need();
    SignalBus& bus_ = Need();
    // Declared after `purchases_` and `bus_`, because members are initialized in this order and it
    // takes both.
    WindowPurchase purchase_{*this, purchases_, bus_};

private:
    Subscriptions pressed_;
};

/// Offers the product in a signal, whose sender then opens the window.
class IapPurchaseViewController final : public Extends<AProductViewController<IapPurchaseView>, IInitializable> {
public:
    void Initialize() override {
        Listen();
        requests_ = bus_.Subscribe<SignalIapPurchase>([this](const SignalIapPurchase& request) {
            request_ = request;
            // The sender opens the window only after this signal, so there is nothing to close
            // yet. Hence the wait for the next frame.
            if (!Offer(catalogue_.GetProduct(request.ProductName))) closing_ = timers_.NextFrame([this] { Close(); });
        });
    }

protected:
    void Decline() override {
        GoOn();
        Close();
    }
    void Buy() override {
        // `PurchasedAction` is copied when the button is pressed, so the purchase keeps its own
        // callback while the store is answering. It runs before the waiting action.
        auto bought = [this, purchased = request_.PurchasedAction] {
            if (purchased) purchased();
            GoOn();
        };
        auto goOn = [this] { GoOn(); };
        // The waiting action also runs after a failed or late purchase. After a failure the offer
        // is back, and a later `Decline` finds the action already used and just closes the window.
        purchase_.Buy(request_.ProductName, request_.SourceTypes, *View().Root, {bought, goOn, goOn});
    }

private:
    /// Runs the action that waited for the player's answer, but only once.
    void GoOn() {
        // The field is emptied before the call, so even an action that leads back here cannot run
        // twice.
        if (auto action = std::exchange(request_.ExecuteAction, nullptr)) action();
    }

    Timers& timers_ = Need();
    SignalIapPurchase request_;
    Subscription requests_, closing_;
};
REGISTER_UI(IapPurchaseViewController)

/// Offers the smallest product that contains enough.
class FrictionlessIapPurchaseViewController final
    : public Extends<AProductViewController<FrictionlessIapPurchaseView>, IFrictionlessIapPurchaseViewController,
                     IInitializable> {
public:
    using Extends::Extends;

    void Initialize() override { Listen(); }

    void Open(std::function<void(int)> successAction, const RewardVo& reward,
              std::vector<EIapSourceType> sourceTypes) override {
        successAction_ = std::move(successAction);
        sourceTypes_ = std::move(sourceTypes);
        product_ = FindInAppProduct(reward.rewardType, reward.amount);
        View().TextWhy->Value(WhatIsShort(reward));
        if (!Offer(product_)) Close();
    }

protected:
    void Buy() override {
        // Reports what the product contains, not what was missing: if 30 were short and the
        // product holds 100, the callback gets 100. Both values are copied, because another `Open`
        // may replace the fields before the store answers.
        auto bought = [successAction = successAction_, amount = product_->rewards.front().amount] {
            if (successAction) successAction(amount);
        };
        // The other two ends stay empty, which `WindowPurchase` checks before it calls them.
        purchase_.Buy(product_->productName, sourceTypes_, *View().Root, {.bought = bought});
    }

private:
    // Both fuel texts get the same arguments; the one for an amount of zero simply leaves out {0}.
    // Coins are explained only if some are needed, and other rewards give an empty text.
    std::string WhatIsShort(const RewardVo& reward) const {
        bool isShort = reward.amount > 0; // otherwise the player only wants more
        if (reward.rewardType == ERewardType::Gasoline)
            return Format(isShort ? "This takes {0} fuel, and you have {1}.\n{2}" : "You have {1} fuel.\n{2}",
                          reward.amount, transactions_.FuelAtHand(), missing_.WaysToFuel());
        if (reward.rewardType != ERewardType::Coins || !isShort) return "";
        return Format(reward.amount == 1 ? "This takes {0} coin, and you have {1}"
                                         : "This takes {0} coins, and you have {1}",
                      reward.amount, attribute_.playerEntity()->coins());
    }
    // Relies on the catalogue's ascending order. With totals of 100, 300 and 700, a threshold of
    // 250 gives 300, and a threshold of 900 gives 700, the largest there is. Null means that no
    // product has this reward.
    const InAppProduct* FindInAppProduct(ERewardType rewardType, int amountThreshold) const {
        auto products = catalogue_.GetSortedProductsWithReward(rewardType);
        for (const InAppProduct* product : products)
            if (catalogue_.GetTotalRewardAmountByType(*product, rewardType) >= amountThreshold) return product;
        if (!products.empty()) return products.back();
        Log::Error("FrictionlessPurchaseViewController -> FindInAppProduct: cannot find product, rewardType: {0}, "
                   "amountThreshold: {1}",
                   rewardType, amountThreshold);
        return nullptr;
    }

    AttributeContext& attribute_ = Need();
    ITransactionService& transactions_ = Need();
    MissingThings& missing_ = Need();
    std::function<void(int)> successAction_;
    std::vector<EIapSourceType> sourceTypes_;
    // Null if nothing was found. `Buy` does not check it, because `Offer` has then hidden the
    // button along with the root.
    const InAppProduct* product_ = nullptr;
};
REGISTER_UI(FrictionlessIapPurchaseViewController)

} // namespace

REGISTER_COMPONENT(IapPurchaseView)
REGISTER_COMPONENT(FrictionlessIapPurchaseView)
