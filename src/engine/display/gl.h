// OpenGL ES 3.0, or the same functions of a desktop's OpenGL 3.3. Only for the display's own sources.
#pragma once

#include "engine/math/math.h"

// Stops the header from declaring the functions themselves, as `gl` has pointers with similar
// names. The pointer types still come from the header.
#define GL_GLES_PROTOTYPES 0
#include <GLES3/gl3.h>

#include <array>

// clang-format off
#define GL_FUNCTIONS(F) \
    F(ActiveTexture, ACTIVETEXTURE) F(AttachShader, ATTACHSHADER) F(BindAttribLocation, BINDATTRIBLOCATION) \
    F(BindBuffer, BINDBUFFER) F(BindFramebuffer, BINDFRAMEBUFFER) F(BindRenderbuffer, BINDRENDERBUFFER) \
    F(BindTexture, BINDTEXTURE) F(BindVertexArray, BINDVERTEXARRAY) F(BlendFunc, BLENDFUNC) \
    F(BlitFramebuffer, BLITFRAMEBUFFER) F(BufferData, BUFFERDATA) F(BufferSubData, BUFFERSUBDATA) \
    F(CheckFramebufferStatus, CHECKFRAMEBUFFERSTATUS) F(Clear, CLEAR) F(ClearColor, CLEARCOLOR) \
    F(ColorMask, COLORMASK) F(CompileShader, COMPILESHADER) F(CreateProgram, CREATEPROGRAM) \
    F(CreateShader, CREATESHADER) F(CullFace, CULLFACE) F(DeleteBuffers, DELETEBUFFERS) \
    F(DeleteFramebuffers, DELETEFRAMEBUFFERS) F(DeleteProgram, DELETEPROGRAM) \
    F(DeleteRenderbuffers, DELETERENDERBUFFERS) F(DeleteShader, DELETESHADER) F(DeleteTextures, DELETETEXTURES) \
    F(DeleteVertexArrays, DELETEVERTEXARRAYS) F(DepthFunc, DEPTHFUNC) F(DepthMask, DEPTHMASK) F(Disable, DISABLE) \
    F(DrawArrays, DRAWARRAYS) F(DrawBuffers, DRAWBUFFERS) F(DrawElements, DRAWELEMENTS) \
    F(DrawElementsInstanced, DRAWELEMENTSINSTANCED) F(Enable, ENABLE) F(Finish, FINISH) \
    F(EnableVertexAttribArray, ENABLEVERTEXATTRIBARRAY) F(FramebufferRenderbuffer, FRAMEBUFFERRENDERBUFFER) \
    F(FramebufferTexture2D, FRAMEBUFFERTEXTURE2D) F(FrontFace, FRONTFACE) F(GenBuffers, GENBUFFERS) \
    F(GenFramebuffers, GENFRAMEBUFFERS) F(GenRenderbuffers, GENRENDERBUFFERS) F(GenTextures, GENTEXTURES) \
    F(GenVertexArrays, GENVERTEXARRAYS) F(GetError, GETERROR) F(GetProgramInfoLog, GETPROGRAMINFOLOG) \
    F(GetProgramiv, GETPROGRAMIV) F(GetShaderInfoLog, GETSHADERINFOLOG) F(GetShaderiv, GETSHADERIV) \
    F(GetString, GETSTRING) F(GetUniformLocation, GETUNIFORMLOCATION) F(LinkProgram, LINKPROGRAM) \
    F(PixelStorei, PIXELSTOREI) F(PolygonOffset, POLYGONOFFSET) F(ReadPixels, READPIXELS) \
    F(RenderbufferStorageMultisample, RENDERBUFFERSTORAGEMULTISAMPLE) F(Scissor, SCISSOR) \
    F(ShaderSource, SHADERSOURCE) F(TexImage2D, TEXIMAGE2D) F(TexParameteri, TEXPARAMETERI) \
    F(TexSubImage2D, TEXSUBIMAGE2D) F(Uniform1f, UNIFORM1F) F(Uniform1i, UNIFORM1I) F(Uniform2f, UNIFORM2F) \
    F(Uniform3f, UNIFORM3F) F(Uniform4f, UNIFORM4F) F(UniformMatrix4fv, UNIFORMMATRIX4FV) F(UseProgram, USEPROGRAM) \
    F(VertexAttribDivisor, VERTEXATTRIBDIVISOR) F(VertexAttribPointer, VERTEXATTRIBPOINTER) F(Viewport, VIEWPORT)
// clang-format on

#define GL_DECLARE(name, type) extern PFNGL##type##PROC name;
namespace gl {
// Declares one pointer for each entry of the list. To use a further function, add it to the list
// with its name in capitals, which completes the name of its pointer type; it is then defined and
// loaded as well.
GL_FUNCTIONS(GL_DECLARE)

/// Loads the functions for the current context. Throws if one is missing.
void Load(bool embedded);

/// A vertex and a fragment shader. `attributes` name the inputs in the order of their numbers.
class Program {
public:
    // Needs a current context and an earlier `Load`. The first attribute gets number 0, the next
    // 1, and so on; these are the numbers that `glVertexAttribPointer` takes. Throws if a shader
    // does not compile or the program does not link.
    Program(const std::string& vertex, const std::string& fragment, std::initializer_list<const char*> attributes);
    // One object owns the program; a copy would delete it a second time.
    Program(const Program&) = delete;
    // The context that made the program must still be current.
    ~Program();

    // Call this before `Set`. The uniform's place is looked up in this program, but OpenGL writes
    // the value to the program in use.
    void Use() const { UseProgram(id_); }
    // Also for samplers, whose value is the number of a texture unit. The C++ type picks the
    // OpenGL call and must fit the shader: for a float uniform pass 1.f, since OpenGL rejects an
    // int there.
    void Set(const char* name, int value) const { Uniform1i(Place(name), value); }
    void Set(const char* name, float value) const { Uniform1f(Place(name), value); }
    void Set(const char* name, Vector2 v) const { Uniform2f(Place(name), v.x, v.y); }
    void Set(const char* name, const Vector3& v) const { Uniform3f(Place(name), v.x, v.y, v.z); }
    // Alpha is sent too, so the shader needs a vec4 here.
    void Set(const char* name, const Color& c) const { Uniform4f(Place(name), c.r, c.g, c.b, c.a); }
    // The numbers are taken column by column, without transposing: the first four are the first
    // column.
    void Set(const char* name, const std::array<float, 16>& matrix) const {
        UniformMatrix4fv(Place(name), 1, GL_FALSE, matrix.data());
    }

private:
    // Asks OpenGL by name on each call. A name that is unknown, or that the shader does not really
    // use, gives -1, and OpenGL silently ignores values set there. A misspelled name therefore
    // shows no error.
    GLint Place(const char* name) const { return GetUniformLocation(id_, name); }
    GLuint id_;
};

} // namespace gl
#undef GL_DECLARE
