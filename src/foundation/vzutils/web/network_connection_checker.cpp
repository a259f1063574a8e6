/*
 * Reports failure at once if the device is offline, and otherwise success only for an answer with
 * status 200. Either callback may be empty.
 */
#include "foundation/vzutils/web/network_connection_checker.h"

Subscription NetworkConnectionChecker::Check(std::function<void()> success, std::function<void()> fail) {
    if (!device_.IsOnline()) {
        if (fail) fail();
        return {};
    }
    return http_.Send({addresses_.ipEcho}, [=](const HttpAnswer& answer) {
        if (auto& told = answer.Arrived() && answer.status == 200 ? success : fail) told();
    });
}
