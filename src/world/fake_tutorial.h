#pragma once

#include "engine/container/service.h"
#include "engine/streams/observers.h"
#include "world/tutorial_service.h"

/// For tests: the player has completed the tutorial, unless a test says otherwise.
struct FakeTutorial final : Implements<ITutorialService> {
    bool isCompleted = true;
    Observers<> completed;

    bool IsTutorialCompleted() const override { return isCompleted; }
    Subscription OnCompleted(std::function<void()> callback) override { return completed.Add(std::move(callback)); }
    void Start() override {}
    void Complete() override { completed.Notify(); }
};
