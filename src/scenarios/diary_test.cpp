// The diary lists missions. The player can begin them there, and set them aside.

#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_completed.h"
#include "model/records/mission_id.h"
#include "model/tables/tables.h"
#include "scenarios/harness/match_play.h"
#include "ui/missions/diary.h"
#include "ui/missions/mission_news.h"

namespace {

// Create and Complete put entities straight into the shared contexts, while OpenDiary, Choose and
// Press go through the interface as a player would. Load comes first in each test, then the
// missions, then the diary.
class DiaryPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override {
        ResourceSubstitute::AddSubstitute<IMissionGraphBase>(
            Tables::Load<IMissionGraphBase>(Game().engine.resources, "BaseGameLoop/Diary/DiaryTest_MissionGraphBase"));
        StartAfresh();
    }
    static Contexts& World() { return Contexts::sharedInstance(); }
    void Create(EMissionId missionId) { World().missionAction().CreateEntity().AddCreateMission(missionId); }
    // Writes the record of a finished mission directly, so the mission need not have run. The last
    // test instead sends AddCompleteMission, to finish one that was created before.
    void Complete(EMissionId missionId) {
        MissionExtensions::CreateCompletedMission(World().missionCompleted(), missionId);
    }
    SideDiaryView& OpenDiary() {
        Pause(1);
        Press("[InteractView] - ButtonDiary");
        return AssertUiViewActive<SideDiaryView>();
    }
    void Choose(SideDiaryView& page, EMissionId missionId) { Click(*page.GetMissionById(missionId)->button); }
    /// Returns "begin", "set aside" or an empty text.
    static std::string Offers(SideDiaryView& page) {
        // Both parts are joined without a separator. If both buttons were shown, the text would be
        // "beginset aside", so comparing it with "set aside" also proves that the begin button is
        // hidden.
        return std::string(page.buttonActivateMission->GetObject().ActiveSelf() ? "begin" : "") +
               (page.buttonStopMission->GetObject().ActiveSelf() ? "set aside" : "");
    }
};

TEST_F(DiaryPlayableTest, OpenDiary_With_CompletedMission) {
    Load("TestLocation");
    Create(EMissionId::Tutorial);
    Create(EMissionId::FirstSteps);
    Complete(EMissionId::NewHome);
    SideDiaryView& page = OpenDiary();
    // Two entries are counted and the next lines find FirstSteps and ExitToExploration, so neither
    // Tutorial nor the completed NewHome has an entry. ExitToExploration is listed although no
    // line here creates it.
    EXPECT_EQ(page.missions->Count(), 2);
    EXPECT_TRUE(page.GetMissionById(EMissionId::FirstSteps)->IsSelected());
    EXPECT_TRUE(page.GetMissionById(EMissionId::ExitToExploration));
    EXPECT_EQ(Offers(page), "set aside");

    // One reference serves for all the checks below: setting a mission aside changes the status of
    // its entity, which has to stay alive until it is begun again.
    MissionEntity& mission = *World().mission().GetEntityWithMissionId(EMissionId::FirstSteps);
    EXPECT_EQ(mission.missionStatus(), EMissionStatus::Running);
    Press("[Diary] Button - SetAside");
    EXPECT_EQ(mission.missionStatus(), EMissionStatus::Stopped);
    EXPECT_EQ(Offers(page), "begin");
    Press("[Diary] Button - Begin");
    EXPECT_EQ(mission.missionStatus(), EMissionStatus::Running);
    EXPECT_EQ(Offers(page), "set aside");
}

TEST_F(DiaryPlayableTest, TheDiarySaysWhichMissionWillWait) {
    Load("TestLocation");
    Create(EMissionId::FirstSteps);
    Frame();
    Create(EMissionId::ExitToExploration);
    SideDiaryView& page = OpenDiary();
    auto waits = [&] { return page.textSetAside->GetObject().ActiveSelf() ? page.textSetAside->Value() : ""; };
    EXPECT_EQ(waits(), "");
    Choose(page, EMissionId::ExitToExploration);
    // The note names the running mission that the chosen one would displace. After the press on
    // Begin the roles are swapped, so choosing FirstSteps then names the other mission.
    EXPECT_EQ(waits(), "\"First steps\" will wait here");
    Press("[Diary] Button - Begin");
    EXPECT_EQ(waits(), "");
    Choose(page, EMissionId::FirstSteps);
    EXPECT_EQ(waits(), "\"Down the line\" will wait here");
}

TEST_F(DiaryPlayableTest, TheBannerNeverNamesAMissionThatWasSetAside) {
    Load("TestLocation");
    Create(EMissionId::FirstSteps);
    Frame();
    auto& banner = *InScenes().FindFirst<MissionView>();
    // Without this wait the last check could pass on a banner that had never appeared.
    WaitUntil([&] { return banner.canvasGroup->Alpha() > 0; }, 2, "the banner of the mission");
    Create(EMissionId::ExitToExploration);
    Choose(OpenDiary(), EMissionId::ExitToExploration);
    Press("[Diary] Button - Begin");
    Press("[CloseView] Button - Close");
    Pause(0.5f);
    // A banner that is still visible may only carry the new name; a faded one may hold any text.
    EXPECT_TRUE(banner.canvasGroup->Alpha() == 0 || banner.textMissionName->Plain() == "Down the line");
}

TEST_F(DiaryPlayableTest, DiaryButtonsClickAudibly) {
    Load("TestLocation");
    Create(EMissionId::FirstSteps);
    Complete(EMissionId::ExitToExploration);
    SideDiaryView& page = OpenDiary();
    int clicks = 0;
    auto ears = Game().engine.audio.OnPlay(
        [&](const AudioSource&, const AudioClip& clip, float) { clicks += clip.name.ends_with("Click"); });
    Choose(page, EMissionId::ExitToExploration);
    // std::exchange reads the count and resets it, so the next check starts from zero again.
    EXPECT_EQ(std::exchange(clicks, 0), 1);
    Choose(page, EMissionId::FirstSteps);
    Press("[Diary] Button - SetAside");
    EXPECT_EQ(std::exchange(clicks, 0), 2);
    Click(*AssertUiViewActive<DiaryNavigationView>().storyButton->button);
    EXPECT_EQ(clicks, 1);
}

TEST_F(DiaryPlayableTest, OpenDiary_CompletedMission_ButtonHidden) {
    Load("TestLocation");
    Create(EMissionId::FirstSteps);
    Complete(EMissionId::ExitToExploration);
    SideDiaryView& page = OpenDiary();
    Choose(page, EMissionId::FirstSteps);
    EXPECT_EQ(Offers(page), "set aside");
    Choose(page, EMissionId::ExitToExploration);
    EXPECT_EQ(Offers(page), "");
    // The chosen entry is still ExitToExploration here. FirstSteps is chosen again after the
    // pause, so the check reads its buttons as they are after completion.
    World().missionAction().CreateEntity().AddCompleteMission(
        EMissionId::FirstSteps); // completes a mission while its page is open
    Pause(3);
    Choose(page, EMissionId::FirstSteps);
    EXPECT_EQ(Offers(page), "");
}

} // namespace
