// Ways to pay for something.
#pragma once

#include "engine/data/enums.h"

ENUM(CompleteActionSourceType, Ads, Coins, Keys, SurvivalPoints)
ENUM(ECurrency, Coins, SurvivalPoints)
