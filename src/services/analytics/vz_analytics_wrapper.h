/*
 * Answers as a client that is connected and ready from the start, so callers need no special case
 * when there is no server. Nothing in this header fires the disconnected stream.
 */
#pragma once

#include "engine/container/service.h"
#include "services/analytics/vz_analytics.h"

/// Replaces the client if there is no server: logs everything that would be sent.
class VzAnalyticsWrapper final : public Implements<IVzAnalytics, IInitializable> {
public:
    VzAnalyticsWrapper();
    // Cannot have its body in this header: Services is incomplete here, and std::unique_ptr cannot
    // delete an incomplete type.
    ~VzAnalyticsWrapper() override;

    // Serves those who wait for OnReady; IsReady is true even before this call.
    void Initialize() override { ready_.Next(); }
    const Stream<>& OnReady() const override { return ready_; }
    const Stream<std::string>& OnDisconnected() const override { return disconnected_; }
    bool IsConnected() const override { return true; }
    bool IsReady() const override { return true; }

    IEventVzService& Events() override;
    IUserDetailsVzService& UserDetails() override;
    IPurchaseVzService& Purchases() override;
    IBalanceVzService& Balance() override;
    IThirdPartyIdVzService& ThirdParty() override;

private:
    struct Services;
    std::unique_ptr<Services> services_;
    Subject<> ready_;
    Subject<std::string> disconnected_;
};
