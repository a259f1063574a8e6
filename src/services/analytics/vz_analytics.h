// The client for the maker's analytics server.
#pragma once

#include "engine/interface.h"
#include "engine/streams/stream.h"
#include "services/analytics/event_value.h"

struct IEventVzService : Interface {
    virtual void RecordEvent(const std::string& key, const EventParameters& segments = {}) = 0;
};

/// The player's properties. They stay on the device, because the server has no message for them yet.
struct IUserDetailsVzService : Interface {
    virtual void SaveAsync() = 0;
    virtual void Set(const std::string& key, const EventValue& value) = 0;
    virtual void SetOnce(const std::string& key, const EventValue& value) = 0;
    virtual void Increment(const std::string& key) = 0;
    virtual void IncrementBy(const std::string& key, int64_t value) = 0;
    virtual void Multiply(const std::string& key, int64_t value) = 0;
    virtual void Max(const std::string& key, int64_t value) = 0;
    virtual void Min(const std::string& key, int64_t value) = 0;
};

struct IBalanceVzService : Interface {
    /// `sourceArgument` may be empty.
    virtual void RecordChangeVirtualCurrencyBalance(const std::string& virtualCurrency, int64_t delta,
                                                    const std::string& source, const std::string& sourceArgument) = 0;
};

/// The IDs of this device in other services.
struct IThirdPartyIdVzService : Interface {
    virtual void SetMobileAnalyticsDeviceId(const std::string& id) = 0;
    virtual void SetAdvertisementId(const std::string& id) = 0;
};

/// The player's purchases so far. The answers to both requests arrive in the streams.
struct IPurchaseVzService : Interface {
    virtual const Stream<std::map<std::string, int16_t>>& OnPurchasesCount() const = 0; // by product ID
    virtual const Stream<int16_t>& OnTotalPurchases() const = 0;
    virtual const Stream<std::string>& OnError() const = 0;
    virtual void RetrieveTotalPurchases() = 0;
    virtual void RetrievePurchasesCountByProducts(const std::vector<std::string>& productIds) = 0;
};

struct IVzAnalytics : Interface {
    /// Fires when a session has been opened, after each new connection.
    virtual const Stream<>& OnReady() const = 0;
    /// Fires with the reason, which may be empty.
    virtual const Stream<std::string>& OnDisconnected() const = 0;
    virtual bool IsConnected() const = 0;
    virtual bool IsReady() const = 0; // once true, it stays true

    virtual IEventVzService& Events() = 0;
    virtual IUserDetailsVzService& UserDetails() = 0;
    virtual IPurchaseVzService& Purchases() = 0;
    virtual IBalanceVzService& Balance() = 0;
    virtual IThirdPartyIdVzService& ThirdParty() = 0;
};
