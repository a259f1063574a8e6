// The tutorial's overlays. They are above all other windows and have their own stack.
#pragma once

#include "engine/windows/windows_controller.h"

class ITutorialWindow : public virtual IWindow {
public:
    using Interfaces = TypeList<ITutorialWindow>;
};
// Interfaces lists ITutorialWindow, the type of which TutorialWindowController takes a list in its
// constructor.
class TutorialWindowBase : public WindowBase, public ITutorialWindow {
public:
    using Interfaces = TypeList<ITutorialWindow>;
};

// Describes the window to open by its type or its name. OpenTutorialWindow fills in just the type.
struct SignalOpenTutorialWindow {
    TypeId Type = nullptr;
    std::string Name;
};
struct SignalBackTutorialWindow {};

template <class T>
void OpenTutorialWindow(SignalBus& bus) {
    bus.Fire(SignalOpenTutorialWindow{IdOf<T>, {}});
}
inline void BackTutorialWindow(SignalBus& bus) { bus.Fire(SignalBackTutorialWindow()); }

struct ITutorialWindowController : IWindowsController {
    using Interfaces = TypeList<ITutorialWindowController>;
};

// Has an effect on signals between Initialize and Dispose; one fired earlier or later opens
// nothing here.
class TutorialWindowController final : public Implements<ITutorialWindowController, IInitializable, IDisposable> {
public:
    TutorialWindowController(SignalBus& bus, std::vector<ITutorialWindow*> windows)
        : bus_(bus), windows_(windows.begin(), windows.end()) {}

    void Initialize() override;
    // The callbacks hold a pointer to this controller, so they must be gone before it is.
    void Dispose() override { subscriptions_.Clear(); }
    // Returns the windows on the stack, not the candidates in windows_.
    std::vector<IWindow*> Windows() const override { return stack_.Windows(); }
    void Reset() override { stack_.Reset(); }

private:
    SignalBus& bus_;
    // The windows that a signal can open. They are not owned here.
    std::vector<IWindow*> windows_;
    WindowStack stack_;
    Subscriptions subscriptions_;
};
