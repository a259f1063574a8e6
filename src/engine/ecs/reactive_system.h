// Base classes for most of the game's systems. They work on the entities that have changed since their last run.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/context.h"
#include "engine/ecs/system.h"
#include "engine/time/gradual.h"

/// The base class of all reactive systems, for entities of any class.
class AReactiveSystem : public IReactiveSystem {
public:
    void Arm() final;
    void Activate() override;
    void Deactivate() override;
    void Clear() override;
    /// Skipped in frames in which nothing was gathered. For work in every frame, use an `IExecuteSystem` and find the
    /// entities in a group.
    void Execute() final;
    void KeepFlag(const DueFlag& flag) final;

protected:
    explicit AReactiveSystem(AContext& context);
    ~AReactiveSystem() override;

    /// Works on the entities that were gathered.
    void React();
    /// Whether the change for which the entity was gathered still holds: the entity is still in the group, or still
    /// outside it.
    bool Matches(const Entity& entity) const;
    /// Like `React`, but can pause after each entity. Until it ends, nothing may change the entities, except the scene
    /// objects that show them.
    Gradual ReactGradually();

private:
    Collector& Armed() const;
    virtual bool ReactsInFrames() const { return true; }
    virtual std::array<TriggerPart, 8> TriggerParts() const = 0;
    virtual bool Passes(const Entity& entity) const = 0;
    virtual void Handle(std::span<Entity* const> entities) = 0;

    AContext& context_;
    std::unique_ptr<Collector> collector_;
};

/// The base class of systems that handle all changed entities together, in one list. Changes that the system makes
/// itself are handled in its next run.
template <class TEntity>
class AReactiveSystemWithPool : public AReactiveSystem {
public:
    using AReactiveSystem::Execute;

protected:
    using Trigger = ::Trigger<TEntity>;

    explicit AReactiveSystemWithPool(Context<TEntity>& context = Need()) : AReactiveSystem(context) {}

    /// Called once, when the system is armed.
    virtual Trigger GetTrigger() const = 0;
    /// Called when the system runs, not when the entity changed. By default the entity must still match the trigger and
    /// not be flagged as destroyed.
    virtual bool Filter(const TEntity& entity) const {
        if constexpr (requires { entity.isDestroyed(); })
            if (entity.isDestroyed()) return false;
        return this->Matches(entity);
    }
    virtual void Execute(std::span<TEntity* const> entities) = 0;

private:
    std::array<TriggerPart, 8> TriggerParts() const final { return GetTrigger().parts; }
    bool Passes(const Entity& entity) const final { return Filter(static_cast<const TEntity&>(entity)); }
    void Handle(std::span<Entity* const> entities) final {
        // Moved out of the member during the call, as the system may run again inside it.
        std::vector<TEntity*> typed = std::move(typed_);
        typed.clear();
        for (Entity* entity : entities) typed.push_back(static_cast<TEntity*>(entity));
        Execute(typed);
        typed_ = std::move(typed);
    }

    std::vector<TEntity*> typed_; // only keeps its memory for the next run
};

/// For systems that do the same with each entity, as most systems do.
template <class TEntity>
class AEachReactiveSystem : public AReactiveSystemWithPool<TEntity> {
protected:
    using AReactiveSystemWithPool<TEntity>::AReactiveSystemWithPool;

    void Execute(std::span<TEntity* const> entities) final {
        for (TEntity* entity : entities) ExecuteOne(*entity);
        OnAllExecuted();
    }
    virtual void ExecuteOne(TEntity& entity) = 0;
    /// For work that is done once, after all entities.
    virtual void OnAllExecuted() {}
};

void LogSeveral(const ISystem& system, const Entity& handled);

/// For changes that happen to one entity at a time. If there are several entities, handles the first and logs an error.
template <class TEntity>
class ASingleReactiveSystem : public AReactiveSystemWithPool<TEntity> {
protected:
    using AReactiveSystemWithPool<TEntity>::AReactiveSystemWithPool;

    void Execute(std::span<TEntity* const> entities) override {
        if (entities.size() > 1) LogSeveral(*this, *entities.front());
        ExecuteOne(*entities.front());
    }
    virtual void ExecuteOne(TEntity& entity) = 0;
};

/// Like `ASingleReactiveSystem`, for commands. Flags all of them as destroyed, even those that were not handled.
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
    void Fixed() override { this->React(); }

protected:
    using AReactiveSystemWithPool<TEntity>::AReactiveSystemWithPool;

private:
    bool ReactsInFrames() const final { return false; }
};
