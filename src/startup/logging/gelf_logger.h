// Copies the program's log to a remote log server.
#pragma once

#include <string>

class IGelfLogger {
public:
    virtual ~IGelfLogger() = default;
    /// How the analytics SDK calls this device; goes with every line from now on.
    virtual void SetAnalyticsDeviceId(std::string id) = 0;
};
