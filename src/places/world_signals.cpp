// The start of the game, blows, places, and the windows of what the player uses.
#include "engine/log/log.h"
#include "engine/windows/ui_initializable.h"
#include "model/attribute.h"
#include "model/components/constructions_map.h"
#include "model/components/standard.h"
#include "model/components/wave_mode_stats.h"
#include "model/container.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/match_mode.h"
#include "model/records/wave_mode_stats.h"
#include "model/restorable.h"
#include "model/screen/item_windows.h"
#include "model/screen/player_controls.h"
#include "model/screen/progress_windows.h"
#include "model/signals/items.h"
#include "model/signals/missions.h"
#include "model/signals/progress.h"
#include "model/systems/forward_system.h"
#include "model/tutorial.h"
#include "model/wave.h"
#include "train/travel_service.h"
#include "ui/hud/open_hud_service.h"
#include "world/tutorial_service.h"

// The windows serve only as template arguments of OpenWindow here, so declarations are enough.
class BlueprintBuildWindow;
class ChestWindow;
class ComplexDropContainerWindow;
class DropContainerWindow;
class NoteWindow;

namespace {

using M = SignalMatcher;

// --- the start ---

class AGameStartSystem : public ACommandSystem<M::SignalGameStart> {
protected:
    AGameStartSystem(SignalContext& signals, SignalBus& bus, std::vector<IUiInitializable*> windows)
        : ACommandSystem(signals), signals_(signals), bus_(bus), windows_(std::move(windows)) {}

    // The common part of both start systems. The windows are initialised before SignalStart is
    // fired, so a listener that reacts to the start finds them ready.
    void Begin(EMatchMode mode) {
        for (IUiInitializable* window : windows_) window->InitializeUi();
        signals_.CreateEntity().isSignalHandleDaily(true);
        bus_.Fire(SignalStart{mode});
    }

private:
    SignalContext& signals_;
    SignalBus& bus_;
    std::vector<IUiInitializable*> windows_;
};

// Starts the regular mode and also records on a new tutorial entity how far the player is.
class SignalGameStartRegularModeSystem final : public AGameStartSystem {
public:
    SignalGameStartRegularModeSystem(SignalContext& signals, SignalBus& bus, std::vector<IUiInitializable*> windows, TutorialContext& tutorial,
                                     ITutorialService& service)
        : AGameStartSystem(signals, bus, std::move(windows)), tutorial_(tutorial), service_(service) {}

protected:
    void CarryOut(SignalEntity&) override {
        TutorialEntity& tutorial = tutorial_.CreateEntity();
        // Exactly one of the two flags is set: a finished tutorial is marked complete, otherwise
        // it is to be set up. This happens before Begin, so the tutorial entity exists when
        // SignalStart reaches its listeners.
        if (service_.IsTutorialCompleted()) tutorial.isCompleteTutorial(true);
        else tutorial.isInitTutorial(true);
        Begin(EMatchMode::Regular);
    }

private:
    TutorialContext& tutorial_;
    ITutorialService& service_;
};

// Starts the wave mode. Unlike the regular start it creates no tutorial entity.
class SignalGameStartWaveModeSystem final : public AGameStartSystem {
public:
    SignalGameStartWaveModeSystem(SignalContext& signals, SignalBus& bus, std::vector<IUiInitializable*> windows)
        : AGameStartSystem(signals, bus, std::move(windows)) {}

protected:
    void CarryOut(SignalEntity&) override { Begin(EMatchMode::Waves); }
};

// Passes the request on from the signal entities to the bus. It carries no data.
class SignalNewGameSystem final : public ACommandSystem<M::SignalNewGame> {
public:
    SignalNewGameSystem(SignalContext& signals, SignalBus& bus) : ACommandSystem(signals), bus_(bus) {}

protected:
    void CarryOut(SignalEntity&) override { bus_.Fire(SignalNew()); }

private:
    SignalBus& bus_;
};

// Answers the signal that ReviveSystem creates once its service has run. The HUD is opened before
// the bus is told, so listeners of SignalRevive find the request for it already made.
class SignalReviveSystem final : public ACommandSystem<M::SignalRevive> {
public:
    SignalReviveSystem(SignalContext& signals, SignalBus& bus, IOpenHudService& hud) : ACommandSystem(signals), bus_(bus), hud_(hud) {}

protected:
    void CarryOut(SignalEntity&) override {
        hud_.OpenGameHud();
        bus_.Fire(SignalRevive());
    }

private:
    SignalBus& bus_;
    IOpenHudService& hud_;
};

// --- blows ---

class SignalDamageSystem final : public ACommandSystem<M::SignalDamage> {
public:
    SignalDamageSystem(SignalContext& signals, GameContext& game, WaveContext& wave, SignalBus& bus, IDamageViewController& hud)
        : ACommandSystem(signals), game_(game), wave_(wave), bus_(bus), hud_(hud) {}

protected:
    // One blow can reach the HUD, the bus and the wave statistics, in this order, and each step
    // has stricter conditions than the one before. Without a living player the blow is dropped
    // entirely, even if it hit somebody else.
    void CarryOut(SignalEntity& signal) override {
        const SignalDamageComponent& blow = signal.signalDamage();
        GameEntity* player = game_.playerEntity();
        if (!player || player->isPlayerDead()) return;
        // Only blows against the player are shown. The HUD gets the look direction along with that
        // of the blow, so it can relate one to the other.
        if (blow.Target == player->uid().Value) hud_.AddTakeDamage(player->lookDirection().Value, blow.Direction);

        GameEntity* target = game_.GetEntityWithUid(blow.Target);
        // Ends the handling for a target that is gone or is no enemy. A blow against a player
        // without an enemy type therefore goes no further than the HUD.
        if (!target || !target->hasEnemyType()) return;
        // The signal carries whether the target is dead at this moment, so a listener need not
        // look the entity up to learn it.
        bus_.Fire(SignalDealDamageEnemy{blow.Target, WeaponOf(blow.Attacker), target->enemyType().Value, target->isDead(), blow.Damage});
        // Without a statistics component there is nothing to add to, and the blow has already been
        // reported.
        if (!wave_.hasWaveStats()) return;
        // Works on a copy and puts it back through ReplaceWaveStats, so the change goes through
        // the context instead of slipping past those who watch the component.
        WaveModeStats stats = wave_.waveStats().Value;
        // Each blow is rounded by itself before it is added: two blows of 2.4 add 2 + 2 = 4, not
        // the 5 that rounding their sum would give.
        stats.damageDealt += RoundToInt(blow.Damage);
        wave_.ReplaceWaveStats(stats);
    }

private:
    // Goes from the attacker to the uid of the item in its hands, from there to the item entity,
    // and then to its type. Wherever this chain breaks, for example because the attacker is gone
    // or its hands are empty, the result is None, so the signal can be fired in any case.
    EObjectType WeaponOf(Uid attacker) const {
        GameEntity* entity = game_.GetEntityWithUid(attacker);
        GameEntity* weapon = entity && entity->hasItemInHands() ? game_.GetEntityWithUid(entity->itemInHands().ItemUid) : nullptr;
        return weapon && weapon->hasObjectType() ? weapon->objectType().Value : EObjectType::None;
    }

    GameContext& game_;
    WaveContext& wave_;
    SignalBus& bus_;
    IDamageViewController& hud_;
};

// --- places ---

class SignalEnterLocationSystem final : public ACommandSystem<M::SignalEnterLocation> {
public:
    SignalEnterLocationSystem(SignalContext& signals, SignalBus& bus) : ACommandSystem(signals), bus_(bus) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        // The component is unpacked in the order of its fields, so a change to that order must be
        // repeated here.
        auto& [uid, name, description] = signal.signalEnterLocation();
        bus_.Fire(SignalEnterLocation{uid, name, description});
    }

private:
    SignalBus& bus_;
};

/// Closes what is open and shows the map.
class SignalOpenTravelSystem final : public ACommandSystem<M::SignalOpenTravel> {
public:
    SignalOpenTravelSystem(SignalContext& signals, SignalBus& bus, ITravelService& travel) : ACommandSystem(signals), bus_(bus), travel_(travel) {}

protected:
    // The local layer is sent to its root window before the map is requested. In the reverse order
    // the request for the root window would come after the map and could affect it.
    void CarryOut(SignalEntity&) override {
        bus_.Fire(SignalOpenRootWindow(), EWindowLayer::Local);
        travel_.ShowMap();
    }

private:
    SignalBus& bus_;
    ITravelService& travel_;
};

class SignalPlaceObjectSystem final : public ACommandSystem<M::SignalPlaceObject> {
public:
    SignalPlaceObjectSystem(SignalContext& signals, SignalBus& bus) : ACommandSystem(signals), bus_(bus) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        // Binds by position, like the signal for locations: the type comes first, then the place.
        auto& [type, place] = signal.signalPlaceObject();
        bus_.Fire(SignalPlaceObject{type, place});
    }

private:
    SignalBus& bus_;
};

// --- windows ---

class SignalIOpenNoteSystem final : public ACommandSystem<M::SignalIOpenNote> {
public:
    SignalIOpenNoteSystem(SignalContext& signals, SignalBus& bus, INoteViewController& window) : ACommandSystem(signals), bus_(bus), window_(window) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        // The controller learns the uid before the window opens, so the window does not start with
        // the note that was shown last.
        window_.SetNoteUid(signal.signalIOpenNote().NoteUid);
        OpenWindow<NoteWindow>(bus_, EWindowLayer::Local);
    }

private:
    SignalBus& bus_;
    INoteViewController& window_;
};

class SignalOpenChestSystem final : public ACommandSystem<M::SignalOpenChest> {
public:
    SignalOpenChestSystem(SignalContext& signals, SignalBus& bus, IChestViewController& window) : ACommandSystem(signals), bus_(bus), window_(window) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        // The same order as for notes: first the chest, then its window.
        window_.SetChestUid(signal.signalOpenChest().ChestUid);
        OpenWindow<ChestWindow>(bus_, EWindowLayer::Local);
    }

private:
    SignalBus& bus_;
    IChestViewController& window_;
};

class SignalOpenDropContainerSystem final : public ACommandSystem<M::SignalOpenDropContainer> {
public:
    SignalOpenDropContainerSystem(SignalContext& signals, ContainerContext& container, SignalBus& bus)
        : ACommandSystem(signals), container_(container), bus_(bus) {}

protected:
    // Chooses between two windows by the number of containers that name this one as their owner.
    // None means a simple container, one means a complex container, and more than one is logged as
    // an error and opens nothing.
    void CarryOut(SignalEntity& signal) override {
        Uid main = signal.signalOpenDropContainer().ContainerUid;
        // The container may have vanished since the signal was created; the request is then
        // ignored.
        if (!container_.GetEntityWithUid(main)) return;
        auto inner = container_.GetEntitiesWithOwner(main).GetEntities();
        if (inner.size() > 1) return Log::Error("[SignalOpenDropContainerSystem] Main container should contain only one inner container");
        if (inner.empty()) {
            // The signal with the uid is fired before the window is requested, in this branch and
            // in the other.
            bus_.Fire(SignalOpenDropContainer{main});
            OpenWindow<DropContainerWindow>(bus_, EWindowLayer::Local);
        } else {
            // The inner container comes first, the main one second. The index is valid because
            // exactly one entry is left at this point.
            bus_.Fire(SignalOpenComplexContainer{inner[0]->uid().Value, main});
            OpenWindow<ComplexDropContainerWindow>(bus_, EWindowLayer::Local);
        }
    }

private:
    ContainerContext& container_;
    SignalBus& bus_;
};

class SignalOpenAnyStationSystem final : public ACommandSystem<M::SignalOpenStation> {
public:
    // The menu is a pointer because it may be absent, whereas the other services are required.
    SignalOpenAnyStationSystem(SignalContext& signals, CraftStationContext& stations, SignalBus& bus, IBlueprintCraftContainerViewController& blueprints,
                               IWeaponModuleViewController& weapons, IStationMenuChangeViewController* menu)
        : ACommandSystem(signals), stations_(stations), bus_(bus), blueprints_(blueprints), weapons_(weapons), menu_(menu) {}

protected:
    // Finds the station and picks one of three ways to open it. The order of the tests matters:
    // the blueprint station is recognised as an entity before any type is looked at, so it gets
    // its own window whatever its type says.
    void CarryOut(SignalEntity& signal) override {
        auto& [uid, type, action] = signal.signalOpenStation();
        CraftStationEntity* station = stations_.GetEntityWithUid(uid);
        if (!station) return;
        // The action is optional and an empty one must not be called. It runs only for a station
        // that exists, and before anything is opened.
        if (action) action();
        if (station == stations_.blueprintEntity()) {
            // The controller gets the uid first, so it knows the station when its window is
            // requested.
            blueprints_.Open(uid);
            OpenWindow<BlueprintBuildWindow>(bus_, EWindowLayer::Local);
        } else if (station->station().Type == EStationType::WeaponsWorkbench) {
            // The workbench is opened without a uid, and this system requests no window for it.
            weapons_.Open();
        } else if (menu_) {
            // Every other station goes to the menu. Without a menu nothing opens, though the
            // action has been carried out by then.
            menu_->OpenStation(uid);
        }
    }

private:
    CraftStationContext& stations_;
    SignalBus& bus_;
    IBlueprintCraftContainerViewController& blueprints_;
    IWeaponModuleViewController& weapons_;
    IStationMenuChangeViewController* menu_;
};

// Asks for the restoring window only while there is something left to restore.
class SignalOpenRestorableSystem final : public ACommandSystem<M::SingalOpenRestorable> {
public:
    SignalOpenRestorableSystem(SignalContext& signals, RestorableContext& restorables, SignalBus& bus)
        : ACommandSystem(signals), restorables_(restorables), bus_(bus) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        Uid uid = signal.singalOpenRestorable().RestorableUid;
        RestorableEntity* restorable = restorables_.GetEntityWithUid(uid);
        // The state is read when the signal is handled, so an object restored in the meantime
        // opens nothing, and neither does one that no longer exists.
        if (restorable && !restorable->isRestored()) bus_.Fire(SignalOpenRestorableWindow{uid});
    }

private:
    RestorableContext& restorables_;
    SignalBus& bus_;
};

} // namespace

REGISTER_GAME_SYSTEM(SignalGameStartRegularModeSystem)
REGISTER_GAME_SYSTEM(SignalGameStartWaveModeSystem)
REGISTER_GAME_SYSTEM(SignalNewGameSystem)
REGISTER_GAME_SYSTEM(SignalReviveSystem)
REGISTER_GAME_SYSTEM(SignalDamageSystem)
REGISTER_GAME_SYSTEM(SignalEnterLocationSystem)
REGISTER_GAME_SYSTEM(SignalOpenTravelSystem)
REGISTER_GAME_SYSTEM(SignalPlaceObjectSystem)
REGISTER_GAME_SYSTEM(SignalIOpenNoteSystem)
REGISTER_GAME_SYSTEM(SignalOpenChestSystem)
REGISTER_GAME_SYSTEM(SignalOpenDropContainerSystem)
REGISTER_GAME_SYSTEM(SignalOpenAnyStationSystem)
REGISTER_GAME_SYSTEM(SignalOpenRestorableSystem)
