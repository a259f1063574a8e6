// Limits that no real game reaches. A save beyond them was changed by somebody, and could make the match unplayable.
#pragma once

#include "engine/data/fields.h"

/// Visits a value and everything inside it, together with the names of the fields.
void EachValue(void* value, const TypeInfo& type,
               const std::function<void(std::string_view field, void* value, const TypeInfo& type)>& visit,
               std::string_view field = "");

/// No real game has so many entities. Higher identities would leave no numbers for new entities.
constexpr uint32_t HighestIdentity = 1u << 31;
/// New entities are numbered after the highest identity in the saves. Identities above this limit are ignored, because
/// new numbers would soon run out.
constexpr uint32_t HighestCounted = HighestIdentity / 2;
/// Whether something that exists only once, such as the player, has or refers to an identity above `HighestIdentity`.
/// Then the state is damaged.
bool HasLostPlayer(const void* state, const TypeInfo& type);

/// Limits numbers and lists, and logs each changed field. Objects whose identity is above `HighestIdentity`, or that
/// refer to such an identity, are emptied, so that no entities are created from them.
void KeepInLimits(void* state, const TypeInfo& type);

/// Moves all end times by `seconds`, and to `latest` at most. Times are in unix seconds.
void MoveTimes(void* state, const TypeInfo& type, int64_t seconds, int64_t latest);
