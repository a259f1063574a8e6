// Shots of the player in the third and the first person.
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"

#include "items/container_service.h"
#include "model/attribute.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "world/fx_view.h"
#include "world/game_extensions.h"

namespace {

// Places one enemy at a measured offset from the player, attacks, and judges the result by the
// enemy's health or by where the grenade bursts. A test loads a scene, sets the player's position,
// calls Meet to clear old zombies and create a new one, aims with Look or LookAt, and then lets
// ShotHurts fire and compare. Aiming comes after placing, because both the position and the target
// decide the direction. The grenade test needs no enemy and compares the explosion with the aiming
// ring instead.
class ShotsScenario : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{EObjectType::Makarov, 1}}));
    }

    void Toggle() {
        Contexts::sharedInstance().input().isTogglePerson(true);
        Pause(0.5f);
    }
    void Look(float down) {
        // The look is sent anew in each of four frames. Yaw stays 0, so the player faces along +z;
        // Look(15) tilts the view down and Look(-5) slightly up.
        for (int frame = 0; frame < 4; frame++) {
            ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(down, 0, 0));
            Frame();
        }
    }
    GameEntity& Meet(EEnemyType kind, const Vector3& place) {
        DestroyZombies();
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), kind, place);
        enemy.ReplaceRotation(Quaternion::Euler(0, 180, 0));
        Frames(6);
        return enemy;
    }
    bool ShotHurts(const GameEntity& enemy) {
        // An enemy's health lives in a separate attribute entity that shares its uid. This is a
        // reference, so the health() call after the attack reads the new value, while before keeps
        // the old one.
        const AttributeEntity& body = *Contexts::sharedInstance().attribute().GetEntityWithUid(enemy.uid());
        float before = body.health();
        Attack(0.1f);
        Frames(2);
        return body.health() < before;
    }
};

TEST_F(ShotsScenario, ShotsHitEnemiesAtArmsLengthInsideAndOutside) {
    Load("Station");
    // These strings only label failures. The view itself changes through Toggle at the end of a
    // pass, so the scene has to start in the third person.
    for (const char* view : {"third person", "first person"}) {
        for (const Vector3& at : {Vector3{10, 0.1f, -30}, Vector3{-6, 0.1f, 9}})
            for (EEnemyType kind : {EEnemyType::T1_Zombie_simple, EEnemyType::T1_Zombe_crawler})
                for (float aside : {-0.4f, 0.f, 0.4f, 1.f}) {
                    // At 1 m aside and 1.2 m ahead the enemy is about 40 degrees off the line of
                    // sight.
                    if (aside == 1 && Player().isFirstPerson()) continue; // outside the picture
                    SetPlayerPosition(at);
                    // The -0.1 cancels the player's height of 0.1, so the enemy stands at y = 0.
                    const GameEntity& enemy = Meet(kind, at + Vector3{aside, -0.1f, 1.2f});
                    Look(15);
                    EXPECT_TRUE(ShotHurts(enemy)) << view << ", " << NameOf(kind) << " " << aside << " m aside";
                }
        Toggle();
    }
}

/// This must hold even if the enemy limps, and wherever it was going.
TEST_F(ShotsScenario, AShotBringsADistantEnemyStraightToThePlayer) {
    Load("Station");
    SetPlayerPosition({-8, 0.1f, 0});
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    GameEntity& enemy = Meet(EEnemyType::T1_Zombie_simple, {28, 0, -1});
    Pause(2);
    LookAt(enemy);
    EXPECT_TRUE(ShotHurts(enemy));
    // Set only after the hit was measured, so an enemy with 10 health makes the whole walk below.
    Contexts::sharedInstance().attribute().GetEntityWithUid(enemy.uid())->ReplaceHealth(10);
    auto away = [&] { return Distance(enemy.position(), Player().position()); };
    // Each two seconds must bring the enemy more than 1.5 m closer, so an enemy that gets stuck
    // ends the test instead of looping forever. From 36 m, the 2 m mark is reached in 23 passes at
    // most.
    for (float before = away(); away() > 2; before = away()) {
        Pause(2);
        ASSERT_LT(away(), before - 1.5f) << "no longer comes closer at " << enemy.position().x << ", "
                                         << enemy.position().z;
    }
}

TEST_F(ShotsScenario, AShotPassesThroughAWindowButNotTheWallBesideIt) {
    Load("BearShelter");
    Toggle();
    // Player and enemy shift together, so both shots run parallel to z: at x = 11 through the
    // window, at x = 13 into the wall.
    for (float aside : {0.f, 2.f}) {
        SetPlayerPosition({11 + aside, 0.1f, 9.5f});
        const GameEntity& enemy = Meet(EEnemyType::T1_Zombie_simple, {11 + aside, 0, 20});
        LookAt(enemy.position() + Vector3::Up() * 1.3f);
        EXPECT_EQ(ShotHurts(enemy), aside == 0);
    }
}

/// The player is at the wall. The ring on the ground shows where the grenade will explode.
TEST_F(ShotsScenario, AGrenadePassesThroughAWindowButNotTheWallBesideIt) {
    Load("BearShelter");
    Uid equipment = Contexts::sharedInstance().container().equipmentEntity()->uid();
    auto& items = Contexts::sharedInstance().containerItem();
    for (ContainerItemEntity* gun : items.GetEntitiesWithInContainer(equipment).GetEntities()) gun->isDestroyed(true);
    for (float aside : {0.f, 2.f}) {
        DestroyZombies();
        SceneServices().Resolve<IContainerService>().AddItem(EObjectType::PrimitiveGrenade, 1, 1, equipment);
        Pause(1);
        SetPlayerPosition({11 + aside, 0.1f, 10.45f});
        Look(-5);
        Pause(0.5f);
        auto isAiming = [&] { return InScenes().FindObject("Ring") != nullptr; };
        GameWorld().isWindowOpened(true);
        Frames(2);
        EXPECT_FALSE(isAiming()) << "the ring is visible while a window is open";
        GameWorld().isWindowOpened(false);
        Frames(2);
        ASSERT_TRUE(isAiming());
        Vector3 ring = InScenes().FindObject("Ring")->GetTransform().Position();
        Picture(Format("grenade_{0}_m_beside_the_window", aside));
        Attack(0.1f);
        const FxView* burst = nullptr;
        // The pointer is cleared on each call, so it never keeps an effect from an earlier search.
        auto bursts = [&] {
            burst = nullptr;
            for (const FxView* effect : InScenes().FindAll<FxView>())
                if (effect->ApplyFxType() == FxType::GrenadeExplosion) burst = effect;
            return burst != nullptr;
        };
        WaitUntil(bursts, 5, "the explosion");
        Vector3 place = burst->GetTransform().Position();
        // The player stands at z = 10.45, so a burst beyond z = 13 means that the grenade got
        // through.
        EXPECT_EQ(place.z > 13, aside == 0) << place.z;
        EXPECT_LT(Distance(place.Flat(), ring.Flat()), 0.5f) << aside;
        // Otherwise the second pass could take this explosion for its own.
        WaitUntil([&] { return !bursts(); }, 9, "the end of the smoke");
    }
}

} // namespace
