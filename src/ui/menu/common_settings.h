// What can be set in the main menu as well as in a match: how loud it is, and how quickly the view turns.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/graphics.h"
#include "engine/container/service.h"

class IInGameSettingsService;
class IVzAudio;
class IVzAudioSettings;

/// Every change counts at once. Who shows them sets the switches before, and keeps the options when the player is done.
class CommonSettings {
public:
    struct Controls {
        Toggle &music, &sounds;
        Slider &musicVolume, &soundVolume, &lookSpeed;
        Text &musicVolumeText, &soundVolumeText;
    };
    void Show(const Controls& controls);

private:
    IInGameSettingsService& options_ = Need();
    IVzAudio& audio_ = Need();
    IVzAudioSettings& wanted_ = Need();
    Subscriptions changes_;
};
