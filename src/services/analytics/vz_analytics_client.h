// The connection to the maker's analytics server.
#pragma once

#include "engine/container/service.h"
#include "engine/device/device.h"
#include "engine/net/background.h"
#include "engine/net/http.h"
#include "services/analytics/vz_analytics.h"
#include "services/sockets/net_engine.h"

ENUM(EPurchaseServiceType, Byte, Rest)

/// The content of `data/analytics_server.json`.
struct AnalyticsServer {
    std::string host;
    int port = 0;
    std::string apiVersion, authToken, restHost;
    int disconnectTimeout = 0; // in seconds
    // Chooses how purchases are counted: `Byte` asks over the socket, `Rest` sends HTTP requests
    // to `restHost`.
    EPurchaseServiceType purchaseServiceType{};
    FIELDS(AnalyticsServer, host, port, apiVersion, authToken, restHost, disconnectTimeout, purchaseServiceType)
};

/// The data about a device that the server gets.
struct Metrics {
    std::string UniqueDeviceId, AppVersion;
    EPlatform RuntimePlatform{};
    std::string OS, OSVersion, Device, Resolution, Density, Locale, AndroidId;
    FIELDS(Metrics, UniqueDeviceId, AppVersion, RuntimePlatform, OS, OSVersion, Device, Resolution, Density, Locale,
           AndroidId)

    static Metrics Get(const IDevice& device);
};

/// Connects when the program starts, and again when the player returns to it. Events recorded without a connection are
/// lost.
class VzAnalytics final : public Implements<IVzAnalytics, IInitializable, IDisposable> {
public:
    // The client keeps references to the background, the device and the main thread, so these have
    // to outlive it. The server data is taken by value, so later changes to the caller's copy have
    // no effect.
    VzAnalytics(AnalyticsServer server, ISockets& sockets, IHttp& http, IBackground& background, IDevice& device,
                MainThread& mainThread, Clock& clock, Timers& timers);
    // Defined outside the header because `Services` is incomplete here, and `std::unique_ptr`
    // needs the full type to delete it.
    ~VzAnalytics() override;

    void Initialize() override;
    void Dispose() override;
    // Fires when the server has answered the session start, which is later than the connection
    // itself. A refused start leads here too.
    const Stream<>& OnReady() const override { return ready_; }
    const Stream<std::string>& OnDisconnected() const override { return disconnected_; }
    bool IsConnected() const override { return engine_.IsConnected(); }
    bool IsReady() const override { return isReady_; }

    IEventVzService& Events() override;
    IUserDetailsVzService& UserDetails() override;
    IPurchaseVzService& Purchases() override;
    IBalanceVzService& Balance() override;
    IThirdPartyIdVzService& ThirdParty() override;

private:
    void HandleResponse(const Boxed& response);
    void HandleFocus(bool hasFocus);
    void FinishLeaving();

    AnalyticsServer server_;
    IBackground& background_;
    IDevice& device_;
    MainThread& mainThread_;
    VzNetEngine engine_;
    Metrics metrics_;
    bool isReady_ = false;
    Subject<> ready_;
    Subject<std::string> disconnected_;
    struct Services;
    std::unique_ptr<Services> services_;

    // Atomic so that threads can share it: the connection has to close even while the main loop
    // runs no frames.
    std::atomic<bool> hungUp_ = false;
    std::shared_ptr<VzAnalytics*> alive_;
    std::optional<Subscription> leaving_; // only while the player is away
    // Declared last and therefore destroyed first, while the subjects and the engine above still
    // exist.
    Subscriptions events_;
};
