// A short effect in the world: a hit, a shot, an explosion.
#pragma once

#include "engine/render/particle_system.h"
#include "engine/time/timers.h"
#include "model/records/keys.h"
#include "world/linkable_view.h"

class IFxRepository;

/// Plays when its pool hands it out, and gives itself back soon after.
class FxView final : public ObjectView {
public:
    void OnSpawn(FxType fxType);
    FxType ApplyFxType() const { return applyFxType_; }
    void End();

    DERIVED_FIELDS(FxView, ObjectView, deactivateTime_)

protected:
    void DestroyObject() override { End(); }

private:
    void DisableEffect();

    float deactivateTime_ = 0.5f; // seconds
    FxType applyFxType_{};
    Needed<IFxRepository> effects_{this};
    Needed<Timers> timers_{this};
    Subscription wait_;
};
