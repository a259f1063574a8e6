// Opens and closes the windows of one layer when signals ask for it.
#pragma once

#include "engine/interface.h"
#include "engine/signals/windows.h"
#include "engine/windows/window_stack.h"

struct IWindowsController : Interface {
    using Interfaces = TypeList<IWindowsController>;
    /// All open windows, the top one first.
    virtual std::vector<IWindow*> Windows() const = 0;
    virtual void Reset() = 0;
};

bool IsOpen(const IWindowsController& windows, TypeId type);
/// Whether the window is open, even if others cover it. A forward declaration of `T` is enough.
template <class T>
bool IsOpen(const IWindowsController& windows) {
    return IsOpen(windows, WindowAskedFor<T>);
}

/// The name of the window that was last on top. It stays when the last window closes.
struct IWindowState : Interface {
    virtual const std::string& CurrentWindowName() const = 0;
};

class WindowState final : public Implements<IWindowState> {
public:
    const std::string& CurrentWindowName() const override { return name_; }
    void CurrentWindowName(std::string name) { name_ = std::move(name); }

private:
    std::string name_;
};

class WindowsController final : public Implements<IWindowsController, IInitializable, IDisposable> {
public:
    WindowsController(std::shared_ptr<WindowState> state, EWindowLayer layer);

    void Initialize() override;
    void Dispose() override { subscriptions_.Clear(); }
    std::vector<IWindow*> Windows() const override { return stack_.Windows(); }
    void Reset() override { stack_.Reset(); }

private:
    SignalBus& bus_ = Need();
    std::vector<IWindow*> windows_ = Need();
    std::shared_ptr<WindowState> state_;
    EWindowLayer layer_;
    WindowStack stack_;
    Subscriptions subscriptions_;
};

/// Finds a window by `type`, or by `name` if `type` is null. Returns null if there is no such window.
IWindow* FindWindow(const std::vector<IWindow*>& windows, TypeId type, std::string_view name);
