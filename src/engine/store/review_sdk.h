// The store's own dialog that asks players to rate the game.
#pragma once

#include "engine/interface.h"
#include "engine/time/timers.h"

/// Each step answers in a later frame, with 0 or the platform's error number.
struct IReviewSdk : Interface {
    using Done = std::function<void(int error)>;
    virtual Subscription Prepare(Done done) = 0;
    /// Shows the dialog that was prepared.
    virtual Subscription Launch(Done done) = 0;
};

class ReviewEmulator final : public IReviewSdk {
public:
    explicit ReviewEmulator(Timers& timers) : timers_(timers) {}

    Subscription Prepare(Done done) override { return Answer(prepared, prepareError, std::move(done)); }
    Subscription Launch(Done done) override { return Answer(launched, launchError, std::move(done)); }

    float seconds = 0;
    int prepareError = 0, launchError = 0;

    int prepared = 0, launched = 0; // how often

private:
    Subscription Answer(int& count, const int& error, Done done) {
        count++;
        return timers_.After(
            seconds, [&error, done = std::move(done)] { done(error); }, TimeIn::Unscaled);
    }
    Timers& timers_;
};
