#include "ui/framework/pausing_windows.h"
#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "engine/windows/windows_controller.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/progress.h"
#include "model/systems/bootstrap.h"

void GameStateService::Initialize() {
    subscription_ = bus_.Subscribe<SignalPause>([this](const SignalPause& signal) {
        pausing_ = std::max(0, pausing_ + (signal.IsPaused ? 1 : -1));
        settling_.End();
        if (pausing_ > 0) HaltOnceWhole();
        else Halt(false);
    });
}

/// Waits until all rewards have reached the player, because the player may leave the game during the pause. This
/// includes purchases that arrive during the pause.
void GameStateService::HaltOnceWhole() {
    auto look = [this, hasArrived = AllArrived(debts_)]() mutable {
        if (bool halts = hasArrived(); halts != speed_.has_value()) Halt(halts);
    };
    look();
    settling_ = timers_.Every(1, look, TimeIn::Frames);
}

void GameStateService::Dispose() {
    subscription_.End();
    settling_.End();
    Halt(false); // otherwise the clock would stand still after the match too
}

void GameStateService::Halt(bool halts) {
    bootstrap_.Pause(halts);
    if (halts == speed_.has_value()) return;
    if (halts) speed_ = clock_.TimeScale();
    clock_.TimeScale(halts ? 0 : *speed_);
    if (!halts) speed_.reset();
}

namespace {

/// The HUD is a window too, the lowest one. Questions of the program itself, such as whether to buy something, are in a
/// higher layer, whose lowest window is "Empty".
struct WindowChangedSystem final : ISystem, IInitializable {
    using Interfaces = TypeList<ISystem, IInitializable>;

    void Initialize() override {
        subscriptions_ += bus_.Subscribe<SignalActiveWindow>([this] { Tell(); }, EWindowLayer::Local);
        subscriptions_ += bus_.Subscribe<SignalActiveWindow>(
            [this](const SignalActiveWindow& active) {
                isAsked_ = active.Window->Name() != "Empty";
                Tell();
            },
            EWindowLayer::Project);
    }

    void Tell() {
        auto windows = windows_.Windows();
        bool isOpen = windows.size() > 1 && !dynamic_cast<IWatched*>(windows.front());
        game_.isWindowOpened(isAsked_ || isOpen);
    }

    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
    IWindowsController& windows_ = Need();
    Subscriptions subscriptions_;
    bool isAsked_ = false;
};
REGISTER_GAME_SYSTEM(WindowChangedSystem)

} // namespace

REGISTER_SERVICE(GameStateService)
