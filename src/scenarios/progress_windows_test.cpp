// Points, and items in the inbox.

#include "model/contexts.h"
#include "model/records/object_type.h"
#include "scenarios/harness/match_play.h"

#include "engine/signals/windows.h"
#include "items/container_actions.h"
#include "model/attribute.h"
#include "model/attribute_point.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/screen/progress_windows.h"
#include "model/signals/hint_texts.h"
#include "model/signals/prompts.h"
#include "services/offers/start_offers.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/message_panels.h"
#include "ui/items/player_panels.h"
#include "ui/player/attribute_point_view.h"
#include "ui/player/points_exchange.h"
#include "ui/player/survival_point_views.h"

namespace {

// The tests expect exact numbers, such as 10 survival points or two kinds of item in the inbox, so
// each one depends on starting without earlier progress.
class ProgressScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
    static Contexts& World() { return Contexts::sharedInstance(); }
    static AttributeEntity& Attributes() { return *World().attribute().playerEntity(); }
};

TEST_F(ProgressScenario, PointsAreShownBesideTheEquipment) {
    Load("TestLocation");
    Press("[InteractView] Button - Inventory");
    auto& skills = AssertUiViewActive<AttributePointsView>();
    AttributePointEntity& points = *World().attributePoint().playerEntity();
    // Zero points must lock the button and two must free it. The pauses let the open window take
    // over the new values before they are read.
    points.ReplaceAttributePoints(0);
    Pause(0.5f);
    EXPECT_FALSE(skills.strength->button->Interactable());
    points.ReplaceAttributePoints(2);
    points.ReplaceStealthPoints(3);
    Pause(0.5f);
    EXPECT_TRUE(skills.strength->button->Interactable());
    EXPECT_EQ(skills.textPointsLeft->Plain(), "You have 2 attribute points");
    EXPECT_EQ(skills.stealth->textPoints->Value(), "3");
    Picture("equipment");

    auto& counter = AssertUiViewActive<SmallSurvivalPointsView>();
    // Each window is opened from the one before: the counter opens the limit, and the limit's plus
    // button opens the exchange for coins.
    Click(*counter.ButtonShowLimit);
    auto& limit = AssertUiViewActive<SurvivalPointsLimitView>();
    EXPECT_EQ(limit.TextLimit->Value(), "3000");
    Picture("survival_points");
    Click(*limit.ButtonPlus);
    Picture("survival_points_for_coins");
    Click(*AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonConvert);
    EXPECT_EQ(counter.TextCount->Value(), "10");
    EXPECT_EQ(limit.TextBalance->Value() + ", today " + limit.TextPointsGain->Value(),
              "10, today 0"); // bought points do not count for the daily limit
    // The exchange must leave the limit window open beneath it, so the player sees the new balance
    // there.
    EXPECT_TRUE(limit.Root->ActiveSelf());
}

TEST_F(ProgressScenario, TheInboxAnnouncesItemsOnceAndAfterSpeech) {
    Load("TestLocation");
    SignalBus& bus = SceneServices().Resolve<SignalBus>();
    int offers = 0;
    // The comparison adds 1 for a hint about the inbox and 0 for other hints. The subscription is
    // held in a variable so that it lasts for the whole test.
    auto counting = bus.Subscribe<SignalDisplayHint>(
        [&](const SignalDisplayHint& hint) { offers += hint.Type == EHintType::TakeFromInbox; });
    // The speech begins before the items arrive, so the announcement has to be held back from the
    // start.
    Subscription words = SceneServices().Resolve<IQuestMonologueViewController>().Show(
        "A good gun.", [] {}, false);
    ContainerActionExtensions::CreateAddItemInContainer(
        World().containerAction(),
        {.ObjectType = EObjectType::Wood, .Count = 3, .ContainerUid = World().container().inboxEntity()->uid()});
    Pause(10);
    EXPECT_EQ(offers, 0) << "the inbox interrupts somebody who speaks";
    words.End();
    // Long enough for a repeated announcement to show up: the count must be exactly one, neither
    // lost during the speech nor given twice.
    Pause(30);
    EXPECT_EQ(offers, 1);
}

/// The HUD is linked to the inbox whenever the game is loaded.
TEST_F(ProgressScenario, TheInboxBadgeCountsItemsOfOneTypeOnce) {
    Load("TestLocation");
    ContainerEntity& inbox = *World().container().inboxEntity();
    // Two gifts of 3 wood are one type, so the badge must show 1, not 2 for the gifts or 6 for the
    // pieces.
    for (int gift = 0; gift < 2; gift++) {
        ContainerActionExtensions::CreateAddItemInContainer(
            World().containerAction(), {.ObjectType = EObjectType::Wood, .Count = 3, .ContainerUid = inbox.uid()});
        Pause(0.5f);
    }
    auto& badge = *AssertUiViewActive<InteractView>().InboxNotifications;
    // Linking again makes the badge count what is already in the inbox, as it does after loading,
    // instead of relying on the arrivals it saw.
    badge.Unlink();
    badge.Link(inbox);
    EXPECT_EQ(badge.TextNotification->Value(), "1");
}

TEST_F(ProgressScenario, ItemsCanBeTakenFromTheInbox) {
    Load("TestLocation");
    Uid inbox = World().container().inboxEntity()->uid();
    std::string gains;
    auto log = SceneServices().Resolve<SignalBus>().Subscribe<SignalDisplayLog>(
        [&](const SignalDisplayLog& line) { gains += Format(line.Message, line.Count) + ";"; });
    Pause(6); // until the log is ready
    // The items are added through a command entity, so the pause gives the game time to carry it
    // out before anything is checked.
    auto arrive = [&](EObjectType type, int count) {
        ContainerActionExtensions::CreateAddItemInContainer(
            World().containerAction(), {.ObjectType = type, .Count = count, .ContainerUid = inbox});
        Pause(0.5f);
    };
    arrive(EObjectType::Wood, 3);
    arrive(EObjectType::Apple, 2);
    auto& badge = *AssertUiViewActive<InteractView>().InboxNotifications;
    EXPECT_EQ(badge.TextNotification->Value(), "2");
    bool isOver = false;
    // The callback marks the end of the display. It is fully visible after 1.2 s, still running
    // after 2.7 s and over by 3.7 s.
    SceneServices().Resolve<IInboxAddingItemsViewController>().Show([&] { isOver = true; });
    Pause(1.2f);
    EXPECT_EQ(AssertUiViewActive<InboxAddingItemsView>().CanvasGroup->Alpha(), 1);
    Picture("inbox_arrival");
    Pause(1.5f);
    EXPECT_FALSE(isOver);
    Pause(1);
    EXPECT_TRUE(isOver);

    OpenWindow(SceneServices().Resolve<SignalBus>(), "Inbox", EWindowLayer::Local);
    Pause(0.5f);
    InboxView& view = AssertUiViewActive<InboxView>();
    // Reads the rows in the order shown, so the comparisons below also check that a new item comes
    // last.
    auto waiting = [&] {
        std::string all;
        for (auto* row : *view.InboxItemCollection)
            all += row->TitleText->Value() + " " + row->TextCount->Value() + ";";
        return all;
    };
    // Arrives while the window is open, which must then add a row without being opened again.
    arrive(EObjectType::Revolver, 1);
    EXPECT_EQ(waiting(), "Wood 3;Apple 2;Revolver 1;");
    Picture("inbox");
    // Taking the wood removes the first row, and the badge goes from 3 types to 2.
    Click(*(*view.InboxItemCollection)[0].ButtonTake);
    EXPECT_EQ(waiting(), "Apple 2;Revolver 1;");
    Click(*view.ButtonClose);
    EXPECT_EQ(badge.TextNotification->Value(), "2");
    // Three arrivals give three lines. Taking the wood out afterwards must not add a fourth line
    // to the inbox log.
    EXPECT_EQ(gains, "+3 Wood, in your inbox;+2 Apple, in your inbox;+1 Revolver, in your inbox;")
        << "not every item was logged exactly once";

    // --- an item of a mission that did not fit into the bag ---
    ContainerActionExtensions::CreateAddItemInContainer(World().containerAction(),
                                                        {.ObjectType = EObjectType::Sulfur,
                                                         .Count = 2,
                                                         .ContainerUid = inbox,
                                                         .Source = ItemToContainerSource::Mission});
    Pause(0.5f);
    EXPECT_EQ(AssertUiViewActive<InfoMessageView>().MessageText->Plain(), "No room. It went to your inbox: Sulphur");
    Picture("inbox_no_room");
}

} // namespace
