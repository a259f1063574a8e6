#pragma once

#include "engine/data/enums.h"

/// The members stand in `mission_id.h`, since they grow often.
ENUM_ELSEWHERE(EMissionId)
ENUM(EMissionType, Tutorial, Story, Side)
ENUM(EMissionStatus, Created, Stopped, Running, Completed)
