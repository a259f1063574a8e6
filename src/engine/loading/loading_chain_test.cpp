/*
 * Runs loading chains on a real engine, with two empty scenes in a temporary folder, and checks
 * the frames they take. A test adds its steps to `chain`, then calls `Frames`, which appends a
 * last step, starts the processor and steps the engine until that step has run. The test of a
 * missing container starts the processor itself, because no later step runs after a failure.
 */
#include "engine/loading/loading_chain.h"

#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

// The order of the members matters: `engine` needs the path of `folder`, and `chain` keeps
// references to the three members before it.
struct LoadingChainTest : testing::Test {
    TemporaryFolder folder;
    Engine engine{folder.Path()};
    SignalBus bus;
    LoadingProcessor processor;
    LoadingChain chain{engine, bus, processor};
    bool isOver = false;

    LoadingChainTest() {
        folder.Write("scenes/Village.json", "{}");
        folder.Write("scenes/Game.json", "{}");
    }
    /// Returns how many frames the chain takes.
    int Frames(float seconds = 0.1f) {
        chain.Do([this] { isOver = true; });
        processor.DoProcess();
        int frames = 0;
        // A chain that completes within `DoProcess` gives 0. The limit of 1000 lets a chain that
        // never ends fail its test instead of hanging.
        for (; !isOver && frames < 1000; frames++) engine.Step(seconds);
        return frames;
    }
};

TEST_F(LoadingChainTest, AnIntervalWaitsForItsNumberOfFrames) {
    chain.ScheduleInterval(5);
    EXPECT_EQ(Frames(), 5);
}

TEST_F(LoadingChainTest, ActionsCanWaitForEachTypeOfFrame) {
    for (EFrameType type : AllOf<EFrameType>()) chain.ScheduleOn(type).ScheduleInterval(2, type);
    EXPECT_LT(Frames(), 20);
}

TEST_F(LoadingChainTest, ADelayUsesRealTime) {
    // With game time stopped, only real time can end the delay: 1 s in steps of 0.1 s is about 10
    // frames.
    engine.clock.TimeScale(0);
    chain.ScheduleDelay(1);
    EXPECT_NEAR(Frames(), 10, 1);
}

TEST_F(LoadingChainTest, ASceneIsLoadedBeforeItIsActivated) {
    chain.Preload({"Village"}, 2);
    float highest = 0;
    auto progress = engine.loop.On(EPhase::EndOfFrame, [&] {
        // Samples only while no scene counts as loaded, so `highest` is the progress held before
        // activation.
        if (!isOver && engine.scenes.Loaded().empty()) highest = std::max(highest, processor.Progress());
    });
    // The delay alone takes 2 / 0.1 = 20 frames, and loading comes on top.
    EXPECT_GT(Frames(), 20);
    EXPECT_FLOAT_EQ(highest, 0.9f);
    EXPECT_EQ(processor.Progress(), 1);
}

TEST_F(LoadingChainTest, SeveralScenesLoadInOneStep) {
    chain.Preload({"Village", "Game"});
    EXPECT_LT(Frames(), 10);
    EXPECT_EQ(engine.scenes.Loaded().size(), 2u);
}

TEST_F(LoadingChainTest, AnEmptyListOfScenesTakesNoFrame) {
    chain.Preload({});
    EXPECT_EQ(Frames(), 0);
}

TEST_F(LoadingChainTest, ASceneThatIsNotLoadedNeedsNoUnloading) {
    chain.UnloadScene("Village");
    EXPECT_EQ(Frames(), 1);
}

TEST_F(LoadingChainTest, TheErrorNamesAMissingContainer) {
    std::string failure;
    processor.OnFailure([&](const std::exception& error) { failure = error.what(); });
    chain.RunContext("GameContext");
    // The step throws as it starts, so the callback has run before this call returns and no frame
    // is needed.
    processor.DoProcess();
    EXPECT_EQ(failure, "[RunContextProcess] Cannot find context with name: GameContext");
}

} // namespace
