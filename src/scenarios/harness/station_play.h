// Stations aboard the train, as a player uses them: walks up, looks down at them and presses the button.
#pragma once

#include "scenarios/harness/item_play.h"

class CraftStationEntity;

class StationPlayTest : public ItemPlayTest {
protected:
    /// From behind, one step away.
    void InteractWith(GameEntity& station);
    /// The first station that works and is no page of recipes.
    static GameEntity& GetGameStation();
    static CraftStationEntity& GetStation();
    void OpenWorkbench();
    void SelectStationRecipe(EObjectType type);
    /// Into its first cell.
    void MoveToBackpack(EObjectType type);
};

inline std::vector<ItemVo> Times(std::vector<ItemVo> items, int factor) {
    for (ItemVo& item : items) item.Count *= factor;
    return items;
}
