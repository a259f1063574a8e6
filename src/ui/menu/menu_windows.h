// The menu that the program begins with.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "services/analytics/analyticable.h"

class ICloudPersistenceService;
class IDateTimeService;
class IDevice;
class IMailService;
class IMatchModeService;
class ISceneLoadingManager;
class Resources;

class MainMenuView final : public Extends<UiView, IAnalyticable, IVzUiSoundPlayable> {
public:
    Ref<Button> buttonWaveMode, buttonRegularPlay, buttonSubmenu;
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{buttonWaveMode.Get(), "play_wave_mode"}, {buttonRegularPlay.Get(), "play_regular"}};
    }
    DERIVED_FIELDS(MainMenuView, UiView, (buttonRegularPlay, Part("[Menu] - Survival"), UiSound()),
                   (buttonWaveMode, Part("[Menu] - WaveMode")), (buttonSubmenu, Part("[Menu] - Submenu"), UiSound()))
};

class MainMenuViewController final : public Extends<UiController<MainMenuView>, IInitializable> {
public:
    void Initialize() override;

private:
    ISceneLoadingManager& sceneLoadingManager_ = Need();
    IMatchModeService& matchMode_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
};

struct MenuWindow final : WindowBase {
    MenuWindow() : WindowBase("Menu", {"MainMenuViewController"}) {}
};

class MainSubmenuView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Button> buttonSettings, buttonRestoreSavingsFromFile, buttonSupport, buttonQuit, buttonBack;
    DERIVED_FIELDS(MainSubmenuView, UiView, (buttonSettings, Part(), UiSound()),
                   (buttonRestoreSavingsFromFile, Part(), UiSound()), (buttonSupport, Part(), UiSound()),
                   (buttonQuit, Part(), UiSound()), (buttonBack, Part(), UiSound()))
};

class MainSubmenuViewController final : public Extends<UiController<MainSubmenuView>, IInitializable> {
public:
    void Initialize() override;

private:
    IMailService& mailService_ = Need();
    IDateTimeService& dateTime_ = Need();
    ICloudPersistenceService* cloud_ = Need(); // copies of the game can be restored only where there is one
    IDevice& device_ = Need();
    Resources& resources_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
};

struct SubmenuWindow final : WindowBase {
    SubmenuWindow() : WindowBase("Submenu", {"MainSubmenuViewController"}) {}
};

/// Opens the menu when its scene begins.
class MenuWindowManager final : public Implements<IInitializable> {
public:
    void Initialize() override { OpenWindow<MenuWindow>(bus_, EWindowLayer::Local); }

private:
    SignalBus& bus_ = Need();
};
