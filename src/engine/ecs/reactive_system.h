// The usual base of the game's systems, and its kin: they work on the entities that changed since their last run.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/context.h"
#include "engine/ecs/system.h"
#include "engine/time/gradual.h"

/// What is the same for entities of all classes.
class AReactiveSystem : public IReactiveSystem {
public:
    void Arm() final;
    void Activate() override;
    void Deactivate() override;
    void Clear() override;
    /// A frame in which nothing is gathered passes over it. Who has work in each frame is an `IExecuteSystem`, and
    /// finds his entities in a group.
    void Execute() final;
    void KeepFlag(const DueFlag& flag) final;

protected:
    explicit AReactiveSystem(AContext& context);
    ~AReactiveSystem() override;

    /// Works on what was gathered.
    void React();
    /// What the trigger gathered it for still holds: it is in that group, or still out of it.
    bool Matches(const Entity& entity) const;
    /// As `React`, with a rest after each entity. Nobody changes them meanwhile but their views.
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

/// What it triggers itself is handled in its next run.
template <class TEntity>
class AReactiveSystemWithPool : public AReactiveSystem {
public:
    using AReactiveSystem::Execute;

protected:
    using Trigger = ::Trigger<TEntity>;

    explicit AReactiveSystemWithPool(Context<TEntity>& context = Need()) : AReactiveSystem(context) {}

    /// Asked once, when the system is armed.
    virtual Trigger GetTrigger() const = 0;
    /// Asked when the system runs, not when the entity changed. Where nothing else is said, the entity still matches
    /// the trigger and is not flagged as destroyed.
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
        // Entity classes add nothing to their base, so a list of one is a list of the other.
        Execute(std::span<TEntity* const>(reinterpret_cast<TEntity* const*>(entities.data()), entities.size()));
    }
};

/// Most systems do the same with each entity.
template <class TEntity>
class AEachReactiveSystem : public AReactiveSystemWithPool<TEntity> {
protected:
    using AReactiveSystemWithPool<TEntity>::AReactiveSystemWithPool;

    void Execute(std::span<TEntity* const> entities) final {
        for (TEntity* entity : entities) ExecuteOne(*entity);
        OnAllExecuted();
    }
    virtual void ExecuteOne(TEntity& entity) = 0;
    /// For what is worth doing once, however many there were.
    virtual void OnAllExecuted() {}
};

void LogSeveral(const ISystem& system, const Entity& handled);

/// For triggers that come one at a time. Of several it handles the first and says so.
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
    void Fixed() override { this->React(); }

protected:
    using AReactiveSystemWithPool<TEntity>::AReactiveSystemWithPool;

private:
    bool ReactsInFrames() const final { return false; }
};
