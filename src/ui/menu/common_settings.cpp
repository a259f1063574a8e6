#include "ui/menu/common_settings.h"

#include "engine/audio/sound_player.h"
#include "world/in_game_settings.h"

static void ShowVolume(Text& text, float volume) { text.Value(std::to_string(static_cast<int>(volume * 100))); }

void CommonSettings::Show(const Controls& controls) {
    const InGameSettingsVo& options = options_.Settings();
    changes_.Clear();
    controls.musicVolume.Value(options.MusicVolume);
    controls.soundVolume.Value(options.SoundFxVolume);
    controls.lookSpeed.Value(options.CameraSensitivity);
    ShowVolume(controls.musicVolumeText, options.MusicVolume);
    ShowVolume(controls.soundVolumeText, options.SoundFxVolume);
    audio_.SetMusicVolume(options.MusicVolume);
    audio_.SetFxAndUiVolume(options.SoundFxVolume);

    changes_ += controls.music.onChange.Add([this](bool on) {
        options_.Settings().MusicEnabled = on;
        wanted_.MusicEnabled(on);
    });
    changes_ += controls.sounds.onChange.Add([this](bool on) {
        options_.Settings().SoundFxEnabled = on;
        wanted_.SoundFxEnabled(on);
    });
    changes_ += controls.musicVolume.onChange.Add([this, &text = controls.musicVolumeText](float volume) {
        options_.Settings().MusicVolume = volume;
        audio_.SetMusicVolume(volume);
        ShowVolume(text, volume);
    });
    changes_ += controls.soundVolume.onChange.Add([this, &text = controls.soundVolumeText](float volume) {
        options_.Settings().SoundFxVolume = volume;
        audio_.SetFxAndUiVolume(volume);
        ShowVolume(text, volume);
    });
    changes_ += controls.lookSpeed.onChange.Add([this](float speed) { options_.Settings().CameraSensitivity = speed; });
}
