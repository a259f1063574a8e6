// The match mode, and helpers to bind services and systems for one mode only.
#pragma once

#include "engine/container/container.h"
#include "engine/files/player_prefs.h"
#include "engine/interface.h"
#include "model/game_ecs_systems.h"
#include "model/records/match_mode.h"

/// The menu sets the mode before each match. The mode is kept when the program ends.
struct IMatchModeService : Interface {
    virtual EMatchMode CurrentMode() const = 0;
    virtual void SetMode(EMatchMode mode) = 0;
};

class MatchModeService final : public Implements<IMatchModeService> {
public:
    explicit MatchModeService(IPlayerPrefsManager& playerPrefs) : playerPrefs_(playerPrefs) {}
    EMatchMode CurrentMode() const override;
    void SetMode(EMatchMode mode) override;

private:
    IPlayerPrefsManager& playerPrefs_;
};

/// Makes a binding valid in one mode only. The mode is checked at each injection.
/// `WhenRegular(container.Bind<IWavesBase, RegularBase>())`
template <class T>
Binder<T> WhenMode(Binder<T> binder, EMatchMode mode) {
    binder.When([mode](const InjectContext& context) {
        return context.container.Resolve<IMatchModeService>().CurrentMode() == mode;
    });
    return binder;
}
template <class T>
Binder<T> WhenRegular(Binder<T> binder) {
    return WhenMode(binder, EMatchMode::Regular);
}
template <class T>
Binder<T> WhenWaves(Binder<T> binder) {
    return WhenMode(binder, EMatchMode::Waves);
}

/// Binds all interfaces of the class for this mode.
template <class TRegular, class TWaves>
AnyBinder BindInterfacesMatchMode(Container& container, EMatchMode mode) {
    if (mode == EMatchMode::Waves) return container.BindInterfacesTo<TWaves>();
    return container.BindInterfacesTo<TRegular>();
}

/// Whether a system takes part in a match of this mode. Used as the gate for `GameEcsSystems::Install`.
bool TakesPart(const GameSystem& system, EMatchMode mode);
