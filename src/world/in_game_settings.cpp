/*
 * Keeps the player's options as one JSON text in the player prefs. At the start the stored text is
 * laid over the defaults, and saving replaces both the copy in memory and the stored text. The
 * audio class below reads that copy once, in its own `Initialize`, so the settings service has to
 * be initialised before it.
 */
#include "world/in_game_settings.h"

#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "model/game.h"

/// Stores the type of anti-aliasing as its number of samples.
static const JsonConverter samples{
    &TypeOf<EAntiAliasingType>,
    [](const Json& json, void* value, JsonReader&) {
        *static_cast<EAntiAliasingType*>(value) = static_cast<EAntiAliasingType>(json.AsInt());
    },
    [](const void* value) { return Json(static_cast<int>(*static_cast<const EAntiAliasingType*>(value))); }};

void InGameSettingsService::Initialize() {
    // Set first, so that both a missing and an unreadable text leave the defaults in force.
    settings_ = defaults_.GetDefaultSettings();
    std::string text = playerPrefs_.GetValue<std::string>(InGameSettingsKey, "");
    if (text.empty()) return;
    try {
        InGameSettingsVo stored = settings_; // options that are newer than the save keep their defaults
        JsonReader reader(InGameSettingsKey, false);
        reader.converters = std::span(&samples, 1);
        reader.Read(Json::Parse(text, InGameSettingsKey), stored);
        // Reached only if the whole text was read, so a failure half way leaves no mixture of
        // stored and default values.
        settings_ = stored;
    } catch (const DataError& e) {
        Log::Error("[InGameSettingsService] {0}", e.what());
    }
}

void InGameSettingsService::SaveSettings(const InGameSettingsVo& settings) {
    settings_ = settings;
    // Needs the same converter as `Initialize`, so that the number written for the anti-aliasing
    // type can be read back.
    playerPrefs_.SetValue(InGameSettingsKey, ToJson(settings_, {.converters = std::span(&samples, 1)}).Dump());
    playerPrefs_.Save();
}

namespace {

/// Starts the music of a match, and applies the player's sound settings.
struct VzAudioManager final : Implements<IInitializable> {
    void Initialize() override {
        const InGameSettingsVo& settings = settings_.Settings();
        audio_.PlayMusic();
        audio_.SetMusicVolume(settings.MusicVolume);
        audio_.SetFxAndUiVolume(settings.SoundFxVolume);
        game_.ReplaceSoundFx(settings.SoundFxVolume);
        wanted_.MusicEnabled(settings.MusicEnabled);
        wanted_.SoundFxEnabled(settings.SoundFxEnabled);
        game_.isSoundFxEnabled(settings.SoundFxEnabled);
    }

    IVzAudio& audio_ = Need();
    IVzAudioSettings& wanted_ = Need();
    GameContext& game_ = Need();
    IInGameSettingsService& settings_ = Need();
};
REGISTER_SERVICE(VzAudioManager)

} // namespace

REGISTER_SERVICE(InGameSettingsService)
