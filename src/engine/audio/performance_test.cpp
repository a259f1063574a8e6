/*
 * Checks music in three ways. Short beeps show when a `Performance` plays, rests and begins again;
 * a `LivePerformance` must deliver exactly the samples that a plain `Performance` with the same
 * sound and variation makes; and the game's own tracks are read as data, to see that they are long
 * and repeat no bar too soon.
 */
#include "engine/audio/performance.h"

#include "engine/data/resources.h"

#include <gtest/gtest.h>

namespace {

Sound MusicOf(std::string_view parts) {
    std::string beep = R"({ "bar": 1, "instruments": { "beep": [{ "hold": 0.1, "decay": 0.02 }] }, "parts": )";
    return FromJson<Sound>(Json::Parse(beep + std::string(parts) + " }"));
}

/// The volume of each tenth of a second, as a digit.
std::string Heard(std::span<const int16_t> samples) {
    std::string heard;
    // Both ears count, so a tenth of a second is 8820 values, and a second gives ten digits.
    for (size_t tenth = 0; tenth < samples.size(); tenth += SampleRate / 5) {
        int loudest = 0;
        for (int sample : samples.subspan(tenth, SampleRate / 5)) loudest = std::max(loudest, std::abs(sample));
        // Full volume is 9. A 0 means a peak below 3641, which is not always complete silence.
        heard += static_cast<char>('0' + loudest * 9 / 32767);
    }
    return heard;
}

TEST(MusicPerformance, PlaysAllBarsAndThenBeginsAgain) {
    // A bar lasts one second here. A4 starts in the first tenth; C5 is at 1.25 bars and, played a
    // little late, still sounds in the tenth with index 3. With the rest, the round takes three
    // seconds, so the fourth call hears the first bar again.
    Performance music(MusicOf(R"([{ "loudness": [1, 0.2], "play": { "beep": "A4 . | . C5 . ." } }, { "rest": 1 }])"),
                      0);
    std::string first = Heard(music.Next()), second = Heard(music.Next()), rest = Heard(music.Next());
    EXPECT_GE(first[0], '4');
    EXPECT_EQ(first.substr(2), "00000000");
    EXPECT_EQ(second.substr(0, 2), "00");
    EXPECT_GE(second[3], '1');
    EXPECT_LT(second[3], first[0]);
    EXPECT_EQ(rest, "0000000000");
    EXPECT_EQ(Heard(music.Next()).substr(2), "00000000");
    EXPECT_THROW(Performance(MusicOf(R"([{ "play": { "horn": "A4 C5" } }])"), 0), std::invalid_argument);
}

TEST(MusicPerformance, IsSilentUntilReadyAndLosesNoNotes) {
    Sound sound = MusicOf(R"([{ "play": { "beep": "A4 C5 E5 G5" } }])");
    LivePerformance live(sound, 0);
    // Filled with 1, so that the zeros must come from `Read`.
    std::vector<int16_t> heard(2 * SampleRate * 3 / 4, 1);
    live.Read(heard);
    EXPECT_EQ(std::ranges::count(heard, 0), static_cast<ptrdiff_t>(heard.size()));

    Performance expected(sound, 0);
    std::vector<int16_t> made, all;
    // Each round makes a second but reads only three quarters of it. At the end 12 seconds are
    // written and 9 are read, so the ring of 8 has wrapped around.
    for (int i = 0; i < 12; i++) { // more than the buffer holds
        ASSERT_TRUE(live.NeedsNext());
        EXPECT_FALSE(live.NeedsNext()) << "the same second was requested twice";
        live.WriteNext();
        auto second = expected.Next();
        made.insert(made.end(), second.begin(), second.end());
        live.Read(heard);
        all.insert(all.end(), heard.begin(), heard.end());
    }
    EXPECT_TRUE(std::equal(all.begin(), all.end(), made.begin()));
}

/// In a long game, the player hears each track many times.
TEST(MusicPerformance, EachTrackIsLongAndVaried) {
    Resources resources;
    auto paths = resources.List("sounds/Music");
    EXPECT_GE(paths.size(), 5u);
    for (auto& path : paths) {
        auto sound = resources.Load<Sound>(path);
        EXPECT_NO_THROW(Performance(sound, 0)) << path;
        int bar = 0, played = 0;
        std::map<std::string, int> lastHeard;
        for (size_t number = 0; number < sound.parts.size(); number++) {
            auto& part = sound.parts[number];
            std::vector<std::string> bars(static_cast<size_t>(part.Bars() - part.rest));
            for (auto& [instrument, tune] : part.play) {
                EXPECT_EQ(tune.steps, part.Bars() - part.rest) << path << ", part " << number + 1 << ": " << instrument;
                // Bars count as equal if the same instruments play the same pitches at the same
                // places; the length of the notes is not compared.
                for (auto& note : tune.notes)
                    bars[static_cast<size_t>(note.at)] +=
                        std::to_string(note.pitch) + "@" + std::to_string(note.at - std::floor(note.at)) + instrument;
            }
            for (size_t i = 0; i < bars.size(); i++) {
                // `emplace` keeps an older entry, so `before` tells when this bar was last heard.
                // With bars of 4 seconds, a repetition 15 bars later is too soon, and 16 are
                // enough.
                auto [before, isNew] = lastHeard.emplace(bars[i], bar + static_cast<int>(i));
                float since = static_cast<float>(bar + static_cast<int>(i) - before->second) * sound.bar;
                EXPECT_TRUE(isNew || bars[i].empty() || since > 60)
                    << path << ", part " << number + 1 << ", bar " << i + 1;
                before->second = bar + static_cast<int>(i);
            }
            played += part.Bars() - part.rest;
            bar += part.Bars();
        }
        EXPECT_GE(static_cast<float>(played) * sound.bar, 240) << path;
        EXPECT_GE(static_cast<float>(sound.parts.back().rest) * sound.bar, 60)
            << path << ": needs a minute of silence at its end, so that the player hears the location too";
    }
}

} // namespace
