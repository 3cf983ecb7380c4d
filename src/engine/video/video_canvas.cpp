/*
 * Keeps a video's brightness and its two colour planes as three textures and turns them into RGB
 * while drawing. `set` uploads a picture and chooses the shader's variant. `draw` places the
 * picture in a target and can be repeated without a new `set`.
 */
#include "engine/video/video_canvas.h"

#include "engine/graphics/graphics.h"
#include "engine/graphics/shading/material.h"
#include "engine/video/video_reader.h"

namespace engine {
namespace {

// It runs for every pixel of the screen, so what is the same for a whole video is compiled in.
constexpr std::string_view kShader = R"(
shader "Engine/Video"
property _MainTex texture black
property _Cb texture gray
property _Cr texture gray
pass
keywords VIDEO_HD VIDEO_FULL_RANGE VIDEO_FRAMED
cull off
depth_test always
depth_write off
both
    varying vec2 place;
end
vertex
    uniform vec4 _Share;
    void main() {
        place = 0.5 + vec2(0.5, -0.5) * position.xy / _Share.xy;
        gl_Position = vec4(position.xy, 0.0, 1.0);
    }
end
fragment
    uniform sampler2D _MainTex, _Cb, _Cr;
    uniform vec4 _Around;
#ifdef VIDEO_HD
    const float red = 0.2126, blue = 0.0722;  // shares of the brightness
#else
    const float red = 0.299, blue = 0.114;
#endif
#ifdef VIDEO_FULL_RANGE
    const vec3 zero = vec3(0.0, 128.0, 128.0) / 255.0, range = vec3(1.0);
#else
    const vec3 zero = vec3(16.0, 128.0, 128.0) / 255.0, range = vec3(219.0, 224.0, 224.0) / 255.0;
#endif
    void main() {
        vec3 given = vec3(texture(_MainTex, place).a, texture(_Cb, place).a, texture(_Cr, place).a);
        given = (given - zero) * (1.0 / range);
        float b = 2.0 * (1.0 - blue) * given.y, r = 2.0 * (1.0 - red) * given.z;
        float g = (red * r + blue * b) * (-1.0 / (1.0 - red - blue));
        color_out = vec4(given.x + vec3(r, g, b), 1.0);
#ifdef VIDEO_FRAMED
        if (place != clamp(place, 0.0, 1.0)) color_out = _Around;
#endif
    }
end
)";

Shader* video_shader() {
    // Parsed for the first canvas and shared with later ones, which is why a canvas destroys its
    // material but not its shader.
    static Ref<Shader> shader;
    if (!shader) shader = make<Shader>(ShaderDescription::parse(kShader));
    return shader.get();
}

}  // namespace

VideoCanvas::VideoCanvas() : material_(make<Material>(video_shader())) {}

VideoCanvas::~VideoCanvas() {
    destroy_now(material_.get());
    for (const Ref<Texture2D>& plane : planes_) destroy_now(plane.get());
}

void VideoCanvas::set(VideoPicture& picture) {
    static const Property kPlanes[]{"_MainTex", "_Cb", "_Cr"};
    static const Keyword kHighDefinition = "VIDEO_HD", kFullRange = "VIDEO_FULL_RANGE";
    // The keywords choose the constants of the conversion. Without the full range, a brightness of
    // 16 becomes 0 and 235 becomes (235 - 16) / 219 = 1. A colour value of 128 adds nothing, so
    // grey stays grey.
    material_->set_keyword(kHighDefinition, picture.high_definition);
    material_->set_keyword(kFullRange, picture.full_range);
    for (std::size_t i = 0; i < 3; ++i) {
        VideoPicture::Plane& plane = picture.planes[i];
        Ref<Texture2D>& texture = planes_[i];
        // Checked for each plane, as the colours' planes may be smaller: a 1920x1080 picture can
        // have them at 960x540. While the sizes stay the same, textures and their places in the
        // material are kept.
        if (!texture || texture->width() != plane.width || texture->height() != plane.height) {
            destroy_now(texture.get());
            texture = make<Texture2D>(plane.width, plane.height, TextureFormat::kAlpha8);
            // Otherwise samples at the border could mix in the opposite edge.
            texture->set_wrap(WrapMode::kClamp);
            material_->set(kPlanes[i], texture.get());
        }
        texture->load_raw(std::move(plane.bytes));
        texture->apply();
    }
}

void VideoCanvas::draw(RenderTexture& target, Vector2 share, Color around) {
    static const Property kShare = "_Share", kAround = "_Around";
    static const Keyword kFramed = "VIDEO_FRAMED";
    // Only a share other than 1 needs the test for pixels outside the picture. With (1, 0.5), a y
    // of 0.5 on the screen is the picture's edge, and what lies beyond gets `around`.
    material_->set_keyword(kFramed, share != Vector2(1));
    material_->set(kShare, Vector4(share, 0, 0));
    material_->set(kAround, around);
    // The copy goes to `target`, so the caller's own target is put back for what is drawn next.
    const TargetPair before = Graphics::target();
    Graphics::copy(planes_[0].get(), &target, material_.get());
    Graphics::set_target(before.color, before.depth);
}

}  // namespace engine
