// For services that start as soon as there is an internet connection.
#pragma once

#include "engine/net/network_connection_checker.h"
#include "engine/streams/pending.h"
#include "engine/time/timers.h"

class FirstConnection {
public:
    FirstConnection(NetworkConnectionChecker& checker, Timers& timers) : checker_(checker), timers_(timers) {}

    /// Checks now, and then every two seconds. Calls `connected` once. `atOnce` is true if the first check succeeded.
    void Await(std::function<void(bool atOnce)> connected);
    void End();

private:
    void Ask(bool atOnce);

    NetworkConnectionChecker& checker_;
    Timers& timers_;
    std::function<void(bool)> connected_;
    Subscription retries_;
    Pending questions_;
};
