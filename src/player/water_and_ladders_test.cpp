/*
 * Plays through water and ladders in a yard with a real player, so that movement, game mode,
 * camera, weapon and animation are checked together. The tests put the player somewhere, hold the
 * stick or the swim button of the fake HUD, let time pass and compare positions. Input stays as it
 * was set until a test changes it, so the order of setting it and stepping matters. The pool has
 * to be filled before a test can use it, while the ladder is grabbed through the yard's use
 * action.
 */
#include "player/yard_harness.h"

#include "combat/weapon_attachments.h"
#include "engine/render/model.h"
#include "model/records/game_mode.h"
#include "world/model_view.h"

#include <gtest/gtest.h>

namespace {

struct WaterAndLadders : testing::Test {
    // Must stay the first member, because the two references below are taken from it.
    PlayerYard yard;
    YardHud& hud = yard.container->Resolve<YardHud>();
    GameEntity& player = *yard.player;

    GameMode Mode() { return yard.contexts.game().gameMode(); }
};

TEST_F(WaterAndLadders, ThePlayerCanWadeSwimAndWalkOut) {
    yard.FillPool();
    yard.Place({-8, 0, 5});
    hud.stick = {0, 1};
    while (!player.hasInWater() && yard.Position().z < 16) yard.Step();
    // The ground is at 0 and the player enters the water at the position, not the head, so the
    // surface lies at about this height.
    EXPECT_NEAR(yard.Position().y, -1.05f, 0.15f); // up to the hips
    EXPECT_EQ(Mode(), GameMode::Swimming);
    yard.Seconds(1);
    yard.Picture("swimming", Vector3{3, 1.4f, -1.5f});
    // The first second is left out, so that wading in does not distort the speed of 2 m/s.
    float from = yard.Position().z;
    yard.Seconds(1);
    EXPECT_NEAR(yard.Position().z - from, 2, 0.1f);

    hud.stick = {};
    hud.swim = -1;
    yard.Seconds(0.5f);
    // Half a second at 1.5 m/s below the height at which the player swam.
    EXPECT_NEAR(yard.Position().y, -1.08f - 0.75f, 0.1f);
    // Less exact than the position, because the depth is measured every 0.1 s, in which the player
    // sinks up to 0.15 m.
    EXPECT_NEAR(player.inWater().Submergence, 0.75f, 0.2f);
    hud.swim = 1; // swims up, more slowly near the surface
    yard.Seconds(10);
    // The rise fades out 0.1 m below the surface, so even ten seconds do not lift the player out.
    EXPECT_NEAR(yard.Position().y, -1.05f - 0.1f, 0.05f);

    hud.swim = 0;
    hud.stick = {0, -1};
    yard.Seconds(5);
    EXPECT_FALSE(player.hasInWater());
    EXPECT_EQ(Mode(), GameMode::Game);
    EXPECT_NEAR(yard.Position().y, 0, 0.01f);
}

/// Works wherever the edge is low enough, even right after a dive, and moves the player evenly.
TEST_F(WaterAndLadders, ThePlayerLeavesTheWaterBySwimmingAgainstALowEdge) {
    yard.FillPool();
    auto eyes = [this] { return player.lookPoint()->Position().y; };
    // Once close to the surface and once well below it.
    for (float height : {-1.1f, -1.9f}) {
        SCOPED_TRACE(height);
        yard.Place({-12, height, 11});
        yard.Step(5);
        hud.stick = {-1, 0};
        float highest = eyes(), fastest = 0;
        for (int frame = 0; frame < 200; frame++) {
            float before = eyes();
            yard.Step();
            // The stick is let go as soon as the player is out, so that what follows is standing
            // still and not a walk.
            if (!player.hasInWater()) hud.stick = {};
            // The largest rise of the eyes within one frame shows a jolt, and their highest point
            // shows whether they overshoot the final height.
            fastest = std::max(fastest, eyes() - before);
            highest = std::max(highest, eyes());
        }
        EXPECT_FALSE(player.hasInWater());
        EXPECT_NEAR(yard.Position().y, 0, 0.01f);
        EXPECT_LT(fastest, 0.11f);
        EXPECT_NEAR(highest, eyes(), 0.1f);
    }
}

TEST_F(WaterAndLadders, APlayerWhoFallsInFloatsAtTheSurface) {
    yard.FillPool();
    // In the long frame the player can drop far below the surface at once. `EndFall` allows for 24
    // * 0.3 = 7.2 m then, compared with 0.8 m in the short one, and both must end at the same
    // height.
    for (float frame : {1 / 30.f, 0.3f}) { // the game may stop for a moment just above the water
        yard.Place({-12, 5, 11});
        while (yard.Position().y > -0.5f) yard.Step();
        yard.engine.Step(frame);
        yard.Seconds(0.5f);
        EXPECT_NEAR(yard.Position().y, -1.05f - 0.1f, 0.05f) << frame;
    }
}

TEST_F(WaterAndLadders, OnlyTheWaterAroundThePlayerCounts) {
    yard.FillPool();
    // Its top is far above the pool, and it was created later. If the search ignored the place and
    // looked at the height alone, the depth would be 20 + 1.1 = 21.1.
    yard.contexts.game().CreateEntity().AddWater(Bounds::FromMinMax({50, -5, 50}, {60, 20, 60})); // a lake on a hill
    yard.Place({-12, -1.1f, 11});
    yard.Step(5);
    EXPECT_NEAR(player.inWater().Submergence, 0.1f, 0.06f);
}

TEST_F(WaterAndLadders, ThePlayerClimbsOverTheTopOfALadder) {
    GameEntity& ladder = yard.Ladder();
    // A little off the ladder and turned away, so that grabbing it has to correct both place and
    // direction.
    yard.Place({6.3f, 0, 7.2f}, 70);
    player.isStealthMode(true);
    yard.Use(ladder, InteractType::Ladder);
    yard.Step(3);
    ASSERT_TRUE(player.hasOnLadder());
    // `UpdateStealthSystem` does not allow sneaking on a ladder.
    EXPECT_FALSE(player.isStealthMode());
    EXPECT_NEAR(DeltaAngle(0, yard.Eye().GetTransform().EulerAngles().y), 0, 0.1f); // the player faces the ladder

    hud.stick = {0, 0.3f}; // an accidental touch
    yard.Seconds(0.5f);
    // Compared exactly, because a light push of the stick must not move the player at all.
    EXPECT_EQ(yard.Position(), (Vector3{6, 0, 8}));
    hud.stick = {0, 1};
    yard.Seconds(2);
    // Two seconds at 1 m/s.
    EXPECT_NEAR(yard.Position().y, 2, 0.1f);
    yard.Picture("onTheLadder", Vector3{-2.5f, 0.5f, -2.5f});

    while (!player.isClimbingOn()) yard.Step();
    // Climbing over the top begins a metre below the platform, which is at 4.
    EXPECT_NEAR(yard.Position().y, 3, 0.1f);
    hud.stick = {};
    // From here on the climb must run to its end: the button is ignored, and the checks below
    // expect the player on the platform.
    yard.Use(ladder, InteractType::Ladder); // too late to let go
    Vector3 eye = yard.Eye().GetTransform().Position();
    for (int i = 0; i < 60; i++) {
        yard.Step();
        Vector3 next = yard.Eye().GetTransform().Position();
        // The eyes are followed in every frame, since a jump in the middle would not show in the
        // final position.
        EXPECT_LT(Distance(next, eye), 0.25f) << i; // no jolt
        eye = next;
    }
    EXPECT_FALSE(player.hasOnLadder() || player.isClimbingOn());
    EXPECT_LT(Distance(yard.Position(), {6, 4, 9}), 0.1f);
    EXPECT_TRUE(player.isCharacterGrounded());
}

TEST_F(WaterAndLadders, ClimbersAndSwimmersLowerTheirWeapon) {
    const Animator& body = player.modelView()->Animator();
    int arms = body.LayerIndex("Arms");
    // The layer must have weight as well, because an aim state in a layer without weight is not
    // seen.
    auto armsAim = [&] { return body.LayerWeight(arms) > 0 && body.NextState(arms).id == Animator::Hash("Aim"); };
    const SceneObject& gun = yard.Hold(EObjectType::Makarov).link().View->LinkTransform()->GetObject();
    // With all modules attached their models count too, and the check below fails if a single part
    // of the weapon stays visible.
    for (auto* module : gun.GetAllInChildren<WeaponModuleAttachment>(true)) module->SetAttached();
    auto isVisible = [&] {
        return std::ranges::any_of(gun.GetAllInChildren<Model>(), [](Model* part) { return part->Enabled(); });
    };
    for (bool swims : {false, true}) {
        SCOPED_TRACE(swims);
        yard.Place({6, 0, 7.2f});
        yard.contexts.input().CreateEntity().isWeaponInteract(true);
        yard.Step(5);
        // Makes sure that the weapon is raised and visible first; otherwise the checks after it
        // would prove nothing.
        ASSERT_TRUE(armsAim() && isVisible());
        if (swims) {
            yard.FillPool();
            yard.Place({-12, -1.1f, 11});
        } else {
            yard.Use(yard.Ladder(), InteractType::Ladder);
        }
        yard.Step(5);
        EXPECT_FALSE(armsAim());
        EXPECT_FALSE(isVisible());
        // The next round swims and must not begin on the ladder.
        if (!swims) player.RemoveOnLadder();
    }
}

TEST_F(WaterAndLadders, TheHandsStayBelowTheViewAtTheTopOfALadder) {
    yard.contexts.input().isTogglePerson(true);
    yard.Place({6, 2, 7});
    yard.Use(yard.Ladder(), InteractType::Ladder);
    hud.stick = {0, 1};
    // The limit on the frames lets a player who gets stuck fail the check below instead of running
    // forever.
    for (int i = 0; i < 90 && !player.isClimbingOn(); i++) yard.Step();
    ASSERT_TRUE(player.isClimbingOn());
    yard.Seconds(0.2f);
    for (int i = 0; i < 60 && player.isClimbingOn(); i++) {
        for (EBone hand : {EBone::LeftHand, EBone::RightHand}) {
            Vector3 place = player.modelView()->Animator().Bone(hand)->Position();
            // Measured in the space of the eye, so it means 0.2 m below the line of sight even
            // when the view is tilted.
            EXPECT_LT(yard.Eye().GetTransform().InverseTransformPoint(place).y, -0.2f) << NameOf(hand);
        }
        yard.Step();
    }
}

TEST_F(WaterAndLadders, ThePlayerWalksOnFromTheFootOfALadder) {
    GameEntity& ladder = yard.Ladder();
    yard.Place({6, 1, 7});
    yard.Use(ladder, InteractType::Ladder);
    ASSERT_TRUE(player.hasOnLadder());
    hud.stick = {0, -1};
    // Long enough to reach the foot and then walk on with the stick still held back; merely
    // letting go there would leave the player close to the ladder.
    yard.Seconds(3);
    EXPECT_FALSE(player.hasOnLadder());
    EXPECT_LT(yard.Position().z, 6);
}

TEST_F(WaterAndLadders, TheBodyNeverSinksOnTheWayOverAnEdge) {
    yard.Place({6, 4, 7.2f});
    hud.stick = {0, 1};
    yard.Use(yard.Ladder(), InteractType::Ladder); // from above, and at once over the edge again
    float highest = 0, sunk = 0;
    while (player.hasOnLadder()) {
        yard.Step();
        float height = player.transform()->Position().y;
        highest = std::max(highest, height);
        // Compares with the highest point so far and not with the last frame, so that slow sinking
        // over many frames is found as well.
        sunk = std::max(sunk, highest - height);
    }
    EXPECT_LT(sunk, 0.01f);
}

TEST_F(WaterAndLadders, APlayerWhoDiedAtTheTopOfALadderClimbsAgain) {
    GameEntity& ladder = yard.Ladder();
    yard.Place({6, 4, 7.2f});
    hud.stick = {0, 1};
    yard.Use(ladder, InteractType::Ladder);
    while (!player.isClimbingOn()) yard.Step();
    hud.stick = {};
    player.isPlayerDead(true);
    player.isClimbingOn(false); // as `ILettingGoService` does
    player.RemoveOnLadder();
    yard.Seconds(1);
    player.isPlayerDead(false);
    yard.Place({6, 0, 7.2f});
    yard.Use(ladder, InteractType::Ladder);
    yard.Seconds(2);
    // The animator must be back in the normal climb and not stuck in the movement that death
    // interrupted.
    EXPECT_EQ(player.modelView()->Animator().CurrentState(0).id, Animator::Hash("Climb"));
}

TEST_F(WaterAndLadders, TheUseButtonLetsGoOfALadder) {
    GameEntity& ladder = yard.Ladder();
    yard.Place({6, 5, 7}); // from above
    yard.Use(ladder, InteractType::Ladder);
    // Whoever grabs the ladder from above is brought down to a fixed height at once: 5.5 - 2.55 =
    // 2.95.
    EXPECT_NEAR(yard.Position().y, 5.5f - 2.55f, 0.01f);
    yard.Use(ladder, InteractType::Ladder);
    EXPECT_FALSE(player.hasOnLadder());
    yard.Seconds(2);
    // Let go at almost 3 m, the player falls to the ground and does not hang in the air.
    EXPECT_NEAR(yard.Position().y, 0, 0.01f);
}

} // namespace
