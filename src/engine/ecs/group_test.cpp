/*
 * Checks the members and the order of groups, loops that change the group they walk, and what
 * collectors gather. Most tests compare creation indices: Create makes entities whose index equals
 * their place in the returned vector if the context is fresh, and Numbers turns a list back into
 * indices, with -1 for a destroyed entity. Expected lists can thus be written as plain numbers.
 */
#include "engine/ecs/ecs_sample.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct GroupTest : testing::Test {
    SampleContext context;

    /// The creation indices of the entities in a list.
    static std::vector<int> Numbers(const auto& entities) {
        std::vector<int> numbers;
        for (auto* entity : entities) numbers.push_back(entity->CreationIndex());
        return numbers;
    }
    std::vector<SampleEntity*> Create(int count) {
        std::vector<SampleEntity*> made;
        for (int i = 0; i < count; i++) made.push_back(&context.CreateEntity());
        return made;
    }
};

TEST_F(GroupTest, AMatcherCanRequireAndExcludeComponents) {
    using M = SampleMatcher;
    // The bits of n say which of Health, Player, Uid and Destroyed entity n has.
    auto fill = [](SampleEntity& entity, int bits) {
        if (bits & 1) entity.AddHealth(1);
        if (bits & 2) entity.isPlayer(true);
        if (bits & 4) entity.AddUid(bits);
        if (bits & 8) entity.isDestroyed(true);
    };
    // The function states the same rule as the matcher, but on the bits. For example, (b & 13) ==
    // 1 asks for Health without Uid and Destroyed, as 13 is 1 + 4 + 8; of the 16 entities, 1 and 3
    // fit.
    struct Case {
        Matcher<SampleEntity> matcher;
        std::function<bool(int)> matches;
    } cases[] = {
        {M::Health(), [](int b) { return b & 1; }},
        {M::AllOf(M::Health(), M::Uid()), [](int b) { return (b & 5) == 5; }},
        {M::AnyOf(M::Health(), M::Uid()), [](int b) { return b & 5; }},
        {M::Health().NoneOf(M::Destroyed(), M::Uid()), [](int b) { return (b & 13) == 1; }},
        {M::AllOf(M::Uid()).AnyOf(M::Health(), M::Player()).NoneOf(M::Destroyed()),
         [](int b) { return (b & 12) == 4 && b & 3; }},
    };
    auto before = Create(16);
    for (int bits = 0; bits < 16; bits++) fill(*before[bits], bits);
    for (auto& [matcher, matches] : cases) {
        // Ascending, because the comparison includes the order and a new group lists existing
        // entities as they were created.
        std::vector<int> expected;
        for (int bits = 0; bits < 16; bits++)
            if (matches(bits)) expected.push_back(bits);
        EXPECT_EQ(Numbers(context.GetGroup(matcher)), expected); // finds entities that exist already
    }
    context.Reset();
    auto after = Create(16);
    // Components come one at a time, so an entity may fit for a while only: number 9 fits Health
    // without Destroyed until its last step.
    for (int bits = 0; bits < 16; bits++) fill(*after[bits], bits);
    for (auto& [matcher, matches] : cases) // and follows changes
        for (int bits = 0; bits < 16; bits++)
            EXPECT_EQ(context.GetGroup(matcher).Contains(*after[bits]), matches(bits));
    // Neither the order in which components are named nor an AllOf around a single one makes a
    // different matcher.
    EXPECT_EQ(M::AllOf(M::Health(), M::Uid()), M::AllOf(M::Uid(), M::Health()));
    EXPECT_EQ(M::AllOf(M::Health()), M::Health());
}

TEST_F(GroupTest, MembersAreInTheOrderTheyJoined) {
    auto group = context.GetGroup(SampleMatcher::Health());
    auto made = Create(4);
    for (int i : {2, 0, 3, 1}) made[i]->AddHealth(1);
    made[2]->ReplaceHealth(2); // keeps its place in the list
    made[0]->RemoveHealth();
    made[0]->AddHealth(1);
    // They joined as 2, 0, 3, 1. Entity 0 left and came back, which puts it at the end.
    EXPECT_THAT(Numbers(group), ElementsAre(2, 3, 1, 0));
    made[3]->Destroy();
    made[1]->Destroy();
    made[2]->Destroy();
    EXPECT_THAT(Numbers(group), ElementsAre(0));
    EXPECT_EQ(group.GetSingleEntity(), made[0]);
}

TEST_F(GroupTest, ALoopMayChangeTheGroup) {
    auto group = context.GetGroup(SampleMatcher::Health());
    auto made = Create(10);
    for (auto* entity : made) entity->AddHealth(1);
    std::vector<int> visited;
    for (SampleEntity* entity : group) {
        int number = entity->CreationIndex();
        visited.push_back(number);
        context.CreateEntity().AddHealth(1); // comes in the next loop
        if (number == 2)
            for (int i : {0, 1, 2, 3, 4, 5, 6, 8}) made[i]->RemoveHealth();
    }
    // When 2 is visited, the removals leave only 7 and 9 of the entities still to come. Those
    // added during the loop are not visited.
    EXPECT_THAT(visited, ElementsAre(0, 1, 2, 7, 9));
    // Five visits created five entities, 10 to 14, which follow the two that remained.
    EXPECT_THAT(Numbers(group), ElementsAre(7, 9, 10, 11, 12, 13, 14));
    // Removing one after the loop checks that the stored positions still fit the list once its
    // gaps are gone.
    made[7]->RemoveHealth();
    EXPECT_EQ(group.Count(), 6);
}

TEST_F(GroupTest, AListThatIsOnlyEmptiedInLoopsDoesNotGrow) {
    EntityList list;
    EntityList::Positions positions;
    SampleEntity& entity = context.CreateEntity();
    for (int i = 0; i < 10; i++) {
        list.Add(entity, positions);
        // Removes the entity while the list is being walked, which is when its place cannot simply
        // be closed up.
        for (Entity& listed : list) list.Remove(listed, positions);
    }
    list.Add(entity, positions);
    // If the ten rounds had each left an empty place behind, the position would be 10.
    EXPECT_EQ(positions[entity.ObjectId()], 0);
}

TEST_F(GroupTest, ACopyOfAGroupKeepsItsEntitiesFromBeingReused) {
    auto made = Create(2);
    for (auto* entity : made) entity->AddHealth(1);
    auto copy = context.GetGroup(SampleMatcher::Health()).GetEntities();
    made[0]->Destroy();
    // The copy retains the destroyed entity, so the context must take another object for the new
    // one.
    EXPECT_NE(&context.CreateEntity(), made[0]);
    EXPECT_EQ(copy.size(), 2u);
    // The pointer can still be used, but the components are gone.
    EXPECT_FALSE(copy[0]->hasHealth());
}

TEST_F(GroupTest, CollectorsGatherMatchingChanges) {
    using M = SampleMatcher;
    auto health = M::AllOf(M::Health()).NoneOf(M::Destroyed());
    struct Case {
        const char* what;
        std::function<void(SampleEntity&)> change; // of an entity with Health and Name
        // Whether a collector of that event should hold the entity afterwards. Marking an entity
        // as destroyed makes it leave the group, so destroying it after that adds nothing new.
        bool added, removed;
    } cases[] = {
        {"replaced by an equal value", [](auto& e) { e.ReplaceHealth(1); }, true, true},
        {"written in place", [](auto& e) { Silently(e.health()).Value = 2; }, false, false},
        {"another component replaced", [](auto& e) { e.ReplaceName("Eve"); }, false, false},
        {"removed", [](auto& e) { e.RemoveHealth(); }, false, true},
        {"removed and added", [](auto& e) { e.RemoveHealth(), e.AddHealth(1); }, true, true},
        {"an unwanted one added", [](auto& e) { e.isDestroyed(true); }, false, true},
        {"destroyed", [](auto& e) { e.Destroy(); }, false, true},
        {"destroyed with an unwanted one, which had taken it out", [](auto& e) { e.isDestroyed(true), e.Destroy(); },
         false, true},
    };
    for (auto& [what, change, added, removed] : cases) {
        SCOPED_TRACE(what);
        // A new entity for each case, as some of the changes destroy it.
        SampleEntity& entity = context.CreateEntity();
        entity.AddHealth(1);
        entity.AddName("Bob");
        // Built after the entity has its components, so that they see nothing but the change under
        // test.
        Collector onAdded(context, health.Added()), onRemoved(context, health.Removed()),
            onBoth(context, health.AddedOrRemoved());
        // No case adds a Uid, so only the second part of this trigger can gather.
        Collector onEither(context, M::Uid().Added() | health.Removed());
        change(entity);
        // There is one entity, so the size is 0 or 1 and can be compared with the bool.
        EXPECT_EQ(onAdded.Take().size(), added);
        EXPECT_EQ(onRemoved.Take().size(), removed);
        EXPECT_EQ(onBoth.Take().size(), added || removed);
        EXPECT_EQ(onEither.Take().size(), removed);
    }
}

TEST_F(GroupTest, CollectorsKeepEntitiesInTheOrderOfTheirFirstChange) {
    Collector collector(context, SampleMatcher::Health().AddedOrRemoved());
    auto made = Create(100);
    // The indices lie on both sides of 64 and so use two words of bits. The second 70 and the
    // second 3 must not change the order.
    for (int i : {70, 3, 69, 70, 3, 99}) made[i]->ReplaceHealth(1);
    made[3]->Destroy();
    context.CreateEntity().AddHealth(1); // not in the object of the destroyed entity
    auto gathered = collector.Take();
    // The -1 is entity 3, destroyed but still in its place. The new entity is number 100 and has a
    // bit of its own, as the collector still retains the object of entity 3.
    EXPECT_THAT(Numbers(gathered), ElementsAre(70, -1, 69, 99, 100));
    EXPECT_TRUE(collector.IsEmpty());
    // Gathering 70 again shows that Take cleared its bit.
    made[70]->ReplaceHealth(2);
    EXPECT_THAT(Numbers(collector.Take()), ElementsAre(70));
}

TEST_F(GroupTest, ATriggerAppliesOnlyUnderItsConditions) {
    using M = SampleMatcher;
    Collector collector(context, M::Health().Removed().If(M::Player()).Unless(M::Name()) | M::Uid().Added());
    SampleEntity& entity = context.CreateEntity();
    // Health is absent, which is what the removed part asks for, but the entity is not a player
    // yet.
    EXPECT_FALSE(collector.Matches(entity));
    entity.isPlayer(true);
    // True without any removal having happened: Matches looks at the present state and not at what
    // was gathered.
    EXPECT_TRUE(collector.Matches(entity));
    entity.AddHealth(1);
    EXPECT_FALSE(collector.Matches(entity));
    entity.RemoveHealth();
    entity.AddName("Ann");
    // Health is absent again, but now the name rules the first part out.
    EXPECT_FALSE(collector.Matches(entity));
    entity.AddUid(1);
    EXPECT_TRUE(collector.Matches(entity)) << "the conditions of one part also apply to the other";
}

TEST_F(GroupTest, ADeactivatedCollectorDropsItsEntities) {
    auto collector = std::make_unique<Collector>(context, SampleMatcher::Health().Added());
    auto made = Create(3);
    made[0]->AddHealth(1);
    collector->Deactivate();
    made[1]->AddHealth(1);
    collector->Activate();
    made[2]->AddHealth(1);
    // Entity 0 was dropped by Deactivate, and entity 1 changed while nothing was gathered.
    // Activating again brings neither back.
    EXPECT_THAT(Numbers(collector->Take()), ElementsAre(2));
    // Makes the collector retain entity 0 once more, so that its destruction has something to
    // release.
    made[0]->ReplaceHealth(2);
    collector.reset(); // releases the entity and leaves the group
    made[0]->Destroy();
    // The object is reused, which shows that nothing retains it any longer.
    EXPECT_EQ(&context.CreateEntity(), made[0]);
    // Entity 1 is still in the group, so this would call the destroyed collector if the group had
    // kept its pointer.
    made[1]->ReplaceHealth(1);
}

} // namespace
