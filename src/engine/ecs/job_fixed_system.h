// Work on a group that is spread over several threads.
#pragma once

#include "engine/ecs/group.h"
#include "engine/ecs/system.h"

#include <future>

/// Every fixed step it splits its group into one range per thread and waits for all of them.
template <class TEntity>
class JobFixedSystem : public IFixedSystem {
public:
    /// An entity that throws ends its own range only; the first range's exception comes out once all have ended.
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

    /// Runs on several threads at once: it may read any entity, and must not add, replace or remove components.
    virtual void Execute(TEntity& entity) = 0;

private:
    Group<TEntity> group_;
    size_t threads_;
};
