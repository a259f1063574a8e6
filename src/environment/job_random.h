// Random numbers that are the same for the same place, so that grass grows back as it was.
#pragma once

/// Each index has its own sequence.
class JobRandom {
public:
    explicit JobRandom(uint32_t index) : state_(Hash(index + 62)) { Next(); }

    /// Returns a number from 0 to 1, but never 1.
    float Value() {
        float value = std::bit_cast<float>(0x3f800000u | state_ >> 9) - 1;
        Next();
        return value;
    }

private:
    static uint32_t Hash(uint32_t n) {
        n = (n ^ 61) ^ (n >> 16);
        n *= 9;
        n ^= n >> 4;
        n *= 668265261;
        return n ^ (n >> 15);
    }
    void Next() {
        state_ ^= state_ << 13;
        state_ ^= state_ >> 17;
        state_ ^= state_ << 5;
    }

    uint32_t state_;
};
