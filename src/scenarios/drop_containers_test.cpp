// Crates and other containers of a location, and taking items out of them.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "items/container_service.h"
#include "items/containers.h"
#include "items/loot.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/marker.h"
#include "model/records/enemy_type.h"
#include "model/records/marker_types.h"
#include "places/object_spawn_settings.h"
#include "scenarios/harness/doubles.h"
#include "ui/hud/danger_panels.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/item_info.h"
#include "ui/items/loot_windows.h"
#include "ui/popups/pay_for_action.h"
#include "ui/popups/popups.h"
#include "world/game_extensions.h"

namespace {

/// Fills all containers with the same items.
class KnownLoot final : public Implements<IDropContainerService> {
public:
    KnownLoot(std::vector<ItemVo> outer, std::vector<ItemVo> inner)
        : outer_(std::move(outer)), inner_(std::move(inner)) {}
    DropContainerContent GenerateItems(Uid container, const ADropContainerVo&) override {
        return Content(container, outer_);
    }
    DropContainerContent CreateItems(Uid container, const ADropContainerVo&) override {
        return Content(container, outer_);
    }
    // Only this call uses the inner list, so a test can give the inner container other items than
    // the outer one, or none.
    DropContainerContent GenerateItemsForInner(Uid container, const ComplexDropContainerVo&) override {
        return Content(container, inner_);
    }

private:
    static DropContainerContent Content(Uid container, const std::vector<ItemVo>& items) {
        DropContainerContent content;
        for (const ItemVo& item : items)
            content.Items.push_back({.ObjectType = item.Type, .Count = item.Count, .ContainerUid = container});
        return content;
    }
    std::vector<ItemVo> outer_, inner_;
};

// The tests set up the tables, the loot and the inventory before they load a location, and set
// coins or survival points only afterwards, when there is a player. Things and FourThings hold no
// type twice, so each item needs a cell of its own unless the player already carries its type.
class DropContainerPlayableTest : public ItemPlayTest {
protected:
    inline static const std::vector<ItemVo> Things{
        {EObjectType::Ak47, 1}, {EObjectType::BaseballBat, 1}, {EObjectType::Apple, 1}};
    inline static const std::vector<ItemVo> FourThings{{EObjectType::BottleOfWater, 1},
                                                       {EObjectType::Apple, 1},
                                                       {EObjectType::Antidote, 1},
                                                       {EObjectType::Antiseptic, 1}};

    void SubstituteResources() override {
        StartWith({});
        UseTable<IObjectSpawnSettingsBase>("DropContainer/ObjectSpawnSettings");
        // Ten cells to begin with, at most ten more, and 20 coins for each added cell.
        // ExpandForFourThings shows the price: two cells cost 40 and three cost 60.
        UseInventory(10, 10, 20);
        Fill({{EObjectType::Plank, 3}, {EObjectType::Wood, 5}}, {});
    }
    /// Sets what all containers hold from now on.
    static void Fill(std::vector<ItemVo> outer, std::vector<ItemVo> inner) {
        ResourceSubstitute::ReplaceSubstitute<IDropContainerService>(
            std::make_shared<KnownLoot>(std::move(outer), std::move(inner)));
    }
    // Nine of the ten cells are taken at the start, so just one new type of item fits before the
    // player has to pay.
    void LeaveOneCell() { UseTable<IDefaultItemsBase>("DropContainer/DefaultItemsBase_Inventory_One_Slot_Empty"); }

    static Contexts& World() { return Contexts::sharedInstance(); }
    // Stands the player one unit from the first container of that type, along world z, and tilts
    // the view down. Callers interact right afterwards, so the player has to end up facing the
    // container.
    GameEntity& GoTo(EDropContainerType type) {
        for (GameEntity* container : GameWorld().GetGroup(GameMatcher::DropContainer())) {
            if (container->containerType() != type) continue;
            SetPlayerPosition(container->transform()->Position() + Vector3{0, 0, -1});
            Pause(0.5f);
            FakeTouchDown(600);
            return *container;
        }
        Fail(Format("There is no {0} container", type));
    }
    // Counts the outer container alone. The inner one has a uid of its own, so its items need a
    // separate call or CanTakeAll.
    static size_t CountIn(const GameEntity& container) { return ItemsIn(container.uid()).Count(); }
    template <class TView>
    int Filled() {
        auto& cells = *AssertUiViewActive<TView>().linkableContainerItems;
        // An empty cell carries a default Uid. Cells are counted, not pieces: a stack of 50 counts
        // as one.
        return static_cast<int>(std::ranges::count_if(cells, [](auto* cell) { return cell->EntityUid() != Uid(); }));
    }
    bool CanTakeAll() { return AssertUiViewActive<InnerDropContainerView>().TakeAllItemsButton->IsAvailable(); }

    GameEntity& OpenComplex() {
        GameEntity& container = GoTo(EDropContainerType::Complex);
        // Read before the window opens, so the check below compares the cells shown with the items
        // in the model. A count of zero would make that comparison worthless, hence the check
        // between.
        size_t count = CountIn(container);
        EXPECT_GT(count, 0u);
        InteractWithContainer();
        AssertUiViewActive<InventoryView>();
        EXPECT_EQ(Filled<ComplexDropContainerView>(), count);
        Pause(1);
        return container;
    }
    void TakeAll() { Press("[InnerContainer] Button - TakeAll"); }

    void UnlockAndEmpty() {
        Step step(*this, "UnlockAndEmpty");
        GameEntity& container = GoTo(EDropContainerType::Locked);
        // ASSERT_TRUE leaves only this helper; the calling test goes on with its own checks.
        ASSERT_TRUE(container.isLocked() && container.hasKeys());
        size_t count = CountIn(container);
        InteractWithContainer();
        Pause(1);
        // The first interaction must not open a locked crate. It brings up the action view, and
        // the contents appear only after that has been confirmed.
        AssertUiViewInactive<InventoryView>();
        AssertUiViewInactive<DropContainerPanelView>();
        Picture("crate_locked");
        InteractWithActionView();
        AssertUiViewInactive<AActionView>();
        EXPECT_FALSE(container.isLocked() || container.hasKeys());
        AssertUiViewActive<InventoryView>();
        EXPECT_EQ(Filled<DropContainerPanelView>(), count);
        Press("[DropContainer] Button - TakeAll");
        EXPECT_EQ(Filled<DropContainerPanelView>(), 0);
    }
    /// Takes four items with only one empty cell. The player pays for the missing cells, or for as many as can be
    /// added.
    void ExpandForFourThings(int maxExpandSlots, int price, size_t left) {
        // Both containers get the four items, but the inner one is locked and left alone. One cell
        // is free and three are missing, so the price is 20 times the smaller of three and
        // maxExpandSlots.
        Fill(FourThings, FourThings);
        LeaveOneCell();
        UseInventory(10, maxExpandSlots, 20);
        Load("TestLocation");
        // Exactly the price, so that a balance of 0 at the end proves the whole sum was charged.
        SetPlayerCoins(price);
        GameEntity& container = OpenComplex();
        TakeAll();
        EXPECT_EQ(AssertUiViewActive<VideoAdOrCoinsView>().CoinsCount->Value(), Format("{0}", price));
        InteractWithActionView();
        Pause(1);
        EXPECT_EQ(CountIn(container), left);
        EXPECT_EQ(Coins(), 0);
    }
};

// --- searching ---

TEST_F(DropContainerPlayableTest, InspectionInterrupted_WhenLookAway) {
    Load("TestLocation");
    GameEntity& container = GoTo(EDropContainerType::Complex);
    // Six seconds outlast the pauses of this test, so the search cannot finish before the player
    // looks away.
    container.ReplaceInspectionTime(6);
    EXPECT_FALSE(container.isInspected());
    Pause(0.5f);
    Interact();
    Pause(1);
    ASSERT_TRUE(container.isBeingInspected());
    auto& view = AssertUiViewActive<InspectionView>();
    EXPECT_TRUE(view.ViewRoot->ActiveInHierarchy());
    // CurrentTimeS counts down: with 5 of 6 seconds left the bar stands at 1 - 5 / 6, about 0.17.
    EXPECT_NEAR(view.ProgressBar->Amount(), 1 - container.countdown().CurrentTimeS / 6, 0.05f);
    EXPECT_NEAR(std::stof(view.TextTimer->Value()), container.countdown().CurrentTimeS, 1);
    Picture("crate_search");

    FakeTouchUp(1600);
    Pause(0.3f);
    FakeTouchLeft(700);
    Pause(0.3f);
    // Neither flag may remain: an interrupted search has stopped, but does not count as done.
    EXPECT_FALSE(container.isBeingInspected());
    EXPECT_FALSE(container.isInspected());
    EXPECT_FALSE(view.ViewRoot->ActiveInHierarchy());
}

/// Otherwise the container would open, and its window would hide the enemy behind the player.
TEST_F(DropContainerPlayableTest, AnAttackInterruptsASearch) {
    Load("TestLocation");
    GameEntity& container = GoTo(EDropContainerType::Complex);
    // The search runs for 0.5 seconds before the enemy appears, which then has 0.1 + 4 seconds to
    // attack. That is 4.6 in all, so a search of 6 seconds cannot end by itself first.
    container.ReplaceInspectionTime(6);
    Pause(0.5f);
    Interact();
    Pause(0.5f);
    ASSERT_TRUE(container.isBeingInspected());
    GameEntity& enemy =
        GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, Player().position() - Vector3::Forward());
    Pause(0.1f);
    enemy.ReplaceTarget(Player().uid());
    WaitUntil([&] { return enemy.hasAiAttack(); }, 4, "an attack");
    Frame();
    EXPECT_FALSE(container.isBeingInspected());
    EXPECT_FALSE(container.isInspected());
}

/// Weapons in a crate cannot be repaired or improved.
TEST_F(DropContainerPlayableTest, Open_Unlocked_Drop_Container_ItemInfoViewNoButtons) {
    Fill(Things, Things);
    Load("TestLocation");
    OpenComplex();
    Tap(&Cell<ComplexDropContainerView>(0));
    auto& info = AssertUiViewActive<WeaponItemInfoView>();
    EXPECT_FALSE(info.ButtonRepair->GetObject().ActiveInHierarchy());
    EXPECT_FALSE(info.ButtonImprovement->GetObject().ActiveInHierarchy());
    EXPECT_TRUE(info.WeaponCharacteristicsView->GetObject().ActiveInHierarchy());
    EXPECT_TRUE(info.ItemStarsView->GetObject().ActiveInHierarchy());
    Picture("crate_weapon");
}

/// Otherwise players would search the same cupboards again.
TEST_F(DropContainerPlayableTest, AnEmptyContainerIsLabelledEmpty) {
    Load("TestLocation");
    GameEntity& crate = OpenComplex();
    auto word = [&] { return AssertUiViewActive<InteractView>().interactLinkableButton->TextInteract->Value(); };
    auto signs = [&] {
        int count = 0;
        // Adds 1 for each interactable marker the crate owns; other markers of the crate do not
        // count.
        for (MarkerEntity* marker : World().marker().GetEntitiesWithOwner(crate.uid()))
            count += marker->markerType() == EMarkerType::Interactable;
        return count;
    };
    Close();
    Pause(1);
    EXPECT_EQ(word(), "Open");
    EXPECT_EQ(signs(), 1);
    Interact();
    // The default loot leaves the inner container empty, so one press empties the whole crate.
    TakeAll();
    Close();
    LookAt(crate.transform()->Position());
    Pause(1);
    EXPECT_EQ(word(), "Empty");
    EXPECT_EQ(signs(), 0);
    Picture("crate_empty");
}

// --- unlocking ---

TEST_F(DropContainerPlayableTest, Open_Locked_DropContainer_For_Coins) {
    Load("TestLocation");
    SetPlayerCoins(100);
    UnlockAndEmpty();
    EXPECT_LT(Coins(), 100);
}

/// The lock costs coins, which a new player has. Survival points stay untouched.
TEST_F(DropContainerPlayableTest, Open_Locked_DropContainer_For_Survival_Points) {
    Load("TestLocation");
    SetPlayerSurvivalPoints(500);
    UnlockAndEmpty();
    EXPECT_EQ(World().attribute().playerEntity()->survivalPoints(), 500);
}

TEST_F(DropContainerPlayableTest, Open_Inner_Container_ForSurvivalPoints) {
    Fill({{EObjectType::Apple, 2}, {EObjectType::BottleOfWater, 2}},
         {{EObjectType::Ak47, 1}, {EObjectType::Berries, 2}});
    Load("TestLocation");
    SetPlayerSurvivalPoints(500);
    GameEntity& container = OpenComplex();
    const ContainerEntity& inner = *ContainerExtensions::TryGetInnerContainer(World().container(), container.uid());
    ASSERT_TRUE(inner.isLocked());
    // Unlocking removes the coins component, so the price is worked out first. One coin counts as
    // ten survival points: 5 coins would cost 50 and leave 450.
    int price = inner.coins() * 10;
    // With the inner container locked, this empties the outer one only. The button then turns
    // unavailable although two items remain inside.
    TakeAll();
    EXPECT_EQ(ItemsIn(inner.uid()).Count(), 2u) << "items came out of a locked container";
    EXPECT_FALSE(CanTakeAll());

    Press("[InnerContainer] Button - Unlock");
    EXPECT_EQ(World().attribute().playerEntity()->survivalPoints(), 500 - price);
    EXPECT_FALSE(inner.isLocked() || inner.hasCoins());
    EXPECT_TRUE(CanTakeAll());
    TakeAll();
    EXPECT_EQ(Filled<InnerDropContainerView>(), 0);
    EXPECT_FALSE(CanTakeAll());
}

// --- taking all ---

TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_Success) {
    Fill(Things, Things);
    Load("TestLocation");
    OpenComplex();
    TakeAll();
    EXPECT_EQ(Filled<ComplexDropContainerView>(), 0);
    EXPECT_EQ(Filled<InventoryView>(), 3);
    // The inner container holds Things too, but it is locked, and what is in it does not keep the
    // button available.
    EXPECT_FALSE(CanTakeAll());
    Press("[CloseView] Button - Close");
}

/// The inventory has room for one of the three items.
TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_MoveOneItem) {
    Fill(Things, Things);
    LeaveOneCell();
    Load("TestLocation");
    OpenComplex();
    TakeAll();
    // Nine cells were taken and one was free: one item moves, two of the three stay behind, and
    // all ten cells are filled.
    EXPECT_EQ(Filled<ComplexDropContainerView>(), 2);
    EXPECT_EQ(Filled<InventoryView>(), 10);
}

TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_CannotExpandInventory_SlotsLimit) {
    Fill(Things, Things);
    LeaveOneCell();
    UseInventory(10, 0, 20);
    Load("TestLocation");
    GameEntity& container = OpenComplex();
    TakeAll();
    EXPECT_GT(CountIn(container), 0u);
    AssertUiViewActive<AlertView>(true);
    Picture("crate_no_room");
}

/// The notice must not move the buttons below a finger.
TEST_F(DropContainerPlayableTest, TheNoticeOfMissingRoomStaysUntilAllIsTaken) {
    Fill({{EObjectType::Ak47, 1}}, {});
    // Ten stacks take all ten cells, so the rifle finds no room.
    CarryAtStart(std::vector<ItemVo>(10, {EObjectType::Wood, 50}));
    UseInventory(10, 0, 20);
    Load("TestLocation");
    OpenComplex();
    PressInventoryCell(0);
    auto& bag = AssertUiViewActive<InventoryView>();
    auto isTold = [&] { return bag.TextNoRoom->GetObject().ActiveInHierarchy(); };
    float place = bag.ButtonDrop->Rectangle().ScreenRect().y;
    TakeAll();
    PressEscape(); // closes the message that no cells can be added
    EXPECT_TRUE(isTold());
    EXPECT_EQ(bag.ButtonDrop->Rectangle().ScreenRect().y, place);
    // Using up one whole stack frees a cell. The rifle fits then, and the notice goes.
    SceneServices().Resolve<IContainerService>().RemoveItemsFromPlayer({{EObjectType::Wood, 50}},
                                                                       ItemFromContainerSource::Use);
    Frames(2);
    TakeAll();
    EXPECT_FALSE(CanTakeAll());
    EXPECT_FALSE(isTold());
}

// Two cells can be added for 2 * 20 = 40. With the free one that makes three cells, so one of four
// items stays.
TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_ExpandInventory_Add_2_Slots) {
    ExpandForFourThings(2, 40, 1);
}
// Four cells could be added, but only the three missing ones are sold: 3 * 20 = 60, and nothing
// stays behind.
TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_ExpandInventory_Add_3_Slots) {
    ExpandForFourThings(4, 60, 0);
}

/// A player who cannot pay for the cells is offered coins, and then gets the cells.
TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_Frictionless_ExpandInventory) {
    Fill(Things, Things);
    LeaveOneCell();
    Load("TestLocation");
    GameEntity& container = OpenComplex();
    TakeAll();
    // Two cells are missing, which cost 40. No coins were set, so confirming leads on to the offer
    // of coins, and accepting that also has to complete the purchase of the cells.
    InteractWithActionView();
    InteractWithFrictionlessIapView();
    Pause(1);
    EXPECT_EQ(CountIn(container), 0u);
    EXPECT_FALSE(CanTakeAll());
}

/// Items of the inner container join existing stacks, so one more slot is enough.
TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_ExpandInventory_InnerItemsMerged) {
    // Two types need two cells, one free and one added. The second bottle and the second apple
    // join these stacks, so four items fit in two cells; if they took cells of their own, the
    // limit of one added cell would leave some behind.
    std::vector<ItemVo> both{{EObjectType::BottleOfWater, 1}, {EObjectType::Apple, 1}};
    Fill(both, both);
    LeaveOneCell();
    UseInventory(10, 1, 20);
    Load("TestLocation");
    SetPlayerCoins(100);
    SetPlayerSurvivalPoints(500);
    GameEntity& container = OpenComplex();
    // Unlocked first, so that a single TakeAll covers both containers.
    Press("[InnerContainer] Button - Unlock");
    TakeAll();
    Pause(1);
    InteractWithActionView();
    Pause(2);
    EXPECT_FALSE(CanTakeAll());
    EXPECT_EQ(CountIn(container), 0u);
}

/// Dropping an item makes room for another one from the container.
TEST_F(DropContainerPlayableTest, TakeAllItems_DropContainer_MoveOneItem_After_Drop) {
    Fill(Things, Things);
    // Two cells are free, so two of the three items move and one waits.
    CarryAtStart(std::vector<ItemVo>(8, {EObjectType::Wood, 50}));
    Load("TestLocation");
    OpenComplex();
    TakeAll();
    AssertUiViewActive<AActionView>();
    Press("[ActionView] Button - CloseTopRight");
    AssertUiViewInactive<AActionView>();
    EXPECT_EQ(Filled<ComplexDropContainerView>(), 1);

    // Cells count from 0, and the eight stacks fill 0 to 7, so this is the first item just taken.
    PressInventoryCell(8);
    Pause(1);
    Press("[InventoryView] Button - Drop");
    Press("[ConfirmationView] Button - Confirm");
    TakeAll();
    AssertUiViewInactive<AActionView>();
    EXPECT_EQ(Filled<ComplexDropContainerView>(), 0);
    Press("[CloseView] Button - Close");
    AssertUiViewActive<VitalParametersView>();
}

// --- what a location puts into them ---

class ContainersGenerationPlayableTest : public DropContainerPlayableTest {
protected:
    /// Counts the containers of that type. Each must be unlocked and hold the expected items.
    int CheckContainers(EDropContainerType type, bool withInner) {
        std::vector<EObjectType> expected{EObjectType::Plank, EObjectType::Wood};
        Fill({{EObjectType::Plank, 1}, {EObjectType::Wood, 1}}, {});
        Load("TestLocation");
        int count = 0;
        for (GameEntity* container : GameWorld().GetGroup(GameMatcher::ContainerType())) {
            if (container->containerType() != type) continue;
            count++;
            EXPECT_FALSE(container->isLocked() || container->hasCoins() || container->hasKeys());
            std::vector<EObjectType> found;
            for (ContainerItemEntity* item : ItemsIn(container->uid())) found.push_back(item->objectType());
            EXPECT_TRUE(std::is_permutation(found.begin(), found.end(), expected.begin(), expected.end()));
            const ContainerEntity* inner =
                ContainerExtensions::TryGetInnerContainer(World().container(), container->uid());
            // For withInner the inner container must exist, be locked and cost coins. For false it
            // is enough that one of these is missing, so an inner container without a lock would
            // pass.
            EXPECT_EQ(inner && inner->isLocked() && inner->hasCoins(), withInner);
        }
        // Callers must check the number: with no container of that type the loop tests nothing.
        return count;
    }
};
// These two add nothing but a suite name of their own; both load the same location through
// CheckContainers.
class HouseContainersGenerationPlayableTest : public ContainersGenerationPlayableTest {};
class LocationContainersGenerationPlayableTest : public ContainersGenerationPlayableTest {};

TEST_F(HouseContainersGenerationPlayableTest, Complex_Containers_Have_Expected_Items) {
    EXPECT_GT(CheckContainers(EDropContainerType::Complex, true), 0);
}
TEST_F(LocationContainersGenerationPlayableTest, Simple_Containers_Have_Expected_Items) {
    EXPECT_EQ(CheckContainers(EDropContainerType::Simple, false), 1);
}

// --- after a restart ---

/// Continues a saved game. `Load` would read only the location from the save, and begin with a new player.
class ReloadGamePersistencePlayableTests : public DropContainerPlayableTest {
    // LoadAfterLocationBinding takes no scene name, so this substitute supplies the location.
    void SubstituteResources() override {
        DropContainerPlayableTest::SubstituteResources();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(
            std::make_shared<Mock::LocationSceneBase>("TestLocation"));
    }
};

/// After a restart there are as many crates as before, filled again, and the player keeps the items.
TEST_F(ReloadGamePersistencePlayableTests, ReloadGame_DropContainer_Test) {
    Fill(Things, Things);
    LoadAfterLocationBinding();
    size_t crates = GameWorld().GetGroup(GameMatcher::DropContainer()).Count();
    OpenComplex();
    TakeAll();
    Close();
    // The save has to be complete before Restart, or the second run would have nothing of the
    // first to continue.
    GameStored();

    Restart();
    // Four things instead of three tell fresh contents from saved ones: a crate restored from the
    // save would hold none, as it was emptied.
    Fill(FourThings, {});
    LoadAfterLocationBinding();
    EXPECT_EQ(GameWorld().GetGroup(GameMatcher::DropContainer()).Count(), crates);
    EXPECT_EQ(CountIn(OpenComplex()), FourThings.size());
    EXPECT_EQ(Filled<InventoryView>(), static_cast<int>(Things.size()));
}

} // namespace
