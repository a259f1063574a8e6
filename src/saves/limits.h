// What no game reaches. A save that says more was touched by somebody, and the match would drown in it.
#pragma once

#include "engine/data/fields.h"

/// Visits a value and all that is in it, each with the name of its field.
void EachValue(void* value, const TypeInfo& type,
               const std::function<void(std::string_view field, void* value, const TypeInfo& type)>& visit,
               std::string_view field = "");

/// No game numbers its things that far. A higher identity would leave none for what is new.
constexpr uint32_t HighestIdentity = 1u << 31;
/// What is new is numbered above all that is there, but not above what somebody else has put up here: it would soon
/// pass the highest.
constexpr uint32_t HighestCounted = HighestIdentity / 2;
/// Whether one of those that a state has once, as the player, has or names a higher one. Then the state is damaged.
bool HasLostPlayer(const void* state, const TypeInfo& type);

/// Clamps numbers and leaves out what is too much, with a line in the log for each field. What has or names too high an
/// identity is emptied, and so left out too.
void KeepInLimits(void* state, const TypeInfo& type);

/// Moves the ends of all that is under way, and keeps them before `latest`. In unix seconds.
void MoveTimes(void* state, const TypeInfo& type, int64_t seconds, int64_t latest);
