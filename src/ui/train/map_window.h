// The window in which the player chooses where the train goes.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/signals/signal_bus.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/view_collections.h"
#include "engine/windows/window.h"
#include "model/events/travel.h"
#include "model/records/keys.h"
#include "model/screen/map_buttons.h"
#include "model/travel.h"

class GameContext;
class IFogService;
class ILocationIconsBase;
class ILocationSettingsBase;
class ILocationViewHolder;
class ITravelService;
class IWaterDepthTextureGrabService;
class IWorldMapHolder;
class IWorldMapView;
class Timers;

class MapMarkerView final : public UiView {
public:
    Ref<Image> icon;
    Ref<Text> title;
    Ref<SceneObject> goal;
    ELocationType LocationType{};
    void SetAnchoredPosition(const Vector2& position) { Rectangle().AnchoredPosition(position); }
    DERIVED_FIELDS(MapMarkerView, UiView, (icon, Part()), (title, Part()), (goal, Part()))
};

class MapMarkerViewCollection final : public UiResizableListCollection<MapMarkerView> {};

class MapView final : public UiView {
public:
    Ref<Image> ImageCameraDrag;
    Ref<Button> ButtonClose;
    Ref<MapMarkerViewCollection> MarkerCollection; // in the order of the map's markers
    Ref<::RectTransform> Train;                    // stands above its place
    Ref<::RectTransform> Rails, TrainOnRails;      // of a trip
    DERIVED_FIELDS(MapView, UiView, (ImageCameraDrag, Part()), (ButtonClose, Part()), (MarkerCollection, Part()),
                   (Train, Required()), (Rails, Required()), (TrainOnRails, Required()))
};

/// Who travels can neither choose another place nor leave the map.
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
    Subscription looking_, arriving_;
    Observers<ELocationType> markerPressed_;
    bool markersInitialized_ = false, isFogOff_ = false;
    Subscriptions subscriptions_;
};
