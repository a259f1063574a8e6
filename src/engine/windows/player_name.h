// How a player types a name.
#pragma once

#include "engine/data/fields.h"
#include "engine/streams/stream.h"

struct PlayerNameSettings {
    int PlayerNameMaxCharactersCount = 0;
    FIELDS(PlayerNameSettings, (PlayerNameMaxCharactersCount, Required()))
};

/// A keyboard that the platform brings up.
class IKeyboardInput {
public:
    virtual ~IKeyboardInput() = default;
    virtual const Stream<std::string>& Done() const = 0;
    virtual void OpenChooseUsername(const std::string& text) = 0;
};
