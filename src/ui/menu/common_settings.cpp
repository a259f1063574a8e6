/*
 * Ties the controls of a settings view to the stored settings and to the services that carry them
 * out. Show puts the present values into the controls and applies most of them, then subscribes
 * handlers that change the settings in memory and pass the new value on. Nothing is written by the
 * handlers: that is left to Save, which the owner calls when the window closes. The handlers keep
 * references to the view, so it has to live as long as they do.
 */
#include "ui/menu/common_settings.h"

#include "engine/audio/sound_player.h"
#include "engine/data/text.h"
#include "engine/device/device_kind.h"
#include "engine/device/vibration.h"
#include "world/graphics_service.h"
#include "world/in_game_settings.h"

void CommonSettings::Show(ASettingsView& view, const std::function<void()>& close) {
    // Drops the handlers of the previous Show. Otherwise each change would be handled twice after
    // the window is shown again.
    changes_.Clear();
    for (Button* button : {view.CloseArea.Get(), &view.Done()}) changes_ += button->onClick.Add(close);
    view.VibrationToggle->IsOn(vibration_.Enabled());
    view.ShadowToggle->IsOn(options_.Settings().ShadowsEnabled);
    // The switch itself is not set here, because its starting state is the caller's task.
    changes_ += view.Music().onChange.Add([this](bool on) {
        options_.Settings().MusicEnabled = on;
        wanted_.MusicEnabled(on);
    });
    changes_ += view.SoundFxToggle->onChange.Add([this](bool on) {
        options_.Settings().SoundFxEnabled = on;
        wanted_.SoundFxEnabled(on);
    });
    changes_ += view.VibrationToggle->onChange.Add([this](bool on) { vibration_.Enabled(on); });
    changes_ += view.ShadowToggle->onChange.Add([this](bool on) {
        options_.Settings().ShadowsEnabled = on;
        graphics_.ShadowEnabled(on);
    });
    // The handler above runs only on a change, so the stored state is applied once by hand.
    graphics_.ShadowEnabled(options_.Settings().ShadowsEnabled);

    // The slider shows its value as a number. The value is also applied right away.
    auto follow = [this](Slider& slider, float value, Text& text, float scale, std::function<void(float)> apply) {
        // The number is cut, not rounded: a volume of 0.755 with scale 100 shows as 75. The text
        // is held by reference, while the scale and the action are kept in the handler itself.
        auto change = [&text, scale, apply = std::move(apply)](float now) {
            text.Value(Format("{0}", static_cast<int>(now * scale)));
            apply(now);
        };
        // The slider gets its value before the handler is added, so the direct call is what fills
        // the text and applies the starting value, once.
        slider.Value(value);
        change(value);
        changes_ += slider.onChange.Add(change);
    };
    follow(*view.SliderMusicVolume, options_.Settings().MusicVolume, *view.MusicLoudValueText, 100,
           [this](float volume) {
               options_.Settings().MusicVolume = volume;
               audio_.SetMusicVolume(volume);
           });
    follow(*view.SliderSoundVolume, options_.Settings().SoundFxVolume, *view.SoundFxLoudValueText, 100,
           [this](float volume) {
               options_.Settings().SoundFxVolume = volume;
               audio_.SetFxAndUiVolume(volume);
           });
    // The field is looked up again on each change, so the distance goes to the setting that
    // belongs to this device.
    follow(*view.SliderCameraFarDistance, FarDistance(), *view.CameraFarDistanceValueText, 1, [this](float distance) {
        FarDistance() = distance;
        graphics_.ViewDistance(distance);
    });
    // Sensitivity is only stored, with no service to tell. A scale of 10 shows 2.5 as 25.
    follow(*view.SliderCameraSensitivity, options_.Settings().CameraSensitivity, *view.CameraSensitivityValueText, 10,
           [this](float speed) { options_.Settings().CameraSensitivity = speed; });

    // Selects the stored mode before the toggles have handlers.
    AntiAliasing(view, options_.Settings().AntiAliasingType);
    for (auto& [toggle, type] : {std::pair{view.antiAliasingOff, EAntiAliasingType::AntiAliasingOff},
                                 {view.antiAliasing2X, EAntiAliasingType::AntiAliasing2X},
                                 {view.antiAliasing4X, EAntiAliasingType::AntiAliasing4X},
                                 {view.antiAliasing8X, EAntiAliasingType::AntiAliasing8X}})
        changes_ += toggle->onChange.Add([this, &view, type = type](bool on) {
            // A toggle that goes off is ignored, since the one that goes on sets the mode.
            if (on) AntiAliasing(view, type);
        });
}

void CommonSettings::Save() {
    InGameSettingsVo settings = options_.Settings();
    // Works on a copy and gives both fields the distance of this device, so on Android the Android
    // value is also saved as the general one.
    settings.CameraFarDistance = settings.CameraFarDistanceAndroid = FarDistance();
    options_.SaveSettings(settings);
}

float& CommonSettings::FarDistance() {
    InGameSettingsVo& settings = options_.Settings();
    // Returns a reference into the live settings, so that callers can assign through it as well as
    // read.
    return PlatformUtils::IsAndroid(device_) ? settings.CameraFarDistanceAndroid : settings.CameraFarDistance;
}

void CommonSettings::AntiAliasing(const ASettingsView& view, EAntiAliasingType type) {
    // A number that the enum has no name for, which a stored setting could hold, becomes 2X. This
    // comes first, so the corrected value is what gets stored, applied and shown.
    if (EnumOf<EAntiAliasingType>().NameOf(static_cast<int>(type)).empty()) type = EAntiAliasingType::AntiAliasing2X;
    options_.Settings().AntiAliasingType = type;
    graphics_.AntiAliasing(static_cast<int>(type));
    // 2X is the last branch, in line with the fallback above.
    Toggle& toggle = type == EAntiAliasingType::AntiAliasingOff  ? *view.antiAliasingOff
                     : type == EAntiAliasingType::AntiAliasing4X ? *view.antiAliasing4X
                     : type == EAntiAliasingType::AntiAliasing8X ? *view.antiAliasing8X
                                                                 : *view.antiAliasing2X;
    toggle.IsOn(true);
}
