// The parameters of the characters' animators.
#pragma once

#include "engine/animation/animator.h"

namespace AnimationKeys {

// The string decides the number, not the name of the constant: a constant can be renamed freely,
// but a changed string means another parameter. `inline` gives the program one copy of each,
// however many files include the header, and users need not hash the string again.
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
inline const int Carries = Animator::Hash("Carries");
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

namespace ZombieAnimationKeys {

// Only `Attack` is in both lists; the other zombie parameters have no counterpart of the same name
// above.
inline const int Walk = Animator::Hash("Walk");
inline const int Die = Animator::Hash("Die");
inline const int DieState = Animator::Hash("DieState");
inline const int Impact = Animator::Hash("Impact");
inline const int ImpactState = Animator::Hash("ImpactState");
// The same string as `AnimationKeys::Attack`, so the same number. The namespaces keep the names
// apart, not the values.
inline const int Attack = Animator::Hash("Attack");
inline const int AttackState = Animator::Hash("AttackState");
inline const int AttackType = Animator::Hash("AttackType");
inline const int NearDeath = Animator::Hash("NearDeath");
inline const int Feign = Animator::Hash("Feign");
inline const int Hunts = Animator::Hash("Hunts");
inline const int Speed = Animator::Hash("Speed");

} // namespace ZombieAnimationKeys
