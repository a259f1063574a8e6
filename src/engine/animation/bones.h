// The bones of a body with two arms and two legs.
#pragma once

#include "engine/data/enums.h"

/// Each bone is a scene object below the animator, with the name of the member, such as "LeftFoot".
ENUM(EBone, Hips, LeftUpperLeg, RightUpperLeg, LeftLowerLeg, RightLowerLeg, LeftFoot, RightFoot, Spine, Chest, Neck,
     Head, LeftShoulder, RightShoulder, LeftUpperArm, RightUpperArm, LeftLowerArm, RightLowerArm, LeftHand, RightHand)
constexpr size_t BoneCount = static_cast<size_t>(EBone::RightHand) + 1;
