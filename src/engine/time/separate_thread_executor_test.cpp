/*
 * Runs jobs on real threads and steps the engine until their outcomes arrive. The tests check
 * which thread does the work and which one delivers, that a failure is logged instead of
 * delivered, and that the destructor waits but drops the action.
 */
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/time/separate_thread_executor.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct SeparateThreadExecutorTest : testing::Test {
    Engine engine;
    LogCapture log;
    std::thread::id main = std::this_thread::get_id();

    void StepUntil(const std::function<bool()>& done) {
        // Gives up after 5000 frames, which take at least 5 s, so a lost delivery fails the test
        // instead of hanging it.
        for (int i = 0; i < 5000 && !done(); i++) {
            engine.Step(0.01f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // A failed assertion leaves only this helper. The test goes on, and so still releases a
        // job that is waiting.
        ASSERT_TRUE(done());
    }
};

TEST_F(SeparateThreadExecutorTest, RunsWorkOnAnotherThreadAndReturnsToTheMainThread) {
    DefaultSeparateThreadExecutor<std::string> executor(engine.mainThread);
    std::vector<std::string> delivered;
    // Starts as false and holds the first job back until the second has been delivered.
    auto slow = std::make_shared<std::atomic<bool>>();
    auto work = [this](const char* text) {
        return std::string(std::this_thread::get_id() == main ? "wrong thread" : text);
    };
    auto deliver = [&](std::string text) {
        EXPECT_EQ(std::this_thread::get_id(), main);
        delivered.push_back(std::move(text));
    };
    executor.Execute(
        [=] {
            while (!*slow) std::this_thread::yield();
            return work("slow");
        },
        deliver);
    executor.Execute([=] { return work("quick"); }, deliver); // does not wait for "slow"
    // Even if the quick job has already ended, its action needs a frame, and none has run yet.
    EXPECT_TRUE(delivered.empty());
    StepUntil([&] { return !delivered.empty(); });
    *slow = true;
    StepUntil([&] { return delivered.size() == 2; });
    EXPECT_THAT(delivered, ElementsAre("quick", "slow"));
}

TEST_F(SeparateThreadExecutorTest, AnExceptionIsLoggedAndTheCallbackIsNotCalled) {
    DefaultSeparateThreadExecutor<> executor(engine.mainThread);
    bool delivered = false, other = false;
    executor.Execute([] { throw std::runtime_error("disk full"); }, [&] { delivered = true; });
    StepUntil([&] { return !log.Errors().empty(); });
    // Shows that the executor still works after a failure, and gives a stray action of the first
    // job frames in which to appear.
    executor.Execute([] {}, [&] { other = true; });
    StepUntil([&] { return other; });
    EXPECT_FALSE(delivered);
    EXPECT_THAT(log.Errors(), ElementsAre("[DefaultSeparateThreadExecutor] disk full"));
}

TEST_F(SeparateThreadExecutorTest, TheDestructorWaitsForTheWork) {
    std::atomic<bool> done = false;
    bool delivered = false;
    {
        DefaultSeparateThreadExecutor<> executor(engine.mainThread);
        executor.Execute(
            [&] {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                done = true;
            },
            [&] { delivered = true; });
    }
    EXPECT_TRUE(done);
    // Runs the function that the job has posted, which finds the thread map gone and delivers
    // nothing.
    engine.Step(0.1f);
    EXPECT_FALSE(delivered);
}

} // namespace
