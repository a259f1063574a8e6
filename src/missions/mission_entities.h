// The missions and quests that the player has discovered, as entities. Their content is in mission_graph.h.
#pragma once

#include "model/records/mission_types.h"
#include "model/records/quest_types.h"
#include "model/uid.h"

class GameContext;
class MissionCompletedContext;
class MissionCompletedEntity;
class MissionContext;
class MissionEntity;
class QuestContext;
class QuestEntity;

namespace MissionExtensions {

MissionEntity& CreateMission(MissionContext& missions, EMissionId missionId);
MissionCompletedEntity& CreateCompletedMission(MissionCompletedContext& completed, EMissionId missionId);
/// Returns the running mission, or null. Only one can run at a time.
MissionEntity* GetRunningMission(MissionContext& missions);

} // namespace MissionExtensions

namespace QuestExtensions {

QuestEntity& CreateQuest(QuestContext& quests, int index, EMissionId missionId);
std::vector<QuestEntity*> GetQuestByMissionId(const QuestContext& quests, EMissionId missionId);
/// These return null if there is none.
QuestEntity* GetQuestByIndex(const QuestContext& quests, EMissionId missionId, int index);
QuestEntity* GetFirstRunningQuest(QuestContext& quests);
/// Also removes markers that were added in this frame.
void RemoveMarkers(GameContext& game, Uid quest);

} // namespace QuestExtensions
