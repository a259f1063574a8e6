// For tests of services: a clock that the test controls, a network with answers from the test, and services that are
// usually in the program's container.
#pragma once

#include "engine/files/player_prefs.h"
#include "engine/log/log.h"
#include "engine/net/fake_http.h"
#include "engine/net/network_connection_checker.h"
#include "engine/signals/signal_bus.h"
#include "engine/time/date_time.h"
#include "engine/time/timers.h"

#include <gtest/gtest.h>

struct ServicesFixture : testing::Test {
    ServicesFixture();
    ~ServicesFixture() override;

    Clock clock;
    FrameLoop loop{clock};
    Timers timers{loop, clock};
    DateTimeService dateTime{clock};
    SignalBus bus;
    InMemoryPlayerPrefsManager prefs;
    Device device{{.platform = EPlatform::Android}}; // a platform that uses the network, unlike the editor
    FakeHttp http;
    WebAddresses addresses{"https://echo", "https://geo", "", ""};
    NetworkConnectionChecker checker{http, device, addresses};
    std::string heard;
    Subscriptions subscriptions;

    void Frames(int count) {
        while (count-- > 0) loop.Step(0.02f);
    }
    void Wait(float seconds) {
        for (float passed = 0; passed < seconds - 0.001f; passed += 0.1f) loop.Step(0.1f);
    }
    void AnswerOnline(bool online = true) {
        http.Answer(online ? HttpAnswer{200, "1.2.3.4"} : HttpAnswer{0, "", "no route"});
    }
    std::string Heard() { return std::exchange(heard, {}); }

    template <class S>
    void Declare() {
        subscriptions += bus.Declare<S>({.subscriberNeeded = false});
    }
};
