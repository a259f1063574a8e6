/*
 * Binds the window controller of a layer, the state it shares with others, and the signals of that
 * layer.
 */
#include "engine/windows/bind_ui.h"

REGISTER_COMPONENT(WindowLayerInstaller)

void BindWindowsController(Container& container, EWindowLayer layer) {
    // One object for both uses: the controller gets it as an argument, and others get it from the
    // container.
    auto state = std::make_shared<WindowState>();
    container.BindInterfacesTo<WindowsController>()
        .AsSingle()
        .WithArguments(state, layer)
        .NeedsAll<IWindow>()
        .InitOrder(-1000)
        .NonLazy();
    container.BindInterfacesTo<WindowState>().FromInstance(state);
}

void BindUiSignals(Container& container, EWindowLayer layer) {
    DeclareSignals<SignalOpenWindow, SignalOpenRootWindow, SignalBackWindow>(container, {.id = layer});
    // Unlike the requests above, these may be sent while nobody listens.
    DeclareSignals<SignalShowWindow, SignalActiveWindow, SignalFocusWindow, SignalCloseWindow>(
        container, {.id = layer, .subscriberNeeded = false});
}

void WindowLayerInstaller::InstallBindings(Container& container) {
    BindWindowsController(container, windowLayer);
    BindUiSignals(container, windowLayer);
}
