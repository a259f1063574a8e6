// One mission from the place where the player comes upon it to its last reward.

#include "missions/missions/mission_service.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/marker.h"
#include "model/mission.h"
#include "model/quest.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/play_test.h"
#include "ui/quests/diary.h"
#include "ui/quests/quest_hud.h"
#include "world/entities/game_extensions.h"

namespace {

class MissionScenario : public PlayTest {
protected:
    void SubstituteResources() override {
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(std::make_shared<Mock::LocationSceneBase>("FishermanVillage"));
    }
    static Contexts& World() { return Contexts::sharedInstance(); }
    Vector3 PlaceOf(const std::string& object) {
        SceneObject* found = InScenes().FindObject(object);
        if (!found) Fail("There is no " + object);
        return found->GetTransform().Position();
    }
    void GoTo(const std::string& object, const Vector3& offset = {}) {
        SetPlayerPosition(PlaceOf(object) + offset);
        Pause(1);
    }
    void Listen(const std::string& picture) {
        AssertUiViewActive<QuestMonologueView>();
        WaitUntil([&] { return InScenes().FindObject("[QuestMonologueView] - ButtonContinue"); }, 2, "somebody speaks");
        Pause(0.5f);
        Picture(picture);
        Press("[QuestMonologueView] - ButtonContinue");
    }
    void Read(const std::string& note, const std::string& picture) {
        World().action().ReplaceLookTo({}, PlaceOf(note), {});
        Pause(2);
        Picture(picture + "_before");
        Interact();
        Pause(1);
        Picture(picture);
        Press("[NoteView] - ButtonClose");
    }
    /// What the marker of the quest stands for is there.
    void IsMarked(const std::string& object) {
        Vector3 place = PlaceOf(object);
        WaitUntil([&] {
            for (MarkerEntity* marker : World().marker().GetGroup(MarkerMatcher::InQuest()))
                if (GameEntity* marked = GameWorld().GetEntityWithUid(marker->owner().Uid); marked && Distance(GameEntityExtensions::GetPosition(*marked), place) < 0.1f)
                    return true;
            return false;
        }, 2, "a marker at " + object);
    }
    std::string Banner() { return InScenes().FindFirst<QuestView>()->descriptionText->Plain(); }
    IMissionService& Missions() { return SceneServices().Resolve<IMissionService>(); }
};

TEST_F(MissionScenario, Pitfall) {
    LoadAfterLocationBinding();
    EXPECT_TRUE(Missions().IsMissionUndiscovered(EMissionId::Pitfall));
    GoTo("Pitfall_Trigger");
    EXPECT_TRUE(Missions().IsMissionRunning(EMissionId::Pitfall));
    Listen("pitfall_begins");
    EXPECT_EQ(Banner(), "Look at the building site");
    IsMarked("1.1.2 View the construction site");
    Picture("pitfall_marker");
    GoTo("1.1.2 View the construction site");
    Listen("pitfall_site");
    GameStored();

    Restart();
    LoadAfterLocationBinding();
    EXPECT_EQ(Banner(), "Look at the building site");
    IsMarked("1.1.4 Garbage_note");
    int experience = World().attribute().playerEntity()->experience().Value;
    GoTo("1.1.2 View the construction site", {1.5f, 0, 0});
    Read("1.1.4 Garbage_note", "pitfall_note");
    Picture("pitfall_reward");
    EXPECT_GE(World().attribute().playerEntity()->experience().Value, experience + 50);
    Pause(4);
    EXPECT_EQ(Banner(), "Find the builders' camp");

    GoTo("1.2.1 Camp site");
    Listen("pitfall_camp");
    Press("[InteractView] - ButtonDiary");
    Pause(1);
    auto& page = AssertUiViewActive<SideDiaryView>();
    EXPECT_TRUE(page.GetMissionById(EMissionId::Pitfall)->IsSelected());
    EXPECT_EQ(page.quests->Count(), 2);
    Picture("pitfall_diary");
    Press("[CloseView] Button - Close");
    Read("1.2.3 Camp_note", "pitfall_farewell");
    Pause(4);
    EXPECT_TRUE(Missions().IsMissionCompleted(EMissionId::Pitfall));
    Picture("pitfall_complete");
    Press("[MissionCompleteView] - ButtonClose");
    ObjectActive("[MoveView] - Stick");
}

} // namespace
