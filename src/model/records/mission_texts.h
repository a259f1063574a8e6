// The texts of missions, quests and steps, in all languages.
#pragma once

#include "engine/input/input.h"
#include "engine/interface.h"
#include "model/records/mission_types.h"
#include "model/tables/rows.h"

struct QuestStepLocalizationValue {
    std::string lang, title;
    std::string atDesk; // title for players with a keyboard, if `title` tells them to touch something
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
    std::string ending; // text of the last panel; empty for the usual one
    FIELDS(MissionLocalizationValue, (lang, Key()), title, description, ending)
};
struct MissionLocalization {
    EMissionId missionId{};
    std::vector<MissionLocalizationValue> values;
    std::vector<QuestLocalization> quests;
    FIELDS(MissionLocalization, (missionId, Key()), values, quests)
};

/// All functions return null if there are no texts.
struct IMissionLocalizationBase : Interface {
    virtual const MissionLocalization* GetMission(EMissionId missionId) const = 0;
    virtual const QuestLocalization* GetQuest(EMissionId missionId, int questIndex) const = 0;
    virtual const QuestStepLocalization* GetQuestStep(EMissionId missionId, int questIndex,
                                                      int questStepIndex) const = 0;
};

// Texts in the player's language. The mission localiser returns them.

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
    std::string AtDesk; // title for players with a keyboard, if it differs

    std::string For(const Input& input) const {
        return input.IsAtDesk() && !AtDesk.empty() ? input.Spell(AtDesk) : Title;
    }
    static QuestStepInfo Null() { return {"[no quest step title]", {}}; }
};
