// `GlesDevice`: draws with OpenGL ES 3.
//
//     Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
//
// It remembers what the context is set to and changes only what differs, so all drawing on its
// context has to go through it.
#pragma once

#include <array>

#include "engine/application/device.h"
#include "engine/graphics/commands/draw_call.h"
#include "engine/graphics/gles/context.h"
#include "engine/graphics/gles/gpu_texture.h"
#include "engine/graphics/graphics_device.h"

namespace engine::gles {

class Program;

class GlesDevice : public GraphicsDevice {
public:
    explicit GlesDevice(std::unique_ptr<Context> context);
    ~GlesDevice() override;

    GraphicsFeatures features() const;
    void run(const CommandList& list, DrawContext& context) override;
    void build(ShaderPass& pass, const Shader& shader, std::uint64_t keywords) override;
    bool read(RenderTexture& from, int x, int y, int width, int height,
              std::span<Color32> pixels) override;
    void present(RenderTexture& screen) override;
    bool can_draw_into(PixelFormat format) const override;

    // For `run_commands.h`.
    void target(const TargetPair& targets);
    void viewport(const Rect& area);
    void clear(const command::Clear& clear);
    void draw(const DrawCall& call);
    void section(const char* name);

private:
    void use(const DrawState& state);
    void set_values(Program& program, const DrawValues& values);
    void set_textures(Program& program, const DrawValues& values);
    void bind(int unit, Texture* texture, bool depth);
    void set_places(const Program& program, const DrawCall& call);

    std::unique_ptr<Context> context_;
    bool float_targets_ = false, half_targets_ = false;
    // Null where the driver has no debug groups.
    void (*push_group_)(GLenum, GLuint, GLsizei, const GLchar*) = nullptr;
    void (*pop_group_)() = nullptr;

    struct Bound {
        std::uint32_t texture = 0;
        bool depth = false;
        bool operator==(const Bound&) const = default;
    };

    // What the context is set to.
    TargetPair targets_;
    bool drawable_ = false;
    Rect viewport_;
    DrawState state_;
    GLuint program_ = 0, vertex_array_ = 0;
    std::array<Bound, kUploadUnit> bound_{};  // by unit
    BufferHandle instances_, instance_vectors_;
};

}  // namespace engine::gles
