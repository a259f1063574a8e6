/*
 * Tests the keyboard and mouse controls and two functions of the developers' panel. Each test runs
 * a harness with just the parts named in its constructor, and binds simple objects for the
 * interfaces they need. It then sets input or entities, runs frames and checks the components or
 * the text that result. The bindings come before the first frame, because the systems take what
 * they need from the container.
 */
#include "engine/data/text.h"
#include "engine/engine.h"
#include "items/loot_settings.h"
#include "model/attribute_action.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/container_id.h"
#include "model/screen/debug_view.h"
#include "model/screen/player_controls.h"
#include "model/system_harness.h"
#include "model/tables/tables.h"
#include "player/player_settings.h"
#include "vitals/attribute_commands.h"

#include <gtest/gtest.h>

namespace {

// Counts the interactions, so that a test can tell one click from none or several.
struct Buttons final : IHudButtons {
    int interacted = 0;
    void Interact() override { interacted++; }
    void OpenInventory() override {}
    void OpenCraft() override {}
};
struct Settings final : IDebugSettingsBase {
    bool EnableTutorial() const override { return false; }
    // A factor other than 1 shows that the sensitivity is applied: the expected turn below is
    // twice the movement of the mouse.
    float MouseSensitivity() const override { return 2; }
    bool KeyboardAndMouse() const override { return true; }
};

TEST(KeyboardAndMouse, MoveAndTurnThePlayer) {
    SystemHarness game({"keyboard_and_mouse.cpp", "EngineTimeProvider"});
    Input input{game.loop};
    Buttons buttons;
    Settings settings;
    Engine engine;
    // Starts out active, and the test expects the system under test to switch it off.
    SceneObject& desk = engine.scenes.Create("Desk");
    game.container->Bind<Scenes>().FromInstance(engine.scenes);
    game.container->Bind<Clock>().FromInstance(game.clock);
    game.container->Bind<Input>().FromInstance(input);
    game.container->Bind<IHudButtons>().FromInstance(buttons);
    game.container->Bind<IDebugSettingsBase>().FromInstance(settings);
    // Holds the keys down while the frames run and returns the move velocity that results. The
    // keys are released afterwards, or they would still count in the next call.
    auto stick = [&](std::initializer_list<EKey> keys) {
        for (EKey key : keys) input.Key(key, true);
        game.contexts.input().ReplaceMoveVelocity({0, 0, 0.5f}); // from the stick on the screen
        game.Frames();
        for (EKey key : keys) input.Key(key, false);
        return game.contexts.input().moveVelocity();
    };
    // W adds 1 to z and D adds 1 to x. Together with 0.5 from the stick, z becomes 1.5. The sum is
    // not shortened to length 1.
    EXPECT_EQ(stick({EKey::W, EKey::D}), (Vector3{1, 0, 1.5f}));
    // W and S cancel each other out, so z keeps the 0.5 of the stick, while A gives -1 in x.
    EXPECT_EQ(stick({EKey::W, EKey::S, EKey::A}), (Vector3{-1, 0, 0.5f}));
    EXPECT_FALSE(desk.ActiveSelf()) << "the keys would move the player twice";

    // Holds the entities with a rotate velocity, so its count shows whether the mouse has turned
    // the player.
    auto drags = game.contexts.input().GetGroup(InputMatcher::RotateVelocity());
    // The same movement and click as further down, but before Tab is pressed. Neither may have an
    // effect.
    input.MouseMove({}, {10, 5});
    input.MouseButton(EMouseButton::Left, true);
    game.Frames();
    EXPECT_EQ(drags.Count() + buttons.interacted, 0); // the mouse is not caught
    // From here on the mouse is caught, and its movement and clicks reach the game.
    input.Key(EKey::Tab, true);
    input.MouseMove({}, {10, 5});
    // The button is still down from the first attempt. It must be released before a second press
    // can count as a new one.
    input.MouseButton(EMouseButton::Left, false);
    input.MouseButton(EMouseButton::Left, true);
    game.Frames();
    // The sensitivity of 2 turns the movement {10, 5} into {20, 10}, and the sign of y is
    // reversed. `GetSingleEntity` also relies on there being no second entity in the group.
    EXPECT_EQ(drags.GetSingleEntity()->rotateVelocity(), (Vector2{20, -10}));
    EXPECT_EQ(buttons.interacted, 1);
}

struct Panel final : IDebugView {
    Controls controls;
    const Controls& GetControls() const override { return controls; }
};

// Fills in just the two controls that the tests below use. A system that touches other controls
// needs them added here first.
struct DeveloperPanel : testing::Test {
    Engine engine;
    Panel panel;
    DeveloperPanel() {
        SceneObject& object = engine.scenes.Create("Panel");
        panel.controls.damageToggle = object.AddChild("Damage").Add<Toggle>();
        panel.controls.damageToggle->IsOn(true);
        panel.controls.dropContainerText = object.AddChild("Container").Add<Text>();
    }
};

TEST_F(DeveloperPanel, ASwitchProtectsOnlyThePlayerFromDamage) {
    SystemHarness game({"DebugHealthSystem"});
    game.container->Bind<IDebugView>().FromInstance(panel);
    GameEntity& player = game.contexts.game().CreateEntity();
    player.isPlayer(true);
    // Uid 1 is the player. Uid 2, used below, belongs to no entity at all, which is enough because
    // the system compares nothing but uids.
    player.AddUid(Uid{1});
    // Asks for a loss of 5 health for both targets, runs the frames and counts the requests that
    // are left. The remaining ones are destroyed, so that the next call starts from zero.
    auto left = [&] {
        for (uint32_t target : {1, 2})
            AttributeActionExtensions::ChangeHealth(game.contexts.attributeAction(), Uid{target}, -5);
        game.Frames();
        int count = game.contexts.attributeAction().Count();
        game.contexts.attributeAction().DestroyAllEntities();
        return count;
    };
    // The switch is on, so damage is allowed and both requests remain.
    EXPECT_EQ(left(), 2);
    panel.controls.damageToggle->IsOn(false);
    // The request against the player is gone, and the one for uid 2 remains.
    EXPECT_EQ(left(), 1);
}

TEST_F(DeveloperPanel, ShowsTheContentsOfAContainer) {
    SystemHarness game({"DebugInteractingDropContainerSystem"});
    game.container->Bind<IDebugView>().FromInstance(panel);
    game.container->Bind<Resources>().FromInstance(engine.resources);
    Tables::Bind<ISimpleDropContainersBase>(*game.container);
    Tables::Bind<ILockedDropContainersBase>(*game.container);
    Tables::Bind<IComplexDropContainersBase>(*game.container);
    game.Frames();

    // The object in the world and its contents are two entities in separate contexts, joined by
    // the uid 5. The system finds the second through the first.
    GameEntity& object = game.contexts.game().CreateEntity();
    object.AddUid(Uid{5});
    object.isDropContainer(true);
    object.AddContainerType(EDropContainerType::Locked);
    ContainerEntity& container = game.contexts.container().CreateEntity();
    container.AddUid(Uid{5});
    container.AddContainerID(EContainerID::Weapon_Source_01);
    // Set last, because the system reads the type and the id when this flag changes, and shows
    // nothing if one of them is absent.
    object.isInteracting(true);
    game.Frames();
    std::string text = panel.controls.dropContainerText->Value();
    EXPECT_TRUE(text.starts_with("LOCKED DROP CONTAINER \ncontainerId: Weapon_Source_01 \n")) << text;
    // Among the three descriptions, only that of locked containers has this line, so it proves
    // that the right table was used.
    EXPECT_NE(text.find("unlockKeysAmount: "), std::string::npos);

    object.isInteracting(false);
    game.Frames();
    EXPECT_EQ(panel.controls.dropContainerText->Value(), text); // stays, so that it can be read
}

} // namespace
