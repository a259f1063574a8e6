/*
 * Plays the player's button against a `PlayerYard` and checks when blows, shots and tool strokes
 * land, when the weapon is raised, hidden or replaced, and where a grenade's landing mark appears.
 * `Hold` puts an item in hand, and `Attack` then steps the yard with the button held, doing the
 * share of the combat rules: it takes each attack command, starts the countdown and collects the
 * frames in which the attack is carried out. Since a release is only noticed by the next step,
 * `Attack` calls without a step between them act as one long hold.
 */
#include "combat/item_in_hand.h"
#include "combat/weapon_attachments.h"
#include "combat/weapon_settings.h"
#include "engine/physics/collider.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/input.h"
#include "model/records/object_type.h"
#include "model/records/weapon_vo.h"
#include "player/player_view.h"
#include "player/yard_harness.h"
#include "world/model_view.h"
#include "world/state_behaviours.h"

#include <gtest/gtest.h>

namespace {

// Needs a thing that already has its link. The cast throws if the view is of another kind, which
// fails the test at once.
ItemInHand& ViewOf(GameEntity& thing) { return dynamic_cast<ItemInHand&>(*thing.link().View); }

struct WeaponInHand : testing::Test {
    PlayerYard yard;
    GameEntity& player = *yard.player;
    HeardAudio& audio = yard.container->Resolve<HeardAudio>();

    /// Holds the attack button, and returns the seconds at which blows or shots are carried out. Begins each attack and
    /// lets the weapon rest, as the rules of combat would.
    std::vector<float> Attack(GameEntity& thing, float seconds, float reload) {
        auto commands = yard.contexts.action().GetGroup(ActionMatcher::Attack());
        std::vector<float> hits;
        yard.contexts.input().isInteractHeld(true);
        // A second has 30 frames here, so 2 seconds make 60 steps. Frames count from 1, as a hit
        // is only seen after its step.
        for (int frame = 1; frame <= seconds * 30; frame++) {
            // The countdown is removed in the frame after it has run out. `AttackTargetSystem`
            // waits as long as the component is there, whatever its value.
            if (thing.hasCountdown() && thing.countdown().CurrentTimeS <= 0) thing.RemoveCountdown();
            else if (thing.hasCountdown()) thing.ReplaceCountdown(thing.countdown().CurrentTimeS - PlayerYard::Frame);
            yard.Step();
            for (ActionEntity* command : commands) {
                EXPECT_EQ(command->attack().WeaponUid, thing.uid());
                // Each command is used up here, so it is answered by one countdown only.
                command->Destroy();
                thing.ReplaceCountdown(reload);
                if (thing.weapon().attackType == EWeaponAttackType::Melee) player.isMeleeAttacking(true);
            }
            if (player.isPlayerExecuteAttack()) hits.push_back(static_cast<float>(frame) / 30);
            // Cleared by hand so that one blow isn't counted again in the next frame.
            player.isPlayerExecuteAttack(false);
        }
        // No step follows, so the systems haven't seen the release yet when this returns.
        yard.contexts.input().isInteractHeld(false);
        return hits;
    }
};

TEST_F(WeaponInHand, ABlowLandsInTheMiddleOfTheSwing) {
    GameEntity& bat = yard.Hold(EObjectType::BaseballBat);
    EXPECT_EQ(yard.contexts.game().weaponInteractInfo()->Type, InteractType::Weapon);
    auto hits = Attack(bat, 2, 0.9f);
    yard.Picture("strike", Vector3{2.4f, 0.6f, 0.9f});
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_NEAR(hits[0], 0.35f, 0.1f);
    // The 0.9 s take 27 frames to count down and one more to remove, about 0.93 s. Both blows land
    // equally late in their swings, so this is also the time between them.
    EXPECT_NEAR(hits[1] - hits[0], 0.95f, 0.1f);
    EXPECT_EQ(audio.played.size(), 2u);
    EXPECT_FALSE(player.isAiming());
}

TEST_F(WeaponInHand, ATapJustBeforeTheWeaponIsReadyStillCounts) {
    GameEntity& bat = yard.Hold(EObjectType::BaseballBat);
    auto commands = yard.contexts.action().GetGroup(ActionMatcher::Attack());
    // `rest` is the countdown shown at the press, and `ready` the time after which the weapon
    // really is ready. Nothing counts down here by itself, so the two can differ.
    auto tap = [&](float rest, float ready) {
        bat.ReplaceCountdown(rest);
        yard.contexts.input().isInteractHeld(true);
        yard.Step(3);
        yard.contexts.input().isInteractHeld(false);
        yard.Seconds(ready - 3 * PlayerYard::Frame);
        bat.RemoveCountdown();
        yard.Step(30);
        return commands.Count();
    };
    // A tap is remembered for 0.4 s from the press. It has run out after 0.8 s, and after 1.2 s
    // too although the countdown said 0.3. After 0.3 s there is 0.1 s left, so that tap strikes.
    EXPECT_EQ(tap(0.8f, 0.8f), 0u) << "long before it is ready";
    EXPECT_EQ(tap(0.3f, 1.2f), 0u) << "a tap still counts after more than a second";
    EXPECT_EQ(tap(0.3f, 0.3f), 1u);
    // The countdown keeps the bat from striking, so the tap is still waiting when the pistol
    // comes. The one command counted below is left from the tap before.
    bat.ReplaceCountdown(0.3f);
    yard.contexts.input().CreateEntity().isWeaponInteract(true);
    yard.Step();
    yard.Hold(EObjectType::Makarov);
    yard.Step(30);
    EXPECT_EQ(commands.Count(), 1u) << "a tap for the bat fires the next weapon";
}

/// Even if the tap is shorter than a frame.
TEST_F(WeaponInHand, EvenAVeryShortTapStrikesExactlyOnce) {
    yard.Hold(EObjectType::BaseballBat);
    InputContext& input = yard.contexts.input();
    auto commands = yard.contexts.action().GetGroup(ActionMatcher::Attack());
    // With 0, the button is never seen as held and only the click strikes. With 1, the held frame
    // strikes, and the click comes in a step where `wasHeld` is still true, so it starts nothing
    // more.
    for (int frames : {0, 1}) {
        input.isInteractHeld(frames > 0);
        yard.Step(frames);
        input.isInteractHeld(false);
        input.CreateEntity().isWeaponInteract(true); // the button's click
        yard.Step(30);
        EXPECT_EQ(commands.Count(), 1u) << frames;
        // Removes the blow so that the second round counts from zero again.
        for (ActionEntity* blow : commands.GetEntities()) blow->Destroy();
    }
}

TEST_F(WeaponInHand, TheFirstShotWaitsUntilTheGunIsRaised) {
    GameEntity& gun = yard.Hold(EObjectType::DesertEagle);
    auto hits = Attack(gun, 1.7f, 0.7f);
    ASSERT_GE(hits.size(), 2u);
    EXPECT_NEAR(hits[0], 0.17f, 0.05f);
    // The first attack begins in frame 1. Its countdown takes 21 frames, so the second begins in
    // frame 23, at 0.77 s, and fires at once because the gun is still up.
    EXPECT_NEAR(hits[1], 0.77f, 0.08f); // without waiting
    EXPECT_TRUE(player.isAiming());
    yard.Picture("aim", Vector3{2.4f, 0.6f, 0.9f});
    yard.Seconds(5);
    EXPECT_FALSE(player.isAiming()); // the weapon is down again

    yard.contexts.input().isInteractHeld(true);
    // Two steps begin the attack but are too short to raise the gun, which takes about 0.17 s.
    yard.Step(2);
    yard.Hold(EObjectType::Axe); // the gun is put away before it fires
    // Clears what was left from before the change, so the check below only sees a shot that comes
    // after it.
    player.isPlayerExecuteAttack(false);
    yard.Seconds(0.5f);
    EXPECT_FALSE(player.isPlayerExecuteAttack());
}

TEST_F(WeaponInHand, ARaisedGunIsBelowTheEyesEvenWhenCrouching) {
    GameEntity& gun = yard.Hold(EObjectType::Makarov);
    auto belowEyes = [&] {
        // Lets the body settle in its new stance before the gun is raised and measured.
        yard.Seconds(1);
        Attack(gun, 1, 0.7f);
        auto& animator = player.modelView()->Animator();
        return animator.Bone(EBone::Head)->Position().y - animator.Bone(EBone::RightHand)->Position().y;
    };
    float standing = belowEyes();
    // The second check only compares the two stances, so this one makes sure that the hand really
    // is below the head.
    EXPECT_GT(standing, 0.1f);
    player.isStealthMode(true);
    EXPECT_NEAR(belowEyes(), standing, 0.1f);
    yard.Picture("aim_crouched", Vector3{2.4f, 0.6f, 0.9f});
}

TEST_F(WeaponInHand, AnAxeCutsOnlyAtTheMomentItHitsTheTree) {
    GameEntity& axe = yard.Hold(EObjectType::Axe);
    auto strokes = yard.contexts.action().GetGroup(ActionMatcher::InteractedWithItem());
    auto lookAt = [&](std::optional<InteractInfo> info) { yard.contexts.game().ReplaceInteractInfo(info); };
    InteractInfo tree{InteractType::Resource,
                      std::make_shared<ResourceInteractParameters>(Uid{99}, EObjectType::Tree, EObjectType::Axe, 1.f)};
    // The axe must have a fitting target in the interact info, so a whole second of holding gives
    // no stroke.
    Attack(axe, 1, 0); // there is nothing to cut
    EXPECT_EQ(strokes.Count(), 0);

    lookAt(tree);
    // Long enough to begin the swing but not to reach the tree. The stroke must come during the
    // wait that follows, with the button already released.
    Attack(axe, 0.2f, 0);
    EXPECT_EQ(strokes.Count(), 0);
    yard.Seconds(0.6f);
    EXPECT_EQ(strokes.Count(), 1);

    Attack(axe, 0.2f, 0);
    // The swing is under way when the target goes, so the count must stay at 1 from the first
    // stroke.
    lookAt({}); // the player turns away
    yard.Seconds(0.6f);
    EXPECT_EQ(strokes.Count(), 1);
}

/// The button asks for the next stroke while the tree still falls.
TEST_F(WeaponInHand, AHeldButtonStopsChoppingWhenTheTreeIsGone) {
    GameEntity& axe = yard.Hold(EObjectType::Axe);
    yard.contexts.game().ReplaceInteractInfo(
        InteractInfo{InteractType::Resource,
                     std::make_shared<ResourceInteractParameters>(Uid{99}, EObjectType::Tree, EObjectType::Axe, 1.f)});
    int strokes = 0;
    auto* stroke = player.modelView()->Animator().GetBehaviour<UseToolCallbackStateMachine>();
    // Counts the strokes that the animation reports, since a swing at nothing would leave no
    // action to count.
    Subscription counting = stroke->Trigger().Subscribe([&] { strokes++; });
    Attack(axe, 0.6f, 0);
    ASSERT_EQ(strokes, 1);
    yard.contexts.game().ReplaceInteractInfo({});
    // No step lies between the two calls, so this is still the same press. Nothing may strike once
    // the target is gone, even after 2 more seconds.
    Attack(axe, 2, 0);
    EXPECT_EQ(strokes, 1);
}

TEST_F(WeaponInHand, TheFlashStaysAtTheMuzzleWhileThePlayerMoves) {
    yard.contexts.input().isTogglePerson(true);
    GameEntity& gun = yard.Hold(EObjectType::Ak47);
    yard.Seconds(1);
    Palette palette(yard.engine.resources);
    Daylight daylight(yard.engine.resources);
    yard.container->Resolve<YardHud>().stick = {-1, 0};
    int flashes = 0;
    for (int i = 0; i < 40; i++) {
        // One frame per call, so that a picture can be taken after each. The releases between the
        // calls are never seen, and the gun fires as if the button were held throughout.
        Attack(gun, PlayerYard::Frame, 0.1f);
        // Read after the step and before the picture, so the muzzle and the flash belong to the
        // same frame.
        Vector3 muzzle = ViewOf(gun).GetObject().Find("Muzzle")->GetTransform().Position();
        for (auto& flash : TakePicture(yard.engine, palette, daylight).particles) {
            EXPECT_LT(Distance(flash.position, muzzle), 0.05f) << i;
            flashes++;
        }
    }
    // Without any flashes the loop would check nothing and still pass.
    EXPECT_GT(flashes, 5);
}

TEST_F(WeaponInHand, AGunFollowsTheViewAfterAQuickChange) {
    GameEntity& pistol = yard.Hold(EObjectType::Makarov);
    // Three frames aren't enough to finish raising the pistol, so the change comes in the middle
    // of that movement.
    Attack(pistol, 0.1f, 0.7f); // begins to raise it
    Transform& gun = ViewOf(yard.Hold(EObjectType::Ak47)).GetTransform();
    yard.contexts.input().isTogglePerson(true);
    yard.Seconds(1);
    // The angle between the gun and the view needn't be zero. It only has to stay the same, within
    // half a degree, when the view turns.
    auto aside = [&] { return Angle(gun.Forward(), yard.Eye().GetTransform().Forward()); };
    float before = aside();
    yard.Drag({0, 100});
    yard.Step(3);
    EXPECT_NEAR(aside(), before, 0.5f);
}

TEST_F(WeaponInHand, ThePlayerCannotAttackOnALadder) {
    GameEntity& bat = yard.Hold(EObjectType::BaseballBat);
    player.AddOnLadder(Uid{99});
    EXPECT_TRUE(Attack(bat, 1, 1).empty());
    player.RemoveOnLadder();
    // The same attack must work once the ladder is gone, which shows that the ladder was what
    // stopped it.
    EXPECT_FALSE(Attack(bat, 1, 1).empty());
}

TEST_F(WeaponInHand, AnAttackEndsWhenThePlayerClimbsOrFalls) {
    for (EObjectType type : {EObjectType::BaseballBat, EObjectType::Makarov})
        for (bool climbs : {false, true}) {
            GameEntity& weapon = yard.Hold(type);
            // Gives the aiming left from the round before time to end, so that a gun has to be
            // raised anew.
            yard.Seconds(5);
            // Three frames begin the attack but are fewer than a bat needs to land or a gun to be
            // raised. The blow is still to come when the player climbs or falls.
            EXPECT_TRUE(Attack(weapon, 0.1f, 1).empty());
            if (climbs) player.AddOnLadder(Uid{99});
            else player.isPlayerKnocked(true);
            for (int frame = 0; frame < 20; frame++) {
                yard.Step();
                EXPECT_FALSE(player.isPlayerExecuteAttack())
                    << NameOf(type) << (climbs ? " on a ladder" : " on the ground");
                // Cleared so that a single wrong blow is reported for one frame and not for all
                // that follow.
                player.isPlayerExecuteAttack(false);
            }
            if (climbs) player.RemoveOnLadder();
            else player.isPlayerKnocked(false);
        }
}

TEST_F(WeaponInHand, OneItemIsHeldAtATime) {
    GameEntity& bat = yard.Hold(EObjectType::BaseballBat);
    // The reference turns empty when its object is destroyed, so it can be asked below whether the
    // bat is gone.
    Ref<ItemInHand> view = ViewOf(bat);
    Vector3 hand = player.modelView()->Animator().Bone(EBone::RightHand)->Position();
    EXPECT_LT(Distance(view->GetTransform().Position(), hand), 0.05f);

    GameEntity& axe = yard.Hold(EObjectType::Axe);
    EXPECT_FALSE(view);
    SceneObject& shown = ViewOf(axe).GetObject();
    EXPECT_TRUE(shown.ActiveInHierarchy());
    yard.FillPool();
    yard.Place({-12, -2, 11});
    yard.Step(3);
    EXPECT_FALSE(shown.ActiveInHierarchy()); // both hands are needed
    // The axe is still the item in hand while hidden, so the attack must fail because of the
    // water.
    EXPECT_TRUE(Attack(axe, 0.5f, 1).empty());
    yard.Place({0, 0, 0});
    yard.Step(3);
    EXPECT_TRUE(shown.ActiveInHierarchy());
}

TEST_F(WeaponInHand, ModulesAreHiddenTogetherWithTheWeapon) {
    GameEntity& gun = yard.Hold(EObjectType::Makarov);
    ViewOf(gun).GetObject().Get<WeaponAttachmentBehaviour>()->Configure({EWeaponModuleType::Silencer}, {});
    Palette palette(yard.engine.resources);
    Daylight daylight(yard.engine.resources);
    auto isSeen = [&](const char* mesh) {
        // Steps first, so that a change of the ladder has reached the models before the picture is
        // taken.
        yard.Step(3);
        auto seen = TakePicture(yard.engine, palette, daylight).instances;
        return std::ranges::count(seen, mesh, &Picture::Instance::mesh) > 0;
    };
    EXPECT_TRUE(isSeen("pistol") && isSeen("silencer"));
    player.AddOnLadder(Uid{99});
    EXPECT_FALSE(isSeen("pistol"));
    EXPECT_FALSE(isSeen("silencer"));
    player.RemoveOnLadder();
    EXPECT_TRUE(isSeen("pistol") && isSeen("silencer"));
}

// Throws need the grenade and throwable tables, which are bound on top of what the yard sets up.
struct LandingMark : testing::Test {
    PlayerYard yard{[](Container& container) {
        Tables::Bind<IGrenadeSettingsBase>(container);
        Tables::Bind<IThrowableSettingsBase>(container);
    }};
    // Holds the grenade as well as finding its ring, so the ring belongs to the item in hand from
    // then on.
    const SceneObject& Ring(EObjectType grenade) {
        return *ViewOf(yard.Hold(grenade)).GetObject().Find("Landing/Ring");
    }
};

TEST_F(LandingMark, FireFromAHighWallIsShownOnTheGround) {
    SceneObject& wall = yard.engine.scenes.Create("Wall");
    wall.Add<BoxCollider>().Size({6, 20, 0.2f});
    wall.GetTransform().Position({0, 0, 3});
    const SceneObject& ring = Ring(EObjectType::IncendiaryGrenade);
    yard.contexts.action().CreateEntity().AddPlayerLook(Quaternion::Euler(-50, 0, 0));
    yard.Step(3);
    EXPECT_TRUE(ring.ActiveInHierarchy());
    EXPECT_LT(ring.GetTransform().Position().y, 0.1f); // the bottle breaks 5 m above
}

TEST_F(LandingMark, IsOnlyShownWhileThePlayerCanThrow) {
    const SceneObject& ring = Ring(EObjectType::PrimitiveGrenade);
    yard.Step(3);
    // Seen first, so that the check below shows a change and not a ring that was never there.
    EXPECT_TRUE(ring.ActiveInHierarchy());
    yard.player->AddOnLadder(Uid{99});
    yard.Step();
    EXPECT_FALSE(ring.ActiveInHierarchy());
}

} // namespace
