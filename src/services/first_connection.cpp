/*
 * Reports the first successful connection check to one callback. Await stores the callback and
 * asks at once; if that check fails, a repeating timer asks again until a check succeeds or End
 * drops the callback.
 */
#include "services/first_connection.h"

void FirstConnection::Await(std::function<void(bool)> connected) {
    connected_ = std::move(connected);
    Ask(true);
}

void FirstConnection::End() {
    connected_ = nullptr;
    retries_.End();
}

void FirstConnection::Ask(bool atOnce) {
    questions_.Add([&](std::function<void()> answered) {
        return checker_.Check(
            [this, answered, atOnce] {
                answered();
                retries_.End();
                auto connected = std::exchange(connected_, nullptr); // other checks may still be running
                if (connected) connected(atOnce);
            },
            [this, answered, atOnce] {
                answered();
                // Later questions come from the timer, so only the first one may start it. A null
                // callback means that End was called during the check.
                if (atOnce && connected_)
                    retries_ = timers_.Every(
                        2, [this] { Ask(false); }, TimeIn::Unscaled);
            });
    });
}
