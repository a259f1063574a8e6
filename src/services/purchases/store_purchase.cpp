#include "services/purchases/store_purchase.h"

#include "engine/log/log.h"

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
    if (!std::exchange(failureLogged_, true)) Log::Error("[{0}] Initialize failed: {1}", name_, reason);
    // The store may refuse again at once, so it gets a pause.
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
        signalBus_.Fire(SignalInAppPurchase::Fail(productName, code));
    };
    if (!IsInitialized()) return fail("Not initialized", InAppPurchaseErrorCode::NotInitialized);
    auto product = GetProductByName(productName);
    if (!product) return fail("Product is not found", InAppPurchaseErrorCode::ProductNotFound);
    if (!product->isAvailable) return fail("Product is not available", InAppPurchaseErrorCode::ProductNotAvailable);

    Log::Info("[{0}] -> PurchaseProduct: purchasing product asynchronously: '{1}'", name_, productName);
    signalBus_.Fire(SignalInAppPurchase::Build(productName, product, EPurchaseState::InProcess, false));
    controller_->Purchase(product->id);
}

void APurchase::OnPurchased(const StoreProductPtr& product) {
    if (holds_) held_.push_back(product);
    else Grant(product);
}

void APurchase::ValidateNotProcessedPurchases() {
    holds_ = false;
    for (auto& product : std::exchange(held_, {})) FrameLoop::Guarded([&] { Grant(product); });
}

void APurchase::Grant(const StoreProductPtr& product) {
    auto* row = catalogue_.GetProductById(product->id);
    if (!row) return; // not confirmed, so that a version that knows it can still grant it
    results_.Next({product->id, true});
    // The player has it now. Whoever fails on the news must not make the store deliver it again.
    FrameLoop::Guarded([&] {
        signalBus_.Fire(SignalInAppPurchase::Build(row->productName, product, EPurchaseState::Complete, true));
    });
    controller_->Confirm(*product);
}

void APurchase::OnPurchaseFailed(const StoreProductPtr& product, EStorePurchaseFailure reason) {
    if (!product) {
        Log::Error("[{0}] -> OnPurchaseFailed: FAIL. Product is not found", name_);
        return signalBus_.Fire(SignalInAppPurchase::Fail(EProductName::None, InAppPurchaseErrorCode::ProductNotFound));
    }
    if (reason == EStorePurchaseFailure::DuplicateTransaction) controller_->Confirm(*product);
    Log::Info("[{0}] -> OnPurchaseFailed: Purchase fail: '{1}'", name_, reason);
    auto* row = catalogue_.GetProductById(product->id);
    signalBus_.Fire(SignalInAppPurchase::Fail(row ? row->productName : EProductName::None,
                                              InAppPurchaseErrorCode::PurchaseFailed, reason));
    results_.Next({product->id, false});
}

void APurchase::Restore(std::function<void(bool)> callback) {
    if (controller_) restoring_ = controller_->Restore(std::move(callback));
    else if (callback) callback(false);
}
