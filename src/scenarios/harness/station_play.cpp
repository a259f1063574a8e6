/*
 * Lets the player walk up to a working station, open its window, choose recipes and pack items.
 * GetGameStation picks the station in the game world, and GetStation finds the crafting entity
 * with the same uid, so the level that OpenWorkbench sets belongs to the station it then uses.
 */
#include "scenarios/harness/station_play.h"

#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/restorable.h"
#include "scenarios/harness/doubles.h"
#include "ui/crafting/station_views.h"
#include "ui/items/player_panels.h"

void StationPlayTest::InteractWith(GameEntity& station) {
    Step step(*this, "InteractWith");
    // Stands one unit from the station along z, then turns the view down. The pause gives the game
    // time to notice the station before the button is pressed.
    SetPlayerPosition(station.transform()->Position() + Vector3{0, 0, -1});
    FakeTouchDown(200);
    Pause(1);
    Interact();
    Pause(1);
}

GameEntity& StationPlayTest::GetGameStation() {
    for (GameEntity* station : GameWorld().GetGroup(GameMatcher::Station())) {
        const RestorableEntity* restorable = Contexts::sharedInstance().restorable().GetEntityWithUid(station->uid());
        // A station without a restorable entity needs no repair and counts as working.
        if (station->station().Type != EStationType::Blueprint && (!restorable || restorable->isRestored()))
            return *station;
    }
    // This function is static and cannot call Fail, so the report does not name the running steps.
    throw ScenarioFailure("There is no station that works");
}
CraftStationEntity& StationPlayTest::GetStation() {
    return *Contexts::sharedInstance().craftStation().GetEntityWithUid(GetGameStation().uid());
}

void StationPlayTest::OpenWorkbench() {
    Step step(*this, "OpenWorkbench");
    GetStation().ReplaceLevel(1);
    InteractWith(GetGameStation());
    AssertUiViewActive<StationCraftContainerView>();
    AssertUiViewActive<StationCraftStartView>();
}

void StationPlayTest::SelectStationRecipe(EObjectType type) {
    Step step(*this, Format("SelectStationRecipe({0})", type));
    // Returns with the first match, so the failure below is reached only if no slot has the type.
    for (auto* recipe : *AssertUiViewActive<StationCraftContainerView>().SlotsCollection)
        if (recipe->ObjectType == type) return Click(*recipe->BackgroundImage);
    Fail("There is no such recipe");
}

void StationPlayTest::MoveToBackpack(EObjectType type) {
    Step step(*this, Format("MoveToBackpack({0})", type));
    auto* slot = AssertUiViewActive<InventoryView>().GetSlotOfType(type);
    if (!slot) Fail("The item is not in the inventory");
    DragItem(*slot, Cell<BackpackView>(0));
}
