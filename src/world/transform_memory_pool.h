// The base of all pools of scene objects.
#pragma once

#include "engine/container/memory_pool.h"
#include "engine/scene/scene_object.h"

/// What waits in a pool stands far below every location.
inline constexpr Vector3 PoolPosition{0, -5000, 0};

template <class T, class Contract = IMemoryPool<T>>
class TransformMemoryPool : public MemoryPool<T, Contract> {
public:
    /// What once was needed in great numbers does not wait for ever.
    void Despawn(T& item) override {
        MemoryPool<T, Contract>::Despawn(item);
        if (this->IdleCount() > mostIdle_) this->Resize(mostIdle_);
    }

protected:
    size_t mostIdle_ = 10;

    void OnCreated(T& item) override {
        auto despawn = [this, &item](auto&&...) { Despawn(item); };
        if constexpr (requires { item.SetDespawn(despawn); }) item.SetDespawn(despawn); // it can give itself back
        Park(item);
    }
    void OnDespawned(T& item) override { Park(item); }
    void OnDestroyed(T& item) override { item.GetObject().Destroy(); }

private:
    void Park(T& item) { item.GetTransform().Place(PoolPosition, {}); }
};
