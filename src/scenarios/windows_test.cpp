// Windows close when they should, and leave the others open.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "scenarios/harness/player_texts.h"
#include "scenarios/harness/station_play.h"

#include "engine/canvas/graphics.h"
#include "engine/ecs/system.h"
#include "engine/signals/windows.h"
#include "engine/windows/windows_controller.h"
#include "model/attribute.h"
#include "model/craft_station.h"
#include "model/screen/item_windows.h"
#include "model/screen/progress_windows.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "services/offers/start_offers.h"
#include "services/purchases/purchases.h"
#include "ui/crafting/station_views.h"
#include "ui/hud/interact_view.h"
#include "ui/items/item_info.h"
#include "ui/store/purchase_windows.h"
#include "world/game_extensions.h"

namespace {

// Opens windows through signals, controllers and buttons, and compares the names of the open ones
// before and after. Open turns a window stack into one string, so a single comparison checks both
// which windows are open and their order. There are two stacks, one of the scene and one of the
// whole program, and the Escape test watches both. The other tests cover what happens around a
// window: enemies that wait, a purchase that ends after the player's death, and descriptions that
// close with their station.
class WindowsScenario : public StationPlayTest {
protected:
    void SubstituteResources() override { StartWith({{EObjectType::Wood, 10}}); }
    SignalBus& Bus() { return SceneServices().Resolve<SignalBus>(); }
    /// Returns the open windows, such as "Alert Chest GameHud", with the top one first.
    std::string Open(Container& services) {
        std::string names;
        for (IWindow* window : services.Resolve<IWindowsController>().Windows())
            names += (names.empty() ? "" : " ") + window->Name();
        return names;
    }
    std::string Open() { return Open(SceneServices()); }
    // Asks for the offer by creating a signal entity and does not open the window itself, so
    // callers let some time pass before they look for it.
    static void OfferCoins() {
        Contexts::sharedInstance().signal().CreateEntity().AddSignalFrictionPurchase(
            {.rewardType = ERewardType::Coins, .amount = 60}, nullptr, EIapSourceType::Travel);
    }
};

TEST_F(WindowsScenario, EscapeClosesEachWindow) {
    Load("TestLocation");
    // These two strings are the state to which each Escape must lead back.
    std::string hud = Open(), root = Open(Game().Project());
    // These stay open: the HUD, windows that close by themselves, and those that need an answer.
    const std::set<std::string> stay{hud,    root,           "GameEnded",     "Loading",
                                     "Load", "QuestRewards", "ConsentWindow", "IapPurchaseStatus"};
    Container& game = SceneServices();
    auto station = [&] { game.Resolve<IStationMenuChangeViewController>().OpenStation(GetStation().uid()); };
    // Windows that need something to show, and how to open them.
    const std::map<std::string, std::function<void()>> ways{
        {"StationCraftWindow", station},
        {"StationUpgradeWindow",
         [&] {
             station();
             Press(*AssertUiViewActive<StationMenuChangeView>().OpenUpgrade);
         }},
        {"WeaponModuleWindow", [&] { game.Resolve<IWeaponModuleViewController>().Open(); }},
        {"PlacementWindow", [&] { Press("[InteractView] - ButtonFastBuilding"); }},
        {"IapPurchaseWindow",
         [&] {
             // The product is announced first, so that the window has something to show when it
             // opens.
             Bus().Fire(SignalIapPurchase{.ProductName = EProductName::Coins_250});
             OpenWindow(Bus(), "IapPurchase", EWindowLayer::Local);
         }},
        {"FrictionlessIapPurchaseWindow", [&] { OfferCoins(); }},
        {"IapPurchaseResourceWindow",
         [&] {
             game.Resolve<IIapPurchaseResourcesViewController>().Open(EProductName::Weapon_box_simple, {}, {}, {});
         }},
        {"ResourcesForVideoWindow", [&] { game.Resolve<IResourcesForVideoViewController>().Open({}, {}, {}); }},
        {"RestorePurchaseStatusWindow", [&] {
             Bus().Fire(RestorePurchaseSignal{ERestorePurchaseStatus::InProgress});
             Bus().Fire(RestorePurchaseSignal{ERestorePurchaseStatus::Success});
         }}};
    // Membership in this list decides in which layer a window is opened.
    auto ofProgram = Game().Project().ResolveAll<IWindow>();
    for (IWindow* window : game.ResolveAll<IWindow>()) {
        if (stay.contains(window->Name())) continue;
        SCOPED_TRACE(window->Name());
        auto way = ways.find(NameOf(typeid(*window)));
        if (way != ways.end()) way->second();
        else
            OpenWindow(Bus(), window->Name(),
                       std::ranges::count(ofProgram, window) ? EWindowLayer::Project : EWindowLayer::Local);
        Pause(0.3f);
        // Without this check, a window that never opened would pass the checks after Escape.
        EXPECT_NE(Open() + Open(Game().Project()), hud + root);
        EXPECT_TRUE(GameWorld().isWindowOpened()) << "the game is not paused";
        // The stick counts as reachable if a touch at its centre would meet the stick itself. A
        // window that covers it is hit instead, and a missing stick gives false.
        const SceneObject* stick = InScenes().FindObject("[MoveView] - Stick");
        bool isReachable =
            stick && Game().engine.canvases.HitTest(RectTransform::Of(*stick).ScreenRect().Center()) == stick;
        // A player who builds can walk, and descriptions are shown above the inventory.
        bool mayWalk = window->Name() == "Placement" || window->Name().ends_with("ItemInfo");
        // Reads as "if reachable, then allowed": a covered stick passes for any window.
        EXPECT_TRUE(!isReachable || mayWalk) << "the player can walk while the enemies stand still";
        Picture("window_" + window->Name());
        for (Text* text : InScenes().FindAll<Text>())
            EXPECT_EQ(WordOfSource(text->Plain()), "") << text->GetObject().Path();
        // One Escape must be enough. The next round relies on it too, since it starts from the
        // same two stacks.
        PressEscape();
        EXPECT_EQ(Open(), hud);
        EXPECT_EQ(Open(Game().Project()), root);
        EXPECT_FALSE(GameWorld().isWindowOpened());
    }
}

/// Otherwise every look into the inventory would end with a blow from each enemy nearby.
TEST_F(WindowsScenario, EnemiesDoNotRecoverWhileAWindowIsOpen) {
    Load("TestLocation");
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, InFront(9));
    Pause(0.2f);
    // The cooldown of 2 s is shorter than the 3 s with the inventory open, so a timer that kept
    // running would be over at the first check. The 2 s after Escape then cover whatever was left
    // of it.
    enemy.AddAiFirstAttackCooldown(2);
    PressKey(EKey::I);
    Pause(3);
    EXPECT_TRUE(enemy.hasAiFirstAttackCooldown());
    PressEscape();
    Pause(2);
    EXPECT_FALSE(enemy.hasAiFirstAttackCooldown());
}

/// The player dies during the purchase.
TEST_F(WindowsScenario, APurchaseClosesItsOwnOffer) {
    Load("TestLocation");
    std::string hud = Open();
    OfferCoins();
    Pause(0.5f);
    // The balance is read before the button is pressed, so that any increase belongs to this
    // purchase.
    int before = Coins();
    Press(*AssertUiViewActive<FrictionlessIapPurchaseView>().ButtonBuy);
    // The death falls between the order and the coins, which must arrive all the same.
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(0);
    WaitUntil([&] { return Coins() > before; }, 4, "coins");
    Pause(0.1f);
    // The full string demands that the offer has gone and that only the final window lies above
    // the HUD.
    EXPECT_EQ(Open(), "GameEnded " + hud) << "an offer is open after the player's death";
}

TEST_F(WindowsScenario, ClosingAStationAlsoClosesItsDescriptions) {
    Load("TestLocation");
    std::string hud = Open();
    OpenWorkbench();
    ShowInventoryItemInfo(EObjectType::Wood);
    // The description lies on top of the station's window, so two windows have to give way in the
    // next step.
    EXPECT_EQ(Open(), "ResourceItemInfo StationCraft " + hud);
    Click(*AssertUiViewActive<StationMenuChangeView>().OpenUpgrade);
    // Changing to the upgrade view replaces the crafting view and takes the description along.
    EXPECT_EQ(Open(), "StationUpgrade " + hud);
    Close();
    Frame();
    EXPECT_EQ(Open(), hud);
}

} // namespace
