#include "model/encoding/hex.h"
#include "saves/full_state.h"

#include <gtest/gtest.h>

#include <random>

namespace {

/// Damages good files in all ways that come to mind. The reader must take or refuse what comes out, whatever it is;
/// what it takes must be the same when it is written and read again. `FUZZ_SECONDS=60` makes it go on for a minute,
/// with other numbers each time.
TEST(BytesFuzz, WhateverAFileHoldsIsTakenOrRefused) {
    const char* seconds = std::getenv("FUZZ_SECONDS");
    auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds ? std::atof(seconds) : 0.5);
    std::mt19937 random(seconds ? std::random_device()() : 1);
    auto below = [&](size_t limit) { return std::uniform_int_distribution<size_t>(0, limit - 1)(random); };

    struct Seed {
        std::vector<uint8_t> bytes;
        const TypeInfo& type;
        uint32_t layout;
    };
    std::vector<Seed> seeds;
    for (auto& version : LayoutsOf(TypeOf<GeneralState>())) {
        seeds.push_back({Bytes(HexOf(Full<GeneralState>(), version)), TypeOf<GeneralState>(), LayoutOf(version)});
        seeds.push_back({Bytes(HexOf(Full<LocationState>(), version)), TypeOf<LocationState>(), LayoutOf(version)});
    }
    int taken = 0, refused = 0;
    for (int rounds = 0; rounds < 500 || std::chrono::steady_clock::now() < end; rounds++) {
        const Seed& seed = seeds[below(seeds.size())];
        auto bytes = seed.bytes;
        for (size_t damages = below(4); damages > 0; damages--) {
            size_t at = below(bytes.size());
            constexpr uint8_t special[] = {0, 1, 2, 0x7F, 0x80, 0xFF};
            switch (below(5)) {
            case 0: bytes[at] ^= static_cast<uint8_t>(1 << below(8)); break;
            case 1: bytes[at] = special[below(std::size(special))]; break;
            case 2: // a count, perhaps
                for (size_t i = at; i < std::min(at + 4, bytes.size()); i++)
                    bytes[i] = special[below(std::size(special))];
                break;
            case 3: bytes.resize(at + 1); break;
            default:
                bytes.insert(bytes.begin() + static_cast<ptrdiff_t>(at), below(9) + 1,
                             static_cast<uint8_t>(below(256)));
            }
        }
        auto state = seed.type.make(), again = seed.type.make();
        try {
            ByteReader(bytes, seed.layout).Read(state.get(), seed.type);
        } catch (const std::out_of_range&) {
            refused++;
            continue;
        } catch (const std::exception& error) {
            FAIL() << error.what() << "\n" << Hex(bytes);
        }
        taken++;
        ByteWriter writer, second;
        writer.Write(state.get(), seed.type);
        auto written = writer.ToArray();
        ByteReader(written).Read(again.get(), seed.type);
        second.Write(again.get(), seed.type);
        ASSERT_EQ(second.ToArray(), written) << Hex(bytes);
    }
    EXPECT_GT(taken, 10);
    EXPECT_GT(refused, 10);
}

} // namespace
