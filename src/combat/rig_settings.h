// How the player's hands hold a weapon.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/interface.h"
#include "model/tables/rows.h"

struct RigSettings {
    ERigHandsType handsType{};
    Vector3 posePosition, poseRotation, rightHint, leftHint;
};

/// Positions are in metres, rotations in degrees. Hints are the points that the elbows point at.
struct RigVo {
    std::vector<EObjectType> objectTypes;
    ERigHandsType handsType{};
    Vector3 posePosition, poseRotation, rightHint, leftHint;
    ERigHandsType aimHandsType{};
    Vector3 aimRightHint, aimLeftHint;
    Vector3 sightPosition, sightRotation; // when aiming in first person, relative to the normal pose
    Vector3 rightGripPosition, rightGripRotation, leftGripPosition, leftGripRotation; // relative to the weapon's pivot
    Vector3 recoilPosition, recoilRotation;
    float recoilUpTime = 0.1f, recoilBackTime = 0.2f; // seconds

    RigSettings GetDefaultSettings() const { return {handsType, posePosition, poseRotation, rightHint, leftHint}; }
    /// Leaves out the pose, as the camera sets it while the player aims.
    RigSettings GetAimSettings() const { return {aimHandsType, {}, {}, aimRightHint, aimLeftHint}; }

    FIELDS(RigVo, objectTypes, handsType, posePosition, poseRotation, rightHint, leftHint, aimHandsType, aimRightHint,
           aimLeftHint, sightPosition, sightRotation, rightGripPosition, rightGripRotation, leftGripPosition,
           leftGripRotation, recoilPosition, recoilRotation, recoilUpTime, recoilBackTime)
};

struct IRigSettingsBase : Interface {
    /// Null if one hand simply holds the item.
    virtual const RigVo* GetNullable(EObjectType weaponType) const = 0;
};
