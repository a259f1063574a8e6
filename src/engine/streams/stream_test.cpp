/*
 * Tests streams, subjects and properties by collecting the values that subscribers receive and
 * comparing them with the expected order. The cases centre on changes made during a call: ending,
 * subscribing or destroying the source inside a callback. The fixture holds subscriptions in a
 * member, which outlives the subjects that a test declares locally, so they also end after their
 * source is gone.
 */
#include "engine/streams/frame_streams.h"

#include <gtest/gtest.h>

namespace {

struct StreamTest : testing::Test {
    std::vector<int> heard;
    Subscriptions subscriptions;
    std::function<void(int)> hear = [this](int value) { heard.push_back(value); };
};

TEST_F(StreamTest, AMergedStreamReportsTheValuesOfBothSources) {
    Subject<int> numbers;
    Subject<std::string> texts;
    // Turns each text into its length, so "four" arrives as 4.
    Stream<int> lengths = texts.Map([](const std::string& text) { return static_cast<int>(text.size()); });
    auto both = numbers.Filter([](int n) { return n > 2; }).Merge(lengths);

    Subscription subscription = both.Subscribe(hear);
    numbers.Next(1);
    numbers.Next(7);
    texts.Next("four");
    EXPECT_EQ(heard, (std::vector{7, 4}));

    subscription.End();
    numbers.Next(8);
    texts.Next("again");
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(StreamTest, AStreamOfOneValueEndsBeforeItReportsTheValue) {
    Subject<int> subject;
    subscriptions += subject.First().Subscribe([&](int value) {
        heard.push_back(value);
        // If the subscription were still active, this would call the same callback again with 2.
        subject.Next(value + 1); // has no subscriber any more
    });
    subject.Next(1);
    subject.Next(5);
    EXPECT_EQ(heard, std::vector{1});

    // The value comes before `First` has received the subscription it must end, so it has to drop
    // it afterwards. Otherwise 4 would be heard too.
    ReactiveProperty<int> property(3); // calls back within `Subscribe`
    subscriptions += property.First().Subscribe(hear);
    property.Value(4);
    EXPECT_EQ(heard, (std::vector{1, 3}));

    Subscription dropped = subject.First().Subscribe(hear);
    dropped.End();
    subject.Next(9);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(StreamTest, APropertyReportsItsValueAndEachChange) {
    ReactiveProperty<int> property(1);
    std::vector<int> changes;
    subscriptions += property.Subscribe(hear);
    subscriptions += property.Changes().Subscribe([&](int value) { changes.push_back(value); });
    property.Value(2);
    // Equal to the current value, so nothing is sent. `ForceNotify` below skips that comparison.
    property.Value(2);
    property.ForceNotify(2);
    EXPECT_EQ(heard, (std::vector{1, 2, 2}));
    EXPECT_EQ(changes, (std::vector{2, 2}));
}

TEST_F(StreamTest, SubscribingDuringAChangeReportsTheNewValueOnce) {
    ReactiveProperty<int> property(0);
    // The new subscriber gets 6 as the current value. The round of calls in progress leaves it
    // out, so 6 is not heard twice.
    subscriptions += property.Changes().First().Subscribe([&](int) { subscriptions += property.Subscribe(hear); });
    property.Value(6);
    EXPECT_EQ(heard, std::vector{6});
}

TEST_F(StreamTest, SubjectAndSubscriberMayEndInAnyOrder) {
    auto subject = std::make_unique<Subject<int>>();
    Stream<int> copy = *subject;
    Subscription subscription = subject->Subscribe([&](int value) {
        // The running call keeps the list of callbacks alive, so the captures can still be used on
        // the next line.
        subject.reset(); // inside its own callback
        heard.push_back(value);
    });
    subject->Next(1);
    subscription.End();
    subscriptions += copy.Subscribe(hear); // silent, but valid
    EXPECT_EQ(heard, std::vector{1});
}

TEST_F(StreamTest, EachPhaseOfAFrameHasItsStream) {
    Clock clock;
    FrameLoop loop(clock);
    std::string trace;
    auto trail = [&](const char* name) { return [&trace, name] { trace += name; }; };
    subscriptions += Every(loop, EPhase::EndOfFrame).Subscribe(trail("end "));
    subscriptions += Every(loop, EPhase::AfterFrame).Subscribe(trail("after "));
    subscriptions += Every(loop, EPhase::Streams).Subscribe(trail("frame "));
    subscriptions += EveryFixedStep(loop).Subscribe(trail("fixed "));
    subscriptions += Every(loop, EPhase::Streams).First().Subscribe(trail("once "));
    loop.Step(0.02f);
    loop.Step(0.01f);
    // Phases set the order, and subscription order counts only within a phase, as with "frame" and
    // "once". The shorter second step brings no fixed step.
    EXPECT_EQ(trace, "fixed frame once after end frame after end ");
}

} // namespace
