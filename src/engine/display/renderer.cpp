/*
 * Draws a picture in steps: it gathers the world and the canvas, uploads the images they need,
 * draws the world into its own target, blurs it, lays the second world over it and draws the
 * canvas last. The world comes from `CardWorld` or, without a card, from `Painter`, whose pixels
 * are uploaded as a texture. The passes share the atlas on texture unit 0, so painting and copying
 * bind it again when they are done. `Show` and `Read` use the target that `Draw` creates, so
 * `Draw` must come first.
 */
#include "engine/display/renderer.h"

#include "engine/display/canvas_batch.h"
#include "engine/display/card_world.h"
#include "engine/display/drawing.h"
#include "engine/display/painter/painter.h"
#include "engine/display/shaders.h"

struct Renderer::State {
    State(const Art& art, bool hasCard) : atlas(art.images), sight(art.meshes) {
        if (hasCard) card = std::make_unique<CardWorld>(atlasTexture);
        else painter = std::make_unique<Painter>();
    }
    // Deletes a texture, so the OpenGL context must still be current here.
    ~State() { gl::DeleteTextures(1, &atlasTexture); }

    Atlas atlas;
    GLuint atlasTexture = NewTexture(GL_RGBA8, Atlas::Side, Atlas::Side, GL_RGBA, GL_UNSIGNED_BYTE, GL_LINEAR);
    Sight sight;
    // Only one of these two draws the world.
    std::unique_ptr<CardWorld> card;
    std::unique_ptr<Painter> painter;

    CanvasBatch canvasBatch;
    gl::Program blur{shaders::ScreenVertex, shaders::BlurFragment, {}};
    gl::Program copy{shaders::ScreenVertex, shaders::CopyFragment, {}};
    gl::Program canvas{
        shaders::CanvasVertex, shaders::CanvasFragment, {"position", "image", "color", "place", "extent", "edge"}};
    Buffers canvasBuffers, screen;
    // `small` are the two sides of the blur, `smallWorld` holds a world painted with fewer pixels,
    // and `before` the second world. The last two stay null until they are first painted.
    std::unique_ptr<Target> target, small[2], smallWorld, before;

    void Resize(int width, int height);
    void UploadAtlas();
    void Take(const Picture& picture, const Clearing& clearing);
    void DrawWorld(const Picture& picture, float scale);
    void DrawBefore();
    const Target& Paint(std::unique_ptr<Target>& to, int width, int height, bool isAlone);
    void CopyTo(const Target& to, const Target& from, float strength);
    void Blur(float strength);
    void DrawCanvas();
};

Renderer::Renderer(const Art& art, bool hasCard) : state_(std::make_unique<State>(art, hasCard)) {}
Renderer::~Renderer() = default;

void Renderer::Draw(const Picture& picture, const Picture* before, const Clearing& clearing, int width, int height,
                    float scale) {
    State& s = *state_;
    // Comes first, because `Take` reads the size of the target for the aspect.
    s.Resize(width, height);
    auto prepare = [&] {
        if (picture.hasWorld) s.Take(picture, clearing);
        s.canvasBatch.Build(picture, {static_cast<float>(width), static_cast<float>(height)}, s.atlas);
    };
    prepare();
    // Clearing the atlas makes the places of its images invalid, so both the world and the canvas
    // are gathered again. This happens once per call.
    if (s.atlas.Full()) { // start again with only what this picture needs
        s.atlas.Clear();
        prepare();
    }
    s.UploadAtlas();

    if (picture.hasWorld) {
        s.DrawWorld(picture, scale);
        if (picture.blur > 0) s.Blur(std::min(picture.blur, 1.f));
        if (before) {
            // This replaces what `sight` holds, so the first world must be drawn by now. The atlas
            // is not cleared here, since the canvas batch still refers to places in it; the second
            // upload brings in what was added.
            s.Take(*before, {});
            s.UploadAtlas();
            s.DrawBefore();
        }
    } else {
        s.target->Use();
        gl::ClearColor(picture.backdrop.r, picture.backdrop.g, picture.backdrop.b, 1);
        gl::Clear(GL_COLOR_BUFFER_BIT);
    }
    s.DrawCanvas();
}

void Renderer::State::Resize(int width, int height) {
    // With an unchanged size all targets are kept.
    if (target && target->width == width && target->height == height) return;
    target = std::make_unique<Target>(width, height, card ? Target::ColorsAndDepth : Target::Colors);
    // A quarter of each side, but at least one pixel: 1280 x 720 gives 320 x 180.
    for (auto& one : small)
        one = std::make_unique<Target>(std::max(width / 4, 1), std::max(height / 4, 1), Target::Colors);
}

void Renderer::State::UploadAtlas() {
    // `end` is the row after the last changed one. The atlas gets bound even if nothing changed,
    // because the following passes rely on it.
    auto [first, end] = atlas.TakeChanges();
    gl::ActiveTexture(GL_TEXTURE0);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
    if (first < end)
        gl::TexSubImage2D(GL_TEXTURE_2D, 0, 0, first, Atlas::Side, end - first, GL_RGBA, GL_UNSIGNED_BYTE,
                          &atlas.Content().data[static_cast<size_t>(first) * Atlas::Side]);
}

void Renderer::State::Take(const Picture& picture, const Clearing& clearing) {
    float aspect = static_cast<float>(target->width) / static_cast<float>(target->height);
    sight.Take(picture, clearing, aspect, card ? CardWorld::ShadowPoints : ShadowMap::Side, atlas);
}

void Renderer::State::DrawWorld(const Picture& picture, float scale) {
    if (card) return card->Draw(sight, *target, picture.samples);
    // A full blur hides the sharp picture, so half the pixels on each side are enough.
    if (picture.blur >= 1) scale = std::min(scale, 0.5f); // the difference is invisible
    if (scale == 1) {
        Paint(target, target->width, target->height, false);
        return;
    }
    // At a scale of 0.5, a target of 1280 x 720 is painted with 640 x 360 points and then
    // stretched. Tiny sides stay at one point.
    auto part = [scale](int side) { return std::max(RoundToInt(static_cast<float>(side) * scale), 1); };
    Copy(Paint(smallWorld, part(target->width), part(target->height), false), *target);
}

/// Draws the second picture in front of the whole world.
void Renderer::State::DrawBefore() {
    if (card) return card->DrawBefore(sight, *target);
    CopyTo(*target, Paint(before, target->width, target->height, true), 1);
}

const Target& Renderer::State::Paint(std::unique_ptr<Target>& to, int width, int height, bool isAlone) {
    // The target is made anew only if its size changes, so a steady scale reuses it.
    if (!to || to->width != width || to->height != height) to = std::make_unique<Target>(width, height, Target::Colors);
    painter->Draw(sight, atlas, width, height, isAlone);
    gl::BindTexture(GL_TEXTURE_2D, to->color);
    // The painter's rows can be longer than the picture is wide, so OpenGL must know their full
    // length. It goes back to 0 afterwards, because the upload of the atlas counts on rows without
    // gaps.
    gl::PixelStorei(GL_UNPACK_ROW_LENGTH, painter->Stride());
    gl::TexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, painter->Colors());
    gl::PixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
    return *to;
}

/// Draws `from` over the content of `to`.
void Renderer::State::CopyTo(const Target& to, const Target& from, float strength) {
    Switch(GL_DEPTH_TEST, false);
    Switch(GL_CULL_FACE, false);
    Switch(GL_BLEND, true);
    // The source counts in full and only the background is weakened by its alpha. So colours must
    // already be multiplied by their alpha.
    gl::BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    copy.Use();
    copy.Set("source", 0);
    copy.Set("strength", strength);
    CoverScreen(screen, to, from.color);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
}

void Renderer::State::Blur(float strength) {
    Switch(GL_DEPTH_TEST, false);
    Switch(GL_CULL_FACE, false);
    // Each pass replaces the content of its target; blending would mix in the pass before.
    Switch(GL_BLEND, false);
    auto& [one, other] = small;
    Copy(*target, *one);
    blur.Use();
    blur.Set("source", 0);
    auto pass = [&](const Target& from, const Target& to, Vector2 stride) {
        blur.Set("stride", stride);
        CoverScreen(screen, to, from.color);
    };
    Vector2 pixel{1.f / static_cast<float>(one->width), 1.f / static_cast<float>(one->height)};
    // Each round blurs sideways into `other` and then upwards back into `one`. So the result is in
    // `one` after any number of rounds.
    for (int i = 0; i < 2; i++) {
        pass(*one, *other, {pixel.x, 0});
        pass(*other, *one, {0, pixel.y});
    }
    CopyTo(*target, *one, strength); // a weak blur lets the sharp picture show through
}

void Renderer::State::DrawCanvas() {
    if (canvasBatch.Indices().empty()) return;
    using Vertex = CanvasBatch::Vertex;
    target->Use();
    Switch(GL_DEPTH_TEST, false);
    Switch(GL_CULL_FACE, false);
    Switch(GL_BLEND, true);
    gl::BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    canvas.Use();
    canvas.Set("screen", Vector2{static_cast<float>(target->width), static_cast<float>(target->height)});
    canvas.Set("atlas", 0);
    canvasBuffers.Fill(canvasBatch.Vertices(), canvasBatch.Indices(), GL_STREAM_DRAW);
    INPUT(0, 2, float, Vertex, position);
    INPUT(1, 2, float, Vertex, image);
    INPUT(2, 4, uint8_t, Vertex, color);
    INPUT(3, 2, float, Vertex, place);
    INPUT(4, 2, float, Vertex, half);
    INPUT(5, 3, float, Vertex, rounding);
    // The runs share one buffer and are drawn in their order, so that later elements cover earlier
    // ones. Each run has its own clip.
    for (auto& run : canvasBatch.Runs()) {
        Switch(GL_SCISSOR_TEST, run.clip.has_value());
        if (run.clip) {
            // Rounds the edges and not the width, so that neighbours meet: a clip from 10.4 to
            // 15.7 becomes 10 to 16, and one that starts at 15.7 starts at 16.
            int left = RoundToInt(run.clip->x), bottom = RoundToInt(run.clip->y);
            int right = RoundToInt(run.clip->x + run.clip->width), top = RoundToInt(run.clip->y + run.clip->height);
            gl::Scissor(left, bottom, std::max(right - left, 0), std::max(top - bottom, 0));
        }
        // OpenGL takes the start as an offset in bytes: index 6 is at byte 24.
        gl::DrawElements(GL_TRIANGLES, static_cast<GLsizei>(run.count), GL_UNSIGNED_INT,
                         reinterpret_cast<void*>(run.first * sizeof(uint32_t)));
    }
    // A scissor left on would also cut off later clears and the copy to the window.
    Switch(GL_SCISSOR_TEST, false);
}

void Renderer::Show() const {
    const Target& target = *state_->target;
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, target.buffer);
    gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // Both areas have the same size, so nothing is stretched.
    gl::BlitFramebuffer(0, 0, target.width, target.height, 0, 0, target.width, target.height, GL_COLOR_BUFFER_BIT,
                        GL_NEAREST);
}

Pixels Renderer::Read() const {
    const Target& target = *state_->target;
    Pixels pixels{target.width, target.height, {}};
    pixels.data.resize(static_cast<size_t>(target.width) * target.height);
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, target.buffer);
    gl::ReadPixels(0, 0, target.width, target.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data.data());
    // Blending leaves all kinds of alpha in the target; the picture that is read is made opaque.
    for (auto& pixel : pixels.data) pixel[3] = 255;
    return pixels;
}
