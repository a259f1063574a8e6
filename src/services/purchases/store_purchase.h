// The platform's store, with the product names of the game's catalogue.
#pragma once

#include "engine/container/service.h"
#include "engine/signals/signal_bus.h"
#include "engine/time/timers.h"
#include "services/purchases/purchase_ledger.h"
#include "services/purchases/purchases.h"

// Holds the logic that the platforms share; a subclass gives its name for the log and overrides
// what it does differently. The store's callbacks are inherited as protected, so outside code
// cannot use this object as a listener.
class APurchase : public Implements<IPurchase, IDisposable>, protected IStoreListener {
public:
    const Stream<::PurchaseResult>& PurchaseResult() const override { return results_; }
    const Stream<>& Initialized() const override { return initialized_; }
    // True from the first OnInitialized on, as nothing sets the pointer back to null.
    bool IsInitialized() const override { return controller_; }
    void Initialize(const std::vector<InAppProduct>& products) override;
    void PurchaseProduct(EProductName productName) override;
    StoreProductPtr GetProductByName(EProductName productName) const override;
    void ValidateNotProcessedPurchases() override;
    // Later purchases are kept in open_ but not granted until ValidateNotProcessedPurchases clears
    // the flag.
    void HoldPurchases() override { holds_ = true; }
    void Restore(std::function<void(bool)> callback) override;
    void Dispose() override;

protected:
    APurchase(std::string_view name, IInAppDatabase& catalogue, SignalBus& signalBus, IStorePurchasingUtil& store,
              Timers& timers, PurchaseLedger& ledger)
        : name_(name), catalogue_(catalogue), bus_(signalBus), store_(store), timers_(timers), ledger_(ledger) {
        // Each save of the ledger can make more transactions safe, so that is the moment to
        // confirm them.
        saved_ = ledger_.OnSaved.Add([this] { ConfirmSaved(); });
    }

private:
    void OnInitialized(IStoreController& controller) override;
    void OnInitializeFailed(EStoreInitializationFailure reason) override;
    void OnPurchased(const StoreProductPtr& product) override;
    void OnPurchaseFailed(const StoreProductPtr& product, EStorePurchaseFailure reason) override;

    // The list is passed by value, so products_ stays whole for a retry. Assigning the result
    // replaces the subscription of the attempt before.
    void InitializeStorePurchasing() { listening_ = store_.Initialize(*this, products_); }
    void Grant(const StoreProductPtr& product);
    /// Confirms purchases to the store when their goods are safe on the disk.
    void ConfirmSaved();

    // Only a view, so the text must outlive the object. The subclasses here pass literals.
    std::string_view name_; // for the log
    IInAppDatabase& catalogue_;
    SignalBus& bus_;
    IStorePurchasingUtil& store_;
    Timers& timers_;
    PurchaseLedger& ledger_;

    std::vector<std::pair<std::string, EStoreProductType>> products_;
    IStoreController* controller_ = nullptr; // null until the store is ready
    Subject<::PurchaseResult> results_;
    Subject<> initialized_;
    std::vector<StoreProductPtr> open_; // purchases that are not confirmed yet
    // Starts held, so purchases that the store reports early wait until the game asks for them.
    bool holds_ = true, failureLogged_ = false;
    // Declared last and so destroyed first: the callbacks they guard use the members above.
    Subscription listening_, retry_, restoring_, saved_;
};

class PurchaseAndroid final : public APurchase {
public:
    PurchaseAndroid(IInAppDatabase& catalogue, SignalBus& signalBus, IStorePurchasingUtil& store, Timers& timers,
                    PurchaseLedger& ledger)
        : APurchase("PurchaseAndroid", catalogue, signalBus, store, timers, ledger) {}
};

class PurchaseIos final : public APurchase {
public:
    PurchaseIos(IInAppDatabase& catalogue, SignalBus& signalBus, IStorePurchasingUtil& store, Timers& timers,
                PurchaseLedger& ledger)
        : APurchase("PurchaseIos", catalogue, signalBus, store, timers, ledger) {}
    void Initialize(const std::vector<InAppProduct>& products) override;
};

class PurchaseEmulator final : public APurchase {
public:
    PurchaseEmulator(IInAppDatabase& catalogue, SignalBus& signalBus, IStorePurchasingUtil& store, Timers& timers,
                     PurchaseLedger& ledger)
        : APurchase("PurchaseEmulator", catalogue, signalBus, store, timers, ledger) {}
    // Reports success at once, without a controller, where the base class would answer false
    // before the store is ready.
    void Restore(std::function<void(bool)> callback) override { callback(true); }
};

class StorePurchasingUtil final : public Implements<IStorePurchasingUtil> {
public:
    explicit StorePurchasingUtil(IStore& store) : store_(store) {}
    // Takes the list by value and moves it on, so the caller's own list is not touched.
    Subscription Initialize(IStoreListener& listener,
                            std::vector<std::pair<std::string, EStoreProductType>> products) override {
        return store_.Initialize(std::move(products), listener);
    }

private:
    IStore& store_;
};

/// For scenarios without a store.
class EmptyStorePurchasingUtil final : public Implements<IStorePurchasingUtil> {
public:
    // Never calls the listener, so controller_ stays null: PurchaseProduct fails with
    // NotInitialized and the base class's Restore answers false.
    Subscription Initialize(IStoreListener&, std::vector<std::pair<std::string, EStoreProductType>>) override {
        return {};
    }
};
