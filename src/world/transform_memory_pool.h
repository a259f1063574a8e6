// The base of all pools of scene objects.
#pragma once

#include "engine/container/memory_pool.h"
#include "engine/scene/scene_object.h"

/// Views in a pool wait far below every location.
inline constexpr Vector3 PoolPosition{0, -5000, 0};

template <class T, class Contract = IMemoryPool<T>>
class TransformMemoryPool : public MemoryPool<T, Contract> {
public:
    /// Destroys some of the waiting views if there are too many.
    void Despawn(T& item) override {
        MemoryPool<T, Contract>::Despawn(item);
        if (this->IdleCount() > mostIdle_) this->Resize(mostIdle_);
    }

protected:
    size_t mostIdle_ = 10;

    void OnCreated(T& item) override {
        auto despawn = [this, &item](auto&&...) { Despawn(item); };
        if constexpr (requires { item.SetDespawn(despawn); }) item.SetDespawn(despawn); // the view can return itself
        Park(item);
    }
    void OnDespawned(T& item) override { Park(item); }
    void OnDestroyed(T& item) override { item.GetObject().Destroy(); }

private:
    void Park(T& item) { item.GetTransform().Place(PoolPosition, {}); }
};
