// The base of systems that need the old and the new value of a change.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/context.h"
#include "engine/ecs/system.h"

/// Reports each changed entity once, with the value before the first and after the last change since the last run, even
/// if they are equal. Watches the entities that are created while it is active.
template <class TContext, class TComponent, class TValue>
class AComponentReplacedReactiveSystem : public IReactiveSystem {
public:
    void Arm() final {
        if (std::exchange(isArmed_, true)) return;
        if (slot_ < 0) slot_ = FindSlot();
        if (AutoActive()) Activate();
    }
    void Activate() final {
        if (std::exchange(isActive_, true)) return;
        created_ = context_.OnEntityCreated([this](TEntity& entity) { Watch(entity); });
    }
    /// Ignores entities that are created from now on. Changes of earlier entities are still reported.
    void Deactivate() final {
        isActive_ = false;
        created_.End();
    }
    void Clear() final {
        changes_.clear();
        due_.Set(false);
        run_++;
    }
    void KeepFlag(const DueFlag& flag) final {
        due_ = flag;
        due_.Set(!changes_.empty());
    }
    void Execute() final {
        if (changes_.empty()) return;
        auto changes = std::exchange(changes_, {});
        due_.Set(false);
        run_++;
        for (auto& [entity, last, next] : changes)
            if (entity->Exists()) OnReplaced(*entity, last, next);
    }

protected:
    using TEntity = EntityOf<TContext>;

    /// A flag has no component class: give its slot, and use void as `TComponent`.
    explicit AComponentReplacedReactiveSystem(TContext& context = Need(), int slot = -1)
        : context_(context), slot_(slot) {}
    explicit AComponentReplacedReactiveSystem(int slot) : AComponentReplacedReactiveSystem(Need(), slot) {}

    virtual bool AutoActive() const { return true; }
    /// The value after the component was removed.
    virtual TValue GetDefault() const { return {}; }
    /// `component` is null if there was none.
    virtual TValue GetValue(const TComponent* component) const = 0;
    virtual void OnReplaced(TEntity& entity, const TValue& last, const TValue& next) = 0;

private:
    struct Change {
        Held<TEntity> entity;
        TValue last, next;
    };
    struct Watched {
        Subscription changed, destroyed;
        size_t run = 0, change = 0; // index in `changes_`, valid if `run` is the present run
    };

    int FindSlot() const {
        auto types = context_.SlotTypes();
        auto found = std::ranges::find_if(
            types, [](const SlotType& slot) { return slot.type && *slot.type == typeid(TComponent); });
        if (found == types.end())
            throw std::logic_error("[" + NameOf(*this) + "] Cannot find component index " + NameOf(typeid(TComponent)));
        return static_cast<int>(found - types.begin());
    }

    void Watch(TEntity& entity) {
        Watched& watched = watched_[&entity];
        watched.changed = entity.OnChange([this, &watched](Entity& entity, const ComponentChange& change) {
            if (change.slot != slot_) return;
            auto value = [this](const void* component) { return GetValue(static_cast<const TComponent*>(component)); };
            if (watched.run != run_) {
                watched.run = run_;
                watched.change = changes_.size();
                changes_.push_back({Held(static_cast<TEntity&>(entity)), value(change.before), GetDefault()});
                due_.Set(true);
            }
            changes_[watched.change].next = change.after ? value(change.after) : GetDefault();
        });
        watched.destroyed =
            entity.OnDestroy([this](Entity& entity) { watched_.erase(static_cast<TEntity*>(&entity)); });
    }

    TContext& context_;
    int slot_;
    bool isArmed_ = false, isActive_ = false;
    size_t run_ = 1;
    std::vector<Change> changes_; // in order of the first change
    DueFlag due_;
    Subscription created_;
    std::unordered_map<TEntity*, Watched> watched_;
};

class GameContext;
class AttributeContext;
class AttributePointContext;

template <class TComponent, class TValue>
using AGameComponentReplacedReactiveSystem = AComponentReplacedReactiveSystem<GameContext, TComponent, TValue>;
template <class TComponent, class TValue>
using AAttributeComponentReplacedReactiveSystem =
    AComponentReplacedReactiveSystem<AttributeContext, TComponent, TValue>;
template <class TComponent, class TValue>
using AAttributePointComponentReplacedReactiveSystem =
    AComponentReplacedReactiveSystem<AttributePointContext, TComponent, TValue>;
