/*
 * Plays the part of a store on timers, so that the answers to initializing, buying and restoring
 * reach the listener in a later frame. A purchase that succeeds is put in `open_`, saved and then
 * reported. It stays there until `Confirm` finds its transaction, and each successful `Initialize`
 * reports again what is left. Products exist only after such an `Initialize`. With a purse, the
 * voucher count and the open purchases also last in the preferences.
 */
#include "engine/store/store.h"

#include "engine/data/text.h"

#include <random>

static constexpr std::string_view VouchersKey = "store_vouchers", OpenKey = "store_purchases";

static std::string InVouchers(int count) {
    return Format(count == 1 ? "{0}\u00a0voucher" : "{0}\u00a0vouchers", count);
}

Subscription StoreEmulator::Initialize(std::vector<std::pair<std::string, EStoreProductType>> products,
                                       IStoreListener& listener) {
    // Each call makes its own pointer, so ending an older subscription afterwards cannot silence
    // the new listener.
    listener_ = std::make_shared<IStoreListener*>(&listener);
    answers_ += timers_.NextFrame([this, products = std::move(products)] {
        // Read when the answer is due, not when it is requested. A failure keeps the products of
        // an earlier success.
        if (initializationFailure)
            return Tell([this](IStoreListener& l) { l.OnInitializeFailed(*initializationFailure); });
        products_.clear();
        for (auto& [id, type] : products) {
            if (missing.contains(id)) continue;
            auto price = prices.contains(id) ? prices[id] : Decimal{99, 2};
            std::string priceText = InVouchers(VouchersFor(price));
            products_.push_back(std::make_shared<StoreProduct>(StoreProduct{
                id, type, id, descriptions[id], price, "USD", priceText, !unavailable.contains(id), {}, {}}));
        }
        Tell([this](IStoreListener& l) { l.OnInitialized(*this); });
        // Loops over a copy, because a listener that confirms inside `OnPurchased` erases from
        // `open_`.
        for (auto& purchase : std::vector(open_)) Bought(purchase);
    });
    return Subscription([listener = std::weak_ptr(listener_)] {
        if (auto alive = listener.lock()) *alive = nullptr;
    });
}

void StoreEmulator::Tell(const std::function<void(IStoreListener&)>& tell) {
    if (auto listener = listener_; listener && *listener) tell(**listener);
}

StoreProductPtr StoreEmulator::Find(std::string_view id) const {
    auto found = std::ranges::find_if(products_, [id](auto& product) { return product->id == id; });
    return found == products_.end() ? nullptr : *found;
}

void StoreEmulator::Purchase(std::string_view id) {
    asked.emplace_back(id);
    // The sheet is prepared at once, but its question and the product lookup wait for the timer.
    answers_ += timers_.After(
        seconds,
        [this, id = std::string(id), ask = sheet ? sheet() : nullptr] {
            auto product = Find(id);
            auto sell = [this, id, product](bool wants) {
                // A refusal by the player outranks the preset failure. The vouchers are checked
                // only if neither applies.
                auto failure = wants ? purchaseFailure : EStorePurchaseFailure::UserCancelled;
                if (product && !failure && !CanPay(*product)) failure = EStorePurchaseFailure::PaymentDeclined;
                if (product && !failure) {
                    // Taken before `Deliver`, which saves the new count together with the open
                    // purchase: 12 vouchers less 8 for a price of 7.99 leave 4.
                    if (purse_) purse_->SetInt(VouchersKey, Vouchers() - VouchersFor(product->price));
                    return Deliver(id);
                }
                Tell([&](IStoreListener& l) {
                    l.OnPurchaseFailed(product, failure.value_or(EStorePurchaseFailure::Unknown));
                });
            };
            if (product && ask) ask(*product, sell);
            else sell(true);
        },
        TimeIn::Unscaled);
}

void StoreEmulator::Deliver(std::string_view id) {
    std::random_device random; // every number is different, even in another run
    open_.push_back({std::string(id), Format("emulated-{0:x8}{1:x8}", int64_t{random()}, int64_t{random()})});
    SavePurse();
    Bought(Open(open_.back()));
}

void StoreEmulator::Bought(const Open& purchase) {
    auto product = std::const_pointer_cast<StoreProduct>(Find(purchase.id));
    if (!product) return;
    // `Confirm` matches by this id, which the next purchase of the same product overwrites.
    product->transactionId = purchase.transaction;
    Tell([&](IStoreListener& l) { l.OnPurchased(product); });
}

void StoreEmulator::Confirm(const StoreProduct& product) {
    confirmed.push_back(product.id);
    auto found = std::ranges::find(open_, product.transactionId, &Open::transaction);
    if (found != open_.end()) open_.erase(found);
    SavePurse();
    if (product.type != EStoreProductType::Consumable) owned_.push_back(product.id);
}

Subscription StoreEmulator::Restore(std::function<void(bool)> done) {
    return timers_.NextFrame([this, done = std::move(done)] {
        // The list is emptied first, as each `Confirm` of a permanent product adds its id again.
        if (restores)
            for (auto& id : std::exchange(owned_, {})) Deliver(id);
        if (done) done(restores);
    });
}

// --- the purse ---

void StoreEmulator::OpenPurse(IPreferences& preferences) {
    purse_ = &preferences;
    std::string open = purse_->GetText(OpenKey).value_or("");
    // Entries read "id transaction", separated by semicolons. Call this before `Initialize`, which
    // reports them.
    for (std::string_view purchase : Split(open, ';'))
        if (auto parts = Split(purchase, ' '); parts.size() == 2)
            open_.push_back({std::string(parts[0]), std::string(parts[1])});
}

// Needs a purse, so callers check for one first.
int StoreEmulator::Vouchers() const {
    constexpr int OfAnInstallation = 12;
    return purse_->GetInt(VouchersKey).value_or(OfAnInstallation);
}

std::string StoreEmulator::Notice() const {
    if (!purse_) return "Railway vouchers pay for everything here.";
    return Format("You have {0}. No more will come.", InVouchers(Vouchers()));
}

void StoreEmulator::SavePurse() {
    if (!purse_) return;
    std::vector<std::string> open;
    for (const Open& purchase : open_) open.push_back(purchase.id + " " + purchase.transaction);
    purse_->SetText(OpenKey, Join(open, ";"));
    purse_->Save();
}
