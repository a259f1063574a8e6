// A new player's first day after the lessons: into the village, on to the station, and through the first night.

#include "missions/mission_entities.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/mission_completed.h"
#include "model/records/enemy_type.h"
#include "model/records/mission_id.h"
#include "model/records/mission_types.h"
#include "places/marked_places.h"
#include "scenarios/harness/journey.h"
#include "train/locomotive_service.h"
#include "ui/hud/message_panels.h"
#include "world/game_extensions.h"

namespace {

class FirstDayScenario : public JourneyTest {
protected:
    void SubstituteResources() override {
        PlayMissions("BaseGameLoop/Quest/WaitingStory_MissionGraphBase");
        StartUndisturbed();
    }
    AttributeEntity& Body() { return *Contexts::sharedInstance().attribute().playerEntity(); }
};

TEST_F(FirstDayScenario, FromTheVillageIntoTheNight) {
    GoOn();
    Pause(1);
    Picture("day_arrival");
    for (EMissionId told : {EMissionId::NewHome, EMissionId::FirstSteps, EMissionId::ExitToExploration})
        MissionExtensions::CreateCompletedMission(Contexts::sharedInstance().missionCompleted(), told);
    WaitUntil([&] { return InScenes().FindObject("[QuestMonologueView] - ButtonContinue"); }, 10, "a thought");
    Press("[QuestMonologueView] - ButtonContinue");
    StepOnTrain();
    Transform& lever = InScenes().FindObject("Throttle")->GetTransform();
    SetPlayerPosition(lever.TransformPoint({0, -0.5f, -1}));
    LookAt(lever.Position());
    Pause(1);
    Interact();
    Pause(0.5f);
    EXPECT_EQ(AssertUiViewActive<InfoMessageView>().MessageText->Plain(), "Finish your task here first");
    Picture("day_lever");

    TravelTo(Station);
    Pause(1);
    EXPECT_LT(Player().lookDirection().z, -0.9f) << "not at the lever any more";
    Picture("day_station");
    EXPECT_FALSE(SceneServices().Resolve<ILocomotiveService>().LocomotiveThrottleHandle()->isLocked())
        << "his task lies elsewhere";
    Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(21 * 3600);
    Pause(60);
    Picture("day_night");
    EXPECT_GT(Body().health(), 50) << "who stands at the platform is left alone";
    EXPECT_GT(std::min(Body().hunger(), Body().thirst()), 80);
}

/// Whoever has found his things in the chest goes on to the lever, and is met on his way.
TEST_F(FirstDayScenario, TheFirstWhoStrikesBackComesAlone) {
    GoOn();
    DestroyZombies();
    ComerPlace& place = *InScenes().FindObject("First who strikes back")->Get<ComerPlace>();
    auto aboard = [&](const Vector3& at) { return GameWorld().locomotiveEntity()->transform()->TransformPoint(at); };
    SetPlayerPosition(aboard({0.9f, 1.4f, -11}));
    const GameEntity& first = GameExtensions::CreateAi(GameWorld(), place.EnemyType, place.GetTransform().Position());
    LookAt(aboard({0.9f, 2.9f, -3}));
    FakeMoveForward();
    Pause(1.5f);
    FakeMoveStop();
    WaitUntil([&] { return Body().health() < 99; }, 20, "a blow");
    EXPECT_TRUE(first.hasTarget());
}

} // namespace
