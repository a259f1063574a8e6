#include "engine/net/network_connection_checker.h"

#include "engine/device/device_kind.h"

Subscription NetworkConnectionChecker::Check(std::function<void()> success, std::function<void()> fail) {
    if (!device_.IsOnline()) {
        if (fail) fail();
        return {};
    }
    if (PlatformUtils::IsEditor(device_)) {
        if (success) success();
        return {};
    }
    return http_.Send({addresses_.ipEcho}, [=](const HttpAnswer& answer) {
        bool isConnected = answer.Arrived() && answer.status == 200;
        if (auto& callback = isConnected ? success : fail) callback();
    });
}
