// Actions that run once the player has paid for them.
#pragma once

#include "engine/container/service.h"
#include "model/signals/execute_action.h"

struct ITransactionBase;
class SignalContext;

/// Asks the player to pay. Each service accepts different ways of payment.
struct IExecuteActionService : Interface {
    /// The action runs after the payment, perhaps frames later, and receives the way of payment. Without payment it
    /// never runs.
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
/// The player pays with keys or an advertisement. `coinsPrice` is the number of keys.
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
