#include "services/purchases/purchase_ledger.h"

#include "engine/container/named_services.h"

void PurchaseLedger::Begin(std::vector<std::string> saved) {
    constexpr size_t MostRemembered = 100; // the store does not repeat older purchases
    if (saved.size() > MostRemembered) saved.erase(saved.begin(), saved.end() - MostRemembered);
    granted_ = saved_ = std::move(saved);
    savedBefore_.clear(); // empty, as the backup has not been read
}

void PurchaseLedger::Saved(std::vector<std::string> transactions) {
    savedBefore_ = std::exchange(saved_, std::move(transactions));
    OnSaved.Notify();
}

REGISTER_SERVICE(PurchaseLedger)
