// The ways to pay, the portrait in the inventory, and phones with notches.

#include "model/contexts.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "engine/signals/windows.h"
#include "model/attribute.h"
#include "model/signals/execute_action.h"
#include "ui/items/player_panels.h"
#include "ui/player/survival_point_views.h"
#include "ui/popups/pay_for_action.h"
#include "ui/popups/popups.h"

namespace {

class ScreensScenario : public ItemPlayTest {
protected:
    void SubstituteResources() override { StartWith({}); }
    SignalBus& Bus() { return SceneServices().Resolve<SignalBus>(); }

    /// Asks for a payment as the game does.
    template <class TSignal>
    void Ask(TSignal signal, const std::string& window) {
        // Completes any of the payment signals with the same message and callback, so the tests
        // only fill in the price. The callback notes which source paid and returns true. The
        // signal is fired first, then the window is opened by its name.
        signal.Message = "Open it at once?";
        signal.ExecuteAction = [this](CompleteActionSourceType source) {
            paidWith_ += NameOf(source) + " ";
            return true;
        };
        Bus().Fire(signal);
        OpenWindow(Bus(), window, EWindowLayer::Local);
        Pause(0.5f);
        Picture("pay_" + window);
    }
    // The names of all sources used so far, in order, each followed by a space. The tests compare
    // the whole string, so a payment that is carried out twice or not at all shows up as well.
    std::string paidWith_;
};

TEST_F(ScreensScenario, EveryWayToPayWorks) {
    Load("TestLocation");
    AttributeEntity& player = *Contexts::sharedInstance().attribute().playerEntity();
    SetPlayerCoins(100);
    player.ReplaceSurvivalPoints(60);

    Ask(SignalActionForCoins{.Coins = 30}, "ActionForCoins");
    Click(*AssertUiViewActive<ActionForCoinsView>().CoinsButton);
    AssertUiViewInactive<ActionForCoinsView>();
    // 100 coins less the price of 30.
    EXPECT_EQ(Coins(), 70);

    OpenInventory();
    // This view stays in use while the payment window lies over the inventory: its clock must
    // vanish when the window opens and return when it closes.
    auto& points = AssertUiViewActive<SmallSurvivalPointsView>();
    Ask(SignalActionForSurvivalPoints{.SurvivalPoints = 50}, "ActionForSurvivalPoints");
    EXPECT_FALSE(points.Clock->ActiveSelf()) << "the daily limit is shown where there is no room for it";
    Click(*AssertUiViewActive<ActionForSurvivalPointsView>().SurvivalPointsButton);
    AssertUiViewInactive<ActionForSurvivalPointsView>();
    EXPECT_TRUE(points.Clock->ActiveSelf());
    Close();
    // 60 points less the price of 50.
    EXPECT_EQ(player.survivalPoints(), 10);

    // With a price of 0 the button shows the "free" label instead of a price. The callback still
    // runs with survival points as its source, which is why that name appears twice in the list
    // below.
    Ask(SignalActionForSurvivalPoints{.SurvivalPoints = 0}, "ActionForSurvivalPoints");
    auto& gift = AssertUiViewActive<ActionForSurvivalPointsView>();
    EXPECT_TRUE(gift.Free->ActiveSelf() && !gift.Price->ActiveSelf());
    Click(*gift.SurvivalPointsButton);
    AssertUiViewInactive<ActionForSurvivalPointsView>();

    Ask(SignalActionForAd{.AdPlace = "InventoryExpand"}, "ActionForAd");
    Click(*AssertUiViewActive<ActionForVideoView>().VideoAdButton);
    AssertUiViewInactive<ActionForVideoView>(10);
    LoadingEnds();

    Ask(SignalVideoAdOrCoins{.Coins = 5, .AdPlace = "InventoryExpand"}, "VideoAdOrCoins");
    Click(*AssertUiViewActive<VideoAdOrCoinsView>().VideoAdButton);
    AssertUiViewInactive<VideoAdOrCoinsView>(10);
    // The last window also offered to take 5 coins, but the ad was chosen, so the 70 coins must be
    // untouched.
    EXPECT_EQ(Coins(), 70);
    EXPECT_EQ(paidWith_, "Coins SurvivalPoints SurvivalPoints Ads Ads ");

    // Without keys, the player sees a message and can still pay in another way.
    Ask(SignalKeysCoinsOrAds{.Keys = 2, .AdPlace = "InventoryExpand"}, "VideoAdOrKeys");
    auto& view = AssertUiViewActive<KeysCoinsOrAdsView>();
    Click(*view.KeysButton);
    EXPECT_EQ(AssertUiViewActive<AlertView>(true).Message->Value(), "Not enough keys");
    Click(*AssertUiViewActive<AlertView>(true).CloseButton);
    // The payment window has stayed open behind the message, so the same button is pressed again.
    // Of the 3 keys given, 2 are the price and 1 must remain in the first slot.
    GiveItem(EObjectType::DropContainerKey, 3);
    Pause(0.5f);
    Click(*view.KeysButton);
    AssertUiViewInactive<KeysCoinsOrAdsView>();
    OpenInventory();
    InventoryHasItem(0, EObjectType::DropContainerKey, 1);
    EXPECT_EQ(paidWith_, "Coins SurvivalPoints SurvivalPoints Ads Ads Keys ");
}

TEST_F(ScreensScenario, AFingerTurnsTheCharacter) {
    Load("TestLocation");
    OpenInventory();
    const Transform& eye = InScenes().FindObject("Around")->GetTransform();
    float before = eye.EulerAngles().y;
    Vector2 middle = AssertUiViewActive<EquipmentView>().ImageTableItems->Rectangle().ScreenRect().Center();
    Stroke({middle, middle + Vector2{75, 0}, middle + Vector2{150, 0}});
    // The finger moves 75 + 75 = 150 pixels, and 150 / 3 = 50 degrees. The remainder brings the
    // difference into the range from -180 to 180: a turn from 340 to 30 gives -310, which becomes
    // 50.
    EXPECT_NEAR(std::remainder(eye.EulerAngles().y - before, 360), 50, 0.1f); // a third of a degree for each pixel
    Picture("character_turned");
}

TEST_F(ScreensScenario, NotchesCoverNoControls) {
    Load("TestLocation");
    ScreenInfo screen = Game().engine.device.Screen();
    auto width = static_cast<float>(screen.width), height = static_cast<float>(screen.height);
    // Leaves 100 pixels free at the left and at the right. The screen's data is a copy, so it
    // takes effect only when it is handed back to the device.
    screen.safeArea = Rect{100, 0, width - 200, height};
    Game().engine.device.Screen(screen);
    // Measures the object anew at each call, so it has to be called after the frames in which the
    // layout can adapt.
    auto areaOf = [&](const char* object) {
        return InScenes().FindObject(object)->GetTransform().Rectangle()->ScreenRect();
    };
    Frames(3);
    EXPECT_GT(areaOf("VitalParametersView").x, 100);
    Rect menu = areaOf("[InteractView] - ButtonInGameMenu");
    // The right edge of the button must lie inside the safe area: on a screen 1000 wide, left of
    // 900.
    EXPECT_LT(menu.x + menu.width, width - 100);
    OpenWindow(Bus(), "Inbox", EWindowLayer::Local);
    Frames(3);
    // Unlike the controls, the shade has to ignore the safe area and reach both edges of the
    // screen; otherwise bright strips would remain beside the notches.
    Rect shade = areaOf("InboxView"); // darkens the whole screen
    EXPECT_LE(shade.x, 0);
    EXPECT_GE(shade.x + shade.width, width);
}

} // namespace
