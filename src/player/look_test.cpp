/*
 * Runs the two look systems in a small world with a camera, a follow point and a player, all at
 * the origin. Tests create look commands or a target, let frames pass and compare the body's yaw,
 * the follow point's pitch and the input's rotation with the expected angles.
 */
#include "engine/scene/camera.h"
#include "model/action.h"
#include "model/input.h"
#include "model/systems/action_commands.h"
#include "model/tables/tables.h"
#include "player/player_settings.h"
#include "world/player_camera_holder.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

struct LookTest : testing::Test {
    WorldHarness world{{"LookToGameTargetSystem", "PlayerLookSystem"}};
    GameContext& game = world.game;
    ActionContext& action = world.contexts.action();
    InputContext& input = world.contexts.input();
    Transform& eyes = world.engine.scenes.Create("Camera").GetTransform();
    Transform& follow = world.engine.scenes.Create("Follow").GetTransform();
    GameEntity& player = game.CreateEntity();

    LookTest() {
        // The holder gets its camera and follow point as it is created, so both are there when the
        // systems first ask for them.
        world.container->BindInterfacesAndSelfTo<PlayerCameraHolder>().AsSingle().OnCreated(
            [this](PlayerCameraHolder& holder) {
                holder.SetCamera(eyes.GetObject().Add<Camera>());
                holder.Follow(&follow);
            });
        // These numbers explain the angles below: 10 degrees are added to each pitch, and the
        // camera returns at 20 degrees a second.
        world.container->Bind<ICameraBase>().FromInstance(Tables::FromJson<ICameraBase>(
            Json::Parse(R"({ "cameraSettingsVo": { "DefaultPitch": 10, "CenteringSpeed": 20 } })")));
        player.AddUid(UidGenerator::Next());
        player.isPlayer(true);
        player.AddPosition({});
        game.isCamera(true);
        input.ReplaceRotation({});
        world.Frames();
    }
};

} // namespace

TEST_F(LookTest, TheBodyTurnsAndTheCameraTilts) {
    // While this timer exists the camera takes its pitch at once, so one frame is enough for 30 +
    // 10 = 40 degrees.
    game.ReplaceCameraCenteringTimer(1);
    ActionExtensions::CreatePlayerLook(action, Quaternion::Euler(30, 90, 0));
    world.Frames();
    EXPECT_LT(Angle(player.rotation(), Quaternion::Euler(0, 90, 0)), 0.1f);
    EXPECT_LT(Angle(follow.LocalRotation(), Quaternion::Euler(40, 0, 0)), 0.1f);

    game.RemoveCameraCenteringTimer();
    ActionExtensions::CreatePlayerLook(action, {});
    world.Frames(1, 0.25f);
    // Without the timer, a quarter of a second at 20 degrees a second allows 5 degrees: from 40
    // towards 10, that is 35.
    EXPECT_LT(Angle(follow.LocalRotation(), Quaternion::Euler(35, 0, 0)), 0.1f) << "slowly";

    ActionExtensions::CreatePlayerLook(action, Quaternion::Euler(30, 0, 0));
    ActionExtensions::ResetCameraParameters(action);
    world.Frames(2);
    // The reset drops the commanded 30 degrees and skips the slow return, which leaves just the
    // default 10.
    EXPECT_LT(Angle(follow.LocalRotation(), Quaternion::Euler(10, 0, 0)), 0.1f) << "straight ahead again";
    EXPECT_EQ(action.Count(), 0);

    player.isPlayerDead(true);
    ActionExtensions::CreatePlayerLook(action, Quaternion::Euler(0, 180, 0));
    world.Frames();
    // A dead player's command is used up without effect, so the body keeps its earlier yaw of 0.
    EXPECT_LT(Angle(player.rotation(), {}), 0.1f);
}

TEST_F(LookTest, TheViewTurnsToATarget) {
    action.ReplaceLookTo(Uid::Empty(), {10, 0, 0}, {});
    world.Frames(10);
    float angle = Angle(player.rotation(), Quaternion::Euler(0, 90, 0));
    // Partway through, the turn must have begun but not jumped to its end.
    EXPECT_TRUE(angle > 5 && angle < 85) << angle;
    world.Frames(200);
    EXPECT_LT(Angle(player.rotation(), Quaternion::Euler(0, 90, 0)), 1);
    EXPECT_FALSE(action.hasLookTo());

    // The view only tilts down a little for things at the player's feet.
    action.ReplaceLookTo(Uid::Empty(), {1, -3, 0}, {});
    world.Frames(200);
    // The point is about 72 degrees below the horizon, but the look system stops at 12.
    EXPECT_NEAR(input.rotation().EulerAngles().x, 12, 1);

    // A player who walks past the target is not held by it.
    player.ReplacePosition({5, 0, 0});
    action.ReplaceLookTo(Uid::Empty(), {10, 0, 0}, {});
    input.ReplaceMoveVelocity({0, 0, 1});
    for (int i = 0; i < 100; i++) {
        // The camera moves half a metre a frame while the target stays put, so the wanted
        // direction keeps changing.
        eyes.Position({5, 0, i * 0.5f});
        follow.Position(eyes.Position());
        world.Frames();
    }
    // The player's own position remains 5 m from the target, so the turn cannot end because they
    // stand on it.
    EXPECT_FALSE(action.hasLookTo());
}
