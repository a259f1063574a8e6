// Copies the program's log to a remote log server.
#pragma once

#include "engine/net/http.h"
#include "engine/time/timers.h"
#include "services/logging/log_sink.h"

class IGelfLogger {
public:
    virtual ~IGelfLogger() = default;
    /// How the analytics SDK calls this device; goes with every line from now on.
    virtual void SetAnalyticsDeviceId(std::string id) = 0;
};

/// Sends nothing.
class GelfLoggerWrapper final : public Implements<IGelfLogger> {
public:
    void SetAnalyticsDeviceId(std::string) override {}
};

struct GelfServer {
    std::string host;   // where its HTTP input is; nothing is sent if there is none
    std::string source; // what the lines of this game are called there
    FIELDS(GelfServer, host, source)
};

/// One line after the other, each until it has arrived. While the server cannot be reached the oldest of the lines that
/// wait are lost.
class GelfLogger final : public Implements<IGelfLogger> {
public:
    GelfLogger(IHttp& http, Timers& timers, IDevice& device, Clock& clock, IPlayerPrefsManager& prefs,
               GelfServer server, std::vector<std::string> deniedNames);

    void SetAnalyticsDeviceId(std::string id) override { analyticsDeviceId_ = std::move(id); }
    /// Besides the one that is under way.
    const std::deque<std::string>& Waiting() const { return waiting_; }

    static constexpr size_t MostWaiting = 64;

private:
    void Take(const LogMessage& message);
    std::string Encode(const LogMessage& message) const;
    void SendNext();
    void Send();
    void Answered(const HttpAnswer& answer);

    IHttp& http_;
    Timers& timers_;
    IDevice& device_;
    Clock& clock_;
    GelfServer server_;
    std::string analyticsDeviceId_;
    std::deque<std::string> waiting_;
    std::optional<std::string> sending_;
    float pause_ = 0; // seconds before the next try
    Subscription request_, retry_;
    LogSink sink_;
};
