// Copies the program's log to a remote log server.
#pragma once

#include "engine/interface.h"
#include "engine/net/http.h"
#include "engine/time/timers.h"
#include "services/logging/log_sink.h"

struct IGelfLogger : Interface {
    /// Adds the ID of this device in the analytics SDK to every further line.
    virtual void SetAnalyticsDeviceId(std::string id) = 0;
};

/// Sends nothing.
class GelfLoggerWrapper final : public Implements<IGelfLogger> {
public:
    void SetAnalyticsDeviceId(std::string) override {}
};

struct GelfServer {
    std::string host;   // of the server's HTTP input; empty: nothing is sent
    std::string source; // name of this game on the server
    FIELDS(GelfServer, host, source)
};

/// Sends one line at a time and waits until it has arrived. If the server cannot be reached, the oldest waiting lines
/// are dropped.
class GelfLogger final : public Implements<IGelfLogger> {
public:
    GelfLogger(IHttp& http, Timers& timers, IDevice& device, Clock& clock, IPlayerPrefsManager& prefs,
               GelfServer server, std::vector<std::string> deniedNames);

    void SetAnalyticsDeviceId(std::string id) override { analyticsDeviceId_ = std::move(id); }
    /// Returns the waiting lines, without the line that is being sent.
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
    float pause_ = 0; // seconds until the next try
    Subscription request_, retry_;
    LogSink sink_;
};
