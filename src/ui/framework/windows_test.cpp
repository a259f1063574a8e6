/*
 * Drives windows, the pause service and linked views through an engine, and checks what they did
 * and in which order. The fixture builds a container with the window controller and the UI signals
 * of the Local layer, and the tests then fire signals or change entities. Test controllers, views
 * and a bootstrap append words to one shared string, which is compared with the expected sequence.
 * Tests clear that string between phases, so an expectation covers what happened since the last
 * clearing.
 */
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/windows/bind_ui.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game_ecs_systems.h"
#include "model/records/reward_vo.h"
#include "model/signals/progress.h"
#include "model/systems/bootstrap.h"
#include "ui/framework/linkable_ui_view.h"
#include "ui/framework/pausing_windows.h"
#include "ui/tutorial/tutorial_windows.h"

#include <gtest/gtest.h>

namespace {

// Outlives the single tests, so the fixture clears it before it builds anything. Words end with a
// space, which the expected strings must contain too.
std::string trace;

class PanelView final : public UiView {};
REGISTER_COMPONENT(PanelView)

template <int N>
class PanelController final : public UiController<PanelView> {
    void OnShow() override { trace += std::to_string(N) + " shown "; }
    void OnHide() override { trace += std::to_string(N) + " hidden "; }
    void OnHasFocus(bool focus) override { trace += std::to_string(N) + (focus ? " focus " : " blur "); }
};

class BagWindow final : public WindowBase {
public:
    std::string Name() const override { return "Bag"; }
    void AddControllers() override { AddController<PanelController<1>>(); }
};
// Has no controllers and so leaves no words of its own. What it does to the bag window below it is
// what shows in the trace.
class QuestionWindow final : public WindowBase, public IPopUp {
public:
    std::string Name() const override { return "Question"; }
    void AddControllers() override {}
};

struct WindowsTest : testing::Test {
    Engine engine;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");

    WindowsTest() {
        trace.clear();
        container->BindInterfacesAndSelfTo<SignalBus>().AsSingle();
        BindWindowsController(*container, EWindowLayer::Local);
        BindUiSignals(*container, EWindowLayer::Local);
        container->BindInterfacesAndSelfTo<PanelController<1>>().AsSingle();
        // The scene object owns the view. The shared pointer therefore gets a deleter that does
        // nothing, otherwise the view would be destroyed twice.
        container->BindInterfacesAndSelfTo<PanelView>().FromInstance(
            std::shared_ptr<PanelView>(&engine.scenes.Create("Panel").Add<PanelView>(), [](auto*) {}));
        container->BindInterfacesAndSelfTo<BagWindow>().AsSingle();
        container->BindInterfacesAndSelfTo<QuestionWindow>().AsSingle();
        container->Start(engine.clock, engine.loop);
        engine.Step(0.01f);
    }
};

TEST_F(WindowsTest, SignalsControlTheWindowsOfTheirLayer) {
    SignalBus& bus = container->Resolve<SignalBus>();
    // Puts the close signal into the same string as the controller's callbacks, so that their
    // relative order can be checked.
    auto closed = bus.Subscribe<SignalCloseWindow>(
        [](const SignalCloseWindow& signal) { trace += signal.Window->Name() + " closed "; }, EWindowLayer::Local);
    OpenWindow<BagWindow>(bus, EWindowLayer::Local);
    // No engine step lies between the signal and this check, so the window must open while the
    // signal is being fired.
    EXPECT_EQ(trace, "1 shown 1 focus ");
    trace.clear();
    OpenWindow(bus, "Question", EWindowLayer::Local);
    // A pop-up takes the focus but does not hide the window below it: there is "blur" and no
    // "hidden".
    EXPECT_EQ(trace, "1 blur ");
    EXPECT_EQ(container->Resolve<IWindowState>().CurrentWindowName(), "Question");
    trace.clear();
    BackWindow(bus, EWindowLayer::Local);
    BackWindow(bus, EWindowLayer::Local);
    // The first step back closes the pop-up, and the bag regains the focus after that. The second
    // hides the bag, then takes its focus, and reports it as closed last.
    EXPECT_EQ(trace, "Question closed 1 focus 1 hidden 1 blur Bag closed ");
    EXPECT_TRUE(container->Resolve<IWindowsController>().Windows().empty());
}

TEST_F(WindowsTest, TheGameContinuesWhenNothingPausesIt) {
    // Takes the place of the match's bootstrap. Only Pause leaves words, because it is the call
    // that the pause service is expected to make.
    struct Driver final : IBootstrap {
        void End() override {}
        void Initialize() override {}
        void Dispose() override {}
        void Reset() override {}
        void Pause(bool isPaused) override { trace += isPaused ? "halt " : "go "; }
        bool IsInitialized() const override { return true; }
        bool IsInFirstRun() const override { return false; }
    };
    // A child of the fixture's container, with its own pause signal and game state service.
    auto match = std::make_shared<Container>("match", container);
    DeclareSignals<SignalPause>(*match);
    match->Bind<IBootstrap>().FromInstance(std::make_shared<Driver>());
    Contexts contexts;
    BindContexts(*match, contexts);
    match->Bind<RewardDebts>().AsSingle();
    match->Bind<Timers>().FromInstance(engine.timers);
    match->Bind<Clock>().FromInstance(engine.clock);
    match->BindInterfacesTo<GameStateService>().AsSingle();
    match->Start(engine.clock, engine.loop);
    engine.Step(0.01f);
    trace.clear();
    // Not 1, so that the test can tell restoring the earlier speed from resetting it to normal.
    engine.clock.TimeScale(2);
    for (bool pause : {true, true, false, false, false, true}) {
        match->Resolve<SignalBus>().Fire(SignalPause{pause});
        trace += Format("{0} ", engine.clock.TimeScale());
    }
    // Pauses are counted. The second pause adds no "halt", and the first resume leaves the scale
    // at 0 because one pause is still open. The second resume gives "go 2". The third is surplus
    // and must not push the count below zero, otherwise the last pause would not halt at once.
    EXPECT_EQ(trace, "halt 0 0 0 go 2 go 2 halt 0 ");

    // Closes the pause left open by the loop, so that the next part starts with a running game.
    match->Resolve<SignalBus>().Fire(SignalPause{false});
    trace.clear();
    auto& reward = contexts.action().CreateEntity();
    // An unclaimed reward holds up the pause: the signal is accepted, but "halt" comes in a step
    // after this entity is gone.
    reward.AddClaimReward({}, {});
    match->Resolve<SignalBus>().Fire(SignalPause{true});
    engine.Step(0.01f);
    EXPECT_EQ(trace, "") << "paused before the player had the reward";
    reward.Destroy();
    engine.Step(0.01f);
    EXPECT_EQ(trace, "halt ");
    // The reverse case: a reward that arrives during a pause lets the game run until it is
    // destroyed. The pause then returns without a new signal.
    auto& bought = contexts.action().CreateEntity();
    bought.AddClaimReward({}, {});
    engine.Step(0.01f);
    EXPECT_EQ(trace, "halt go ") << "still paused when the purchase arrived";
    bought.Destroy();
    engine.Step(0.01f);
    EXPECT_EQ(trace, "halt go halt ");
    // The match ends while it is paused. The engine's clock outlives it, so the speed of 2 must
    // come back here.
    match->Dispose();
    EXPECT_EQ(engine.clock.TimeScale(), 2) << "the clock has kept the speed of the pause";
}

class HealthView final : public LinkableUiView<AttributeEntity> {
public:
    void Reset() override { trace += "reset "; }
    void Listen(AttributeEntity&) override { trace += "listen "; }
    void Unlisten(AttributeEntity&) override { trace += "unlisten "; }
};

TEST_F(WindowsTest, ALinkedViewReleasesItsEntity) {
    AttributeContext context;
    HealthView& view = engine.scenes.Create("Health").Add<HealthView>();
    AttributeEntity& first = context.CreateEntity();
    view.Link(first);
    // The entity goes before the view is unlinked. The view must then reset once and must not call
    // Unlisten on an entity that no longer exists.
    first.Destroy();
    view.Unlink();
    EXPECT_EQ(trace, "listen reset ");
    trace.clear();
    AttributeEntity& second = context.CreateEntity();
    view.Link(second);
    // Now the view goes first. It must stop listening while the entity still lives, and the later
    // destruction of the entity must not reach it.
    view.GetObject().Destroy();
    engine.Step(0.01f);
    EXPECT_EQ(trace, "listen unlisten ");
    second.Destroy();
    EXPECT_EQ(trace, "listen unlisten ");
}

} // namespace
