// Finds the highest identity in the saves, so that new entities get higher ones.
#pragma once

#include "engine/data/fields.h"
#include "engine/files/files.h"

/// Returns the highest identity in a state, or 0.
uint32_t HighestUid(const void* state, const TypeInfo& type);
/// Returns the highest identity in all readable saves of the data folder, or 0.
uint32_t HighestSavedUid(IFiles& files);
