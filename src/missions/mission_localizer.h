// The texts of missions, quests and steps for the player.
#pragma once

#include "model/records/mission_texts.h"

class QuestEntity;
class QuestInfoNode;
class QuestStepNode;

/// A missing text is replaced by "[no quest title]" or similar.
class IMissionLocalizer {
public:
    virtual ~IMissionLocalizer() = default;
    virtual MissionInfo GetMissionInfo(EMissionId missionId) const = 0;
    virtual QuestInfo GetQuestInfo(const QuestInfoNode& quest) const = 0;
    virtual QuestInfo GetQuestInfo(const QuestEntity& quest) const = 0;
    virtual QuestStepInfo GetStepTitle(const QuestStepNode& step) const = 0;
    virtual bool HasStepTitle(const QuestStepNode& step) const = 0;
};

/// Finds the steps of a quest.
class IQuestNodeResolver {
public:
    virtual ~IQuestNodeResolver() = default;
    /// Null if no quest leads to the step.
    virtual QuestInfoNode* ResolveQuest(const QuestStepNode& step) const = 0;
    virtual std::vector<QuestStepNode*> ResolveSteps(const QuestInfoNode& quest) const = 0;
};
