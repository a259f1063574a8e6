/*
 * Drives a WindowStack with small windows that remember the last state they were given, and
 * compares those states and the order of closing with what should be visible. Walk tries
 * combinations by recursion, while the other tests play one fixed scene each. The windows belong
 * to the tests and the stack keeps plain pointers, so a window must not be destroyed while the
 * stack still works with it. The last test gives a state straight to a controller, without a
 * stack.
 */
#include "engine/windows/window_stack.h"

#include <gtest/gtest.h>

namespace {

// Close puts back the initial state, so a closed window compares equal to one that was never
// opened.
struct TestWindow : IWindow {
    UiWindowState state = UiWindowState::NotActiveNotFocus;

    std::string Name() const override { return "test"; }
    void SetState(const UiWindowState& given) override { state = given; }
    void Close() override { state = UiWindowState::NotActiveNotFocus; }
    std::vector<IUiElement*> GetUiElements() const override { return {}; }
};
struct Full : TestWindow {};
struct FullNoneHidden : TestWindow, INoneHidden {};
struct PopUp : TestWindow, IPopUp {};
struct PopUpNoneHidden : TestWindow, IPopUp, INoneHidden {};
struct Detail : TestWindow, IPopUp, IAttached {};

std::unique_ptr<TestWindow> MakeWindow(int kind) {
    if (kind == 0) return std::make_unique<Full>();
    if (kind == 1) return std::make_unique<FullNoneHidden>();
    if (kind == 2) return std::make_unique<PopUp>();
    return std::make_unique<PopUpNoneHidden>();
}

/// Opens all combinations of windows above the open ones, and checks that each way back shows what was visible before.
/// Types from 4 on open a window again that is already open.
struct Walk {
    WindowStack stack;
    std::vector<std::unique_ptr<TestWindow>> windows;
    std::string path;

    // The states are in the order in which the windows were made, not in stack order, so two
    // snapshots are comparable as long as the same windows exist.
    std::vector<UiWindowState> Seen() const {
        std::vector<UiWindowState> states;
        for (auto& window : windows) states.push_back(window->state);
        return states;
    }
    void Deeper(int depth) {
        if (depth == 0) return;
        // Fixed for the whole loop, although `windows` grows inside it. With two known windows,
        // the kinds run from 0 to 5: four new windows, then 4 for the root and 5 for the other
        // one.
        size_t known = windows.size();
        for (size_t kind = 0; kind < 4 + known; kind++) {
            auto before = Seen();
            if (kind < 4) windows.push_back(MakeWindow(static_cast<int>(kind)));
            TestWindow& opened = kind < 4 ? *windows.back() : *windows[kind - 4];
            path += std::to_string(kind) + " ";
            stack.Open(opened);
            EXPECT_EQ(opened.state, UiWindowState::IsActiveAndFocus) << path;
            Deeper(depth - 1);
            stack.Back();
            // After `Back` the stack no longer points to a new window, so it can be destroyed.
            // This comes before the comparison, as `before` has no entry for it.
            windows.resize(known);
            ASSERT_EQ(Seen(), before) << path;
            // Each step is one digit and a space. From depth 5 with one root, the last level knows
            // at most 5 windows, so the kind never exceeds 8.
            path.resize(path.size() - 2);
        }
    }
};

TEST(WindowStack, GoingBackRestoresTheEarlierWindows) {
    for (int root : {0, 1}) {
        Walk walk;
        walk.windows.push_back(MakeWindow(root));
        walk.stack.Open(*walk.windows.back());
        walk.Deeper(5);
    }
}

TEST(WindowStack, PopUpsStayAboveTheirWindow) {
    WindowStack stack;
    Full hud, bag;
    PopUp question, warning;
    stack.Open(hud);
    stack.Open(question);
    EXPECT_EQ(hud.state, UiWindowState::IsActiveNotFocus);
    stack.Open(warning);
    EXPECT_EQ(question.state, UiWindowState::NotActiveNotFocus);
    stack.Open(bag);
    EXPECT_EQ(hud.state, UiWindowState::NotActiveNotFocus);
    EXPECT_EQ(warning.state, UiWindowState::NotActiveNotFocus);
    stack.Back();
    EXPECT_EQ(warning.state, UiWindowState::IsActiveAndFocus);
    EXPECT_EQ(hud.state, UiWindowState::IsActiveNotFocus);
    stack.BackToRoot();
    EXPECT_EQ(hud.state, UiWindowState::IsActiveAndFocus);
    stack.Reset();
    EXPECT_TRUE(stack.IsEmpty());
    EXPECT_EQ(hud.state, UiWindowState::NotActiveNotFocus);
}

/// When the page is shown, it opens the next window, such as after a repair that has finished in the meantime.
TEST(WindowStack, NoHiddenWindowAppearsWhileAllWindowsClose) {
    struct Page : Full {
        WindowStack* stack = nullptr;
        IWindow* next = nullptr;
        void SetState(const UiWindowState& given) override {
            Full::SetState(given);
            // `next` is already null when `Open` runs, so another active state given during that
            // call cannot open the window twice.
            if (given.IsActive && next) stack->Open(*std::exchange(next, nullptr));
        }
    };
    for (auto close : {&WindowStack::BackToRoot, &WindowStack::Reset}) {
        WindowStack stack;
        Full hud, end, next;
        Page page;
        std::vector<IWindow*> closed;
        stack.onClose = [&](IWindow& window) { closed.push_back(&window); };
        for (IWindow* window : std::initializer_list<IWindow*>{&hud, &page, &end}) stack.Open(*window);
        // Set after the opening, as the page becomes active there too and would open `next` at
        // once.
        page.stack = &stack;
        page.next = &next;
        (stack.*close)();
        // `next` is not in the list: the page must not become active on the way down, or it would
        // open that window.
        std::vector<IWindow*> all{&end, &page};
        if (close == &WindowStack::Reset) all.push_back(&hud);
        EXPECT_EQ(closed, all);
        EXPECT_EQ(hud.state.InFocus, close == &WindowStack::BackToRoot);
    }
}

TEST(WindowStack, AWindowClosesEvenBelowOthers) {
    WindowStack stack;
    Full hud, bag, end;
    PopUp offer, alert;
    Detail detail, deeper;
    std::vector<IWindow*> closed;
    stack.onClose = [&](IWindow& window) { closed.push_back(&window); };
    for (IWindow* window : std::initializer_list<IWindow*>{&hud, &bag, &detail, &deeper, &alert}) stack.Open(*window);

    stack.Close(bag); // windows attached to it close too
    // The attached windows go first, from the top down. `alert` lies above them but is not
    // attached, so it stays and now stands over `hud`.
    EXPECT_EQ(closed, (std::vector<IWindow*>{&deeper, &detail, &bag}));
    EXPECT_EQ(stack.Windows(), (std::vector<IWindow*>{&alert, &hud}));
    EXPECT_EQ(hud.state, UiWindowState::IsActiveNotFocus);
    EXPECT_EQ(alert.state, UiWindowState::IsActiveAndFocus);

    stack.Open(offer);
    stack.Open(end);
    stack.Close(offer);
    EXPECT_EQ(end.state, UiWindowState::IsActiveAndFocus);
    stack.Close(offer); // closed a second time
    EXPECT_EQ(stack.Windows(), (std::vector<IWindow*>{&end, &alert, &hud}));
    stack.Back();
    EXPECT_EQ(alert.state, UiWindowState::IsActiveAndFocus);
    EXPECT_EQ(hud.state, UiWindowState::IsActiveNotFocus);
}

// OnShow takes the window away and processes the state once more from within the first pass. The
// outer pass must not bring the focus back afterwards.
TEST(UiController, AWindowThatClosesAsItAppearsHasNoFocus) {
    struct Page final : NoViewController {
        Full window;
        void OnShow() override {
            Forget(&window);
            ProcessState();
        }
    } page;
    page.SetState({true, true, 0, &page.window});
    page.ProcessState();
    EXPECT_FALSE(page.IsActive() || page.InFocus());
}

} // namespace
