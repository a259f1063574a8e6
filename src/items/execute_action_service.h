// Things that happen once the player has paid for them.
#pragma once

#include "engine/container/service.h"
#include "model/signals/execute_action.h"

class ITransactionBase;
class SignalContext;

/// Asks the player. Which service somebody gets decides what can be paid with.
class IExecuteActionService {
public:
    virtual ~IExecuteActionService() = default;
    /// The action runs after payment, perhaps frames later, and is told how the player paid. It never runs otherwise.
    virtual void Execute(const std::string& message, int coinsPrice, const std::string& adPlace,
                         PaidAction executeAction, EIapSourceType iapSourceType) = 0;
};

class AExecuteActionService : public Implements<IExecuteActionService> {
public:
    explicit AExecuteActionService(SignalContext& signals) : signal_(signals) {}

protected:
    SignalContext& signal_;
};

class ExecuteActionForCoinsService final : public AExecuteActionService {
public:
    using AExecuteActionService::AExecuteActionService;
    void Execute(const std::string& message, int coinsPrice, const std::string& adPlace, PaidAction executeAction,
                 EIapSourceType iapSourceType) override;
};
class ExecuteActionForAdsService final : public AExecuteActionService {
public:
    using AExecuteActionService::AExecuteActionService;
    void Execute(const std::string& message, int coinsPrice, const std::string& adPlace, PaidAction executeAction,
                 EIapSourceType iapSourceType) override;
};
class ExecuteActionForAdOrCoinsService final : public AExecuteActionService {
public:
    using AExecuteActionService::AExecuteActionService;
    void Execute(const std::string& message, int coinsPrice, const std::string& adPlace, PaidAction executeAction,
                 EIapSourceType iapSourceType) override;
};
/// Takes the price as a number of keys.
class ExecuteActionForKeysService final : public AExecuteActionService {
public:
    using AExecuteActionService::AExecuteActionService;
    void Execute(const std::string& message, int coinsPrice, const std::string& adPlace, PaidAction executeAction,
                 EIapSourceType iapSourceType) override;
};
class ExecuteActionForSurvivalPointsService final : public AExecuteActionService {
public:
    ExecuteActionForSurvivalPointsService(SignalContext& signals, ITransactionBase& prices)
        : AExecuteActionService(signals), prices_(prices) {}
    void Execute(const std::string& message, int coinsPrice, const std::string& adPlace, PaidAction executeAction,
                 EIapSourceType iapSourceType) override;

private:
    ITransactionBase& prices_;
};
