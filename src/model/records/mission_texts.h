// What missions, quests and their steps are called, in every language.
#pragma once

#include "engine/input/input.h"
#include "model/records/mission_types.h"
#include "model/tables/rows.h"

struct QuestStepLocalizationValue {
    std::string lang, title;
    std::string atDesk; // names keys where the title names fingers
    FIELDS(QuestStepLocalizationValue, (lang, Key()), title, atDesk)
};
struct QuestStepLocalization {
    int index = 0;
    std::vector<QuestStepLocalizationValue> values;
    FIELDS(QuestStepLocalization, (index, Key()), values)
};

struct QuestLocalizationValue {
    std::string lang, title;
    FIELDS(QuestLocalizationValue, (lang, Key()), title)
};
struct QuestLocalization {
    int index = 0;
    std::vector<QuestLocalizationValue> values;
    std::vector<QuestStepLocalization> steps;
    FIELDS(QuestLocalization, (index, Key()), values, steps)
};

struct MissionLocalizationValue {
    std::string lang, title, description;
    std::string ending; // what its last panel says, if it is more than a mission that is completed
    FIELDS(MissionLocalizationValue, (lang, Key()), title, description, ending)
};
struct MissionLocalization {
    EMissionId missionId{};
    std::vector<MissionLocalizationValue> values;
    std::vector<QuestLocalization> quests;
    FIELDS(MissionLocalization, (missionId, Key()), values, quests)
};

/// All give null for what has no texts.
class IMissionLocalizationBase {
public:
    virtual ~IMissionLocalizationBase() = default;
    virtual const MissionLocalization* GetMission(EMissionId missionId) const = 0;
    virtual const QuestLocalization* GetQuest(EMissionId missionId, int questIndex) const = 0;
    virtual const QuestStepLocalization* GetQuestStep(EMissionId missionId, int questIndex,
                                                      int questStepIndex) const = 0;
};

// Texts in the player's language, as the mission localiser hands them out.

struct MissionInfo {
    std::string Title, Description, Ending;
    static MissionInfo Null() { return {"[no mission title]", "[no mission description]", {}}; }
};
struct QuestInfo {
    std::string Title;
    static QuestInfo Null() { return {"[no quest title]"}; }
};
struct QuestStepInfo {
    std::string Title;
    std::string AtDesk; // the same for who plays with keys, where it differs

    std::string For(const Input& input) const {
        return input.IsAtDesk() && !AtDesk.empty() ? input.Spell(AtDesk) : Title;
    }
    static QuestStepInfo Null() { return {"[no quest step title]", {}}; }
};
