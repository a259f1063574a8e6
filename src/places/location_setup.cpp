// The location itself: where the player and enemies appear, where enemies walk, and whether it may rain.
#include "engine/container/named_services.h"
#include "engine/signals/signal_bus.h"
#include "engine/time/timers.h"
#include "environment/rain_service.h"
#include "model/components/enemy_spawn_point.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/signals/missions.h"
#include "model/systems/command_system.h"
#include "model/systems/location_initialize_system.h"
#include "model/systems/uid_generator.h"
#include "places/location_objects.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "places/marked_places.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_views.h"
#include "world/view_pools.h"

namespace {

using M = SignalMatcher;

// Finds or creates the location entity, then joins it to the view through the uid. The other
// systems here that use locationEntity() do not test it for null, so this one must run before
// them.
struct LocationInitializeSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        auto view = location_.Value();
        GameEntity* location = game_.locationEntity();
        if (!location) location = &GameExtensions::CreateLocation(game_);
        // The uid comes from the entity and the view receives it, so an entity that already exists
        // keeps its number. AnnounceLocationSystem later reads it back from the view.
        view->LocationUid(location->uid());

        std::vector<Vector3> points;
        for (auto* place : Present(view->PlayerRespawnPointViews())) points.push_back(place->GetTransform().Position());
        // An empty list leaves the component as it was, so a location without marked places keeps
        // the points it already had.
        if (!points.empty()) location->ReplacePlayerRespawnPoints(std::move(points));
    }

    GameContext& game_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(LocationInitializeSystem)

struct GameLocationInitializeSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        GameEntity& location = *game_.locationEntity();
        std::vector<Vector3> wayPoints;
        for (auto* point : Present(view_.Value()->WayPointViews())) {
            Vector3 way = point->GetTransform().LocalPosition();
            // Way points are kept relative to their parent, and the first one gives the parent's
            // place: world (12, 0, 5) minus local (2, 0, 5) is (10, 0, 0). This fits the whole
            // list when the points share one parent that is neither turned nor scaled.
            if (wayPoints.empty())
                location.ReplacePosition(point->GetTransform().Position() - way); // the origin of the way points
            wayPoints.push_back(way);
        }
        if (!wayPoints.empty()) location.ReplaceWayPoints(std::move(wayPoints));

        std::vector<EnemySpawnPoint> enemies;
        for (auto* place : Present(view_.Value()->EnemySpawnPointViews()))
            enemies.push_back({place->EnemyType, place->GetTransform().Position()});
        if (!enemies.empty()) location.ReplaceSpawnEnemyPoints(std::move(enemies));
    }

    GameContext& game_ = Need();
    IGameLocationViewHolder& view_ = Need();
};
REGISTER_GAME_SYSTEM(GameLocationInitializeSystem)

/// Any enemy can appear at any place.
struct WaveLocationInitializeSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        std::vector<EnemySpawnPoint> enemies;
        // No type is read from the place, so the zero value of the enum stands in the field that
        // GameLocationInitializeSystem fills from its marked places. Both systems write the same
        // component.
        for (auto* place : Present(view_.Value()->EnemySpawnPlaces()))
            enemies.push_back({EEnemyType{}, place->GetTransform().Position()});
        if (!enemies.empty()) game_.locationEntity()->ReplaceSpawnEnemyPoints(std::move(enemies));
    }

    GameContext& game_ = Need();
    IWaveLocationViewHolder& view_ = Need();
};
REGISTER_GAME_SYSTEM(WaveLocationInitializeSystem)

/// A new player does not begin in the rain.
struct RainInitializeSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        const std::string* scene = scenes_.GetSceneName(location_.Value()->LocationType());
        // Called with true as well as false, so a ban set in the start location is lifted in the
        // next one. A location type without a scene name gives null and allows rain.
        rain_.CanStartRain(!scene || *scene != scenes_.StartLocation());
    }

    IRainService& rain_ = Need();
    ILocationSceneBase& scenes_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(RainInitializeSystem)

/// Tells the player where they are when the loading screen is gone.
struct AnnounceLocationSystem final : ALocationInitializeSystem, ITearDownSystem {
    // The function given to the timer holds a pointer to this system, so the wait has to end
    // before the system goes away.
    void TearDown() override { waiting_.End(); }

    void InitializeLocation() override {
        waiting_ = timers_.After(2.5f, [this] {
            // Everything is read when the 2.5 seconds are over, not when the wait begins. The
            // location may be gone by then, which the null test catches.
            auto view = location_.Value();
            if (!view) return;
            auto* settings = locations_.TryGetSettings(view->LocationType()); // places without a name are not announced
            // The signal is created with or without settings; just its third value depends on
            // them. SignalEnterLocationSystem then passes it on to the bus.
            signal_.CreateEntity().AddSignalEnterLocation(view->LocationUid(), view->LocationName(),
                                                          settings ? settings->title : "");
        });
    }

    SignalContext& signal_ = Need();
    Timers& timers_ = Need();
    ILocationSettingsBase& locations_ = Need();
    ILocationViewHolder& location_ = Need();
    Subscription waiting_;
};
REGISTER_GAME_SYSTEM(AnnounceLocationSystem)

struct ConfigureWaterOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        for (WaterView* view : Present(location_.Value()->WaterViews())) {
            // A second call would make a second set of entities, because nothing looks for old
            // ones. Uid and owner are in place before Link, so code that runs on linking can read
            // them.
            GameEntity& water = game_.CreateEntity();
            water.AddUid(UidGenerator::Next());
            water.AddOwner(Location());
            view->Link(water, game_);
        }
    }

    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureWaterOnLocationSystem)

struct ConfigureLaddersOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        for (LadderView* view : Present(location_.Value()->LadderViews())) {
            GameEntity& ladder = GameExtensions::CreateLadder(game_, Location());
            view->Link(ladder, game_);
            // Filed under the hash of the view, so that code which has just the view can find the
            // entity. Water is not filed this way.
            linkedEntities_.Add(view->Hash(), ladder);
        }
    }

    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureLaddersOnLocationSystem)

struct SignalEnterLocationSystem final : ACommandSystem<M::SignalEnterLocation> {
    void CarryOut(SignalEntity& signal) override {
        auto& [uid, name, description] = signal.signalEnterLocation();
        bus_.Fire(SignalEnterLocation{uid, name, description});
    }

    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SignalEnterLocationSystem)

/// Ends fires and smoke when their location is unloaded.
struct PlaceEffects final : Implements<IOnUnloadLocationHandler> {
    void OnUnloadLocation() override { effects_.EndAll(); }

    IFxRepository& effects_ = Need();
};
REGISTER_SERVICE(PlaceEffects)

} // namespace
