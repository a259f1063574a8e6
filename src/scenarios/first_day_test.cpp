// A new player's first day after the lessons, up to the first night.

#include "engine/canvas/controls.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/environment.h"
#include "missions/missions/mission_types.h"
#include "model/mission.h"
#include "scenarios/harness/journey.h"

namespace {

class FirstDayScenario : public JourneyTest {
protected:
    void SubstituteResources() override { StartUndisturbed(); }

    std::string State() {
        auto& world = Contexts::sharedInstance();
        AttributeEntity& a = *world.attribute().playerEntity();
        int enemies = 0, hunting = 0;
        for (GameEntity* enemy : GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::EnemyType()).NoneOf(GameMatcher::Dead()))) enemies++, hunting += enemy->hasTarget();
        std::string missions;
        for (auto* m : world.mission().GetGroup(MissionMatcher::MissionId())) missions += NameOf(m->missionId().Value) + " ";
        auto p = Player().position().Value;
        return Format("h{0} hu{1} th{2} coins{3} fuel{4} t{5} enemies{6}/{7} at {8},{9},{10} {11}", a.health().Value, a.hunger().Value, a.thirst().Value, a.coins().Value, a.trainFuel().Value,
                      world.environment().environmentEntity()->timeTotalSeconds().Value / 3600.0, hunting, enemies, p.x, p.y, p.z, missions);
    }
    void Tell(const std::string& what) { std::cerr << what << ": " << State() << "\n"; }
    void Speech() {
        if (!InScenes().FindObject("[QuestMonologueView] - ButtonContinue")) return;
        Pause(1);
        Press("[QuestMonologueView] - ButtonContinue");
    }
};

TEST_F(FirstDayScenario, FromTheVillageToTheNight) {
    GoOn();
    Pause(3);
    Tell("arrival");
    Picture("day_arrival");
    Pause(30);
    Tell("30 s later");
    StepOnTrain();
    Pause(3);
    Tell("train");
    Picture("day_train");
    Speech();
    Pause(2);
    Tell("after the speech");
    Picture("day_chest");
    // into the centre
    SetPlayerPosition({10.9f, 0, 0});
    Pause(3);
    Picture("day_centre");
    Tell("centre");
    Speech();
    Pause(1);
    Picture("day_centre2");
    StepOnTrain();
    Transform& lever = InScenes().FindObject("Throttle")->GetTransform();
    SetPlayerPosition(lever.TransformPoint({0, -0.5f, -1}));
    LookAt(lever.Position());
    Pause(1);
    Picture("day_lever0");
    Interact();
    Pause(0.5f);
    Picture("day_lever");
    OpenMap();
    Picture("day_map");
    Choose(Station);
    Pause(0.5f);
    Picture("day_question");
    Press("[TravelView] - ButtonFastTravel");
    Pause(1);
    Picture("day_travel");
    Tell("travel");
    if (Here() == Station) {
    } else {
        Press("[TravelView] - ButtonTravel");
        Pause(2);
        Tell("travel2");
        Picture("day_travel2");
    }
    WaitUntil([&] { return Here() == Station; }, 180, "the station");
    LoadingEnds();
    Pause(3);
    Tell("station");
    Picture("day_station");
    Speech();
    Pause(20);
    Tell("station later");
    Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(21 * 3600);
    Pause(2);
    Picture("night_station");
    Tell("night");
    for (int i = 0; i < 6; i++) {
        Pause(10);
        Tell("night goes on");
    }
    Picture("night_later");
}

} // namespace
