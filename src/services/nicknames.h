// Names for other players. Each is used only once.
#pragma once

#include "engine/data/fields.h"

struct NicknamesVo {
    std::vector<std::string> names;
    FIELDS(NicknamesVo, names)
};

class INicknameDao {
public:
    virtual ~INicknameDao() = default;
    virtual NicknamesVo GetAllNicknames() = 0;
};

class INicknameService {
public:
    virtual ~INicknameService() = default;
    /// Empty if all names have been used.
    virtual std::string GetRandomNickname() = 0;
};
