// What can be set before a game begins.

#include "engine/audio/sound_player.h"
#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/container/named_services.h"
#include "engine/device/vibration.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "services/analytics/analyticable.h"
#include "ui/menu/common_settings.h"
#include "world/in_game_settings.h"

struct SettingsWindow final : WindowBase {
    SettingsWindow() : WindowBase("Settings", {"SettingsController"}) {}
};
REGISTER_SERVICE(SettingsWindow)

namespace {

class SettingsView final : public Extends<UiView, IAnalyticable, IVzUiSoundPlayable> {
public:
    Ref<Button> CloseButton;
    Ref<Toggle> MusicToggle, SoundFxToggle, VibrationToggle;
    Ref<Slider> MusicVolume, SoundFxVolume, LookSpeed;
    Ref<Text> MusicVolumeText, SoundFxVolumeText;
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{MusicToggle.Get(), "music", "music"},
                {SoundFxToggle.Get(), "soundFx", "soundFx"},
                {VibrationToggle.Get(), "vibration", "vibration"}};
    }
    DERIVED_FIELDS(SettingsView, UiView, (CloseButton, Part(), UiSound()), (MusicToggle, Part(), UiSound()),
                   (SoundFxToggle, Part(), UiSound()), (VibrationToggle, Part(), UiSound()), (MusicVolume, Part()),
                   (SoundFxVolume, Part()), (LookSpeed, Part()), (MusicVolumeText, Part()), (SoundFxVolumeText, Part()))
};
REGISTER_COMPONENT(SettingsView)

/// A match takes its sounds from the options that it keeps, so these change too.
class SettingsController final : public Extends<UiController<SettingsView>, IInitializable> {
public:
    void Initialize() override {
        SettingsView& view = View();
        view.MusicToggle->IsOn(audio_.MusicEnabled());
        view.SoundFxToggle->IsOn(audio_.SoundFxEnabled());
        view.VibrationToggle->IsOn(vibration_.Enabled());
        common_.Show({*view.MusicToggle, *view.SoundFxToggle, *view.MusicVolume, *view.SoundFxVolume, *view.LookSpeed,
                      *view.MusicVolumeText, *view.SoundFxVolumeText});
        subscriptions_ +=
            view.MusicToggle->onChange.Add([](bool on) { Log::Info("[SettingsController] MusicOn: {0}", on); });
        subscriptions_ +=
            view.SoundFxToggle->onChange.Add([](bool on) { Log::Info("[SettingsController] SoundFx: {0}", on); });
        subscriptions_ += view.VibrationToggle->onChange.Add([this](bool on) {
            Log::Info("[SettingsController] Vibration: {0}", on);
            vibration_.Enabled(on);
        });
        subscriptions_ += view.CloseButton->onClick.Add([this] { CloseWindow(signalBus_, EWindowLayer::Local); });
    }

protected:
    void OnHide() override { options_.SaveSettings(options_.Settings()); }

private:
    IVzAudioSettings& audio_ = Need();
    IVibrationService& vibration_ = Need();
    IInGameSettingsService& options_ = Need();
    SignalBus& signalBus_ = Need();
    CommonSettings common_;
    Subscriptions subscriptions_;
};
REGISTER_SERVICE(SettingsController)

} // namespace
