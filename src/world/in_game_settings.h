// The settings that the player changes in the game's menu.
#pragma once

#include "engine/container/service.h"
#include "engine/data/fields.h"
#include "engine/files/player_prefs.h"
#include "model/records/keys.h"

struct InGameSettingsVo {
    bool MusicEnabled = false, SoundFxEnabled = false, ShadowsEnabled = false;
    float MusicVolume = 0, SoundFxVolume = 0; // 0 to 1
    float CameraFarDistance = 0, CameraFarDistanceAndroid = 0;
    float CameraSensitivity = 0;
    EAntiAliasingType AntiAliasingType{};

    FIELDS(InGameSettingsVo, MusicEnabled, SoundFxEnabled, ShadowsEnabled, MusicVolume, SoundFxVolume,
           CameraFarDistance, CameraFarDistanceAndroid, CameraSensitivity, AntiAliasingType)
};

struct IInGameSettingsService : Interface {
    virtual void SaveSettings(const InGameSettingsVo& settings) = 0;
    /// The menu writes changes here to try them out. They last until the game ends, unless `SaveSettings` is called.
    virtual InGameSettingsVo& Settings() = 0;
};

struct IDefaultInGameSettingsBase : Interface {
    virtual const InGameSettingsVo& GetDefaultSettings() const = 0;
};

/// Players who have never saved settings get the defaults of the present version. Initialised before the classes that
/// read the settings.
class InGameSettingsService final : public Implements<IInGameSettingsService, IInitializable> {
public:
    static constexpr const char* InGameSettingsKey = "InGameSettings";
    static constexpr int InitializeOrder = -100;

    InGameSettingsService(IPlayerPrefsManager& playerPrefs, IDefaultInGameSettingsBase& defaults)
        : playerPrefs_(playerPrefs), defaults_(defaults) {}

    void Initialize() override;
    void SaveSettings(const InGameSettingsVo& settings) override;
    InGameSettingsVo& Settings() override { return settings_; }

private:
    IPlayerPrefsManager& playerPrefs_;
    IDefaultInGameSettingsBase& defaults_;
    InGameSettingsVo settings_;
};
