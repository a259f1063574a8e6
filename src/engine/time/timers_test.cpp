/*
 * Steps a `FrameLoop` by hand and notes the frame number of each call, so that the tests can
 * compare exact frames. They cover due times in each unit, requests made during a frame, pace over
 * long frames, and timers that end or replace themselves. The last two check `MainThread`, whose
 * work runs in a phase of the same loop.
 */
#include "engine/time/main_thread.h"
#include "engine/time/timers.h"

#include <gtest/gtest.h>

namespace {

struct TimersTest : testing::Test {
    Clock clock;
    FrameLoop loop{clock};
    Timers timers{loop, clock};
    Subscriptions subscriptions;
    std::vector<int64_t> calls; // the frames in which they were called
    std::function<void()> note = [this] { calls.push_back(clock.FrameCount()); };

    void Frames(int count, float seconds) {
        while (count--) loop.Step(seconds);
    }
};

TEST_F(TimersTest, TimersFireWhenTheyAreDue) {
    struct Case {
        const char* what;
        std::function<Subscription()> start;
        std::vector<int64_t> frames;
    };
    const Case cases[] = {
        {"after 0.03 s", [&] { return timers.After(0.03f, note); }, {6}},
        {"after 0.03 s, unscaled", [&] { return timers.After(0.03f, note, TimeIn::Unscaled); }, {3}},
        {"after 2 frames", [&] { return timers.After(2, note, TimeIn::Frames); }, {2}},
        {"after no time", [&] { return timers.After(0, note); }, {1}},
        {"every 0.01 s", [&] { return timers.Every(0.01f, note); }, {2, 4, 6, 8}},
        {"every 3 frames", [&] { return timers.Every(3, note, TimeIn::Frames); }, {3, 6}},
        {"every no time", [&] { return timers.Every(0, note); }, {1, 2, 3, 4, 5, 6, 7, 8}},
    };
    // At half speed, a frame of 0.01 s is 0.005 s of game time. So 0.03 s take 6 frames, but only
    // 3 when unscaled.
    clock.TimeScale(0.5f);
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        calls.clear();
        int64_t start = clock.FrameCount();
        // Ends with each pass of the loop, so no timer runs on into the next case.
        Subscription timer = c.start();
        Frames(8, 0.01f);
        // The clock is shared by all cases, so frames are counted from the start of each one.
        for (auto& frame : calls) frame -= start;
        EXPECT_EQ(calls, c.frames);
    }
}

TEST_F(TimersTest, ACallbackForTheNextFrameNeverRunsInThisFrame) {
    // Requested in a phase before the timers, and in one after them.
    for (EPhase phase : {EPhase::Posted, EPhase::Frame}) {
        calls.clear();
        // The hook first runs in the next frame, which is when it makes its requests.
        int64_t asked = clock.FrameCount() + 1;
        Subscription ask = loop.On(phase, [&] {
            subscriptions += timers.NextFrame(note);
            subscriptions += timers.EndOfNextFrame(note);
            subscriptions += timers.After(0, note);
            // Asks only in the first of the three frames.
            ask.End();
        });
        Frames(3, 0.01f);
        // All three calls come one frame after the request, even the one without a delay that was
        // requested before the timers' phase.
        EXPECT_EQ(calls, std::vector(3, asked + 1)) << NameOf(phase);
    }
}

TEST_F(TimersTest, ARepeatedTimerLosesNoTime) {
    subscriptions += timers.Every(0.1f, note);
    loop.Step(0.25f);
    // Due at 0.1 and 0.2 s; the remaining 0.05 s count towards the third call.
    EXPECT_EQ(calls.size(), 2u);
    // 325 frames of 0.03 s are 9.75 s, which makes 10 s with the first frame, or 100 intervals.
    Frames(325, 0.03f);
    EXPECT_EQ(calls.size(), 100u); // after 10 s
}

TEST_F(TimersTest, ATimerMayCancelOrReplaceItself) {
    Subscription timer = timers.Every(0.01f, [&] {
        note();
        timer.End();
    });
    loop.Step(0.1f); // ten intervals
    // The first call ends the timer, so the other nine intervals of this frame are dropped.
    EXPECT_EQ(calls.size(), 1u);
    std::function<void()> again = [&] {
        note();
        // The assignment ends the timer whose callback is running, and the new one waits for the
        // next frame.
        timer = timers.After(0.01f, again);
    };
    again();
    Frames(3, 0.01f);
    // One call from the first part, one direct call, and one in each of the three frames.
    EXPECT_EQ(calls.size(), 5u);
}

TEST_F(TimersTest, WorkFromOtherThreadsRunsInOrderOnTheMainThread) {
    MainThread mainThread(loop);
    std::array<std::vector<int>, 4> got;
    std::vector<std::thread> threads;
    for (auto& list : got)
        threads.emplace_back([&] {
            for (int i = 0; i < 1000; i++)
                mainThread.Post([&, i, poster = std::this_thread::get_id()] {
                    EXPECT_NE(poster, std::this_thread::get_id());
                    // Needs no lock, because the lists are filled only on the main thread.
                    list.push_back(i);
                });
        });
    for (int i = 0; i < 20; i++) loop.Step(0.01f); // while they are still posting
    for (auto& thread : threads) thread.join();
    // Runs whatever was posted after the last of the twenty frames.
    loop.Step(0.01f);
    std::vector<int> all(1000);
    std::iota(all.begin(), all.end(), 0);
    // Each thread's numbers must arrive complete and in order. How the threads interleave is left
    // open.
    for (auto& list : got) EXPECT_EQ(list, all);
}

TEST_F(TimersTest, WorkPostedDuringWorkRunsInTheNextFrame) {
    MainThread mainThread(loop);
    mainThread.Post([&] {
        note();
        // The list has already been swapped out, so this waits for frame 2.
        mainThread.Post(note);
    });
    Frames(3, 0.01f);
    EXPECT_EQ(calls, (std::vector<int64_t>{1, 2}));
}

} // namespace
