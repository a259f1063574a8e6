// How the player's hands hold a weapon.
#pragma once

#include "engine/data/math_fields.h"
#include "model/tables/rows.h"

struct RigSettings {
    ERigHandsType handsType{};
    Vector3 posePosition, poseRotation, rightHint, leftHint;
};

/// Positions in metres, rotations in degrees. Hints are where the elbows point.
struct RigVo {
    std::vector<EObjectType> objectTypes;
    ERigHandsType handsType{};
    Vector3 posePosition, poseRotation, rightHint, leftHint;
    ERigHandsType aimHandsType{};
    Vector3 aimRightHint, aimLeftHint;
    Vector3 sightPosition, sightRotation; // of a raised one before his own eyes, from where it is else
    Vector3 rightGripPosition, rightGripRotation, leftGripPosition, leftGripRotation; // from the weapon's pivot
    Vector3 recoilPosition, recoilRotation;
    float recoilUpTime = 0.1f, recoilBackTime = 0.2f; // seconds

    RigSettings GetDefaultSettings() const { return {handsType, posePosition, poseRotation, rightHint, leftHint}; }
    /// The pose itself comes from the camera while aiming.
    RigSettings GetAimSettings() const { return {aimHandsType, {}, {}, aimRightHint, aimLeftHint}; }

    FIELDS(RigVo, objectTypes, handsType, posePosition, poseRotation, rightHint, leftHint, aimHandsType, aimRightHint,
           aimLeftHint, sightPosition, sightRotation, rightGripPosition, rightGripRotation, leftGripPosition,
           leftGripRotation, recoilPosition, recoilRotation, recoilUpTime, recoilBackTime)
};

class IRigSettingsBase {
public:
    virtual ~IRigSettingsBase() = default;
    /// Null for what one hand just grabs.
    virtual const RigVo* GetNullable(EObjectType weaponType) const = 0;
};
