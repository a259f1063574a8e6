// What can be switched off before a game begins.

#include "engine/audio/sound_player.h"
#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/container/named_services.h"
#include "engine/device/vibration.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "services/analytics/analyticable.h"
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
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{MusicToggle.Get(), "music", "music"},
                {SoundFxToggle.Get(), "soundFx", "soundFx"},
                {VibrationToggle.Get(), "vibration", "vibration"}};
    }
    DERIVED_FIELDS(SettingsView, UiView, (CloseButton, Part(), UiSound()), (MusicToggle, Part(), UiSound()),
                   (SoundFxToggle, Part(), UiSound()), (VibrationToggle, Part(), UiSound()))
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
        sounds_.SetFxAndUiVolume(options_.Settings().SoundFxVolume);
        subscriptions_ += view.MusicToggle->onChange.Add([this](bool on) {
            Log::Info("[SettingsController] MusicOn: {0}", on);
            audio_.MusicEnabled(on);
            Keep(&InGameSettingsVo::MusicEnabled, on);
        });
        subscriptions_ += view.SoundFxToggle->onChange.Add([this](bool on) {
            Log::Info("[SettingsController] SoundFx: {0}", on);
            audio_.SoundFxEnabled(on);
            Keep(&InGameSettingsVo::SoundFxEnabled, on);
        });
        subscriptions_ += view.VibrationToggle->onChange.Add([this](bool on) {
            Log::Info("[SettingsController] Vibration: {0}", on);
            vibration_.Enabled(on);
        });
        subscriptions_ += view.CloseButton->onClick.Add([this] { CloseWindow(signalBus_, EWindowLayer::Local); });
    }

private:
    void Keep(bool InGameSettingsVo::*option, bool on) {
        InGameSettingsVo options = options_.Settings();
        options.*option = on;
        options_.SaveSettings(options);
    }

    IVzAudio& sounds_ = Need();
    IVzAudioSettings& audio_ = Need();
    IVibrationService& vibration_ = Need();
    IInGameSettingsService& options_ = Need();
    SignalBus& signalBus_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_SERVICE(SettingsController)

} // namespace
