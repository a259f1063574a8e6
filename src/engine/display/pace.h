// Where no graphics card draws, the world is drawn as large as the frame rate allows.
#pragma once

class Pace {
public:
    /// What a picture may take.
    static constexpr float Goal = 20; // milliseconds

    /// The part of the canvas's width and height that the world is drawn in.
    float Scale() const { return Scales[step_]; }
    /// Tells what a whole picture took. The quickest of some speaks for them: the others waited for somebody else.
    void Drawn(float milliseconds) {
        quickest_ = std::min(quickest_, milliseconds);
        if (++pictures_ < 8) return;
        if (quickest_ > Goal && step_ + 1 < Scales.size()) step_++;
        else if (step_ > 0 && quickest_ * Growth() < Goal * 0.9f) step_--;
        quickest_ = std::numeric_limits<float>::max();
        pictures_ = 0;
    }

private:
    static constexpr std::array<float, 5> Scales = {1, 0.85f, 0.7f, 0.6f, 0.5f};
    /// How much more the next larger picture may take.
    float Growth() const { return Scales[step_ - 1] * Scales[step_ - 1] / (Scales[step_] * Scales[step_]); }

    size_t step_ = 0;
    int pictures_ = 0;
    float quickest_ = std::numeric_limits<float>::max();
};
