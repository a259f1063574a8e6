/*
 * Plays samples through SDL_mixer. `Take` claims a free channel and wraps the caller's samples
 * without copying them, `Start` sets it playing, and `Stop` gives it back. A source that makes its
 * samples on the go runs as an effect on a channel that loops silence. The mix of all channels
 * passes through one knob at the end, which is given the headroom that the samples left free.
 */
#include "engine/audio/audio_output.h"

#include "engine/audio/tone.h"
#include "engine/log/log.h"

#include <SDL.h>
#include <SDL_mixer.h>

namespace {

class MixerOutput final : public AudioOutput {
public:
    static constexpr int Channels = 64;

    MixerOutput() : playing_(Channels), sources_(Channels) {
        Mix_AllocateChannels(Channels);
        auto use = [](void* knob, Uint8* samples, int bytes) {
            static_cast<Knob*>(knob)->Turn({reinterpret_cast<int16_t*>(samples), static_cast<size_t>(bytes) / 2},
                                           Headroom);
        };
        // The mixer keeps the address of `knob_` and calls this on its audio thread, so the object
        // must not move.
        Mix_SetPostMix(use, &knob_);
    }
    ~MixerOutput() override {
        // Halts all channels before their chunks are freed, as the mixer could still be reading
        // them. Freeing the null of an unused channel does nothing.
        Mix_HaltChannel(-1);
        for (auto* chunk : playing_) Mix_FreeChunk(chunk);
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    int Start(std::span<const int16_t> samples, bool loops) override {
        int channel = Take(samples);
        if (channel >= 0) Mix_PlayChannel(channel, playing_[static_cast<size_t>(channel)], loops ? -1 : 0);
        return channel;
    }
    /// The mixer plays silence in a loop, and the source writes over it.
    int Start(std::function<void(std::span<int16_t>)> source) override {
        // One second in stereo. All such channels can share it, because an effect writes to the
        // mixer's copy and not to the chunk.
        static const std::vector<int16_t> silence(2 * SampleRate);
        int channel = Take(silence);
        if (channel < 0) return channel;
        auto fill = [](int, void* samples, int bytes, void* from) {
            auto& source = *static_cast<std::function<void(std::span<int16_t>)>*>(from);
            source({static_cast<int16_t*>(samples), static_cast<size_t>(bytes) / sizeof(int16_t)});
        };
        // The mixer gets the address of this element, so `sources_` keeps the size it was made
        // with.
        auto& kept = sources_[static_cast<size_t>(channel)];
        kept = std::move(source);
        Mix_PlayChannel(channel, playing_[static_cast<size_t>(channel)], -1);
        Mix_RegisterEffect(channel, fill, nullptr, &kept);
        return channel;
    }
    void Stop(int channel) override {
        // Must come first: it ends the mixer's use of the chunk and of the source, which are
        // released next.
        Mix_HaltChannel(channel);
        Mix_FreeChunk(std::exchange(playing_[static_cast<size_t>(channel)], nullptr));
        sources_[static_cast<size_t>(channel)] = nullptr;
    }
    void Pause(int channel, bool paused) override { paused ? Mix_Pause(channel) : Mix_Resume(channel); }
    void Volume(int channel, float left, float right) override {
        // The louder ear sets the channel's volume and panning lowers the other: 0.2 and 0.4 give
        // volume 51 of 128 and panning 127 and 255. The lower limit avoids dividing by 0 when both
        // are silent.
        float louder = std::max({left, right, 1e-6f});
        Mix_Volume(channel, static_cast<int>(louder * MIX_MAX_VOLUME));
        Mix_SetPanning(channel, static_cast<Uint8>(left / louder * 255), static_cast<Uint8>(right / louder * 255));
    }

private:
    /// Takes a free channel for these samples. The channel is silent until it gets a volume.
    int Take(std::span<const int16_t> samples) {
        // A sound that has run out still holds its channel until `Stop` is called.
        auto free = std::ranges::find(playing_, nullptr);
        if (free == playing_.end()) return -1;
        int channel = static_cast<int>(free - playing_.begin());
        auto* bytes = const_cast<Uint8*>(reinterpret_cast<const Uint8*>(samples.data())); // the mixer only reads
        *free = Mix_QuickLoad_RAW(bytes, static_cast<Uint32>(samples.size_bytes()));
        Mix_Volume(channel, 0);
        return channel;
    }

    Knob knob_;
    std::vector<Mix_Chunk*> playing_; // by channel; null if the channel is free
    std::vector<std::function<void(std::span<int16_t>)>> sources_;
};

} // namespace

std::unique_ptr<AudioOutput> AudioOutput::Open() {
    constexpr int bufferFrames = 1024;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        if (Mix_OpenAudioDevice(SampleRate, AUDIO_S16SYS, 2, bufferFrames, nullptr, 0) == 0)
            return std::make_unique<MixerOutput>();
        // Undoes the initialisation that succeeded. After a successful opening, the destructor
        // does this.
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    Log::Warning("[Audio] There will be no sound: {0}", SDL_GetError());
    return nullptr;
}
