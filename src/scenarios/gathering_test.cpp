// Items that the player picks up in the world.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "items/object_settings.h"
#include "model/components/interact_info.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "places/world_objects.h"
#include "services/ads/ad_settings.h"
#include "services/ads/ads_service.h"
#include "services/purchases/revenue_targeting.h"
#include "ui/hud/hint.h"
#include "ui/popups/pay_for_action.h"
#include "ui/store/purchase_windows.h"
#include "world/layer_masks.h"

namespace {

// Puts one apple in front of the player and checks how it reaches the bag, with room or without.
// CollectWithoutRoom brings up the hint, AcceptHint takes its offer, and Collect then picks up the
// apple that was left lying.
class LootPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        StartWith({});
        // Ten cells, at most five more, 20 coins each. The tests below count on these numbers: one
        // added cell makes a capacity of 11, and its index is 10.
        UseInventory(10, 5, 20);
    }
    /// Drops an apple and looks at it.
    void GoToLoot() {
        Load("TestLocation");
        GameEntity& loot = *SceneServices().Resolve<IObjectService>().SpawnLoot(EObjectType::Apple, {0.5f, 1, 1});
        Pause(1); // until the apple has fallen
        // The position is read after the pause, since the apple starts at a height of 1 and would
        // otherwise be looked for in the air.
        LookAt(loot.transform()->Position());
    }
    void Collect(int cell) {
        Interact();
        // The whole log is compared, so an earlier line such as "NO ROOM;" must be gone before
        // this can match.
        WaitUntil([&] { return GameLog() == "+1 APPLE;"; }, 5, "the line in the log");
        Pause(1);
        OpenInventory();
        InventoryHasItem(cell, EObjectType::Apple, 1);
        Close();
        Pause(1);
    }
    static size_t Lying() { return GameWorld().GetGroup(GameMatcher::Loot()).Count(); }

    /// Tries to pick up an apple with a full bag. The hint that appears offers one more cell.
    HintView& CollectWithoutRoom(ERevenueTargetingType player) {
        // Takes the place of the empty list from SubstituteResources. It has to happen before
        // GoToLoot loads the location, where the player receives the items.
        UseTable<IDefaultItemsBase>("Loot/LootTest_DefaultItemsBase_InventoryFull");
        GoToLoot();
        // Needs the services of the loaded scene, and must come before Interact, which brings up
        // the hint whose offer depends on the type of player.
        SceneServices().Resolve<IRevenueTargetingHolder>().SetPlayerType(player);
        size_t lying = Lying();
        Interact();
        Pause(1);
        EXPECT_EQ(GameLog(), "NO ROOM;");
        // The apple must stay in the world when there is no room for it.
        EXPECT_EQ(Lying(), lying);
        auto& hint = AssertUiViewActive<HintView>();
        EXPECT_EQ(hint.Canvas->Alpha(), 1);
        // Coins are asked of a paying player, and of anyone when there is no video to watch. So
        // one of the two pictures is visible, not both: NonPaying with a video shows the video,
        // the other cases show coins.
        bool pays = player == ERevenueTargetingType::Paying || !SceneServices().Resolve<IRewardVideoService>().Exist();
        EXPECT_EQ(hint.ImageCoins->GetObject().ActiveSelf(), pays);
        EXPECT_EQ(hint.ImageVideo->GetObject().ActiveSelf(), !pays);
        return hint;
    }
    void AcceptHint() {
        Press("[HintView] Button - Accept");
        // The hint is hidden by its transparency. The view itself stays active, which is why it
        // can still be found here.
        EXPECT_EQ(AssertUiViewActive<HintView>().Canvas->Alpha(), 0);
    }
    static int Capacity() { return Contexts::sharedInstance().container().inventoryEntity()->capacity(); }
};

TEST_F(LootPlayableTest, Collect_Loot) {
    GoToLoot();
    Picture("loot");
    Collect(0);
}

TEST_F(LootPlayableTest, Collect_Loot_ExpandInventory_Via_Hint_PayingUser) {
    HintView& hint = CollectWithoutRoom(ERevenueTargetingType::Paying);
    Picture("loot_hint");
    SetPlayerCoins(100);
    // Read before the hint is accepted. The text must begin with a number, or std::stoi throws.
    int price = std::stoi(hint.TextCoinPrice->Value());
    AcceptHint();
    EXPECT_EQ(Capacity(), 11);
    EXPECT_EQ(Coins(), 100 - price);
    // The first ten cells are full, so the apple must land in the added one, at index 10.
    Collect(10);
}

/// The hint sells the missing coins, then adds a slot.
TEST_F(LootPlayableTest, Collect_Loot_ExpandInventory_Via_Hint_PayingUser_Not_Enough_Coins) {
    HintView& hint = CollectWithoutRoom(ERevenueTargetingType::Paying);
    int price = std::stoi(hint.TextCoinPrice->Value()), coins = Coins();
    AcceptHint();
    // The amount is read while the purchase window is open, before the purchase is made.
    int bought = std::stoi(AssertUiViewActive<FrictionlessIapPurchaseView>().RewardAmount->Value());
    InteractWithFrictionlessIapView();
    Pause(3);
    EXPECT_EQ(Capacity(), 11);
    // The purchase and the cell are settled in one go: 5 coins, 100 bought and a price of 20 would
    // leave 85.
    EXPECT_EQ(Coins(), coins + bought - price);
}

TEST_F(LootPlayableTest, Collect_Loot_ExpandInventory_Via_Hint_NonPayingUser) {
    CollectWithoutRoom(ERevenueTargetingType::NonPaying);
    AcceptHint();
    // Gives the video time to end before the new cell is checked.
    Pause(4);
    EXPECT_EQ(Capacity(), 11);
    Collect(10);
}

/// Without an ad network, as on a desktop computer, only coins can pay.
TEST_F(LootPlayableTest, MoreRoomCostsCoinsWithoutAds) {
    // Leaves the game without a reward video, so CollectWithoutRoom expects the picture of coins
    // even for a NonPaying player. It has to come before the location is loaded.
    ResourceSubstitute::RemoveSubstitute<IAdEmulatorSettings>();
    CollectWithoutRoom(ERevenueTargetingType::NonPaying);
    SetPlayerCoins(100);
    AcceptHint();
    EXPECT_EQ(Capacity(), 11);
    // The hint took 20 of the 100 coins. The window opened from the bag below takes another 20,
    // which leaves 60.
    EXPECT_EQ(Coins(), 80);

    OpenInventory();
    ExpandContainer<InventoryView>();
    auto& offer = AssertUiViewActive<VideoAdOrCoinsView>();
    Picture("room_for_coins");
    EXPECT_FALSE(offer.VideoAdButton->GetObject().ActiveSelf());
    Rect row = offer.CoinsButton->GetObject().Parent()->GetTransform().Rectangle()->ScreenRect();
    // With the video button hidden, the coin button must fill the width of the row.
    EXPECT_NEAR(offer.CoinsButton->Rectangle().ScreenRect().width, row.width, 1);
    Click(*offer.CoinsButton);
    EXPECT_EQ(Capacity(), 12);
    EXPECT_EQ(Coins(), 60);
}

TEST_F(LootPlayableTest, Collect_Loot_Do_Not_Use_Hint) {
    HintView& hint = CollectWithoutRoom(ERevenueTargetingType::NonPaying);
    // Nobody touches the hint. It has to fade by itself within six seconds and leave the bag as it
    // was.
    WaitUntil([&] { return hint.Canvas->Alpha() == 0; }, 6, "the end of the hint");
    EXPECT_EQ(Capacity(), 10);
}

/// Plays the shipped locations with their own tables.
class LooseThingsTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        StartUndisturbed();
        CarryAtStart({});
    }
    /// Expects every item to be on the ground: not in the air, nor below it or inside an object.
    void LieOnTheGround() {
        for (GameEntity* thing : GameWorld().GetGroup(GameMatcher::Loot())) {
            RaycastHit below;
            Vector3 place = thing->position();
            std::string what = Format("{0} at {1}, {2}, {3}", thing->objectType(), place.x, place.y, place.z);
            // The ray starts 0.9 above the item and is 2 long, so it ends 1.1 below. For an item
            // at 0.5, a surface at 0.45 passes. One at 0 means that it hangs in the air, and one
            // at 0.8 that it is inside something.
            if (Game().engine.physics.Raycast(place + Vector3::Up() * 0.9f, -Vector3::Up(), below, 2,
                                              ~LayerMasks::Interactable, Triggers::Ignore))
                EXPECT_NEAR(below.point.y, place.y, 0.1f) << what << " is not on " << below.object->Path();
            else ADD_FAILURE() << what << " has no ground below";
            // Looks for anything overhead. A roof is allowed, so this counts against items lower
            // than 0.05 and not against one at 0.2 on a raised floor.
            bool isCovered = Game().engine.physics.Raycast(place + Vector3::Up() * 0.3f, Vector3::Up(), below, 8,
                                                           ~LayerMasks::Interactable, Triggers::Ignore);
            EXPECT_FALSE(isCovered && place.y < 0.05f) << what << " comes through a floor";
        }
    }
};

TEST_F(LooseThingsTest, PickedUpItemsDoNotComeBack) {
    Load("FishermanVillage");
    auto things = GameWorld().GetGroup(GameMatcher::Loot());
    size_t count = things.Count();
    // The number of items placed in the location. It has to change along with them.
    EXPECT_EQ(count, 38u);
    LieOnTheGround();
    DestroyZombies();

    GameEntity* nearest = nullptr;
    // Measures from the origin of the world, not from the player.
    for (GameEntity* thing : things)
        if (!nearest || thing->position().Magnitude() < nearest->position().Magnitude()) nearest = thing;
    // Copies of the id and the place are kept, because the entity is gone once the item has been
    // picked up.
    Uid taken = nearest->uid();
    Vector3 place = nearest->position();
    for (Vector3 side : {Vector3{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 0, 0}}) { // one side may be blocked by a wall
        SetPlayerPosition(place + side);
        Pause(0.5f);
        LookAt(place);
        // Stays at the first side from which the item is offered. If there is none, the count
        // below shows it.
        if (auto& info = GameWorld().interactInfo(); info && info->Type == InteractType::Loot) break;
    }
    Picture("loose_thing");
    Interact();
    Pause(1);
    EXPECT_EQ(things.Count(), count - 1);
    GameStored();

    Restart();
    Load("FishermanVillage");
    // The group is fetched anew, as `things` belongs to the game before the restart.
    EXPECT_EQ(GameWorld().GetGroup(GameMatcher::Loot()).Count(), count - 1);
    // The count alone could hide that another item is missing and this one is back.
    EXPECT_FALSE(GameWorld().GetEntityWithUid(taken));
}

TEST_F(LooseThingsTest, LooseItemsLieOnTheGround) {
    for (auto [scene, count] : {std::pair("Station", 30u), {"SheriffShelter", 26u}}) {
        Load(scene);
        EXPECT_EQ(GameWorld().GetGroup(GameMatcher::Loot()).Count(), count) << scene;
        LieOnTheGround();
        // Each location is checked in a game of its own.
        Restart();
    }
}

} // namespace
