/*
 * Plays the game from its menu: walks through the submenu, carries changed settings into a match,
 * loads a match with no spare frame time, enters and leaves matches repeatedly, and saves and
 * restores copies of the game. The menu scenarios begin with StartGame and mostly let loading end
 * before they press anything. The cloud scenarios begin with GoOn, change the player's attributes
 * in the shared contexts, and then check what a copy brings back or what leaving a match must end.
 */
#include "scenarios/harness/journey.h"

#include "engine/canvas/controls.h"
#include "engine/loading/loading_progress.h"
#include "engine/signals/windows.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/mission_action.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/records/mission_id.h"
#include "model/records/mission_types.h"
#include "model/screen/hud_panels.h"
#include "model/signals/prompts.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/popups/popups.h"

namespace {

class MenuScenario : public UiTest {
protected:
    void StartGame() {
        Game().Start();
        // The button can appear while loading still goes on, so scenarios that press something
        // call LoadingEnds afterwards.
        ObjectActiveWithin("[Menu] - Survival", 12);
    }
    void ObjectActiveWithin(const std::string& id, float seconds) {
        WaitUntil([&] { return InScenes().FindObject(id); }, seconds, "ObjectAppeared(" + id + ")");
    }
};

/// The game starts with the menu.
TEST_F(MenuScenario, LoadMenu) {
    StartGame();
    Pause(12);
    ObjectActive("[Menu] - WaveMode");
}

TEST_F(MenuScenario, TheSubmenuLeadsBackToTheMenu) {
    StartGame();
    LoadingEnds();
    Press("[Menu] - Submenu");
    ObjectInactive("[Menu] - Survival");
    Press("[MainSubmenuView] - ButtonBack");
    ObjectActive("[Menu] - Survival");
}

TEST_F(MenuScenario, SettingsOfTheMenuApplyInAMatch) {
    StartGame();
    LoadingEnds();
    Press("[Menu] - Submenu");
    Press("[MainSubmenuView] - ButtonSettings");
    Pause(0.5f);
    Picture("menu_settings");
    // The toggle for sound effects is left alone, which is why the match is expected to show it
    // still switched on.
    InScenes().FindObject("ToggleMusic")->Get<Toggle>()->IsOn(false);
    InScenes().FindObject("[SettingsView] - SliderSoundVolume")->Get<Slider>()->Value(0.25f);
    InScenes().FindObject("[SettingsView] - SliderCameraSensitivity")->Get<Slider>()->Value(5);
    InScenes().FindObject("[SettingsView] - ShadowToggle")->Get<Toggle>()->IsOn(false);
    Press("ButtonSave");
    Press("[MainSubmenuView] - ButtonBack");
    Press("[Menu] - Survival");
    WaitUntil([&] { return SceneContainer::Find(InScenes(), SceneContexts::GAME_CONTEXT); }, 20, "a match");
    LoadingEnds();
    OpenWindow(SceneServices().Resolve<SignalBus>(), "InGameSettings", EWindowLayer::Local);
    Pause(0.5f);
    AssertToggle("[InGameSettingsView] - ToggleMusic", false);
    AssertToggle("[InGameSettingsView] - SoundFxToggle", true);
    AssertToggle("[InGameSettingsView] - ShadowToggle", false);
    AssertSlider("[InGameSettingsView] - SliderSoundVolume", 0.25f);
    AssertSlider("[InGameSettingsView] - SliderCameraSensitivity", 5);
    Picture("match_settings");
}

/// With no time left in any frame, each step of loading gets a frame of its own.
TEST_F(MenuScenario, AMatchLoadsEvenOnAVerySlowMachine) {
    StartGame();
    LoadingEnds();
    // Must exceed the waits of this scenario, one of which may take 400 s by itself.
    longestScenario_ = 600;
    Game().engine.loop.RestAfter(0);
    Press("[Menu] - Survival");
    auto& loading = Game().Project().Resolve<ILoadingProgressHolder>();
    // The progress is null before loading as well as after it. Without this wait, the next one
    // could end before loading has begun.
    WaitUntil([&] { return loading.Value() != nullptr; }, 2, "loading");
    WaitWhile([&] { return loading.Value() != nullptr; }, 400, "loading");
    EXPECT_TRUE(InScenes().Find(std::string(SceneNames::GAME)));
    ASSERT_TRUE(Contexts::sharedInstance().game().playerEntity());
    EXPECT_TRUE(Contexts::sharedInstance().game().playerEntity()->hasLink());
}

TEST_F(MenuScenario, ThePlayerCanEnterAndLeaveAMatchThreeTimes) {
    StartGame();
    LoadingEnds();
    size_t objects = 0;
    for (int round = 0; round < 3; round++) {
        Press("[Menu] - Survival");
        WaitUntil([&] { return SceneContainer::Find(InScenes(), SceneContexts::GAME_CONTEXT); }, 20, "a match");
        LoadingEnds();
        OpenWindow(SceneServices().Resolve<SignalBus>(), "InGameMenu", EWindowLayer::Local);
        Press("[InGameMenuView] - ButtonToMenu");
        ObjectActiveWithin("[Menu] - Survival", 20);
        LoadingEnds();
        // The baseline is taken after the first return, so whatever the first match leaves for
        // good is accepted. The second and third rounds must not add or remove a single object.
        if (round == 0) objects = InScenes().ObjectCount();
        EXPECT_EQ(InScenes().ObjectCount(), objects);
    }
}

/// Copies of the game in the cloud, which outlive changes and losses of the saves.
class CloudScenario : public JourneyTest {
protected:
    static AttributeEntity& Purse() { return *Contexts::sharedInstance().attribute().playerEntity(); }
    std::string Told() { return AssertUiViewActive<AlertView>(true, 30).Message->Value(); }
};

TEST_F(CloudScenario, RestoresTheSavedCopy) {
    GoOn();
    // The value 77 marks the copy. It is replaced by 5 and saved later, so 77 at the end can only
    // have come from the copy.
    Purse().ReplaceCoins(77); // not saved yet
    OpenWindow(SceneServices().Resolve<SignalBus>(), "InGameMenu", EWindowLayer::Local);
    Press("[InGameMenuView] - ButtonSaveInCloud");
    Picture("cloud_saving");
    Pause(2);
    EXPECT_EQ(Told(), "A copy of your game has been saved.");
    Picture("cloud_saved");
    Press("[AlertView] - CloseButton");
    // One request must still be waiting after five frames. If a system had carried it out during
    // the pause, the group would be empty.
    Contexts::sharedInstance().action().CreateEntity().isSaveGame(true);
    Frames(5);
    EXPECT_EQ(Contexts::sharedInstance().action().GetGroup(ActionMatcher::SaveGame()).Count(), 1u)
        << "the game has saved while it was paused";
    PressEscape();
    Purse().ReplaceCoins(5);
    Save();
    BackToMenu();

    Press("[Menu] - Submenu");
    Press("[MainSubmenuView] - ButtonRestoreSavingsFromFile");
    Pause(0.5f);
    Picture("cloud_restore");
    Press("[ConfirmationView] Button - Confirm");
    Pause(3);
    EXPECT_EQ(Told(), "Your game savings has been successfully restored from a save file.");
    Picture("cloud_restored");
    Press("[AlertView] - CloseButton");
    GoOn();
    EXPECT_EQ(Purse().coins(), 77);
}

TEST_F(CloudScenario, TheCopyContainsRewardsThatAreStillToCome) {
    auto& world = Contexts::sharedInstance();
    GoOn();
    world.missionAction().CreateEntity().AddCreateMission(EMissionId::FirstSteps);
    Pause(0.5f);
    int coins = Purse().coins(), experience = Purse().experience();
    // Only the quest with index 0 is completed. One frame later its reward must still be
    // outstanding, or the copy would contain the coins themselves and not the claim to them.
    for (QuestEntity* quest : world.quest().GetEntitiesWithInMission(EMissionId::FirstSteps))
        if (quest->index() == 0) world.questAction().CreateEntity().AddCompleteQuest(quest->uid());
    Frames(1);
    EXPECT_EQ(Purse().coins(), coins) << "the reward has arrived too early for this test";
    SaveCopy();
    RestoreCopy();
    GoOn();
    EXPECT_GT(Purse().coins(), coins);
    EXPECT_GT(Purse().experience(), experience);
}

TEST_F(CloudScenario, QuestionsAndMessagesDisappearWithTheirMatch) {
    GoOn();
    auto& bus = SceneServices().Resolve<SignalBus>();
    for (int line = 0; line < 5; line++) bus.Fire(SignalDisplayLog{"Wood"}); // shown one after another
    SceneServices().Resolve<IDisplayLogViewController>().Display("+{0} experience", false, nullptr, 1);
    SignalDisplayHint hint;
    hint.Message = "Drink";
    bus.Fire(hint);
    // The question is left unanswered. Its action reports a failure if anything carries it out,
    // even during the pause in the menu at the end.
    bus.Fire(SignalConfirmation{"Drop it?", [] { ADD_FAILURE() << "the action was carried out after its match"; }});
    OpenWindow<ConfirmationWindow>(bus, EWindowLayer::Project);
    BackToMenu();
    AssertUiViewInactive<ConfirmationView>();
    // Gives queued messages time to come up in the menu if they have outlived their match.
    Pause(5);
}

TEST_F(CloudScenario, LeavingTheMatchEndsTheWaitForACopy) {
    GoOn();
    OpenWindow(SceneServices().Resolve<SignalBus>(), "InGameMenu", EWindowLayer::Local);
    // The qualified name selects the press of the base fixture. The match is then left while the
    // copy is still being made.
    UiTest::Press("[InGameMenuView] - ButtonSaveInCloud"); // takes a second
    BackToMenu();
    Press("[Menu] - Submenu");
    AssertUiViewInactive<LoadView>();
}

} // namespace
