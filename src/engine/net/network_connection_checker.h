// Checks whether the internet answers.
#pragma once

#include "engine/device/device.h"
#include "engine/net/http.h"
#include "engine/net/web_addresses.h"

class NetworkConnectionChecker {
public:
    NetworkConnectionChecker(IHttp& http, IDevice& device, WebAddresses& addresses)
        : http_(http), device_(device), addresses_(addresses) {}

    /// Calls `success` or `fail` later, unless the subscription has ended. Either may be empty. Calls `fail` at once if
    /// the device is offline, otherwise `success` at once if the game runs in an editor.
    Subscription Check(std::function<void()> success, std::function<void()> fail);

private:
    IHttp& http_;
    IDevice& device_;
    const WebAddresses& addresses_;
};
