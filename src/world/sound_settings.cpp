/*
 * Holds the tables of footstep, player, effect and enemy sounds and picks a random clip from them.
 * A request finds the row for its key and hands that row's clips to ClipChance, which returns an
 * empty clip if there is no row or no clip in it. Callers therefore get silence instead of an
 * error. Gaps in the data are reported by the Check methods, which go through the possible keys
 * and look for their sounds.
 */
#include "world/sound_settings.h"

#include "model/tables/chance.h"
#include "model/tables/tables.h"

namespace {

using Clips = std::vector<AudioClip>;

/// Returns one of the clips, or an empty one.
class ClipChance {
public:
    // Takes a pointer so that a row that wasn't found can be passed on as null, and is handled
    // like an empty list.
    AudioClip OneOf(const Clips* clips) const { return clips && !clips->empty() ? chance_.OneOf(*clips) : AudioClip{}; }

private:
    Chance chance_;
};

// The clips for one surface; the surface is the key by which Find looks up the row.
struct SurfaceSound {
    ESurfaceType surfaceType{};
    Clips clips;
    FIELDS(SurfaceSound, (surfaceType, Key()), clips)
};

// The result points into the table's own row, so it is valid only as long as `sounds` isn't
// changed.
const Clips* Find(const std::vector<SurfaceSound>& sounds, ESurfaceType surfaceType) {
    auto* row = FindRow(sounds, &SurfaceSound::surfaceType, surfaceType);
    return row ? &row->clips : nullptr;
}

void CheckAllSurfaces(TableCheck& check, const std::vector<SurfaceSound>& sounds) {
    // Goes through the surfaces and not the rows, because a surface without a row would otherwise
    // go unnoticed. A row with an empty list is reported too.
    for (ESurfaceType type : AllOf<ESurfaceType>()) {
        auto* clips = Find(sounds, type);
        check.Expect(clips && !clips->empty(), "{0} makes no sound", type);
    }
}

struct FootstepSoundBase final : IFootstepSoundBase {
    std::vector<SurfaceSound> playerFootsteps, zombieFootsteps;
    // Not listed in FIELDS, since it is a tool for picking and not data of the table.
    ClipChance chance_;

    AudioClip GetRandomPlayerStepClip(ESurfaceType surfaceType) const override {
        return chance_.OneOf(Find(playerFootsteps, surfaceType));
    }
    AudioClip GetRandomZombieStepClip(ESurfaceType surfaceType) const override {
        return chance_.OneOf(Find(zombieFootsteps, surfaceType));
    }

    void Check(TableCheck& check) const {
        CheckAllSurfaces(check, playerFootsteps);
        CheckAllSurfaces(check, zombieFootsteps);
    }

    FIELDS(FootstepSoundBase, playerFootsteps, zombieFootsteps)
};

struct PlayerSoundBase final : IPlayerSoundBase {
    Clips jumpClips;
    std::vector<SurfaceSound> landSounds;
    ClipChance chance_;

    // Jumps don't depend on the surface, so there is one list and no lookup. An empty list gives
    // an empty clip.
    AudioClip GetRandomJump() const override { return chance_.OneOf(&jumpClips); }
    AudioClip GetRandomLand(ESurfaceType surfaceType) const override {
        return chance_.OneOf(Find(landSounds, surfaceType));
    }

    void Check(TableCheck& check) const { CheckAllSurfaces(check, landSounds); }

    FIELDS(PlayerSoundBase, jumpClips, landSounds)
};

struct FxSound {
    ESoundFxType soundFxType{};
    Clips clips;
    FIELDS(FxSound, (soundFxType, Key()), clips)
};

struct SoundBase final : ISoundBase {
    std::vector<FxSound> sounds;
    ClipChance chance_;

    AudioClip GetRandomClip(ESoundFxType soundFxType) const override {
        auto* row = FindRow(sounds, &FxSound::soundFxType, soundFxType);
        return chance_.OneOf(row ? &row->clips : nullptr);
    }

    void Check(TableCheck& check) const {
        // None is exempt, so it may lack a row or clips. The other types are tested through the
        // same method that callers use, so a missing row and an empty list both fail.
        for (ESoundFxType type : AllOf<ESoundFxType>())
            check.Expect(type == ESoundFxType::None || GetRandomClip(type), "{0} makes no sound", type);
    }

    FIELDS(SoundBase, sounds)
};

// One volume applies to all clips of the list, whichever is picked.
struct ClipsWithVolume {
    float volume = 0;
    Clips value;
    FIELDS(ClipsWithVolume, volume, value)
};

// One row for each type of enemy, with a separate list and volume for every kind of sound.
struct ZombieSound {
    EEnemyType enemyType{};
    ClipsWithVolume calm, aggression, impact, death, firstAttack, secondAttack;
    FIELDS(ZombieSound, (enemyType, Key()), calm, aggression, impact, death, firstAttack, secondAttack)
};

struct ZombieSoundBase final : IZombieSoundBase {
    std::vector<ZombieSound> sounds;
    ClipChance chance_;

    // `kind` points to the member of the row to use, so the six public methods differ only in the
    // member they pass. For a type without a row, the clip is empty and `volume` becomes 0.
    AudioClip Random(EEnemyType enemyType, ClipsWithVolume ZombieSound::*kind, float& volume) const {
        auto* row = FindRow(sounds, &ZombieSound::enemyType, enemyType);
        AudioClip clip = chance_.OneOf(row ? &(row->*kind).value : nullptr);
        // A clip can come only from a row that was found, so `row` isn't null when its volume is
        // read. The assignment also overwrites whatever the caller had in `volume`.
        volume = clip ? (row->*kind).volume : 0;
        return clip;
    }

    AudioClip GetRandomCalm(EEnemyType type, float& volume) const override {
        return Random(type, &ZombieSound::calm, volume);
    }
    AudioClip GetRandomAggression(EEnemyType type, float& volume) const override {
        return Random(type, &ZombieSound::aggression, volume);
    }
    AudioClip GetRandomImpact(EEnemyType type, float& volume) const override {
        return Random(type, &ZombieSound::impact, volume);
    }
    AudioClip GetRandomDeath(EEnemyType type, float& volume) const override {
        return Random(type, &ZombieSound::death, volume);
    }
    AudioClip GetRandomFirstAttack(EEnemyType type, float& volume) const override {
        return Random(type, &ZombieSound::firstAttack, volume);
    }
    AudioClip GetRandomSecondAttack(EEnemyType type, float& volume) const override {
        return Random(type, &ZombieSound::secondAttack, volume);
    }

    // Asks just for a row for each type. The lists within it may be empty, and such a sound then
    // yields an empty clip with volume 0.
    void Check(TableCheck& check) const {
        check.ExpectEach<EEnemyType>("{0} has no voice",
                                     [&](EEnemyType type) { return FindRow(sounds, &ZombieSound::enemyType, type); });
    }

    FIELDS(ZombieSoundBase, sounds)
};

} // namespace

REGISTER_TABLE(IFootstepSoundBase, FootstepSoundBase)
REGISTER_TABLE(IPlayerSoundBase, PlayerSoundBase)
REGISTER_TABLE(ISoundBase, SoundBase)
REGISTER_TABLE(IZombieSoundBase, ZombieSoundBase)
