// Missions and quests that the player knows of, as entities. What is authored stands in mission_graph.h.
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
/// One at most runs at a time. Null if there is none.
MissionEntity* GetRunningMission(MissionContext& missions);

} // namespace MissionExtensions

namespace QuestExtensions {

QuestEntity& CreateQuest(QuestContext& quests, int index, EMissionId missionId);
std::vector<QuestEntity*> GetQuestByMissionId(const QuestContext& quests, EMissionId missionId);
/// Both null if there is none.
QuestEntity* GetQuestByIndex(const QuestContext& quests, EMissionId missionId, int index);
QuestEntity* GetFirstRunningQuest(QuestContext& quests);
/// Also from what was marked in this frame.
void RemoveMarkers(GameContext& game, Uid quest);

} // namespace QuestExtensions
