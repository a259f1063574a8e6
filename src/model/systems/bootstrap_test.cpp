/*
 * Tests the bootstrap with real contexts and a real frame loop, mostly by comparing a text trace
 * of what ran. Scribes append one word per phase to the trace shared by the fixture. A test fills
 * `systems`, calls `Start` to build and hook up the driver, and then steps frames. The countdown
 * tests use the same driver but read components instead, as their subject is the order of systems
 * and the passing of time. The last two tests bind everything through a container, and call a
 * location system directly.
 */
#include "engine/container/container.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "model/all_contexts.h"
#include "model/game_ecs_systems.h"
#include "model/systems/bootstrap.h"
#include "model/systems/common_systems.h"
#include "model/systems/countdown_systems.h"
#include "model/systems/destroyed_cleaner.h"
#include "model/systems/engine_time_provider.h"
#include "model/systems/location_initialize_system.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

/// Takes part in every phase and records it.
struct Scribe final : IInitializeSystem,
                      IExecuteSystem,
                      ICleanupSystem,
                      ITearDownSystem,
                      ILateSystem,
                      IFixedSystem,
                      ILateFixedSystem,
                      IGizmoSystem {
    std::string& trace;
    std::string name;
    // Called in the middle of `Execute`, so a test can look at the world before the frame is over.
    std::function<void()> act = [] {};
    Scribe(std::string& t, std::string n) : trace(t), name(std::move(n)) {}
    // Gives words such as "runA ", so one string shows both the order of phases and the order of
    // systems within them.
    void Write(const char* phase) { trace += phase + name + " "; }
    void Initialize() override { Write("init"); }
    void Execute() override {
        Write("run");
        act();
    }
    void Cleanup() override { Write("clean"); }
    void TearDown() override { Write("end"); }
    void Late() override { Write("late"); }
    void Fixed() override { Write("fixed"); }
    void LateFixed() override { Write("lateFixed"); }
    void Gizmo() override { Write("gizmo"); }
};

struct BootstrapTest : testing::Test {
    Engine engine;
    Contexts contexts;
    GameFeature feature;
    std::string trace;
    std::vector<ISystem*> systems;
    Subscriptions hooks;
    // Empty until `Start`, because the constructor reads `systems`, which each test fills first.
    std::optional<Bootstrap> driver;

    /// Adds the bootstrap to the frame loop, as a container does.
    Bootstrap& Start(std::vector<IStartable*> startables = {}, std::vector<IResetable*> resetables = {}) {
        driver.emplace(feature, contexts, engine.loop, systems, std::move(startables), std::move(resetables));
        auto on = [&](EPhase phase, void (Bootstrap::*call)()) {
            hooks += engine.loop.On(phase, [this, call] { (*driver.*call)(); });
        };
        on(EPhase::Fixed, &Bootstrap::FixedTick);
        on(EPhase::LateFixed, &Bootstrap::LateFixed);
        on(EPhase::Frame, &Bootstrap::Tick);
        on(EPhase::AfterFrame, &Bootstrap::LateTick);
        on(EPhase::Draw, &Bootstrap::GizmoRender);
        // `Initialize` finishes all steps at once, so the trace already holds the "init" words
        // when `Start` returns.
        driver->Initialize();
        return *driver;
    }
    // The default of 1 ms is shorter than a fixed step, so the traces of such frames show no fixed
    // phases. Clearing first keeps the result to this one frame.
    std::string Frame(float seconds = 0.001f) {
        trace.clear();
        engine.Step(seconds);
        return trace;
    }
};

TEST_F(BootstrapTest, PhasesRunInOrder) {
    Scribe a(trace, "A"), b(trace, "B");
    systems = {&a, &b};
    auto physics = engine.loop.On(EPhase::Physics, [&] { trace += "physics "; });
    Bootstrap& driver = Start();
    EXPECT_EQ(trace, "initA initB ");
    EXPECT_EQ(Frame(), "runA runB lateA lateB cleanA cleanB gizmoA gizmoB ");
    // A frame of 0.04 s holds two fixed steps. Each does its whole round, with physics between the
    // fixed and late fixed systems, before the frame phase runs once.
    std::string step = "fixedA fixedB physics lateFixedA lateFixedB ";
    EXPECT_EQ(Frame(0.04f), step + step + "runA runB lateA lateB cleanA cleanB gizmoA gizmoB ");

    driver.Pause(true);
    EXPECT_EQ(Frame(), "");
    driver.Pause(false);
    EXPECT_NE(Frame(), "");
    // A pause does not undo the initialisation, so a second `Initialize` is refused here too.
    driver.Pause(true);
    EXPECT_THAT([&] { driver.Initialize(); },
                testing::ThrowsMessage<std::logic_error>("[MainBootstrap] Bootstrap already is initialized"));

    trace.clear();
    driver.Dispose();
    driver.Dispose();
    EXPECT_EQ(trace, "endA endB ");
    // Ending the pause does not bring the systems back, since the ended state is kept apart from
    // the pause.
    driver.Pause(false);
    EXPECT_EQ(Frame(), "");
}

TEST_F(BootstrapTest, AResetStartsAgainWithAnEmptyWorld) {
    struct Service final : IStartable, IResetable {
        std::string& trace;
        explicit Service(std::string& t) : trace(t) {}
        void Start() override { trace += "start "; }
        void Reset() override { trace += "reset "; }
    } service(trace);
    struct Watcher final : AReactiveSystemWithPool<GameEntity> {
        std::string& trace;
        Watcher(GameContext& context, std::string& t) : AReactiveSystemWithPool(context), trace(t) {}
        // Listens for removal as well. If the reset let the destroyed players be collected, the
        // next frame would show another "players" word.
        Trigger GetTrigger() const override { return GameMatcher::Player().AddedOrRemoved(); }
        bool Filter(const GameEntity&) const override { return true; }
        void Execute(std::span<GameEntity* const> entities) override {
            trace += "players" + std::to_string(entities.size()) + " ";
        }
    };
    auto watcher = CreateSystem<Watcher>(contexts.game(), trace);
    Scribe a(trace, "A");
    systems = {watcher.get(), &a};
    // One object serves as both startable and resetable, so the trace shows its calls in relation
    // to the systems.
    Bootstrap& driver = Start({&service}, {&service});
    EXPECT_EQ(trace, "start initA ");

    driver.Pause(true);
    for (int i = 0; i < 3; i++) contexts.game().CreateEntity().isPlayer(true);
    EXPECT_EQ(Frame(), "");
    driver.Pause(false);
    EXPECT_EQ(Frame(), "players3 runA lateA cleanA gizmoA "); // handles the changes made during the pause

    driver.Pause(true);
    trace.clear();
    driver.Reset();
    // The resetables come first, then the usual start: services before systems.
    EXPECT_EQ(trace, "reset start initA ");
    EXPECT_EQ(contexts.game().Count(), 0);
    // The reset ended the pause, and the three destroyed players cause no reaction.
    EXPECT_EQ(Frame(), "runA lateA cleanA gizmoA ");
    GameEntity& player = contexts.game().CreateEntity();
    // Three players were created before the reset. Without starting the index again, this one
    // would get 3.
    EXPECT_EQ(player.CreationIndex(), 0);
    player.isPlayer(true);
    EXPECT_EQ(Frame(), "players1 runA lateA cleanA gizmoA ");
}

TEST_F(BootstrapTest, SystemsMayBeAddedAndRemovedWhileTheGameRuns) {
    Scribe a(trace, "A"), buff(trace, "Buff");
    systems = {&a};
    Start();
    IGameFeature& group = feature;
    // Goes in front of the scribe that is already in the group, so "runBuff" and "cleanBuff"
    // precede those of A.
    group.AddBefore<Scribe>(buff);
    EXPECT_EQ(Frame(0.02f),
              "fixedA lateFixedA runBuff runA lateA cleanBuff cleanA gizmoA "); // the fixed phases run separately
    group.Remove(buff);
    EXPECT_EQ(Frame(), "runA lateA cleanA gizmoA ");
}

TEST_F(BootstrapTest, CountdownsEndAtTheirEndTime) {
    // The clock stands at 1000.1 s, but countdowns are derived from the whole second 1000, so an
    // end at 1002 gives exactly 2.
    engine.clock.UtcNow(DateTimeOffset::FromUnixTimeMilliseconds(1'000'100).utc);
    DateTimeService dateTime(engine.clock);
    EngineTimeProvider time(engine.clock);
    TravelContext& travel = contexts.travel();
    auto toCountdown = CreateSystem<TimestampToCountdownSystem<TravelContext>>(travel, dateTime);
    CountdownSystem<TravelContext> countdown(travel, time);
    auto remove = CreateSystem<RemoveTimestampWithCountdownSystem<TravelContext>>(travel);
    DestroyedCleaner<TravelContext> cleaner(travel);
    Scribe late(trace, "");
    // The order matters. The time provider comes after the countdown, which therefore works with
    // the length of the previous frame. The scribe comes before the cleaner, so it still finds the
    // flagged entity.
    systems = {toCountdown.get(), &countdown, remove.get(), &time, &late, &cleaner};
    Start();

    TravelEntity& trip = travel.CreateEntity();
    trip.AddTimestamp(1002); // 2 s after the start of the present second
    TravelEntity& past = travel.CreateEntity();
    past.AddTimestamp(5);
    TravelEntity& flagged = travel.CreateEntity();
    flagged.AddCountdown(7);
    flagged.isDestroyed(true);
    bool untouched = false;
    // Read during the frame, because afterwards the entity has been destroyed and can no longer be
    // examined.
    late.act = [&] { untouched = flagged.hasCountdown() && flagged.countdown().CurrentTimeS == 7; };

    auto frame = [&](float seconds) {
        engine.Step(seconds);
        return trip.hasCountdown() ? trip.countdown().CurrentTimeS : -1;
    };
    EXPECT_FLOAT_EQ(frame(0.25f), 2); // there was no frame before the first one
    EXPECT_FALSE(past.hasCountdown() || past.hasTimestamp());
    EXPECT_TRUE(untouched);
    // Only the flagged entity is gone. The one whose time had already passed loses its components
    // but stays.
    EXPECT_EQ(travel.Count(), 2);
    // Each frame takes off the length of the one before: 2 - 0.25 = 1.75, and then 1.75 - 0.125 =
    // 1.625.
    EXPECT_FLOAT_EQ(frame(0.125f), 1.75f);
    EXPECT_FLOAT_EQ(frame(0.25f), 1.625f);
    // Moving the end from 1002 to 1001 must change the countdown that is already running.
    trip.ReplaceTimestamp(1001);
    frame(0.25f);
    EXPECT_LT(trip.countdown().CurrentTimeS, 1);
    // Less than 1 s is left, so five frames of 0.25 s are enough. The limit stops the loop if the
    // countdown never ends. Until then the timestamp must stay, as both are removed together.
    for (int i = 0; i < 5 && trip.hasCountdown(); i++) {
        EXPECT_TRUE(trip.hasTimestamp());
        frame(0.25f);
    }
    EXPECT_FALSE(trip.hasCountdown() || trip.hasTimestamp());
}

TEST_F(BootstrapTest, CountdownsContinueWhileTheGameIsSuspended) {
    engine.clock.UtcNow(DateTimeOffset::FromUnixTimeMilliseconds(1'000'000).utc);
    DateTimeService dateTime(engine.clock);
    EngineTimeProvider time(engine.clock);
    TravelContext& travel = contexts.travel();
    MissedTimeSystem<TravelContext> missed(travel, engine.clock);
    auto toCountdown = CreateSystem<TimestampToCountdownSystem<TravelContext>>(travel, dateTime);
    CountdownSystem<TravelContext> countdown(travel, time);
    systems = {&missed, toCountdown.get(), &countdown, &time};
    Start();
    auto left = [](const TravelEntity& entity) { return entity.countdown().CurrentTimeS; };

    TravelEntity &trip = travel.CreateEntity(), &late = travel.CreateEntity(), &wound = travel.CreateEntity();
    // The clock starts at 1000 s, so this end time leaves 1000 s, the same as the plain countdown
    // of `wound`.
    trip.AddTimestamp(2000);
    wound.AddCountdown(1000);
    engine.Step(0.25f);
    late.AddTimestamp(2000); // it began before the pause, and is first handled afterwards
    engine.clock.Miss(300);  // another window was in front
    engine.clock.Miss(100);
    engine.Step(0.25f);
    // The two absences add up: 1000 - 300 - 100 = 600.
    EXPECT_NEAR(left(trip), 600, 1);
    // This countdown is first derived when the missed 400 s have already passed, which gives 600.
    // Taking them off again would leave 200.
    EXPECT_NEAR(left(late), 600, 1);
    // One very long frame is treated as an absence too. The countdowns with an end time drop from
    // 600 to 400, while `wound` stays near 1000.
    engine.Step(200); // the device was asleep
    engine.Step(0.25f);
    EXPECT_NEAR(left(trip), 400, 2);
    EXPECT_NEAR(left(late), 400, 2);
    EXPECT_NEAR(left(wound), 1000, 2) << "a countdown without an end time has lost time too";
    engine.clock.Miss(100); // then the player closes the game without returning to it
    driver->End();
    // No frame follows the last absence, so `End` itself has to take it off: 400 - 100 = 300.
    EXPECT_NEAR(left(trip), 300, 2);
}

TEST_F(BootstrapTest, AContainerCreatesAndRunsAllSystems) {
    auto container = std::make_shared<Container>("game");
    container->Bind<Clock>().FromInstance(engine.clock);
    container->Bind<FrameLoop>().FromInstance(engine.loop);
    container->BindInterfacesTo<DateTimeService>().AsSingle();
    BindContexts(*container, contexts);
    container->Bind<Contexts>().FromInstance(contexts);
    BindCountdownSystems(*container);
    // The filter admits only the time provider. Installing it between the countdown systems and
    // the cleaners keeps the order that the countdowns rely on.
    GameEcsSystems::Install(*container, true,
                            [](const GameSystem& system) { return system.name == "EngineTimeProvider"; });
    BindDestroyedCleaners(*container, contexts);
    container->Bind<CustomFeature>().FromInstance(feature);
    container->BindInterfacesTo<Bootstrap>().AsSingle();
    container->Start(engine.clock, engine.loop);
    // Must be adjusted when the calls above bind more or fewer systems.
    EXPECT_EQ(container->ResolveAll<ISystem>().size(), 4u * 4 + 1 + 33);

    TravelEntity& trip = contexts.travel().CreateEntity();
    trip.AddCountdown(1);
    engine.Step(0.25f);
    EXPECT_FLOAT_EQ(trip.countdown().CurrentTimeS, 1); // the time of the last frame
    engine.Step(0.25f);
    EXPECT_FLOAT_EQ(trip.countdown().CurrentTimeS, 0.75f);
    trip.isDestroyed(true);
    engine.Step(0.25f);
    EXPECT_EQ(contexts.travel().Count(), 0);
    container->Dispose();
}

TEST_F(BootstrapTest, ALocationIsSetUpAsSoonAsItExists) {
    struct SetUp final : ALocationInitializeSystem {
        int count = 0;
        explicit SetUp(EnvironmentContext& environment) : ALocationInitializeSystem(environment) {}
        void InitializeLocation() override { count++; }
    } setUp(contexts.environment());
    // The three calls meet no environment, an environment without a location type, and a complete
    // one. Only the last may set up, so the count stays 0 until then.
    setUp.Initialize();
    contexts.environment().isEnvironment(true);
    setUp.Initialize();
    EXPECT_EQ(setUp.count, 0);
    contexts.environment().environmentEntity()->AddLocationType(ELocationType{});
    setUp.Initialize();
    EXPECT_EQ(setUp.count, 1);
}

} // namespace
