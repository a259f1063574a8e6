// How markers on the screen behave.
#pragma once

#include "engine/data/enums.h"

ENUM(EMarkerVisibilityType, AlwaysOnScreen, HideOverScreen, ShowClosestInFocusHideOverScreen)
ENUM(EInteractableType, Container, Station)
