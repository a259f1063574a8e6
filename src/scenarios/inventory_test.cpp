// The inventory: using, dropping and splitting items, and adding cells.

#include "model/contexts.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/signals/prompts.h"
#include "places/object_spawn_settings.h"
#include "player/player_settings.h"
#include "player/progress/experience_settings.h"
#include "ui/hud/hint.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/item_info.h"
#include "ui/popups/pay_for_action.h"
#include "ui/popups/popups.h"

namespace {

// Plays inventory scenarios through the game's own windows: the tests press cells and buttons,
// then check the items, the offered buttons and the player's attributes. The fixtures derive from
// one base that loads a scene, opens the inventory and compares cells with the starting items.
// Resource tables that a test replaces itself are set before the scene is loaded, while coins,
// attributes and capacity are changed afterwards, on the running game. Later checks build on the
// selection left by earlier presses, so the order of steps within a test matters.
class InventoryTest : public ItemPlayTest {
protected:
    /// The player starts with an apple, two bottles of water and some ore.
    void SubstituteResources() override {
        StartAfresh();
        UseTable<IObjectSpawnSettingsBase>("InventoryActions/ObjectSpawnSettings");
        UseTable<IDefaultItemsBase>("InventoryActions/DefaultItemsBase");
        UseTable<IPlayerParametersBase>("InventoryActions/InitialPlayerParametersBase");
    }
    void LoadAndOpenInventory() {
        Load("TestLocation");
        OpenInventory();
        AssertUiViewActive<InventoryView>();
    }
    void AssertStartItems() {
        InventoryHasItem(0, EObjectType::Apple, 1);
        InventoryHasItem(1, EObjectType::BottleOfWater, 2);
        InventoryHasItem(2, EObjectType::IronOre, 1);
    }
    /// Expects exactly these buttons, for example "Use Drop Split".
    void AssertOffers(const std::string& buttons) {
        // Plain substring search decides which buttons must show, which works because none of the
        // three names contains another. "Use Drop" expects Use and Drop active and Split inactive;
        // an empty string expects all three inactive, the state after the selected stack is gone.
        Step step(*this, "AssertOffers(" + buttons + ")");
        for (std::string button : {"Use", "Drop", "Split"}) {
            std::string name = "[InventoryView] Button - " + button;
            buttons.find(button) != std::string::npos ? ObjectActive(name) : ObjectInactive(name);
        }
    }
    void AssertOffersFor(int cell, const std::string& buttons) {
        PressInventoryCell(cell);
        Pause(1);
        AssertOffers(buttons);
    }
    // An empty cell reports a default-constructed Uid as its entity.
    void AssertEmpty(int cell) { EXPECT_EQ(Cell<InventoryView>(cell).EntityUid(), Uid()); }
    void CloseInventory() {
        Close();
        AssertUiViewInactive<InventoryView>();
    }
};

// --- taking, dropping, using ---

class AddItemsToInventoryPlayableTest : public InventoryTest {
    // Leaves out the item and player tables of the base fixture, so the starting items it
    // describes must not be assumed here.
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(AddItemsToInventoryPlayableTest, Add_Many_Items_To_Inventory_No_Hint) {
    Load("TestLocation");
    for (int batch = 0; batch < 10; batch++) {
        GiveItem(EObjectType::Wood, 20);
        Pause(0.2f);
        // The hint view is expected to be active the whole time, so its canvas alpha is what tells
        // whether a hint is visible. Checking after each batch of 20 catches a hint that would
        // have faded by the end of all 200 pieces.
        EXPECT_EQ(AssertUiViewActive<HintView>().Canvas->Alpha(), 0);
    }
    OpenInventory();
    Pause(2);
}

class DropItemFromInventoryPlayableTest : public InventoryTest {};

TEST_F(DropItemFromInventoryPlayableTest, Drop_Item) {
    LoadAndOpenInventory();
    AssertStartItems();
    // The apple is a single item, so Split is not offered; the two bottles in cell 1 do offer it.
    AssertOffersFor(0, "Use Drop");
    Press("[InventoryView] Button - Drop");
    AssertUiViewActive<ConfirmationView>(true);
    Picture("inventory_drop");
    Press("[ConfirmationView] Button - Confirm");
    AssertUiViewInactive<ConfirmationView>();
    AssertEmpty(0);
    // Nothing is pressed after the drop, so this shows that emptying the selected cell also
    // withdraws its buttons.
    AssertOffers("");
    AssertOffersFor(1, "Use Drop Split");
    CloseInventory();
}

class UseItemFromInventoryPlayableTest : public InventoryTest {};

TEST_F(UseItemFromInventoryPlayableTest, Use_Item) {
    UseTable<IExperienceByActionBase>("Experience/TestExperienceByActionBase");
    auto levels = UseTable<IExperienceLevelBase>("Experience/TestExperienceLevelBase");
    LoadAndOpenInventory();
    AttributeEntity& player = *Contexts::sharedInstance().attribute().playerEntity();
    // Read before the apple is eaten, because the test only requires that experience grows from
    // here, not by a fixed amount.
    int experience = player.experience();
    // Hunger has to be below its maximum, otherwise the apple would be refused and the later
    // comparison with 50 could not succeed.
    player.ReplaceHunger(50);
    AssertStartItems();
    AssertOffersFor(0, "Use Drop");
    AssertUiViewActive<ConsumableItemInfoView>();
    Press("[InventoryView] Button - Use");
    AssertUiViewInactive<ConsumableItemInfoView>();
    AssertEmpty(0);
    AssertOffers("");
    AssertOffersFor(1, "Use Drop Split");
    CloseInventory();

    EXPECT_GT(player.hunger(), 50);
    EXPECT_GT(player.experience(), experience);
    // Pins the level boundary between 19 and 21 experience, which gives meaning to the panel check
    // below: still level 1, with the bar at 0.95.
    EXPECT_EQ(levels->GetLevelByExperience(19), 1);
    EXPECT_EQ(levels->GetLevelByExperience(21), 2);
    auto& hud = AssertUiViewActive<PlayerExperienceView>();
    EXPECT_EQ(hud.TextLevel->Value(), "LVL. 1");
    EXPECT_FLOAT_EQ(hud.ImageProgress->Amount(), 0.95f);
}

// Each case first tries the item while the player has no need of it, expecting an alert, an
// unchanged count and silence. It then creates the need and presses Use again without reselecting
// the item, expecting one item fewer and exactly one sound.
TEST_F(UseItemFromInventoryPlayableTest, ItemsWithoutEffectAreNotUsedUp) {
    LoadAndOpenInventory();
    AttributeEntity& player = *Contexts::sharedInstance().attribute().playerEntity();
    GiveItem(EObjectType::Bandages, 2);
    GiveItem(EObjectType::LifeGivingTincture, 2);
    GiveItem(EObjectType::Painkillers, 2);
    Pause(0.5f);
    // Counts by type over what the player carries, so it does not matter which cell a given item
    // landed in.
    auto left = [&](EObjectType type) {
        return SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(type);
    };
    struct {
        EObjectType type;
        int count;
        std::string says, sound;
        std::function<void()> need;
    } cases[] = {
        {EObjectType::Bandages, 2, "You are not hurt", "Fx/Bandage", [&] { player.ReplaceActiveMaxHealth(90); }},
        {EObjectType::BottleOfWater, 2, "You are not thirsty", "Fx/Drink", [&] { player.ReplaceThirst(50); }},
        {EObjectType::Apple, 1, "You are not hungry", "Fx/Eat", [&] { player.ReplaceHunger(50); }},
    };
    // Declared before the listener that captures it by reference, so it is destroyed after it.
    // Names are appended rather than overwritten, so a sound played twice would give
    // "Fx/EatFx/Eat" and fail the comparison.
    std::string heard;
    auto ears = Game().engine.audio.OnPlay([&](auto&, const AudioClip& clip, float) {
        // Clips outside "Fx/" are ignored, so other sounds cannot break the check for silence.
        if (clip.name.starts_with("Fx/")) heard += clip.name;
    });
    for (auto& c : cases) {
        // Hunger and thirst are refilled for every case, since the previous one may have lowered
        // them and time passes in between.
        player.ReplaceHunger(player.permanentMaxHunger());
        player.ReplaceThirst(player.permanentMaxThirst());
        PressInventoryItem(c.type);
        Press("[InventoryView] Button - Use");
        auto& alert = AssertUiViewActive<AlertView>(true);
        EXPECT_EQ(alert.Message->Value(), c.says);
        if (c.count == 2) Picture("not_used");
        Click(*alert.CloseButton);
        EXPECT_EQ(left(c.type), c.count);
        EXPECT_EQ(heard, "");
        c.need();
        Press("[InventoryView] Button - Use");
        EXPECT_EQ(left(c.type), c.count - 1) << c.says;
        // Taking the value with exchange also clears it, so the next case starts from silence.
        EXPECT_EQ(std::exchange(heard, ""), c.sound);
    }
    for (EObjectType swallowed : {EObjectType::LifeGivingTincture, EObjectType::Painkillers}) {
        // Set again for each medicine, so that the effect of the first cannot leave the second
        // without a use.
        player.ReplaceActiveMaxHealth(50);
        PressInventoryItem(swallowed);
        Press("[InventoryView] Button - Use");
        EXPECT_EQ(std::exchange(heard, ""), "Fx/Drink") << NameOf(swallowed);
    }
}

TEST_F(UseItemFromInventoryPlayableTest, TheSelectionStaysWhenAnotherStackIsUsedUp) {
    LoadAndOpenInventory();
    AssertOffersFor(1, "Use Drop Split");
    // The ore is removed through the service, as crafting would do, and not through the window, so
    // the selected water in cell 1 is never touched.
    SceneServices().Resolve<IContainerService>().RemoveItemsFromPlayer({{EObjectType::IronOre, 1}},
                                                                       ItemFromContainerSource::Craft);
    Pause(1);
    AssertEmpty(2);
    AssertOffers("Use Drop Split");
}

// --- descriptions ---

TEST_F(InventoryTest, AnItemDescriptionNamesTheStationThatMakesIt) {
    Load("TestLocation");
    for (auto& [type, makers] :
         std::vector<std::pair<EObjectType, std::string>>{{EObjectType::Thread, "Produced in Workbench"},
                                                          {EObjectType::Rope, "Produced in Workbench or by hand"},
                                                          {EObjectType::PlantFiber, "Produced in Garden bed"},
                                                          {EObjectType::Wood, "No station to produce"}}) {
        // Firing the signal directly shows the description without opening the inventory or owning
        // the item.
        SceneServices().Resolve<SignalBus>().Fire(SignalShowItemInfo{.ItemType = type});
        EXPECT_EQ(AssertUiViewActive<ResourceItemInfoView>().textProducedInStation->Value(), makers);
    }
}

TEST_F(InventoryTest, AStackDroppedOutsideAllCellsStaysInPlace) {
    LoadAndOpenInventory();
    AssertStartItems();
    auto cell = [&](int index) { return Reach(Cell<InventoryView>(index).BackgroundImage->GetObject()); };
    // The first drag carries the apple to a point outside the cells; the second starts on an empty
    // cell and must not move anything either.
    Stroke({cell(0), {3, 3}});
    Pause(0.5f);
    Stroke({cell(5), cell(6)}); // two empty cells
    Pause(0.5f);
    AssertStartItems();
}

/// One finger drags an item while another opens the crafting window.
TEST_F(InventoryTest, ADraggedStackIsReleasedWhenTheWindowChanges) {
    LoadAndOpenInventory();
    Vector2 cell = Reach(Cell<InventoryView>(0).BackgroundImage->GetObject());
    Vector2 craft = Reach(AssertUiViewActive<FastMenuView>().toggleBlueprints->button->GetObject());
    Touch(ETouchPhase::Down, cell);
    // The first finger moves 20 further each frame, up to 140, while the second presses the
    // crafting button in frame 3 and lifts in frame 5. The drag is therefore still going on when
    // the window changes.
    for (int frame = 1; frame < 8; frame++) {
        Game().engine.input.Touch(0, ETouchPhase::Move, cell + Vector2{20.f * static_cast<float>(frame), 0});
        if (frame == 3) Touch(ETouchPhase::Down, craft, 1);
        else if (frame == 5) Touch(ETouchPhase::Up, craft, 1);
        else Frame();
    }
    Touch(ETouchPhase::Up, cell);
    ObjectActive("BlueprintCraftStartView");
    // Every drag view in the scenes is checked, so no dragged icon may stay visible, whichever
    // window owns it.
    for (const DragView* drag : InScenes().FindAll<DragView>())
        EXPECT_FALSE(drag->Slot->GetObject().ActiveInHierarchy());
}

// --- splitting ---

class SplitItemFromInventoryPlayableTest : public InventoryTest {};

TEST_F(SplitItemFromInventoryPlayableTest, Split_Item_One_Item_Fail) {
    LoadAndOpenInventory();
    AssertOffersFor(0, "Use Drop");
}

TEST_F(SplitItemFromInventoryPlayableTest, Split_Item_Success) {
    LoadAndOpenInventory();
    AssertStartItems();
    AssertOffersFor(1, "Use Drop Split");
    Press("[InventoryView] Button - Split");
    ObjectActive("[InventoryView] Button - Use");
    ObjectActive("[InventoryView] Button - Drop");
    InventoryHasItem(1, EObjectType::BottleOfWater, 1);
    // The two bottles split into one and one, and the new stack goes to cell 3, the first one free
    // after the three starting items.
    InventoryHasItem(3, EObjectType::BottleOfWater, 1);
    CloseInventory();
}

TEST_F(SplitItemFromInventoryPlayableTest, Split_Item_When_Full_Inventory_Fail) {
    // Replaces the usual starting items with a full inventory. Cell 1 then loses Split, since a
    // new stack would have no cell to go to.
    UseTable<IDefaultItemsBase>("InventoryActions/Split_Full_DefaultItemsBase");
    LoadAndOpenInventory();
    AssertOffersFor(1, "Use Drop");
}

// --- adding cells: ten, and five more for 20 coins each ---

class ExpandInventoryPlayableTest : public InventoryTest {
protected:
    void SubstituteResources() override {
        InventoryTest::SubstituteResources();
        UseInventory(10, 5, 20);
    }
    void LoadWithSlots(int slots) {
        Load("TestLocation");
        // Sets the capacity directly, after loading and before the window opens, so a test can
        // begin at 14 or 15 cells without buying them.
        Contexts::sharedInstance().container().inventoryEntity()->ReplaceCapacity(slots);
        OpenInventory();
    }
    void PayWithCoins() {
        SetPlayerCoins(100);
        InteractWithActionView();
        Pause(1);
        // 100 coins less the price of 20 leaves 80, checked both in the balance and in the text on
        // screen.
        EXPECT_EQ(Coins(), 80);
        EXPECT_EQ(AssertUiViewActive<CoinsView>().TextCoins->Value(), "80");
    }
    void PayWithVideo() {
        // With no coins the cell can only be paid for by the video, and the balance must still be
        // 0 afterwards.
        SetPlayerCoins(0);
        Click(*AssertUiViewActive<VideoAdOrCoinsView>().VideoAdButton);
        Pause(4);
        EXPECT_EQ(Coins(), 0);
    }
    // Runs the payment while the payment view is open, then expects that view closed and exactly
    // one more cell.
    void AssertExpands(int from, const std::function<void()>& pay) {
        EXPECT_EQ(Slots<InventoryView>(), from);
        ExpandContainer<InventoryView>();
        pay();
        AssertUiViewInactive<AActionView>();
        EXPECT_EQ(Slots<InventoryView>(), from + 1);
        // The limit is 10 cells plus 5 bought ones. From 10 the count becomes 11 and more can be
        // added; from 14 it becomes 15 and the offer must disappear.
        EXPECT_EQ(CanExpand<InventoryView>(), from + 1 < 15);
        CloseInventory();
    }
};

TEST_F(ExpandInventoryPlayableTest, Expand_Inventory_For_Coins_Success) {
    LoadWithSlots(10);
    AssertExpands(10, [&] { PayWithCoins(); });
}

TEST_F(ExpandInventoryPlayableTest, Expand_Inventory_For_Ad_Success) {
    LoadWithSlots(10);
    AssertExpands(10, [&] { PayWithVideo(); });
}

TEST_F(ExpandInventoryPlayableTest, Expand_Last_Slot_For_Ad) {
    LoadWithSlots(14);
    AssertExpands(14, [&] { PayWithVideo(); });
}

TEST_F(ExpandInventoryPlayableTest, Expand_Max_Slots_To_Expand_Fail) {
    LoadWithSlots(15);
    EXPECT_FALSE(CanExpand<InventoryView>());
    CloseInventory();
}

TEST_F(ExpandInventoryPlayableTest, Expand_Inventory_Split_Select_Item) {
    // All ten cells are taken, so the bought cell, index 10, is the only place a split can go.
    // Half of the 10 planks, 5, must land there.
    std::vector<ItemVo> full(10, {EObjectType::BottleOfWater, 10});
    full[0] = {EObjectType::Plank, 10};
    CarryAtStart(full);
    Load("TestLocation");
    SetPlayerCoins(100);
    OpenInventory();
    ExpandContainer<InventoryView>();
    InteractWithActionView();
    Pause(1);
    EXPECT_EQ(Slots<InventoryView>(), 11);

    PressInventoryCell(0);
    Pause(1);
    Press("[InventoryView] Button - Split");
    InventoryHasItem(10, EObjectType::Plank, 5);
    // Selecting the new stack proves that the added cell reacts to presses like the original ones.
    PressInventoryCell(10);
    ObjectActive("[InventoryView] Button - Drop");
    CloseInventory();
}

} // namespace
