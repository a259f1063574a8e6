/*
 * Tests features, reactive systems, interval systems, threaded systems and the state machine with
 * small classes that record what they did. Many of them append letters to a shared `trace`, so one
 * comparison shows both which systems ran and in what order. The reactive tests change components
 * of sample entities, run a system by hand and look at the components and at the recorded
 * entities.
 */
#include "engine/ecs/ecs_sample.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/job_fixed_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/ecs/state_machine.h"
#include "engine/log/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::StartsWith;
using testing::ThrowsMessage;

// Writes its name first and then calls `act`, through which a test can interfere in the middle of
// a run.
struct Step : IExecuteSystem {
    std::string& trace;
    std::string name;
    std::function<void()> act = [] {};
    Step(std::string& t, std::string n) : trace(t), name(std::move(n)) {}
    void Execute() override {
        trace += name;
        act();
    }
};
// A class of its own, so that a feature can find `a` by class and tell it from the plain steps.
struct First : Step {
    using Step::Step;
};
struct Cleaner : IExecuteSystem, ICleanupSystem {
    std::string& trace;
    explicit Cleaner(std::string& t) : trace(t) {}
    void Execute() override { trace += "e"; }
    void Cleanup() override { trace += "c"; }
};

struct FeatureTest : testing::Test {
    std::string trace;
    CustomFeature feature;
    First a{trace, "a"};
    Step b{trace, "b"}, c{trace, "c"}, added{trace, "+"};

    // Returns the trace of this run alone, because it clears what earlier runs have written.
    std::string Run() {
        trace.clear();
        feature.Execute();
        return trace;
    }
};

TEST_F(FeatureTest, SystemsMayBeAddedAndRemovedDuringARun) {
    struct Case {
        const char* what;
        std::function<void()> act; // called by the second of three systems
        // `now` is the trace of the run in which `act` is called, `next` that of the run after it.
        // A system that is put before the current one has missed its turn, so "abc" is followed by
        // "+abc". One that is put after it still gets its turn, as in "ab+c".
        const char *now, *next;
    } cases[] = {
        {"insert before", [&] { feature.AddBefore<First>(added); }, "abc", "+abc"},
        {"insert after", [&] { feature.AddAfter<Step>(added); }, "ab+c", "ab+c"},
        {"remove one before", [&] { feature.Remove(a); }, "abc", "bc"},
        {"remove itself", [&] { feature.Remove(b); }, "abc", "ac"},
        {"remove one after", [&] { feature.Remove(c); }, "ab", "ab"},
    };
    for (auto& [what, act, now, next] : cases) {
        SCOPED_TRACE(what);
        for (ISystem* system : {static_cast<ISystem*>(&a), static_cast<ISystem*>(&b), static_cast<ISystem*>(&c)})
            feature.Add(*system);
        b.act = act;
        EXPECT_EQ(Run(), now);
        // Otherwise the second run would insert or remove a system again.
        b.act = [] {};
        EXPECT_EQ(Run(), next);
        // Empties the feature for the next case. Depending on the case, a system is already gone
        // or was never added, so this relies on `Remove` accepting that.
        for (Step* system : {static_cast<Step*>(&a), &b, &c, &added}) feature.Remove(*system);
    }
}

TEST_F(FeatureTest, SystemsAreInsertedBesideAnExactClass) {
    Cleaner cleaner(trace);
    feature.Add(a);
    // `a` derives from `Step` but is not exactly a `Step`, so it is no place to insert beside.
    EXPECT_THAT([&] { feature.AddBefore<Step>(b); },
                ThrowsMessage<std::invalid_argument>("[MainFeature] no execute system Step"));
    // `First` has a place among the execute systems but none among the cleanup systems. The
    // cleaner is therefore inserted for one phase before the other phase fails.
    EXPECT_THAT([&] { feature.AddAfter<First>(cleaner); },
                ThrowsMessage<std::invalid_argument>("[MainFeature] no cleanup system First"));
    EXPECT_EQ(Run(), "ae"); // systems that were inserted before the error stay
}

TEST_F(FeatureTest, ANestedFeatureRunsInAllPhasesOfItsParent) {
    Feature inner;
    Cleaner cleaner(trace);
    inner.Add(cleaner);
    feature.Add(a);
    feature.Add(inner);
    feature.Add(b);
    EXPECT_EQ(Run(), "aeb");
    feature.Cleanup();
    // `Cleanup` is not called through `Run`, so its "c" is added to the trace of the last run.
    EXPECT_EQ(trace, "aebc");
}

TEST_F(FeatureTest, AFeatureRunsNormallyAfterASystemHasThrown) {
    feature.Add(a);
    feature.Add(b);
    // Throws after `a` has written its name, so the run breaks off before `b`. The next run must
    // start from the beginning again.
    a.act = [] { throw std::runtime_error("no"); };
    EXPECT_THROW(Run(), std::runtime_error);
    a.act = [] {};
    EXPECT_EQ(Run(), "ab");
}

/// Doubles the health of players when it has changed.
template <class Base>
struct ADoubling : Base {
    // What a subclass chooses to record: creation indices, or the number of entities in each run
    // of the fixed system.
    std::vector<int> handled;
    std::function<void()> act = [] {};
    using Base::Base;

protected:
    // Only a change of health gathers an entity. Whether it is a player is tested when the system
    // runs.
    Trigger<SampleEntity> GetTrigger() const override {
        return SampleMatcher::Health().Added().If(SampleMatcher::Player());
    }
};
struct DoublingSystem final : ADoubling<AReactiveSystemWithPool<SampleEntity>> {
    explicit DoublingSystem(SampleContext& context) : ADoubling(context) {}

protected:
    void Execute(std::span<SampleEntity* const> entities) override {
        for (SampleEntity* entity : entities) {
            handled.push_back(entity->CreationIndex());
            // This replaces the component that the trigger names, so each run gathers the entity
            // again for the next one.
            entity->ReplaceHealth(entity->health().Value * 2);
        }
        act();
    }
};

// Calls through the interface, because a subclass that declares `Execute` with a span hides the
// one without arguments.
void RunOnce(IExecuteSystem& system) { system.Execute(); }

// The order of the members matters: `player` is created first and has the creation index 0,
// `other` has 1.
struct ReactiveSystemTest : testing::Test {
    SampleContext context;
    SampleEntity& player = context.CreateEntity();
    SampleEntity& other = context.CreateEntity();
};

TEST_F(ReactiveSystemTest, HandlesEntitiesThatMatchWhenItRuns) {
    auto system = CreateSystem<DoublingSystem>(context);
    player.AddHealth(1);
    other.AddHealth(1);
    player.isPlayer(true); // after the change, but still in time
    RunOnce(*system);
    EXPECT_THAT(system->handled, ElementsAre(0));
    EXPECT_EQ(player.health().Value, 2);
    EXPECT_EQ(other.health().Value, 1);
    RunOnce(*system); // because of its own change
    EXPECT_EQ(player.health().Value, 4);
    // The third run doubles the health to 8, which gathers the player again, and then destroys it.
    // `act` remains set, but in the fourth run no entity passes the filter, so `Execute` is not
    // called and the player is not destroyed twice.
    system->act = [&] {
        player.Destroy();
        EXPECT_NE(&context.CreateEntity(), &player); // the system still holds it
    };
    RunOnce(*system);
    RunOnce(*system); // gathered again, but filtered out
    EXPECT_THAT(system->handled, ElementsAre(0, 0, 0));
    // After the fourth run the system no longer holds the player, so the context can use the
    // object for a new entity.
    EXPECT_EQ(&context.CreateEntity(), &player);
}

TEST_F(ReactiveSystemTest, ASystemThatWasNeverArmedThrows) {
    // Constructed directly, as `CreateSystem` would arm it.
    DoublingSystem system(context);
    EXPECT_THAT([&] { RunOnce(system); }, ThrowsMessage<std::logic_error>("[DoublingSystem] was never armed"));
}

TEST_F(ReactiveSystemTest, AFeatureSwitchesNestedReactiveSystemsOnAndOff) {
    auto system = CreateSystem<DoublingSystem>(context);
    Feature inner, outer;
    inner.Add(*system);
    outer.Add(inner);
    player.isPlayer(true);
    player.AddHealth(1);
    outer.DeactivateReactiveSystems();
    // This change is made while the system is off, and the one before was dropped when it was
    // switched off. The health therefore stays 1 in the next run.
    player.ReplaceHealth(1);
    outer.ActivateReactiveSystems();
    outer.Execute();
    EXPECT_EQ(player.health().Value, 1);
    // A replacement counts as a change even if the value is equal.
    player.ReplaceHealth(1);
    outer.Execute();
    EXPECT_EQ(player.health().Value, 2);
}

TEST_F(ReactiveSystemTest, AFeatureRunsOnlyReactiveSystemsWithChanges) {
    // Turns a new player flag into a change of health, which gives work to the doubling systems on
    // both sides of it. The player has no health at first, so `ReplaceHealth` must also be able to
    // add it.
    struct Relay final : AReactiveSystemWithPool<SampleEntity> {
        std::string& trace;
        Relay(SampleContext& context, std::string& t) : AReactiveSystemWithPool(context), trace(t) {}
        Trigger GetTrigger() const override { return SampleMatcher::Player().Added(); }
        void Execute(std::span<SampleEntity* const> entities) override {
            trace += "r";
            for (SampleEntity* entity : entities) entity->ReplaceHealth(1);
        }
    };
    std::string trace;
    auto before = CreateSystem<DoublingSystem>(context), after = CreateSystem<DoublingSystem>(context);
    before->act = [&] { trace += "b"; };
    after->act = [&] { trace += "a"; };
    auto relay = CreateSystem<Relay>(context, trace);
    Step always(trace, "."), guest(trace, "+");
    // Held by a pointer, so that the test can destroy the feature while its systems live on.
    auto feature = std::make_unique<CustomFeature>();
    for (ISystem* system : std::initializer_list<ISystem*>{before.get(), &always, relay.get(), after.get()})
        feature->Add(*system);
    auto run = [&] {
        trace.clear();
        feature->Execute();
        return trace;
    };
    EXPECT_EQ(run(), ".");
    player.isPlayer(true);
    EXPECT_EQ(run(), ".ra"); // later systems react in the same run
    EXPECT_EQ(run(), "b.a"); // and earlier ones in the next run
    // `before` still has the change that `after` made in the last run. Switching the systems off
    // drops it, so only the step runs next.
    feature->DeactivateReactiveSystems();
    feature->ActivateReactiveSystems();
    EXPECT_EQ(run(), ".");

    feature->AddBefore<Relay>(guest);
    player.ReplaceHealth(1);
    EXPECT_EQ(run(), "b.+a");
    feature->Remove(*after);
    after->Activate(); // it still gathers, but nothing uses it
    feature->Remove(guest);
    feature->DeactivateReactiveSystems();
    feature.reset();
    player.ReplaceHealth(1);
    // `RunOnce` does not clear the trace, so the last "a" follows the result of the run above. It
    // shows that a removed system can still gather and run when its feature no longer exists.
    RunOnce(*after);
    EXPECT_EQ(trace, "b.+aa");
}

TEST_F(ReactiveSystemTest, ASystemForOneEntityReportsASecondEntity) {
    struct System final : ADoubling<ASingleDestroyedReactiveSystem<SampleEntity>> {
        explicit System(SampleContext& context) : ADoubling(context) {}
        void ExecuteOne(SampleEntity& entity) override { handled.push_back(entity.CreationIndex()); }
    };
    auto system = CreateSystem<System>(context);
    // `other` is changed first, so the expected index 1 shows that the first entity is the one
    // gathered first, not the one created first.
    for (SampleEntity* entity : {&other, &player}) {
        entity->isPlayer(true);
        entity->AddHealth(1);
    }
    LogCapture log;
    RunOnce(*system);
    EXPECT_THAT(log.Errors(), ElementsAre(StartsWith("Should be only one entity\n[")));
    EXPECT_THAT(system->handled, ElementsAre(1));
    EXPECT_TRUE(player.isDestroyed() && other.isDestroyed());
}

TEST_F(ReactiveSystemTest, AFixedSystemRunsInFixedSteps) {
    struct System final : ADoubling<FixedReactiveSystem<SampleEntity>> {
        explicit System(SampleContext& context) : ADoubling(context) {}
        void Execute(std::span<SampleEntity* const> entities) override {
            handled.push_back(static_cast<int>(entities.size()));
        }
    };
    auto system = CreateSystem<System>(context);
    player.isPlayer(true);
    player.AddHealth(1);
    // Does nothing in a frame, but must leave the gathered entity for the fixed step below.
    RunOnce(*system);
    EXPECT_TRUE(system->handled.empty());
    system->Fixed();
    EXPECT_THAT(system->handled, ElementsAre(1));
}

TEST(IntervalExecuteSystem, CarriesOverRemainingTime) {
    struct FakeTime : ITimeProvider {
        float delta = 0;
        float Time() const override { return 0; }
        // The only time that the system reads; the other functions just complete the interface.
        float DeltaTime() const override { return delta; }
        float FixedDeltaTime() const override { return 0; }
        float TimeScale() const override { return 1; }
    } time;
    struct System : IntervalExecuteSystem {
        int runs = 0;
        explicit System(ITimeProvider& t) : IntervalExecuteSystem(1, t) {}
        void UpdateInterval() override { runs++; }
    } system(time);
    std::vector<int> runs;
    // With an interval of 1, the third frame reaches 1.2, runs once and keeps 0.2. The fourth
    // makes that 0.9, which is too little. The fifth reaches 3.4 and runs three times, and the
    // remaining 0.4 and the last 0.7 give one more run.
    for (float delta : {0.4f, 0.4f, 0.4f, 0.7f, 2.5f, 0.7f}) {
        time.delta = delta;
        system.Execute();
        runs.push_back(system.runs);
    }
    EXPECT_THAT(runs, ElementsAre(0, 0, 1, 1, 4, 5));
}

TEST(JobFixedSystem, HandlesEachEntityOnceAndRethrowsExceptions) {
    SampleContext context;
    struct System final : JobFixedSystem<SampleEntity> {
        std::array<int, 5> handled{}; // each written by one thread at a time
        int bad = -1;
        explicit System(SampleContext& context) : JobFixedSystem(context.GetGroup(SampleMatcher::Health()), 4) {}
        void Execute(SampleEntity& entity) override {
            if (entity.CreationIndex() == bad) throw std::runtime_error("bad");
            handled[entity.CreationIndex()]++;
        }
    } system(context);
    // The group is still empty, so the size of a range is 0. The loop that would advance by it
    // ends at once, and no thread is started.
    system.Fixed();
    for (int i = 0; i < 5; i++) context.CreateEntity().AddHealth(1);
    system.Fixed();
    EXPECT_THAT(system.handled, testing::Each(1));
    // Five entities on four threads give ranges of (5 + 3) / 4 = 2, so there are three: 0 and 1, 2
    // and 3, and 4 alone. The exception at 2 also skips 3, while the other ranges finish their
    // second round.
    system.bad = 2;
    EXPECT_THROW(system.Fixed(), std::runtime_error);
    EXPECT_THAT(system.handled, ElementsAre(2, 2, 1, 1, 2)); // 2 and 3 share a thread
}

TEST(DefaultStateMachine, LeavesTheOldStateAndEntersTheNew) {
    struct FakeState : IFsmState<std::string, int> {
        int key;
        explicit FakeState(int k) : key(k) {}
        int State() const override { return key; }
        void Enter(std::string& owner) override { owner += "enter" + std::to_string(key) + " "; }
        void Execute(std::string& owner) override { owner += "run" + std::to_string(key) + " "; }
        void Exit(std::string& owner) override { owner += "exit" + std::to_string(key) + " "; }
    } one(1), two(2);
    // The machine stores pointers to the states, so they must live at least as long as it is used.
    DefaultStateMachine<std::string, int> machine({&one, &two});
    std::string trace;
    machine.Execute(1, 1, trace);
    machine.Execute(1, 2, trace);
    // The next state is looked up before the current one is left, so the trace has no "exit2".
    EXPECT_THROW(machine.Execute(2, 3, trace), std::out_of_range);
    EXPECT_EQ(trace, "run1 exit1 enter2 run2 ");
    // The additional parentheses keep the macro from taking the comma between the template
    // arguments as its own.
    EXPECT_THROW((DefaultStateMachine<std::string, int>({&one, &one})), std::invalid_argument);
}

} // namespace
