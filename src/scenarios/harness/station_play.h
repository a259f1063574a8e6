// Using stations aboard the train: walks up to them, looks down and presses the button.
#pragma once

#include "scenarios/harness/item_play.h"

class CraftStationEntity;

class StationPlayTest : public ItemPlayTest {
protected:
    /// Steps up to the station from behind and uses it.
    void InteractWith(GameEntity& station);
    /// Returns the first station that does not need a repair and is not the player's page of recipes.
    static GameEntity& GetGameStation();
    static CraftStationEntity& GetStation();
    void OpenWorkbench();
    void SelectStationRecipe(EObjectType type);
    /// Moves the item into the first cell of the backpack.
    void MoveToBackpack(EObjectType type);
};

inline std::vector<ItemVo> Times(std::vector<ItemVo> items, int factor) {
    for (ItemVo& item : items) item.Count *= factor;
    return items;
}
