/*
 * Checks entities through the sample context: storage of components, errors, the order and content
 * of change reports, reuse of objects, and unique components. Most reports are compared as text,
 * which `Watch` collects in `trace` as "slot before>after". Handlers run inside the call that
 * makes the change, so a handler that changes the entity again causes nested reports, and several
 * tests depend on their exact order.
 */
#include "engine/data/text.h"
#include "engine/ecs/ecs_sample.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

struct EntityTest : testing::Test {
    SampleContext context;
    // Has creation index 0, so errors call it `Sample #0`. It also counts in `context.Count()`.
    SampleEntity& entity = context.CreateEntity();
    std::string trace;

    /// Records the changes of an entity, with the values before and after.
    Subscription Watch(SampleEntity& watched) {
        return watched.OnChange([this](Entity&, const ComponentChange& change) {
            auto value = [&](const void* component) -> std::string {
                if (!component) return "none";
                // Other slots may be flags, whose pointers may only be compared with null.
                return change.slot == SampleComponentsLookup::Name ? static_cast<const NameComponent*>(component)->Value
                                                                   : "some";
            };
            trace += Format("{0} {1}>{2} ", context.SlotTypes()[change.slot].name, value(change.before),
                            value(change.after));
        });
    }
};

TEST_F(EntityTest, ComponentsKeepTheirValuesWhenOthersAreAddedOrRemoved) {
    // In this order, each component moves the others.
    entity.AddUid(7);
    // Components lie in order of slots, so Uid moves from place 0 to 1 here, and on to 2, 3 and 4
    // with Player, Owner and Name. The two removals below bring it back to 2.
    entity.AddHealth(3);
    entity.isPlayer(true);
    entity.ReplaceOwner(9);
    entity.AddName("Bob");
    EXPECT_EQ(ToText(entity), "Sample #0 (Health, Name, Owner, Player, Uid)");
    entity.RemoveHealth();
    entity.isPlayer(false);
    EXPECT_EQ(entity.uid().Value, 7u);
    EXPECT_EQ(entity.owner().Uid, 9u);
    EXPECT_EQ(entity.name().Value, "Bob");
    EXPECT_FALSE(entity.hasHealth() || entity.isPlayer());
}

TEST_F(EntityTest, ErrorsNameComponentAndEntity) {
    entity.isPlayer(true);
    entity.AddHealth(1);
    EXPECT_THAT([&] { entity.AddHealth(2); },
                ThrowsMessage<std::logic_error>("Cannot add Health of Sample #0 (Health, Player): it has one"));
    EXPECT_THAT([&] { entity.RemoveName(); }, ThrowsMessage<std::logic_error>(HasSubstr("remove Name")));
    EXPECT_THAT([&] { entity.name(); }, ThrowsMessage<std::logic_error>(HasSubstr("read Name")));
    // The refused `AddHealth(2)` must not have touched the old value.
    EXPECT_EQ(entity.health().Value, 1);
    entity.Destroy();
    EXPECT_THROW(entity.ReplaceHealth(2), std::logic_error);
    EXPECT_THROW(entity.isPlayer(true), std::logic_error);
}

TEST_F(EntityTest, EveryChangeIsReportedAtOnceWithOldAndNewValue) {
    Subscription watching = Watch(entity);
    entity.ReplaceName("Ann");
    entity.ReplaceName("Ann"); // an equal value counts as a change too
    // Leaves no entry in the trace, but the removal below reports "Eve" as the old value.
    Silently(entity.name()).Value = "Eve";
    // The flag is not set yet, so this reports nothing, like the second `isPlayer(true)` below.
    entity.isPlayer(false);
    entity.isPlayer(true);
    entity.isPlayer(true);
    entity.RemoveName();
    EXPECT_EQ(trace, "Name none>Ann Name Ann>Ann Player none>some Name Eve>none ");
    entity.ReplaceName("Bob");
    trace.clear();
    // Each component is reported as removed, although nobody removed them one by one.
    entity.Destroy();
    EXPECT_EQ(trace, "Name Bob>none Player some>none ");
}

TEST_F(EntityTest, TheOldValueIsReadableUntilTheLastHandlerReturns) {
    entity.ReplaceName("first");
    // The first handler replaces the component again, before the second one is called for the first change.
    Subscription replacing = entity.OnChange([&](Entity&, const ComponentChange&) {
        // True only for the outer change. In the nested call the name is already "third", which
        // ends the recursion.
        if (entity.name().Value == "second") {
            entity.ReplaceName("third");
            context.CreateEntity().AddName("elsewhere"); // would reuse the objects that have become free
        }
    });
    Subscription watching = Watch(entity);
    entity.ReplaceName("second");
    // The nested change comes first, as it runs to its end before the second handler hears of the
    // outer one. Both values of the outer change have been replaced by then, but must still be
    // readable.
    EXPECT_EQ(trace, "Name second>third Name first>second ");
}

TEST_F(EntityTest, AHandlerMayDestroyTheEntity) {
    Subscription destroying = entity.OnChange([&](Entity& changed, const ComponentChange&) {
        changed.Destroy();
        context.CreateEntity().AddHealth(1); // in another object, as the next handler still gets the old entity
    });
    Subscription watching = Watch(entity);
    entity.AddName("Bob");
    // Only the removal appears. The second handler is not told that Bob was added, as the entity
    // is gone when its turn comes.
    EXPECT_EQ(trace, "Name Bob>none ");
}

TEST_F(EntityTest, ChangesAreCompletedEvenIfAHandlerThrows) {
    Subscription throwing = entity.OnChange([](Entity&, const ComponentChange&) { throw std::runtime_error("no"); });
    EXPECT_THROW(entity.AddName("Bob"), std::runtime_error);
    // Gets "Ann" in although the handler throws again: the exception reaches the caller after the
    // change is made.
    EXPECT_THROW(entity.ReplaceName("Ann"), std::runtime_error);
    EXPECT_EQ(entity.name().Value, "Ann");
    EXPECT_THROW(entity.Destroy(), std::runtime_error);
    // The entity has left the context, even though a handler threw while it was being destroyed.
    EXPECT_EQ(context.Count(), 0);
}

TEST_F(EntityTest, DestroyedEntitiesAreReusedOnlyWhenNotHeld) {
    entity.AddHealth(1);
    Held<SampleEntity> held(entity);
    int told = 0;
    Subscription watching = entity.OnDestroy([&](Entity& destroyed) {
        told++;
        EXPECT_FALSE(static_cast<SampleEntity&>(destroyed).hasHealth());
        // A nested call must not tell the observers again, so `told` stays 1.
        destroyed.Destroy(); // does nothing
    });
    entity.Destroy();
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(held->Exists() || held->hasHealth());

    std::set<SampleEntity*> made;
    // None of these is destroyed, so 200 different addresses are expected, and the held object
    // must not be among them.
    for (int i = 0; i < 200; i++) made.insert(&context.CreateEntity());
    EXPECT_EQ(made.size(), 200u);
    EXPECT_FALSE(made.contains(&entity));
    // Swaps with an empty `Held`, whose destructor then releases the entity. That was the last
    // holder, so the object is free for the next `CreateEntity`.
    held = {};
    EXPECT_EQ(&context.CreateEntity(), &entity);
    EXPECT_TRUE(entity.Exists());
    entity.Destroy();
    EXPECT_EQ(told, 1); // observers of the old entity are not called for the new one
}

TEST_F(EntityTest, AContextReportsNewEntitiesAndCanBeReset) {
    int created = 0;
    Subscription watching = context.OnEntityCreated([&](SampleEntity& made) { created += made.CreationIndex(); });
    for (int i = 0; i < 3; i++) context.CreateEntity().AddName("Bob");
    // The entity of the fixture has index 0 and was made before the observer, so the sum is 6.
    EXPECT_EQ(created, 1 + 2 + 3);
    context.DestroyAllEntities();
    context.ResetCreationIndex();
    context.CreateEntity();
    // Numbering has restarted: the two new entities have indices 0 and 1, which brings the sum
    // from 6 to 7.
    EXPECT_EQ(context.CreateEntity().CreationIndex(), 1);
    EXPECT_EQ(created, 7);
    context.Reset(); // also removes observers
    context.CreateEntity();
    context.CreateEntity();
    EXPECT_EQ(created, 7);
    EXPECT_EQ(context.Count(), 2);
}

TEST_F(EntityTest, EntitiesCanHaveAnyNumberOfComponents) {
    constexpr int count = 30'000;
    std::vector<SampleEntity*> entities;
    for (int i = 0; i < count; i++) {
        entities.push_back(&context.CreateEntity());
        // A float holds whole numbers of this size exactly, so the comparison below needs no
        // tolerance.
        entities.back()->AddHealth(i);
    }
    // The pointers were taken while the context was still growing, so this also shows that
    // entities and their components do not move.
    for (int i = 0; i < count; i++) ASSERT_EQ(entities[i]->health().Value, i);
}

TEST_F(EntityTest, AUniqueComponentBelongsToOneEntity) {
    EXPECT_EQ(context.nameEntity(), nullptr);
    EXPECT_THROW(context.RemoveName(), std::logic_error);
    context.ReplaceName("Ann");
    EXPECT_THAT([&] { context.SetName("Bob"); },
                ThrowsMessage<std::logic_error>(
                    "Could not set Name!\nSample already has an entity with Ecs.Sample.NameComponent!\n"
                    "You should check if the context already has a nameEntity before setting it or "
                    "use context.ReplaceName()."));
    // The entity of the fixture and the one made for Ann.
    EXPECT_EQ(context.Count(), 2); // nothing was made for Bob
    context.ReplaceName("Eve");
    context.nameEntity()->AddHealth(5);
    EXPECT_EQ(context.nameEntity()->name().Value, "Eve");
    // Destroys the whole entity, so the Health added above goes too and the count falls back to 1.
    context.RemoveName(); // with all its other components
    EXPECT_EQ(context.Count(), 1);

    context.isPlayer(false);
    context.isPlayer(true);
    SampleEntity* player = context.playerEntity();
    // The flag is already set on an entity, so no second one is made.
    context.isPlayer(true);
    EXPECT_EQ(context.playerEntity(), player);
    // Sets the flag on the entity directly, past the context, so two entities have it and asking
    // for the one player throws.
    entity.isPlayer(true);
    EXPECT_THAT([&] { context.playerEntity(); }, ThrowsMessage<std::logic_error>(HasSubstr("Sample has 2 entities")));
    // Leaves one player again, which the context can then find and destroy.
    entity.isPlayer(false);
    context.isPlayer(false);
    EXPECT_FALSE(context.isPlayer() || player->Exists());
}

} // namespace
