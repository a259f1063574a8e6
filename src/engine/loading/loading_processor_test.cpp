/*
 * Tests the processor first with small steps made from lambdas, then with the real scene steps on
 * an engine. The lambda steps decide when to call `complete`: at once, later, twice or not at all.
 * Most of them add a letter to a trace, which shows which steps ran and in what order.
 */
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "engine/loading/scene_processes.h"
#include "engine/log/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Passes `complete` on to a lambda, so that each test can choose when the step ends.
struct Step final : Process {
    std::function<void(std::function<void()>)> act;
    explicit Step(std::function<void(std::function<void()>)> a) : act(std::move(a)) {}
    void Do(std::function<void()> complete) override { act(std::move(complete)); }
};

struct LoadingProcessorTest : testing::Test {
    LogCapture log;
    LoadingProcessor processor;
    std::string trace;

    // Makes the body of a step that writes its sign and completes at once.
    auto Write(char sign) {
        return [this, sign](auto complete) {
            trace += sign;
            complete();
        };
    }
};

TEST_F(LoadingProcessorTest, EachStepStartsWhenThePreviousStepCompletes) {
    std::function<void()> later;
    processor.AddProcess<Step>(Write('a')).AddProcess<Step>(Write('b'));
    processor.AddProcess<Step>([&](auto complete) { later = complete; }).AddProcess<Step>(Write('c'));
    processor.DoProcess();
    EXPECT_EQ(trace, "ab");
    // Added while the third step is still waiting. `later()` then runs 'c' and goes straight on to
    // 'd'.
    processor.AddProcess<Step>(Write('d'));
    later();
    EXPECT_EQ(trace, "abcd");
    // All steps have been started by now, so there is nothing left to start.
    EXPECT_THROW(processor.DoProcess(), std::logic_error);
}

TEST_F(LoadingProcessorTest, ASecondCompletionIsIgnored) {
    std::function<void()> last;
    processor.AddProcess<Step>([&](auto complete) {
        complete();
        // Logged as step 1, as messages count from 1. The next step starts only after this lambda
        // returns.
        complete();
    });
    processor.AddProcess<Step>([&](auto complete) { last = complete; }).AddProcess<Step>(Write('a'));
    processor.DoProcess();
    EXPECT_EQ(trace, "");
    EXPECT_THAT(log.Errors(), ElementsAre("[LoadingProcessor] Step 1 completed twice"));
    last();
    // The first call lets 'a' run, which brings the completed count to 3. The second comes from
    // the step with index 1, and 1 < 3, so 'a' doesn't run again.
    last();
    EXPECT_EQ(trace, "a");
}

TEST_F(LoadingProcessorTest, AFailureEndsLoadingAndIsReported) {
    auto fail = [](auto) { throw std::runtime_error("no such scene"); };
    // Without a callback the error goes to the log, and 'b' never starts.
    processor.AddProcess<Step>(Write('a')).AddProcess<Step>(fail).AddProcess<Step>(Write('b'));
    processor.DoProcess();
    EXPECT_EQ(trace, "a");
    EXPECT_THAT(log.Errors(), ElementsAre("[LoadingProcessor] no such scene"));

    LoadingProcessor other;
    other.OnFailure([&](const std::exception& error) { trace = error.what(); }).AddProcess<Step>(fail).DoProcess();
    EXPECT_EQ(trace, "no such scene");
    // Still the one error from the first processor: a callback replaces logging.
    EXPECT_EQ(log.Errors().size(), 1u);
}

TEST_F(LoadingProcessorTest, AStepMayDestroyItsProcessor) {
    auto own = std::make_unique<LoadingProcessor>();
    std::function<void()> late;
    own->AddProcess<Step>([&](auto complete) {
        late = complete;
        // The running `StartNext` holds its own pointer to the `Road`, so this lambda and its step
        // survive until it returns.
        own.reset();
        complete();
    });
    own->AddProcess<Step>(Write('a')).DoProcess();
    // The `Road` is gone by now, so the weak pointer in the callback is empty and the call has no
    // effect.
    late();
}

TEST(SceneProcessesTest, ProcessesLeadFromOneSceneToAnother) {
    TemporaryFolder folder;
    folder.Write("scenes/Splash.json", "{}");
    folder.Write("scenes/Menu.json", "{}");

    Engine engine(folder.Path());
    std::string trace;
    auto write = [&](char sign) {
        return [&, sign](auto complete) {
            trace += sign;
            complete();
        };
    };
    LoadingProcessor processor;
    processor.AddProcess<LoadingProcess>(engine.scenes, "Menu", LoadMode::Additive)
        .AddProcess<SetActiveSceneProcess>(engine.scenes, "Menu")
        .AddProcess<Step>(write('a'))
        .AddProcess<WaitFramesProcessor>(engine.loop, 3)
        .AddProcess<Step>(write('b'))
        .AddProcess<UnloadProcess>(engine.scenes, "Menu")
        .AddProcess<Step>(write('c'));
    // Only two of these steps report progress: loading gives 0 and activation a constant 0.5, so
    // the average is 0.5 / 2 = 0.25.
    EXPECT_EQ(processor.Progress(), 0.25f);
    processor.DoProcess();
    while (trace.empty()) engine.Step(0.1f);
    // Loading has reached 1, which makes (1 + 0.5) / 2 = 0.75. This chain can't reach 1, because
    // activation stays at 0.5.
    EXPECT_EQ(processor.Progress(), 0.75f);
    EXPECT_EQ(engine.scenes.Active().Name(), "Menu");
    engine.Step(0.1f); // the second frame, as it began to wait in the middle of the first
    EXPECT_EQ(trace, "a");
    engine.Step(0.1f);
    EXPECT_EQ(trace, "ab");
    while (trace != "abc") engine.Step(0.1f);
    EXPECT_EQ(engine.scenes.Find("Menu"), nullptr);
}

} // namespace
