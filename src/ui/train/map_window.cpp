/*
 * Runs the world map window, from loading the map to asking whether to travel to the chosen
 * location. The controller makes the markers, handles presses and swaps the markers for rails
 * during a trip, while a system places markers and train on the screen in each late update. The
 * two are linked by the player's `isWorldMap` flag: `OnShow` sets it, `OnHide` clears it, and the
 * system rests without it. Opening also turns off the fog and may switch the water depth texture;
 * `PutAwayNow` undoes both. During a trip this is put off, so the map can outlast its window.
 */
#include "ui/train/map_window.h"

#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "engine/loading/loading_chain.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/time/timers.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "environment/fog.h"
#include "environment/water_effects.h"
#include "model/components/standard.h"
#include "model/components/travel_info.h"
#include "model/events/travel.h"
#include "model/game.h"
#include "model/screen/map_buttons.h"
#include "model/systems/match_mode_service.h"
#include "model/travel.h"
#include "places/location_settings.h"
#include "train/travel_service.h"
#include "train/world_map_view.h"
#include "ui/missions/quest_hud.h"
#include "world/camera_holders.h"
#include "world/linkable.h"
#include "world/location_parts.h"

REGISTER_COMPONENT(MapMarkerView)
REGISTER_COMPONENT(MapMarkerViewCollection)
REGISTER_COMPONENT(MapView)

namespace {

/// During a trip, the player can neither choose another location nor close the map.
class MapViewController final : public Extends<UiController<MapView>, IInitializable, IUiInitializable, IMapMarkers>,
                                public Object,
                                public ITravelingListener,
                                public ITravelingRemovedListener {
public:
    void Initialize() override;
    void InitializeUi() override;
    Image* MarkerOf(ELocationType location) const override;
    Subscription OnMarkerPressed(std::function<void(ELocationType)> callback) override {
        return markerPressed_.Add(std::move(callback));
    }
    void OnTraveling(TravelEntity&) override { ShowTrip(true); }
    void OnTravelingRemoved(TravelEntity&) override { ShowTrip(false); }

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Open(IWorldMapView& map);
    void MakeMarkers(const IWorldMapView& map);
    void LookAround(IWorldMapView& map);
    void LookAtPlaces(IWorldMapView& map);
    void ShowTrip(bool isTraveling);
    void PutAway();
    void PutAwayNow();
    bool Arrives() const;
    void Choose(ELocationType location);

    GameContext& game_ = Need();
    TravelContext& travel_ = Need();
    SignalBus& bus_ = Need();
    IWorldMapHolder& holder_ = Need();
    ITravelService& travelService_ = Need();
    ILocationViewHolder& location_ = Need();
    ILocationSettingsBase& locations_ = Need();
    ILocationIconsBase& icons_ = Need();
    IFogService& fog_ = Need();
    IWaterDepthTextureGrabService& water_ = Need();
    Timers& timers_ = Need();
    // The second look at a new map, and the delayed end of the map on arrival.
    Subscription looking_, arriving_;
    Observers<ELocationType> markerPressed_;
    // `isFogOff_` records that this controller turned the fog off. `PutAway` may also be called
    // when the map was not open, and must then leave the fog alone.
    bool markersInitialized_ = false, isFogOff_ = false;
    Subscriptions subscriptions_;
};
REGISTER_UI(MapViewController)

void MapViewController::Initialize() {
    subscriptions_ += View().ButtonClose->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
    subscriptions_ += PointerEvents::Of(*View().ImageCameraDrag).drag.Add([this](PointerEvent& event) {
        IWorldMapView* map = holder_.TryGetMap();
        // There is no map until it has loaded, and a drag must not move it while another window
        // has the focus.
        if (InFocus() && map) map->MoveCamera(event.delta);
    });
}

void MapViewController::InitializeUi() {
    subscriptions_ += bus_.Subscribe<SignalActiveWindow>(
        [this](const SignalActiveWindow& active) {
            // During a trip, the map stays behind other windows (see `OnHide`). If the player dies then, the HUD
            // appears and the map has to go.
            if (active.Window->Name() == "Gameplay") PutAway();
        },
        EWindowLayer::Local);
    // Without a traveler there are no trips to follow, and the buttons stay as they are.
    TravelEntity* traveler = travel_.travelerEntity();
    if (!traveler) return;
    subscriptions_ += traveler->Listen(*this);
    // The listener hears only of changes, so a trip that is already under way has to be shown
    // here.
    ShowTrip(traveler->isTraveling());
}

/// During a trip, shows the train and its progress.
void MapViewController::ShowTrip(bool isTraveling) {
    // The end of a trip calls this with false. If the destination is still set, the player is
    // arriving, and the rails must stay in place of the markers. If it is gone too, the code goes
    // on and brings back the markers and the close button.
    if (Arrives()) return;
    View().ButtonClose->GetObject().SetActive(!isTraveling);
    View().MarkerCollection->GetObject().SetActive(!isTraveling);
    View().Rails->GetObject().SetActive(isTraveling);
    // The trip ended while the window was hidden. `OnHide` had left the map on for the train, so
    // it is put away here.
    if (!IsActive() && !isTraveling) return PutAway();
    IWorldMapView* map = holder_.TryGetMap();
    if (!map || !IsActive()) return;
    std::vector<const Transform*> carts;
    // The engine and the carriage may be absent or have no view yet; such carts are left out.
    if (isTraveling)
        for (const GameEntity* cart : {game_.locomotiveEntity(), game_.carriageEntity()})
            if (cart && cart->hasLink() && cart->link().View) carts.push_back(cart->link().View->LinkTransform());
    const GameEntity* player = game_.playerEntity();
    const TravelEntity* traveler = travel_.travelerEntity();
    // The map needs the player's transform and a destination as well as the carts. If one of them
    // is missing, or if nobody is travelling and `carts` is therefore empty, a trip shown earlier
    // is hidden.
    bool isKnown = traveler && traveler->hasTravelTo() && player && player->hasLink() && player->link().View;
    if (carts.empty() || !isKnown) map->HideTrip();
    else map->ShowTrip(carts, *player->link().View->LinkTransform(), traveler->travelTo());
}

// Gives null if no marker view has this location, so callers have to check.
Image* MapViewController::MarkerOf(ELocationType location) const {
    for (auto* marker : *View().MarkerCollection)
        if (marker->LocationType == location) return marker->icon.Get();
    return nullptr;
}

void MapViewController::OnShow() {
    // Set before the map has loaded. The system copes with that, because it also checks for the
    // map itself.
    if (GameEntity* player = game_.playerEntity()) player->isWorldMap(true);
    isFogOff_ = true;
    fog_.SetEnabled(false);
    holder_.LoadImmediate([this](IWorldMapView& map) {
        if (IsActive()) Open(map); // the window may have been closed while the map was loading
    });
}

void MapViewController::Open(IWorldMapView& map) {
    map.Enable();
    // A map without its own texture leaves the water as it is. `PutAwayNow` switches back to the
    // main one in both cases.
    if (auto* water = map.WaterDepthTextureGrab()) water_.SwitchTo(*water);
    MakeMarkers(map);
    LookAround(map);
    // Repeated two frames later, because a map that has just been loaded is not ready yet.
    looking_ = timers_.After(
        2, [this, &map] { LookAround(map); }, TimeIn::Frames);
}

void MapViewController::LookAround(IWorldMapView& map) {
    LookAtPlaces(map);
    // A trip may have begun before the map was there, and `ShowTrip` could not draw it then. So it
    // is repeated as soon as there is a map.
    if (TravelEntity* traveler = travel_.travelerEntity()) ShowTrip(traveler->isTraveling());
}

/// Shows all locations, if the screen has room for them.
void MapViewController::LookAtPlaces(IWorldMapView& map) {
    auto markers = map.Markers();
    if (markers.empty()) return;
    // Both corners start at the first marker and not at zero; otherwise the origin would count as
    // a location. This is why an empty list has to return first.
    Vector3 low = markers.front()->Position(), high = low;
    for (const WorldMapMarker* marker : markers) {
        Vector3 place = marker->Position();
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }
    // The middle of the box around the markers, not their average. For x values of 0, 10 and 100
    // this is 50, where the average would be about 37 and leave the far marker nearer to the edge.
    map.MoveCameraToMarker((low + high) / 2);
}

void MapViewController::OnHide() {
    // Stops the second look, which would otherwise move the camera of a map that is no longer
    // shown.
    looking_.End();
    if (GameEntity* player = game_.playerEntity()) player->isWorldMap(false);
    const TravelEntity* traveler = travel_.travelerEntity();
    // If this is skipped, the map is put away later: by `ShowTrip` when the trip ends with the
    // window still hidden, or when the "Gameplay" window becomes active.
    if (!traveler || !traveler->isTraveling()) PutAway(); // otherwise the train continues behind other windows
}

/// Whether the trip is over and the new location is about to load. Until then, the player should still see the train.
bool MapViewController::Arrives() const {
    const TravelEntity* traveler = travel_.travelerEntity();
    // Relies on the destination staying set after `isTraveling` has ended. During the trip both
    // are set, so the result is false.
    return traveler && traveler->hasTravelTo() && !traveler->isTraveling();
}

void MapViewController::PutAway() {
    if (!Arrives()) return PutAwayNow();
    // The map stays for the length of the loading fade. The time is unscaled, so slowing or
    // pausing the game does not prolong the wait.
    arriving_ = timers_.After(
        LoadingFadeS, [this] { PutAwayNow(); }, TimeIn::Unscaled);
}

void MapViewController::PutAwayNow() {
    // Comes before the check for the map, so the fog returns even if the window was closed before
    // the map had loaded. The exchange makes repeated calls harmless to the fog.
    if (std::exchange(isFogOff_, false)) fog_.SetEnabled(true);
    IWorldMapView* map = holder_.TryGetMap();
    if (!map) return;
    map->Disable();
    water_.SwitchToMain();
}

void MapViewController::MakeMarkers(const IWorldMapView& map) {
    // The markers are made on the first opening and kept. Making them again would add a second
    // click handler to each, and one press would count twice.
    if (std::exchange(markersInitialized_, true)) return;
    auto markers = map.Markers();
    MapMarkerViewCollection& views = *View().MarkerCollection;
    // The size is set once, before the loop, because the click handlers below keep references to
    // the views.
    views.Resize(static_cast<int>(markers.size()));
    for (size_t i = 0; i < markers.size(); i++) {
        MapMarkerView& view = views[i];
        view.LocationType = markers[i]->locationType;
        view.icon->Sprite(icons_.GetSprite(markers[i]->locationType));
        view.title->Value(locations_.GetTitle(view.LocationType));
        subscriptions_ += PointerEvents::Of(*view.icon).click.Add([this, &view](PointerEvent&) {
            // Observers hear of each press, even one that `Choose` then ignores, such as a press
            // on the current location.
            markerPressed_.Notify(view.LocationType);
            Choose(view.LocationType);
        });
    }
}

void MapViewController::Choose(ELocationType location) {
    TravelEntity* traveler = travel_.travelerEntity();
    // Nothing may be chosen while another window has the focus or while a trip is under way.
    if (!InFocus() || !traveler || traveler->isTraveling()) return;
    auto here = location_.Value();
    // Only the location where the player already is gets no question. If the current one is
    // unknown, any choice is allowed.
    if (!here || here->LocationType() != location) travelService_.ShowTravelConfirmation(location);
}

} // namespace

// Outside the unnamed namespace, because other files open this window by its class.
class MapWindow final : public WindowBase {
public:
    std::string Name() const override { return "Map"; }

protected:
    void AddControllers() override {
        AddControllersNamed({"QuestMonologueViewController", "TravelViewController", "TravelStatusViewController",
                             "FuelViewController"});
        // In other modes the window opens without this controller, so it loads no map and makes no
        // markers.
        if (matchMode_.CurrentMode() == EMatchMode::Regular) AddControllersNamed({"MapViewController"});
    }

private:
    IMatchModeService& matchMode_ = Need();
};
REGISTER_UI(MapWindow)

namespace {

/// Keeps the buttons above their locations on the map, and the train on its way.
struct UpdateMapMarkerSystem final : ILateSystem {
    void Late() override {
        GameEntity* player = game_.playerEntity();
        // The flag is tested first, so a closed window costs next to nothing here.
        IWorldMapView* map = player && player->isWorldMap() ? map_.TryGetMap() : nullptr;
        // `PlaceOf` uses the camera without a check and relies on this one.
        if (!map || !camera_.GetCamera() || !view_.MarkerCollection) return;
        const TravelEntity* traveler = travel_.travelerEntity();
        bool isTraveling = traveler && traveler->isTraveling();
        // `ShowTrip` has hidden the markers during a trip, so only the train has to move.
        // Otherwise each marker follows its location, and one that has no place on the screen
        // keeps its last position.
        if (isTraveling) PutTrainOnRails(*traveler);
        else
            for (MapMarkerView* view : *view_.MarkerCollection)
                if (auto place = PlaceOf(*map, view->LocationType)) view->SetAnchoredPosition(*place);

        // Without a goal the optional is empty. It then equals no location, and the loop below
        // switches off all goal signs.
        auto goal = tasks_ ? tasks_->Goal() : std::nullopt;
        for (MapMarkerView* view : *view_.MarkerCollection) view->goal->SetActive(goal == view->LocationType);

        // Lifts the train icon so that it does not cover the marker: a place at (200, 50) puts it
        // at (200, 154).
        constexpr Vector2 aboveMarker{0, 104};
        auto here = location_.Value();
        // Empty during a trip, when the train on the rails takes over, and also if the current
        // location is unknown or cannot be placed. The icon is hidden in all these cases.
        auto place = here && !isTraveling ? PlaceOf(*map, here->LocationType()) : std::nullopt;
        view_.Train->GetObject().SetActive(place.has_value());
        if (place) view_.Train->AnchoredPosition(*place + aboveMarker);
    }

    // Goes from the world to the screen and from there into the view's own coordinates. Empty if
    // the map has no marker for the location or the camera gives no screen point for it.
    std::optional<Vector2> PlaceOf(const IWorldMapView& map, ELocationType location) const {
        const WorldMapMarker* marker = map.MarkerOf(location);
        auto screen = marker ? camera_.GetCamera()->WorldToScreen(marker->Position()) : std::nullopt;
        return screen ? view_.Rectangle().FromScreen({screen->x, screen->y}) : std::nullopt;
    }
    void PutTrainOnRails(const TravelEntity& traveler) const {
        // If a part of the trip's data is missing, the train stays where it was last drawn.
        if (!traveler.hasTravelFrom() || !traveler.hasTravelTo() || !traveler.hasCountdown()) return;
        auto trip = nodes_.GetTravelInfo(traveler.travelFrom(), traveler.travelTo());
        // A route without a duration would mean dividing by zero below.
        if (!trip || trip->TotalRouteTime <= 0) return;
        // The share of the trip that is still ahead. The clamp keeps the train on the rails if the
        // countdown is above the route's total or below zero.
        float left = std::clamp(traveler.countdown().CurrentTimeS / trip->TotalRouteTime, 0.f, 1.f);
        // Measured from the middle of the rails. On rails 800 wide, the train starts at -400 and
        // ends at 400; with 30 of 120 seconds left, it is at (0.5 - 0.25) * 800 = 200.
        view_.TrainOnRails->AnchoredPosition({(0.5f - left) * view_.Rails->Rect().width, 0});
    }

    TravelContext& travel_ = Need();
    ITravelNodeService& nodes_ = Need();
    ILocationViewHolder& location_ = Need();
    GameContext& game_ = Need();
    IWorldMapHolder& map_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    MapView& view_ = Need();
    // May be null, which `Late` treats like having no goal.
    const QuestViewController* tasks_ = Need();
};
REGISTER_GAME_SYSTEM(UpdateMapMarkerSystem)

} // namespace
