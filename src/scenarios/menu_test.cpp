#include "scenarios/harness/ui_test.h"

#include "engine/canvas/controls.h"
#include "model/signals/windows.h"
#include "startup/scenes/scene_loading_manager.h"

namespace {

class MenuScenario : public UiTest {
protected:
    void StartGame() {
        Game().Start();
        ObjectActiveWithin("[Menu] - Survival", 12);
    }
    void ObjectActiveWithin(const std::string& id, float seconds) {
        WaitUntil([&] { return InScenes().FindObject(id); }, seconds, "ObjectAppeared(" + id + ")");
    }
};

TEST_F(MenuScenario, LoadMenu) {
    StartGame();
    Pause(12);
    ObjectActive("[Menu] - Waves");
}

TEST_F(MenuScenario, SubmenuAndBack) {
    StartGame();
    LoadingEnds();
    Press("[Menu] - Submenu");
    ObjectInactive("[Menu] - Survival");
    Press("[MainSubmenuView] - ButtonBack");
    ObjectActive("[Menu] - Survival");
}

TEST_F(MenuScenario, WhatIsSwitchedOffStaysOffInAMatch) {
    StartGame();
    LoadingEnds();
    Press("[Menu] - Submenu");
    Press("[MainSubmenuView] - ButtonSettings");
    Pause(0.5f);
    Picture("menu_settings");
    InScenes().FindObject("[SettingsView] - MusicToggle")->Get<Toggle>()->IsOn(false);
    Press("[SettingsView] - CloseButton");
    Press("[MainSubmenuView] - ButtonBack");
    Press("[Menu] - Survival");
    WaitUntil([&] { return SceneContainer::Find(InScenes(), SceneContexts::GAME_CONTEXT); }, 20, "a match");
    LoadingEnds();
    OpenWindow(SceneServices().Resolve<SignalBus>(), "InGameSettings", EWindowLayer::Local);
    Pause(0.5f);
    AssertToggle("[InGameSettingsView] - ToggleMusic", false);
    AssertToggle("[InGameSettingsView] - SoundFxToggle", true);
    Picture("match_settings");
}

TEST_F(MenuScenario, IntoAMatchAndBackThreeTimes) {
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
        if (round == 0) objects = InScenes().ObjectCount();
        EXPECT_EQ(InScenes().ObjectCount(), objects);
    }
}

} // namespace
