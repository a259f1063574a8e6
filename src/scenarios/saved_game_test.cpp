/*
 * Plays a little, stores the game, begins again and checks that the world is as it was left. The
 * first scenario changes a door, hunger, thirst and the time, then continues inside InNewProcess;
 * the second opens one door, uses Restart and compares its rotation. Both keep the order load,
 * change, GameStored, begin again, load. Expected values are copied into locals before the new
 * start, while doors and vitals are looked up afresh after it.
 */
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/environment.h"
#include "model/game.h"
#include "places/doors.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"

namespace {

class SavedGameScenario : public PlayTest {
protected:
    void SubstituteResources() override {
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(
            std::make_shared<Mock::LocationSceneBase>("TestLocation"));
    }

    // Searches the current world at every call, so it also works after the second load. Doors of
    // other types are passed over.
    GameEntity& Door() {
        for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()))
            if (door->door() == EDoorType::Default) return *door;
        Fail("There is no unlocked door");
    }
    static EnvironmentEntity& Environment() { return *Contexts::sharedInstance().environment().environmentEntity(); }
    static AttributeEntity& Vitals() { return *Contexts::sharedInstance().attribute().playerEntity(); }
};

TEST_F(SavedGameScenario, ASavedGameContinuesAsItWasLeft) {
    LoadAfterLocationBinding();
    EXPECT_FALSE(Door().isOpened());
    SetPlayerPosition(Door().transform()->Position() - Vector3{0, 0, 3});
    FakeMoveForward();
    Pause(1);
    FakeMoveStop();
    Pause(1);
    Interact();
    Pause(1);
    EXPECT_TRUE(Door().isOpened());
    Vitals().ReplaceHunger(60);
    Vitals().ReplaceThirst(50);
    // 20 * 3600 = 72000 seconds, which is 20 hours. The check divides by 3600 again and allows one
    // hour either way, because time goes on while the game is played.
    Environment().ReplaceTimeTotalSeconds(20 * 3600);
    GameStored();
    ELocationType location = Contexts::sharedInstance().environment().locationType();
    ::Uid door = Door().uid();

    InNewProcess([&] {
        LoadAfterLocationBinding();
        EXPECT_EQ(Contexts::sharedInstance().environment().locationType(), location);
        EXPECT_LT(Distance(Player().position(), {}), 0.5f) << "the player is not at the first respawn point";
        EXPECT_TRUE(Door().isOpened());
        EXPECT_EQ(Door().uid(), door);
        // Hunger and thirst keep changing during play, hence the tolerance of 5 instead of an
        // exact comparison.
        EXPECT_NEAR(Vitals().hunger(), 60, 5);
        EXPECT_NEAR(Vitals().thirst(), 50, 5);
        EXPECT_NEAR(static_cast<float>(Environment().timeTotalSeconds()) / 3600, 20, 1);
    });
}

class SavedDoorScenario : public PlayTest {
protected:
    void SubstituteResources() override {
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(
            std::make_shared<Mock::LocationSceneBase>("ChemicalLaboratory"));
    }
    // Takes the scenes as an argument because the test asks again after the restart. Index 0
    // identifies the door; without one there is nothing to refer to, so it throws.
    static DoorView& Porters(Scenes& scenes) {
        for (auto* door : scenes.FindAll<DoorView>())
            if (door->Index() == 0) return *door;
        throw std::logic_error("There is no porter's house");
    }
};

/// After the restart, the player is at the train behind that house. The door must not turn to its other side.
TEST_F(SavedDoorScenario, AnOpenDoorStaysOpenAfterARestart) {
    LoadAfterLocationBinding();
    SetPlayerPosition({4, 0.1f, 3.5f});
    Porters(InScenes()).LinkedEntity()->isOpened(true);
    Pause(2);
    // Copied after the door has had two seconds to turn. The flag alone would not do for the
    // comparison below: a door that opens to its other side is just as open, but its rotation
    // differs.
    Quaternion open = Porters(InScenes()).GetTransform().Rotation();
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    EXPECT_TRUE(Porters(InScenes()).LinkedEntity()->isOpened());
    EXPECT_LT(Angle(Porters(InScenes()).GetTransform().Rotation(), open), 1);
}

} // namespace
