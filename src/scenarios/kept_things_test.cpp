// Items in the player's own chests, and in boxes of missions, stay as they were left.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/journey.h"

#include "building/constructions_service.h"
#include "combat/weapon_modules.h"
#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/components/constructions_map.h"
#include "model/container_item.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "ui/items/loot_windows.h"

namespace {

// A test here takes snapshots with Owned() and Left(), then leaves the place or the game, comes
// back and compares with Same(). The helpers fill containers through the game's own services, so a
// test can prepare a chest without playing through the steps of a player.
class KeptThingsScenario : public JourneyTest {
protected:
    void SubstituteResources() override {
        StartUndisturbed();
        // The village loads the scene of the test location, while the station keeps its own scene,
        // because the tests need the box that stands there.
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "FishermanVillage",
            "locationScenes": [["FishermanVillage", "TestLocation"], ["Station", "Station"]] })")));
    }
    // Builds only on ground owned by the current location. The floor goes down first and the chest
    // one unit above it, on the same piece of ground. The first match is used, and without one the
    // test ends here.
    GameEntity& PutUpChest() {
        auto& furniture = SceneServices().Resolve<IFurnitureFactory>();
        Uid location = GameWorld().locationEntity()->uid();
        for (GameEntity* ground : GameWorld().GetGroup(GameMatcher::ConstructionsMap()).GetEntities()) {
            if (!ground->hasOwner() || ground->owner().Uid != location) continue;
            furniture.Create(*ground, EObjectType::WoodenFloor, {0, 0, 0}, {});
            return furniture.Create(*ground, EObjectType::Chest, {0, 1, 0}, {});
        }
        Fail("There is no ground to build on");
    }
    // The stack size comes from the settings of the item's type. The container may be a chest, a
    // gun or a backpack, since each is addressed by its uid. The returned reference is the entity
    // that the service reports for the added item.
    ContainerItemEntity& Put(EObjectType type, int count, Uid container) {
        int stack = SceneServices().Resolve<IObjectsSettingBase>().GetObject(type).maxItemCountInSlot;
        auto added = SceneServices().Resolve<IContainerService>().AddItem(type, count, stack, container, {});
        if (!added.Success) Fail("The item does not fit into the container");
        return *Contexts::sharedInstance().containerItem().GetEntityWithUid(added.CreateOrUpdateItemUid);
    }
    /// Opens the box of a mission at the station.
    void SearchBox() {
        DestroyZombies();
        Vector3 box = InScenes().FindObject("Signalman's box")->GetTransform().Position();
        // Stands 1.1 units from the box along z and faces it. The pause before the interaction
        // gives the game time to notice what the player is looking at.
        SetPlayerPosition(box + Vector3{0, -0.1f, -1.1f});
        LookAt(box);
        Pause(0.5f);
        InteractWithContainer();
    }
};

TEST_F(KeptThingsScenario, ItemsStayUnchangedInAChest) {
    GoOn();
    DestroyZombies();
    Uid chest = PutUpChest().uid();
    Put(EObjectType::Apple, 3, chest);
    Put(EObjectType::FootballHelmet, 1, chest);
    ContainerItemEntity &gun = Put(EObjectType::Makarov, 1, chest),
                        &backpack = Put(EObjectType::MilitaryBackpack, 1, chest);
    gun.ReplaceQuality(2);
    gun.ReplaceDurability(20);
    // The module's container is the gun itself, and the nails below go into the backpack, so the
    // chest holds items that contain other items.
    Put(EObjectType::IncreasedDurability, 1, gun.uid());
    // The module was added directly through the container service, so the gun is recalculated
    // here, before the snapshot is taken.
    SceneServices().Resolve<IWeaponRecalculateService>().Recalculate(gun.uid());
    Pause(0.5f); // until the backpack has a container of its own
    Put(EObjectType::Nail, 10, backpack.uid());
    SavedThings owned = Owned(), left = Left();

    // Going away and returning makes the village the current place again, so both Left() snapshots
    // describe the same location.
    TravelTo(Station);
    TravelTo(Village);
    EXPECT_TRUE(Same(Owned(), owned));
    EXPECT_TRUE(Same(Left(), left));

    DestroyZombies();
    SetPlayerPosition({0, 0.15f, -1.3f});
    LookAt({0, 0.4f, 0});
    Pause(0.5f);
    Interact();
    AssertUiViewActive<ChestPanelView>();
    Pause(0.5f);
    Press("[ChestView] Button - TakeAll");
    // Selecting an apple after everything was taken out shows that it reached the inventory, and
    // the Use button shows that it still works as an item.
    PressInventoryItem(EObjectType::Apple);
    Pause(0.5f);
    ObjectActive("[InventoryView] Button - Use");
    Picture("kept_things");
    Close();
}

/// The player leaves the items in the box of a mission, and takes them at the next visit.
TEST_F(KeptThingsScenario, ItemsStayUnchangedInABoxThatIsFilledOnce) {
    GoOn();
    TravelTo(Station);
    // Wraps any way of leaving the game: it takes the snapshot just before, continues the game
    // afterwards and compares. What the test did earlier is therefore part of the expected state.
    auto isSame = [this](auto leave) {
        SavedThings left = Left();
        leave();
        GoOn();
        return Same(Left(), left);
    };
    SearchBox();
    Close();
    EXPECT_TRUE(isSame([this] { BackToMenu(); }));
    EXPECT_TRUE(isSame([this] { Restart(); }));
    // The box is now emptied, so the last comparison would fail if the box were filled again on
    // the next start.
    SearchBox();
    Press("[DropContainer] Button - TakeAll");
    Pause(0.5f);
    EXPECT_TRUE(isSame([this] { BackToMenu(); }));
}

/// After the copy, the player empties a mission's box at the station and fills their own chest in the village.
TEST_F(KeptThingsScenario, ACloudCopyRestoresBoxesAndChests) {
    GoOn();
    DestroyZombies();
    // The uid is used again after two trips, when nails are put into the chest, so the chest must
    // keep it across visits.
    Uid chest = PutUpChest().uid();
    Put(EObjectType::Apple, 3, chest);
    SavedThings village = Left();
    TravelTo(Station);
    SearchBox();
    Close();
    SavedThings owned = Owned(), station = Left();
    SaveCopy();
    PressEscape();

    // From here on, both locations are changed and saved, so the latest save differs from the copy
    // in the station as well as in the village.
    SearchBox();
    Press("[DropContainer] Button - TakeAll");
    Pause(0.5f);
    Close();
    TravelTo(Village);
    Put(EObjectType::Nail, 10, chest);
    Save();
    RestoreCopy();

    GoOn();
    // The player was in the village when the copy was restored. Arriving at the station shows that
    // the copy brings back the player's place too.
    EXPECT_EQ(Here(), Station);
    EXPECT_TRUE(Same(Owned(), owned));
    EXPECT_TRUE(Same(Left(), station));
    TravelTo(Village);
    EXPECT_TRUE(Same(Left(), village));
}

} // namespace
