// Events for the analytics, and the developer's view of running quests.

#include "model/contexts.h"
#include "model/mission_action.h"
#include "model/records/mission_id.h"
#include "model/records/mission_types.h"
#include "scenarios/harness/match_play.h"
#include "startup/build_settings.h"
#include "ui/hud/message_panels.h"
#include "ui/hud/vital_panels.h"

namespace {

// Reads the events that the game has sent to the analytics, and compares them as text with what
// the player did. Reading through the helper also empties the list, so each comparison covers only
// the time since the previous one. The last test looks at the debug panel instead.
class ReportedScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
    /// Returns the events since the last call, such as "ui open_inventory, openview Inventory".
    std::string Reported() {
        std::vector<std::string> events;
        // Exchanging the list for an empty one is what makes each event appear in one result only.
        for (auto& [name, parameters] : std::exchange(Game().platform.analytics.events, {})) {
            const Json* what = parameters.Find("button");
            if (!what) what = parameters.Find("view");
            // Events with neither a button nor a view are left out, but they are removed from the
            // list all the same.
            if (what) events.push_back(name + " " + what->AsText());
        }
        return Join(events, ", ");
    }
};

TEST_F(ReportedScenario, ButtonsAndWindowsAreReported) {
    Load("TestLocation");
    // Covers the way from the menu into the game, and clears these events before the inventory is
    // opened.
    EXPECT_EQ(Reported(), "openview Menu, ui play_regular, openview Gameplay");
    OpenInventory();
    EXPECT_EQ(Reported(), "ui open_inventory, openview Equipment");
    UiTest::Press(AssertUiViewActive<CoinsView>().ButtonAddCoins->GetObject());
    Pause(1);
    EXPECT_EQ(Reported(), "ui store_buy_coins, openview FrictionlessIapPurchase");
}

TEST_F(ReportedScenario, ArrivingInALocationIsReported) {
    Load("Station");
    auto& notice = AssertUiViewActive<NotificationView>();
    // The notice fades in, so its text is checked once it is fully opaque.
    WaitUntil([&] { return notice.CanvasGroup->Alpha() == 1; }, 3, "the name of the location");
    EXPECT_EQ(notice.TextMessage->Value(), "Railway station");
    Picture("arrival");
    std::string events;
    // Reads the list directly, because Reported would drop these events: they have no button or
    // view, and their parameters matter here.
    for (auto& [name, parameters] : Game().platform.analytics.events)
        if (name == "game_new" || name == "location_enter") events += name + " " + parameters.Dump() + "; ";
    EXPECT_EQ(events, R"(game_new {}; location_enter {"name":"Station","location_description":"Railway station"}; )");
}

TEST_F(ReportedScenario, TheDeveloperPanelShowsWhatAQuestWaitsFor) {
    // The debug build is set before loading, so that the location starts with it.
    ResourceSubstitute::ReplaceSubstitute(BuildSettingFor(EBuildType::Debug));
    Load("TestLocation");
    Contexts::sharedInstance().missionAction().CreateEntity().AddCreateMission(EMissionId::FirstSteps);
    Game().engine.input.Key(EKey::F1, true);
    Pause(1);
    Picture("panel");
    AssertLabel("Quest behaviour trees debugger",
                "Open the chest in your carriage: sequence > Step 0 > sequence > DisplayMonologue");
}

} // namespace
