// Stations, from the set-up of a location until their window opens. For a broken station, that is the window for its
// repair.
#include "crafting/station_setup.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/components/standard.h"
#include "model/craft_station.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/restorable.h"
#include "model/screen/item_windows.h"
#include "model/signal.h"
#include "model/signals/items.h"
#include "model/systems/command_system.h"
#include "model/systems/game_modes.h"
#include "model/systems/linked_entity_repository.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

class BlueprintBuildWindow;

namespace {

using M = SignalMatcher;

struct ConfigureStationsOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        // The location becomes the owner of its stations, so an index has to be unique only within
        // one location. Without a location nothing is set up.
        if (auto location = location_.Value()) setup_.InitStations(location->StationViews(), Location());
    }

    IGameLocationViewHolder& location_ = Need();
    IGameStationInitService& setup_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureStationsOnLocationSystem)

struct InteractingStationFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        // The order matters: `Mark` is reached only for a station outside `PreEditPlacement`, so
        // other objects are never marked here.
        return object.hasStation() && !IsIn(game_, {GameMode::PreEditPlacement}) &&
               Mark<StationInteractParameters>(object, InteractType::Station, TypeOf(object));
    }
};
REGISTER_GAME_SYSTEM(InteractingStationFilterSystem)

/// Opens the repair window for broken objects, whatever they open when they are whole.
class AOpenIfRestoredSystem : public AOpenInteractedSystem {
protected:
    // An object without a restorable entity is not broken. Both systems below rely on this one
    // answer, so exactly one of them opens something for a given station.
    bool IsBroken(Uid uid) const {
        RestorableEntity* thing = restorable_.GetEntityWithUid(uid);
        return thing && !thing->isRestored();
    }

private:
    RestorableContext& restorable_ = Need();
};

struct OpenRestorableInteractedSystem final : AOpenIfRestoredSystem {
    // Accepts every object with a `Uid`, as things other than stations can be broken too. Whether
    // there is anything to repair is decided in `Open`.
    bool IsOfKind(const GameEntity& object) const override { return object.hasUid(); }
    void Open(GameEntity&, Uid uid) override {
        if (IsBroken(uid)) signal_.CreateEntity().AddSingalOpenRestorable(uid);
    }
};
REGISTER_GAME_SYSTEM(OpenRestorableInteractedSystem)

struct OpenStationInteractedSystem final : AOpenIfRestoredSystem {
    bool IsOfKind(const GameEntity& object) const override { return object.hasStation(); }
    void Open(GameEntity& station, Uid uid) override {
        // A broken station is left to `OpenRestorableInteractedSystem`. The null means that there
        // is no extra action to run before the window opens.
        if (!IsBroken(uid)) signal_.CreateEntity().AddSignalOpenStation(uid, station.station().Type, nullptr);
    }
};
REGISTER_GAME_SYSTEM(OpenStationInteractedSystem)

struct OpenBlueprintSystem final : ACommandSystem<InputMatcher::OpenBlueprints> {
    // The station for crafting by hand has no object in the scene to interact with, so an input
    // command opens it. It goes through the same signal as the others and brings its own action
    // along.
    void CarryOut(InputEntity& request) override {
        if (CraftStationEntity* station = craftStation_.blueprintEntity())
            signal_.CreateEntity().AddSignalOpenStation(station->uid(), station->station().Type,
                                                        request.openBlueprints().Action);
    }

    CraftStationContext& craftStation_ = Need();
    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(OpenBlueprintSystem)

struct SignalOpenAnyStationSystem final : ACommandSystem<M::SignalOpenStation> {
    void CarryOut(SignalEntity& signal) override {
        // These names refer to the data in the signal and are not copies.
        auto& [uid, type, action] = signal.signalOpenStation();
        CraftStationEntity* station = craftStation_.GetEntityWithUid(uid);
        // Comes before the action, so a signal for an unknown station has no effect at all.
        if (!station) return;
        if (action) action();
        // Asks for the one blueprint entity before looking at types. Its controller gets the `Uid`
        // first, and only then is the window opened.
        if (station == craftStation_.blueprintEntity()) {
            blueprints_.Open(uid);
            OpenWindow<BlueprintBuildWindow>(bus_, EWindowLayer::Local);
        } else if (station->station().Type == EStationType::WeaponsWorkbench) {
            weapons_.Open();
        } else if (menu_) {
            // Every type not handled above ends up here.
            menu_->OpenStation(uid);
        }
    }

    CraftStationContext& craftStation_ = Need();
    SignalBus& bus_ = Need();
    IBlueprintCraftContainerViewController& blueprints_ = Need();
    IWeaponModuleViewController& weapons_ = Need();
    // A pointer, unlike its neighbours, because this controller may be absent. An ordinary station
    // then opens no menu, although its action has already run.
    IStationMenuChangeViewController* menu_ = Need();
};
REGISTER_GAME_SYSTEM(SignalOpenAnyStationSystem)

struct SignalOpenRestorableSystem final : ACommandSystem<M::SingalOpenRestorable> {
    void CarryOut(SignalEntity& signal) override {
        Uid uid = signal.singalOpenRestorable().RestorableUid;
        RestorableEntity* restorable = restorable_.GetEntityWithUid(uid);
        // Checked again, as the repair may have ended between the signal and its handling. A whole
        // object must not show the repair window.
        if (restorable && !restorable->isRestored()) bus_.Fire(SignalOpenRestorableWindow{uid});
    }

    RestorableContext& restorable_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SignalOpenRestorableSystem)

} // namespace
