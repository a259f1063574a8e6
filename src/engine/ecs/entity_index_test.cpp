/*
 * Checks both kinds of index in the sample context: one entity per Uid, and many per owner. Each
 * test changes components and expects the index to have followed at once.
 */
#include "engine/ecs/ecs_sample.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

struct EntityIndexTest : testing::Test {
    SampleContext context;
    // Created first, so it is the `Sample #0` in the error text.
    SampleEntity& first = context.CreateEntity();
    SampleEntity& second = context.CreateEntity();
};

TEST_F(EntityIndexTest, AnIndexCanHoldOneEntityPerKey) {
    first.AddUid(1);
    EXPECT_EQ(context.uidIndex.Find(1), &first);
    first.ReplaceUid(2);
    // The same key again must not count as taken by another entity.
    first.ReplaceUid(2);
    EXPECT_EQ(context.uidIndex.Find(1), nullptr);
    EXPECT_EQ(context.uidIndex.Find(2), &first);
    Silently(first.uid()).Value = 5; // the index must remove the old key even then
    first.Destroy();
    EXPECT_EQ(context.uidIndex.Find(2), nullptr);
}

TEST_F(EntityIndexTest, ASecondEntityWithTheSameKeyIsAnError) {
    auto group = context.GetGroup(SampleMatcher::Uid());
    first.AddUid(1);
    EXPECT_THAT([&] { second.AddUid(1); },
                testing::ThrowsMessage<std::logic_error>("Uid of value 1 is taken by Sample #0 (Uid)"));
    // The key is refused before the slot is filled, so the entity and the group stay as they were.
    EXPECT_FALSE(second.hasUid());
    EXPECT_EQ(group.Count(), 1);
    second.AddUid(2);
    EXPECT_THROW(second.ReplaceUid(1), std::logic_error);
    EXPECT_EQ(second.uid().Value, 2u);
    EXPECT_EQ(context.uidIndex.Find(1), &first);
    EXPECT_EQ(context.uidIndex.Find(2), &second);
}

TEST_F(EntityIndexTest, AnIndexCanHoldManyEntitiesPerKey) {
    auto ofSeven = context.ownerIndex.Find(7); // before any entity has the key
    EXPECT_EQ(ofSeven.Count(), 0);
    first.ReplaceOwner(7);
    second.ReplaceOwner(7);
    EXPECT_EQ(ofSeven.Count(), 2);
    // Loops over a copy, while each replacement takes an entity out of `ofSeven`.
    for (SampleEntity* entity : ofSeven.GetEntities()) entity->ReplaceOwner(8);
    EXPECT_EQ(ofSeven.Count(), 0);
    // Both entities are under key 8 by now, so only `second` remains there.
    first.Destroy();
    auto ofEight = context.ownerIndex.Find(8).GetEntities();
    EXPECT_THAT(std::vector(ofEight.begin(), ofEight.end()), testing::ElementsAre(&second));
    context.Reset();
    EXPECT_EQ(context.ownerIndex.Find(8).Count(), 0);
    context.CreateEntity().ReplaceOwner(8);
    EXPECT_EQ(context.ownerIndex.Find(8).Count(), 1);
}

} // namespace
