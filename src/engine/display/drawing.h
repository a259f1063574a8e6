// OpenGL objects: lists of corners, and pictures to draw into.
#pragma once

#include "engine/display/gl.h"

#include <cstdint>
#include <stdexcept>
#include <type_traits>
#include <vector>

// The null pointer argument is there just to pass the type T. The call records its settings in the
// vertex array bound at the time and takes its data from the buffer bound to GL_ARRAY_BUFFER, so
// `Buffers::Use` has to come first. A type other than float, int8_t and uint8_t is sent as
// unsigned short, so T must then have that layout.
template <class T>
void Input(GLuint number, int size, T*, size_t stride, size_t offset, bool perInstance = false) {
    constexpr GLenum type = std::is_same_v<T, float>     ? GL_FLOAT
                            : std::is_same_v<T, int8_t>  ? GL_BYTE
                            : std::is_same_v<T, uint8_t> ? GL_UNSIGNED_BYTE
                                                         : GL_UNSIGNED_SHORT;
    gl::EnableVertexAttribArray(number);
    // Whole numbers are normalized for the shader, floats are passed as they are: a uint8_t of 255
    // arrives as 1.0.
    gl::VertexAttribPointer(number, size, type, type != GL_FLOAT, static_cast<GLsizei>(stride),
                            reinterpret_cast<void*>(offset));
    // With a divisor of 1 the input moves on once per instance; with 0 it moves on with each
    // corner.
    gl::VertexAttribDivisor(number, perInstance ? 1 : 0);
}
// `__VA_OPT__` adds the comma just when `perInstance` is given, so the macro works with and
// without it.
#define INPUT(number, size, kind, Type, member, ...)                                                                   \
    Input(number, size, static_cast<kind*>(nullptr), sizeof(Type), offsetof(Type, member) __VA_OPT__(, ) __VA_ARGS__)

/// A list of corners with its layout, and the indices of the corners that make triangles.
struct Buffers {
    GLuint layout = 0, corners = 0, indices = 0;

    Buffers() {
        gl::GenVertexArrays(1, &layout);
        gl::GenBuffers(1, &corners);
        gl::GenBuffers(1, &indices);
    }
    // The destructor deletes the three objects, so a copy would delete them twice.
    Buffers(const Buffers&) = delete;
    ~Buffers() {
        gl::DeleteVertexArrays(1, &layout);
        gl::DeleteBuffers(1, &corners);
        gl::DeleteBuffers(1, &indices);
    }

    // The vertex array comes first because it stores the binding of the index buffer; bound the
    // other way round, the indices would go into the layout used before. It does not store the
    // GL_ARRAY_BUFFER binding, which `Fill` and `Input` need, so that is set here too.
    void Use() const {
        gl::BindVertexArray(layout);
        gl::BindBuffer(GL_ARRAY_BUFFER, corners);
        gl::BindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    }
    // Replaces the whole contents of both buffers and leaves them bound. The layout does not
    // change, so the inputs need not be described again.
    template <class T>
    void Fill(const std::vector<T>& newCorners, const std::vector<uint32_t>& newIndices, GLenum use) const {
        Use();
        gl::BufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(newCorners.size() * sizeof(T)), newCorners.data(), use);
        gl::BufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(newIndices.size() * sizeof(uint32_t)),
                       newIndices.data(), use);
    }
};

// The caller owns the texture. It stays bound to GL_TEXTURE_2D, and `Target` relies on this to set
// more parameters. Its contents are undefined until something is drawn or uploaded.
inline GLuint NewTexture(GLint kind, int width, int height, GLenum format, GLenum type, GLint filter) {
    GLuint texture;
    gl::GenTextures(1, &texture);
    gl::BindTexture(GL_TEXTURE_2D, texture);
    gl::TexImage2D(GL_TEXTURE_2D, 0, kind, width, height, 0, format, type, nullptr);
    // The default minifying filter wants mipmaps. There is one level here, so without this the
    // texture would be incomplete and could not be sampled.
    for (GLenum what : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) gl::TexParameteri(GL_TEXTURE_2D, what, filter);
    for (GLenum what : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) gl::TexParameteri(GL_TEXTURE_2D, what, GL_CLAMP_TO_EDGE);
    return texture;
}

inline GLuint NewDepth(int width, int height, GLint filter) {
    return NewTexture(GL_DEPTH_COMPONENT24, width, height, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, filter);
}

/// Something to draw into: colours, a depth, or both.
struct Target {
    int width, height;
    // `color` and `depthTexture` are textures, which a shader can read; `colorBuffer` and `depth`
    // are renderbuffers, used with several samples. 0 means that the target has no such part.
    GLuint buffer = 0, color = 0, depth = 0, colorBuffer = 0, depthTexture = 0;

    enum Parts { Colors, ColorsAndDepth, Shadows, Depths, Distances };
    // `samples` counts just for Colors and ColorsAndDepth. The new framebuffer stays bound
    // afterwards, and the viewport is not changed until `Use`.
    Target(int w, int h, Parts parts, int samples = 0) : width(w), height(h) {
        gl::GenFramebuffers(1, &buffer);
        gl::BindFramebuffer(GL_FRAMEBUFFER, buffer);
        if (parts == Shadows) {
            depthTexture = NewDepth(w, h, GL_LINEAR);
            // Reading this texture through a shadow sampler gives the result of a comparison: 1
            // where the reference depth is less than or equal to the stored one. Both calls act on
            // the texture that `NewDepth` left bound.
            gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
            gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
        } else if (parts == Depths) {
            depthTexture = NewDepth(w, h, GL_NEAREST);
        } else if (parts == Distances) {
            // Integer textures cannot be filtered linearly, so the filter must be nearest.
            color = NewTexture(GL_R32UI, w, h, GL_RED_INTEGER, GL_UNSIGNED_INT, GL_NEAREST);
            gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
        } else if (samples) {
            // A renderbuffer cannot be read by a shader; `Copy` into a target without samples
            // makes the picture readable.
            NewBuffer(colorBuffer, GL_RGBA8, samples, GL_COLOR_ATTACHMENT0);
        } else {
            color = NewTexture(GL_RGBA8, w, h, GL_RGBA, GL_UNSIGNED_BYTE, GL_LINEAR);
            gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
        }
        if (parts == ColorsAndDepth) {
            // Colours and depth must have the same number of samples, or the framebuffer is
            // incomplete.
            if (samples) NewBuffer(depth, GL_DEPTH_COMPONENT24, samples, GL_DEPTH_ATTACHMENT);
            else depthTexture = NewDepth(w, h, GL_NEAREST);
        }
        if (depthTexture) gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depthTexture, 0);
        // These targets have no colour attachment, so the colour output is turned off.
        if (parts == Shadows || parts == Depths) {
            GLenum none = GL_NONE;
            gl::DrawBuffers(1, &none);
        }
        if (gl::CheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
            throw std::runtime_error("OpenGL cannot create the framebuffer");
    }
    Target(const Target&) = delete;
    // OpenGL ignores the number 0 when deleting, so the parts that were not made need no check.
    ~Target() {
        gl::DeleteFramebuffers(1, &buffer);
        gl::DeleteTextures(1, &color);
        gl::DeleteTextures(1, &depthTexture);
        gl::DeleteRenderbuffers(1, &depth);
        gl::DeleteRenderbuffers(1, &colorBuffer);
    }
    // Attaches to the framebuffer bound at the moment, so the constructor binds its own before
    // calling this.
    void NewBuffer(GLuint& number, GLenum kind, int samples, GLenum place) const {
        gl::GenRenderbuffers(1, &number);
        gl::BindRenderbuffer(GL_RENDERBUFFER, number);
        gl::RenderbufferStorageMultisample(GL_RENDERBUFFER, samples, kind, width, height);
        gl::FramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, number);
    }
    // The viewport belongs to the context and not to the framebuffer, so it has to follow each
    // change of target.
    void Use() const {
        gl::BindFramebuffer(GL_FRAMEBUFFER, buffer);
        gl::Viewport(0, 0, width, height);
    }
};

// Also merges the samples of a multisampled `from`, for which both sizes must be equal. Afterwards
// `to` is bound for drawing and `from` for reading, with the old viewport.
inline void Copy(const Target& from, const Target& to, GLbitfield what = GL_COLOR_BUFFER_BIT) {
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, from.buffer);
    gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, to.buffer);
    // OpenGL refuses to blit depths with a linear filter. Colours are smoothed when the widths
    // differ; the heights are not compared.
    GLenum filter = from.width == to.width || what == GL_DEPTH_BUFFER_BIT ? GL_NEAREST : GL_LINEAR;
    gl::BlitFramebuffer(0, 0, from.width, from.height, 0, 0, to.width, to.height, what, filter);
}

inline void Switch(GLenum what, bool on) { on ? gl::Enable(what) : gl::Disable(what); }

/// Runs the current program, which uses `ScreenVertex`, on each point of `to`. The program can read `from`.
inline void CoverScreen(const Buffers& none, const Target& to, GLuint from) {
    to.Use();
    gl::BindTexture(GL_TEXTURE_2D, from);
    // Desktop OpenGL's core profile does not draw without a vertex array, even if the program
    // reads no inputs.
    gl::BindVertexArray(none.layout);
    // Three corners make a single triangle, so the vertex shader has to place them such that it
    // covers the whole view.
    gl::DrawArrays(GL_TRIANGLES, 0, 3);
}
