// The purchase service of the game.
#pragma once

#include "model/systems/match_mode_service.h"
#include "services/first_connection.h"
#include "services/purchases/purchases.h"

class ActionContext;

// Passes purchases and product queries straight to the store, and itself keeps only the list of
// offers and the success action. The store, the catalogue and the device are held by reference and
// must outlive it.
class PurchaseService final : public Implements<IPurchaseService, IInitializable, IDisposable> {
public:
    PurchaseService(IPurchase& purchase, IInAppDatabase& catalogue, IDevice& device, NetworkConnectionChecker& checker,
                    Timers& timers)
        : purchase_(purchase), catalogue_(catalogue), device_(device), connection_(checker, timers) {}

    void Initialize() override;
    void Dispose() override;
    // Empty until the store is ready. The list is refilled in place whenever the store reports
    // ready again, so don't keep iterators or pointers to its rows.
    const std::vector<InAppProduct>& AvailableProducts() const override { return availableProducts_; }
    bool IsInitialized() const override { return purchase_.IsInitialized(); }
    void PurchaseProduct(EProductName productName) override { purchase_.PurchaseProduct(productName); }
    StoreProductPtr GetProductByName(EProductName productName) const override {
        return purchase_.GetProductByName(productName);
    }

    /// Sets the action that gives the player the goods.
    void SetSuccessAction(std::function<void(EProductName)> action) { successAction_ = std::move(action); }

private:
    void OnPurchaseInitialized();
    // Does nothing for a failed purchase, without a success action, or if the catalogue has no row
    // for the store's id.
    void OnResult(const PurchaseResult& result) const;

    IPurchase& purchase_;
    IInAppDatabase& catalogue_;
    IDevice& device_;
    // Delays the start of the store until the internet answers, on devices that have a store.
    FirstConnection connection_;
    std::vector<InAppProduct> availableProducts_;
    // Empty outside a regular match.
    std::function<void(EProductName)> successAction_;
    Subscriptions subscriptions_;
};

/// Gives purchased goods to the player while a regular match runs. At other times, purchases wait for the next such
/// match.
class SetPurchaseActionInitializer final : public Implements<IInitializable, IDisposable> {
public:
    // Takes the class `PurchaseService` because `IPurchaseService` does not offer
    // `SetSuccessAction`.
    SetPurchaseActionInitializer(PurchaseService& service, IPurchase& purchase, IMatchModeService& matchMode,
                                 ActionContext& action, Timers& timers)
        : service_(service), purchase_(purchase), matchMode_(matchMode), action_(action), timers_(timers) {}
    void Initialize() override;
    void Dispose() override;

private:
    PurchaseService& service_;
    IPurchase& purchase_;
    IMatchModeService& matchMode_;
    ActionContext& action_;
    Timers& timers_;
    // The pending release. `Dispose` ends it, so that a match left within four frames does not
    // release purchases.
    Subscription release_;
};

class DiscountService final : public Implements<IDiscountService> {
public:
    explicit DiscountService(IInAppDatabase& catalogue) : catalogue_(catalogue) {}
    Discount GetDiscount(const StoreProduct& product) const override;

private:
    IInAppDatabase& catalogue_;
};
