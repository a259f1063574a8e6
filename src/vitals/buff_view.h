// Effects that are attached to entities with a buff.
#pragma once

#include "world/transform_memory_pool.h"

class ParticleSystem;

class ABuffView : public Component {
public:
    /// Plays or stops the effects of all child objects.
    void SetActivated(bool activated);
    void SetParent(Transform* parent);

protected:
    void OnCreated() override;

private:
    std::vector<Ref<ParticleSystem>> effects_;
};

class IBuffViewPool : public IMemoryPool<ABuffView> {};

template <class Contract>
class ABuffViewPool : public TransformMemoryPool<ABuffView, Contract> {
protected:
    void OnSpawned(ABuffView& view) override { view.SetActivated(true); }
    void OnDespawned(ABuffView& view) override {
        view.SetActivated(false);
        view.SetParent(nullptr);
        TransformMemoryPool<ABuffView, Contract>::OnDespawned(view);
    }
};

class BuffModel;
class GameEntity;
/// Adds an effect to the buff. It is attached to the subject for as long as the buff is active.
void ShowOn(GameEntity& subject, BuffModel& model, IBuffViewPool& views);

class BurnBuffView final : public ABuffView {};
class IBurnBuffViewPool : public IBuffViewPool {};
class BurnBuffViewPool final : public ABuffViewPool<IBurnBuffViewPool> {};
