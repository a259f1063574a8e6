// For tests: a player who always has time for news.
#pragma once

#include "model/screen/news.h"

struct NoOtherNews final : INews {
    Subscription Queue(ENews, std::function<void()> show, std::function<void()>) override {
        show();
        return {};
    }
    bool IsShown(ENews) const override { return false; }
    bool IsQuiet() const override { return true; }
    bool MayInterrupt() const override { return !isBusy; }

    bool isBusy = false;
};
