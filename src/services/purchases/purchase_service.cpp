/*
 * Connects the store with the catalogue and the running match. `PurchaseService` starts the store,
 * lists what can be offered once the store is ready, and turns successful results into product
 * names for its success action. `SetPurchaseActionInitializer` supplies that action during a
 * regular match, where it creates a command for the game, and then lets the store release waiting
 * purchases. The action has to be in place before the release and until purchases are held again,
 * because a result without an action is dropped. Discounts are computed separately, from the
 * catalogue's percentage and the store's price.
 */
#include "services/purchases/purchase_service.h"

#include "engine/container/named_services.h"
#include "engine/device/device_kind.h"
#include "engine/log/log.h"
#include "engine/signals/declare_signals.h"
#include "model/action.h"
#include "model/signals/progress.h"
#include "services/purchases/store_purchase.h"

// Subscribes before the store is started, so that no event fired during the start is missed. A
// device without a store needs no network and starts at once.
void PurchaseService::Initialize() {
    subscriptions_ += purchase_.PurchaseResult().Subscribe([this](const PurchaseResult& result) { OnResult(result); });
    subscriptions_ += purchase_.Initialized().Subscribe([this] { OnPurchaseInitialized(); });
    auto initialize = [this] { purchase_.Initialize(catalogue_.GetProducts()); };
    if (!PlatformUtils::HasStore(device_)) return initialize();
    connection_.Await([initialize](bool atOnce) {
        Log::Info("[PurchaseService] InternalInitialize {0}",
                  atOnce ? "on Startup" : "after internet connection was established");
        initialize();
    });
}

void PurchaseService::Dispose() {
    connection_.End();
    subscriptions_.Clear();
}

// Builds the list anew each time, since the store can report that it is ready more than once.
// Products of the category `None` are left out without an error.
void PurchaseService::OnPurchaseInitialized() {
    availableProducts_.clear();
    for (auto& row : catalogue_.GetProducts()) {
        auto product = purchase_.GetProductByName(row.productName);
        if (!product) Log::Error("[PurchaseService] No real product matches name {0}", row.productName);
        else if (!product->isAvailable)
            Log::Error("[PurchaseService] {0} realProduct.availableToPurchase = false", row.productName);
        else if (row.categoryType != ECategoryType::None) availableProducts_.push_back(row);
    }
    // Lower numbers come first, and products of equal priority keep the order of the catalogue.
    std::ranges::stable_sort(availableProducts_, {}, &InAppProduct::priority);
}

void PurchaseService::OnResult(const PurchaseResult& result) const {
    if (!result.Success || !successAction_) return;
    if (auto* row = catalogue_.GetProductById(result.ProductId)) successAction_(row->productName);
}

void SetPurchaseActionInitializer::Initialize() {
    if (matchMode_.CurrentMode() != EMatchMode::Regular) return;
    service_.SetSuccessAction(
        [this](EProductName product) { action_.CreateEntity().AddCompletePurchaseProduct(product); });
    // The release waits four frames after the action is set: three frames into the match nothing
    // is granted, on the fourth the waiting purchases arrive.
    release_ = timers_.After(
        4, [this] { purchase_.ValidateNotProcessedPurchases(); }, TimeIn::Frames);
}

// Purchases are held before the action is removed. In the other order, a purchase granted in
// between would find no action. This also runs after a match in which `Initialize` returned early.
void SetPurchaseActionInitializer::Dispose() {
    release_.End();
    purchase_.HoldPurchases();
    service_.SetSuccessAction(nullptr);
}

// Multiplies as decimals and converts only the result to float. With 30 percent, 4.99 is
// multiplied by `Decimal{70, 2}`, which is 0.70, and gives 3.493. An unknown product or a
// percentage below 1 gives an empty discount.
Discount DiscountService::GetDiscount(const StoreProduct& product) const {
    auto* row = catalogue_.GetProductById(product.id);
    if (!row || row->discountPercent < 1) return {};
    Decimal price = product.price * Decimal{100 - row->discountPercent, 2};
    return {true, static_cast<float>(row->discountPercent), static_cast<float>(price.ToDouble())};
}

std::string Discount::PriceText(const StoreProduct& product) const {
    if (!IsPresent) return product.priceText;
    std::string number = Format("{0:F" + std::to_string(product.price.scale) + "}", DiscountedPrice);
    std::string text = product.priceText, old = ToText(product.price);
    auto isSame = [](char shown, char known) { return shown == known || known == '.'; }; // the store may show a comma
    auto at = std::search(text.begin(), text.end(), old.begin(), old.end(), isSame);
    return at == text.end() ? text : text.replace(at, at + static_cast<ptrdiff_t>(old.size()), number);
}

REGISTER_SERVICE(SetPurchaseActionInitializer)

namespace {

struct PurchaseInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        DeclareSignals<SignalInAppPurchase, SignalIapPurchase, SignalIapSuccessPurchase, RestorePurchaseSignal>(
            container);
        container.BindFromSubstitute<IStorePurchasingUtil, StorePurchasingUtil>().AsSingle();
        container.BindInterfacesAndSelfTo<DiscountService>().AsSingle();
        container.BindInterfacesAndSelfTo<PurchaseService>().AsSingle();
        BindServices(container, {"IapPurchaseStatusWindow", "RestorePurchaseStatusWindow"});

        // `PurchaseService::Initialize` makes the same check, so the emulator chosen here starts
        // without waiting for a connection.
        if (!PlatformUtils::HasStore(*device_)) container.BindFromSubstitute<IPurchase, PurchaseEmulator>().AsSingle();
        else if (PlatformUtils::IsIPhone(*device_)) container.BindFromSubstitute<IPurchase, PurchaseIos>().AsSingle();
        else container.BindFromSubstitute<IPurchase, PurchaseAndroid>().AsSingle();
    }

    Needed<IDevice> device_{this};
};
REGISTER_COMPONENT(PurchaseInstaller)

} // namespace
