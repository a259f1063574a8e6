// The main menu.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"
#include "services/analytics/analyticable.h"

// Two plain holders for the buttons of the main menu and of its submenu. DERIVED_FIELDS ties each
// button to a part of the canvas and says which of them get a UI sound. Only the first view
// reports controls to analytics.
class MainMenuView final : public Extends<UiView, IAnalyticable, IVzUiSoundPlayable> {
public:
    Ref<Button> buttonWaveMode, buttonRegularPlay, buttonSubmenu;
    // A press on buttonSubmenu is not reported from here, because it only appears in the fields
    // below.
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{buttonWaveMode.Get(), "play_wave_mode"}, {buttonRegularPlay.Get(), "play_regular"}};
    }
    // These parts need explicit names, as they begin with "[Menu]" and not with the name of the
    // view.
    DERIVED_FIELDS(MainMenuView, UiView, (buttonRegularPlay, Part("[Menu] - Survival"), UiSound()),
                   (buttonWaveMode, Part("[Menu] - WaveMode")), (buttonSubmenu, Part("[Menu] - Submenu"), UiSound()))
};

class MainSubmenuView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Button> buttonSettings, buttonRestoreSavingsFromFile, buttonSupport, buttonQuit, buttonBack;
    DERIVED_FIELDS(MainSubmenuView, UiView, (buttonSettings, Part(), UiSound()),
                   (buttonRestoreSavingsFromFile, Part(), UiSound()), (buttonSupport, Part(), UiSound()),
                   (buttonQuit, Part(), UiSound()), (buttonBack, Part(), UiSound()))
};
