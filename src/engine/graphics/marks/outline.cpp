/*
 * Draws coloured rims in two steps that share a temporary texture. `draw_silhouettes` goes through
 * the active outlines and records the visible parts below each into that texture, in the outline's
 * current colour. `draw_rims` then covers the picture with a quad whose shader samples eight
 * points around each pixel and colours those just outside a silhouette. The second step may only
 * follow a first that returned true, as otherwise there is no texture to read or give back.
 */
#include "engine/graphics/marks/outline.h"

#include <cmath>
#include <numbers>

#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/finite.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Silhouettes are drawn with their colour times its alpha, so that blending their edges is right.
// The rim is a 270th of the picture's height wide, and two pixels at least.
constexpr std::string_view kRimShader = R"(
shader "Engine/Rim"
pass
cull off
depth_test always
depth_write off
blend one one_minus_source_alpha
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy; gl_Position = vec4(position.xy, 0.0, 1.0); }
end
fragment
    uniform sampler2D _Silhouettes;
    void main() {
        vec2 reach = max(2.0, _ScreenSize.y / 270.0) * _ScreenSize.zw;
        vec4 rim = vec4(0.0);
        for (int i = 0; i < 8; ++i) {
            float angle = float(i) * 0.785398;
            vec4 near = textureLod(_Silhouettes, place + vec2(cos(angle), sin(angle)) * reach, 0.0);
            if (near.a > rim.a) rim = near;
        }
        float inside = textureLod(_Silhouettes, place, 0.0).a;
        if (rim.a <= inside) discard;
        color_out = rim * (1.0 - inside / rim.a);
    }
end
)";

// Made at the first call and shared by all cameras. The checks are repeated on each call, so a
// shader or material that was destroyed in between is made again.
Material* rim_material() {
    static Ref<Shader> shader;
    static Ref<Material> material;
    if (!shader) shader = make<Shader>(ShaderDescription::parse(kRimShader));
    if (!material) material = make<Material>(shader.get());
    return material.get();
}

Property silhouettes() {
    static const Property name = "_Silhouettes";
    return name;
}

}  // namespace

void Outline::flashing_on(Color from, Color to, float frequency) {
    // A frequency that isn't finite becomes 0, which holds the colour at `from`. The start time is
    // kept so that each flashing begins there too.
    flashing_ = Flashing{from, to, finite_or_zero(frequency), Time::now()};
}

std::optional<Color> Outline::color() const {
    if (!flashing_) return steady_;
    const double turns = (Time::now() - flashing_->since) * flashing_->frequency;
    // A cosine wave from 0 to 1 and back in each turn. At frequency 2, a quarter of a second makes
    // half a turn: the cosine is -1 and the share 1, so the colour is `to`.
    const double share = 0.5 - 0.5 * std::cos(turns * 2 * std::numbers::pi);
    return mix(flashing_->from, flashing_->to, float(share));
}

bool Outline::draw_silhouettes(CommandList& list, std::span<const SeenPart> seen, Rect area) {
    static const Property kColor = "_SilhouetteColor";
    bool any = false;
    for (const Outline* outline : all()) {
        const std::optional<Color> color = outline->color();
        if (!color) continue;
        // Alpha is clamped, then multiplied into all four parts: (1, 0.8, 0) at alpha 0.5 becomes
        // (0.5, 0.4, 0, 0.5), as the rim shader's blending expects.
        list.set(kColor, Vector4(color->r, color->g, color->b, 1) * clamp01(color->a));
        for (const SeenPart& part : seen) {
            if (!part.renderer->transform().is_child_of(&outline->transform())) continue;
            // The target is taken and cleared only at the first part found, so a camera that sees
            // nothing outlined pays for no texture. Later outlines add to the same one.
            if (!std::exchange(any, true)) {
                list.take_temporary(silhouettes(), {int(area.width), int(area.height), 0});
                list.set_target(silhouettes());
                list.clear_target(true, false);
            }
            list.draw_renderer(part.renderer, part.material, part.sub_mesh, kSilhouette);
        }
    }
    return any;
}

void Outline::draw_rims(CommandList& list) {
    list.draw_mesh(screen_quad(), Matrix4x4(1), rim_material());
    list.give_back_temporary(silhouettes());
}

void Outline::describe(Describe<Outline>& c) { c.base<Component>(); }

}  // namespace engine
