// Marks the systems in a list that have something to do.
#pragma once

#include <memory>
#include <vector>

/// One flag of a list of systems. The flags are shared with the list, because either may be destroyed first.
class DueFlag {
public:
    DueFlag() = default;
    DueFlag(std::shared_ptr<std::vector<char>> row, size_t place) : row_(std::move(row)), place_(place) {}

    void Set(bool isDue) const {
        if (row_) (*row_)[place_] = isDue;
    }

private:
    std::shared_ptr<std::vector<char>> row_;
    size_t place_ = 0;
};
