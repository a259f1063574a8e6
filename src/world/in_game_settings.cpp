#include "world/in_game_settings.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"

/// Stored as the number of samples.
static const JsonConverter samples{&TypeOf<EAntiAliasingType>,
                                   [](const Json& json, void* value, JsonReader&) {
                                       *static_cast<EAntiAliasingType*>(value) = static_cast<EAntiAliasingType>(json.AsInt());
                                   },
                                   [](const void* value) { return Json(static_cast<int>(*static_cast<const EAntiAliasingType*>(value))); }};

void InGameSettingsService::Initialize() {
    settings_ = defaults_.GetDefaultSettings();
    std::string text = playerPrefs_.GetValue<std::string>(InGameSettingsKey, "");
    if (text.empty()) return;
    try {
        InGameSettingsVo stored;
        JsonReader reader(InGameSettingsKey, false);
        reader.converters = std::span(&samples, 1);
        reader.Read(Json::Parse(text, InGameSettingsKey), stored);
        settings_ = stored;
    } catch (const DataError& e) {
        Log::Error("[InGameSettingsService] {0}", e.what());
    }
}

void InGameSettingsService::SaveSettings(const InGameSettingsVo& settings) {
    settings_ = settings;
    playerPrefs_.SetValue(InGameSettingsKey, ToJson(settings_, {.converters = std::span(&samples, 1)}).Dump());
    playerPrefs_.Save();
}

REGISTER_SERVICE(InGameSettingsService)
