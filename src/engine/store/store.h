// The platform's shop for things bought inside the game.
#pragma once

#include "engine/data/enums.h"
#include "engine/files/preferences.h"
#include "engine/store/decimal.h"
#include "engine/time/timers.h"

ENUM(EStoreProductType, Consumable, NonConsumable, Subscription)
ENUM(EStoreInitializationFailure, Unknown, AppNotKnown)
ENUM(EStorePurchaseFailure, Unknown, UserCancelled, DuplicateTransaction, PaymentDeclined)

/// What the store knows of a product.
struct StoreProduct {
    std::string id;
    EStoreProductType type{};
    std::string title, description;
    Decimal price;
    std::string currency;  // "USD"
    std::string priceText; // as the player reads it
    bool isAvailable = true;
    std::string transactionId, receipt; // of the last purchase
};
using StoreProductPtr = std::shared_ptr<const StoreProduct>;

class IStoreController {
public:
    virtual ~IStoreController() = default;
    /// None if the store has no such product.
    virtual StoreProductPtr Find(std::string_view id) const = 0;
    /// The listener hears what becomes of it.
    virtual void Purchase(std::string_view id) = 0;
    /// What was bought has reached the player. Until then the store tells of the purchase again at every start.
    virtual void Confirm(const StoreProduct& product) = 0;
    /// Tells the listener again of all that was bought for good; then answers whether that worked.
    virtual Subscription Restore(std::function<void(bool)> done) = 0;
};

class IStoreListener {
public:
    virtual ~IStoreListener() = default;
    virtual void OnInitialized(IStoreController& controller) = 0;
    virtual void OnInitializeFailed(EStoreInitializationFailure reason) = 0;
    /// Stays open until it is confirmed.
    virtual void OnPurchased(const StoreProductPtr& product) = 0;
    /// Without a product if the store knows none of that name.
    virtual void OnPurchaseFailed(const StoreProductPtr& product, EStorePurchaseFailure reason) = 0;
};

class IStore {
public:
    virtual ~IStore() = default;
    /// May be tried again. The listener hears of everything until the subscription ends.
    virtual Subscription Initialize(std::vector<std::pair<std::string, EStoreProductType>> products,
                                    IStoreListener& listener) = 0;
    /// What a player has to know before he reads a price; a store that takes money says nothing.
    virtual std::string Notice() const { return {}; }
};

/// Sells everything for railway vouchers, two seconds after it is asked: one for each dollar of the price that it
/// reports. A test may order otherwise and read what was asked.
class StoreEmulator final : public IStore, private IStoreController {
public:
    explicit StoreEmulator(Timers& timers) : timers_(timers) {}

    Subscription Initialize(std::vector<std::pair<std::string, EStoreProductType>> products,
                            IStoreListener& listener) override;
    /// How many vouchers are left.
    std::string Notice() const override;

    /// From now on the player has so many vouchers as an installation ever gets. What is left of them is kept in its
    /// preferences, with what was paid for and has not arrived. Without a purse he has enough of them.
    void OpenPurse(IPreferences& preferences);
    bool CanPay(const StoreProduct& product) const { return !purse_ || VouchersFor(product.price) <= Vouchers(); }

    /// A purchase that nobody asked for in this run.
    void Deliver(std::string_view id);

    float seconds = 2;
    std::optional<EStoreInitializationFailure> initializationFailure;
    std::optional<EStorePurchaseFailure> purchaseFailure;
    std::set<std::string, std::less<>> missing, unavailable; // products; from the next `Initialize` on
    std::map<std::string, Decimal, std::less<>> prices;      // 0.99 for the rest
    std::map<std::string, std::string, std::less<>> descriptions;
    bool restores = true;
    using Question = std::function<void(const StoreProduct&, std::function<void(bool)> answer)>;
    /// Before each purchase the player is asked whether he wants it. As he presses "Buy" this gives the question, which
    /// the store asks as soon as it is ready. While there is none, everybody wants it.
    std::function<Question()> sheet;

    std::vector<std::string> asked, confirmed; // products

private:
    StoreProductPtr Find(std::string_view id) const override;
    void Purchase(std::string_view id) override;
    void Confirm(const StoreProduct& product) override;
    Subscription Restore(std::function<void(bool)> done) override;

    /// Calls the present listener, if it still listens.
    void Tell(const std::function<void(IStoreListener&)>& tell);
    struct Open {
        std::string id, transaction;
    };
    void Bought(const Open& purchase);

    static int VouchersFor(const Decimal& price) { return static_cast<int>(std::ceil(price.ToDouble())); }
    int Vouchers() const;
    void SavePurse();

    Timers& timers_;
    IPreferences* purse_ = nullptr;
    std::shared_ptr<IStoreListener*> listener_;
    std::vector<std::shared_ptr<StoreProduct>> products_;
    std::vector<Open> open_;         // bought, and not confirmed
    std::vector<std::string> owned_; // bought for good
    Subscriptions answers_;
};
