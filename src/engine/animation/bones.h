// The bones of everything that has two arms and two legs.
#pragma once

#include "engine/data/enums.h"

/// Each bone is the object of that name below its animator.
ENUM(EBone, Hips, LeftUpperLeg, RightUpperLeg, LeftLowerLeg, RightLowerLeg, LeftFoot, RightFoot, Spine, Chest, Neck,
     Head, LeftShoulder, RightShoulder, LeftUpperArm, RightUpperArm, LeftLowerArm, RightLowerArm, LeftHand, RightHand)
constexpr size_t BoneCount = static_cast<size_t>(EBone::RightHand) + 1;
