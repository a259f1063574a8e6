// Plays sounds.
#pragma once

#include "engine/data/resources.h"
#include "engine/math/math.h"
#include "engine/time/frame_loop.h"

class AudioOutput;
class AudioSource;
class Background;
class LivePerformance;

/// A sound by its name: "Fx/TreeChop" is `data/sounds/Fx/TreeChop.json`. "Fx/TreeChop:2" is a variation of it, with
/// different noise and a slightly different pitch.
struct AudioClip {
    std::string name;
    explicit operator bool() const { return !name.empty(); }
    bool operator==(const AudioClip&) const = default;
};
template <>
struct CustomField<AudioClip> {
    static constexpr std::string_view Name = "sound";
    static void Read(const Json& json, AudioClip& value, JsonReader& reader);
    static Json Write(const AudioClip& value) { return value.name; }
};

/// Plays the sounds of all sources. Each sound ends after its length in real time, even if the machine cannot play it.
class Audio {
public:
    Audio(FrameLoop& loop, const Clock& clock, Resources& resources);
    ~Audio();

    /// Opens the loudspeakers. Returns false if the machine cannot play sound.
    bool Open();
    bool Has(const AudioClip& clip) const;
    /// The length in seconds. Throws `DataError` if there is no such sound.
    float Length(const AudioClip& clip);

    /// Pauses all sources except those with `ignoresPause`.
    void Paused(bool paused) { paused_ = paused; }
    bool Paused() const { return paused_; }

    /// Sets where the player's ears are. Until the first call, distance does not matter.
    void Hear(const Vector3& position, const Quaternion& rotation) { ears_ = {position, rotation}; }

    /// Calls the listener for each sound that begins to play.
    Subscription OnPlay(std::function<void(const AudioSource&, const AudioClip&, float volume)> listener) {
        return played_.Add(std::move(listener));
    }

private:
    friend class AudioSource;
    struct Clip;
    static constexpr int NotYet = -1, NoRoom = -2; // instead of a channel number
    struct Voice {
        const AudioSource* source;
        std::shared_ptr<Clip> clip;
        bool once;   // played once, over the source's own clip
        float scale; // multiplies the source's volume
        bool loops;
        float left; // seconds
        int channel = NotYet;
        std::shared_ptr<LivePerformance> music = nullptr; // only for music, which is made while it plays
    };

    std::shared_ptr<Clip> Load(const AudioClip& clip);
    void Play(const AudioSource& source, const AudioClip& clip, bool once, float scale);
    void Stop(const AudioSource& source, bool onlyItsClip);
    bool IsPlaying(const AudioSource& source) const;
    void Update();
    void Render(const std::shared_ptr<Clip>& clip);
    void Output(Voice& voice);
    void Start(Voice& voice);
    bool Halts(const Voice& voice) const;

    const Clock& clock_;
    Resources& resources_;
    std::map<std::string, std::shared_ptr<Clip>> clips_;
    std::vector<Voice> voices_;
    bool paused_ = false;
    std::optional<std::pair<Vector3, Quaternion>> ears_;
    Observers<const AudioSource&, const AudioClip&, float> played_;
    std::unique_ptr<AudioOutput> output_;             // destroyed before the clips, because it plays their samples
    std::unique_ptr<Background> renderer_, musician_; // music has its own thread, so it never waits for other sounds
    Subscription update_;
};
