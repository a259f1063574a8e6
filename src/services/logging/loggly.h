// Copies the program's log to a hosted log service.
#pragma once

#include "engine/net/http.h"
#include "services/logging/log_sink.h"

struct LogglyService {
    std::string address; // of the HTTP input: "https://…/inputs/"; empty: nothing is sent
    std::string token;   // the customer's secret, so the address must be encrypted
    FIELDS(LogglyService, address, token)
};

/// Sends every line at once, without checking the result.
class Loggly final {
public:
    /// Throws for an unencrypted address, which would reveal the token.
    Loggly(IHttp& http, IDevice& device, IPlayerPrefsManager& prefs, const LogglyService& service,
           std::vector<std::string> deniedNames);

private:
    void Take(const LogMessage& message) const;

    IHttp& http_;
    std::string url_;
    std::function<std::string(const LogMessage&)> encode_; // adds the data of the device, read when the program started
    LogSink sink_;
};
