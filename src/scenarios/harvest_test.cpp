// Cutting trees and breaking boulders, with each button and key.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "engine/render/model.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "places/location_settings.h"
#include "places/world_objects.h"
#include "ui/hud/hint.h"
#include "world/location_parts.h"

namespace {

/// The player starts with an axe and a hammer.
class HarvestResourcePlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override { StartWith({{EObjectType::Axe, 1}, {EObjectType::Hammer, 1}}); }

    /// Puts a resource in front of the player. Each blow gives one plank or stone.
    GameEntity& GoTo(EObjectType type, int blows, float respawnTime) {
        // Holds the part that the entries of the tree and the boulder share. With 1 blow and 60
        // seconds, the tree's entry becomes ["Tree", 1, 1, 60, [["Plank", 1]]].
        std::string row = Format(R"(", {0}, {0}, {1}, [[")", blows, respawnTime);
        // Has to come before Load, because the services read the table when the game starts.
        ResourceSubstitute::ReplaceSubstitute(Tables::FromJson<ILocationSettingsBase>(Json::Parse(
            R"({ "values": [{ "title": "Trial", "locationType": "FishermanVillage", "freeLootCount": 0, "temperature": 16,
                 "difficulty": 1, "locationResources": [["Tree)" +
            row + R"(Plank", 1]]], ["StoneBoulder)" + row + R"(Stone", 1]]]] }] })")));
        Load("TestLocation");
        Vector3 place{0.3f, 0, 1.8f};
        GameEntity& resource = *SceneServices().Resolve<IObjectService>().SpawnLoot(type, place);
        // The resource is spawned by hand, so the test itself adds the data for growing back:
        // place, time, owner, and an action entity that refers to it by uid.
        resource.AddInitialPosition(place);
        resource.AddRespawnTime(respawnTime);
        resource.AddOwner(GameWorld().locationEntity()->uid());
        Contexts::sharedInstance().action().CreateEntity().AddRespawnResource(resource.uid());
        Pause(1);
        // Looks one unit above the foot of the resource, not at the ground.
        LookAt(place + Vector3::Up());
        Pause(1); // until the tool is in hand
        return resource;
    }
    static int Count(EObjectType type) {
        int count = 0;
        // Adds up the sizes of the stacks: 3 and 4 planks in two cells count as 7. Items in the
        // backpack are not included.
        for (ContainerItemEntity* item : ItemsIn(Inventory())) count += item->objectType() == type ? item->count() : 0;
        return count;
    }

    // Follows a resource that falls after one blow and needs 60 s to grow back. It is still gone
    // after 45 s. About 21 s later its time is over, but the player has been facing it since
    // returning. One second of looking away is then enough, and a further blow gives the second
    // item.
    void GoneForAMinute(EObjectType type, EObjectType gives) {
        GameEntity& resource = GoTo(type, 1, 60);
        Attack(4);
        EXPECT_EQ(Count(gives), 1);
        EXPECT_TRUE(resource.isInvisible());
        // A hidden resource must not offer itself for interaction either.
        EXPECT_FALSE(GameWorld().interactInfo());
        SetPlayerPosition({0, 0, 7.5f}); // the resource is behind the player
        Pause(45);
        EXPECT_TRUE(resource.isInvisible());
        SetPlayerPosition({});
        FakeMoveForward(); // checks that nothing blocks the way
        Pause(1.2f);
        FakeMoveStop();
        // The resource stands at z = 1.8 and the walk starts at 0, so a player beyond 3 has passed
        // through its place.
        EXPECT_GT(Player().position().z, 3);
        SetPlayerPosition({});
        Pause(20);
        EXPECT_TRUE(resource.isInvisible()); // it does not grow while the player looks
        SetPlayerPosition({0, 0, 7.5f});
        Pause(1);
        EXPECT_FALSE(resource.isInvisible());
        SetPlayerPosition({});
        Pause(2);
        Attack();
        Pause(2);
        EXPECT_EQ(Count(gives), 2);
    }

    // --- input ---

    Input& Hand() { return Game().engine.input; }
    // Touches the middle of the screen directly. Press would not do, because it needs an interface
    // object to aim at, while the target here is in the world.
    void TapAhead() {
        ScreenInfo screen = Game().engine.device.Screen();
        for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up}) {
            Hand().Touch(0, phase, {screen.width / 2.f, screen.height / 2.f});
            Frames(2);
        }
    }
    // Unlike PressKey, this makes no frame after the release, so the game sees the key go up only
    // in the next step of the test.
    void HoldKey(EKey key, float seconds = 0.1f) {
        Hand().Key(key, true);
        Pause(seconds);
        Hand().Key(key, false);
    }
    void HoldMouse(EMouseButton button) {
        Hand().MouseButton(button, true);
        Pause(0.1f);
        Hand().MouseButton(button, false);
    }
};

/// A tree can be cut by touch, by key and by mouse.
TEST_F(HarvestResourcePlayableTest, Harvest_Test) {
    // With 100 blows the tree outlasts all the blows of this test.
    GoTo(EObjectType::Tree, 100, 600);
    Picture("tree");
    int planks = 0;
    auto harvests = [&](const char* with, const std::function<void()>& act) {
        act();
        Pause(2);
        // The expected count grows by one with each kind of input, so an input that does nothing,
        // or strikes twice, is named in the report.
        EXPECT_EQ(Count(EObjectType::Plank), ++planks) << with;
    };
    harvests("a finger on the attack button", [&] { Attack(); });
    harvests("a tap on the tree", [&] { TapAhead(); });
    harvests("E", [&] { HoldKey(EKey::E); });
    // After a key was used, the game locks the mouse.
    harvests("the left mouse button", [&] { HoldMouse(EMouseButton::Left); });
    harvests("the right mouse button", [&] { HoldMouse(EMouseButton::Right); });

    for (auto& strike : std::vector<std::function<void()>>{[&] { Attack(5); }, [&] { HoldKey(EKey::E, 5); }}) {
        strike();
        Pause(2);
        // How many blows fit into five seconds is left open. At least three are required, and the
        // count is then read anew for the next round.
        EXPECT_GE(Count(EObjectType::Plank), planks + 3); // one blow after another
        planks = Count(EObjectType::Plank);
    }

    FakeTouchLeft(2000); // without a tree there is nothing to strike
    Pause(2);
    // Read again after the pause, as the baseline for the inputs that must have no effect.
    planks = Count(EObjectType::Plank);
    auto strokes = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Tool(), GameMatcher::Interacting()));
    HoldKey(EKey::E);
    Attack();
    // Checked before the pause: a stroke that had begun would be over after it and no longer in
    // the group.
    EXPECT_EQ(strokes.Count(), 0);
    Pause(2);
    EXPECT_EQ(Count(EObjectType::Plank), planks);
}

TEST_F(HarvestResourcePlayableTest, Harvest_Tool_Break_Test) {
    GoTo(EObjectType::Tree, 1, 600);
    // Leaves each tool a single use. The blow that breaks the axe must still give its plank.
    for (ContainerItemEntity* item : ItemsIn(Inventory())) item->ReplaceDurability(1);
    Attack();
    Pause(2);
    EXPECT_EQ(Count(EObjectType::Plank), 1);
    EXPECT_EQ(Count(EObjectType::Axe), 0);
}

TEST_F(HarvestResourcePlayableTest, AToolInTheBackpackIsUsed) {
    CarryAtStart({{EObjectType::MilitaryBackpack, 1}, {EObjectType::Axe, 1}});
    GoTo(EObjectType::Tree, 1, 600);
    OpenInventory();
    DragItem(*AssertUiViewActive<InventoryView>().GetSlotOfType(EObjectType::Axe), Cell<BackpackView>(0));
    // With the inventory empty, the axe that cuts the tree can only come from the backpack.
    EXPECT_EQ(ItemsIn(Inventory()).Count(), 0u);
    Close();
    Pause(1);
    Attack();
    Pause(2);
    EXPECT_EQ(Count(EObjectType::Plank), 1);
}

TEST_F(HarvestResourcePlayableTest, LookingAwayFromATreeBringsTheWeaponBack) {
    CarryAtStart({{EObjectType::BaseballBat, 1}, {EObjectType::Axe, 1}});
    GoTo(EObjectType::Tree, 100, 600);
    auto held = [&] {
        return Contexts::sharedInstance()
            .containerItem()
            .GetEntityWithUid(Player().itemInHands().ItemUid)
            ->objectType();
    };
    // The player carries a bat as well, but facing a tree puts the axe in hand.
    EXPECT_EQ(held(), EObjectType::Axe);
    Vector3 aside{-1.5f, 0, 0.8f};
    // Something to pick up, away from the tree. The bat must return even though the player again
    // faces an object to interact with, just not one that needs a tool.
    SceneServices().Resolve<IObjectService>().SpawnLoot(EObjectType::EdibleMushroom, aside);
    LookAt(aside);
    Pause(1);
    // An ASSERT, because the next line reads through the result.
    ASSERT_TRUE(GameWorld().interactInfo());
    EXPECT_EQ(GameWorld().interactInfo()->Type, InteractType::Loot);
    EXPECT_EQ(held(), EObjectType::BaseballBat);
}

TEST_F(HarvestResourcePlayableTest, HoldingAttackDoesNotShootAfterTheTreeFalls) {
    CarryAtStart({{EObjectType::Makarov, 1}, {EObjectType::Axe, 1}});
    GoTo(EObjectType::Tree, 1, 600);
    // Uses the durability of the pistol as a measure of its shots, since firing lowers it. The
    // search covers the items of all containers, so it does not matter where the pistol is at that
    // moment. Without a pistol the result is 0, which the ASSERT below rules out.
    auto shots = [&] {
        int left = 0;
        for (ContainerItemEntity* item : Contexts::sharedInstance().containerItem().GetGroup(
                 ContainerItemMatcher::AllOf(ContainerItemMatcher::Durability(), ContainerItemMatcher::ObjectType())))
            if (item->objectType() == EObjectType::Makarov) left = item->durability();
        return left;
    };
    int before = shots();
    ASSERT_GT(before, 0);
    // One blow fells the tree, so for most of these five seconds the button is held with nothing
    // left to cut. The pistol must stay silent until the button is pressed anew.
    Attack(5);
    EXPECT_EQ(Count(EObjectType::Plank), 1);
    EXPECT_EQ(shots(), before);
    Attack();
    Pause(1);
    EXPECT_LT(shots(), before) << "a new press does not shoot";
}

TEST_F(HarvestResourcePlayableTest, Harvest_Get_Tool_For_Ad_Test) {
    CarryAtStart({});
    GoTo(EObjectType::Tree, 1, 600);
    auto& hint = AssertUiViewActive<HintView>();
    Attack();
    Pause(0.5f);
    // The attack button alone does not bring up the hint. The E key and a tap on the tree do, as
    // the next steps show.
    EXPECT_EQ(hint.Canvas->Alpha(), 0);
    HoldKey(EKey::E);
    Pause(0.5f);
    EXPECT_EQ(hint.Canvas->Alpha(), 1);
    Pause(6);
    // The hint goes away by itself if the player does not answer, and a tap brings it back.
    EXPECT_EQ(hint.Canvas->Alpha(), 0);
    TapAhead();
    Pause(0.5f);
    EXPECT_EQ(hint.Canvas->Alpha(), 1);
    // Seeing the hint gives nothing yet; the axe comes only after the button is pressed.
    EXPECT_EQ(ItemsIn(Inventory()).Count(), 0u);
    Picture("tree_no_tool");
    Press(*hint.ButtonAccept);
    Pause(5);
    EXPECT_EQ(Count(EObjectType::Axe), 1);
    Attack();
    Pause(2);
    EXPECT_EQ(Count(EObjectType::Plank), 1);
}

TEST_F(HarvestResourcePlayableTest, AMissingToolCostsCoinsWithoutAds) {
    // When ads fail, accepting the hint costs coins instead.
    AdsEndAs("Fail");
    CarryAtStart({});
    GoTo(EObjectType::Tree, 1, 600);
    SetPlayerCoins(100);
    TapAhead();
    Pause(0.5f);
    Picture("tree_tool_for_coins");
    Press(*AssertUiViewActive<HintView>().ButtonAccept);
    Pause(1);
    EXPECT_EQ(Count(EObjectType::Axe), 1);
    // The exact price is left open, so the test does not depend on it.
    EXPECT_LT(Coins(), 100);
}

TEST_F(HarvestResourcePlayableTest, ABoughtToolWithoutRoomGoesToTheInbox) {
    AdsEndAs("Fail");
    CarryAtStart({});
    UseInventory(1, 0, 1);
    GoTo(EObjectType::Tree, 1, 600);
    SetPlayerCoins(100);
    TapAhead();
    Pause(0.5f);
    // The order matters: the hint appears while there is still room for the axe, and the room is
    // gone when the player accepts.
    GiveItem(EObjectType::Stone, 1); // takes the last cell while the hint is shown
    Press(*AssertUiViewActive<HintView>().ButtonAccept);
    Pause(1);
    EXPECT_EQ(Count(EObjectType::Axe), 0);
    auto inbox = ItemsIn(Contexts::sharedInstance().container().inboxEntity()->uid());
    // An ASSERT, because the next line takes the first item of the inbox.
    ASSERT_EQ(inbox.Count(), 1);
    EXPECT_EQ(inbox.GetEntities()[0]->objectType(), EObjectType::Axe);
    EXPECT_LT(Coins(), 100);
}

/// A used-up resource grows back after its time, but never while the player looks.
TEST_F(HarvestResourcePlayableTest, Harvest_After_Respawn_Test) {
    GoneForAMinute(EObjectType::Tree, EObjectType::Plank);
}
TEST_F(HarvestResourcePlayableTest, ABoulderGrowsBackAfterAMinute) {
    GoneForAMinute(EObjectType::StoneBoulder, EObjectType::Stone);
}

// Starts without KeepStateInMemory, so the state is written to the scenario's data folder and can
// be read again after Restart.
class FellAndComeBackTest : public HarvestResourcePlayableTest {
protected:
    void SubstituteResources() override {
        StartUndisturbed();
        CarryAtStart({{EObjectType::Axe, 1}});
    }
};

TEST_F(FellAndComeBackTest, AFelledTreeStaysFelledAfterARestart) {
    GameEntity& tree = GoTo(EObjectType::Tree, 1, 600);
    // Copied because Restart resets the contexts, after which the reference to the tree must not
    // be used. The uid finds the tree again in the new game.
    Uid uid = tree.uid();
    Attack();
    Pause(2);
    // The tree is still falling when the game is stored. After the restart it must be down for
    // good, hidden and no longer falling.
    EXPECT_TRUE(tree.isResourceDestroying());
    // Without this wait the restart could come before the felled tree is in the files.
    GameStored();
    Restart();
    // Uses Load and not GoTo, which would spawn another tree. The one found by uid below comes
    // from the stored game. Its 600 s for growing back are far from over.
    Load("TestLocation");
    GameEntity* felled = GameWorld().GetEntityWithUid(uid);
    if (!felled || !felled->hasTransform()) Fail("The felled tree is gone after a restart");
    EXPECT_TRUE(felled->isInvisible());
    EXPECT_FALSE(felled->isResourceDestroying());
    for (Model* model : felled->transform()->GetObject().GetAllInChildren<Model>()) EXPECT_FALSE(model->Enabled());
}

TEST_F(FellAndComeBackTest, TreesLookTheSameAfterARestart) {
    auto look = [](GameEntity& tree) { return tree.transform()->GetObject().GetInChildren<Model>()->mesh; };
    GameEntity& tree = GoTo(EObjectType::Tree, 100, 600);
    Uid uid = tree.uid();
    // Keeps the name as a text of its own, since the tree it comes from does not survive the
    // restart.
    std::string before = look(tree);
    EXPECT_EQ(before, "oak") << "that is no tree of the fishermen's village";
    GameStored();
    Restart();
    Load("TestLocation");
    EXPECT_EQ(look(*GameWorld().GetEntityWithUid(uid)), before);
}

} // namespace
