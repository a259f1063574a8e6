/*
 * Makes sure that the HUD of the current match is open whenever no other window is. Late in each
 * tick it looks at the list of windows and opens the HUD if the list is empty. A revival signal
 * takes the same way and is then passed on to the signal bus.
 */
#include "ui/hud/open_hud_service.h"

#include "engine/container/named_services.h"
#include "engine/windows/windows_controller.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "model/systems/command_system.h"
#include "player/progress/point_settings.h"

struct GameHudWindow;
struct WavesGameHudWindow;

namespace {

/// Opens the HUD again when the last window has closed, so that there is always a window.
struct OpenHudService final : Implements<IOpenHudService, ILateTickable> {
    void OpenGameHud() override {
        // A HUD that is already open is left alone, so both callers may ask at any time without
        // opening a second one.
        if (std::ranges::any_of(windows_.Windows(), [](IWindow* window) { return window->Name() == "Gameplay"; }))
            return;
        // Each match mode binds its own HUD.
        if (container_.HasBinding<GameHudWindow>()) OpenWindow<GameHudWindow>(bus_, EWindowLayer::Local);
        if (container_.HasBinding<WavesGameHudWindow>()) OpenWindow<WavesGameHudWindow>(bus_, EWindowLayer::Local);
    }
    void LateTick() override {
        if (windows_.Windows().empty()) OpenGameHud();
    }

    Container& container_ = Need();
    IWindowsController& windows_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_SERVICE(OpenHudService)

using M = SignalMatcher;

struct SignalReviveSystem final : ACommandSystem<M::SignalRevive> {
    void CarryOut(SignalEntity&) override {
        // The HUD is requested before the listeners on the bus hear of the revival.
        hud_.OpenGameHud();
        bus_.Fire(SignalRevive());
    }

    SignalBus& bus_ = Need();
    IOpenHudService& hud_ = Need();
};
REGISTER_GAME_SYSTEM(SignalReviveSystem)

} // namespace
