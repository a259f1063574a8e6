// Pools of views, which installers bind. Each pool is for one type, which is the argument of its constructor.
#pragma once

#include "model/systems/bootstrap.h"
#include "world/fx_view.h"
#include "world/interactable_view.h"
#include "world/model_view.h"
#include "world/transform_memory_pool.h"
#include "world/view_pools.h"

template <class TView, class TKind>
struct IPoolOf : IMemoryPool<TView> {
    virtual TKind Type() const = 0;
};

/// Makes ten views when the game starts, and destroys those in the pool when it is reset.
template <class TView, class TKind>
class PoolOf : public Extends<TransformMemoryPool<TView, IPoolOf<TView, TKind>>, IStartable, IResetable> {
public:
    explicit PoolOf(TKind type) : type_(type) {}
    TKind Type() const override { return type_; }
    void Start() override { this->Resize(10); }
    void Reset() override { this->Resize(0); }

private:
    TKind type_;
};

using IObjectPool = IPoolOf<InteractableView, EObjectType>;
class ObjectPool final : public PoolOf<InteractableView, EObjectType> {
public:
    using PoolOf::PoolOf;
};

using IFxObjectPool = IPoolOf<FxView, FxType>;
class FxObjectPool final : public PoolOf<FxView, FxType> {
public:
    using PoolOf::PoolOf;

protected:
    void OnSpawned(FxView& item) override { item.OnSpawn(Type()); }
};

/// Enemies do not walk while they are in the pool.
using IAiPool = IPoolOf<ObjectView, EEnemyType>;
class AiPool final : public PoolOf<ObjectView, EEnemyType> {
public:
    using PoolOf::PoolOf;

protected:
    void OnCreated(ObjectView& item) override;
    void OnSpawned(ObjectView& item) override;
    void OnDespawned(ObjectView& item) override;
};

/// Bodies for one type of enemy. They stand still while they are in the pool.
class IModelViewMemoryPool : public IPoolOf<AModelView, EEnemyType> {};
class ModelViewMemoryPool final : public TransformMemoryPool<AModelView, IModelViewMemoryPool> {
public:
    explicit ModelViewMemoryPool(EEnemyType type) : type_(type) { mostIdle_ = 3; } // few, as there are many types
    EEnemyType Type() const override { return type_; }

protected:
    void OnCreated(AModelView& item) override;
    void OnSpawned(AModelView& item) override;
    void OnDespawned(AModelView& item) override;

private:
    EEnemyType type_;
};

/// Copies of one template, by its name.
struct IPrefabMemoryPool : IMemoryPool<LinkableView> {
    virtual const std::string& Name() const = 0;
};
class PrefabMemoryPool final : public TransformMemoryPool<LinkableView, IPrefabMemoryPool> {
public:
    explicit PrefabMemoryPool(std::string name) : name_(std::move(name)) {}
    const std::string& Name() const override { return name_; }

private:
    std::string name_;
};

// --- finds the pool for each type; two pools for one type are an error ---

class FxRepository final : public Implements<IFxRepository> {
public:
    explicit FxRepository(std::vector<IFxObjectPool*> pools);
    bool HasItem(FxType type) const override { return pools_.contains(type); }
    FxView& GetItem(FxType type) override;
    void Despawn(FxView& view, FxType type) override;
    void EndAll() override;

private:
    std::set<FxView*> playing_;
    std::map<FxType, IFxObjectPool*, std::less<>> pools_;
};
