// Copies the program's log to a hosted log service.
#pragma once

#include "engine/net/http.h"
#include "services/logging/log_sink.h"

struct LogglyService {
    std::string address; // of its HTTP input, "https://…/inputs/"; nothing is sent if there is none
    std::string token;   // of the customer: a secret, which is why the address must be encrypted
    FIELDS(LogglyService, address, token)
};

/// Sends every line at once and never asks what became of it.
class Loggly final {
public:
    /// Throws for an address that would give the token away.
    Loggly(IHttp& http, IDevice& device, IPlayerPrefsManager& prefs, const LogglyService& service,
           std::vector<std::string> deniedNames);

private:
    void Take(const LogMessage& message) const;

    IHttp& http_;
    std::string url_;
    std::function<std::string(const LogMessage&)> encode_; // with what the device was like at the start
    LogSink sink_;
};
