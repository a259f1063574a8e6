// For tests: pays any price, or nothing, and keeps a record.
#pragma once

#include "engine/data/text.h"
#include "items/transaction_service.h"
#include "model/components/items.h"

// Payments call back at once, within the call itself, so a test can look at the record right
// afterwards.
struct Purse : ITransactionService {
    // Entries stand in the order of recording and end with a semicolon: paying 5 fuel adds "5
    // fuel;", gaining 2 perk points adds "+2 perk;".
    std::string paid;
    // If false, payments are refused without a callback. Gains are still recorded.
    bool isFull = true;

    // Empties the record as it returns it, so the next call shows only what was paid since.
    std::string Paid() { return std::exchange(paid, {}); }

    bool HasItemsForTransaction(const std::vector<ItemVo>&) override { return isFull; }
    void TransactItems(const std::vector<ItemVo>& items, std::function<void()> action) override {
        if (!isFull) return;
        // Written before the action runs, whereas Pay writes after its callback. This decides the
        // order if the action itself pays for something.
        for (auto& item : items) paid += Format("{0} {1};", item.Count, item.Type);
        action();
    }
    void TransactCoinsByItems(const std::vector<ItemVo>& items, std::function<bool()> callback,
                              EIapSourceType source) override {
        TransactCoins(ConvertItemsToCoins(items), callback, source);
    }
    void TransactCoins(int coins, std::function<bool()> callback, EIapSourceType source) override {
        Pay(coins, NameOf(source), callback);
    }
    void TransactAttributeMaxActive(const std::vector<PlayerAttributeVo>&) override {}
    void TransactFuel(int fuel, std::function<bool()> callback) override { Pay(fuel, "fuel", callback); }
    int FuelAtHand() override { return 0; }
    bool HasEnoughAttributes(const std::vector<PlayerAttributeVo>&) override { return isFull; }
    // Prices the first item only, at 10 coins apiece, so 3 pieces cost 30. The list must not be
    // empty.
    int ConvertItemsToCoins(const std::vector<ItemVo>& items) override { return items[0].Count * 10; }
    void GainSurvivalPoints(int points, bool ignoreLimit, const std::string& source) override {
        paid += Format("+{0} survival {1}{2};", points, source, ignoreLimit ? " above the limit" : "");
    }
    void SpendSurvivalPoints(int points, std::function<bool()> callback, const std::string& source) override {
        Pay(points, "survival " + source, callback);
    }
    void GainPerkPoints(int points) override { paid += Format("+{0} perk;", points); }
    void SpendPerkPoints(int points, std::function<bool()> callback) override { Pay(points, "perk", callback); }
    void TransactCoinsAfterConfirmation(const std::string&, int coins, std::function<void()> action,
                                        EIapSourceType source) override {
        // No confirmation is asked for. The action has no result, so the wrapper returns true to
        // have the payment recorded. Capturing by reference works because Pay calls the wrapper
        // before it returns.
        Pay(coins, NameOf(source), [&] {
            action();
            return true;
        });
    }

private:
    void Pay(int amount, std::string_view what, const std::function<bool()>& callback) {
        // A callback that returns false cancels the payment and leaves no entry. It is called
        // without a test, so it must not be empty unless isFull is false.
        if (isFull && callback()) paid += Format("{0} {1};", amount, what);
    }
};
