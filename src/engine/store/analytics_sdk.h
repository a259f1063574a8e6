// The library that reports what players do.
#pragma once

#include "engine/data/json.h"
#include "engine/interface.h"
#include "engine/store/decimal.h"
#include "engine/time/timers.h"

#include <deque>

struct RevenueReceipt {
    std::string data, signature, transactionId;
};
struct Revenue {
    Decimal price;
    std::string currency; // "USD"
    std::optional<int> quantity;
    std::string productId;
    std::optional<RevenueReceipt> receipt;
    std::string payload;
};

struct IAnalyticsSdk : Interface {
    /// The parameters are a JSON object, which may contain others, or null.
    virtual void ReportEvent(std::string name, Json parameters) = 0;
    virtual void ReportRevenue(Revenue revenue) = 0;
    /// `done` is called in a later frame, with an identifier or the reason why there is none.
    virtual Subscription RequestDeviceId(std::function<void(const std::string& id, const std::string& error)> done) = 0;
};

/// Sends nothing, and keeps the latest reports so that they can be read.
class AnalyticsEmulator final : public IAnalyticsSdk {
public:
    explicit AnalyticsEmulator(Timers& timers) : timers_(timers) {}

    void ReportEvent(std::string name, Json parameters) override;
    void ReportRevenue(Revenue revenue) override;
    Subscription RequestDeviceId(std::function<void(const std::string&, const std::string&)> done) override;

    std::string deviceId = "emulated-device", deviceIdError;

    static constexpr size_t Kept = 10000;
    std::deque<std::pair<std::string, Json>> events;
    std::vector<Revenue> revenues;

private:
    Timers& timers_;
};
