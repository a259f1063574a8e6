// The usual base of the game's systems: it works on the entities whose components changed since its last run.
#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/system.h"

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

    /// Asked once, after the system was constructed.
    virtual Trigger GetTrigger() const = 0;
    /// Asked when the system runs, not when the entity changed.
    virtual bool Filter(const TEntity& entity) const = 0;
    virtual void Execute(std::span<TEntity* const> entities) = 0;

private:
    Collector& Armed() {
        if (!collector_) [[unlikely]] throw std::logic_error(NameOf(*this) + " runs but was never armed");
        return *collector_;
    }
    void Run() {
        PooledEntities<TEntity> passed;
        for (Entity* gathered : collector_->Take()) {
            auto& entity = static_cast<TEntity&>(*gathered);
            if (Filter(entity)) passed.Add(entity);
        }
        if (!passed.empty()) Execute(std::span<TEntity* const>(passed.begin(), passed.size()));
    }

    Context<TEntity>& context_;
    std::optional<Collector> collector_;
};
