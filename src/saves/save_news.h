// Messages for the player about saves.
#pragma once

#include "engine/files/preferences.h"

/// Keeps each message until it can be shown. Two short lines fit on the screen.
class SaveNews final {
public:
    void Construct(IPreferences* preferences) {
        if (preferences && !preferences->Trouble().empty()) Add(preferences->Trouble());
    }
    void Add(std::string text) { texts_.push_back(std::move(text)); }
    std::vector<std::string> Take() { return std::exchange(texts_, {}); }

private:
    std::vector<std::string> texts_;
};
