// What stands in the first location for the tutorial alone.
#pragma once

#include "engine/container/holder.h"
#include "engine/data/enums.h"
#include "engine/scene/ref.h"

ENUM(EZombieAction, Idle, Run, Attack, Agonize)

class ITutorialView {
public:
    virtual ~ITutorialView() = default;
    virtual void SpawnStaticZombies() = 0;
    /// Those that run after the train.
    virtual void SpawnMovingZombies() = 0;
    virtual void SetStationBordersEnabled(bool enable) = 0;
};

/// Empty outside of that location.
class ITutorialViewHolder : public IHolder<Ref<ITutorialView>> {};
