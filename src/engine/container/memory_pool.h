// Objects that are reused instead of made and destroyed each time.
#pragma once

#include "engine/container/service.h"

#include <deque>
#include <stdexcept>
#include <unordered_map>

template <class T>
struct IMemoryPool : Interface {
    virtual T& Spawn() = 0;
    virtual void Despawn(T& item) = 0;
};

/// To give a pool an interface of its own, derive it from `MemoryPool<DoorView, IDoorPool>`, and the interface from
/// `IMemoryPool<DoorView>`. `Container::BindMemoryPool` fills the pool.
template <class T, class Contract = IMemoryPool<T>>
class MemoryPool : public Implements<Contract> {
public:
    using Item = T;

    /// Returns the object that has been idle the longest, or a new one if none is idle. So an object is not reused
    /// right after `Despawn`.
    T& Spawn() override {
        if (idle_.empty()) Resize(1);
        auto item = std::move(idle_.back());
        idle_.pop_back();
        T& spawned = *item;
        spawned_.emplace(&spawned, std::move(item));
        OnSpawned(spawned);
        return spawned;
    }

    void Despawn(T& item) override {
        auto found = spawned_.find(&item);
        if (found == spawned_.end())
            throw std::logic_error("[MemoryPool] Despawned twice, or made by another pool: " + NameOf(IdOf<T>));
        auto returned = std::move(found->second);
        spawned_.erase(found);
        OnDespawned(item);
        idle_.push_front(std::move(returned));
    }

    /// Makes or destroys idle objects until there are exactly this many.
    void Resize(size_t idle) {
        while (idle_.size() > idle) {
            auto item = std::move(idle_.back());
            idle_.pop_back();
            OnDestroyed(*item);
        }
        while (idle_.size() < idle) {
            auto item = make_();
            OnCreated(*item);
            idle_.push_back(std::move(item));
        }
    }
    size_t IdleCount() const { return idle_.size(); }

    void ItemsFrom(std::function<std::shared_ptr<T>()> make) { make_ = std::move(make); }

protected:
    virtual void OnCreated(T&) {}
    virtual void OnSpawned(T&) {}
    virtual void OnDespawned(T&) {}
    virtual void OnDestroyed(T&) {}

private:
    std::function<std::shared_ptr<T>()> make_;
    std::deque<std::shared_ptr<T>> idle_;
    std::unordered_map<T*, std::shared_ptr<T>> spawned_;
};
