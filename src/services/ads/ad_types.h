#pragma once

#include "engine/data/enums.h"

/// The states of an ad.
ENUM(EAdState, None, Preload, Fail, FailToPlay, Loaded, Open, Close, Complete, Clicked, Forbidden, Expire)
ENUM(EAdType, Banner, Interstitial, Video)
