// Windows are opened and closed by signals alone. Each layer has its own copy of every signal.
#pragma once

#include "engine/data/enums.h"
#include "engine/signals/signal_bus.h"

class IWindow;

/// The windows of the running scene, and those that live across scenes.
ENUM(EWindowLayer, Local, Project)

struct SignalOpenWindow {
    TypeId Type = nullptr; // goes before the name
    std::string Name;
};
/// Closes one window and what is about it, wherever it lies; the top one if it says nothing.
struct SignalBackWindow {
    IWindow* Window = nullptr;
    TypeId Type = nullptr;
};
/// Closes everything above the lowest window.
struct SignalOpenRootWindow {};

struct SignalShowWindow {
    IWindow* Window;
}; // was opened
struct SignalActiveWindow {
    IWindow* Window;
}; // is the top one now, opened or come back to
struct SignalFocusWindow {
    IWindow* Window;
};
struct SignalCloseWindow {
    IWindow* Window;
};

/// The classes that somebody opens or closes. The game begins only if all of them are windows.
inline std::vector<TypeId>& WindowsAskedFor() {
    static std::vector<TypeId> types;
    return types;
}
template <class T>
inline const TypeId WindowAskedFor = WindowsAskedFor().emplace_back(IdOf<T>);

/// `T` needs to be declared only, by those who must not know the window's class.
template <class T>
void OpenWindow(SignalBus& bus, EWindowLayer layer) {
    bus.Fire(SignalOpenWindow{WindowAskedFor<T>, {}}, layer);
}
inline void OpenWindow(SignalBus& bus, TypeId type, EWindowLayer layer) { bus.Fire(SignalOpenWindow{type, {}}, layer); }
inline void OpenWindow(SignalBus& bus, std::string name, EWindowLayer layer) {
    bus.Fire(SignalOpenWindow{nullptr, std::move(name)}, layer);
}
inline void BackWindow(SignalBus& bus, EWindowLayer layer) { bus.Fire(SignalBackWindow(), layer); }
/// For those who are no part of it; its controllers have a `CloseWindow` of their own.
template <class T>
void CloseWindow(SignalBus& bus, EWindowLayer layer) {
    bus.Fire(SignalBackWindow{nullptr, WindowAskedFor<T>}, layer);
}
