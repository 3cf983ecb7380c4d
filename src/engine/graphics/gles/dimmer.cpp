/*
 * Darkens the bound picture by drawing one triangle over it whose blending drops the drawn colour
 * and scales what is already there. The constructor builds the program and an empty vertex array,
 * and `dim` uses both, so the context has to be current from making to destruction. `KeptState`
 * reads settings when made and writes them back when it goes out of scope, so `dim` makes it
 * before changing anything.
 */
#include "engine/graphics/gles/dimmer.h"

#include <GLES3/gl3.h>

#include <array>
#include <utility>

namespace engine::gles {
namespace {

// One triangle over everything. The blending does the work.
constexpr std::pair<GLenum, const char*> kStages[] = {{GL_VERTEX_SHADER, R"(#version 300 es
        void main() { gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 0, 1); })"},
                                                      {GL_FRAGMENT_SHADER, R"(#version 300 es
        out lowp vec4 color;
        void main() { color = vec4(0); })"}};

constexpr std::array<GLenum, 5> kSwitches{GL_BLEND, GL_CULL_FACE, GL_DEPTH_TEST, GL_SCISSOR_TEST,
                                          GL_STENCIL_TEST};

GLint number(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

// The device tells OpenGL only what has changed, so all is put back.
class KeptState {
public:
    KeptState() {
        for (std::size_t i = 0; i < kSwitches.size(); ++i) on_[i] = glIsEnabled(kSwitches[i]);
        glGetIntegerv(GL_VIEWPORT, viewport_);
        glGetBooleanv(GL_COLOR_WRITEMASK, mask_);
    }
    ~KeptState() {
        for (std::size_t i = 0; i < kSwitches.size(); ++i)
            (on_[i] ? glEnable : glDisable)(kSwitches[i]);
        glViewport(viewport_[0], viewport_[1], viewport_[2], viewport_[3]);
        glColorMask(mask_[0], mask_[1], mask_[2], mask_[3]);
        glBlendFuncSeparate(factors_[0], factors_[1], factors_[2], factors_[3]);
        glBlendEquationSeparate(equations_[0], equations_[1]);
        glUseProgram(program_);
        glBindVertexArray(vertices_);
    }

private:
    GLboolean on_[kSwitches.size()], mask_[4];
    GLint viewport_[4];
    const GLint factors_[4]{number(GL_BLEND_SRC_RGB), number(GL_BLEND_DST_RGB),
                            number(GL_BLEND_SRC_ALPHA), number(GL_BLEND_DST_ALPHA)};
    const GLint equations_[2]{number(GL_BLEND_EQUATION_RGB), number(GL_BLEND_EQUATION_ALPHA)};
    const GLint program_ = number(GL_CURRENT_PROGRAM), vertices_ = number(GL_VERTEX_ARRAY_BINDING);
};

}  // namespace

Dimmer::Dimmer() : program_(glCreateProgram()) {
    for (const auto& [kind, source] : kStages) {
        const GLuint stage = glCreateShader(kind);
        glShaderSource(stage, 1, &source, nullptr);
        glCompileShader(stage);
        glAttachShader(program_, stage);
        // This only marks the stage: OpenGL keeps it while it is attached, so it goes with the
        // program.
        glDeleteShader(stage);
    }
    glLinkProgram(program_);
    glGenVertexArrays(1, &no_vertices_);
}

Dimmer::~Dimmer() {
    glDeleteProgram(program_);
    glDeleteVertexArrays(1, &no_vertices_);
}

void Dimmer::dim(int width, int height, float light) const {
    const KeptState kept;
    for (const GLenum name : kSwitches) glDisable(name);
    glEnable(GL_BLEND);
    glBlendEquation(GL_FUNC_ADD);
    glBlendColor(light, light, light, 1);
    // The result is 0 times the new colour plus `light` times the old: with 0.5, a red of 200
    // becomes 100. The constant's alpha is 1, so alpha stays as it was.
    glBlendFunc(GL_ZERO, GL_CONSTANT_COLOR);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glViewport(0, 0, width, height);
    glUseProgram(program_);
    glBindVertexArray(no_vertices_);
    // The corners (-1, -1), (3, -1) and (-1, 3) take in the whole square from -1 to 1. They come
    // from gl_VertexID, so no buffer is needed.
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

}  // namespace engine::gles
