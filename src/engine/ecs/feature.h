// Ordered groups of systems.
#pragma once

#include "engine/ecs/system.h"
#include "engine/time/gradual.h"

#include <algorithm>

/// The systems of one phase, in order. The list may change while it runs: no system is skipped or run twice.
template <class TPhase>
class SystemList {
public:
    /// Does nothing if the system does not take part in this phase.
    void Add(ISystem& system) { Insert(system, systems_.size()); }
    void Insert(ISystem& system, size_t position) {
        auto phase = dynamic_cast<TPhase*>(&system);
        if (!phase) return;
        systems_.insert(systems_.begin() + position, phase);
        hasChanged_ = true;
        if (position < next_) next_++;
    }
    void Remove(ISystem& system) {
        auto found = std::ranges::find(systems_, dynamic_cast<TPhase*>(&system));
        if (found == systems_.end()) return;
        if (static_cast<size_t>(found - systems_.begin()) < next_) next_--;
        systems_.erase(found);
        hasChanged_ = true;
    }
    void Add(const SystemList& others) {
        for (TPhase* system : others.systems_) Add(*system);
    }
    void Run(void (TPhase::*call)()) {
        Start start{next_};
        while (next_ < systems_.size()) (systems_[next_++]->*call)();
    }
    /// Can pause after each system, and inside systems that are `IGradual`.
    Gradual RunGradually(void (TPhase::*call)()) {
        Start start{next_};
        while (next_ < systems_.size()) {
            TPhase& system = *systems_[next_++];
            if (auto* gradual = dynamic_cast<IGradual*>(&system))
                for (Gradual work = gradual->Gradually(); work.Step();) co_await Gradual::Rest();
            else (system.*call)();
            co_await Gradual::Rest();
        }
    }
    const std::vector<TPhase*>& All() const { return systems_; }

protected:
    struct Start {
        size_t& next;
        size_t outer = std::exchange(next, 0);
        ~Start() { next = outer; }
    };

    std::vector<TPhase*> systems_;
    size_t next_ = 0; // the next one to run; 0 while nothing runs
    bool hasChanged_ = false;
};

/// The list of the execute phase. It skips systems that have nothing to do: most systems in most frames.
class ExecuteList : public SystemList<IExecuteSystem> {
public:
    void Run();

private:
    std::shared_ptr<std::vector<char>> due_ = std::make_shared<std::vector<char>>(); // one flag for each system
};

/// Runs systems in the order in which they were added. It does not own them.
class Feature : public IInitializeSystem, public IExecuteSystem, public ICleanupSystem, public ITearDownSystem {
public:
    Feature() = default;
    Feature(const Feature&) = delete;
    Feature& operator=(const Feature&) = delete;

    /// If the system is a `Feature`, adds the systems that it has now. Later ones are not added.
    void Add(ISystem& system);

    void Initialize() override { initialize_.Run(&IInitializeSystem::Initialize); }
    void Execute() override { execute_.Run(); }
    void Cleanup() override { cleanup_.Run(&ICleanupSystem::Cleanup); }
    void TearDown() override { tearDown_.Run(&ITearDownSystem::TearDown); }
    Gradual InitializeGradually() { return initialize_.RunGradually(&IInitializeSystem::Initialize); }
    Gradual ExecuteGradually() { return execute_.RunGradually(&IExecuteSystem::Execute); }

    void ActivateReactiveSystems() { EachReactive(&IReactiveSystem::Activate); }
    void DeactivateReactiveSystems() { EachReactive(&IReactiveSystem::Deactivate); }

protected:
    void EachReactive(void (IReactiveSystem::*call)());

    SystemList<IInitializeSystem> initialize_;
    ExecuteList execute_;
    SystemList<ICleanupSystem> cleanup_;
    SystemList<ITearDownSystem> tearDown_;
};

/// Changes a group of systems while it runs.
class ICustomFeature {
public:
    virtual ~ICustomFeature() = default;

    /// Inserts the system next to the first one of exactly class `T`, in each phase that it takes part in. Throws if a
    /// phase has no such system; earlier phases then keep what was inserted.
    template <class T>
    void AddBefore(ISystem& system) {
        Insert(typeid(T), 0, system);
    }
    template <class T>
    void AddAfter(ISystem& system) {
        Insert(typeid(T), 1, system);
    }
    /// Removes the system from all phases. A reactive system is removed only from the execute phase, and stops
    /// gathering.
    virtual void Remove(ISystem& system) = 0;

protected:
    virtual void Insert(const std::type_info& neighbour, size_t offset, ISystem& system) = 0;
};

class CustomFeature : public Feature, public virtual ICustomFeature {
public:
    void Remove(ISystem& system) override;

protected:
    void Insert(const std::type_info& neighbour, size_t offset, ISystem& system) override;
};
