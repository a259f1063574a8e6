/*
 * Tests the flow with scripted conditions and executors, and the stored progress with writes that
 * finish out of order. The fixture's executors write "do" and their index to a shared trace, so
 * one string shows which steps ran and in what order. Tests fulfil a step by setting its condition
 * in the done map, which MakeStep fills.
 */
#include "engine/engine.h"
#include "engine/log/log.h"
#include "missions/tutorial/tutorial_flow.h"
#include "missions/tutorial/tutorial_persistence.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using namespace VzTutorial;
using testing::ElementsAre;

// A condition that the test switches by hand. The property also gives its present value to a new
// subscriber, which the flow has to cope with.
struct Condition final : ICondition {
    ReactiveProperty<bool> satisfied;
    const Stream<bool>& Satisfied() const override { return satisfied; }
    void Configure() override {}
    void Clear() override { satisfied.Value(false); }
};

struct TutorialFlowTest : testing::Test {
    Engine engine;
    InMemoryTutorialPersistenceManager store;
    std::string trace;
    std::map<int, std::shared_ptr<Condition>> done;

    struct Executor final : IStepExecutor {
        std::string& trace;
        int index, delay;
        std::function<void()> act;
        Executor(std::string& t, int i, int d) : trace(t), index(i), delay(d) {}
        int DelayFramesAfterReset() const override { return delay; }
        void Execute() override {
            trace += "do" + std::to_string(index) + " ";
            if (act) act();
        }
        void Reset() override {}
    };
    // The act callback runs inside Execute, which lets a step fulfil a condition while it is still
    // starting.
    Step MakeStep(int index, int delay = 0, std::function<void()> act = {}) {
        auto executor = std::make_shared<Executor>(trace, index, delay);
        executor->act = std::move(act);
        return {"", index, executor, done[index] = std::make_shared<Condition>()};
    }
};

TEST_F(TutorialFlowTest, StepsRunByIndexAndTheirProgressIsSaved) {
    // Listed out of order on purpose: the flow must go by Index, not by position.
    TutorialFlow flow({MakeStep(1), MakeStep(2), MakeStep(0)}, "boat", store, engine.timers);
    int completed = 0;
    auto subscription = flow.CompletedSbj().Subscribe([&](bool) { completed++; });
    flow.SetCompleteAction([&] { trace += "end"; });
    auto start = std::make_shared<Condition>();
    // Nothing is stored yet, so this gives -1 and the flow begins at step 0.
    flow.CompletedStepIndex = store.LoadTutorialStepByType("boat");
    flow.SetStartCondition(start).Configure();
    EXPECT_EQ(trace, "");
    start->satisfied.Value(true);
    EXPECT_EQ(trace, "do0 ");
    done[0]->satisfied.Value(true);
    EXPECT_EQ(store.LoadTutorialStepByType("boat"), 0);
    done[1]->satisfied.Value(true);
    // Step 2 is still to come, so the record saved after step 1 is not marked completed.
    EXPECT_FALSE(store.LoadTutorialInfoByType("boat")->Completed);
    done[2]->satisfied.Value(true);
    EXPECT_EQ(trace, "do0 do1 do2 end");
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(flow.Running());
    EXPECT_TRUE(store.LoadTutorialInfoByType("boat")->Completed);
    EXPECT_EQ(store.LoadTutorialStepByType("boat"), 2);

    LogCapture log;
    flow.ActivateTutorialFlow();
    EXPECT_THAT(log.Errors(), ElementsAre("Cannot activate tutorial, it has already been completed! Info: boat"));
}

TEST_F(TutorialFlowTest, AStepMayCompleteItself) {
    // CompletedStepIndex stays at its default of 0 here, so the first step is 1.
    TutorialFlow flow({MakeStep(1, 0, [this] { done[1]->satisfied.Value(true); }), MakeStep(2), MakeStep(3)}, "boat",
                      store, engine.timers);
    // Step 1 fulfils itself in Execute and step 2 is fulfilled on subscription. Both must still
    // execute before they end, so the trace reaches do3, where the flow waits.
    done[2]->satisfied.Value(true); // before the step begins
    flow.ActivateTutorialFlow();
    EXPECT_EQ(trace, "do1 do2 do3 ");
    done[3]->satisfied.Value(true);
    EXPECT_EQ(flow.CompletedStepIndex, 3);
}

TEST_F(TutorialFlowTest, ADelayCountsFrames) {
    TutorialFlow flow({MakeStep(1, 3), MakeStep(2)}, "boat", store, engine.timers);
    flow.ActivateTutorialFlow();
    done[1]->satisfied.Value(true);
    // The trace is checked before each of the three frames; step 2 may start only in the third.
    // The 0.1 seconds play no part, as the delay is counted in frames.
    for (int frame = 1; frame <= 3; frame++) {
        EXPECT_EQ(trace, "do1 ") << frame;
        engine.Step(0.1f);
    }
    EXPECT_EQ(trace, "do1 do2 ");
}

TEST(TutorialPersistenceTest, TheLatestProgressIsKeptWhateverTheOrderOfWrites) {
    // Collects the jobs instead of running them, so the test can choose the order in which they
    // finish.
    struct Executor final : ISeparateThreadExecutor<std::string> {
        std::vector<std::function<void()>> jobs;
        void Execute(std::function<std::string()> work, Action action) override {
            jobs.push_back([=] { action(work()); });
        }
    } executor;
    InMemoryPlayerPrefsManager prefs;
    TutorialPersistenceManager manager(executor, prefs);
    EXPECT_EQ(manager.LoadTutorialStepByType("boat"), -1);
    manager.SaveTutorialInfo({"boat", 1, false, {}});
    manager.SaveTutorialInfo({"boat", 2, false, {}});
    // Save 2 is written first. Save 1 then finds the higher number stored and must leave the
    // preferences alone.
    executor.jobs[1]();
    executor.jobs[0]();
    EXPECT_EQ(prefs.GetValue<std::string>("Tut - boat"),
              R"({"Type":"boat","CompletedStepIndex":2,"Completed":false,"Data":null})");
    EXPECT_EQ(manager.LoadTutorialStepByType("boat"), 2);
}

} // namespace
