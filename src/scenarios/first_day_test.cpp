// A new player's first day after the lessons: the village, the station and the first evening.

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

// Plays the beginning of the story and checks that the player gets from the arrival to the first
// evening at the station, and that an enemy near the train attacks unprompted. Both tests call
// GoOn before they use the world, and read the player's condition through Body.
class FirstDayScenario : public JourneyTest {
protected:
    void SubstituteResources() override {
        PlayMissions("BaseGameLoop/Quest/WaitingStory_MissionGraphBase");
        StartUndisturbed();
    }
    // Looks up the entity at each call, so a player must already exist.
    AttributeEntity& Body() { return *Contexts::sharedInstance().attribute().playerEntity(); }
};

TEST_F(FirstDayScenario, ANewPlayerSurvivesTheFirstEvening) {
    GoOn();
    Pause(1);
    Picture("day_arrival");
    // Marks the earlier missions as completed instead of playing them, before the test waits for
    // the monologue.
    for (EMissionId told : {EMissionId::NewHome, EMissionId::FirstSteps, EMissionId::ExitToExploration})
        MissionExtensions::CreateCompletedMission(Contexts::sharedInstance().missionCompleted(), told);
    WaitUntil([&] { return InScenes().FindObject("[QuestMonologueView] - ButtonContinue"); }, 10, "the first words");
    Press("[QuestMonologueView] - ButtonContinue");
    StepOnTrain();
    Transform& lever = InScenes().FindObject("Throttle")->GetTransform();
    // The offset is in the lever's own space, so the player stands before it wherever the train
    // is.
    SetPlayerPosition(lever.TransformPoint({0, -0.5f, -1}));
    LookAt(lever.Position());
    Pause(1);
    Interact();
    Pause(0.5f);
    EXPECT_EQ(AssertUiViewActive<InfoMessageView>().MessageText->Plain(), "Finish your task here first");
    Picture("day_lever");

    TravelTo(Station);
    Pause(1);
    // For a direction of length 1, this allows about 26 degrees off straight towards negative z.
    EXPECT_LT(Player().lookDirection().z, -0.9f) << "the player still looks at the lever";
    Picture("day_station");
    EXPECT_FALSE(SceneServices().Resolve<ILocomotiveService>().LocomotiveThrottleHandle()->isLocked())
        << "the lever is locked although the task is elsewhere";
    // 21 * 3600 is 75600 seconds, nine in the evening. The minute that follows gives enemies time
    // to come.
    Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(21 * 3600);
    Pause(60);
    Picture("day_night");
    EXPECT_GT(Body().health(), 50) << "enemies attack a player on the platform";
    EXPECT_GT(std::min(Body().hunger(), Body().thirst()), 80);
}

/// The player walks from the chest to the lever and is attacked on the way.
TEST_F(FirstDayScenario, TheFirstEnemyOfTheStoryAttacksByItself) {
    GoOn();
    // Removes the other enemies, so that the loss of health below can be put down to the one
    // created here.
    DestroyZombies();
    ComerPlace& place = *InScenes().FindObject("First who strikes back")->Get<ComerPlace>();
    // Turns a place relative to the locomotive into one in the world.
    auto aboard = [&](const Vector3& at) { return GameWorld().locomotiveEntity()->transform()->TransformPoint(at); };
    SetPlayerPosition(aboard({0.9f, 1.4f, -11}));
    const GameEntity& first = GameExtensions::CreateAi(GameWorld(), place.EnemyType, place.GetTransform().Position());
    LookAt(aboard({0.9f, 2.9f, -3}));
    FakeMoveForward();
    Pause(1.5f);
    FakeMoveStop();
    WaitUntil([&] { return Body().health() < 99; }, 20, "an attack");
    EXPECT_TRUE(first.hasTarget());
}

} // namespace
