/*
 * Holds the values behind the settings interfaces and connects each interface to its table. Every
 * struct lists its members with FIELDS, and its getters hand them out unchanged. Game and camera
 * settings can also be patched by remote config, so they keep their records as optionals. The
 * registrations at the end pair each interface with the struct that implements it.
 */
#include "player/player_settings.h"

#include "model/component_text.h"
#include "model/records/player_parameters.h"
#include "model/tables/patches.h"
#include "world/in_game_settings.h"

namespace {

// A record is optional because a patch is an object of this same type and may contain just one of
// the two.
struct GameSettingsBase final : Patchable<GameSettingsBase, IGameSettingsBase, RemoteConfigParameter::Game> {
    std::optional<PlayerSettingsVo> playerSettings;
    std::optional<MapSettingsVo> mapSettings;

    // Throws std::bad_optional_access if neither the table nor a patch has supplied the record.
    // Callers get a reference into this object, not a copy.
    const PlayerSettingsVo& PlayerSettings() const override { return playerSettings.value(); }
    const MapSettingsVo& MapSettings() const override { return mapSettings.value(); }
    // The two records are patched independently of each other.
    void Patch(const GameSettingsBase& patch) {
        PatchRecord(playerSettings, patch.playerSettings);
        PatchRecord(mapSettings, patch.mapSettings);
    }

    // A new member has to be listed here as well, or the table's text cannot reach it.
    FIELDS(GameSettingsBase, playerSettings, mapSettings)
};

struct InitialPlayerParametersBase final : IPlayerParametersBase {
    InitialPlayerParameters parameters;

    const InitialPlayerParameters& Parameters() const override { return parameters; }

    // Only the record as a whole is required. Its own members start at 0.
    FIELDS(InitialPlayerParametersBase, (parameters, Required()))
};

// No field is required, and each has a usable default. Without other values, the player walks at 4
// and sneaks at 1.2, which is 30 % of that.
struct PlayerGameParametersBase final : IPlayerGameParameters {
    float speed = 4, stealthSpeed = 1.2f;
    float stealthBonusInStealthMode = 30, stealthPenaltyIfOverloaded = 20;
    float jumpSpeed = 0.5f, jumpForce = 0.7f, gravityDivider = 4.2f;
    float aimTime = 4;

    float Speed() const override { return speed; }
    float StealthSpeed() const override { return stealthSpeed; }
    float JumpForce() const override { return jumpForce; }
    float JumpSpeed() const override { return jumpSpeed; }
    float GravityDivider() const override { return gravityDivider; }
    float StealthBonusInStealthMode() const override { return stealthBonusInStealthMode; }
    float StealthPenaltyIfOverloaded() const override { return stealthPenaltyIfOverloaded; }
    float AimTime() const override { return aimTime; }

    FIELDS(PlayerGameParametersBase, speed, stealthSpeed, stealthBonusInStealthMode, stealthPenaltyIfOverloaded,
           jumpSpeed, jumpForce, gravityDivider, aimTime)
};

// These start at 0 and are not marked as required, unlike the walking speeds, which have defaults.
// Usable swimming speeds therefore have to come from the table.
struct SwimmingSettingsBase final : ISwimmingSettingsBase {
    float swimmingSpeed = 0, divingSpeed = 0, submergenceBorder = 0;

    float SwimmingSpeed() const override { return swimmingSpeed; }
    float DivingSpeed() const override { return divingSpeed; }
    float SubmergenceBorder() const override { return submergenceBorder; }

    FIELDS(SwimmingSettingsBase, swimmingSpeed, divingSpeed, submergenceBorder)
};

// The settings must be present, but the distances and speeds inside them start at 0.
struct ClimbingSettingsBase final : IClimbingSettingsBase {
    ClimbSettingsVo settings;

    const ClimbSettingsVo& Settings() const override { return settings; }

    FIELDS(ClimbingSettingsBase, (settings, Required()))
};

struct SecondBreathSettingsBase final : ISecondBreathSettingsBase {
    ::SecondBreathSettings secondBreathSettings;
    ::HealthInvulnerabilityBuff healthInvulnerabilityBuff;
    ::PushOutSettings pushOutSettings;

    // The leading colons are needed because the getters have the same names as their return types.
    // Inside this struct, the plain name means the method. The same holds for the two getters
    // below.
    const ::SecondBreathSettings& SecondBreathSettings() const override { return secondBreathSettings; }
    const ::HealthInvulnerabilityBuff& HealthInvulnerabilityBuff() const override { return healthInvulnerabilityBuff; }
    const ::PushOutSettings& PushOutSettings() const override { return pushOutSettings; }

    FIELDS(SecondBreathSettingsBase, (secondBreathSettings, Required()), (healthInvulnerabilityBuff, Required()),
           (pushOutSettings, Required()))
};

// Works like the game settings, under its own remote config parameter. The defaults in
// CameraSettingsVo, such as a pitch between -30 and 20, count only once a record exists; without
// one, Settings() throws.
struct ScriptableCameraBase final : Patchable<ScriptableCameraBase, ICameraBase, RemoteConfigParameter::Camera> {
    std::optional<CameraSettingsVo> cameraSettingsVo;

    const CameraSettingsVo& Settings() const override { return cameraSettingsVo.value(); }
    void Patch(const ScriptableCameraBase& patch) { PatchRecord(cameraSettingsVo, patch.cameraSettingsVo); }

    FIELDS(ScriptableCameraBase, cameraSettingsVo)
};

// The record is required, so there is no fallback to built-in values when the table lacks it.
struct DefaultInGameSettingsBase final : IDefaultInGameSettingsBase {
    InGameSettingsVo inGameSettingsVo;

    const InGameSettingsVo& GetDefaultSettings() const override { return inGameSettingsVo; }

    FIELDS(DefaultInGameSettingsBase, (inGameSettingsVo, Required()))
};

// Everything is off unless the table turns it on.
struct DebugSettingsBase final : IDebugSettingsBase {
    bool enableTutorial = false;
    float mouseSensitivity = 0;
    bool keyboardAndMouse = false;

    bool EnableTutorial() const override { return enableTutorial; }
    float MouseSensitivity() const override { return mouseSensitivity; }
    bool KeyboardAndMouse() const override { return keyboardAndMouse; }

    FIELDS(DebugSettingsBase, enableTutorial, mouseSensitivity, keyboardAndMouse)
};

} // namespace

// These lines follow the structs because they name them. Code elsewhere cannot name the structs,
// which are in an unnamed namespace, and reaches them through the interfaces. A new settings
// struct needs a line of its own here.
REGISTER_TABLE(IGameSettingsBase, GameSettingsBase)
REGISTER_TABLE(IPlayerParametersBase, InitialPlayerParametersBase)
REGISTER_TABLE(IPlayerGameParameters, PlayerGameParametersBase)
REGISTER_TABLE(ISwimmingSettingsBase, SwimmingSettingsBase)
REGISTER_TABLE(IClimbingSettingsBase, ClimbingSettingsBase)
REGISTER_TABLE(ISecondBreathSettingsBase, SecondBreathSettingsBase)
REGISTER_TABLE(ICameraBase, ScriptableCameraBase)
REGISTER_TABLE(IDefaultInGameSettingsBase, DefaultInGameSettingsBase)
REGISTER_TABLE(IDebugSettingsBase, DebugSettingsBase)
