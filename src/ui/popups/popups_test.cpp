/*
 * Checks the alert and confirmation popups through the same path the game uses: signals go over a
 * bus, windows open in the project layer, and clicks are imitated with onClick.Notify. The fixture
 * binds the bus, the windows and the views in a container, starts it and steps the engine once.
 * Each test then compares the state of the view and the effects of the callbacks.
 */
#include "engine/engine.h"
#include "engine/signals/declare_signals.h"
#include "engine/windows/bind_ui.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "ui/popups/popups.h"

#include <gtest/gtest.h>

namespace {

struct PopupsTest : testing::Test {
    // Declared before the container, so it is destroyed after it; the container holds only
    // non-owning pointers to the engine.
    Engine engine;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");
    SignalBus* bus;

    PopupsTest() {
        SceneObject& canvas = engine.scenes.Instantiate("ui/ProjectCanvas");
        // The deleter does nothing, because the engine is a member of the fixture and must not be
        // deleted through a shared pointer.
        container->Bind<Engine>().FromInstance(std::shared_ptr<Engine>(&engine, [](auto*) {}));
        container->Bind<Scenes>().FromInstance(std::shared_ptr<Scenes>(&engine.scenes, [](auto*) {}));
        container->BindInterfacesAndSelfTo<SignalBus>().AsSingle();
        BindWindowsController(*container, EWindowLayer::Project);
        BindUiSignals(*container, EWindowLayer::Project);
        DeclareSignals<SignalAlert, SignalConfirmation, SignalPause>(*container);
        BindUiView<AlertController, AlertView>(*container, "ui/AlertView", &canvas);
        BindUiView<ConfirmationViewController, ConfirmationView>(*container, "ui/ConfirmationView", &canvas);
        container->BindInterfacesAndSelfTo<AlertWindow>().AsSingle();
        container->BindInterfacesAndSelfTo<ConfirmationWindow>().AsSingle();
        container->Start(engine.clock, engine.loop);
        // Resolved from the same container, so the tests fire on the bus that the controllers
        // listen to.
        bus = &container->Resolve<SignalBus>();
        engine.Step(0.02f);
    }
};

// The first question is dismissed through CloseArea, and a click on the confirm button afterwards
// must find nothing to run, so done stays 0. The second question is confirmed with two clicks; the
// first empties the stored question, so done ends at 1 and not 2.
TEST_F(PopupsTest, AConfirmedActionRunsOnce) {
    int done = 0;
    auto ask = [&] {
        // No CancelAction is given, so dismissing this question also covers the case of an empty
        // action.
        bus->Fire(SignalConfirmation{"Sure?", [&] { done++; }, SignalConfirmation::Color::Red});
        OpenWindow<ConfirmationWindow>(*bus, EWindowLayer::Project);
    };
    auto& view = container->Resolve<ConfirmationView>();
    ask();
    EXPECT_TRUE(view.IsShow());
    EXPECT_TRUE(view.ImageRedButton->GetObject().ActiveSelf());
    EXPECT_FALSE(view.ImageGreenButton->GetObject().ActiveSelf());
    view.CloseArea->onClick.Notify();
    EXPECT_FALSE(view.IsShow());
    view.ConfirmButton->onClick.Notify();
    EXPECT_EQ(done, 0);
    ask();
    view.ConfirmButton->onClick.Notify();
    view.ConfirmButton->onClick.Notify();
    EXPECT_EQ(done, 1);
}

/// The code that asks always waits for an answer.
TEST_F(PopupsTest, EveryQuestionGetsAnAnswerEvenIfItIsClosed) {
    std::string answers;
    auto ask = [&](std::string name) {
        // The name is captured by copy, because the callbacks run after ask has returned.
        bus->Fire(SignalConfirmation{.Message = name,
                                     .ExecuteAction = [&answers, name] { answers += name + " yes;"; },
                                     .CancelAction = [&answers, name] { answers += name + " no;"; }});
        OpenWindow<ConfirmationWindow>(*bus, EWindowLayer::Project);
    };
    auto& view = container->Resolve<ConfirmationView>();
    ask("first");
    ask("second");
    // The exchange also empties the record, so the next check sees only later answers.
    EXPECT_EQ(std::exchange(answers, ""), "first no;") << "the second question has not cancelled the first";
    view.ConfirmButton->onClick.Notify();
    EXPECT_EQ(std::exchange(answers, ""), "second yes;");
    EXPECT_FALSE(view.IsShow()) << "the window is still open, because it was opened twice";
    ask("third");
    // Closes without a button, so the answer has to come through the controller's subscription to
    // SignalCloseWindow.
    CloseWindow<ConfirmationWindow>(*bus, EWindowLayer::Project); // as on the way to the menu
    EXPECT_EQ(answers, "third no;");
}

// Both alerts are fired before the window opens, which works because the handler writes to the
// view whether or not it is shown.
TEST_F(PopupsTest, OnlyTheLastAlertIsShown) {
    bus->Fire(SignalAlert{"First"});
    bus->Fire(SignalAlert{"Second"});
    OpenWindow<AlertWindow>(*bus, EWindowLayer::Project);
    auto& view = container->Resolve<AlertView>();
    EXPECT_EQ(view.Message->Plain(), "Second");
    view.CloseButton->onClick.Notify();
    EXPECT_FALSE(view.IsShow());
}

} // namespace
