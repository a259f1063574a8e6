#pragma once

#include "engine/data/enums.h"

/// The members are in `mission_id.h`, because new ones are added often.
ENUM_ELSEWHERE(EMissionId)
ENUM(EMissionType, Tutorial, Story, Side)
ENUM(EMissionStatus, Created, Stopped, Running, Completed)
