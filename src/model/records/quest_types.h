/*
 * Tracks how far a quest and its scenes have advanced.
 */
#pragma once

#include "engine/data/enums.h"
#include "engine/data/fields.h"

ENUM(EQuestStatus, Created, Stopped, Running, Completed)

struct QuestProgress {
    int CurrentValue = 0, TotalValue = 0;

    // Needs a total other than zero, so check `Empty` first. Not clamped: 5 of 4 gives 1.25.
    float Value() const { return static_cast<float>(CurrentValue) / static_cast<float>(TotalValue); }
    // Also true for an empty progress, as 0 >= 0.
    bool Max() const { return CurrentValue >= TotalValue; }
    bool Empty() const { return TotalValue == 0; }
    int RemainValue() const { return TotalValue - CurrentValue; }
    FIELDS(QuestProgress, CurrentValue, TotalValue)
};

/// The progress of the short scene after a step.
struct QuestScene {
    int StepIndex = 0, ActionsDone = 0;
    FIELDS(QuestScene, StepIndex, ActionsDone)
};
