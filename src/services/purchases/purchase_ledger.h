// The purchases whose goods the player has received.
#pragma once

#include "engine/streams/observers.h"

/// The store delivers a purchase repeatedly until the game confirms it. Saves contain the purchases whose goods they
/// include, so that a second delivery is recognised. A purchase is confirmed only when the save and its backup both
/// contain it, because the backup replaces a damaged save.
class PurchaseLedger final {
public:
    /// Call it when a match begins, with the purchases in its save.
    void Begin(std::vector<std::string> saved);
    /// Call it when the player is about to get the goods.
    void Add(std::string transaction) { granted_.push_back(std::move(transaction)); }
    bool Holds(const std::string& transaction) const { return std::ranges::count(granted_, transaction) > 0; }
    bool IsSafe(const std::string& transaction) const {
        return std::ranges::count(saved_, transaction) > 0 && std::ranges::count(savedBefore_, transaction) > 0;
    }

    /// Returns the purchases for a new save. If some goods have not reached the player yet, returns those of the last
    /// save.
    std::vector<std::string> Held(bool hasArrived) const { return hasArrived ? granted_ : saved_; }
    /// Call it when the save is on the disk.
    void Saved(std::vector<std::string> transactions);
    Observers<> OnSaved;

private:
    // The newest purchase is at the end.
    std::vector<std::string> granted_;     // in the running match
    std::vector<std::string> saved_;       // in the last save
    std::vector<std::string> savedBefore_; // in its backup
};
