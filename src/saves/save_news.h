// What the player should know of what was saved.
#pragma once

#include "engine/files/preferences.h"

/// Keeps each text until somebody can show it. Two short lines have room on the screen.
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
