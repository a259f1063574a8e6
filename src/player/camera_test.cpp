/*
 * Steps a PlayerYard frame by frame and checks what the player's camera shows: where it stands,
 * which points fall inside the viewport and how much of the player's head is drawn. Input goes in
 * as flags and action entities and takes effect only when the yard is stepped, so a test makes a
 * change, lets time pass and then measures. The expected numbers rely on the starting view along
 * +z, with the camera behind the player and to the right.
 */
#include "combat/item_in_hand.h"
#include "engine/physics/collider.h"
#include "model/action.h"
#include "model/input.h"
#include "model/records/crosshair_state.h"
#include "player/yard_harness.h"
#include "world/animation_keys.h"
#include "world/model_view.h"

#include <gtest/gtest.h>

namespace {

struct Crosshair final : Implements<ICrosshairService> {
    bool canFocus = true;
    bool CanFocusCrosshair() override { return canFocus; }
    // Maps x and y to the screen at 100 per metre and ignores depth, so a test can work out the
    // expected crosshair by hand.
    Vector2 GetCrosshairScreenPosition(const Vector3& point) override { return {point.x * 100, point.y * 100}; }
};

TEST(PlayerCamera, SwitchesToFirstPersonAndBack) {
    PlayerYard yard;
    Camera& camera = yard.Eye();
    auto toggle = [&] {
        // FirstPersonSystem clears the flag whenever it runs, so setting it once switches the view
        // once, however many frames follow.
        yard.contexts.input().isTogglePerson(true);
        yard.Step(20);
    };
    toggle();
    EXPECT_LT(Distance(camera.GetTransform().Position(), {0, 1.62f, 0.1f}), 0.01f);
    EXPECT_FALSE(Layers::Has(camera.cullingMask, Layers::ByName("CharacterEquipment"))); // hides the inside of the head
    toggle();
    EXPECT_LT(Distance(camera.GetTransform().Position(), {0.8f, 1.95f, -3.5f}), 0.01f);
    EXPECT_TRUE(Layers::Has(camera.cullingMask, Layers::ByName("CharacterEquipment")));
}

TEST(PlayerCamera, LocationsNeverChangeTheViewButThePlayerAlwaysCan) {
    PlayerYard yard;
    auto put = [&](const Vector3& at, const Vector3& size) {
        SceneObject& box = yard.engine.scenes.Create("Box");
        box.Add<BoxCollider>();
        box.GetTransform().LocalScale(size);
        box.GetTransform().Position(yard.Position() + at);
    };
    put({0, 2.4f, 0}, {1, 0.2f, 1}); // a closet
    for (float side : {-0.55f, 0.55f}) {
        // The walls are 0.1 thick and centred 0.55 from the player, so their inner faces are 0.5
        // away. That is the limit for the camera below.
        put({side, 1, 0}, {0.1f, 5, 1.2f});
        put({0, 1, side}, {1.2f, 5, 0.1f});
    }
    yard.Seconds(0.3f);
    // The switch at the end of each pass takes effect in the first steps of the next one, which is
    // why the expected views alternate.
    for (bool isFirstPerson : {false, true, false}) {
        for (float turn = 0; turn < 360; turn += 15) {
            yard.contexts.action().CreateEntity().AddPlayerLook(Quaternion::Euler(0, turn, 0));
            yard.Step(3);
            Vector3 eye = yard.Eye().GetTransform().Position() - yard.Position();
            EXPECT_LT(std::max(std::abs(eye.x), std::abs(eye.z)), 0.5f) << "the camera leaves the closet, " << turn;
            ASSERT_EQ(yard.player->isFirstPerson(), isFirstPerson) << turn;
        }
        yard.contexts.input().isTogglePerson(true);
    }
}

TEST(PlayerCamera, EachBlowIsFullyVisibleInFirstPerson) {
    PlayerYard yard;
    yard.contexts.input().isTogglePerson(true);
    GameEntity& axe = yard.Hold(EObjectType::Axe);
    yard.Seconds(1);
    const Transform& handle = dynamic_cast<ItemInHand&>(*axe.link().View).GetObject().Find("Shape")->GetTransform();
    auto& animator = yard.player->modelView()->Animator();
    for (int blow : {AnimationKeys::Attack, AnimationKeys::UseTool}) {
        // The place of the axe before the blow, as a share of the picture. The movement below is
        // measured from here.
        Vector3 first = *yard.Eye().WorldToViewport(handle.TransformPoint({0, 0.5f, 0}));
        float way = 0;
        animator.SetBool(blow, true);
        for (int frame = 0; frame < 30; frame++) {
            yard.Step();
            auto seen = yard.Eye().WorldToViewport(handle.TransformPoint({0, 0.5f, 0}));
            ASSERT_TRUE(seen);
            EXPECT_TRUE(seen->x > 0 && seen->x < 1 && seen->y > 0 && seen->y < 1) << "frame " << frame;
            // Depth is left out, so only movement across the picture counts. The 0.2 below means a
            // fifth of its width or height.
            way = std::max(way, Distance({seen->x, seen->y, 0}, {first.x, first.y, 0}));
        }
        EXPECT_GT(way, 0.2f) << "the axe hardly moves";
    }
}

TEST(PlayerCamera, TheElbowsAreNeverVisibleInFirstPerson) {
    PlayerYard yard;
    yard.contexts.input().isTogglePerson(true);
    yard.Seconds(1);
    auto& animator = yard.player->modelView()->Animator();
    // The position of a bone is its upper joint, so a lower arm stands for the elbow.
    auto isSeen = [&](EBone bone) {
        auto seen = yard.Eye().WorldToViewport(animator.Bone(bone)->Position());
        return seen && seen->x > 0 && seen->x < 1 && seen->y > 0 && seen->y < 1;
    };
    auto expectNoElbows = [&](const std::string& when) {
        EXPECT_FALSE(isSeen(EBone::LeftLowerArm) || isSeen(EBone::RightLowerArm)) << when;
    };
    auto expectArms = [&](const std::string& when) {
        EXPECT_TRUE(isSeen(EBone::LeftHand) && isSeen(EBone::RightHand)) << when;
        expectNoElbows(when);
    };
    // Positive angles look down, so -40 looks up.
    for (float down : {0.f, 40.f, 60.f, -40.f}) {
        yard.contexts.action().CreateEntity().AddPlayerLook(Quaternion::Euler(down, 0, 0));
        yard.Step(3);
        expectArms(Format("looking down by {0}", down));
    }
    yard.player->isStealthMode(true);
    yard.Seconds(1);
    expectArms("sneaking");
    yard.player->isStealthMode(false);
    yard.container->Resolve<YardHud>().stick = {0, 1};
    yard.Seconds(1);
    yard.Jump();
    // In the air only the elbows are checked, so the hands may leave the picture here.
    for (int frame = 0; frame < 30; frame++) {
        yard.Step();
        expectNoElbows(Format("frame {0} of a jump", frame));
    }
}

// Adds an enemy that targets the player, at an offset from the player along the world's axes. It
// has no look point, so CameraBrainUpdateSystem::LookDown ignores it until a test adds one. Tests
// end its effect on the camera with isDead.
GameEntity& Hunter(PlayerYard& yard, const Vector3& from) {
    GameEntity& enemy = yard.contexts.game().CreateEntity();
    enemy.isAi(true);
    enemy.AddTarget(yard.player->uid());
    enemy.AddPosition(yard.Position() + from);
    return enemy;
}

/// After a fall, the camera sinks more slowly than the body.
TEST(PlayerCamera, ArmsStayInPlaceOnTheScreenWhenThePlayerLands) {
    PlayerYard yard;
    yard.contexts.input().isTogglePerson(true);
    auto& equipment = yard.container->Resolve<YardEquipment>();
    equipment.EnableModel(EObjectType::Windbreaker);
    SceneObject& clothes = *equipment.models.front()->GetObject().Parent();
    for (EObjectType type : {EObjectType::Axe, EObjectType::Ak47}) {
        // The item, the bone of the hand and the sleeve are followed separately, so a sleeve that
        // lags behind the arm fails the test even if the hand is right.
        const std::array parts{&dynamic_cast<ItemInHand&>(*yard.Hold(type).link().View).GetTransform(),
                               yard.player->modelView()->Animator().Bone(EBone::RightHand),
                               &clothes.Find("Windbreaker/RightLowerArm")->GetTransform()};
        // Measured in the camera's own space, so the fall itself does not count, only movement
        // relative to the view.
        auto seen = [&](size_t part) {
            return yard.Eye().GetTransform().InverseTransformPoint(parts[part]->Position());
        };
        yard.Seconds(1);
        // Taken after a second at rest, before the player is lifted by 4 metres.
        const std::array places{seen(0), seen(1), seen(2)};
        yard.Place({0, 4, 0});
        for (int frame = 0; frame < 60; frame++) {
            yard.Step();
            for (size_t part = 0; part < parts.size(); part++)
                EXPECT_LT(Distance(seen(part), places[part]), 0.03f)
                    << NameOf(type) << ", part " << part << ", frame " << frame;
        }
    }
}

TEST(PlayerCamera, MovesAsideForAnEnemyBehindThePlayer) {
    PlayerYard yard;
    const Transform& eye = yard.Eye().GetTransform();
    // The angle at the camera between the player and the enemy. Heights are dropped, so only a
    // sideways move of the camera can widen it.
    auto between = [&](const GameEntity& enemy) { // in degrees
        Vector3 toPlayer = yard.Position() - eye.Position(), toEnemy = enemy.position() - eye.Position();
        toPlayer.y = toEnemy.y = 0;
        return Angle(toPlayer, toEnemy);
    };
    // At x = 0 and z = -1.4 the enemy is within the limits of StepAside, 0.9 to the side and 1.6
    // ahead. The camera moves 1 metre at 1.6 metres per second, so it arrives after about 0.63
    // seconds, and a second is enough each way.
    GameEntity& enemy = Hunter(yard, {0, 0, -1.4f});
    float before = between(enemy);
    yard.Seconds(1);
    EXPECT_GT(between(enemy), before * 1.5f);
    enemy.isDead(true);
    yard.Seconds(1);
    EXPECT_NEAR(between(enemy), before, 0.5f);
}

TEST(PlayerCamera, ShowsAnEnemyBesideThePlayerWithAWallBehind) {
    PlayerYard yard;
    SceneObject& wall = yard.engine.scenes.Create("Wall");
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({9, 5, 0.2f});
    // The front of the wall is 0.4 metres behind the player, which leaves the camera less than the
    // 2 metres that IsLeftBetter asks for.
    wall.GetTransform().Position(yard.Position() + Vector3{0, 1, -0.5f});
    GameEntity& enemy = Hunter(yard, {});
    // The enemy changes sides twice, so the camera has to move to the left shoulder, back to the
    // right and to the left again.
    for (float side : {-1.2f, 1.2f, -1.2f}) {
        enemy.ReplacePosition(yard.Position() + Vector3{side, 0, 0.6f});
        yard.Seconds(1.5f);
        auto seen = yard.Eye().WorldToViewport(enemy.position() + Vector3{0, 1.5f, 0}); // its head
        EXPECT_TRUE(seen && seen->z > 0 && std::abs(seen->x - 0.5f) < 0.5f && std::abs(seen->y - 0.5f) < 0.5f) << side;
    }
    auto isAtRight = [&] { return yard.Eye().GetTransform().Position().x > yard.Position().x; };
    EXPECT_FALSE(isAtRight());
    // While the camera is at the left, the slack of 0.5 raises the limit for the right side from
    // 0.5 to 1 metre. At 1.1 this enemy still counts, so both sides are taken and the camera
    // returns to the right.
    GameEntity& other = Hunter(yard, {1.1f, 0, 0.5f});
    yard.Seconds(2);
    EXPECT_TRUE(isAtRight()) << "with enemies on both sides, the camera changes sides";
    other.isDead(true);
    // The first enemy stays at the left, so only the missing wall can keep the camera at the right
    // shoulder.
    wall.SetActive(false);
    yard.Seconds(4);
    EXPECT_TRUE(isAtRight()) << "in the open, the camera changes sides";
}

TEST(PlayerCamera, TurnsToACrawlerAtThePlayersFeet) {
    PlayerYard yard;
    yard.contexts.input().isTogglePerson(true);
    // From eyes about 1.62 metres high, the head is roughly 45 degrees down. LookDown takes off 14
    // and stops at 30, so the view turns by about 30 degrees, which takes half a second at 60
    // degrees per second.
    GameEntity& crawler = Hunter(yard, {0.2f, 0, 1.25f});
    Transform& head = yard.engine.scenes.Create("Head").GetTransform();
    head.Position(crawler.position() + Vector3{0, 0.45f, 0});
    crawler.AddLookPoint(head);
    yard.Seconds(1.5f);
    auto seen = yard.Eye().WorldToViewport(head.Position());
    ASSERT_TRUE(seen);
    EXPECT_GT(seen->y, 0.1f);
    EXPECT_LT(seen->y, 0.9f);
    crawler.isDead(true);
    yard.Seconds(1);
    // DeltaAngle turns an angle such as 359 into -1, so a view just above the horizon passes too.
    EXPECT_NEAR(DeltaAngle(0, yard.Eye().GetTransform().EulerAngles().x), 0, 1);
}

/// Returns how much of the player's head is visible.
float SeenOfHead(PlayerYard& yard) {
    Art art(yard.engine.resources);
    Clearing clearing;
    auto picture = TakePicture(yard.engine, art.palette, Daylight(yard.engine.resources), &clearing);
    auto head = std::ranges::find(picture.instances, "playerHead", &Picture::Instance::mesh);
    // An instance and its presence share an index, so both lists must have the same length. The
    // result -1 keeps a picture without the head apart from 0, a head that is there but hidden.
    if (head == picture.instances.end() || clearing.presence.size() != picture.instances.size()) return -1;
    return clearing.presence[static_cast<size_t>(head - picture.instances.begin())].most;
}

/// Equipment that is hidden in first person still casts a shadow.
TEST(PlayerCamera, TheHeadIsHiddenInFirstPerson) {
    PlayerYard yard;
    yard.contexts.input().isTogglePerson(true);
    yard.Seconds(1);
    // Exactly 0, so the head must still be among the instances of the picture.
    EXPECT_EQ(SeenOfHead(yard), 0);
}

TEST(PlayerCamera, ThePlayerFadesWhenTheCameraIsAtTheShoulder) {
    PlayerYard yard;
    yard.Seconds(1);
    EXPECT_EQ(SeenOfHead(yard), 1);
    SceneObject& wall = yard.engine.scenes.Create("Wall");
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({9, 5, 0.2f});
    auto seenWithWallBehind = [&](float away) {
        // The wall is 0.2 thick, so its front is exactly `away` metres behind the player: for 0.9,
        // the centre is at -1 and the front at -0.9.
        wall.GetTransform().Position(yard.Position() + Vector3{0, 1, -away - 0.1f});
        yard.Seconds(1);
        return SeenOfHead(yard);
    };
    EXPECT_EQ(seenWithWallBehind(0.9f), 1);
    EXPECT_LT(seenWithWallBehind(0.31f), 0.5f);
}

TEST(PlayerCamera, ThePlayerFadesInFrontOfANearEnemy) {
    PlayerYard yard;
    yard.Seconds(1);
    // From the resting camera, 0.8 to the right and 3.5 behind, the line to this enemy passes
    // about 0.17 metres from the player's middle. StepAside adds 1 metre, but the line still runs
    // through the body.
    GameEntity& enemy = Hunter(yard, {-0.5f, 0, 1.2f});
    yard.Seconds(1);
    EXPECT_LT(SeenOfHead(yard), 0.7f);
    // At x = 1 the enemy is outside the 0.9 of StepAside, so the camera returns to its usual
    // place. The line to the enemy now passes about 0.95 metres beside the player.
    enemy.ReplacePosition(yard.Position() + Vector3{1, 0, 1.2f});
    yard.Seconds(1);
    EXPECT_EQ(SeenOfHead(yard), 1);
}

TEST(PlayerCamera, ZoomsInWhenThePlayerLooksUp) {
    PlayerYard yard;
    EXPECT_NEAR(yard.Eye().fieldOfView, 60, 0.1f);
    yard.Drag({0, 300});
    // The field of view covers only a part of the remaining way in each frame, so it needs time
    // and a tolerance.
    yard.Seconds(2);
    EXPECT_NEAR(yard.Eye().fieldOfView, 45, 0.1f);
    // Dragging back further than before leaves no upward pitch, so the zoom returns to its
    // default.
    yard.Drag({0, -500});
    yard.Seconds(2);
    EXPECT_NEAR(yard.Eye().fieldOfView, 60, 0.1f);
}

TEST(PlayerCamera, TheCrosshairIsOnTheNearestPointOfTheTarget) {
    // One object serves both the systems and the Resolve below, so changing canFocus there reaches
    // the systems.
    PlayerYard yard([](Container& container) { container.BindInterfacesAndSelfTo<Crosshair>().AsSingle(); },
                    {"CrosshairPositionSystem", "CrosshairStateSystem"});
    auto point = [&](const Vector3& at) {
        Transform& transform = yard.engine.scenes.Create("Point").GetTransform();
        transform.Position(at);
        return Ref<Transform>(transform);
    };
    GameEntity& enemy = yard.contexts.game().CreateEntity();
    enemy.AddUid(Uid{77});
    // The points have no colliders, so their own positions are used. The second is about 2 degrees
    // from the camera's forward direction, the others more than 10, so the choice does not depend
    // on the order of the list. The stub turns it into (100, 150).
    enemy.AddTargetPoints({point({3, 0.3f, 10}), point({1, 1.5f, 10}), point({-3, 1.5f, 10})});
    GameEntity& crosshair = GameExtensions::CreateCrosshair(yard.contexts.game());
    yard.player->AddTarget(Uid{77});
    yard.Step(30);
    EXPECT_EQ(crosshair.crosshairState(), ECrosshairState::Focused);
    EXPECT_LT(Distance(crosshair.position(), {100, 150, 0}), 0.5f);

    yard.container->Resolve<Crosshair>().canFocus = false; // as with another weapon
    // Changing canFocus alone wakes nothing. CrosshairStateSystem reacts to a change of the target
    // or of the item in hands.
    yard.player->ReplaceItemInHands(Uid());
    yard.Step(2);
    EXPECT_EQ(crosshair.crosshairState(), ECrosshairState::Idle);
    EXPECT_EQ(crosshair.position(), Vector3());
    // A position of zero makes CrosshairPositionSystem remove the target.
    EXPECT_FALSE(crosshair.hasCrosshairTarget());
}

} // namespace
