// What is heard.
#pragma once

#include "engine/data/resources.h"
#include "engine/math/math.h"
#include "engine/time/frame_loop.h"

class AudioOutput;
class AudioSource;
class Background;
class LivePerformance;

/// A sound by its name: "Fx/TreeChop" is `data/sounds/Fx/TreeChop.json`. "Fx/TreeChop:2" is a variation of it, with
/// other noise and a slightly other pitch.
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

/// Knows what plays. Sounds run out by the clock, in real time, whether anybody hears them or not.
class Audio {
public:
    Audio(FrameLoop& loop, const Clock& clock, Resources& resources);
    ~Audio();

    /// From now on everything is heard, if the machine can. False if it cannot.
    bool Open();
    bool Has(const AudioClip& clip) const;
    /// Seconds. `DataError` for an unknown sound.
    float Length(const AudioClip& clip);

    /// Halts all sources but those that ignore it.
    void Paused(bool paused) { paused_ = paused; }
    bool Paused() const { return paused_; }

    /// Where the player's ears are. Until somebody says so, they are everywhere.
    void Hear(const Vector3& position, const Quaternion& rotation) { ears_ = {position, rotation}; }

    /// Told of everything that begins to play.
    Subscription OnPlay(std::function<void(const AudioSource&, const AudioClip&, float volume)> listener) {
        return played_.Add(std::move(listener));
    }

private:
    friend class AudioSource;
    struct Clip;
    static constexpr int NotYet = -1, NoRoom = -2; // in place of a channel
    struct Voice {
        const AudioSource* source;
        std::shared_ptr<Clip> clip;
        bool once;   // over the source's own clip
        float scale; // of the source's volume
        bool loops;
        float left; // seconds
        int channel = NotYet;
        std::shared_ptr<LivePerformance> music = nullptr; // which is made while it plays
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
    std::unique_ptr<AudioOutput> output_;             // before the clips go, whose samples it plays
    std::unique_ptr<Background> renderer_, musician_; // who must not wait for all the others
    Subscription update_;
};
