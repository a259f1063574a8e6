// The map is loaded when the player first wants to see it.

#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "engine/scene/camera.h"
#include "engine/scene/scenes.h"
#include "engine/time/timers.h"
#include "foundation/utils/constants.h"
#include "foundation/vzutils/loading/loading_progress.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/windows.h"
#include "persistence/tables/presentation.h"
#include "world/location/location_settings.h"
#include "world/map/world_map_view.h"
#include "world/views/camera_holders.h"

namespace {

// Creates the map once, on the first request, and keeps it for later ones.
class WorldMapHolder final : public Implements<IWorldMapHolder, IDisposable> {
public:
    WorldMapHolder(Container& container, Timers& timers, SignalBus& bus, IResourceLinksDatabase& links, ILocationSettingsBase& locations,
                   ILoadingProgressHolder& progress)
        : container_(container), timers_(timers), bus_(bus), links_(links), locations_(locations), progress_(progress) {}

    // Null until the first load is done; asking here does not start one.
    IWorldMapView* TryGetMap() override { return map_.Get(); }
    void LoadImmediate(std::function<void(IWorldMapView&)> onComplete) override {
        if (map_) return onComplete(*map_);
        waiting_.push_back(std::move(onComplete));
        // Only the first request starts the load. Those that come before it is done just wait in
        // the list.
        if (waiting_.size() > 1) return;
        // The work is spread over two frames: the window opens in the first and the map is created
        // in the second, since Load does everything in one go and would leave no frame to show the
        // window.
        nextStep_ = timers_.NextFrame([this] {
            progress_.Value(std::make_shared<Progressable>([] { return 0.53f; }));
            OpenWindow(bus_, "Loading", EWindowLayer::Project);
            nextStep_ = timers_.NextFrame([this] {
                BackWindow(bus_, EWindowLayer::Project);
                Load();
                // The list is emptied before the calls, so each callback is called once. One that
                // asks for the map again finds map_ set and is answered at once.
                for (auto& callback : std::exchange(waiting_, {})) callback(*map_);
            });
        });
    }
    // Stops a load that has not happened yet; its waiting callbacks are then not called.
    void Dispose() override { nextStep_.End(); }

private:
    void Load() {
        constexpr Vector3 WorldMapPosition{1500, 500, 1500}; // far from every location
        SceneObject& copy = container_.InstantiateTemplate(links_.GetLink(ResourceLinks::WORLD_MAP), {.position = WorldMapPosition});
        map_ = copy.Get<IWorldMapView>();
        map_->Init(locations_);
        // The map starts hidden, and whoever asked for it has to enable it.
        map_->Disable();
    }

    Container& container_;
    Timers& timers_;
    SignalBus& bus_;
    IResourceLinksDatabase& links_;
    ILocationSettingsBase& locations_;
    ILoadingProgressHolder& progress_;
    Ref<IWorldMapView> map_;
    std::vector<std::function<void(IWorldMapView&)>> waiting_;
    Subscription nextStep_;
};
REGISTER_SERVICE(WorldMapHolder)

/// The window's buttons go along with the markers of the map.
class UpdateMapMarkerSystem final : public ILateSystem {
public:
    UpdateMapMarkerSystem(GameContext& game, IWorldMapHolder& map, IPlayerCameraHolder& camera, ICanvasHolder& canvas, IMapMarkerButtons* buttons)
        : game_(game), map_(map), camera_(camera), canvas_(canvas), buttons_(buttons) {}
    void Late() override {
        GameEntity* player = game_.playerEntity();
        // The map counts only while the player is looking at it. Otherwise the buttons stay where
        // they were.
        IWorldMapView* map = player && player->isWorldMap() ? map_.TryGetMap() : nullptr;
        Camera* camera = camera_.GetCamera();
        if (!map || !camera || !buttons_) return;
        auto markers = map->Markers();
        // Button i belongs to marker i, so the order of both lists matters. With 3 buttons and 5
        // markers the last two markers get none; surplus buttons are left alone.
        for (int i = 0; i < std::min(buttons_->Count(), static_cast<int>(markers.size())); i++) {
            auto screen = camera->WorldToScreen(markers[i]->Position());
            Vector2 place;
            // A marker without a point on the screen leaves its button in its last place.
            if (screen && canvas_.ScreenPointToLocalPointInRectangle({screen->x, screen->y}, place)) buttons_->SetAnchoredPosition(i, place);
        }
    }

private:
    GameContext& game_;
    IWorldMapHolder& map_;
    IPlayerCameraHolder& camera_;
    ICanvasHolder& canvas_;
    IMapMarkerButtons* buttons_;
};
REGISTER_GAME_SYSTEM(UpdateMapMarkerSystem)

} // namespace
