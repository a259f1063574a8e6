// What stops a match for a moment: the menu within it, and the player's options.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/signals/windows.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "player/player_settings.h"
#include "ui/menu/common_settings.h"

// Only references and pointers to these types are kept below, so declaring them is enough.
class GameContext;
class ICloudPersistenceService;
class IDateTimeService;
class IDevice;
class IInGameSettingsService;
class IMailService;
class IMatchModeService;
class ISceneLoadingManager;
class ITutorialService;
class Resources;
class Timers;

// Only holds references to the buttons, while what they do is set in the controller's Initialize.
class InGameMenuView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Button> CloseArea, ButtonContinue, ButtonInGameSettings, ButtonSaveInCloud, ButtonToMenu, ButtonSupport,
        ButtonExitGame;
    DERIVED_FIELDS(InGameMenuView, UiView, (CloseArea, Part()), (ButtonContinue, Part(), UiSound()),
                   (ButtonInGameSettings, Part(), UiSound()), (ButtonSaveInCloud, Part(), UiSound()),
                   (ButtonToMenu, Part(), UiSound()), (ButtonSupport, Part(), UiSound()),
                   (ButtonExitGame, Part(), UiSound()))
};

// Subscribes to the buttons once, in Initialize, and pauses the match from OnShow to OnHide.
class InGameMenuViewController final : public Extends<UiController<InGameMenuView>, IInitializable> {
public:
    void Initialize() override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void SaveInCloud();

    ISceneLoadingManager& sceneLoadingManager_ = Need();
    IMailService& mailService_ = Need();
    // May be null, so code that uses it depends on the cloud button being off in that case.
    ICloudPersistenceService* cloud_ = Need();
    IDateTimeService& dateTime_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMatchModeService& matchMode_ = Need();
    IDevice& device_ = Need();
    Resources& resources_ = Need();
    Timers& timers_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    // Kept apart from the button subscriptions because it is assigned anew on each click that
    // leaves for the main menu.
    Subscription leaving_;
};

// Joins the window's name to its controller. AddController takes the class itself, so a wrong
// controller name does not compile.
class InGameMenuWindow final : public WindowBase {
public:
    std::string Name() const override { return "InGameMenu"; }

protected:
    void AddControllers() override { AddController<InGameMenuViewController>(); }
};

// Adds the Done button and the music switch that ASettingsView asks for. The fields are private,
// so other classes reach them through the two overrides.
class InGameSettingsView final : public ASettingsView {
public:
    Button& Done() const override { return *ButtonSave; }
    Toggle& Music() const override { return *ToggleMusic; }
    DERIVED_FIELDS(InGameSettingsView, ASettingsView, (ButtonSave, Part(), UiSound()), (ToggleMusic, Part(), UiSound()))

private:
    Ref<Button> ButtonSave;
    Ref<Toggle> ToggleMusic;
};

// Leaves the shared controls to CommonSettings and adds what only a match needs: the pause, and
// passing sound effect changes on to the game context.
class InGameSettingsViewController final : public Extends<UiController<InGameSettingsView>, IUiInitializable> {
public:
    void InitializeUi() override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    SignalBus& bus_ = Need();
    GameContext& game_ = Need();
    IInGameSettingsService& settingsService_ = Need();
    CommonSettings common_;
    // Separate from the subscriptions inside common_, which clears its own on each Show.
    Subscriptions subscriptions_;
};

// The options are a window of their own, with their own pause and their own save on hiding.
class InGameSettingsWindow final : public WindowBase {
public:
    std::string Name() const override { return "InGameSettings"; }

protected:
    void AddControllers() override { AddController<InGameSettingsViewController>(); }
};
