// Things that happen once the player has paid for them.
#pragma once

#include "model/signals/execute_action.h"

/// Asks the player. Which service somebody gets decides what can be paid with.
class IExecuteActionService {
public:
    virtual ~IExecuteActionService() = default;
    /// The action runs after payment, perhaps frames later, and is told how the player paid. It never runs otherwise.
    virtual void Execute(const std::string& message, int coinsPrice, const std::string& adPlace, PaidAction executeAction, EIapSourceType iapSourceType) = 0;
};
