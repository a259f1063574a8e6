/*
 * Turns each request for payment into a signal entity that carries the message, the price and the
 * wrapped action. Nothing is charged and no action runs here: that happens when the action in the
 * signal is called with the way of payment.
 */
#include "items/execute_action_service.h"

#include "engine/container/named_services.h"
#include "items/transaction_service.h"
#include "model/components/execute_action.h"
#include "model/signal.h"

/// Makes the action safe to call even if it is empty. `only` is the way of payment for services that accept just one.
static PaidAction Wrap(PaidAction action, std::optional<CompleteActionSourceType> only = {}) {
    // The lambda owns its copy of the action because it outlives this call. An empty action counts
    // as success and yields true. With `only` set to Ads, the action receives Ads whatever source
    // the caller passes.
    return [action = std::move(action), only](CompleteActionSourceType source) {
        return !action || action(only.value_or(source));
    };
}

void ExecuteActionForCoinsService::Execute(const std::string& message, int coinsPrice, const std::string&,
                                           PaidAction action, EIapSourceType source) {
    signal_.CreateEntity().AddSignalExecuteActionForCoins(
        {message, coinsPrice, Wrap(action, CompleteActionSourceType::Coins), source});
}

void ExecuteActionForAdsService::Execute(const std::string& message, int, const std::string& adPlace, PaidAction action,
                                         EIapSourceType) {
    // An advertisement has no price, so the coin price and the purchase source are dropped.
    signal_.CreateEntity().AddSignalExecuteActionForAd({message, adPlace, Wrap(action, CompleteActionSourceType::Ads)});
}

void ExecuteActionForAdOrCoinsService::Execute(const std::string& message, int coinsPrice, const std::string& adPlace,
                                               PaidAction action, EIapSourceType source) {
    // Both ways of payment are open, so the action is told the one that was really used.
    signal_.CreateEntity().AddSignalExecuteActionForAdsOrCoins({message, coinsPrice, adPlace, Wrap(action), source});
}

void ExecuteActionForKeysService::Execute(const std::string& message, int price, const std::string& adPlace,
                                          PaidAction action, EIapSourceType source) {
    signal_.CreateEntity().AddSignalExecuteActionForAdOrKeys({message, price, adPlace, Wrap(action), source});
}

void ExecuteActionForSurvivalPointsService::Execute(const std::string& message, int coinsPrice, const std::string&,
                                                    PaidAction action, EIapSourceType source) {
    // Converts the coin price into points: 5 coins at a rate of 10 would ask for 50.
    int price = coinsPrice * prices_.SurvivalPointsPerCoins();
    signal_.CreateEntity().AddSignalExecuteActionForSurvivalPoints(
        {message, price, Wrap(action, CompleteActionSourceType::SurvivalPoints), source});
}

REGISTER_SERVICE(ExecuteActionForCoinsService)
REGISTER_SERVICE(ExecuteActionForAdOrCoinsService)
REGISTER_SERVICE(ExecuteActionForSurvivalPointsService)
