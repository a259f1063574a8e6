#include "engine/physics/collider.h"
#include "model/records/crosshair_state.h"
#include "player/player_yard.h"

#include <gtest/gtest.h>

namespace {

struct Crosshair final : Implements<ICrosshairService> {
    bool canFocus = true;
    bool CanFocusCrosshair() override { return canFocus; }
    Vector2 GetCrosshairScreenPosition(const Vector3& point) override { return {point.x * 100, point.y * 100}; }
};

TEST(PlayerCamera, LooksOutOfTheEyesWhenTold) {
    PlayerYard yard;
    Camera& camera = yard.Eye();
    auto toggle = [&] {
        yard.contexts.input().isTogglePerson(true);
        yard.Step(20);
    };
    toggle();
    EXPECT_LT(Distance(camera.GetTransform().Position(), {0, 1.62f, 0.1f}), 0.01f);
    EXPECT_FALSE(Layers::Has(camera.cullingMask, Layers::ByName("CharacterEquipment"))); // not the inside of the head
    toggle();
    EXPECT_LT(Distance(camera.GetTransform().Position(), {0.8f, 1.95f, -3.5f}), 0.01f);
    EXPECT_TRUE(Layers::Has(camera.cullingMask, Layers::ByName("CharacterEquipment")));
}

TEST(PlayerCamera, LooksOutOfTheEyesWhereAWallIsBehindAndInAHouse) {
    PlayerYard yard;
    auto put = [&](const Vector3& size) -> Transform& {
        SceneObject& box = yard.engine.scenes.Create("Box");
        box.Add<BoxCollider>();
        box.GetTransform().LocalScale(size);
        box.GetTransform().Position({0, -50, 0});
        return box.GetTransform();
    };
    Transform &wall = put({9, 5, 0.2f}), &roof = put({9, 0.2f, 9}), &left = put({0.2f, 5, 9}),
              &right = put({0.2f, 5, 9}), &front = put({9, 5, 0.2f});
    auto expectFirstPerson = [&](float seconds, bool expected, const char* why) {
        yard.Seconds(seconds);
        EXPECT_EQ(yard.player->isFirstPerson(), expected) << why;
    };
    auto wallBehind = [&](float metres) { wall.Position(yard.Position() + Vector3{0, 1, -metres}); };
    auto press = [&] { yard.contexts.input().isTogglePerson(true); };
    wallBehind(4.4f);
    expectFirstPerson(1, false, "there is room");
    wallBehind(0.5f);
    expectFirstPerson(0.4f, true, "a wall at his back");
    wallBehind(4.4f);
    expectFirstPerson(0.5f, true, "he may only be turning round");
    expectFirstPerson(1, false, "there is room again");

    roof.Position(yard.Position() + Vector3{0, 3, 0});
    expectFirstPerson(1, false, "a roof makes no house");
    left.Position(yard.Position() + Vector3{-4.4f, 1, 0});
    right.Position(yard.Position() + Vector3{4.4f, 1, 0});
    front.Position(yard.Position() + Vector3{0, 1, 4.4f});
    expectFirstPerson(0.2f, true, "in a house, however large");
    press();
    expectFirstPerson(1, true, "there is no other view");
    roof.Position({0, -50, 0});
    expectFirstPerson(1.5f, false, "and he left it");
    press();
    roof.Position(yard.Position() + Vector3{0, 3, 0});
    expectFirstPerson(1, true, "in the house again");
    roof.Position({0, -50, 0});
    expectFirstPerson(3, true, "what he has chosen stays");
}

TEST(PlayerCamera, BringsThingsNearerWhenThePlayerLooksUp) {
    PlayerYard yard;
    EXPECT_NEAR(yard.Eye().fieldOfView, 60, 0.1f);
    yard.Drag({0, 300});
    yard.Seconds(2);
    EXPECT_NEAR(yard.Eye().fieldOfView, 45, 0.1f);
    yard.Drag({0, -500});
    yard.Seconds(2);
    EXPECT_NEAR(yard.Eye().fieldOfView, 60, 0.1f);
}

TEST(PlayerCamera, TheCrosshairRestsOnTheNearestPointOfTheTarget) {
    PlayerYard yard([](Container& container) { container.BindInterfacesAndSelfTo<Crosshair>().AsSingle(); },
                    {"CrosshairPositionSystem", "CrosshairStateSystem"});
    auto point = [&](const Vector3& at) {
        Transform& transform = yard.engine.scenes.Create("Point").GetTransform();
        transform.Position(at);
        return Ref<Transform>(transform);
    };
    GameEntity& enemy = yard.contexts.game().CreateEntity();
    enemy.AddUid(Uid{77});
    enemy.AddTargetPoints({point({3, 0.3f, 10}), point({1, 1.5f, 10}), point({-3, 1.5f, 10})});
    GameEntity& crosshair = GameExtensions::CreateCrosshair(yard.contexts.game());
    yard.player->AddTarget(Uid{77});
    yard.Step(30);
    EXPECT_EQ(crosshair.crosshairState(), ECrosshairState::Focused);
    EXPECT_LT(Distance(crosshair.position(), {100, 150, 0}), 0.5f);

    yard.container->Resolve<Crosshair>().canFocus = false; // another weapon
    yard.player->ReplaceItemInHands(Uid());
    yard.Step(2);
    EXPECT_EQ(crosshair.crosshairState(), ECrosshairState::Idle);
    EXPECT_EQ(crosshair.position(), Vector3());
    EXPECT_FALSE(crosshair.hasCrosshairTarget());
}

} // namespace
