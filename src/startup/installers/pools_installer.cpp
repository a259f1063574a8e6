// Pools for all items, effects and enemies in the tables.
#include "building/construction_destroy_effect.h"
#include "enemies/enemy_settings.h"
#include "engine/container/named_services.h"
#include "engine/data/resources.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "engine/scene/scene_builder.h"
#include "vitals/buff_view.h"
#include "world/pools.h"
#include "world/presentation.h"

namespace {

// Turns the rows of several tables into memory pools, one for each type of object, effect, model
// or enemy. The pools of a group share one contract and differ by the type passed as an argument.
// Each repository or service that goes with a group is bound just before its pools.
struct PoolsInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        BindServices(container, {"ItemInHandHandler", "ItemHandler", "ObjectService", "ItemRepository"});
        // Shared by both tables, so a type can get only one pool in total.
        std::set<EObjectType> known;
        for (const IObjectBase* table : std::initializer_list<const IObjectBase*>{objects_, replacements_})
            for (const ObjectData& object : table->Objects()) {
                // Each object needs at least one prefab, as `front` of an empty list is undefined.
                // Only the first prefab is used for the pool.
                const std::string& name = object.Prefabs.front().name;
                // A replacement wins over the main table. A type found in both is skipped on the
                // first pass and bound on the second with the prefab of the replacement, so it
                // does not count as a duplicate.
                bool isReplaced = table == &*objects_ && replacements_->Contains(object.type);
                if (isReplaced || !Carries<InteractableView>(*resources_, name)) continue;
                // `insert` reports false for a type that is already known. Two rows of one type in
                // the same table thus stop the installation, instead of leaving two pools for one
                // type. Skipped rows never get this far.
                if (!known.insert(object.type).second)
                    throw std::logic_error(Format("[PoolsInstaller] ObjectsBase already contains {0}", object.type));
                Bind<IObjectPool, ObjectPool>(container, name).WithArguments(object.type).AsCached();
            }

        BindServices(container, {"FxRepository"});
        for (const FxPrefab& effect : effects_->FxObjects())
            Bind<IFxObjectPool, FxObjectPool>(container, effect.Prefab.name).WithArguments(effect.Type).AsCached();
        // Starts with 16 objects, while the other pools made through `Bind` start empty.
        Bind<IConstructionDestroyEffectViewPool, ConstructionDestroyEffectViewPool>(
            container, prefabs_->Get("ConstructionDestroyEffectView").name, 16)
            .AsCached()
            .NonLazy(); // created while the game loads, not at the first use

        Bind<IBurnBuffViewPool, BurnBuffViewPool>(container, prefabs_->Get("BurnBuffView").name).AsCached();

        BindServices(container, {"ModelViewService"});
        for (const ModelViews& model : models_->ModelViews()) {
            // `views` refers to the table and is not a copy, so the table and this installer have
            // to outlive the pool. `last` belongs to this one function, so each type of enemy
            // remembers its own previous model; -1 matches no index and leaves the first choice
            // free.
            auto make = [this, &views = model.views, last = -1](Container& home) mutable {
                // With three views and `last` at 2, a draw of 2 becomes (2 + 1) % 3 = 0. With a
                // single view the result is always 0, so the model does repeat. A list without
                // views has no valid index, so each model needs at least one.
                int count = static_cast<int>(views.size()), next = random_->Range(0, count);
                if (next == last) next = (next + 1) % count; // avoids the same model twice in a row
                return Copy<AModelView>(home, views[static_cast<size_t>(last = next)].name);
            };
            // Five models of each type are made in advance.
            container.BindMemoryPool<IModelViewMemoryPool, ModelViewMemoryPool>(5, make)
                .WithArguments(model.enemyType)
                .AsCached();
        }

        BindServices(container, {"PrefabPoolService", "AiRepository"});
        // An enemy without a prefab, or with one that carries no `ObjectView`, is passed over
        // silently and has no pool. Look here first if a new enemy in the table does not appear.
        for (const ZombieSettingsVo& enemy : enemies_->Settings())
            if (const Template* body = prefabs_->TryGet(NameOf(enemy.enemyType));
                body && Carries<ObjectView>(*resources_, body->name))
                Bind<IAiPool, AiPool>(container, body->name).WithArguments(enemy.enemyType).AsCached();
    }

    template <class T>
    static std::shared_ptr<T> Copy(Container& container, const std::string& name) {
        // The empty first pointer makes this a `shared_ptr` that owns nothing: it counts no
        // references and never deletes the object. It must not be used after the scene has
        // destroyed the copy.
        return {std::shared_ptr<void>(), container.InstantiateTemplate(name, {}).Get<T>()}; // the scene owns it
    }
    // The type of item comes from the pool itself, so a caller names only the contract and the
    // pool. `name` is captured by value, because the pool creates objects long after this call has
    // returned.
    template <class Contract, class Pool>
    static Binder<Pool> Bind(Container& container, const std::string& name, size_t initialSize = 0) {
        return container.BindMemoryPool<Contract, Pool>(
            initialSize, [name](Container& home) { return Copy<typename Pool::Item>(home, name); });
    }

    Needed<Resources> resources_{this};
    Needed<IPrefabsBase> prefabs_{this};
    Needed<IObjectBase> objects_{this};
    Needed<ILootReplacementBase> replacements_{this};
    Needed<IFxObjectBase> effects_{this};
    Needed<IEnemyModelViewBase> models_{this};
    Needed<IZombieSettingsBase> enemies_{this};
    Needed<IRandomProvider> random_{this};
};
REGISTER_COMPONENT(PoolsInstaller)

} // namespace
