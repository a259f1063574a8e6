// Checks whether the internet answers.
#pragma once

#include "engine/device/device.h"
#include "engine/net/http.h"
#include "engine/net/web_addresses.h"

class NetworkConnectionChecker {
public:
    NetworkConnectionChecker(IHttp& http, IDevice& device, WebAddresses& addresses)
        : http_(http), device_(device), addresses_(addresses) {}

    /// Calls `success` or `fail` later, unless the subscription has ended. Either may be empty. If there is no
    /// connection at all, `fail` is called at once. If there is one and the game runs in an editor, `success` is called
    /// at once.
    Subscription Check(std::function<void()> success, std::function<void()> fail);

private:
    IHttp& http_;
    IDevice& device_;
    const WebAddresses& addresses_;
};
