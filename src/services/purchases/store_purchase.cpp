/*
 * Carries purchases between the game and the store, and tells the store that one is finished only
 * when the ledger allows it. A purchase goes from OnPurchased into open_, through Grant into the
 * ledger and out to the listeners; ConfirmSaved then confirms it and drops it from open_. While
 * holds_ is set, purchases only gather in open_ until ValidateNotProcessedPurchases grants them.
 * Buying and confirming need controller_, which is null until OnInitialized.
 */
#include "services/purchases/store_purchase.h"

#include "engine/log/log.h"

// An empty transaction id matches nothing, so two purchases without an id both stay in open_ and
// neither is dropped as a repeat.
static bool IsSame(const StoreProduct& one, const StoreProduct& other) {
    return !one.transactionId.empty() && one.transactionId == other.transactionId;
}

void PurchaseIos::Initialize(const std::vector<InAppProduct>& products) {
    for (auto& product : products) Log::Info("[PurchaseIos] Register product {0} type {1}", product.name, product.type);
    APurchase::Initialize(products);
}

void APurchase::Initialize(const std::vector<InAppProduct>& products) {
    products_.clear();
    for (auto& product : products) products_.emplace_back(product.productId, product.type);
    InitializeStorePurchasing();
}

void APurchase::Dispose() {
    retry_.End();
    restoring_.End();
    listening_.End();
}

void APurchase::OnInitialized(IStoreController& controller) {
    Log::Info("[{0}] Initialized", name_);
    controller_ = &controller;
    initialized_.Next();
}

void APurchase::OnInitializeFailed(EStoreInitializationFailure reason) {
    // The exchange returns the old flag, so only the first failure is logged as an error, and
    // retries 2 seconds apart do not fill the log.
    if (!std::exchange(failureLogged_, true)) Log::Error("[{0}] Initialize failed: {1}", name_, reason);
    // Waits a little, because the store would probably fail again at once.
    if (reason == EStoreInitializationFailure::AppNotKnown)
        retry_ = timers_.After(
            2, [this] { InitializeStorePurchasing(); }, TimeIn::Unscaled);
}

StoreProductPtr APurchase::GetProductByName(EProductName productName) const {
    auto* row = catalogue_.GetProduct(productName);
    return row && controller_ ? controller_->Find(row->productId) : nullptr;
}

void APurchase::PurchaseProduct(EProductName productName) {
    auto fail = [&](std::string_view reason, InAppPurchaseErrorCode code) {
        Log::Info("[{0}] -> PurchaseProduct: FAIL. {1}, product: {2}", name_, reason, productName);
        bus_.Fire(SignalInAppPurchase::Fail(productName, code));
    };
    if (!IsInitialized()) return fail("Not initialized", InAppPurchaseErrorCode::NotInitialized);
    auto product = GetProductByName(productName);
    if (!product) return fail("Product is not found", InAppPurchaseErrorCode::ProductNotFound);
    if (!product->isAvailable) return fail("Product is not available", InAppPurchaseErrorCode::ProductNotAvailable);

    Log::Info("[{0}] -> PurchaseProduct: purchasing product asynchronously: '{1}'", name_, productName);
    // Fired before the store is called, so listeners hear InProcess before the result even if the
    // store answers within the call.
    bus_.Fire(SignalInAppPurchase::Build(productName, product, EPurchaseState::InProcess, false));
    controller_->Purchase(product->id);
}

void APurchase::OnPurchased(const StoreProductPtr& product) {
    auto purchase = std::make_shared<const StoreProduct>(*product); // a copy, because the store reuses its object
    // The store may report a purchase that is still open. It is then neither listed nor granted a
    // second time.
    bool isKnown = std::ranges::any_of(open_, [&](auto& other) { return IsSame(*other, *purchase); });
    if (!isKnown) open_.push_back(purchase);
    if (!holds_ && !isKnown) Grant(purchase);
}

void APurchase::ValidateNotProcessedPurchases() {
    holds_ = false;
    // Goes through a copy, because a listener may cause a save, and ConfirmSaved would then erase
    // from open_ during the loop. The guard lets the other purchases be granted if one throws.
    for (auto& product : std::vector(open_)) FrameLoop::Guarded([&] { Grant(product); });
    ConfirmSaved(); // repeated purchases that could not be confirmed before
}

void APurchase::Grant(const StoreProductPtr& product) {
    auto* row = catalogue_.GetProductById(product->id);
    if (!row) return; // not confirmed, so that a version with this product can still grant it
    // A repeat of a granted transaction stays in open_, so that ConfirmSaved can still confirm it.
    if (!product->transactionId.empty() && ledger_.Holds(product->transactionId)) return;
    // Entered before the listeners run, so a repeat that arrives meanwhile stops at the check
    // above.
    ledger_.Add(product->transactionId);
    results_.Next({product->id, true});
    FrameLoop::Guarded([&] { // the player has the goods, even if a listener throws
        bus_.Fire(SignalInAppPurchase::Build(row->productName, product, EPurchaseState::Complete, true));
    });
}

void APurchase::ConfirmSaved() {
    // If the ledger is saved before the store is ready, the purchases stay open for a later call.
    if (!controller_) return;
    auto isSafe = [this](auto& product) { return ledger_.IsSafe(product->transactionId); };
    for (auto& product : open_)
        if (isSafe(product)) controller_->Confirm(*product);
    std::erase_if(open_, isSafe);
}

void APurchase::OnPurchaseFailed(const StoreProductPtr& product, EStorePurchaseFailure reason) {
    if (!product) {
        Log::Error("[{0}] -> OnPurchaseFailed: FAIL. Product is not found", name_);
        // Without a product there is no id to report, so results_ gets nothing here.
        return bus_.Fire(SignalInAppPurchase::Fail(EProductName::None, InAppPurchaseErrorCode::ProductNotFound));
    }
    if (reason == EStorePurchaseFailure::DuplicateTransaction) controller_->Confirm(*product);
    Log::Info("[{0}] -> OnPurchaseFailed: Purchase fail: '{1}'", name_, reason);
    auto* row = catalogue_.GetProductById(product->id);
    bus_.Fire(SignalInAppPurchase::Fail(row ? row->productName : EProductName::None,
                                        InAppPurchaseErrorCode::PurchaseFailed, reason));
    results_.Next({product->id, false});
}

void APurchase::Restore(std::function<void(bool)> callback) {
    if (controller_) restoring_ = controller_->Restore(std::move(callback));
    else if (callback) callback(false);
}
