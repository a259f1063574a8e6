// The usual base of the game's systems, and its kin: they work on the entities that changed since their last run.
#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/system.h"
#include "engine/log/log.h"

/// What it triggers itself is handled in its next run.
template <class TEntity>
class AReactiveSystemWithPool : public IReactiveSystem {
public:
    void Arm() final {
        if (!collector_) collector_.emplace(context_, GetTrigger());
    }
    void Activate() override { Armed().Activate(); }
    void Deactivate() override { Armed().Deactivate(); }
    void Clear() override { Armed().Clear(); }
    void Execute() override {
        if (!Armed().IsEmpty()) Run();
    }

protected:
    using Trigger = ::Trigger<TEntity>;

    explicit AReactiveSystemWithPool(Context<TEntity>& context) : context_(context) {}

    /// Asked once, when the system is armed.
    virtual Trigger GetTrigger() const = 0;
    /// Asked when the system runs, not when the entity changed.
    virtual bool Filter(const TEntity& entity) const = 0;
    virtual void Execute(std::span<TEntity* const> entities) = 0;

private:
    Collector& Armed() {
        if (!collector_) [[unlikely]] throw std::logic_error("[" + NameOf(*this) + "] was never armed");
        return *collector_;
    }
    void Run() {
        PooledEntities<TEntity> passed;
        for (Entity* gathered : collector_->Take()) {
            auto& entity = static_cast<TEntity&>(*gathered);
            if (Filter(entity)) passed.Add(entity);
        }
        if (!passed.empty()) Execute(std::span(passed.begin(), passed.size()));
    }

    Context<TEntity>& context_;
    std::optional<Collector> collector_;
};

/// For triggers that come one at a time. Of several it handles the first and says so.
template <class TEntity>
class ASingleReactiveSystem : public AReactiveSystemWithPool<TEntity> {
protected:
    using AReactiveSystemWithPool<TEntity>::AReactiveSystemWithPool;

    void Execute(std::span<TEntity* const> entities) override {
        if (entities.size() > 1) Log::Error("Should be only one entity");
        ExecuteOne(*entities.front());
    }
    virtual void ExecuteOne(TEntity& entity) = 0;
};

/// The same for commands: all of them are flagged as destroyed, also those that were not handled.
template <class TEntity>
class ASingleDestroyedReactiveSystem : public ASingleReactiveSystem<TEntity> {
protected:
    using ASingleReactiveSystem<TEntity>::ASingleReactiveSystem;

    void Execute(std::span<TEntity* const> entities) override {
        ASingleReactiveSystem<TEntity>::Execute(entities);
        for (TEntity* entity : entities) entity->isDestroyed(true);
    }
};

/// Runs in fixed steps instead of frames.
template <class TEntity>
class FixedReactiveSystem : public AReactiveSystemWithPool<TEntity>, public IFixedSystem {
public:
    void Execute() override {}
    void Fixed() override { AReactiveSystemWithPool<TEntity>::Execute(); }

protected:
    using AReactiveSystemWithPool<TEntity>::AReactiveSystemWithPool;
    void Execute(std::span<TEntity* const> entities) override = 0;
};
