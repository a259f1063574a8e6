// Whether the internet answers.
#pragma once

#include "engine/device/device.h"
#include "engine/net/http.h"
#include "engine/net/web_addresses.h"

class NetworkConnectionChecker {
public:
    NetworkConnectionChecker(IHttp& http, IDevice& device, WebAddresses& addresses)
        : http_(http), device_(device), addresses_(addresses) {}

    /// Either may be empty. Without any way to the internet `fail` is called at once, else one of them later, unless
    /// the subscription has ended. In an editor nobody needs the internet: there `success` is called at once.
    Subscription Check(std::function<void()> success, std::function<void()> fail);

private:
    IHttp& http_;
    IDevice& device_;
    const WebAddresses& addresses_;
};
