/*
 * Separates normal play and swimming from the four placement modes.
 */
#pragma once

#include "engine/data/enums.h"

ENUM(GameMode, Game, Placement, PreEditPlacement, EditPlacement, PreviewPlacement, Swimming)
