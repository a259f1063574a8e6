// The sounds that things make. If there are several, one is chosen at random; if there are none, the clip is empty.
#pragma once

#include "engine/audio/audio.h"
#include "engine/interface.h"
#include "model/tables/rows.h"

struct IFootstepSoundBase : Interface {
    virtual AudioClip GetRandomPlayerStepClip(ESurfaceType surfaceType) const = 0;
    virtual AudioClip GetRandomZombieStepClip(ESurfaceType surfaceType) const = 0;
};

struct IPlayerSoundBase : Interface {
    virtual AudioClip GetRandomJump() const = 0;
    virtual AudioClip GetRandomLand(ESurfaceType surfaceType) const = 0;
};

struct ISoundBase : Interface {
    virtual AudioClip GetRandomClip(ESoundFxType soundFxType) const = 0;
};

/// `volume` is set to 0 if there is no clip.
struct IZombieSoundBase : Interface {
    virtual AudioClip GetRandomCalm(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomAggression(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomImpact(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomDeath(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomFirstAttack(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomSecondAttack(EEnemyType enemyType, float& volume) const = 0;
};
