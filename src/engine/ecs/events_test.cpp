/*
 * Checks which listeners hear of a component change, in what order and with what value, by
 * recording the calls as text. Listeners append to one shared trace; Run empties it, executes the
 * event systems once and returns it, so a test compares one frame with one string. The event
 * systems are built before the first entity, as their collectors see only changes that come later.
 */
#include "engine/data/text.h"
#include "engine/ecs/ecs_sample.h"

#include <gtest/gtest.h>

namespace {

struct EventsTest : testing::Test {
    SampleContext context;
    EventSystems events{context, SampleEvents};
    // The first entity of the context, so it appears as 0 in the traces.
    SampleEntity& entity = context.CreateEntity();
    std::string trace;

    struct Listener : IHealthListener, IHealthRemovedListener, IAnyNameListener {
        EventsTest& test;
        std::string name;
        std::function<void()> act = [] {};
        Listener(EventsTest& t, std::string n) : test(t), name(std::move(n)) {}
        void OnHealth(SampleEntity& changed, float Value) override {
            // Acts before writing the trace, so the trace shows what the arguments hold after the
            // change: the value that was reported, but index -1 if the entity was destroyed.
            act();
            test.trace += Format("{0}:{1}={2} ", name, changed.CreationIndex(), Value);
        }
        void OnHealthRemoved(SampleEntity& changed) override {
            test.trace += Format("{0}:{1} gone ", name, changed.CreationIndex());
        }
        void OnName(SampleEntity& changed, const std::string& Value) override {
            act();
            test.trace += Format("{0}:{1}={2} ", name, changed.CreationIndex(), Value);
        }
    };
    Listener a{*this, "a"}, b{*this, "b"}, c{*this, "c"};

    /// Returns the calls of the listeners in one event phase.
    std::string Run() {
        trace.clear();
        events.Execute();
        return trace;
    }
};

TEST_F(EventsTest, AreSentOnceAFrameWithTheNewValues) {
    entity.AddHealth(1);
    entity.ReplaceHealth(2);
    entity.AddHealthListener(a); // in time, as the frame is not over
    entity.AddHealthListener(b);
    entity.AddHealthListener(a);
    // The two changes give one event with the latest value. Listener a is registered twice and
    // therefore called twice.
    EXPECT_EQ(Run(), "a:0=2 b:0=2 a:0=2 ");
    entity.RemoveHealthListener(a);
    entity.ReplaceHealth(2);
    // One removal takes out the first entry of a and leaves b, a. Replacing 2 by 2 still counts as
    // a change.
    EXPECT_EQ(Run(), "b:0=2 a:0=2 ");
    EXPECT_EQ(Run(), "");
}

TEST_F(EventsTest, AnAddedEventIsSentOnlyIfTheComponentStillExists) {
    entity.AddHealthListener(a);
    entity.AddHealthRemovedListener(b);
    entity.AddHealth(1);
    entity.RemoveHealth();
    // Both the added and the removed event gathered the entity, but without Health only the
    // removed one is still due. Below it is the other way round.
    EXPECT_EQ(Run(), "b:0 gone ");
    entity.AddHealth(1);
    entity.RemoveHealth();
    entity.AddHealth(3);
    EXPECT_EQ(Run(), "a:0=3 ");
}

TEST_F(EventsTest, AListenerMayChangeTheReportedEntity) {
    SampleEntity& other = context.CreateEntity();
    struct Case {
        const char* what;
        std::function<void()> act; // called by the first of three listeners
        // The trace of the run in which the action happens, and of the run after it.
        const char *now, *next;
    } cases[] = {
        {"unregisters itself", [&] { entity.RemoveHealthListener(a); }, "a:0=1 b:0=1 c:0=1 c:1=5 ", ""},
        {"unregisters the next", [&] { entity.RemoveHealthListener(b); }, "a:0=1 c:0=1 c:1=5 ", ""},
        {"replaces the component",
         [&] {
             if (entity.health().Value == 1) entity.ReplaceHealth(2);
         },
         "a:0=1 b:0=1 c:0=1 c:1=5 ", "a:0=2 b:0=2 c:0=2 "},
        {"removes the component of an entity to come", [&] { other.RemoveHealth(); }, "a:0=1 b:0=1 c:0=1 ", ""},
        {"destroys the entity", [&] { entity.Destroy(); }, "a:-1=1 c:1=5 ", ""},
    };
    // The case that destroys the entity must be the last, as the others need it.
    for (auto& [what, act, now, next] : cases) {
        SCOPED_TRACE(what);
        a.act = act;
        for (Listener* listener : {&a, &b, &c}) entity.AddHealthListener(*listener);
        // The second entity keeps its listener from case to case. Adding it again would report
        // c:1=5 twice.
        if (!other.hasHealthListener()) other.AddHealthListener(c);
        entity.ReplaceHealth(1);
        other.ReplaceHealth(5);
        EXPECT_EQ(Run(), now);
        a.act = [] {};
        EXPECT_EQ(Run(), next);
        // Leaves no listeners for the next case. The stored pointers point to the interface, so
        // they are cast to it first and then to the class.
        if (entity.Exists())
            while (entity.hasHealthListener())
                entity.RemoveHealthListener(
                    *static_cast<Listener*>(static_cast<IHealthListener*>(entity.healthListener().value[0])));
    }
}

TEST_F(EventsTest, ContextEventsReachTheListenersOnAllEntities) {
    SampleEntity& holder = context.CreateEntity();
    SampleEntity& second = context.CreateEntity();
    holder.AddAnyNameListener(a);
    second.AddAnyNameListener(b);
    second.AddName("Ann");
    entity.AddName("Bob");
    // The second entity changed first, so both holders hear of Ann before they hear of Bob.
    EXPECT_EQ(Run(), "a:2=Ann b:2=Ann a:0=Bob b:0=Bob ");
    a.act = [&] {
        second.Destroy();
        entity.ReplaceName("Eve, whose name does not fit into the text itself");
    };
    entity.ReplaceName("Tom, whose name does not fit into the text itself");
    // Listener a destroys the holder of b before b is reached. It still prints Tom after the
    // replacement, as the old component is kept until the calls end; text this long lies outside
    // the string object, so losing it early could show.
    EXPECT_EQ(Run(), "a:0=Tom, whose name does not fit into the text itself ");
}

TEST_F(EventsTest, ListenersCanBeCalledAtOnce) {
    entity.AddHealthListener(a);
    // Needs no change and no Run: the entity has no Health at all, and the 4 comes from the call
    // itself.
    EachListener<IHealthListener>(entity, SampleComponentsLookup::HealthListener,
                                  [&](IHealthListener& l) { l.OnHealth(entity, 4); });
    EXPECT_EQ(trace, "a:0=4 ");
    // With false, the listener component stays even though its last listener is gone.
    entity.RemoveHealthListener(a, false);
    EXPECT_TRUE(entity.hasHealthListener());
}

} // namespace
