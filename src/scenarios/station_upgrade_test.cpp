// Upgrading a workbench: for items, which takes time, or at once for survival points.

#include "scenarios/harness/station_play.h"

#include "crafting/crafting_settings.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/craft_station.h"
#include "ui/crafting/station_views.h"
#include "ui/items/player_panels.h"
#include "ui/player/points_exchange.h"

// Drives the upgrade page of a workbench from level 1 to level 2 in a loaded scene. The first
// fixture puts test tables in place, opens the page from a checked starting state and afterwards
// checks the level and the unlocked recipe. Between these steps a test pays in its own way: with
// items, with survival points, or with survival points that it first has to buy. Another test
// covers the page with a window and uncovers it. The last fixture keeps the tables of the game and
// taps twice.
struct GameEndedWindow;

namespace {

class StationUpgradePlayableTest : public StationPlayTest {
protected:
    void SubstituteResources() override {
        StartWith({});
        UseTable<IStationReceiptsBase>("Station/Test_StationCraft_ReceiptsBase");
        UseTable<IStationLevelBonusBase>("Station/Test_StationLevelBonusBase");
        upgrades_ = UseTable<IStationUpgradeBase>("Station/Test_StationUpgradeBase");
    }
    // Reads the table that SubstituteResources keeps in upgrades_, so the price isn't repeated in
    // the tests. Before that method has run, the pointer is null.
    const std::vector<ItemVo>& Price() const {
        return upgrades_->GetUpgradeSettings(EStationType::BasicWorkbench, 1).itemsForUpgrade;
    }

    StationMenuChangeView& Tabs() { return AssertUiViewActive<StationMenuChangeView>(); }
    // The tab of the page in front can't be pressed: (false, true) means crafting, (true, false)
    // means upgrading. While an upgrade runs, both are false.
    void AssertTabs(bool craft, bool upgrade) {
        EXPECT_EQ(Tabs().OpenCraft->button->Interactable(), craft);
        EXPECT_EQ(Tabs().OpenUpgrade->button->Interactable(), upgrade);
    }
    /// Expects the recipe that the next level unlocks to be locked or not.
    void AssertSecondRecipeLocked(bool locked) {
        EXPECT_EQ((*AssertUiViewActive<StationCraftContainerView>().SlotsCollection)[1].IsLocked, locked);
    }
    StationUpgradeView& OpenUpgradePage() {
        OpenWorkbench();
        EXPECT_EQ(GetStation().level(), 1);
        AssertTabs(false, true);
        // This has to come before the click, which hides the list of recipes. Together with level
        // 1 it proves that AssertUpgraded later sees a change.
        AssertSecondRecipeLocked(true);
        Click(*Tabs().OpenUpgrade->button);
        AssertUiViewInactive<StationCraftStartView>();
        AssertUiViewInactive<StationCraftContainerView>();
        AssertTabs(true, false);
        Picture("station_upgrade");
        return AssertUiViewActive<StationUpgradeView>();
    }
    // Expects the upgrade page to be in front still, since it goes back to the recipes through the
    // other tab.
    void AssertUpgraded() {
        EXPECT_EQ(GetStation().level(), 2);
        Picture("station_best");
        Click(*Tabs().OpenCraft->button);
        AssertSecondRecipeLocked(false);
    }

private:
    std::shared_ptr<IStationUpgradeBase> upgrades_;
};

TEST_F(StationUpgradePlayableTest, UpgradeStation_Items_Success) {
    CarryAtStart(Price());
    Load("TestLocation");
    StationUpgradeView& page = OpenUpgradePage();
    EXPECT_TRUE(page.ButtonUpgradeItems->IsAvailable());
    Click(page.ButtonUpgradeItems->GetButton());
    EXPECT_TRUE(GetStation().isUpgrading());
    AssertTabs(false, false);
    Picture("station_upgrading");
    WaitWhile([] { return GetStation().isUpgrading(); }, 20, "Upgrading");
    Pause(1);
    AssertTabs(true, false);
    // The first cell is linked to no entity, which shows that the items of the price are gone from
    // the bag.
    EXPECT_EQ((*AssertUiViewActive<InventoryView>().linkableContainerItems)[0].EntityUid(), Uid());
    AssertUpgraded();
}

TEST_F(StationUpgradePlayableTest, ThePageReturnsWhenAnotherWindowCloses) {
    Load("TestLocation");
    StationUpgradeView& page = OpenUpgradePage();
    auto& bus = SceneServices().Resolve<SignalBus>();
    OpenWindow<GameEndedWindow>(bus, EWindowLayer::Local);
    // A covered page drops its link to the station, so the link tells whether the page is in
    // front.
    WaitUntil([&] { return !page.LinkedEntity(); }, 2, "the page covered by another window");
    CloseWindow<GameEndedWindow>(bus, EWindowLayer::Local);
    WaitUntil([&] { return page.LinkedEntity() == &GetStation(); }, 2, "the page in front again");
}

TEST_F(StationUpgradePlayableTest, UpgradeStation_SurvivalPoints_Success) {
    Load("TestLocation");
    SetPlayerSurvivalPoints(500);
    StationUpgradeView& page = OpenUpgradePage();
    EXPECT_FALSE(page.ButtonUpgradeItems->IsAvailable());
    Click(*page.ButtonUpgradeSurvivalPoints);
    EXPECT_LT(Contexts::sharedInstance().attribute().playerEntity()->survivalPoints(), 500);
    AssertUpgraded();
}

TEST_F(StationUpgradePlayableTest, UpgradeStation_SurvivalPoints_NoSurvivalPoints_BuySurvivalPoints) {
    Load("TestLocation");
    // Without coins the points can't be converted at once. The purchase brings coins, the coins
    // become points, and the upgrade follows without another click on its button.
    SetPlayerCoins(0);
    Click(*OpenUpgradePage().ButtonUpgradeSurvivalPoints);
    Click(*AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonConvert);
    InteractWithFrictionlessIapView();
    Pause(3);
    CloseIapView();
    AssertUpgraded();
}

/// With the tables of the game, where a workbench has more than two levels.
class ShippedUpgradeTest : public StationPlayTest {
    void SubstituteResources() override { StartWith({}); }
};

TEST_F(ShippedUpgradeTest, TwoQuickTapsPayForOneLevel) {
    Load("TestLocation");
    // If the points ran out after one level, the second tap would fail for that reason and the
    // test would prove nothing.
    SetPlayerSurvivalPoints(10000);
    OpenWorkbench();
    Click(*AssertUiViewActive<StationMenuChangeView>().OpenUpgrade->button);
    PressTwice("[StationUpgradeView] - ButtonUpgradeSurvivalPoints");
    Pause(0.5f);
    EXPECT_EQ(GetStation().level(), 2);
}

} // namespace
