// `GpuTexture`: a texture in OpenGL, whatever its kind, and the buffers of those that are drawn
// into. Uploads go through a texture unit that no shader uses.
#pragma once

#include <vector>

#include "engine/graphics/commands/draw_context.h"
#include "engine/graphics/gles/device_resource.h"
#include "engine/graphics/textures/texture_2d.h"

namespace engine::gles {

inline constexpr int kUploadUnit = 15;

class GpuTexture : public DeviceResource {
public:
    // The texture's own, brought up to date.
    static GpuTexture& of(Texture& texture);

    GLenum kind() const { return kind_; }

    // Never given again, unlike OpenGL's names.
    std::uint32_t number() const { return number_; }

    // To read from, the colours or the depth. What was drawn with several samples for each pixel is
    // brought together first.
    GLuint readable(bool depth);

    // To draw into. 0 when the buffers don't fit each other.
    static GLuint framebuffer(const TargetPair& targets);

    // To copy pixels from.
    GLuint readable_framebuffer();

private:
    void upload(Texture& texture);
    void apply_settings(Texture& texture);
    void make_buffers(const RenderTextureFormat& format);
    void resolve();

    struct Frame {
        std::uint32_t depth;  // the number of the texture that the depth buffer is from, or 0
        FramebufferHandle handle;
    };

    static inline std::uint32_t last_number_ = 0;
    std::uint32_t number_ = ++last_number_;
    std::uint32_t uploads_ = ~0u, settings_ = 0;  // the texture's, when it was brought up to date
    GLenum kind_ = GL_TEXTURE_2D;
    TextureHandle color_, depth_;

    // Of render textures.
    int width_ = 0, height_ = 0;
    bool has_stencil_ = false;
    bool unresolved_ = false;
    RenderbufferHandle sampled_color_, sampled_depth_;  // with several samples for each pixel
    FramebufferHandle readable_;
    std::vector<Frame> frames_;

    // Of the picture that was uploaded last.
    struct Shape {
        int width = 0, height = 0;
        TextureFormat format{};
        bool operator==(const Shape&) const = default;
    } shape_;
};

}  // namespace engine::gles
