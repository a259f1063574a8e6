// Objects in the first location that are only there for the tutorial.
#pragma once

#include "engine/container/holder.h"
#include "engine/data/enums.h"
#include "engine/interface.h"
#include "engine/scene/ref.h"

ENUM(EZombieAction, Idle, Run, Attack, Agonize)

struct ITutorialView : Interface {
    virtual void SpawnStaticZombies() = 0;
    /// Creates the enemies that run after the train.
    virtual void SpawnMovingZombies() = 0;
    virtual void SetStationBordersEnabled(bool enable) = 0;
};

/// Empty in all other locations.
class ITutorialViewHolder : public IHolder<Ref<ITutorialView>> {};
