// Prompts that let the player pay for something.
#pragma once

#include "model/records/payment.h"
#include "model/records/purchase_types.h"

/// A callback that gets the way of payment. The player pays only if the callback returns true.
using PaidAction = std::function<bool(CompleteActionSourceType)>;

/// The functions that the windows for these prompts need from a signal.
template <class T>
concept ISignalExecuteAction = requires(const T& signal) {
    { signal.GetValue() } -> std::same_as<int>; // the price
    { signal.GetMessage() } -> std::same_as<const std::string&>;
    { signal.GetExecuteAction() } -> std::same_as<const PaidAction&>;
};

struct SignalActionForAd {
    std::string Message;
    std::string AdPlace;
    PaidAction ExecuteAction;

    int GetValue() const { return 0; }
    const std::string& GetMessage() const { return Message; }
    const PaidAction& GetExecuteAction() const { return ExecuteAction; }
};

struct SignalActionForCoins {
    std::string Message;
    int Coins = 0;
    PaidAction ExecuteAction;
    EIapSourceType IapSourceType{}; // the offer that opens if the player has too few coins

    int GetValue() const { return Coins; }
    const std::string& GetMessage() const { return Message; }
    const PaidAction& GetExecuteAction() const { return ExecuteAction; }
};

struct SignalActionForSurvivalPoints {
    std::string Message;
    int SurvivalPoints = 0;
    PaidAction ExecuteAction;
    EIapSourceType IapSourceType{};

    int GetValue() const { return SurvivalPoints; }
    const std::string& GetMessage() const { return Message; }
    const PaidAction& GetExecuteAction() const { return ExecuteAction; }
};

struct SignalKeysCoinsOrAds {
    std::string Message;
    int Keys = 0;
    std::string AdPlace;
    PaidAction ExecuteAction;
    EIapSourceType IapSourceType{};

    int GetValue() const { return Keys; }
    const std::string& GetMessage() const { return Message; }
    const PaidAction& GetExecuteAction() const { return ExecuteAction; }
};

struct SignalVideoAdOrCoins {
    std::string Message;
    int Coins = 0;
    std::string AdPlace;
    PaidAction ExecuteAction;
    EIapSourceType IapSourceType{};

    int GetValue() const { return Coins; }
    const std::string& GetMessage() const { return Message; }
    const PaidAction& GetExecuteAction() const { return ExecuteAction; }
};
