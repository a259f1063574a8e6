/*
 * Turns the open, back and root signals of one layer into calls on a window stack, and reports
 * what the stack does as signals on the same layer. The constructor wires the stack's callbacks;
 * no request is heard until Initialize subscribes.
 */
#include "ui/framework/windows_controller.h"

#include "engine/log/log.h"

#include <cxxabi.h>

namespace {

std::string ClassName(const IWindow& window) {
    // The demangled name is allocated with malloc, hence std::free. On failure it is null and the
    // class name becomes empty.
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(typeid(window).name(), nullptr, nullptr, nullptr), &std::free);
    std::string_view text = name ? name.get() : "";
    // Cuts off the namespace: "ui::ShopWindow" gives "ShopWindow". Without a colon, npos + 1 wraps
    // to 0 and the whole name stays.
    return std::string(text.substr(text.rfind(':') + 1));
}

} // namespace

IWindow* FindWindow(const std::vector<IWindow*>& windows, TypeId type, std::string_view name) {
    // Those who open a window by its class may know no more of it than its name.
    std::string wanted = type ? NameOf(type) : std::string(name);
    // A given type takes precedence over the name, and the first match wins.
    for (IWindow* window : windows)
        if ((type ? ClassName(*window) : window->Name()) == wanted) return window;
    Log::Error("[WindowsController] There is no window {0}", wanted);
    return nullptr;
}

WindowsController::WindowsController(SignalBus& bus, std::vector<IWindow*> windows, std::shared_ptr<WindowState> state, EWindowLayer layer)
    : bus_(bus), windows_(std::move(windows)), state_(std::move(state)), layer_(layer) {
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
            if (IWindow* window = FindWindow(windows_, signal.Type, signal.Name)) stack_.Open(*window);
        },
        layer_);
    subscriptions_ += bus_.Subscribe<SignalBackWindow>([this] { stack_.Back(); }, layer_);
    subscriptions_ += bus_.Subscribe<SignalOpenRootWindow>([this] { stack_.BackToRoot(); }, layer_);
}
