// A short effect in the world: a hit, a shot, an explosion.
#pragma once

#include "engine/streams/subscription.h"
#include "model/records/keys.h"
#include "world/linkable_view.h"

struct IBodyTime;
struct IFxRepository;

/// Plays when it is taken from its pool, and returns to the pool by itself. It uses `IBodyTime`, so a fire is visible
/// for as long as it causes damage.
class FxView final : public ObjectView, public IFrameHook {
public:
    void OnSpawn(FxType fxType);
    FxType ApplyFxType() const { return applyFxType_; }
    void End();

    void Frame() override;

    DERIVED_FIELDS(FxView, ObjectView, deactivateTime_)

protected:
    void DestroyObject() override { End(); }

private:
    void DisableEffect();

    float deactivateTime_ = 0.5f; // seconds
    FxType applyFxType_{};
    Needed<IFxRepository> effects_{this};
    Needed<IBodyTime> time_{this};
    Subscription wait_;
};
