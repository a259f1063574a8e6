/*
 * Offers the analytics services without any server: calls are written to the log, and questions
 * about purchases get empty results at once. The wrapper owns one object for each service and
 * hands out references to them, so a reference must not be used after the wrapper is gone.
 * Purchase results are published during the call itself, so a listener has to subscribe before it
 * asks.
 */
#include "services/analytics/vz_analytics_wrapper.h"

#include "engine/log/log.h"

namespace {

class EventVzServiceWrapper final : public IEventVzService {
public:
    void RecordEvent(const std::string& key, const EventParameters& segments) override {
        // Without segments the second placeholder gets an empty text, and the line ends after the
        // key.
        Log::Info("[EventVzServiceWrapper] RecordEvent, key: {0}{1}", key,
                  segments.size() ? ", segments: " + ToText(segments) : "");
    }
};

class BalanceVzServiceWrapper final : public IBalanceVzService {
public:
    void RecordChangeVirtualCurrencyBalance(const std::string& virtualCurrency, int64_t delta,
                                            const std::string& source, const std::string& sourceArgument) override {
        Log::Info("[BalanceVzServiceWrapper] RecordChangeVirtualCurrencyBalance, virtualCurrency: {0}, delta: {1}, "
                  "source: {2}, sourceArgument: {3}",
                  virtualCurrency, delta, source, sourceArgument);
    }
};

class ThirdPartyIdVzServiceWrapper final : public IThirdPartyIdVzService {
public:
    void SetMobileAnalyticsDeviceId(const std::string& id) override {
        Log::Info("[ThirdPartyIdVzServiceWrapper] SetMobileAnalyticsDeviceId, mobile analytics device id: {0}", id);
    }
    void SetAdvertisementId(const std::string& id) override {
        Log::Info("[ThirdPartyIdVzServiceWrapper] SetAdvertisementId, advert id: {0}", id);
    }
};

class UserDetailsVzServiceWrapper final : public IUserDetailsVzService {
public:
    void SaveAsync() override { Log::Info("[UserDetailsVzServiceWrapper] SaveAsync"); }
    void Set(const std::string& key, const EventValue& value) override { Write("Set", key, value); }
    void SetOnce(const std::string& key, const EventValue& value) override { Write("SetOnce", key, value); }
    void Increment(const std::string& key) override {
        Log::Info("[UserDetailsVzServiceWrapper] Increment, key: {0}", key);
    }
    // The number becomes an `EventValue` on the way into `Write`, so all operations with a value
    // share one format.
    void IncrementBy(const std::string& key, int64_t value) override { Write("IncrementBy", key, value); }
    void Multiply(const std::string& key, int64_t value) override { Write("Multiply", key, value); }
    void Max(const std::string& key, int64_t value) override { Write("Max", key, value); }
    void Min(const std::string& key, int64_t value) override { Write("Min", key, value); }

private:
    // Keeps no values, so nothing is compared or added up: a second `SetOnce` for a key is logged
    // just like the first.
    static void Write(const char* operation, const std::string& key, const EventValue& value) {
        Log::Info("[UserDetailsVzServiceWrapper] {0}, key: {1}, value: {2}", operation, key, value);
    }
};

class PurchaseVzServiceWrapper final : public IPurchaseVzService {
public:
    const Stream<std::map<std::string, int16_t>>& OnPurchasesCount() const override { return counts_; }
    const Stream<int16_t>& OnTotalPurchases() const override { return total_; }
    // The interface asks for this stream, but the queries below publish results only, so it stays
    // silent.
    const Stream<std::string>& OnError() const override { return errors_; }
    // Publishes zero without a line in the log, unlike the query by products.
    void RetrieveTotalPurchases() override { total_.Next(0); }
    // The identifiers are ignored and the map is empty for any list, so a subscriber has to read a
    // missing product as not bought.
    void RetrievePurchasesCountByProducts(const std::vector<std::string>&) override {
        Log::Info("[PurchaseVzServiceWrapper] GetPurchasesCount");
        counts_.Next({});
    }

private:
    Subject<std::map<std::string, int16_t>> counts_;
    Subject<int16_t> total_;
    Subject<std::string> errors_;
};

} // namespace

// Defined here because its members are classes of the unnamed namespace, which other files cannot
// see.
struct VzAnalyticsWrapper::Services {
    EventVzServiceWrapper events;
    UserDetailsVzServiceWrapper userDetails;
    PurchaseVzServiceWrapper purchases;
    BalanceVzServiceWrapper balance;
    ThirdPartyIdVzServiceWrapper thirdParty;
};

VzAnalyticsWrapper::VzAnalyticsWrapper() : services_(std::make_unique<Services>()) {}
// Defaulted at this place because `Services` has to be complete where its owner deletes it.
VzAnalyticsWrapper::~VzAnalyticsWrapper() = default;

IEventVzService& VzAnalyticsWrapper::Events() { return services_->events; }
IUserDetailsVzService& VzAnalyticsWrapper::UserDetails() { return services_->userDetails; }
// Gives the same object at each call, so a subscription made through one call hears a query made
// through another.
IPurchaseVzService& VzAnalyticsWrapper::Purchases() { return services_->purchases; }
IBalanceVzService& VzAnalyticsWrapper::Balance() { return services_->balance; }
IThirdPartyIdVzService& VzAnalyticsWrapper::ThirdParty() { return services_->thirdParty; }
