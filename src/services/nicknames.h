// Names for other players, each given once.
#pragma once

#include "engine/container/service.h"
#include "engine/data/fields.h"
#include "engine/math/random.h"

struct NicknamesVo {
    std::vector<std::string> names;
    FIELDS(NicknamesVo, names)
};

class INicknameDao {
public:
    virtual ~INicknameDao() = default;
    virtual NicknamesVo GetAllNicknames() = 0;
};

/// No nicknames are stored.
class LocalStorageNicknameDao final : public Implements<INicknameDao> {
public:
    NicknamesVo GetAllNicknames() override { return {}; }
};

class INicknameService {
public:
    virtual ~INicknameService() = default;
    /// Empty once all are given.
    virtual std::string GetRandomNickname() = 0;
};

class NicknameService final : public Implements<INicknameService, IInitializable, IDisposable> {
public:
    void Initialize() override;
    std::string GetRandomNickname() override;
    /// All can be given again.
    void Dispose() override { left_ = names_; }

private:
    INicknameDao& nicknameDao_ = Need();
    IRandomProvider& random_ = Need();
    std::vector<std::string> names_, left_;
};
