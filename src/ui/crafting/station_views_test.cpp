/*
 * Checks on a recipe made from its scene that the ready mark stays hidden while locked, even with
 * all ingredients there.
 */
#include "ui/crafting/station_views.h"

#include "engine/engine.h"

#include <gtest/gtest.h>

TEST(StationViews, OnlyUnlockedRecipesAreTicked) {
    Engine engine;
    auto& recipe = *engine.scenes.Instantiate("stations/recipe").Get<StationCraftContainerItemView>();
    for (bool isLocked : {true, false}) {
        recipe.SetLocked(isLocked);
        recipe.SetHasAll(true);
        EXPECT_EQ(recipe.ImageReady->GetObject().ActiveSelf(), !isLocked);
    }
}
