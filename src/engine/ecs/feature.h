// Ordered groups of systems.
#pragma once

#include "engine/ecs/system.h"
#include "engine/time/gradual.h"

/// The systems of one phase in order. The list may change while it runs: none is skipped or run twice.
template <class TPhase>
class SystemList {
public:
    /// Does nothing for a system that has no part in the phase.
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
    /// Adds all of another list.
    void Add(const SystemList& others) {
        for (TPhase* system : others.systems_) Add(*system);
    }
    void Run(void (TPhase::*call)()) {
        Start start{next_};
        while (next_ < systems_.size()) (systems_[next_++]->*call)();
    }
    /// Rests between two of them, and within those that can.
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
    size_t next_ = 0; // to run; 0 while nothing runs
    bool hasChanged_ = false;
};

/// The list of the execute phase passes over systems that have nothing to do, which most of them have in most frames.
class ExecuteList : public SystemList<IExecuteSystem> {
public:
    void Run();

private:
    std::shared_ptr<std::vector<char>> due_ = std::make_shared<std::vector<char>>(); // a flag for each system
};

/// Runs systems in order of adding. It owns none of them.
class Feature : public IInitializeSystem, public IExecuteSystem, public ICleanupSystem, public ITearDownSystem {
public:
    Feature() = default;
    Feature(const Feature&) = delete;
    Feature& operator=(const Feature&) = delete;

    /// Of a group, it adds the systems that this has by now.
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

/// Changes the running group of systems.
class ICustomFeature {
public:
    virtual ~ICustomFeature() = default;

    /// In each phase that the system has, next to the first one of exactly class `T`. Throws if a phase has none; what
    /// was inserted into earlier phases stays.
    template <class T>
    void AddBefore(ISystem& system) {
        Insert(typeid(T), 0, system);
    }
    template <class T>
    void AddAfter(ISystem& system) {
        Insert(typeid(T), 1, system);
    }
    /// A reactive system stops gathering and leaves the execute phase only; any other one leaves all phases.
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
