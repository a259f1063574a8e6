// The settings in the main menu and in a match: sounds, picture, and how quickly the view turns.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/canvas/graphics.h"
#include "engine/container/service.h"
#include "engine/windows/window.h"
#include "model/records/keys.h"

struct IDevice;
struct IGraphicsService;
struct IInGameSettingsService;
struct IVibrationService;
struct IVzAudio;
struct IVzAudioSettings;

/// Laid out by `menu/settings`.
class ASettingsView : public Extends<UiView, IVzUiSoundPlayable> {
public:
    virtual Button& Done() const = 0;
    virtual Toggle& Music() const = 0;
    Ref<Button> CloseArea;
    Ref<Toggle> SoundFxToggle, VibrationToggle, ShadowToggle;
    Ref<Toggle> antiAliasingOff, antiAliasing2X, antiAliasing4X, antiAliasing8X;
    Ref<Slider> SliderMusicVolume, SliderSoundVolume, SliderCameraFarDistance, SliderCameraSensitivity;
    Ref<Text> MusicLoudValueText, SoundFxLoudValueText, CameraFarDistanceValueText, CameraSensitivityValueText;
    DERIVED_FIELDS(ASettingsView, UiView, (CloseArea, Part()), (SoundFxToggle, Part(), UiSound()),
                   (VibrationToggle, Part(), UiSound()), (ShadowToggle, Part(), UiSound()), (antiAliasingOff, Part()),
                   (antiAliasing2X, Part()), (antiAliasing4X, Part()), (antiAliasing8X, Part()),
                   (SliderMusicVolume, Part()), (SliderSoundVolume, Part()), (SliderCameraFarDistance, Part()),
                   (SliderCameraSensitivity, Part()), (MusicLoudValueText, Part()), (SoundFxLoudValueText, Part()),
                   (CameraFarDistanceValueText, Part()), (CameraSensitivityValueText, Part()))
};

/// Applies every change at once.
class CommonSettings {
public:
    /// Shows the present settings. Set the sound switches before this call, and call `Save` when the window closes.
    void Show(ASettingsView& view, const std::function<void()>& close);
    void Save();

private:
    /// Returns the setting for how far the camera sees. Android has its own.
    float& FarDistance();
    void AntiAliasing(const ASettingsView& view, EAntiAliasingType type);

    IInGameSettingsService& options_ = Need();
    IVzAudio& audio_ = Need();
    IVzAudioSettings& wanted_ = Need();
    IVibrationService& vibration_ = Need();
    IGraphicsService& graphics_ = Need();
    IDevice& device_ = Need();
    Subscriptions changes_;
};
