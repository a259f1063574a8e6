// A copy of the player's game in the cloud.
#pragma once

#include "engine/interface.h"

/// Shows messages by itself. Its actions take time, and a callback runs only if its action succeeds.
struct ICloudPersistenceService : Interface {
    virtual bool Authenticated() const = 0;
    virtual void Authenticate(std::function<void()> onAuthenticated) = 0;
    virtual void CheckSavedGames(std::function<void()> onSuccess) = 0;
    virtual void SaveGame() = 0;
    virtual void ShowCloudSaveFile() = 0;
    virtual void RestoreSavingsFromFile() = 0;
    virtual void DeleteSaveFile(std::function<void()> onSuccess) = 0;
};
