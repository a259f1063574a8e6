#pragma once

#include "engine/audio/sound_player.h"
#include "engine/container/container.h"
#include "engine/scene/scene_object.h"

/// Binds the services for sound. Put it on the same object as the container.
class AudioInstaller final : public Component, public IInstaller {
public:
    Template sources{"audio_sources"};
    std::vector<AudioClip> Tracks;
    DERIVED_FIELDS(AudioInstaller, Component, sources, Tracks)

    void InstallBindings(Container& container) override;
};
