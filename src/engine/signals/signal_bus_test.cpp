/*
 * Tests the signal bus together with containers that declare signals on it. Most tests let
 * subscribers append words to one trace, whose final text shows who was called and in which order.
 * The cases cover changes to the subscriber list during a call, identifiers, the end of
 * declarations, the warning for missing subscribers, and subscribing through marks.
 */
#include "engine/signals/declare_signals.h"

#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

struct Analytics {
    std::string event;
};
struct SignalStart {
    int round = 0;
    FIELDS(SignalStart, round)
    static Analytics Marks() { return {"game_started"}; }
};
struct SignalPause {};
struct SignalOpen {
    std::string window;
};
enum class ELayer { Local, Project };

struct SignalBusTest : testing::Test {
    std::shared_ptr<Container> game = std::make_shared<Container>("game");
    SignalBus bus;
    Subscriptions subscriptions;
    std::string trace;

    // The container must resolve to this very bus, or the signals would be declared on another one
    // than the tests fire on.
    SignalBusTest() { game->Bind<SignalBus>().FromInstance(bus); }
    auto Say(std::string text) {
        return [this, text] { trace += text + " "; };
    }
};

TEST_F(SignalBusTest, SubscribersAreCalledInOrderAndMayChangeTheList) {
    DeclareSignals<SignalStart, SignalPause>(*game);
    Subscription second;
    subscriptions += bus.Subscribe<SignalStart>([&](const SignalStart& signal) {
        trace += "start" + std::to_string(signal.round) + " ";
        // Stops the nested call here; otherwise each round would fire the next one without end.
        if (signal.round) return;
        subscriptions += bus.Subscribe<SignalStart>(Say("late"));
        second.End();
        bus.Fire(SignalPause{});
        bus.Fire(SignalStart{1}); // nested
    });
    second = bus.Subscribe<SignalStart>(Say("second"));
    subscriptions += bus.Subscribe<SignalPause>(Say("pause"));
    subscriptions += bus.Subscribe<SignalStart>(Say("third"));
    bus.Fire(SignalStart{0});
    // The nested round 1 already reaches "late", after "third", and no longer reaches "second".
    // The outer round 0 then goes on with "third" and leaves out "late", which was added while it
    // ran.
    EXPECT_EQ(trace, "start0 pause start1 third late third ");
}

TEST_F(SignalBusTest, ASignalReachesOnlySubscribersOfItsIdentifier) {
    DeclareSignals<SignalOpen>(*game, {.id = ELayer::Local});
    DeclareSignals<SignalOpen>(*game, {.id = ELayer::Project});
    subscriptions += bus.Subscribe<SignalOpen>(Say("local"), ELayer::Local);
    subscriptions += bus.Subscribe<SignalOpen>(Say("project"), ELayer::Project);
    bus.Fire(SignalOpen{"Loading"}, ELayer::Project);
    EXPECT_EQ(trace, "project ");
    // Without an identifier the signal matches neither layer, so it counts as undeclared.
    EXPECT_FALSE(bus.FireIfDeclared(SignalOpen{}));
}

TEST_F(SignalBusTest, DeclarationsEndWithTheirContainer) {
    auto menu = std::make_shared<Container>("menu", game);
    DeclareSignals<SignalPause>(*menu);
    DeclareSignals<SignalPause>(*game);
    subscriptions += bus.Subscribe<SignalPause>(Say("pause"));
    // Lowers the count of declarations from 2 to 1, so the subscriber made before stays reachable.
    menu.reset();
    EXPECT_TRUE(bus.FireIfDeclared<SignalPause>()); // the game declares it too
    game->Dispose();
    EXPECT_FALSE(bus.FireIfDeclared<SignalPause>());
    EXPECT_EQ(trace, "pause ");
    EXPECT_THROW(bus.Fire<SignalPause>(), std::logic_error);
    EXPECT_THROW(subscriptions += bus.Subscribe<SignalPause>(Say("never")), std::logic_error);
}

TEST_F(SignalBusTest, ASignalWithoutSubscribersIsAWarningUnlessAllowed) {
    LogCapture log;
    DeclareSignals<SignalPause>(*game, {.subscriberNeeded = false});
    DeclareSignals<SignalStart>(*game);
    bus.Fire<SignalPause>();
    EXPECT_TRUE(log.Messages().empty());
    bus.Fire<SignalStart>();
    ASSERT_EQ(log.Messages().size(), 1u);
    EXPECT_EQ(log.Messages()[0].text, "[SignalBus] SignalStart was fired, but has no subscriber");
}

TEST_F(SignalBusTest, ListenersCanFindSignalsByTheirMarks) {
    DeclareSignals<SignalPause, SignalStart>(*game, {.subscriberNeeded = false});
    for (const SignalInfo& signal : bus.Declared()) {
        const auto* analytics = signal.Marks<Analytics>();
        if (!analytics) continue;
        // The copy of `signal` shares ownership of the marks, which keeps `analytics` valid after
        // the list from `Declared` is gone.
        subscriptions += bus.Subscribe(signal, [this, signal, analytics](const void* payload) {
            const Field& round = signal.fields->fields.at(0);
            // The cast to int fits because SignalStart is the one declared payload with these
            // marks, and its first field is an int.
            trace += Format("{0} {1}={2}", analytics->event, round.name, *static_cast<const int*>(round.In(payload)));
        });
    }
    bus.Fire(SignalPause{});
    bus.Fire(SignalStart{3});
    EXPECT_EQ(trace, "game_started round=3");
}

} // namespace
