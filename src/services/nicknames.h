// Names for other players. Each is used only once.
#pragma once

#include "engine/data/fields.h"
#include "engine/interface.h"

struct NicknamesVo {
    std::vector<std::string> names;
    FIELDS(NicknamesVo, names)
};

struct INicknameDao : Interface {
    virtual NicknamesVo GetAllNicknames() = 0;
};

struct INicknameService : Interface {
    /// Empty if all names have been used.
    virtual std::string GetRandomNickname() = 0;
};
