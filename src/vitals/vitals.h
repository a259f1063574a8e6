// Describes attributes and their commands as types, so that one template can handle several of them.
#pragma once

#include "model/attribute.h"
#include "model/attribute_action.h"

/// A vital has a value, an active maximum, which is what it can reach today, and a permanent maximum.
#define VITAL(Name, name)                                                                                              \
    struct Name##Vital {                                                                                               \
        using Component = Name##Component;                                                                             \
        static bool IsOf(const AttributeEntity& e) {                                                                   \
            return e.has##Name() && e.hasActiveMax##Name() && e.hasPermanentMax##Name();                               \
        }                                                                                                              \
        static float Value(const AttributeEntity& e) { return e.name(); }                                              \
        static void Value(AttributeEntity& e, float value) { e.Replace##Name(value); }                                 \
        static float ActiveMax(const AttributeEntity& e) { return e.activeMax##Name(); }                               \
        static void ActiveMax(AttributeEntity& e, float value) { e.ReplaceActiveMax##Name(value); }                    \
        static float PermanentMax(const AttributeEntity& e) { return e.permanentMax##Name(); }                         \
        static void PermanentMax(AttributeEntity& e, float value) { e.ReplacePermanentMax##Name(value); }              \
        /** Sets the value and the maxima. */                                                                          \
        static void All(AttributeEntity& e, float value) {                                                             \
            Value(e, value), ActiveMax(e, value), PermanentMax(e, value);                                              \
        }                                                                                                              \
    };
VITAL(Health, health)
VITAL(Hunger, hunger)
VITAL(Thirst, thirst)
VITAL(Stamina, stamina)
VITAL(Strength, strength)
VITAL(Oxygen, oxygen)
VITAL(Armor, armor)
VITAL(Vitality, vitality)
#undef VITAL

/// A command with a target and a delta.
#define CHANGE(Name)                                                                                                   \
    struct Name##Change {                                                                                              \
        static constexpr auto* Command = &AttributeActionMatcher::Change##Name;                                        \
        static const auto& Of(const AttributeActionEntity& e) { return e.change##Name(); }                             \
        static void Add(AttributeActionEntity& e, Uid target, auto delta) { e.AddChange##Name(target, delta); }        \
    };
CHANGE(Health)
CHANGE(ActiveMaxHealth)
CHANGE(Hunger)
CHANGE(ActiveMaxHunger)
CHANGE(Thirst)
CHANGE(ActiveMaxThirst)
CHANGE(Stamina)
CHANGE(ActiveMaxStamina)
CHANGE(Strength)
CHANGE(ActiveMaxStrength)
CHANGE(Oxygen)
CHANGE(Armor)
CHANGE(ActiveMaxArmor)
CHANGE(Experience)
CHANGE(Fuel)
CHANGE(PerkPoints)
CHANGE(Coins)          // also has a source, so `Add` does not fit
CHANGE(SurvivalPoints) // has a source too
#undef CHANGE
