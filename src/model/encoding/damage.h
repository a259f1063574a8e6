// For tests: damages valid bytes in many ways.
#pragma once

#include "engine/log/log.h"

#include <gtest/gtest.h>

#include <random>

/// Set `FUZZ_ROUNDS=1000000` to run more rounds, with new random numbers each time. While a `Damage` exists, nothing is
/// logged.
class Damage {
public:
    Damage() {
        Log::SetHandler([](auto&, auto&) {});
    }
    ~Damage() { Log::SetHandler(nullptr); }

    /// Returns how many rounds to run.
    static int Rounds(int usual) {
        const char* rounds = std::getenv("FUZZ_ROUNDS");
        return rounds ? std::atoi(rounds) : usual;
    }

    size_t Below(size_t limit) { return std::uniform_int_distribution<size_t>(0, limit - 1)(random_); }

    void Apply(std::vector<uint8_t>& bytes) {
        constexpr uint8_t special[] = {0, 1, 2, 0x7D, 0x7E, 0x7F, 0x80, 0xFF};
        auto any = [&] { return special[Below(std::size(special))]; };
        for (size_t damages = Below(4); damages > 0; damages--) {
            size_t at = Below(bytes.size());
            switch (Below(5)) {
            case 0: bytes[at] ^= static_cast<uint8_t>(1 << Below(8)); break;
            case 1: bytes[at] = any(); break;
            case 2: // four bytes, which may be a count
                for (size_t i = at; i < std::min(at + 4, bytes.size()); i++) bytes[i] = any();
                break;
            case 3: bytes.resize(at + 1); break;
            default:
                bytes.insert(bytes.begin() + static_cast<ptrdiff_t>(at), Below(9) + 1,
                             static_cast<uint8_t>(Below(256)));
            }
        }
    }

private:
    std::mt19937 random_{std::getenv("FUZZ_ROUNDS") ? std::random_device()() : 1};
};
