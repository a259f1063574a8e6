// Missions, quests and steps as the player reads them.
#pragma once

#include "model/records/mission_texts.h"

class QuestEntity;
class QuestInfoNode;
class QuestStepNode;

/// What has no text reads "[no quest title]" or the like.
class IMissionLocalizer {
public:
    virtual ~IMissionLocalizer() = default;
    virtual MissionInfo GetMissionInfo(EMissionId missionId) const = 0;
    virtual QuestInfo GetQuestInfo(const QuestInfoNode& quest) const = 0;
    virtual QuestInfo GetQuestInfo(const QuestEntity& quest) const = 0;
    virtual QuestStepInfo GetStepTitle(const QuestStepNode& step) const = 0;
    virtual bool HasStepTitle(const QuestStepNode& step) const = 0;
};

/// Which steps a quest consists of.
class IQuestNodeResolver {
public:
    virtual ~IQuestNodeResolver() = default;
    /// None for a step that no quest leads to.
    virtual QuestInfoNode* ResolveQuest(const QuestStepNode& step) const = 0;
    virtual std::vector<QuestStepNode*> ResolveSteps(const QuestInfoNode& quest) const = 0;
};
