// The texts of missions, quests and steps for the player.
#pragma once

#include "engine/interface.h"
#include "model/records/mission_texts.h"

class QuestEntity;
class QuestInfoNode;
class QuestStepNode;

/// A missing text is replaced by "[no quest title]" or similar.
struct IMissionLocalizer : Interface {
    virtual MissionInfo GetMissionInfo(EMissionId missionId) const = 0;
    virtual QuestInfo GetQuestInfo(const QuestInfoNode& quest) const = 0;
    virtual QuestInfo GetQuestInfo(const QuestEntity& quest) const = 0;
    virtual QuestStepInfo GetStepTitle(const QuestStepNode& step) const = 0;
    virtual bool HasStepTitle(const QuestStepNode& step) const = 0;
};

/// Finds the steps of a quest.
struct IQuestNodeResolver : Interface {
    /// Null if no quest leads to the step.
    virtual QuestInfoNode* ResolveQuest(const QuestStepNode& step) const = 0;
    virtual std::vector<QuestStepNode*> ResolveSteps(const QuestInfoNode& quest) const = 0;
};
