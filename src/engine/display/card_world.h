// Draws the world with a graphics card. If there is none, `Painter` does it.
#pragma once

#include "engine/display/sight.h"

struct Target;

class CardWorld {
public:
    static constexpr int ShadowPoints = 2048;

    /// `atlas`: the texture that holds all images.
    explicit CardWorld(unsigned atlas);
    ~CardWorld();

    /// `samples`: how smooth edges are, 0, 2, 4 or 8.
    void Draw(const Sight& sight, const Target& to, int samples);
    /// Draws only solid things, in front of the content of `to`.
    void DrawBefore(const Sight& sight, const Target& to);

private:
    struct State;
    std::unique_ptr<State> state_;
};
