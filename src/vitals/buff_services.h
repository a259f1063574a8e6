// Starting and ending buffs of which their owner has one at a time.
#pragma once

#include "engine/container/service.h"
#include "model/buff.h"
#include "model/buff_action.h"
#include "vitals/buff_model.h"

class IApplyOrRemoveBuffService {
public:
    virtual ~IApplyOrRemoveBuffService() = default;
    /// Nothing happens while the owner has a buff of that name, or is about to have one; `createBuff` is not called
    /// then.
    virtual void TryApplyBuff(Uid owner, const std::string& buffName,
                              const std::function<std::shared_ptr<BuffModel>()>& createBuff) = 0;
    virtual void TryRemoveBuff(Uid owner, const std::string& buffName) = 0;
};

class IChangeHealthBuffFactory {
public:
    virtual ~IChangeHealthBuffFactory() = default;
    /// Whatever hurts or heals the subject, or wears it out, counts by the multiplier while the buff lives. `applied`
    /// may be empty and is told the subject.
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
    /// One that lives and that no command is about to end.
    BuffEntity* Find(Uid owner, const std::string& buffName) const;
    bool IsStarting(Uid owner, const std::string& buffName) const;

    BuffContext& buff_;
    BuffActionContext& buffAction_;
    Group<BuffActionEntity> starts_, removals_;
};
