/*
 * Creates the entities that hold the progress of missions and quests, and finds them again by
 * mission, index or status. A create function attaches the uid and the starting components before
 * it returns, so the caller can use the entity at once. A lookup that finds nothing returns null
 * or an empty list.
 */
#include "missions/mission_entities.h"

#include "model/components/marker_info.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_completed.h"
#include "model/quest.h"
#include "model/systems/uid_generator.h"

// --- missions ---

MissionEntity& MissionExtensions::CreateMission(MissionContext& missions, EMissionId missionId) {
    MissionEntity& mission = missions.CreateEntity();
    mission.AddUid(UidGenerator::Next());
    mission.AddMissionStatus(EMissionStatus::Created);
    mission.AddMissionId(missionId);
    return mission;
}

MissionCompletedEntity& MissionExtensions::CreateCompletedMission(MissionCompletedContext& completed,
                                                                  EMissionId missionId) {
    MissionCompletedEntity& mission = completed.CreateEntity();
    mission.AddUid(UidGenerator::Next());
    mission.AddMissionId(missionId);
    return mission;
}

MissionEntity* MissionExtensions::GetRunningMission(MissionContext& missions) {
    static const auto there = MissionMatcher::AllOf(MissionMatcher::MissionId()).NoneOf(MissionMatcher::Destroyed());
    // While one mission replaces another, both can have the status Running for a short time. Then
    // the first one in the group is returned.
    for (MissionEntity* mission : missions.GetGroup(there))
        if (mission->missionStatus() == EMissionStatus::Running) return mission;
    return nullptr;
}

// --- quests ---

QuestEntity& QuestExtensions::CreateQuest(QuestContext& quests, int index, EMissionId missionId) {
    QuestEntity& quest = quests.CreateEntity();
    quest.AddUid(UidGenerator::Next());
    quest.AddIndex(index);
    quest.AddInMission(missionId);
    quest.AddQuestStatus(EQuestStatus::Created);
    quest.AddQuestParams({});
    // Steps count from 0, as MissionGraphBase::CheckSteps expects, so -1 matches no step of the
    // graph.
    quest.AddQuestStep(-1);
    return quest;
}

std::vector<QuestEntity*> QuestExtensions::GetQuestByMissionId(const QuestContext& quests, EMissionId missionId) {
    std::vector<QuestEntity*> ofMission;
    for (QuestEntity* quest : quests.GetEntitiesWithInMission(missionId)) ofMission.push_back(quest);
    return ofMission;
}

QuestEntity* QuestExtensions::GetQuestByIndex(const QuestContext& quests, EMissionId missionId, int index) {
    for (QuestEntity* quest : quests.GetEntitiesWithInMission(missionId))
        if (quest->index() == index) return quest;
    return nullptr;
}

QuestEntity* QuestExtensions::GetFirstRunningQuest(QuestContext& quests) {
    // The search covers the quests of all missions, so the caller reads inMission() to learn whose
    // quest it got.
    for (QuestEntity* quest :
         quests.GetGroup(QuestMatcher::AllOf(QuestMatcher::QuestStatus()).NoneOf(QuestMatcher::Destroyed())))
        if (quest->questStatus() == EQuestStatus::Running) return quest;
    return nullptr;
}

void QuestExtensions::RemoveMarkers(GameContext& game, Uid quest) {
    // RemoveMarked() takes the entity out of this group, so the loop walks the list from
    // GetEntities() and not the group itself.
    for (GameEntity* marked : game.GetGroup(GameMatcher::Marked()).GetEntities())
        if (marked->marked().Info.QuestUid == quest) marked->RemoveMarked();
}
