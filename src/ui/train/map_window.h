// The map window, in which the player chooses the train's destination.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"
#include "engine/windows/view_collections.h"
#include "model/records/keys.h"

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
    Ref<::RectTransform> Train;                    // above the train's location
    Ref<::RectTransform> Rails, TrainOnRails;      // shown during a trip
    DERIVED_FIELDS(MapView, UiView, (ImageCameraDrag, Part()), (ButtonClose, Part()), (MarkerCollection, Part()),
                   (Train, Required()), (Rails, Required()), (TrainOnRails, Required()))
};
