// The platform's store for purchases inside the game.
#pragma once

#include "engine/data/enums.h"
#include "engine/files/preferences.h"
#include "engine/interface.h"
#include "engine/store/decimal.h"
#include "engine/time/timers.h"

#include <map>
#include <set>

ENUM(EStoreProductType, Consumable, NonConsumable, Subscription)
ENUM(EStoreInitializationFailure, Unknown, AppNotKnown)
ENUM(EStorePurchaseFailure, Unknown, UserCancelled, DuplicateTransaction, PaymentDeclined)

/// The store's data about a product.
struct StoreProduct {
    std::string id;
    EStoreProductType type{};
    std::string title, description;
    Decimal price;
    std::string currency;  // for example "USD"
    std::string priceText; // as shown to the player
    bool isAvailable = true;
    std::string transactionId, receipt; // of the last purchase
};
using StoreProductPtr = std::shared_ptr<const StoreProduct>;

struct IStoreController : Interface {
    /// Null if the store has no such product.
    virtual StoreProductPtr Find(std::string_view id) const = 0;
    /// The listener receives the result.
    virtual void Purchase(std::string_view id) = 0;
    /// Call this when the player has received the product. Until then, the store reports the purchase again at every
    /// start.
    virtual void Confirm(const StoreProduct& product) = 0;
    /// Reports all permanent purchases to the listener again, then calls `done` with whether that worked.
    virtual Subscription Restore(std::function<void(bool)> done) = 0;
};

struct IStoreListener : Interface {
    virtual void OnInitialized(IStoreController& controller) = 0;
    virtual void OnInitializeFailed(EStoreInitializationFailure reason) = 0;
    /// The purchase stays open until it is confirmed.
    virtual void OnPurchased(const StoreProductPtr& product) = 0;
    /// `product` is null if the store has no product of that name.
    virtual void OnPurchaseFailed(const StoreProductPtr& product, EStorePurchaseFailure reason) = 0;
};

struct IStore : Interface {
    /// Can be called again after a failure. The listener receives all results until the subscription ends.
    virtual Subscription Initialize(std::vector<std::pair<std::string, EStoreProductType>> products,
                                    IStoreListener& listener) = 0;
    /// A text for the player to read before any price. Empty for a store that takes real money.
    virtual std::string Notice() const { return {}; }
};

/// Sells everything for railway vouchers, two seconds after a request. The price is one voucher for each dollar. Tests
/// can change this, and read what was requested.
class StoreEmulator final : public IStore, private IStoreController {
public:
    explicit StoreEmulator(Timers& timers) : timers_(timers) {}

    Subscription Initialize(std::vector<std::pair<std::string, EStoreProductType>> products,
                            IStoreListener& listener) override;
    /// Returns a text that says how many vouchers are left.
    std::string Notice() const override;

    /// Limits the player's vouchers to a fixed number for each installation. The preferences store how many are left,
    /// and purchases that were paid for but have not arrived. Without this call, the vouchers never run out.
    void OpenPurse(IPreferences& preferences);
    bool CanPay(const StoreProduct& product) const { return !purse_ || VouchersFor(product.price) <= Vouchers(); }

    /// Delivers a purchase that was not requested in this run.
    void Deliver(std::string_view id);

    float seconds = 2;
    std::optional<EStoreInitializationFailure> initializationFailure;
    std::optional<EStorePurchaseFailure> purchaseFailure;
    std::set<std::string, std::less<>> missing, unavailable; // ids of products, used from the next `Initialize` on
    std::map<std::string, Decimal, std::less<>> prices;      // by id; 0.99 for all others
    std::map<std::string, std::string, std::less<>> descriptions;
    bool restores = true;
    using Question = std::function<void(const StoreProduct&, std::function<void(bool)> answer)>;
    /// Called when the player presses "Buy". Returns the function that asks the player to confirm. The store calls that
    /// function after `seconds`. If `sheet` is not set, every purchase is confirmed.
    std::function<Question()> sheet;

    std::vector<std::string> asked, confirmed; // ids of products

private:
    StoreProductPtr Find(std::string_view id) const override;
    void Purchase(std::string_view id) override;
    void Confirm(const StoreProduct& product) override;
    Subscription Restore(std::function<void(bool)> done) override;

    /// Calls the current listener, if its subscription has not ended.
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
    std::vector<Open> open_;         // bought, but not confirmed
    std::vector<std::string> owned_; // bought permanently
    Subscriptions answers_;
};
