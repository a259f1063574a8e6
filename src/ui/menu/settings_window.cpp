// The settings in the main menu.

#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "services/analytics/analyticable.h"
#include "ui/menu/common_settings.h"

// Connects the toggles of the settings window in the main menu with the audio settings. The
// controller first copies the current state into the toggles, then lets CommonSettings take over
// the view, and last adds handlers that log changes. The options are saved when the window hides.
struct SettingsWindow final : WindowBase {
    SettingsWindow() : WindowBase("Settings", {"SettingsController"}) {}
};
REGISTER_SERVICE(SettingsWindow)

namespace {

class SettingsView final : public Extends<ASettingsView, IAnalyticable> {
public:
    // Through these overrides, code that knows only ASettingsView can reach controls that belong
    // to this window.
    Button& Done() const override { return *CloseButton; }
    Toggle& Music() const override { return *MusicToggle; }
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{MusicToggle.Get(), "music", "music"},
                {SoundFxToggle.Get(), "soundFx", "soundFx"},
                {VibrationToggle.Get(), "vibration", "vibration"}};
    }
    // The names on the canvas differ from the fields: CloseButton is the part called ButtonSave.
    DERIVED_FIELDS(SettingsView, ASettingsView, (CloseButton, Named("ButtonSave"), Part(), UiSound()),
                   (MusicToggle, Named("ToggleMusic"), Part(), UiSound()))

private:
    Ref<Button> CloseButton;
    Ref<Toggle> MusicToggle;
};
REGISTER_COMPONENT(SettingsView)

/// Also changes the saved options, because matches take their sound settings from there.
class SettingsController final : public Extends<UiController<SettingsView>, IInitializable> {
public:
    void Initialize() override {
        SettingsView& view = View();
        // Set before the log handlers are added below, so that the starting values are not logged
        // as changes.
        view.Music().IsOn(audio_.MusicEnabled());
        view.SoundFxToggle->IsOn(audio_.SoundFxEnabled());
        common_.Show(view, [this] { CloseWindow(bus_, EWindowLayer::Local); });
        // The handler copies the name, because it outlives this loop and its variables.
        for (auto& [toggle, name] : {std::pair{&view.Music(), "MusicOn"},
                                     {view.SoundFxToggle.Get(), "SoundFx"},
                                     {view.VibrationToggle.Get(), "Vibration"}})
            subscriptions_ +=
                toggle->onChange.Add([name = name](bool on) { Log::Info("[SettingsController] {0}: {1}", name, on); });
    }

protected:
    // Saving here, and not in the button's handler, also covers a window that is closed in another
    // way.
    void OnHide() override { common_.Save(); }

private:
    IVzAudioSettings& audio_ = Need();
    SignalBus& bus_ = Need();
    CommonSettings common_;
    Subscriptions subscriptions_;
};
REGISTER_SERVICE(SettingsController)

} // namespace
