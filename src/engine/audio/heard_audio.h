// For tests: plays nothing, but lists what would be heard.
#pragma once

#include "engine/audio/sound_player.h"

// Records the clips given to both forms of `PlayFx` in `played`, in call order, and ignores all
// else, even `PlayUi`. Text is kept as given, so "Crack" appears without the "Fx/" folder.
struct HeardAudio final : Implements<IVzAudio> {
    std::vector<std::string> played;
    void PlayMusic() override {}
    void StopMusic() override {}
    void PauseMusic() override {}
    void UnpauseMusic() override {}
    void PlayFx(const std::string& clip, float) override { played.push_back(clip); }
    void PlayFx(const AudioClip& clip, float) override { played.push_back(clip.name); }
    void PlayUi(const std::string&, float) override {}
    void StopFxAndUi() override {}
    void SetMusicVolume(float) override {}
    void SetFxAndUiVolume(float) override {}
};
