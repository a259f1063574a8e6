/*
 * Switches pooled views off while they wait and on when they are handed out, and finds the pool
 * for a requested type or name. The hooks turn off an enemy's navigation agent or a body's
 * animator on creation and despawn, and turn it on at spawn. The repositories and services take a
 * list of pools in their constructors and file it in a map through Enter. Later requests look up
 * the pool there and call its Spawn; some of them throw for an unknown key, others return null.
 */
#include "world/pools.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/navigation/nav_mesh_agent.h"

// Does nothing for an object without a NavMeshAgent, so such a view can be pooled too.
static void SwitchAgent(ObjectView& enemy, bool on) {
    if (auto agent = enemy.GetObject().Get<NavMeshAgent>()) agent->Enabled(on);
}

// PoolOf::Start makes views long before they are spawned, so a new one must be switched off here
// and not just when it is despawned.
void AiPool::OnCreated(ObjectView& item) {
    SwitchAgent(item, false);
    PoolOf::OnCreated(item);
}

void AiPool::OnSpawned(ObjectView& item) { SwitchAgent(item, true); }

void AiPool::OnDespawned(ObjectView& item) {
    SwitchAgent(item, false);
    PoolOf::OnDespawned(item);
}

void ModelViewMemoryPool::OnCreated(AModelView& item) {
    item.Animator().Enabled(false);
    TransformMemoryPool::OnCreated(item);
}

void ModelViewMemoryPool::OnSpawned(AModelView& item) { item.Animator().Enabled(true); }

void ModelViewMemoryPool::OnDespawned(AModelView& item) {
    item.Animator().Enabled(false);
    TransformMemoryPool::OnDespawned(item);
}

// --- finds the pool for each type ---

template <class Key, class TPool>
static void Enter(std::map<Key, TPool*, std::less<>>& pools, const Key& key, TPool* pool) {
    // emplace keeps the existing entry and reports false for a key it already has. Throwing here
    // stops a second pool from being silently ignored.
    if (!pools.emplace(key, pool).second) throw std::logic_error(Format("There are two pools for {0}", key));
}

namespace {

struct ItemRepository final : Implements<IItemRepository> {
    explicit ItemRepository(std::vector<IObjectPool*> pools) {
        for (IObjectPool* pool : pools) Enter(pools_, pool->Type(), pool);
    }
    bool HasItem(EObjectType type) const override { return pools_.contains(type); }
    // at throws std::out_of_range for a type that has no pool, so ask HasItem first when in doubt.
    // AiRepository works the same way.
    InteractableView& GetItem(EObjectType type) override { return pools_.at(type)->Spawn(); }

    std::map<EObjectType, IObjectPool*, std::less<>> pools_;
};
REGISTER_SERVICE(ItemRepository)

struct AiRepository final : Implements<IAiRepository> {
    explicit AiRepository(std::vector<IAiPool*> pools) {
        for (IAiPool* pool : pools) Enter(pools_, pool->Type(), pool);
    }
    bool HasItem(EEnemyType type) const override { return pools_.contains(type); }
    ObjectView& GetItem(EEnemyType type) override { return pools_.at(type)->Spawn(); }

    std::map<EEnemyType, IAiPool*, std::less<>> pools_;
};
REGISTER_SERVICE(AiRepository)

} // namespace

FxRepository::FxRepository(std::vector<IFxObjectPool*> pools) {
    for (IFxObjectPool* pool : pools) Enter(pools_, pool->Type(), pool);
}

FxView& FxRepository::GetItem(FxType type) {
    FxView& view = pools_.at(type)->Spawn();
    playing_.insert(&view);
    return view;
}

// The type must be the one that the view was taken with, because it picks the pool that gets the
// view back.
void FxRepository::Despawn(FxView& view, FxType type) {
    playing_.erase(&view);
    view.Unlink();
    pools_.at(type)->Despawn(view);
}

// Takes the first effect again each time and keeps no iterator, as one would become invalid when
// Despawn erases its view. The loop ends only because ending an effect takes it out of playing_.
void FxRepository::EndAll() {
    while (!playing_.empty()) (*playing_.begin())->End();
}

namespace {

struct ModelViewService final : Implements<IModelViewService> {
    explicit ModelViewService(std::vector<IModelViewMemoryPool*> pools) {
        for (IModelViewMemoryPool* pool : pools) Enter(pools_, pool->Type(), pool);
    }
    AModelView* Spawn(EEnemyType enemyType) override {
        auto found = pools_.find(enemyType);
        // A missing pool gives null here, where the repositories above throw, so the caller must
        // test the result.
        return found == pools_.end() ? nullptr : &found->second->Spawn();
    }

    std::map<EEnemyType, IModelViewMemoryPool*, std::less<>> pools_;
};
REGISTER_SERVICE(ModelViewService)

struct PrefabPoolService final : Implements<IPrefabPoolService> {
    explicit PrefabPoolService(std::vector<IPrefabMemoryPool*> pools) {
        for (IPrefabMemoryPool* pool : pools) Enter(pools_, pool->Name(), pool);
    }
    ILinkable* Spawn(std::string_view prefab, const Vector3& position, const Quaternion& rotation) override {
        auto found = pools_.find(prefab);
        if (found == pools_.end()) return nullptr;
        LinkableView& view = found->second->Spawn();
        // Done on each spawn, as a reused view may have stood somewhere else before.
        view.GetTransform().Place(position, rotation);
        return &view;
    }

    // std::less<> lets find compare a std::string_view with the std::string keys directly; with
    // the default order it would need a std::string.
    std::map<std::string, IPrefabMemoryPool*, std::less<>> pools_;
};
REGISTER_SERVICE(PrefabPoolService)

} // namespace

REGISTER_SERVICE(FxRepository)
