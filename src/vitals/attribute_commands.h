// To change an attribute, use one of these commands. All changes of one attribute in a frame are added up.
#pragma once

#include "model/attribute_action.h"

namespace AttributeActionExtensions {

// The call only stores the delta in a new entity. Health itself changes when a system carries the
// command out, so a value read right after the call is still the old one. A negative delta hurts
// and a positive one heals.
inline void ChangeHealth(AttributeActionContext& context, Uid target, float delta) {
    // Each call makes an entity of its own, so a second call in the same frame does not overwrite
    // the first: -10 and -5 together take 15.
    context.CreateEntity().AddChangeHealth(target, delta);
}
// Moves the active maximum and leaves the permanent one alone. Buffs that end by copying the
// permanent maximum back, such as `MaxHealthChangeBuffModel`, wipe out what was changed here.
inline void ChangeActiveMaxHealth(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeActiveMaxHealth(target, delta);
}
inline void ChangeHunger(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeHunger(target, delta);
}
inline void ChangeActiveMaxHunger(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeActiveMaxHunger(target, delta);
}
inline void ChangeThirst(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeThirst(target, delta);
}
inline void ChangeActiveMaxThirst(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeActiveMaxThirst(target, delta);
}
inline void ChangeStamina(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeStamina(target, delta);
}
inline void ChangeActiveMaxStamina(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeActiveMaxStamina(target, delta);
}
inline void ChangeStrength(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeStrength(target, delta);
}
inline void ChangeActiveMaxStrength(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeActiveMaxStrength(target, delta);
}
// Oxygen, like experience and level, has no command here for an active maximum.
inline void ChangeOxygen(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeOxygen(target, delta);
}
inline void ChangeArmor(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeArmor(target, delta);
}
inline void ChangeActiveMaxArmor(AttributeActionContext& context, Uid target, float delta) {
    context.CreateEntity().AddChangeActiveMaxArmor(target, delta);
}
// `delta` is an `int`, so a fractional argument is cut off when it is converted: 0.9 adds nothing.
inline void ChangeExperience(AttributeActionContext& context, Uid target, int delta) {
    context.CreateEntity().AddChangeExperience(target, delta);
}
inline void ChangeLevel(AttributeActionContext& context, Uid target, int delta) {
    context.CreateEntity().AddChangeLevel(target, delta);
}

} // namespace AttributeActionExtensions
