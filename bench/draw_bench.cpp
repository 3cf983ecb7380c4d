/*
 * Draws 3000 small quads twice over: through the engine's command list, and by direct calls of
 * OpenGL ES in the same context. The two use the same corners, places and colours and alternate
 * between two textures, so the ratio shows what recording and running a list costs. The engine's
 * device comes first, since it brings the context in which Direct builds its program and buffers.
 * Direct puts back the bindings it changes, because the device goes on working with them.
 */
#include <GLES3/gl3.h>

#include <stdexcept>

#include "bench/ratio.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/graphics.h"

namespace {

using namespace engine;

constexpr int kDraws = 3000;
// An even number, so that draw i has a texture of the same parity on both sides: i % 100 is odd
// exactly when i is.
constexpr int kMaterials = 100;

constexpr std::string_view kShader = R"(
shader Bench
property _MainTex texture white
property _Color color 1 1 1 1
pass
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy; gl_Position = to_clip(position); }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color;
    void main() { color_out = texture(_MainTex, place) * _Color; }
end
)";

// Does by hand what the shader above asks of the engine. Locations 0 and 4 are those that Direct
// enables for its arrays.
constexpr const char* kVertex = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 4) in vec4 uv;
uniform mat4 place_of_object, view_projection;
out vec2 place;
void main() {
    place = uv.xy;
    gl_Position = view_projection * vec4((place_of_object * vec4(position, 1.0)).xyz, 1.0);
})";
constexpr const char* kFragment = R"(#version 300 es
precision highp float;
in vec2 place;
uniform sampler2D picture;
uniform vec4 color;
layout(location = 0) out vec4 color_out;
void main() { color_out = texture(picture, place) * color; })";

const Vector3 kCorners[]{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
const Vector2 kPlaces[]{{0, 0}, {0, 1}, {1, 1}, {1, 0}};
const std::uint16_t kTriangles[]{0, 1, 2, 0, 2, 3};

Color color_of(int i) { return {float(i) / kMaterials, 1, 0, 1}; }

// Over the whole of a small target, so that the picture itself takes next to no time.
Matrix4x4 place_of(int i) {
    // Steps of 0.02 to the right, starting again after 50: draw 75 is at x = 0.5.
    return pose_matrix({float(i % 50) / 50, 0, 0}, kNoRotation, {0.02f, 0.02f, 1});
}

// The same picture by calls of OpenGL ES alone.
class Direct {
public:
    Direct() {
        program_ = glCreateProgram();
        for (const auto& [stage, code] :
             {std::pair(GL_VERTEX_SHADER, kVertex), std::pair(GL_FRAGMENT_SHADER, kFragment)}) {
            const GLuint shader = glCreateShader(GLenum(stage));
            glShaderSource(shader, 1, &code, nullptr);
            glCompileShader(shader);
            glAttachShader(program_, shader);
        }
        glLinkProgram(program_);
        // Taken before the first binding is changed. Its destructor puts the old ones back when
        // the constructor ends.
        const Kept kept;
        glUseProgram(program_);
        object_ = glGetUniformLocation(program_, "place_of_object");
        color_ = glGetUniformLocation(program_, "color");
        const Matrix4x4 identity(1);
        glUniformMatrix4fv(glGetUniformLocation(program_, "view_projection"), 1, GL_FALSE,
                           &identity[0][0]);

        glGenVertexArrays(1, &mesh_);
        glBindVertexArray(mesh_);
        GLuint buffers[3];
        glGenBuffers(3, buffers);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, sizeof kCorners, kCorners, GL_STATIC_DRAW);
        glEnableVertexAttribArray(0);
        glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, 0, nullptr);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ARRAY_BUFFER, sizeof kPlaces, kPlaces, GL_STATIC_DRAW);
        glEnableVertexAttribArray(4);
        glVertexAttribPointer(4, 2, GL_FLOAT, GL_FALSE, 0, nullptr);
        // The vertex array remembers this binding, so draw() has to bind nothing but mesh_ to find
        // the indices.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[2]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, sizeof kTriangles, kTriangles, GL_STATIC_DRAW);

        glGenTextures(2, pictures_);
        for (const GLuint picture : pictures_) {
            glBindTexture(GL_TEXTURE_2D, picture);
            // One texel of four bytes: the three letters and the zero that ends the string.
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, "abc");
            // The default filter reads mipmaps, and without them the texture would count as
            // incomplete.
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        }
    }

    // Binds no framebuffer and sets no depth or blend state: it draws into the target, and with
    // the state, that the engine's last run has left.
    void draw() {
        const Kept kept;
        glUseProgram(program_);
        glBindVertexArray(mesh_);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        for (int i = 0; i < kDraws; ++i) {
            const Color color = color_of(i % kMaterials);
            const Matrix4x4 place = place_of(i);
            glUniform4fv(color_, 1, &color.r);
            glBindTexture(GL_TEXTURE_2D, pictures_[i % 2]);
            glUniformMatrix4fv(object_, 1, GL_FALSE, &place[0][0]);
            glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_SHORT, nullptr);
        }
        // Waits for the drawing to be done, as the other side does, so that both times include it.
        glFinish();
    }

private:
    // The device remembers what the context is set to.
    struct Kept {
        // Declared as a local object, it saves three bindings and restores them at the end of the
        // scope. Texture unit 0 is made active first, since the texture binding is that of the
        // active unit, and it stays active.
        GLint program, mesh, picture;
        Kept() {
            glActiveTexture(GL_TEXTURE0);
            glGetIntegerv(GL_CURRENT_PROGRAM, &program);
            glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &mesh);
            glGetIntegerv(GL_TEXTURE_BINDING_2D, &picture);
        }
        ~Kept() {
            glUseProgram(GLuint(program));
            glBindVertexArray(GLuint(mesh));
            glBindTexture(GL_TEXTURE_2D, GLuint(picture));
        }
    };

    GLuint program_ = 0, mesh_ = 0, pictures_[2]{};
    GLint object_ = 0, color_ = 0;
};

const bench::Group group([] {
    Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
    Graphics::set_target(make<RenderTexture>(RenderTextureFormat{64, 64, 24}));
    shader_globals().set(property::kViewProjection, Matrix4x4(1));

    Mesh* quad = make<Mesh>();
    quad->set_positions(kCorners);
    quad->set_coordinates(0, std::span<const Vector2>(kPlaces));
    quad->set_triangles(0, std::span<const std::uint16_t>(kTriangles));
    Shader* shader = make<Shader>(ShaderDescription::parse(kShader));
    std::vector<Material*> materials;
    for (int i = 0; i < kMaterials; ++i) {
        materials.push_back(make<Material>(shader));
        materials.back()->set(property::kColor, color_of(i));
        materials.back()->set_main_texture(
            plain_texture(i % 2 ? PlainTexture::kWhite : PlainTexture::kGray));
    }

    CommandList list;
    // Recording is timed along with running, as the list is filled anew each time.
    const auto record_and_run = [&] {
        list.clear();
        list.clear_target(true, true);
        for (int i = 0; i < kDraws; ++i) {
            list.draw_mesh(quad, place_of(i), materials[std::size_t(i % kMaterials)]);
        }
        Graphics::run(list);
        glFinish();
    };
    // Once before the timing, so that the shader has been used and can be asked whether it was
    // built.
    record_and_run();
    if (!shader->supported()) throw std::runtime_error("the shader wasn't built");
    Direct direct;
    bench::ratio("3000 recorded draws, to the same calls of OpenGL ES", 1.3, record_and_run,
                 [&] { direct.draw(); });
    Graphics::set_device(nullptr);
});

}  // namespace
