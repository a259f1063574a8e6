// Signals that open and close windows; there is no other way. Each layer has its own copy of every signal.
#pragma once

#include "engine/data/enums.h"
#include "engine/signals/signal_bus.h"

struct IWindow;

/// Local: the windows of the running scene. Project: windows that stay when scenes change.
ENUM(EWindowLayer, Local, Project)

struct SignalOpenWindow {
    TypeId Type = nullptr; // takes precedence over the name
    std::string Name;
};
/// Closes one window and everything attached to it, wherever it is in the stack. If no window is named, closes the top
/// one.
struct SignalBackWindow {
    IWindow* Window = nullptr;
    TypeId Type = nullptr;
};
/// Closes everything above the lowest window.
struct SignalOpenRootWindow {};

/// A window was opened.
struct SignalShowWindow {
    IWindow* Window;
};
/// A window is now on top, because it was opened or uncovered.
struct SignalActiveWindow {
    IWindow* Window;
};
/// Follows each `SignalActiveWindow`.
struct SignalFocusWindow {
    IWindow* Window;
};
/// A window was closed.
struct SignalCloseWindow {
    IWindow* Window;
};

/// Classes of windows that code opens or closes. At the start, the game checks that all of them exist.
inline std::vector<TypeId>& WindowsAskedFor() {
    static std::vector<TypeId> types;
    return types;
}
template <class T>
inline const TypeId WindowAskedFor = WindowsAskedFor().emplace_back(IdOf<T>);

/// A forward declaration of `T` is enough.
template <class T>
void OpenWindow(SignalBus& bus, EWindowLayer layer) {
    bus.Fire(SignalOpenWindow{WindowAskedFor<T>, {}}, layer);
}
inline void OpenWindow(SignalBus& bus, TypeId type, EWindowLayer layer) { bus.Fire(SignalOpenWindow{type, {}}, layer); }
inline void OpenWindow(SignalBus& bus, std::string name, EWindowLayer layer) {
    bus.Fire(SignalOpenWindow{nullptr, std::move(name)}, layer);
}
inline void BackWindow(SignalBus& bus, EWindowLayer layer) { bus.Fire(SignalBackWindow(), layer); }
/// For code outside the window. The window's own controllers use their `CloseWindow`.
template <class T>
void CloseWindow(SignalBus& bus, EWindowLayer layer) {
    bus.Fire(SignalBackWindow{nullptr, WindowAskedFor<T>}, layer);
}
