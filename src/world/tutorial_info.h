// A player's progress in a tutorial.
#pragma once

#include "engine/data/fields.h"
#include "engine/interface.h"

struct TutorialInfo {
    std::string Type;           // of the tutorial
    int CompletedStepIndex = 0; // of the last completed step
    bool Completed = false;
    std::optional<std::string> Data; // more data, if the tutorial needs any
    FIELDS(TutorialInfo, Type, CompletedStepIndex, Completed, Data)
};

/// Saves one `TutorialInfo` for each type.
struct ITutorialPersistenceManager : Interface {
    virtual void SaveTutorialInfo(const TutorialInfo& info) = 0;
    virtual std::optional<TutorialInfo> LoadTutorialInfoByType(const std::string& type) = 0;
    /// The last completed step, or −1.
    int LoadTutorialStepByType(const std::string& type) {
        auto info = LoadTutorialInfoByType(type);
        return info ? info->CompletedStepIndex : -1;
    }
};

/// Something that behaves differently while a tutorial runs.
struct ITutorialRelatedObject : Interface {
    virtual void HandleStartTutorial() = 0;
    virtual void HandleCompleteTutorial() = 0;
};
