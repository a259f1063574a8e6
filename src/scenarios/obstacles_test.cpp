// Locked doors and blocked roads, opened with items or coins.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "model/attribute.h"
#include "model/components/blockage_vo.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/records/blockage_vo.h"
#include "places/blockages.h"
#include "places/doors.h"
#include "places/locked_doors.h"
#include "ui/places/obstacles.h"
#include "ui/store/purchase_windows.h"

namespace {

// Plays the unlocking of doors for a player with three planks and three stones. AskFor has to come
// before AssertOpensAndCloses, as it stores the rotation of the closed door that the latter
// compares with.
class LockedDoorPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        StartWith({{EObjectType::Plank, 3}, {EObjectType::Stone, 3}});
        UseTable<ILockedDoorBase>("Door/LockedDoorBaseTest");
    }
    // Takes the first door of this type, so the location should have one of each type that is
    // tested.
    Transform& Door(EDoorType type) {
        for (auto* door : InScenes().FindAll<DoorView>())
            if (door->doorType == type) return door->GetTransform();
        Fail("There is no such door");
    }
    // The slots follow the order of the items in StartWith: planks first, then stones. The
    // inventory is closed again, so that the next step acts on the world.
    void AssertHas(int planks, int stones) {
        OpenInventory();
        InventoryHasItem(0, EObjectType::Plank, planks);
        InventoryHasItem(1, EObjectType::Stone, stones);
        Close();
        Pause(1);
    }
    // This is the upper limit of the stamina, not what is left of it at the moment.
    static float Stamina() { return Contexts::sharedInstance().attribute().playerEntity()->activeMaxStamina(); }

    // Walks to the door from 3 m away along the world's z axis, whatever the rotation of the door,
    // and returns the offer in the window that opens.
    OfferForActionView& AskFor(EDoorType type) {
        SetPlayerPosition(Door(type).Position() + Vector3{0, 0, -3});
        Pause(1);
        FakeMoveForward();
        Pause(1);
        FakeMoveStop();
        Pause(1);
        // Has to be read before the interaction, while the door is certainly still untouched.
        closed_ = Door(type).Rotation();
        Interact();
        Pause(2);
        Picture(type == EDoorType::Wood ? "locked_door_wood" : "locked_door_metal");
        return *AssertUiViewActive<LockedDoorView>().offerForActionView;
    }
    /// Expects the door to be open after unlocking, and to close like any other.
    void AssertOpensAndCloses(EDoorType type) {
        EXPECT_NE(Door(type).Rotation(), closed_);
        FakeMoveForward();
        Pause(0.5f);
        FakeMoveStop();
        // The point is given in the door's own coordinates, so it moves with the open door: 0.55 m
        // to the side of its origin and 1 m up.
        LookAt(Door(type).TransformPoint({0.55f, 1, 0}));
        Pause(1);
        Interact();
        Pause(2);
        // The door has to come back to exactly the rotation it had before it was unlocked.
        EXPECT_EQ(Angle(closed_, Door(type).Rotation()), 0);
    }

private:
    Quaternion closed_;
};

TEST_F(LockedDoorPlayableTest, Door_UnlockAndOpen_ForResources) {
    Load("TestLocation");
    EXPECT_NEAR(Stamina(), 100, 0.1f);
    Click(AskFor(EDoorType::Wood).buttonResource->GetButton());
    EXPECT_NEAR(Stamina(), 90, 0.1f);
    // The wooden door takes one plank and two stones: 3 - 1 = 2 and 3 - 2 = 1. It also lowers the
    // stamina limit from 100 to 90.
    AssertHas(2, 1);
    AssertOpensAndCloses(EDoorType::Wood);
    // Opening and closing the unlocked door costs no more stamina.
    EXPECT_NEAR(Stamina(), 90, 0.1f);
}

TEST_F(LockedDoorPlayableTest, Door_UnlockAndOpen_ForCoins) {
    Load("TestLocation");
    SetPlayerCoins(100);
    Click(*AskFor(EDoorType::Metal).buttonMoney);
    EXPECT_LT(Coins(), 100);
    // Paying with coins leaves both stacks whole.
    AssertHas(3, 3);
    AssertOpensAndCloses(EDoorType::Metal);
}

/// The store takes its time, and the door is gone by then.
TEST_F(LockedDoorPlayableTest, CoinsBoughtForADoorThatIsGoneAreKept) {
    Load("TestLocation");
    // Without coins, the click on the price leads to the purchase window instead of opening the
    // door.
    SetPlayerCoins(0);
    Click(*AskFor(EDoorType::Metal).buttonMoney);
    std::string bought = AssertUiViewActive<FrictionlessIapPurchaseView>().RewardAmount->Plain();
    // The doors go while the purchase is still open, so it ends with nothing to spend the coins
    // on.
    for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()).GetEntities()) door->isDestroyed(true);
    InteractWithFrictionlessIapView();
    // The player started with 0 coins, so the balance equals the bought amount only if nothing was
    // taken for the door.
    EXPECT_EQ(std::to_string(Coins()), bought);
}

class BlockagePlayableTest : public ItemPlayTest {
protected:
    struct Blockages final : Implements<IBlockagesBase> {
        // The price equals the two pieces of wood that the player starts with, so paying it
        // empties the inventory.
        BlockageVo tree{
            EBlockageType::FallenTree, "Fallen Tree", "It's not a tree, it's a bush!", {{EObjectType::Wood, 2}}};
        const BlockageVo* GetByType(EBlockageType type) const override { return type == tree.type ? &tree : nullptr; }
    };
    void SubstituteResources() override {
        StartWith({{EObjectType::Wood, 2}});
        ResourceSubstitute::ReplaceSubstitute<IBlockagesBase>(std::make_shared<Blockages>());
    }
    // Returns the first blockage that has its data, and throws if there is none, so the callers
    // need no null check.
    static GameEntity& Tree() {
        for (GameEntity* blockage :
             GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Blockage(), GameMatcher::BlockageVo())))
            return *blockage;
        throw ScenarioFailure("There is no blockage");
    }
    // Loads the location, walks up to the tree and opens its window. It also sets the coins to 0,
    // so a test that needs coins has to set them afterwards.
    OfferForActionView& AskForTree() {
        Load("TestLocation");
        SetPlayerCoins(0);
        SetPlayerPosition(InScenes().FindFirst<BlockageView>()->GetTransform().Position() + Vector3{0, 0, -1});
        Pause(1);
        FakeMoveForward();
        Pause(1);
        FakeMoveStop();
        Pause(0.5f);
        FakeTouchDown(200);
        Pause(1);
        Interact();
        Pause(1);
        EXPECT_FALSE(Tree().isInvisible());
        EXPECT_TRUE(Tree().isOpened());
        Picture("blockage");
        return *AssertUiViewActive<BlockageRemoveView>().OfferForActionView;
    }
    void AssertRemoved() {
        // A removed tree is invisible, but its entity remains. Tree() would throw here if the
        // entity were gone.
        EXPECT_TRUE(Tree().isInvisible());
        EXPECT_FALSE(Tree().isOpened());
        AssertUiViewInactive<BlockageRemoveView>();
    }
};

TEST_F(BlockagePlayableTest, Blockage_Remove_Resources) {
    Click(AskForTree().buttonResource->GetButton());
    AssertRemoved();
    auto& world = Contexts::sharedInstance();
    EXPECT_EQ(world.containerItem().GetEntitiesWithInContainer(world.container().inventoryEntity()->uid()).Count(), 0u);
}

/// The window of the blockage must stay open below the offer, and remember the purchase.
TEST_F(BlockagePlayableTest, TheBlockageWindowStaysOpenBelowAnOfferOfCoins) {
    OfferForActionView& offer = AskForTree();
    Click(*offer.buttonMoney);
    Click(*AssertUiViewActive<FrictionlessIapPurchaseView>().CloseButton);
    // Closing the purchase without buying leaves the tree in place, and the wood can still be used
    // to pay.
    EXPECT_TRUE(offer.buttonResource->IsAvailable());
    EXPECT_FALSE(Tree().isInvisible());
    Click(*offer.buttonMoney);
    // The purchase also completes the removal; the offer is not clicked again.
    InteractWithFrictionlessIapView();
    AssertRemoved();
}

TEST_F(BlockagePlayableTest, Blockage_Remove_Coins) {
    OfferForActionView& offer = AskForTree();
    SetPlayerCoins(100);
    Click(*offer.buttonMoney);
    AssertRemoved();
    EXPECT_LT(Coins(), 100);
}

} // namespace
