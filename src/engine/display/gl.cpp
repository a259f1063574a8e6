/*
 * Fetches the OpenGL functions at run time through SDL and builds shader programs with them.
 * `Load` has to run first, with a current context: it fills the function pointers and chooses the
 * lines that `Compile` puts before each shader. Errors in loading, compiling and linking become
 * exceptions with OpenGL's own text.
 */
#include "engine/display/gl.h"

#include "engine/data/text.h"

#include <SDL_video.h>

// Both macros are applied to each entry of GL_FUNCTIONS: this one defines the pointer, the next
// one fills it.
#define GL_DEFINE(name, type) PFNGL##type##PROC name;
#define GL_LOAD(name, type) Take(name, "gl" #name);

namespace gl {

GL_FUNCTIONS(GL_DEFINE)

namespace {

// Empty until `Load` sets it, so a shader compiled earlier would lack its version line.
const char* head = "";

template <class F>
void Take(F& function, const char* name) {
    function = reinterpret_cast<F>(SDL_GL_GetProcAddress(name));
    if (!function) throw std::runtime_error(Format("OpenGL has no {0}", name));
}

GLuint Compile(GLenum kind, const std::string& body) {
    GLuint shader = CreateShader(kind);
    // `#version` must stand before all other code, so the head is the first of two pieces that
    // OpenGL joins. The body must not bring its own.
    const char* sources[] = {head, body.c_str()};
    ShaderSource(shader, 2, sources, nullptr);
    CompileShader(shader);
    GLint done = 0;
    GetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (!done) {
        char reason[2000] = "";
        GetShaderInfoLog(shader, sizeof reason, nullptr, reason);
        throw std::runtime_error(Format("A shader does not compile: {0}", reason));
    }
    return shader;
}

} // namespace

void Load(bool embedded) {
    GL_FUNCTIONS(GL_LOAD)
    head = embedded
               ? "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2DShadow;\n"
               : "#version 330 core\n";
}

Program::Program(const std::string& vertex, const std::string& fragment, std::initializer_list<const char*> attributes)
    : id_(CreateProgram()) {
    GLuint parts[] = {Compile(GL_VERTEX_SHADER, vertex), Compile(GL_FRAGMENT_SHADER, fragment)};
    for (GLuint part : parts) AttachShader(id_, part);
    GLuint number = 0;
    // Input numbers take effect at linking, so they are bound before it.
    for (const char* name : attributes) BindAttribLocation(id_, number++, name);
    LinkProgram(id_);
    // The shaders are just marked for deletion; OpenGL keeps them while they are attached to the
    // program.
    for (GLuint part : parts) DeleteShader(part);
    GLint done = 0;
    GetProgramiv(id_, GL_LINK_STATUS, &done);
    if (!done) {
        char reason[2000] = "";
        GetProgramInfoLog(id_, sizeof reason, nullptr, reason);
        throw std::runtime_error(Format("A shader program does not link: {0}", reason));
    }
}

Program::~Program() { DeleteProgram(id_); }

} // namespace gl
