// A copy of the player's game that is kept elsewhere.
#pragma once

#include "engine/interface.h"

/// Shows its own messages. Its actions take time, and their callbacks run only if they succeed.
struct ICloudPersistenceService : Interface {
    virtual bool Authenticated() const = 0;
    virtual void Authenticate(std::function<void()> onAuthenticated) = 0;
    virtual void CheckSavedGames(std::function<void()> onSuccess) = 0;
    virtual void SaveGame() = 0;
    virtual void ShowCloudSaveFile() = 0;
    virtual void RestoreSavingsFromFile() = 0;
    virtual void DeleteSaveFile(std::function<void()> onSuccess) = 0;
};
