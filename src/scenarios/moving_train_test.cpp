// The moving train and the enemies around it, and the steps up to its cab.
#include "engine/navigation/nav_mesh_agent.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/systems/action_commands.h"
#include "scenarios/harness/journey.h"
#include "train/locomotive_service.h"
#include "ui/train/map_window.h"
#include "world/game_extensions.h"

namespace {

class MovingTrainScenario : public JourneyTest {
protected:
    static GameEntity& Train() { return *GameWorld().locomotiveEntity(); }
    static Vector3 FromTrain(const Vector3& place) { return Train().transform()->InverseTransformPoint(place); }
    static Vector3 AtTrain(const Vector3& place) { return Train().transform()->TransformPoint(place); }
    static bool IsInHull(const Vector3& place) {
        Vector3 at = FromTrain(place);
        return std::abs(at.x) < 1.4f && at.z > -29.4f && at.z < 6.5f;
    }

    GameEntity& Hunter(const Vector3& place) {
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_fast, place);
        Frames(5);
        enemy.ReplaceAiPassiveRadius(100);
        enemy.ReplaceTarget(Player().uid());
        enemy.ReplaceAiKeepTargetTimer(60);
        return enemy;
    }
    /// Walks straight at the cab from a place relative to the train. Returns where the player is when aboard, or after
    /// 1.5 s.
    Vector3 WalkIn(const Vector3& from) {
        SetPlayerPosition(AtTrain(from));
        DestroyZombies(0.2f);
        ActionExtensions::CreatePlayerLook(
            Contexts::sharedInstance().action(),
            Quaternion::LookRotation(Train().transform()->Right() * (from.x < 0 ? 1.f : -1.f)));
        Frame();
        FakeMoveForward();
        for (int frame = 0; frame < 45 && !IsUp(); frame++) Frame();
        FakeMoveStop();
        return FromTrain(Player().position());
    }
    bool IsUp() {
        Vector3 at = FromTrain(Player().position());
        return at.y > 1.1f && std::abs(at.x) < 1;
    }
};

TEST_F(MovingTrainScenario, TheTrainPassesThroughNoEnemyAndCarriesNone) {
    GoOn();
    DestroyZombies();
    StepOnTrain();
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    std::vector<GameEntity*> hunters;
    for (Vector3 place : {Vector3{0, 1.4f, -14}, {0, 1.4f, -24}, {0, 0, 11}, {0.5f, 0, 20}, {-3, 0, -10}})
        hunters.push_back(&Hunter(AtTrain(place)));
    Vector3 parked = Train().transform()->Position();
    SceneServices().Resolve<ILocomotiveService>().LocomotiveThrottleHandle()->isInteracted(true);
    MapView& map = SceneServices().Resolve<MapView>();
    auto driven = [&] { return Distance(Train().transform()->Position(), parked); };
    while (!map.IsShow()) {
        Frame();
        Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(100);
        if (driven() < 1) continue; // enemies on the deck slide off first
        for (GameEntity* hunter : hunters)
            ASSERT_FALSE(IsInHull(hunter->position()))
                << "inside the train after " << driven() << " m at " << FromTrain(hunter->position()).z;
    }

    // The train must return, although enemies are now in its place.
    std::vector<Vector3> places;
    for (size_t i = 0; i < hunters.size(); i++) {
        places.push_back(parked + Train().transform()->Rotation() * Vector3{0, 0, 6.2f - 4 * static_cast<float>(i)});
        hunters[i]->ReplacePosition(places[i]);
    }
    Frames(10);
    Press("[MapView] - ButtonClose");
    Pause(1);
    EXPECT_LT(driven(), 1);
    Picture("map_closed");
    SetPlayerPosition(AtTrain({-12, 0.2f, 0}));
    for (GameEntity* hunter : hunters) hunter->ReplaceTarget(Player().uid());
    for (size_t i = 0; i < hunters.size(); i++)
        WaitUntil([&] { return Distance(hunters[i]->position(), Player().position()) < 4; }, 20,
                  Format("enemy {0} near the player", i));
}

TEST_F(MovingTrainScenario, TheStepsOfTheCabCanBeClimbedAlongTheirWholeLength) {
    GoOn();
    DestroyZombies();
    for (float side : {-1.f, 1.f})
        for (float z = -6.6f; z < -3.1f; z += 0.25f) {
            float x = WalkIn({side * 4, 0.2f, z}).x;
            EXPECT_TRUE(IsUp()) << "not aboard on side " << side << " at " << z << ": " << x;
        }
}

/// A low board closes the far side of the cab. The player climbs aboard, or stays on the ground beside the steps.
TEST_F(MovingTrainScenario, ThePlayerDoesNotGetStuckOnTheFarStepsOfTheCab) {
    GoOn();
    for (float z = -7.4f; z < -2.2f; z += 0.1f)
        for (const Vector3& from : {Vector3{-4, 0.2f, z}, {-1.7f, 2, z}}) {
            Vector3 at = WalkIn(from);
            EXPECT_TRUE(IsUp() || at.y < 0.5f) << "stuck on the steps from " << from.x << ", " << z << ": " << at.y;
        }
}

/// The player looks at the cab all the time, as a marker is there.
TEST_F(MovingTrainScenario, APlayerCanWalkAroundTheStepsOfTheCab) {
    GoOn();
    for (float z : {-9.f, 3.f}) // behind the steps, and before them
        for (float x : {-4.f, -2.3f, -1.8f, 1.8f, 2.3f, 4.f}) {
            SetPlayerPosition(AtTrain({x, 0.1f, z}));
            DestroyZombies(0.2f);
            FakeMoveForward();
            for (int frame = 0; frame < 180 && !IsUp(); frame++) {
                Vector3 way = AtTrain({0, 0, -4.7f}) - Player().position();
                ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(),
                                                   Quaternion::LookRotation({way.x, 0, way.z}));
                Frame();
            }
            FakeMoveStop();
            EXPECT_TRUE(IsUp()) << "from " << x << ", " << z << ": " << FromTrain(Player().position()).z;
        }
}

} // namespace
