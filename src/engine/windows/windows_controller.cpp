/*
 * Joins the signal bus to a WindowStack: signals of its layer open and close windows, and the
 * stack's callbacks send signals to the same layer and store the name of the top window. The
 * constructor sets the callbacks, but no request is heard until Initialize subscribes. The
 * subscriptions last until Dispose clears them.
 */
#include "engine/windows/windows_controller.h"

#include "engine/ecs/system.h"
#include "engine/log/log.h"

/// Compares names, as code that opens a window may have only a forward declaration of its class.
static bool IsOfClass(const IWindow& window, TypeId type) { return NameOf(typeid(window)) == NameOf(type); }

bool IsOpen(const IWindowsController& windows, TypeId type) {
    return std::ranges::any_of(windows.Windows(), [type](IWindow* window) { return IsOfClass(*window, type); });
}

IWindow* FindWindow(const std::vector<IWindow*>& windows, TypeId type, std::string_view name) {
    auto found = std::ranges::find_if(
        windows, [&](IWindow* window) { return type ? IsOfClass(*window, type) : window->Name() == name; });
    if (found != windows.end()) return *found;
    Log::Error("[WindowsController] There is no window {0}", type ? NameOf(type) : name);
    return nullptr;
}

WindowsController::WindowsController(std::shared_ptr<WindowState> state, EWindowLayer layer)
    : state_(std::move(state)), layer_(layer) {
    stack_.onName = [this](IWindow& window) { state_->CurrentWindowName(window.Name()); };
    stack_.onShow = [this](IWindow& window) { bus_.Fire(SignalShowWindow{&window}, layer_); };
    stack_.onActive = [this](IWindow& window) {
        bus_.Fire(SignalActiveWindow{&window}, layer_);
        bus_.Fire(SignalFocusWindow{&window}, layer_);
    };
    stack_.onClose = [this](IWindow& window) { bus_.Fire(SignalCloseWindow{&window}, layer_); };
}

void WindowsController::Initialize() {
    subscriptions_ += bus_.Subscribe<SignalOpenWindow>(
        [this](const SignalOpenWindow& signal) {
            // An unknown window has been logged by FindWindow, and the signal has no further
            // effect.
            if (IWindow* window = FindWindow(windows_, signal.Type, signal.Name)) stack_.Open(*window);
        },
        layer_);
    subscriptions_ += bus_.Subscribe<SignalBackWindow>(
        [this](const SignalBackWindow& signal) {
            if (!signal.Window && !signal.Type) return stack_.Back();
            // The list is a copy with the top window first, so the stack may change inside the
            // loop, and of two windows of the same type the upper one closes.
            for (IWindow* window : stack_.Windows())
                if (signal.Window ? window == signal.Window : IsOfClass(*window, signal.Type))
                    return stack_.Close(*window);
        },
        layer_);
    subscriptions_ += bus_.Subscribe<SignalOpenRootWindow>([this] { stack_.BackToRoot(); }, layer_);
}
