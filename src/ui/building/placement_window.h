// While the player builds: what he can build of what, and the buttons that put a piece into its place.
#pragma once

#include "building/construction_settings.h"
#include "engine/canvas/controls.h"
#include "engine/windows/view_collections.h"
#include "model/records/items.h"
#include "services/analytics/analyticable.h"
#include "ui/items/thing_views.h"

class PlacementView final : public Extends<UiView, IAnalyticable> {
public:
    Ref<Button> ButtonInteract, ButtonRight, ButtonLeft, ButtonCancel;
    Ref<Text> whyNotText;
    Color canBuild, cannotBuild; // of the button that puts a piece up
    Color news, refusal;         // of the words
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{ButtonInteract.Get(), "placement_interact"}, {ButtonCancel.Get(), "placement_cancel"}};
    }
    DERIVED_FIELDS(PlacementView, UiView, (ButtonInteract, Part("[PlacementView] Button - Interact")),
                   (ButtonRight, Part("[PlacementView] Button - Right")),
                   (ButtonLeft, Part("[PlacementView] Button - Left")),
                   (ButtonCancel, Part("[PlacementView] Button - Cancel")), (whyNotText, Part()), canBuild, cannotBuild,
                   news, refusal)
};

/// A kind of structure.
class PrimitiveStructureView final : public UiView {
public:
    Ref<Image> structureIcon, frame;
    Ref<Button> structureButton;
    PrimitiveStructureVo StructureVo;
    DERIVED_FIELDS(PrimitiveStructureView, UiView, (structureIcon, Part()), (frame, Part()), (structureButton, Near()))
};
class PrimitiveStructureCollection final : public UiListCollection<PrimitiveStructureView> {};

/// What a piece of the chosen kind can be made of, and how much of it the player has.
class FastResourceView final : public UiView {
public:
    Ref<Text> countText;
    Ref<Image> pieceIcon, resourceIcon, frame;
    Ref<Button> resourceButton;
    ItemVo ResourceVo; // for one piece
    EObjectType OutputItem{};
    void Count(int count);
    DERIVED_FIELDS(FastResourceView, UiView, (countText, Part()), (pieceIcon, Part()), (resourceIcon, Part()),
                   (frame, Part()), (resourceButton, Near()))

private:
    int count_ = -1; // none is shown yet
};
class FastResourcesCollection final : public UiListCollection<FastResourceView> {};

class FastBuildingView final : public UiView {
public:
    Ref<PrimitiveStructureCollection> primitiveStructureCollection;
    Ref<FastResourcesCollection> fastResourcesCollection;
    Ref<CollectionContainerItem> costCollection; // all that the chosen piece takes
    Ref<Text> readyText;                         // instead of the cost, if one is there already
    Color enough, tooLittle;
    DERIVED_FIELDS(FastBuildingView, UiView, (primitiveStructureCollection, Near()), (fastResourcesCollection, Near()),
                   (costCollection, Near()), (readyText, Part()), enough, tooLittle)
};
