// The sounds that things make. If there are several, one is chosen at random; if there are none, the clip is empty.
#pragma once

#include "engine/audio/audio.h"
#include "model/tables/rows.h"

class IFootstepSoundBase {
public:
    virtual ~IFootstepSoundBase() = default;
    virtual AudioClip GetRandomPlayerStepClip(ESurfaceType surfaceType) const = 0;
    virtual AudioClip GetRandomZombieStepClip(ESurfaceType surfaceType) const = 0;
};

class IPlayerSoundBase {
public:
    virtual ~IPlayerSoundBase() = default;
    virtual AudioClip GetRandomJump() const = 0;
    virtual AudioClip GetRandomLand(ESurfaceType surfaceType) const = 0;
};

class ISoundBase {
public:
    virtual ~ISoundBase() = default;
    virtual AudioClip GetRandomClip(ESoundFxType soundFxType) const = 0;
};

/// `volume` is set to 0 if there is no clip.
class IZombieSoundBase {
public:
    virtual ~IZombieSoundBase() = default;
    virtual AudioClip GetRandomCalm(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomAggression(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomImpact(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomDeath(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomFirstAttack(EEnemyType enemyType, float& volume) const = 0;
    virtual AudioClip GetRandomSecondAttack(EEnemyType enemyType, float& volume) const = 0;
};
