// Names for other players, each given once.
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
    /// Empty once all are given.
    virtual std::string GetRandomNickname() = 0;
};
