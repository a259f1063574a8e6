#include "player/player_settings.h"

#include "model/component_text.h"
#include "model/tables/patches.h"
#include "world/in_game_settings.h"

namespace {

class GameSettingsBase final : public Patchable<GameSettingsBase, IGameSettingsBase, RemoteConfigParameter::Game> {
    std::optional<PlayerSettingsVo> playerSettings;
    std::optional<MapSettingsVo> mapSettings;

public:
    const PlayerSettingsVo& PlayerSettings() const override { return playerSettings.value(); }
    const MapSettingsVo& MapSettings() const override { return mapSettings.value(); }
    void Patch(const GameSettingsBase& patch) {
        PatchRecord(playerSettings, patch.playerSettings);
        PatchRecord(mapSettings, patch.mapSettings);
    }

    FIELDS(GameSettingsBase, playerSettings, mapSettings)
};

class InitialPlayerParametersBase final : public IPlayerParametersBase {
    InitialPlayerParameters parameters;

public:
    const InitialPlayerParameters& Parameters() const override { return parameters; }

    FIELDS(InitialPlayerParametersBase, (parameters, Required()))
};

class PlayerGameParametersBase final : public IPlayerGameParameters {
    float speed = 4, stealthSpeed = 1.2f;
    float stealthBonusInStealthMode = 30, stealthPenaltyIfOverloaded = 20;
    float jumpSpeed = 0.5f, jumpForce = 0.7f, gravityDivider = 4.2f;
    float aimTime = 4;

public:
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

class SwimmingSettingsBase final : public ISwimmingSettingsBase {
    float swimmingSpeed = 0, divingSpeed = 0, submergenceBorder = 0;

public:
    float SwimmingSpeed() const override { return swimmingSpeed; }
    float DivingSpeed() const override { return divingSpeed; }
    float SubmergenceBorder() const override { return submergenceBorder; }

    FIELDS(SwimmingSettingsBase, swimmingSpeed, divingSpeed, submergenceBorder)
};

class ClimbingSettingsBase final : public IClimbingSettingsBase {
    ClimbSettingsVo settings;

public:
    const ClimbSettingsVo& Settings() const override { return settings; }

    FIELDS(ClimbingSettingsBase, (settings, Required()))
};

class SecondBreathSettingsBase final : public ISecondBreathSettingsBase {
    ::SecondBreathSettings secondBreathSettings;
    ::HealthInvulnerabilityBuff healthInvulnerabilityBuff;
    ::PushOutSettings pushOutSettings;

public:
    const ::SecondBreathSettings& SecondBreathSettings() const override { return secondBreathSettings; }
    const ::HealthInvulnerabilityBuff& HealthInvulnerabilityBuff() const override { return healthInvulnerabilityBuff; }
    const ::PushOutSettings& PushOutSettings() const override { return pushOutSettings; }

    FIELDS(SecondBreathSettingsBase, (secondBreathSettings, Required()), (healthInvulnerabilityBuff, Required()),
           (pushOutSettings, Required()))
};

class ScriptableCameraBase final : public Patchable<ScriptableCameraBase, ICameraBase, RemoteConfigParameter::Camera> {
    std::optional<CameraSettingsVo> cameraSettingsVo;

public:
    const CameraSettingsVo& Settings() const override { return cameraSettingsVo.value(); }
    void Patch(const ScriptableCameraBase& patch) { PatchRecord(cameraSettingsVo, patch.cameraSettingsVo); }

    FIELDS(ScriptableCameraBase, cameraSettingsVo)
};

class DefaultInGameSettingsBase final : public IDefaultInGameSettingsBase {
    InGameSettingsVo inGameSettingsVo;

public:
    const InGameSettingsVo& GetDefaultSettings() const override { return inGameSettingsVo; }

    FIELDS(DefaultInGameSettingsBase, (inGameSettingsVo, Required()))
};

class DebugSettingsBase final : public IDebugSettingsBase {
    bool enableTutorial = false;
    float mouseSensitivity = 0;
    bool keyboardAndMouse = false;

public:
    bool EnableTutorial() const override { return enableTutorial; }
    float MouseSensitivity() const override { return mouseSensitivity; }
    bool KeyboardAndMouse() const override { return keyboardAndMouse; }

    FIELDS(DebugSettingsBase, enableTutorial, mouseSensitivity, keyboardAndMouse)
};

} // namespace

REGISTER_TABLE(IGameSettingsBase, GameSettingsBase)
REGISTER_TABLE(IPlayerParametersBase, InitialPlayerParametersBase)
REGISTER_TABLE(IPlayerGameParameters, PlayerGameParametersBase)
REGISTER_TABLE(ISwimmingSettingsBase, SwimmingSettingsBase)
REGISTER_TABLE(IClimbingSettingsBase, ClimbingSettingsBase)
REGISTER_TABLE(ISecondBreathSettingsBase, SecondBreathSettingsBase)
REGISTER_TABLE(ICameraBase, ScriptableCameraBase)
REGISTER_TABLE(IDefaultInGameSettingsBase, DefaultInGameSettingsBase)
REGISTER_TABLE(IDebugSettingsBase, DebugSettingsBase)
