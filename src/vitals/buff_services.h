// Starts and ends buffs of which an owner can only have one at a time.
#pragma once

#include "engine/container/service.h"
#include "model/buff.h"
#include "model/buff_action.h"
#include "vitals/buff_model.h"

struct IApplyOrRemoveBuffService : Interface {
    /// Does nothing if the owner has a buff of that name, or is about to get one. In that case `createBuff` is not
    /// called.
    virtual void TryApplyBuff(Uid owner, const std::string& buffName,
                              const std::function<std::shared_ptr<BuffModel>()>& createBuff) = 0;
    virtual void TryRemoveBuff(Uid owner, const std::string& buffName) = 0;
};

struct IChangeHealthBuffFactory : Interface {
    /// Creates a buff that multiplies all changes of the subject's health, and all losses of its active maximum.
    /// `applied` may be empty; its argument is the subject.
    virtual std::shared_ptr<BuffModel> Create(Uid subjectUid, const std::string& buffName, float multiplier,
                                              float duration, std::function<void(Uid)> applied) = 0;
};

class ApplyOrRemoveBuffService final : public Implements<IApplyOrRemoveBuffService> {
public:
    ApplyOrRemoveBuffService(BuffContext& buffs, BuffActionContext& actions);
    void TryApplyBuff(Uid owner, const std::string& buffName,
                      const std::function<std::shared_ptr<BuffModel>()>& createBuff) override;
    void TryRemoveBuff(Uid owner, const std::string& buffName) override;

private:
    /// Returns an active buff that no command is about to end, or null.
    BuffEntity* Find(Uid owner, const std::string& buffName) const;
    bool IsStarting(Uid owner, const std::string& buffName) const;

    BuffContext& buff_;
    BuffActionContext& buffAction_;
    Group<BuffActionEntity> starts_, removals_;
};
