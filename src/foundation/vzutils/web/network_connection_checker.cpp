#include "foundation/vzutils/web/network_connection_checker.h"

void NetworkConnectionChecker::Check(std::function<void()> success, std::function<void()> fail) {
    if (!device_.IsOnline()) {
        if (fail) fail();
        return;
    }
    pending_.Add([&](std::function<void()> arrived) {
        return http_.Send({addresses_.ipEcho}, [=](const HttpAnswer& answer) {
            arrived();
            if (auto& told = answer.Arrived() && answer.status == 200 ? success : fail) told();
        });
    });
}
