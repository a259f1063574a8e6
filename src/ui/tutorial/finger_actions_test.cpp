/*
 * Plays a quest step whose post action is DeleteFingerPostSa, without a finger displayed before,
 * and checks that the touch filter is dropped all the same.
 */
#include "missions/steps/quest_harness.h"
#include "ui/framework/touch_filter.h"

#include <gtest/gtest.h>

TEST(FingerActions, EveryControlCanBeTouchedAfterALesson) {
    struct Filter final : IUiFilter {
        bool isSet = true; // as if another step had blocked controls
        bool BlockAll() const override { return false; }
        void BlockAll(bool) override {}
        void SetFilter(const std::vector<int64_t>&) override { isSet = true; }
        void DropFilter() override { isSet = false; }
    } filter;
    QuestWorld world;
    // Bound before Play, so that the action is given this filter.
    world.container->Bind<IUiFilter>().FromInstance(filter);
    world.Play(R"({ "ReachPointStepNode": { "threshold": 1, "postActions": { "DeleteFingerPostSa": {} } } })");
    world.Frames(3);
    EXPECT_TRUE(world.IsDone());
    EXPECT_FALSE(filter.isSet);
}
