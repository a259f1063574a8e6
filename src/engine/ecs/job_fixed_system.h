// Work on a group that is spread over several threads.
#pragma once

#include "engine/ecs/group.h"
#include "engine/ecs/system.h"

#include <algorithm>
#include <future>

/// In each fixed step, divides its group into one range for each thread, and waits for all threads.
template <class TEntity>
class JobFixedSystem : public IFixedSystem {
public:
    /// An exception ends only the range of its entity. When all ranges have ended, the exception of the first range
    /// that failed is thrown again.
    void Fixed() override {
        auto entities = group_.GetEntities();
        size_t slice = (entities.size() + threads_ - 1) / threads_;
        std::vector<std::future<void>> jobs;
        for (size_t from = 0; from < entities.size(); from += slice)
            jobs.push_back(std::async(std::launch::async, [&, from] {
                for (size_t i = from; i < std::min(from + slice, entities.size()); i++) Execute(*entities[i]);
            }));
        for (auto& job : jobs) job.wait();
        for (auto& job : jobs) job.get();
    }

protected:
    JobFixedSystem(Group<TEntity> group, int threads) : group_(group), threads_(threads) {}

    /// Runs on several threads at once. It may read any entity, but must not add, replace or remove components.
    virtual void Execute(TEntity& entity) = 0;

private:
    Group<TEntity> group_;
    size_t threads_;
};
