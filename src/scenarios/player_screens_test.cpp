// What the player carries and wears, through its window.

#include "scenarios/harness/play_test.h"

#include "model/container.h"
#include "model/container_item.h"
#include "model/signals/windows.h"
#include "ui/items/player_panels.h"

namespace {

class PlayerScreensScenario : public PlayTest {};

TEST_F(PlayerScreensScenario, TheInventoryShowsWhatIsCarried) {
    Load("TestLocation");
    Press("[InteractView] Button - Inventory");
    InventoryView& inventory = AssertUiViewActive<InventoryView>();
    auto& slots = *inventory.linkableContainerItems;
    size_t filled = std::count_if(slots.begin(), slots.end(), [](auto* slot) { return slot->EntityUid() != Uid(); });
    auto& world = Contexts::sharedInstance();
    EXPECT_EQ(filled, world.containerItem().GetEntitiesWithInContainer(world.container().inventoryEntity()->uid().Value).Count());
    EXPECT_GT(filled, 0u);
    Picture("inventory");
}

TEST_F(PlayerScreensScenario, AFingerTurnsTheCharacter) {
    Load("TestLocation");
    Press("[InteractView] Button - Inventory");
    auto& place = *AssertUiViewActive<EquipmentView>().ImageTableItems;
    const Transform& eye = InScenes().FindObject("Around")->GetTransform();
    float before = eye.EulerAngles().y;
    Input& input = Game().engine.input;
    Vector2 middle = place.Rectangle().ScreenRect().Center();
    input.Touch(0, ETouchPhase::Down, middle);
    Frame();
    for (int i = 1; i <= 10; i++) {
        input.Touch(0, ETouchPhase::Move, middle + Vector2{i * 15.f, 0});
        Frame();
    }
    input.Touch(0, ETouchPhase::Up, middle + Vector2{150, 0});
    Frame();
    EXPECT_NEAR(std::remainder(eye.EulerAngles().y - before, 360), 50, 6); // ten degrees a second for each pixel
    Picture("character_turned");
}

TEST_F(PlayerScreensScenario, ANotchHidesNothing) {
    Load("TestLocation");
    ScreenInfo screen = Game().engine.device.Screen();
    auto width = static_cast<float>(screen.width), height = static_cast<float>(screen.height);
    screen.safeArea = Rect{100, 0, width - 200, height};
    Game().engine.device.Screen(screen);
    OpenWindow(SceneServices().Resolve<SignalBus>(), "Inbox", EWindowLayer::Local);
    Frames(3);
    auto areaOf = [&](const char* view) { return InScenes().FindObject(view)->GetTransform().Rectangle()->ScreenRect(); };
    Rect shade = areaOf("InboxView");
    EXPECT_LE(shade.x, 0); // it darkens the whole screen
    EXPECT_GE(shade.x + shade.width, width);
    BackWindow(SceneServices().Resolve<SignalBus>(), EWindowLayer::Local);
    Frames(3);
    EXPECT_GT(areaOf("VitalParametersView").x, 100);
    Rect menu = areaOf("[InteractView] - ButtonInGameMenu");
    EXPECT_LT(menu.x + menu.width, width - 100);
}

} // namespace
