// Which purchases the player's game holds.
#pragma once

#include "engine/streams/observers.h"

/// The store delivers a purchase again and again until it is told that the player has it. A save on the disk that holds
/// the goods says so: then a second delivery is known for what it is. The store is told once the save before holds them
/// too, which takes the place of one that gets damaged.
class PurchaseLedger final {
public:
    /// A match begins, with what its save holds.
    void Begin(std::vector<std::string> saved);
    /// The goods are on their way to the player.
    void Add(std::string transaction) { granted_.push_back(std::move(transaction)); }
    bool Holds(const std::string& transaction) const { return std::ranges::count(granted_, transaction) > 0; }
    bool IsSafe(const std::string& transaction) const {
        return std::ranges::count(saved_, transaction) > 0 && std::ranges::count(savedBefore_, transaction) > 0;
    }

    /// For a save of this moment. If goods are still on their way, it holds those of the save before.
    std::vector<std::string> Held(bool hasArrived) const { return hasArrived ? granted_ : saved_; }
    /// That save is on the disk.
    void Saved(std::vector<std::string> transactions);
    Observers<> OnSaved;

private:
    std::vector<std::string> granted_, saved_, savedBefore_; // the latest last
};
