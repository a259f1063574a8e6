/*
 * Turns tutorial records into JSON through the thread executor and stores them in the preferences,
 * one key per type. Loading reads the preferences directly, so it does not see a save whose JSON
 * is still being made.
 */
#include "missions/tutorial/tutorial_persistence.h"

static std::string KeyOf(const std::string& type) { return "Tut - " + type; }

void TutorialPersistenceManager::SaveTutorialInfo(const TutorialInfo& info) {
    threadExecutor_.Execute([info] { return ToJson(info).Dump(); },
                            [this, type = info.Type, save = ++saves_](const std::string& json) {
                                // If saves 1 and 2 of a type finish in reverse, stored_ is already
                                // 2 when 1 arrives, and 1 < 2 drops the older record.
                                if (save < stored_[type]) return; // a later save was faster
                                stored_[type] = save;
                                playerPrefs_.SetValue(KeyOf(type), json);
                                playerPrefs_.Save();
                            });
}

std::optional<TutorialInfo> TutorialPersistenceManager::LoadTutorialInfoByType(const std::string& type) {
    if (!playerPrefs_.HasKey(KeyOf(type))) return {};
    return FromJson<TutorialInfo>(Json::Parse(playerPrefs_.GetValue<std::string>(KeyOf(type))), KeyOf(type), false);
}
