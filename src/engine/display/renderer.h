// Draws pictures into its own framebuffer. Needs a current OpenGL context for as long as it lives.
#pragma once

#include "engine/display/art.h"
#include "engine/display/clearing.h"
#include "engine/display/picture.h"

class Renderer {
public:
    /// Without a graphics card, the processor draws the world and OpenGL only the canvas.
    Renderer(const Art& art, bool hasCard);
    ~Renderer();

    /// The world of `before` is drawn in front of the picture's world, without a sky; `before` may be null. Without a
    /// graphics card, the world is drawn with fewer pixels than the canvas if `scale` is below 1.
    void Draw(const Picture& picture, const Picture* before, const Clearing& clearing, int width, int height,
              float scale = 1);
    /// Copies the last drawn picture to the window.
    void Show() const;
    Pixels Read() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};
