#include "engine/audio/audio_output.h"

#include "engine/audio/synth.h"
#include "engine/log/log.h"

#include <SDL.h>
#include <SDL_mixer.h>

namespace {

class MixerOutput final : public AudioOutput {
public:
    static constexpr int Channels = 32;

    MixerOutput() : playing_(Channels) { Mix_AllocateChannels(Channels); }
    ~MixerOutput() override {
        Mix_HaltChannel(-1);
        for (auto* chunk : playing_) Mix_FreeChunk(chunk);
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    int Start(std::span<const int16_t> samples, bool loops) override {
        auto free = std::find(playing_.begin(), playing_.end(), nullptr);
        if (free == playing_.end()) return -1;
        int channel = static_cast<int>(free - playing_.begin());
        auto* bytes = const_cast<Uint8*>(reinterpret_cast<const Uint8*>(samples.data())); // the mixer only reads
        *free = Mix_QuickLoad_RAW(bytes, static_cast<Uint32>(samples.size_bytes()));
        Mix_Volume(channel, 0); // until it has one
        Mix_PlayChannel(channel, *free, loops ? -1 : 0);
        return channel;
    }
    void Stop(int channel) override {
        Mix_HaltChannel(channel);
        Mix_FreeChunk(std::exchange(playing_[static_cast<size_t>(channel)], nullptr));
    }
    void Pause(int channel, bool paused) override { paused ? Mix_Pause(channel) : Mix_Resume(channel); }
    void Volume(int channel, float left, float right) override {
        float louder = std::max({left, right, 1e-6f});
        Mix_Volume(channel, static_cast<int>(louder * MIX_MAX_VOLUME));
        Mix_SetPanning(channel, static_cast<Uint8>(left / louder * 255), static_cast<Uint8>(right / louder * 255));
    }

private:
    std::vector<Mix_Chunk*> playing_; // by channel; null if it is free
};

} // namespace

std::unique_ptr<AudioOutput> AudioOutput::Open() {
    constexpr int bufferFrames = 1024;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        if (Mix_OpenAudioDevice(SampleRate, AUDIO_S16SYS, 2, bufferFrames, nullptr, 0) == 0)
            return std::make_unique<MixerOutput>();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    Log::Warning("[Audio] There will be no sound: {0}", SDL_GetError());
    return nullptr;
}
