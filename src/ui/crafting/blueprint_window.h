// The views of the page with handmade recipes.
#pragma once

#include "ui/crafting/craft_page.h"

// A recipe in the list that also shows its name, which the page's controller writes whenever it
// fills the slot.
class BlueprintContainerItemView final : public RecipeView {
public:
    Ref<Text> itemNameText;
    DERIVED_FIELDS(BlueprintContainerItemView, RecipeView, (itemNameText, Part()))
};
class BlueprintCraftContainerCollection final : public UiResizableListCollection<BlueprintContainerItemView> {};
class BlueprintCraftContainerView final : public UiView {
public:
    // The shared page controller uses this field by name, and resizes the list to one slot for
    // each recipe.
    Ref<BlueprintCraftContainerCollection> SlotsCollection;
    DERIVED_FIELDS(BlueprintCraftContainerView, UiView, (SlotsCollection, Near()))
};

class BlueprintCraftItemResultView final : public ACraftItemResultView {};
class BlueprintCraftStartView final : public ACraftStartView {
public:
    // Shows the item of the chosen recipe.
    Ref<BlueprintCraftItemResultView> ItemResultView;
    DERIVED_FIELDS(BlueprintCraftStartView, ACraftStartView, (ItemResultView, Near()))
};
