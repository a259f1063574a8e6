// Which mode is played, and what follows for those who bind services and systems.
#pragma once

#include "engine/container/container.h"
#include "engine/files/player_prefs.h"
#include "model/game_ecs_systems.h"
#include "model/records/match_mode.h"

/// The menu sets the mode before each match. It outlives the program.
class IMatchModeService {
public:
    virtual ~IMatchModeService() = default;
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

/// `WhenRegular(container.Bind<IWavesBase, RegularBase>())` counts in one mode only, which is asked at each injection.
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

/// All interfaces of the class that belongs to the mode.
template <class TRegular, class TWaves>
AnyBinder BindInterfacesMatchMode(Container& container, EMatchMode mode) {
    if (mode == EMatchMode::Waves) return container.BindInterfacesTo<TWaves>();
    return container.BindInterfacesTo<TRegular>();
}

/// The gate for `GameEcsSystems::Install`: whether a system takes part in a match of this mode.
bool TakesPart(const GameSystem& system, EMatchMode mode);
