#include "ui/train/map_window.h"

#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "engine/signals/windows.h"
#include "environment/fog.h"
#include "environment/water_effects.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/systems/match_mode_service.h"
#include "places/location_settings.h"
#include "train/travel_service.h"
#include "train/world_map_view.h"
#include "world/camera_holders.h"
#include "world/location_parts.h"

REGISTER_COMPONENT(MapMarkerView)
REGISTER_COMPONENT(MapMarkerViewCollection)
REGISTER_COMPONENT(MapView)
REGISTER_SERVICE(MapViewController)

void MapViewController::Initialize() {
    subscriptions_ += View().ButtonClose->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
    subscriptions_ += PointerEvents::Of(*View().ImageCameraDrag).drag.Add([this](PointerEvent& event) {
        IWorldMapView* map = holder_.TryGetMap();
        if (InFocus() && map) map->MoveCamera(event.delta);
    });
}

void MapViewController::InitializeUi() {
    TravelEntity* traveler = travel_.travelerEntity();
    if (!traveler) return;
    subscriptions_ += traveler->Listen(*this);
    View().ButtonClose->GetObject().SetActive(!traveler->isTraveling());
}

Image* MapViewController::MarkerOf(ELocationType location) const {
    for (auto* marker : *View().MarkerCollection)
        if (marker->LocationType == location) return marker->icon.Get();
    return nullptr;
}

void MapViewController::OnShow() {
    if (GameEntity* player = game_.playerEntity()) player->isWorldMap(true);
    fog_.SetEnabled(false);
    holder_.LoadImmediate([this](IWorldMapView& map) {
        if (IsActive()) Open(map); // it may have been closed while the map was loading
    });
}

void MapViewController::Open(IWorldMapView& map) {
    map.Enable();
    if (auto* water = map.WaterDepthTextureGrab()) water_.SwitchTo(*water);
    MakeMarkers(map);
}

void MapViewController::OnHide() {
    if (GameEntity* player = game_.playerEntity()) player->isWorldMap(false);
    fog_.SetEnabled(true);
    IWorldMapView* map = holder_.TryGetMap();
    if (!map) return;
    map->Disable();
    water_.SwitchToMain();
}

void MapViewController::MakeMarkers(const IWorldMapView& map) {
    if (std::exchange(markersInitialized_, true)) return;
    auto markers = map.Markers();
    MapMarkerViewCollection& views = *View().MarkerCollection;
    views.Resize(static_cast<int>(markers.size()));
    for (size_t i = 0; i < markers.size(); i++) {
        MapMarkerView& view = views[i];
        view.LocationType = markers[i]->locationType;
        view.icon->Sprite(icons_.GetSprite(markers[i]->locationType));
        subscriptions_ += PointerEvents::Of(*view.icon).click.Add([this, &view](PointerEvent&) {
            markerPressed_.Notify(view.LocationType);
            Choose(view.LocationType);
        });
    }
}

void MapViewController::Choose(ELocationType location) {
    TravelEntity* traveler = travel_.travelerEntity();
    if (!InFocus() || !traveler || traveler->isTraveling()) return;
    auto here = location_.Value();
    if (!here || here->LocationType() != location) service_.ShowTravelConfirmation(location);
}

// Outside of the unnamed namespace: others open it by its class.
class MapWindow final : public WindowBase {
public:
    std::string Name() const override { return "Map"; }

protected:
    void AddControllers() override {
        AddControllersNamed({"QuestMonologueViewController", "TravelViewController", "TravelStatusViewController",
                             "FuelViewController"});
        if (matchMode_.CurrentMode() == EMatchMode::Regular) AddControllersNamed({"MapViewController"});
    }

private:
    IMatchModeService& matchMode_ = Need();
};
REGISTER_SERVICE(MapWindow)

namespace {

/// Keeps the buttons over their places on the map.
class UpdateMapMarkerSystem final : public ILateSystem {
public:
    void Late() override {
        GameEntity* player = game_.playerEntity();
        IWorldMapView* map = player && player->isWorldMap() ? map_.TryGetMap() : nullptr;
        Camera* camera = camera_.GetCamera();
        if (!map || !camera || !view_.MarkerCollection) return;
        auto markers = map->Markers();
        MapMarkerViewCollection& views = *view_.MarkerCollection;
        for (size_t i = 0; i < std::min(markers.size(), static_cast<size_t>(views.Count())); i++) {
            auto screen = camera->WorldToScreen(markers[i]->Position());
            auto place = screen ? view_.Rectangle().FromScreen({screen->x, screen->y}) : std::nullopt;
            if (place) views[i].SetAnchoredPosition(*place);
        }
    }

private:
    GameContext& game_ = Need();
    IWorldMapHolder& map_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    MapView& view_ = Need();
};
REGISTER_GAME_SYSTEM(UpdateMapMarkerSystem)

} // namespace
