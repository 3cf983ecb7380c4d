/*
 * Keeps an OpenGL copy of an engine texture in step with it. `of` compares two counters, one for
 * the contents and one for the settings, and redoes only the part whose counter has moved.
 * Pictures and cube maps are uploaded, while render textures get their buffers once. Drawing goes
 * into framebuffers that are made on demand for each pair of colour and depth. With multisampling
 * it lands in renderbuffers and marks the texture as unresolved, and the `readable` calls blit it
 * into the plain textures first.
 */
#include "engine/graphics/gles/gpu_texture.h"

#include <GLES2/gl2ext.h>

#include <algorithm>

#include "engine/application/log.h"
#include "engine/graphics/textures/cube_map.h"
#include "engine/graphics/textures/texture_2d.h"

namespace engine::gles {
namespace {

struct Format {
    GLint inner;
    GLenum outer, type;
};

Format format_of(TextureFormat format) {
    switch (format) {
        case TextureFormat::kRgba32:
        case TextureFormat::kArgb32:
            // Both orders go up as plain RGBA bytes; `arrange_channels` puts the second one right
            // when it is sampled.
            return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
        case TextureFormat::kRgb24:
            return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE};
        case TextureFormat::kRgb565:
            return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
        case TextureFormat::kAlpha8:
            return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case TextureFormat::kHalf:
            return {GL_R16F, GL_RED, GL_HALF_FLOAT};
        case TextureFormat::kRgbaHalf:
            return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    }
    return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
}

GLenum inner_format(PixelFormat format) {
    switch (format) {
        case PixelFormat::kDefault:
        case PixelFormat::kArgb32:
            return GL_RGBA8;
        case PixelFormat::kDefaultHdr:
        case PixelFormat::kArgbHalf:
            return GL_RGBA16F;
        case PixelFormat::kRgb565:
            return GL_RGB565;
        case PixelFormat::kR8:
            return GL_R8;
        case PixelFormat::kRHalf:
            return GL_R16F;
        case PixelFormat::kRFloat:
            return GL_R32F;
        case PixelFormat::kR11G11B10:
            return GL_R11F_G11F_B10F;
        case PixelFormat::kDepth:
            break;
    }
    // No colour at all, which `make_buffers` takes as a target of depth only.
    return GL_NONE;
}

// Where the channels that shaders see come from, for formats that store them otherwise.
void arrange_channels(TextureFormat format) {
    const auto set = [](GLint r, GLint g, GLint b, GLint a) {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, r);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, g);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, b);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, a);
    };
    switch (format) {
        case TextureFormat::kArgb32:
            // The bytes lie as A, R, G, B but went up as R, G, B, A. Alpha therefore sits in the
            // red channel and red in the green one, so each is fetched from one place further on.
            return set(GL_GREEN, GL_BLUE, GL_ALPHA, GL_RED);
        case TextureFormat::kAlpha8:
            return set(GL_ONE, GL_ONE, GL_ONE, GL_RED);
        default:
            // Set even though it is OpenGL's default: the swizzle stays with the texture object,
            // which is used again when a picture changes its format.
            return set(GL_RED, GL_GREEN, GL_BLUE, GL_ALPHA);
    }
}

void upload_picture(Texture2D& texture) {
    const Format format = format_of(texture.format());
    const auto upload = [&](int level, const std::vector<std::uint8_t>& pixels) {
        // Sizes halve with each level but stop at 1: 8 by 2 becomes 4 by 1, 2 by 1, then 1 by 1.
        // Without pixels the memory is only reserved.
        glTexImage2D(GL_TEXTURE_2D, level, format.inner, std::max(texture.width() >> level, 1),
                     std::max(texture.height() >> level, 1), 0, format.outer, format.type,
                     pixels.empty() ? nullptr : pixels.data());
    };
    // Rows follow each other without gaps. With the default alignment of 4, a row of three RGB
    // pixels, 9 bytes, would be read as 12.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    upload(0, texture.upload());
    arrange_channels(texture.format());
    // Has to come before the levels below: those with pixels of their own replace the generated
    // ones, and empty ones keep them.
    if (texture.mip_maps()) glGenerateMipmap(GL_TEXTURE_2D);
    int level = 0;
    for (const auto& pixels : texture.upload_levels()) {
        ++level;
        if (!pixels.empty()) upload(level, pixels);
    }
    texture.uploaded();
}

// Into the memory that it has. False when it takes more than that.
bool upload_changed_rows(Texture2D& texture) {
    const auto [first, end] = texture.changed_rows();
    // New rows in level 0 would leave the smaller levels out of date, so pictures with mip maps
    // take the full upload.
    if (end == 0 || texture.mip_maps()) return false;
    const Format format = format_of(texture.format());
    // Taken from the whole size: 4 by 4 pixels of 4 bytes are 64 bytes, so a row is 16, and row 2
    // starts at byte 32.
    const std::size_t row_size = texture.upload().size() / std::size_t(texture.height());
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, texture.width(), end - first, format.outer,
                    format.type, &texture.upload()[std::size_t(first) * row_size]);
    texture.uploaded();
    return true;
}

void upload_cube(const CubeMap& cube) {
    for (int face = 0; face < 6; ++face) {
        // OpenGL numbers the six face targets one after another, so adding the face picks its
        // target. Rows of RGBA bytes are multiples of 4 long, so they need no unpack alignment of
        // their own.
        glTexImage2D(GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face), 0, GL_RGBA8, cube.width(),
                     cube.width(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     cube.face(CubeMap::Face(face)).data());
    }
}

// Acts on the framebuffer that is bound. The multisampled buffer goes before the texture, and when
// both are empty the point is left without anything.
void attach(GLenum point, const TextureHandle& texture, const RenderbufferHandle& sampled) {
    if (sampled) {
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, point, GL_RENDERBUFFER, sampled.get());
    } else if (texture) {
        glFramebufferTexture2D(GL_FRAMEBUFFER, point, GL_TEXTURE_2D, texture.get(), 0);
    }
}

// Puts the framebuffers back that were in use.
class KeepFramebuffers {
public:
    KeepFramebuffers() {
        // Binding to GL_FRAMEBUFFER replaces the draw and the read binding together, so both have
        // to be remembered.
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &draw_);
        glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &read_);
    }
    ~KeepFramebuffers() {
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, GLuint(draw_));
        glBindFramebuffer(GL_READ_FRAMEBUFFER, GLuint(read_));
    }

private:
    GLint draw_ = 0, read_ = 0;
};

}  // namespace

GpuTexture& GpuTexture::of(Texture& texture) {
    auto& own = in<GpuTexture>(texture.gpu());
    // The upload goes first, since it makes the texture and sets the `kind_` that `apply_settings`
    // binds.
    if (own.uploads_ != texture.uploads()) own.upload(texture);
    if (own.settings_ != texture.settings()) own.apply_settings(texture);
    return own;
}

void GpuTexture::upload(Texture& texture) {
    uploads_ = texture.uploads();
    if (auto* drawn = as<RenderTexture>(&texture)) {
        // A width of 0 means that there are no buffers yet. Once made they stay, and later calls
        // only note the counter.
        if (width_ == 0) make_buffers(drawn->format());
        return;
    }
    auto* cube = as<CubeMap>(&texture);
    kind_ = cube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
    if (!color_) color_ = TextureHandle::make();
    glActiveTexture(GL_TEXTURE0 + kUploadUnit);
    glBindTexture(kind_, color_.get());
    if (cube) {
        upload_cube(*cube);
    } else if (auto* picture = as<Texture2D>(&texture)) {
        const Shape shape{picture->width(), picture->height(), picture->format()};
        // The new shape is stored either way. Only when size and format are unchanged can the
        // memory be kept and the changed rows replaced; otherwise the whole picture goes up.
        const bool fits = std::exchange(shape_, shape) == shape;
        if (!fits || !upload_changed_rows(*picture)) upload_picture(*picture);
    }
}

void GpuTexture::apply_settings(Texture& texture) {
    settings_ = texture.settings();
    // Render textures of depth only end here. Their depth keeps the nearest filter and the
    // clamping from `make_buffers`.
    if (!color_) return;
    glActiveTexture(GL_TEXTURE0 + kUploadUnit);
    glBindTexture(kind_, color_.get());

    const auto* picture = as<Texture2D>(&texture);
    const auto* drawn = as<RenderTexture>(&texture);
    const bool mip_maps = picture && picture->mip_maps();
    // Full floats can't be blended on most devices.
    const bool sharp = texture.filter() == FilterMode::kPoint ||
                       (drawn && drawn->format().pixels == PixelFormat::kRFloat);
    GLint shrink = sharp ? GL_NEAREST : GL_LINEAR;
    // Only shrinking looks at mip maps. A mip map filter on a texture that lacks the levels would
    // make it incomplete, and it would be sampled as black.
    if (mip_maps) {
        shrink = sharp                                        ? GL_NEAREST_MIPMAP_NEAREST
                 : texture.filter() == FilterMode::kTrilinear ? GL_LINEAR_MIPMAP_LINEAR
                                                              : GL_LINEAR_MIPMAP_NEAREST;
    }
    glTexParameteri(kind_, GL_TEXTURE_MIN_FILTER, shrink);
    glTexParameteri(kind_, GL_TEXTURE_MAG_FILTER, sharp ? GL_NEAREST : GL_LINEAR);
    const GLint wrap = texture.wrap() == WrapMode::kRepeat  ? GL_REPEAT
                       : texture.wrap() == WrapMode::kClamp ? GL_CLAMP_TO_EDGE
                                                            : GL_MIRRORED_REPEAT;
    glTexParameteri(kind_, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(kind_, GL_TEXTURE_WRAP_T, wrap);
    if (mip_maps) {
        // Devices without it ignore this one.
        glTexParameterf(kind_, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                        float(std::clamp(texture.anisotropy(), 1, 16)));
        // Takes away the error that an unknown parameter leaves behind, so that it isn't put down
        // to a later call.
        glGetError();
    }
}

void GpuTexture::make_buffers(const RenderTextureFormat& format) {
    width_ = format.width;
    height_ = format.height;
    const GLenum inner = inner_format(format.pixels);
    const bool only_depth = inner == GL_NONE;
    // A target without colour gets 24 bits when it names none, since it would have no buffer
    // otherwise. More than 16 bits bring a stencil along: 24 gives GL_DEPTH24_STENCIL8, and 16
    // gives GL_DEPTH_COMPONENT16.
    const int depth_bits = only_depth && format.depth_bits == 0 ? 24 : format.depth_bits;
    has_stencil_ = depth_bits > 16;
    const GLenum depth_format = has_stencil_ ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16;

    const auto make_texture = [&](GLenum storage) {
        TextureHandle made = TextureHandle::make();
        glActiveTexture(GL_TEXTURE0 + kUploadUnit);
        glBindTexture(GL_TEXTURE_2D, made.get());
        glTexStorage2D(GL_TEXTURE_2D, 1, storage, width_, height_);
        // OpenGL ES 3 can't filter depth linearly without comparison, so nearest has to stay on
        // the depth texture. `apply_settings` changes the filter of the colour alone.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        return made;
    };
    if (!only_depth) color_ = make_texture(inner);
    if (depth_bits > 0) depth_ = make_texture(depth_format);
    if (format.samples <= 1) return;

    GLint most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    // Renderbuffers can't be sampled by shaders, so these stand beside the textures until
    // `resolve` copies them over. The count is held to the device's limit: 8 wanted where 4 are
    // possible gives 4.
    const auto make_sampled = [&](GLenum storage) {
        RenderbufferHandle made = RenderbufferHandle::make();
        glBindRenderbuffer(GL_RENDERBUFFER, made.get());
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(format.samples, int(most)),
                                         storage, width_, height_);
        return made;
    };
    if (color_) sampled_color_ = make_sampled(inner);
    if (depth_) sampled_depth_ = make_sampled(depth_format);
}

GLuint GpuTexture::framebuffer(const TargetPair& targets) {
    GpuTexture* color = targets.color ? &of(*targets.color) : nullptr;
    GpuTexture* depth = targets.depth ? &of(*targets.depth) : nullptr;
    // A texture that lacks the buffer asked of it counts as no target, such as a depth texture
    // given as colour.
    if (color && !color->color_) color = nullptr;
    if (depth && !depth->depth_) depth = nullptr;
    GpuTexture* owner = color ? color : depth;
    if (!owner) return 0;
    // Marked on every call, even when the framebuffer is known, because drawing is about to change
    // the samples. The `|=` for depth keeps the mark of the colour when both are the same texture.
    if (color) color->unresolved_ = bool(color->sampled_color_);
    if (depth) depth->unresolved_ |= bool(depth->sampled_depth_);

    const std::uint32_t number = depth ? targets.depth->id() : 0;
    // Frames are kept with the colour texture, or with the depth texture when there is no colour,
    // and told apart by the depth's id.
    const auto known = std::ranges::find(owner->frames_, number, &Frame::depth);
    if (known != owner->frames_.end()) return known->handle.get();

    Frame& made = owner->frames_.emplace_back(Frame{number, FramebufferHandle::make()});
    const KeepFramebuffers keep;
    glBindFramebuffer(GL_FRAMEBUFFER, made.handle.get());
    if (color) attach(GL_COLOR_ATTACHMENT0, color->color_, color->sampled_color_);
    if (depth) {
        attach(depth->has_stencil_ ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT,
               depth->depth_, depth->sampled_depth_);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        log_error("these buffers can't be drawn into together");
        // The entry stays in the list with an empty handle, so the same pair gives 0 again without
        // another attempt or log line.
        made.handle = {};
    }
    return made.handle.get();
}

// Holds the plain textures, never the renderbuffers, and is made at the first request. It is also
// what `resolve` draws into, so it has to exist before that is called.
GLuint GpuTexture::readable_framebuffer() {
    if (!readable_) {
        const KeepFramebuffers keep;
        readable_ = FramebufferHandle::make();
        glBindFramebuffer(GL_FRAMEBUFFER, readable_.get());
        attach(GL_COLOR_ATTACHMENT0, color_, {});
        attach(has_stencil_ ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, depth_, {});
    }
    if (unresolved_) resolve();
    return readable_.get();
}

void GpuTexture::resolve() {
    unresolved_ = false;
    const KeepFramebuffers keep;
    const FramebufferHandle sampled = FramebufferHandle::make();
    glBindFramebuffer(GL_FRAMEBUFFER, sampled.get());
    attach(GL_COLOR_ATTACHMENT0, {}, sampled_color_);
    attach(has_stencil_ ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, {}, sampled_depth_);
    // Only the draw binding moves. Reading stays on `sampled`, so the blit goes from the
    // renderbuffers to the textures.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, readable_.get());
    // The scissor box would cut the blit as well. It is turned on afterwards without asking how it
    // was before.
    glDisable(GL_SCISSOR_TEST);
    const GLbitfield parts =
        (color_ ? GL_COLOR_BUFFER_BIT : 0u) | (depth_ ? GL_DEPTH_BUFFER_BIT : 0u);
    // Bringing samples together needs equal rectangles on both sides, and depth allows only
    // GL_NEAREST. The stencil isn't copied.
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, parts, GL_NEAREST);
    glEnable(GL_SCISSOR_TEST);
}

GLuint GpuTexture::readable(bool depth) {
    // Called for its resolve alone; the framebuffer that it returns isn't needed here.
    if (unresolved_) readable_framebuffer();
    // Without colour the depth is given, whichever was asked for.
    return depth || !color_ ? depth_.get() : color_.get();
}

}  // namespace engine::gles
