/*
 * Keeps the latest record of each tutorial under its type, either in the preferences or only in
 * memory. Loading a type that has no record gives an empty optional.
 */
#pragma once

#include "engine/container/service.h"
#include "engine/files/player_prefs.h"
#include "engine/time/separate_thread_executor.h"
#include "world/tutorial_info.h"

/// Keeps the records in the player's preferences, as JSON.
class TutorialPersistenceManager final : public Implements<ITutorialPersistenceManager> {
public:
    TutorialPersistenceManager(ISeparateThreadExecutor<std::string>& threadExecutor, IPlayerPrefsManager& playerPrefs)
        : threadExecutor_(threadExecutor), playerPrefs_(playerPrefs) {}
    void SaveTutorialInfo(const TutorialInfo& info) override;
    std::optional<TutorialInfo> LoadTutorialInfoByType(const std::string& type) override;

private:
    ISeparateThreadExecutor<std::string>& threadExecutor_;
    IPlayerPrefsManager& playerPrefs_;
    // Counts the saves of all types together. The numbers within one type still rise, which is
    // enough, as they are compared only there.
    int saves_ = 0;
    std::map<std::string, int> stored_; // for each type, the number of the save that is stored
};

// Holds the records as plain copies, so a save can be loaded at once, but they are gone with the
// object.
class InMemoryTutorialPersistenceManager final : public Implements<ITutorialPersistenceManager> {
public:
    void SaveTutorialInfo(const TutorialInfo& info) override { infos_[info.Type] = info; }
    std::optional<TutorialInfo> LoadTutorialInfoByType(const std::string& type) override {
        auto found = infos_.find(type);
        return found == infos_.end() ? std::nullopt : std::optional(found->second);
    }

private:
    std::map<std::string, TutorialInfo> infos_;
};
