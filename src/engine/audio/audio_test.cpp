/*
 * Tests sound at three levels. Rendered samples are measured directly, the knob gets a wave that
 * is too loud, and sources play in a whole engine with a temporary folder. Two of the engine tests
 * need no output, because voices count down without one. The last one lets SDL write to a file and
 * measures what arrives there.
 */
#include "engine/audio/audio_output.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/synth.h"
#include "engine/audio/tone.h"
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"

#include <gtest/gtest.h>

#include <SDL_stdinc.h>

namespace {

float Loudest(std::span<const int16_t> samples) {
    // Samples are widened to int, because the opposite of -32768 does not fit into 16 bits.
    int loudest = 0;
    for (int sample : samples) loudest = std::max(loudest, std::abs(sample));
    return static_cast<float>(loudest) / 32767;
}

Sound SoundOf(std::string_view json) { return FromJson<Sound>(Json::Parse(json)); }

/// How often per second the left ear's samples rise through zero.
float Frequency(const std::vector<int16_t>& samples) {
    int waves = 0;
    for (size_t i = 2; i < samples.size(); i += 2) waves += samples[i - 2] < 0 && samples[i] >= 0;
    // A second holds 2 * SampleRate values, as the ears alternate. 440 rises within half a second
    // therefore mean 880 per second.
    return static_cast<float>(waves) * SampleRate * 2 / static_cast<float>(samples.size());
}

TEST(Synth, PlaysTheWrittenNotes) {
    struct {
        // JSON text, so the name of a note brings its own quotes and a plain frequency has none.
        std::string_view pitch;
        float frequency;
    } cases[] = {{"\"A4\"", 440}, {"\"C4\"", 261.6f}, {"\"F#3\"", 185}, {"\"Bb5\"", 932.3f}, {"300", 300}};
    for (auto& [pitch, frequency] : cases) {
        auto sound = SoundOf("{ \"layers\": [{ \"hold\": 1, \"pitch\": " + std::string(pitch) + " }] }");
        EXPECT_NEAR(Frequency(Render(sound)), frequency, 2) << pitch;
    }
    // Half a second each: A4, silence, then A5 for two steps. The right ear hears nothing.
    auto tune = Render(
        SoundOf(R"({ "length": 2, "layers": [{ "notes": "A4 . A5 -", "hold": 0.45, "decay": 0.02, "pan": -1 }] })"));
    // Doubling after the cast keeps the index even, so each part begins with a sample for the left
    // ear.
    auto part = [&](float from, float to) {
        return std::vector(tune.begin() + static_cast<ptrdiff_t>(from * SampleRate) * 2,
                           tune.begin() + static_cast<ptrdiff_t>(to * SampleRate) * 2);
    };
    // The parts stay clear of the edges of the notes. In 0.3 seconds, one wave counted too many or
    // too few changes the result by about 3.3, which the tolerance of 8 allows.
    EXPECT_NEAR(Frequency(part(0.1f, 0.4f)), 440, 8);
    EXPECT_EQ(Loudest(part(0.5f, 1)), 0);
    EXPECT_NEAR(Frequency(part(1.1f, 1.9f)), 880, 8);
    // Odd places belong to the right ear.
    for (size_t i = 1; i < tune.size(); i += 2) ASSERT_EQ(tune[i], 0);
    EXPECT_THROW(SoundOf(R"({ "layers": [{ "notes": "A4 H4" }] })"), DataError);
    EXPECT_THROW(SoundOf(R"({ "layers": [{ "pitch": [0, 100] }] })"), DataError);
}

TEST(Synth, ALoopHasNoSeam) {
    auto samples = Render(SoundOf(
        R"({ "loops": true, "length": 2, "layers": [{ "wave": "Noise", "steady": true, "attack": 0.5, "lowPass": 400 }] })"));
    auto power = [&](size_t first) { // in a tenth of a second
        double sum = 0;
        // A fifth of the rate is a tenth of a second, as there are two values per moment. The
        // index wraps around, like the loop itself.
        for (size_t i = 0; i < SampleRate / 5; i++) sum += std::pow(samples[(first + i) % samples.size()], 2);
        return std::sqrt(sum);
    };
    double middle = power(SampleRate * 2);
    // An attack that was played at the start of each round would show up as quiet first tenths.
    for (size_t tenth = 0; tenth < 20; tenth++) EXPECT_NEAR(power(tenth * SampleRate / 5) / middle, 1, 0.45) << tenth;
    int step = 0;
    for (size_t i = 2; i < samples.size(); i += 2) step = std::max(step, std::abs(samples[i] - samples[i - 2]));
    // The jump from the last sample back to the first may not be larger than the largest jump
    // inside the sound.
    EXPECT_LE(std::abs(samples[0] - samples[samples.size() - 2]), step);
}

TEST(Synth, EachVariationIsDifferentAndReproducible) {
    auto sound = SoundOf(R"({ "layers": [{ "wave": "Noise" }] })");
    EXPECT_EQ(Render(sound, 1), Render(sound, 1));
    EXPECT_NE(Render(sound, 1), Render(sound, 2));
}

/// If many sounds are too loud together, all are turned down, and each is still heard from its own place.
TEST(Knob, LoudSoundsAreTurnedDownWithoutDistortion) {
    std::vector<int16_t> samples;
    auto wave = [](int i) { return std::sin(2 * Pi * 440 * static_cast<float>(i) / SampleRate); };
    for (int i = 0; i < SampleRate / 10; i++)
        for (float side : {1.f, 0.5f}) samples.push_back(static_cast<int16_t>(32767 * wave(i) * side));
    // Three times as loud, the left ear would peak at 98301, so the knob has to hold it at the
    // 32767 that fits.
    Knob().Turn(samples, 3);
    // The first fiftieth of a second is not checked, which leaves the knob time to settle.
    for (int i = SampleRate / 50; i < SampleRate / 10; i++) {
        float left = samples[static_cast<size_t>(i) * 2], right = samples[static_cast<size_t>(i) * 2 + 1];
        EXPECT_NEAR(left, 32767 * wave(i), 700);
        // Both ears must be turned down by the same factor, or the sound would seem to move.
        EXPECT_NEAR(right, left / 2, 2);
    }
}

TEST(Synth, AllShippedSoundsAreAudible) {
    Resources resources;
    auto paths = resources.List("sounds");
    EXPECT_FALSE(paths.empty());
    for (auto& path : paths) {
        auto sound = resources.Load<Sound>(path);
        EXPECT_GT(sound.Length(), 0) << path;
        // Holds if exactly one of the two is true: the sound is music, or it has layers.
        EXPECT_NE(sound.IsMusic(), !sound.layers.empty()) << path << ": needs either layers or parts";
        for (auto& layer : sound.layers)
            EXPECT_FALSE(layer.steady && !(sound.loops && sound.length))
                << path << ": only a loop with a length can be steady";
        if (sound.Length() > 5) continue; // music takes long to make
        EXPECT_GT(Loudest(Render(sound)), 0.1f) << path;
    }
}

// Gives each test an engine with a single sound, one second long, and records the name and volume
// of each sound that begins. The file is written in the constructor, before a test can ask for it.
struct AudioTest : testing::Test {
    AudioTest() {
        std::filesystem::create_directories(folder.Path() / "sounds" / "Fx");
        WriteSafely(files, folder.Path() / "sounds" / "Fx" / "Second.json",
                    R"({ "length": 1, "layers": [{ "pitch": 440, "hold": 1 }] })");
        listener = engine.audio.OnPlay(
            [this](auto&, const AudioClip& clip, float volume) { played.emplace_back(clip.name, volume); });
    }
    AudioSource& Source() {
        auto& source = engine.scenes.Create("Bell").Add<AudioSource>();
        source.clip = {"Fx/Second"};
        return source;
    }
    void Wait(float seconds) {
        // The margin absorbs rounding, so 0.9 seconds are nine steps and not ten.
        for (float passed = 0; passed < seconds - 0.01f; passed += 0.1f) engine.Step(0.1f);
    }

    // Declared before the files and the engine, so it exists before they use its path and is
    // removed after they are gone.
    TemporaryFolder folder;
    Files files{folder.Path()};
    Engine engine{folder.Path()};
    Subscription listener;
    std::vector<std::pair<std::string, float>> played;
};

TEST_F(AudioTest, SoundsPlayInRealTimeWhateverTheTimeScale) {
    AudioSource& source = Source();
    source.volume = 0.5f;
    engine.clock.TimeScale(0); // does not affect sound
    source.Play();
    Wait(0.9f);
    EXPECT_TRUE(source.IsPlaying());
    source.PlayOneShot({"Fx/Second:2"}, 0.5f);
    // 1.1 seconds in, the first sound is over. The second one began at 0.9 and keeps the source
    // playing until about 1.9.
    Wait(0.2f);
    EXPECT_TRUE(source.IsPlaying());
    Wait(0.9f);
    EXPECT_FALSE(source.IsPlaying());
    // The volume of 0.5 times the scale of 0.5 gives 0.25.
    EXPECT_EQ(played, (std::vector<std::pair<std::string, float>>{{"Fx/Second", 0.5f}, {"Fx/Second:2", 0.25f}}));

    source.loop = true;
    source.Play();
    Wait(3);
    EXPECT_TRUE(source.IsPlaying());
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_THROW(source.PlayOneShot({"Fx/Nothing"}), DataError);
}

TEST_F(AudioTest, PausingAndSwitchingOffStopSounds) {
    AudioSource &music = Source(), &clicks = Source(), &gone = Source();
    clicks.ignoresPause = true;
    for (auto* source : {&music, &clicks, &gone}) source->Play();
    engine.audio.Paused(true);
    gone.GetObject().SetActive(false);
    EXPECT_FALSE(gone.IsPlaying());
    gone.Play();
    EXPECT_FALSE(gone.IsPlaying());
    // Twice the length of the sound, so `clicks` runs out. `music` is paused and keeps its whole
    // second, which passes only after the pause.
    Wait(2);
    EXPECT_TRUE(music.IsPlaying());
    EXPECT_FALSE(clicks.IsPlaying());
    engine.audio.Paused(false);
    Wait(1.1f);
    EXPECT_FALSE(music.IsPlaying());
}

/// Writes the sound to a file instead of the loudspeakers.
TEST_F(AudioTest, APlayingSoundReachesTheLoudspeakers) {
    auto heard = folder.Path() / "heard";
    // Set before opening, because SDL chooses its driver when the audio subsystem starts.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    bool open = engine.audio.Open();
    unsetenv("SDL_AUDIODRIVER");
    ASSERT_TRUE(open);
    AudioSource &left = Source(), &silent = Source();
    silent.volume = 0;
    for (auto* source : {&left, &silent}) {
        source->loop = true;
        source->Play();
    }
    // Five metres to the left of ears that are at the origin.
    left.GetTransform().Position({-5, 0, 0});
    engine.audio.Hear({}, {});

    auto loudness = [&] { // in the last tenth of a second, for each ear
        auto bytes = files.Read(heard).value_or(std::vector<uint8_t>());
        std::span samples(reinterpret_cast<const int16_t*>(bytes.data()), bytes.size() / 2);
        std::pair<int, int> loudest;
        // Begins a tenth of a second before the end, or at 0 if the file is still shorter. Halving
        // and doubling makes the index even, so `first` is the left ear.
        for (size_t i = (samples.size() - std::min<size_t>(samples.size(), SampleRate / 5)) / 2 * 2;
             i + 1 < samples.size(); i += 2)
            loudest = {std::max<int>(loudest.first, samples[i]), std::max<int>(loudest.second, samples[i + 1])};
        return loudest;
    };
    // Samples are made and written on other threads, so besides the steps real time must pass: at
    // least 5 seconds before it gives up.
    auto until = [&](const std::function<bool()>& come) {
        for (int i = 0; i < 500 && !come(); i++) {
            engine.Step(0.01f);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return come();
    };
    EXPECT_TRUE(until([&] { return loudness().first > 1000; }));
    // The right ear gets 0.3 of the left ear's volume here, well below two thirds.
    EXPECT_LT(loudness().second, loudness().first * 2 / 3);
    engine.audio.Paused(true);
    EXPECT_TRUE(until([&] { return loudness().first == 0; }));
    engine.audio.Paused(false);
    EXPECT_TRUE(until([&] { return loudness().first > 1000; }));
    left.Stop();
    // `silent` still loops, so this also shows that a source of volume 0 adds nothing.
    EXPECT_TRUE(until([&] { return loudness().first == 0; }));
}

} // namespace
