// Names that code and content share.
#pragma once

#include "engine/animation/animator.h"

/// The parameters of the player's animator.
namespace AnimationKeys {

inline const int X = Animator::Hash("X");
inline const int Y = Animator::Hash("Y");
inline const int PushSpeed = Animator::Hash("PushSpeed");
inline const int Grounded = Animator::Hash("Grounded");
inline const int Jump = Animator::Hash("Jump");
inline const int VerticalVelocity = Animator::Hash("VerticalVelocity");
inline const int IsMoving = Animator::Hash("IsMoving");
inline const int Sneak = Animator::Hash("Sneak");
inline const int Attack = Animator::Hash("Attack");
inline const int Aiming = Animator::Hash("Aiming");
inline const int UseTool = Animator::Hash("UseTool");
inline const int IsSwim = Animator::Hash("IsSwim");
inline const int SwimSpeed = Animator::Hash("SwimSpeed");
inline const int Dead = Animator::Hash("Dead");
inline const int ClimbSpeed = Animator::Hash("ClimbSpeed");
inline const int Climbing = Animator::Hash("Climbing");
inline const int ClimbingOn = Animator::Hash("ClimbingOn");
inline const int Knocked = Animator::Hash("Knocked");
inline const int FirstPerson = Animator::Hash("FirstPerson");

} // namespace AnimationKeys

namespace ResourceLinks {
constexpr const char* WORLD_MAP = "WorldMap";
} // namespace ResourceLinks
