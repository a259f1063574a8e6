// The HUD while the player builds: the pieces, the materials for them, and the buttons that place a piece.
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
    Color canBuild, cannotBuild; // of the button that places a piece
    Color news, refusal;         // of the texts
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{ButtonInteract.Get(), "placement_interact"}, {ButtonCancel.Get(), "placement_cancel"}};
    }
    DERIVED_FIELDS(PlacementView, UiView, (ButtonInteract, Part("[PlacementView] Button - Interact")),
                   (ButtonRight, Part("[PlacementView] Button - Right")),
                   (ButtonLeft, Part("[PlacementView] Button - Left")),
                   (ButtonCancel, Part("[PlacementView] Button - Cancel")), (whyNotText, Part()), canBuild, cannotBuild,
                   news, refusal)
};

/// A kind of structure to choose.
class PrimitiveStructureView final : public UiView {
public:
    Ref<Image> structureIcon, frame;
    Ref<Button> structureButton;
    PrimitiveStructureVo StructureVo;
    DERIVED_FIELDS(PrimitiveStructureView, UiView, (structureIcon, Part()), (frame, Part()), (structureButton, Near()))
};
class PrimitiveStructureCollection final : public UiListCollection<PrimitiveStructureView> {};

/// A material for a piece of the chosen kind, and how much of it the player has.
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
    int count_ = -1; // -1: no count is shown yet
};
class FastResourcesCollection final : public UiListCollection<FastResourceView> {};

class FastBuildingView final : public UiView {
public:
    Ref<PrimitiveStructureCollection> primitiveStructureCollection;
    Ref<FastResourcesCollection> fastResourcesCollection;
    Ref<CollectionContainerItem> costCollection; // everything that the chosen piece costs
    Ref<Text> readyText;                         // shown instead of the cost if a piece is ready
    Color enough, tooLittle;
    DERIVED_FIELDS(FastBuildingView, UiView, (primitiveStructureCollection, Near()), (fastResourcesCollection, Near()),
                   (costCollection, Near()), (readyText, Part()), enough, tooLittle)
};
