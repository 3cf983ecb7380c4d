#include "engine/video/video_canvas.h"

#include "engine/graphics/graphics.h"
#include "engine/graphics/shading/material.h"
#include "engine/video/video_reader.h"

namespace engine {
namespace {

constexpr std::string_view kShader = R"(
shader "Engine/Video"
property _MainTex texture black
property _Cb texture gray
property _Cr texture gray
pass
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
    uniform vec4 _Red, _Green, _Blue, _Around;
    void main() {
        vec4 given = vec4(texture(_MainTex, place).a, texture(_Cb, place).a, texture(_Cr, place).a, 1.0);
        vec4 seen = vec4(dot(given, _Red), dot(given, _Green), dot(given, _Blue), 1.0);
        color_out = place == clamp(place, 0.0, 1.0) ? seen : _Around;
    }
end
)";

Shader* video_shader() {
    static Ref<Shader> shader;
    if (!shader) shader = make<Shader>(ShaderDescription::parse(kShader));
    return shader.get();
}

// What red, green and blue take of Y, Cb, Cr and 1.
std::array<Vector4, 3> colour_rows(const VideoPicture& picture) {
    const float red = picture.high_definition ? 0.2126f : 0.299f;  // shares of the brightness
    const float blue = picture.high_definition ? 0.0722f : 0.114f;
    const float chroma = picture.full_range ? 1 : 255 / 224.0f;
    const Vector4 y = picture.full_range ? Vector4(1, 0, 0, 0) : Vector4(255, 0, 0, -16) / 219.0f;
    const Vector4 b = y + 2 * (1 - blue) * chroma * Vector4(0, 1, 0, -128 / 255.0f);
    const Vector4 r = y + 2 * (1 - red) * chroma * Vector4(0, 0, 1, -128 / 255.0f);
    return {r, (y - red * r - blue * b) / (1 - red - blue), b};
}

}  // namespace

VideoCanvas::VideoCanvas() : material_(make<Material>(video_shader())) {}

VideoCanvas::~VideoCanvas() {
    destroy_now(material_.get());
    for (const Ref<Texture2D>& plane : planes_) destroy_now(plane.get());
}

void VideoCanvas::set(const VideoPicture& picture) {
    static const Property kPlanes[]{"_MainTex", "_Cb", "_Cr"}, kRows[]{"_Red", "_Green", "_Blue"};
    const std::array<Vector4, 3> rows = colour_rows(picture);
    for (std::size_t i = 0; i < 3; ++i) {
        const VideoPicture::Plane& plane = picture.planes[i];
        Ref<Texture2D>& texture = planes_[i];
        if (!texture || texture->width() != plane.width || texture->height() != plane.height) {
            destroy_now(texture.get());
            texture = make<Texture2D>(plane.width, plane.height, TextureFormat::kAlpha8);
            texture->set_wrap(WrapMode::kClamp);
            material_->set(kPlanes[i], texture.get());
        }
        texture->load_raw(plane.bytes);
        texture->apply();
        material_->set(kRows[i], rows[i]);
    }
}

void VideoCanvas::draw(RenderTexture& target, Vector2 share, Color around) {
    static const Property kShare = "_Share", kAround = "_Around";
    material_->set(kShare, Vector4(share, 0, 0));
    material_->set(kAround, around);
    const TargetPair before = Graphics::target();
    Graphics::copy(planes_[0].get(), &target, material_.get());
    Graphics::set_target(before.color, before.depth);
}

}  // namespace engine
