// Crafting by hand from the player's own items, or for coins or a video.

#include "model/contexts.h"
#include "model/records/object_type.h"
#include "model/travel.h"
#include "scenarios/harness/item_play.h"
#include "ui/items/missing_things.h"

#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/records/blueprint_receipts.h"
#include "player/progress/experience_settings.h"
#include "ui/crafting/blueprint_window.h"
#include "ui/crafting/missing_ingredients.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/player_panels.h"
#include "ui/popups/pay_for_action.h"
#include "vitals/vital_settings.h"

#include <gmock/gmock.h>

namespace {

// Plays the crafting window through taps and checks where the crafted item ends up, and what it
// costs in coins, experience or stamina. Starting items and substituted tables are set before
// Load; services and entities are read after it. A craft begins with Start, and if ingredients are
// missing, an offer opens that ForCoins or ForAd settles. The tests then look in the inventory,
// the equipment or the inbox. The last fixture presses no buttons and instead reads the text that
// names the nearest source of a missing item.
class BlueprintCraftPlayableTest : public ItemPlayTest {
protected:
    // The player starts with nothing, so a test has to give the ingredients or leave them missing
    // on purpose. The experience tables bear on the exact values that the first test expects.
    void SubstituteResources() override {
        StartWith({});
        UseTable<IPlayerAttributesBase>("PlayerAttributes/PlayerAttributesBase");
        UseTable<IExperienceByActionBase>("Experience/TestExperienceByActionBase");
        UseTable<IExperienceLevelBase>("Experience/TestExperienceLevelBase");
    }
    // Looked up in the scene's services at each call, so it can be used only after Load.
    const BlueprintReceipt& Receipt() { return SceneServices().Resolve<IBlueprintReceiptsBase>().Receipts().at(1); }
    static AttributeEntity& Attributes() { return *Contexts::sharedInstance().attribute().playerEntity(); }

    void StartCraft() {
        OpenCraft();
        SelectRecipe(Receipt().outcome.Type);
        Press(Start);
    }
    /// Crafts a bench. In this test, ten planks are enough for it.
    void MakeBench() {
        // The recipe is replaced before Load, so that the scene starts with it. Without ten planks
        // in the bag, Start leads to the offer for missing ingredients, which the inbox test
        // relies on.
        ResourceSubstitute::AddSubstitute(Tables::FromJson<IBlueprintReceiptsBase>(
            Json::Parse(R"({ "receipts": [[1, [["Plank", 10]], ["CarpentersWorkbench", 1]]] })")));
        Load("TestLocation");
        OpenCraft();
        SelectRecipe(EObjectType::CarpentersWorkbench);
        Press(Start);
    }
    /// Expects the item on the player if it can be worn, otherwise in that cell.
    void ExpectCraftedItem(int cell) {
        // The crafting window has to be closed before the inventory opens; the pauses give both
        // steps time.
        Pause(1);
        Close();
        Pause(1);
        OpenInventory();
        const ItemVo& outcome = Receipt().outcome;
        // The cell is ignored for an item with an equipment type, so callers may then pass any
        // number.
        if (SceneServices().Resolve<IObjectsSettingBase>().GetObject(outcome.Type).equipmentType !=
            EEquipmentType::None)
            EquipmentHasItem(outcome.Type);
        else InventoryHasItem(cell, outcome.Type, outcome.Count);
        Close();
    }
};

TEST_F(BlueprintCraftPlayableTest, BlueprintCraft_Success) {
    Load("TestLocation");
    for (const ItemVo& item : Receipt().income) GiveItem(item.Type, item.Count);
    float hunger = Attributes().activeMaxHunger();
    // Counts the ingredients as they are checked. With two of them, they lie in cells 0 and 1, and
    // the crafted item is expected in cell 2.
    int experience = Attributes().experience(), cell = 0;
    Pause(1);
    OpenInventory();
    for (const ItemVo& item : Receipt().income) InventoryHasItem(cell++, item.Type, item.Count);
    Close();

    StartCraft();
    ExpectCraftedItem(cell);
    // A craft also lowers the maximum of hunger, by 2, so the value from before the craft is
    // needed here.
    EXPECT_NEAR(hunger - Attributes().activeMaxHunger(), 2, 1e-4);
    EXPECT_GT(Attributes().experience(), experience);
    EXPECT_EQ(Attributes().experience(), 10);
    PlayerExperienceView& hud = AssertUiViewActive<PlayerExperienceView>();
    EXPECT_EQ(hud.TextLevel->Plain(), "LVL. 1");
    EXPECT_EQ(hud.ImageProgress->Amount(), 0.5f);
}

/// Before the second tap, the button changes: it offers the missing ingredients for another craft.
TEST_F(BlueprintCraftPlayableTest, ADoubleTapOnTheLastCraftOffersNoMissingItems) {
    Load("TestLocation");
    for (const ItemVo& item : Receipt().income) GiveItem(item.Type, item.Count);
    OpenCraft();
    SelectRecipe(Receipt().outcome.Type);
    // The bag holds ingredients for exactly one craft, so the second tap comes when nothing is
    // left to craft with.
    PressTwice(Start);
    // Gives an unwanted offer time to appear before its absence is checked.
    Pause(0.5f);
    AssertUiViewInactive<FrictionlessCraftView>();
    ExpectCraftedItem(0);
}

/// Missing ingredients cost coins.
TEST_F(BlueprintCraftPlayableTest, BlueprintCraft_NoResources_FrictionlessForCoins) {
    Load("TestLocation");
    SetPlayerCoins(1000);
    StartCraft();
    Picture("frictionless_craft");
    int rings = 0;
    // Listens only from here on, so sounds from opening the window do not count. The callback
    // writes to rings by reference, so rings is declared first and outlives ears.
    auto ears =
        Game().engine.audio.OnPlay([&](auto&, const AudioClip& clip, float) { rings += clip.name == "Fx/Ready"; });
    Press(ForCoins);
    AssertUiViewInactive<FrictionlessCraftView>();
    EXPECT_LT(Coins(), 1000);
    EXPECT_EQ(rings, 1) << "the sound of a finished item is not played once";
    Picture("blueprints");
    ExpectCraftedItem(0);
}

/// Missing ingredients are free for an ad.
TEST_F(BlueprintCraftPlayableTest, BlueprintCraft_NoResources_FrictionlessForAd) {
    Load("TestLocation");
    int coins = Coins();
    StartCraft();
    Press(ForAd);
    // The item arrives only after the video, so the test waits before it looks at coins and
    // inventory.
    Pause(5);
    EXPECT_EQ(Coins(), coins);
    ExpectCraftedItem(0);
}

TEST_F(BlueprintCraftPlayableTest, MissingItemsCostCoinsWithoutAds) {
    // Ads are made to fail before the scene loads; the offer must then show the coin button alone.
    AdsEndAs("Fail");
    Load("TestLocation");
    StartCraft();
    ObjectActive(ForCoins);
    ObjectInactive(ForAd);
}

/// First the player pays for a cell, then for the ingredients.
TEST_F(BlueprintCraftPlayableTest, BlueprintCraft_NoInventoryPlace_Expand_FrictionlessCoins) {
    // Ten stacks fill cells 0 to 9, so the crafted item has no free cell until one is bought.
    CarryAtStart(std::vector<ItemVo>(10, {EObjectType::BottleOfWater, 10}));
    Load("TestLocation");
    // The bat goes straight into the equipment, not into the bag. The result is later looked for
    // in the bag.
    SceneServices().Resolve<IContainerService>().AddItem(
        EObjectType::BaseballBat, 1, 1, Contexts::sharedInstance().container().equipmentEntity()->uid());
    SetPlayerCoins(1000);
    SetPlayerSurvivalPoints(1000);
    StartCraft();
    InteractWithActionView();
    AssertUiViewInactive<AActionView>();
    Pause(1);
    Press(ForCoins);
    Close();
    Pause(1);
    OpenInventory();
    // Cells count from zero, so 10 is the eleventh cell, the first one after the water.
    InventoryHasItem(10, Receipt().outcome.Type, Receipt().outcome.Count);
    Close();
}

TEST_F(BlueprintCraftPlayableTest, HoldingTheButtonKeepsCrafting) {
    // At two wood for a plank, 18 wood makes at most 9 planks.
    CarryAtStart({{EObjectType::Wood, 18}});
    ResourceSubstitute::AddSubstitute(
        Tables::FromJson<IBlueprintReceiptsBase>(Json::Parse(R"({ "receipts": [[1, [["Wood", 2]], ["Plank", 1]]] })")));
    Load("TestLocation");
    OpenCraft();
    SelectRecipe(EObjectType::Plank);
    const SceneObject& start = *InScenes().FindObject(Start);
    auto made = [&] {
        return SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(EObjectType::Plank);
    };
    Press(start, 1);
    Picture("made_on");
    int first = made();
    // More than one plank shows that holding repeats the craft. Fewer than nine shows that wood is
    // left, so the stop checked next comes from lifting the finger and not from a lack of wood.
    EXPECT_TRUE(first > 1 && first < 9) << first;
    Pause(1);
    EXPECT_EQ(made(), first) << "crafting goes on after the finger was lifted";
    Vector2 middle = Reach(start);
    // Both thumbs go down before either goes up, so the button is held by two fingers at once.
    for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up})
        for (int thumb : {1, 2}) Touch(phase, middle, thumb);
    // Counted anew, because the touch with two fingers may itself have crafted something.
    first = made();
    Pause(1);
    EXPECT_EQ(made(), first) << "crafting goes on after both fingers were lifted";
    // Held long enough to use up all the wood. Running out during a hold must not open the offer;
    // only the new press below does.
    Press(start, 4);
    EXPECT_EQ(made(), 9);
    Pause(0.5f);
    AssertUiViewInactive<FrictionlessCraftView>();
    Press(start, 1);
    AssertUiViewActive<FrictionlessCraftView>();
}

/// The bag is full until the planks are used up.
TEST_F(BlueprintCraftPlayableTest, IngredientsMakeRoomForTheCraftedItem) {
    std::vector<ItemVo> things(9, {EObjectType::BottleOfWater, 10});
    // The planks take the tenth cell, number 9. The recipe uses all ten, which frees that cell for
    // the bench, so no window may ask the player to pay for room.
    things.push_back({EObjectType::Plank, 10});
    CarryAtStart(things);
    MakeBench();
    AssertUiViewInactive<AActionView>();
    Close();
    Pause(1);
    OpenInventory();
    InventoryHasItem(9, EObjectType::CarpentersWorkbench, 1);
}

/// This holds for the bench and for a second one that the video adds. Another item takes the last cell meanwhile.
TEST_F(BlueprintCraftPlayableTest, CraftedItemsWithoutRoomGoToTheInbox) {
    CarryAtStart(std::vector<ItemVo>(9, {EObjectType::BottleOfWater, 10}));
    MakeBench();
    Press(ForAd);
    // Must come after the ad has begun and before it ends: the nail takes cell 9, the only free
    // one, while the video plays.
    GiveItem(EObjectType::Nail, 1);
    Pause(5);
    int made = 0;
    // Adds up the counts of the stacks, so it does not matter whether the two benches share one
    // stack.
    for (ContainerItemEntity* item : ItemsIn(Contexts::sharedInstance().container().inboxEntity()->uid()))
        if (item->objectType() == EObjectType::CarpentersWorkbench) made += item->count();
    EXPECT_EQ(made, 2);
}

class WorkTiresScenario : public ItemPlayTest {
protected:
    // Two wood for each plank, so 24 is exactly enough for the twelve crafts.
    void SubstituteResources() override { StartWith({{EObjectType::Wood, 24}}); }
};

TEST_F(WorkTiresScenario, CraftingTwelvePlanksCostsSomeStamina) {
    Load("TestLocation");
    const AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
    float before = body.stamina();
    OpenCraft();
    SelectRecipe(EObjectType::Plank);
    for (int i = 0; i < 12; i++) Press(Start);
    // Makes sure that the stamina measured below was spent on all twelve planks and not on fewer.
    EXPECT_EQ(SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(EObjectType::Plank), 12);
    // The cost is a share of the stamina at the start: a fall from 100 to 70 would give 0.3, which
    // is within the limits.
    float cost = (before - body.stamina()) / before;
    EXPECT_GT(cost, 0.2f);
    EXPECT_LT(cost, 0.5f);
}

class MissingThingsScenario : public ItemPlayTest {
protected:
    // Five wood is enough for two planks, which take four, but not for a third.
    void SubstituteResources() override { StartWith({{EObjectType::Wood, 5}}); }
    std::string Tell(const std::vector<ItemVo>& items) {
        std::string told = SceneServices().Resolve<MissingThings>().Describe(items);
        // Keeps the text from the first bracket on. If there is none, find returns npos, and the
        // limit to the text's size makes the result empty where substr would otherwise throw.
        return told.substr(std::min(told.find('('), told.size()));
    }
};

TEST_F(MissingThingsScenario, TheNearestSourceOfAMissingItemIsShown) {
    constexpr auto Wood = EObjectType::Wood, Plank = EObjectType::Plank;
    Load("StartingZone"); // no item card names this location, but it has trees
    EXPECT_EQ(Tell({{Wood, 6}}), "(found here)");
    EXPECT_EQ(Tell({{Plank, 2}}), "(made by hand)");
    Restart();
    Load("TestLocation");
    EXPECT_EQ(Tell({{Plank, 2}}), "(made by hand)");
    EXPECT_EQ(Tell({{Plank, 3}}), "(found here)") << "there is not enough wood to make a third plank";
    // Two planks take four wood and two more are asked for: six in all, but the player has five.
    EXPECT_EQ(Tell({{Plank, 2}, {Wood, 2}}), "(found here)") << "the planks would use up wood that is needed as well";
    // The same request for wood names another place while the player travels. The flag is cleared
    // afterwards because the context is shared.
    Contexts::sharedInstance().travel().travelerEntity()->isTraveling(true);
    EXPECT_EQ(Tell({{Wood, 6}}), "(found at Fishermen's village)");
    Contexts::sharedInstance().travel().travelerEntity()->isTraveling(false);
}

/// If the player's own items are not enough, the text says how many there are.
TEST_F(MissingThingsScenario, ThePlayersChestAndInboxAreTheNearestSources) {
    constexpr auto Bulb = EObjectType::LightBulb;
    Load("TestLocation");
    auto& world = Contexts::sharedInstance();
    auto& containers = SceneServices().Resolve<IContainerService>();
    auto chests = world.container().GetGroup(ContainerMatcher::Chest());
    // Stops the test here if there is no chest, since the next step dereferences the first one.
    ASSERT_GT(chests.Count(), 0);
    containers.AddItem(Bulb, 3, 10, (*chests.begin())->uid());
    EXPECT_EQ(Tell({{Bulb, 3}}), "(in your chest)");
    // The chest covers three of the five bulbs. Only the start is compared, so the place named for
    // the other two is left open.
    EXPECT_THAT(Tell({{Bulb, 5}}), testing::StartsWith("(3 in your chest, found "));
    world.container().inboxEntity()->ReplaceCapacity(1);
    containers.AddItem(Bulb, 2, 10, world.container().inboxEntity()->uid());
    // Three in the chest and two in the inbox make five. The source that completes the amount is
    // named without a number.
    EXPECT_EQ(Tell({{Bulb, 5}}), "(3 in your chest, in your inbox)");
}

} // namespace
