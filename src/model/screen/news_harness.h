// For tests: a player who always has time for news.
#pragma once

#include "model/screen/news.h"

struct NothingElseToTell final : INews {
    Subscription Tell(ENews, std::function<void()> tell, std::function<void()>) override {
        tell();
        return {};
    }
    bool IsTold(ENews) const override { return false; }
    bool IsQuiet() const override { return true; }
    bool MayInterrupt() const override { return !isBusy; }

    bool isBusy = false;
};
