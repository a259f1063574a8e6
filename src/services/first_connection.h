// For services that start once there is an internet.
#pragma once

#include "engine/net/network_connection_checker.h"
#include "engine/streams/pending.h"
#include "engine/time/timers.h"

class FirstConnection {
public:
    FirstConnection(NetworkConnectionChecker& checker, Timers& timers) : checker_(checker), timers_(timers) {}

    /// Asks now and, if there is none, every two seconds. `connected` is called once and hears whether it was there at
    /// once.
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
