// Purchases for money, from the request until the player has the goods.
#pragma once

#include "engine/data/text.h"
#include "engine/interface.h"
#include "engine/streams/stream.h"
#include "model/signals/marks.h"
#include "services/purchases/catalogue.h"

ENUM(EPurchaseState, InProcess, Fail, Complete) // sent to the store, failed, goods granted
ENUM(InAppPurchaseErrorCode, None, NotInitialized, ProductNotFound = 3, ProductNotAvailable, PurchaseFailed = 6)

/// The store's description of a failure.
struct PurchaseFailureDescription {
    std::string productId;
    EStorePurchaseFailure reason{};
    std::string message;
};

/// Fired at every step of a purchase.
struct SignalInAppPurchase {
    EProductName ProductName{};
    StoreProductPtr Product; // null if the purchase has failed
    EPurchaseState State{};
    bool IsValidated = false;
    InAppPurchaseErrorCode ErrorCode{};
    std::optional<PurchaseFailureDescription> FailureReason; // only if the store reported an error

    static SignalInAppPurchase Build(EProductName productName, StoreProductPtr product, EPurchaseState state,
                                     bool isValidated) {
        return {productName, std::move(product), state, isValidated, {}, {}};
    }
    static SignalInAppPurchase Fail(EProductName productName, InAppPurchaseErrorCode errorCode) {
        return {productName, nullptr, EPurchaseState::Fail, false, errorCode, {}};
    }
    static SignalInAppPurchase Fail(EProductName productName, InAppPurchaseErrorCode errorCode,
                                    EStorePurchaseFailure reason) {
        return {productName, nullptr,   EPurchaseState::Fail,
                false,       errorCode, PurchaseFailureDescription{NameOf(productName), reason, NameOf(reason)}};
    }

    FIELDS(SignalInAppPurchase, ProductName, State, IsValidated, ErrorCode)
    static SignalMarks Marks() { return Analytics().Ignore(EAnalyst::Maker); }
};
inline std::string ToText(const SignalInAppPurchase& signal) {
    std::string reason = "null";
    if (auto& failure = signal.FailureReason)
        reason =
            Format("productId: {0}, reason: {1}, message: {2}", failure->productId, failure->reason, failure->message);
    return Format("ProductName: {0}, State: {1}, ErrorCode: {2},\n FailureReason: {3}", signal.ProductName,
                  signal.State, signal.ErrorCode, reason);
}

ENUM(ERestorePurchaseStatus, InProgress, Fail, Success)
/// Reports the progress of `IPurchase::Restore`. The caller fires it; the game has no such caller yet.
struct RestorePurchaseSignal {
    ERestorePurchaseStatus Status{};
};

struct PurchaseResult {
    std::string ProductId; // in the platform's store
    bool Success = false;
};

/// The platform's store.
struct IPurchase : Interface {
    virtual const Stream<::PurchaseResult>& PurchaseResult() const = 0;
    /// Fired when the store is ready.
    virtual const Stream<>& Initialized() const = 0;
    virtual bool IsInitialized() const = 0;
    virtual void Initialize(const std::vector<InAppProduct>& products) = 0;
    virtual void PurchaseProduct(EProductName productName) = 0;
    /// Null if the product is missing in the catalogue or the store, or if the store is not ready.
    virtual StoreProductPtr GetProductByName(EProductName productName) const = 0;

    /// Grants all purchases that are waiting. From now on, new purchases are granted at once.
    virtual void ValidateNotProcessedPurchases() = 0;
    /// From now on, purchases wait again.
    virtual void HoldPurchases() = 0;
    /// Asks the store to report all permanent purchases again.
    virtual void Restore(std::function<void(bool)> callback) = 0;
};

struct IPurchaseService : Interface {
    /// The products that can be bought now, in the order in which the store shows them.
    virtual const std::vector<InAppProduct>& AvailableProducts() const = 0;
    virtual bool IsInitialized() const = 0;
    virtual void PurchaseProduct(EProductName productName) = 0;
    virtual StoreProductPtr GetProductByName(EProductName productName) const = 0;
};

struct Discount {
    bool IsPresent = false;
    float DiscountPercent = 0, DiscountedPrice = 0;
    /// The price that the player pays, in the store's format.
    std::string PriceText(const StoreProduct& product) const;
    bool operator==(const Discount&) const = default;
};

struct IDiscountService : Interface {
    virtual Discount GetDiscount(const StoreProduct& product) const = 0;
};

/// Starts the platform's store.
struct IStorePurchasingUtil : Interface {
    virtual Subscription Initialize(IStoreListener& listener,
                                    std::vector<std::pair<std::string, EStoreProductType>> products) = 0;
};

/// Asks the maker's server whether this player has ever paid.
struct IPurchaseRetriever : Interface {
    /// Calls `complete` once, when the answer is there or takes too long.
    virtual void RestorePurchases(std::function<void()> complete) = 0;
};
