// Draws pictures into a framebuffer of its own. Needs a current OpenGL context for its whole life.
#pragma once

#include "engine/display/art.h"
#include "engine/display/clearing.h"
#include "engine/display/picture.h"

class Renderer {
public:
    /// `smooth` edges take time that a computer without a graphics card lacks.
    Renderer(const Art& art, bool smooth);
    ~Renderer();

    /// The world of `before` stands before that of the picture, without a sky of its own; it may be null.
    void Draw(const Picture& picture, const Picture* before, const Clearing& clearing, int width, int height);
    /// Copies the last drawn picture to the window.
    void Show() const;
    Pixels Read() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};
