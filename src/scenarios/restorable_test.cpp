// Repairing a broken workbench: filling in the missing items, and waiting.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/station_play.h"

#include "crafting/restoration.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "items/container_actions.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/restorable.h"
#include "ui/crafting/restorable_window.h"
#include "ui/crafting/station_views.h"
#include "ui/hud/inbox.h"
#include "ui/items/player_panels.h"

// Takes a broken workbench through its repair and checks the state of the entity together with the
// windows. The usual path is to open it with the items in the bag, fill the slots, start the
// repair, then wait or pay, after which the station window replaces the timer. The amounts, times
// and prices come from a test table, and the expectations are computed from it. Items for the
// start have to be set before the location is loaded.
struct InboxWindow;

namespace {

class RestorablePlayableTest : public StationPlayTest {
protected:
    void SubstituteResources() override {
        StartWith({});
        settings_ = UseTable<IRestorableBase>("Restorable/Test_RestorableBase");
    }
    const RestorableSettings& Settings() const { return *settings_->GetNullable(EObjectType::CarpentersWorkbench); }

    // Looks the entity up afresh at each call and also finds it once it is restored, so the tests
    // can use it to check the result.
    RestorableEntity& Broken() {
        auto all = Contexts::sharedInstance().restorable().GetGroup(RestorableMatcher::Uid());
        if (all.Count() != 1) Fail("There is more than one restorable object, or none");
        return **all.begin();
    }
    /// Opens the broken workbench, with items for so many repairs in the bag.
    void OpenBroken(int times) {
        // The items are multiplied so that a known rest remains: with enough for two repairs, one
        // set must be left after filling.
        CarryAtStart(Times(Settings().itemsToRestore, times));
        Load("TestLocation");
        InteractWith(*GameWorld().GetEntityWithUid(Broken().uid()));
        AssertFilled(false);
        AssertPlayerHas(times);
    }
    void AssertFilled(bool filled) {
        RestorableItemsView& page = AssertUiViewActive<RestorableItemsView>();
        for (auto& slot : *page.linkableContainerItems) {
            const ContainerItemEntity* item = slot->LinkedEntity();
            // An empty slot passes either way. A slot with an item must be full exactly when the
            // page is expected to be filled.
            EXPECT_TRUE(!item || (item->count() == item->capacity()) == filled);
        }
        EXPECT_EQ(page.RestoreButton->IsAvailable(), filled);
        // The two buttons take turns. Filling is available here only because the player carries
        // the items; without them, both are unavailable.
        EXPECT_EQ(page.FillButton->IsAvailable(), !filled);
    }
    void AssertPlayerHas(int times) {
        // Expects the items in the first cells, in the order of the table. For an item needed
        // three times, two repairs mean 6 in its cell; for zero repairs the cell must be empty.
        for (int cell = 0; const ItemVo& item : Settings().itemsToRestore)
            InventoryHasItem(cell++, times ? item.Type : EObjectType::None, times * item.Count);
    }
    void FillAndRestore() {
        RestorableItemsView& page = AssertUiViewActive<RestorableItemsView>();
        Picture("restorable");
        Click(page.FillButton->GetButton());
        AssertFilled(true);
        Picture("restorable_filled");
        Click(page.RestoreButton->GetButton());
        // Checked right after the click: the repair is running, its countdown exists, and the
        // timer has replaced the page of items. The timer stays open for the caller.
        EXPECT_TRUE(Broken().isRestoring() && Broken().hasCountdown());
        EXPECT_FALSE(page.ViewRoot->ActiveInHierarchy());
        RestorableTimeView& time = AssertUiViewActive<RestorableTimeView>();
        EXPECT_TRUE(time.ViewRoot->ActiveInHierarchy());
        EXPECT_EQ(time.TextSkipRestorationCost->Plain(), Format("{0}", Settings().coinsToSkipTime));
        Picture("restorable_time");
    }
    /// Expects the window of the working station in place of the repair.
    void AssertRestored() {
        EXPECT_TRUE(Broken().isRestored() && !Broken().isRestoring() && !Broken().hasCountdown());
        AssertUiViewActive<StationCraftStartView>();
        AssertUiViewInactive<RestorableTimeView>();
        Picture("restored");
    }

private:
    // Set in SubstituteResources, so the settings can be read from the start of a test, even
    // before a location is loaded.
    std::shared_ptr<IRestorableBase> settings_;
};

TEST_F(RestorablePlayableTest, Restore_Station_Success) {
    OpenBroken(2);
    FillAndRestore();
    AssertPlayerHas(1);
    // Half a second beyond the time in the table, so that the repair ends by itself and not by
    // payment.
    WaitUntil([&] { return Broken().isRestored(); }, Settings().restorationTimeS + 0.5f, "Restored");
    Pause(0.5f);
    AssertRestored();
}

TEST_F(RestorablePlayableTest, CarriedItemsHaveAGreenEdge) {
    // Only the first item is put in the bag, so the same page shows one carried and one missing
    // item. The table needs at least two.
    const ItemVo &carried = Settings().itemsToRestore.at(0), &missing = Settings().itemsToRestore.at(1);
    CarryAtStart({carried});
    Load("TestLocation");
    InteractWith(*GameWorld().GetEntityWithUid(Broken().uid()));
    for (auto& slot : *AssertUiViewActive<RestorableItemsView>().linkableContainerItems)
        if (EObjectType type = slot->ObjectType(); type == carried.Type || type == missing.Type) {
            EXPECT_EQ(slot->ImageSelect->GetObject().ActiveSelf(), type == carried.Type);
        }
    Picture("restorable_carried");
}

/// The missing items are in the inbox, which opens over the page.
TEST_F(RestorablePlayableTest, ItemsTakenFromTheInboxCountAtOnce) {
    Load("TestLocation");
    auto& world = Contexts::sharedInstance();
    for (const ItemVo& item : Settings().itemsToRestore)
        ContainerActionExtensions::CreateAddItemInContainer(
            world.containerAction(),
            {.ObjectType = item.Type, .Count = item.Count, .ContainerUid = world.container().inboxEntity()->uid()});
    InteractWith(*GameWorld().GetEntityWithUid(Broken().uid()));
    auto& page = AssertUiViewActive<RestorableItemsView>();
    // Items in the inbox do not count as carried, so nothing can be filled until they are taken.
    EXPECT_FALSE(page.FillButton->IsAvailable());
    EXPECT_NE(page.TextMissing->Value(), "");
    SceneServices().Resolve<IInbox>().TakeAll();
    Pause(0.5f);
    EXPECT_TRUE(page.FillButton->IsAvailable());
    EXPECT_EQ(page.TextMissing->Value(), "");

    SignalBus& bus = SceneServices().Resolve<SignalBus>();
    // The type is only declared in this file and serves as a label for the window. While the inbox
    // is open the page is inactive, and it must come back afterwards.
    OpenWindow<InboxWindow>(bus, EWindowLayer::Local);
    AssertUiViewInactive<RestorableItemsView>();
    CloseWindow<InboxWindow>(bus, EWindowLayer::Local);
    AssertUiViewActive<RestorableItemsView>();
    FillAndRestore();
    // Now the inbox covers the timer while the repair ends. Once it is closed, the window of the
    // station must appear and not the old timer.
    OpenWindow<InboxWindow>(bus, EWindowLayer::Local);
    WaitUntil([&] { return Broken().isRestored(); }, Settings().restorationTimeS + 0.5f, "Restored");
    CloseWindow<InboxWindow>(bus, EWindowLayer::Local);
    Pause(0.5f);
    AssertRestored();
}

TEST_F(RestorablePlayableTest, ARepairThatEndsWhileThePlayerIsDeadOpensNoWindow) {
    OpenBroken(1);
    FillAndRestore();
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(0);
    Pause(0.5f);
    // The countdown is cut short only after the death, so that the repair ends before the player's
    // next life.
    Broken().ReplaceCountdown(0.1f);
    WaitUntil([&] { return !GameWorld().isPlayerDead(); }, 10, "the player's next life");
    // Leaves a late window time to appear, as the check below expects none.
    Pause(1);
    EXPECT_TRUE(Broken().isRestored());
    EXPECT_FALSE(GameWorld().isWindowOpened()) << "a window has opened without the player";
}

TEST_F(RestorablePlayableTest, Restore_SkipTime_WithCoins) {
    OpenBroken(1);
    SetPlayerCoins(100);
    FillAndRestore();
    Click(*AssertUiViewActive<RestorableTimeView>().ButtonSkipRestorationTime);
    AssertRestored();
    // The price is not repeated here, but it must be above 0 and at most 100 for this test to
    // work.
    EXPECT_LT(Coins(), 100);
}

TEST_F(RestorablePlayableTest, Restore_SkipTime_BuyCoins) {
    OpenBroken(1);
    SetPlayerCoins(0);
    FillAndRestore();
    Click(*AssertUiViewActive<RestorableTimeView>().ButtonSkipRestorationTime);
    // With no coins, the skip leads to a purchase. Completing it also finishes the repair, without
    // a second press of the skip button.
    InteractWithFrictionlessIapView();
    Pause(1);
    AssertRestored();
}

} // namespace
