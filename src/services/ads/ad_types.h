#pragma once

#include "engine/data/enums.h"

/// What an ad goes through.
ENUM(EAdState, None, Preload, Fail, FailToPlay, Loaded, Open, Close, Complete, Clicked, Forbidden, Expire)
ENUM(EAdType, Banner, Interstitial, Video)
