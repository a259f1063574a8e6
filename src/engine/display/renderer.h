// Draws pictures into a framebuffer of its own. Needs a current OpenGL context for its whole life.
#pragma once

#include "engine/display/art.h"
#include "engine/display/clearing.h"
#include "engine/display/picture.h"

class Renderer {
public:
    /// Without a graphics card the processor draws the world by itself, and OpenGL only the canvas.
    Renderer(const Art& art, bool hasCard);
    ~Renderer();

    /// The world of `before` stands before that of the picture, without a sky of its own; it may be null. Below a
    /// `scale` of 1 the world is drawn smaller than the canvas, where no card draws.
    void Draw(const Picture& picture, const Picture* before, const Clearing& clearing, int width, int height,
              float scale = 1);
    /// Copies the last drawn picture to the window.
    void Show() const;
    Pixels Read() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};
