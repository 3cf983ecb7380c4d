/*
 * Builds the quad and the material with which a texture is drawn over a whole target, each on
 * first use and then held by static references for later callers. The quad's corners already are
 * clip coordinates, which the shader passes on without a matrix.
 */
#include "engine/graphics/commands/screen_copy.h"

namespace engine {
namespace {

constexpr std::string_view kCopyShader = R"(
shader "Engine/Copy"
property _MainTex texture white
pass
cull off
depth_test always
depth_write off
both
    varying vec2 place;
end
vertex
    uniform vec4 _MainTex_ST;
    void main() { place = uv.xy * _MainTex_ST.xy + _MainTex_ST.zw; gl_Position = vec4(position.xy, 0.0, 1.0); }
end
fragment
    uniform sampler2D _MainTex;
    void main() { color_out = texture(_MainTex, place); }
end
)";

}  // namespace

Mesh* screen_quad() {
    static Ref<Mesh> quad;
    if (!quad) {
        const Vector3 corners[]{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
        const Vector2 places[]{{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        // Two triangles share the diagonal from corner 0 to corner 2. Their winding doesn't matter
        // to the copy shader, which culls nothing.
        const std::uint16_t triangles[]{0, 1, 2, 0, 2, 3};
        quad = make<Mesh>();
        quad->set_positions(corners);
        quad->set_coordinates(0, std::span<const Vector2>(places));
        quad->set_triangles(0, std::span<const std::uint16_t>(triangles));
        quad->recalculate_bounds();
    }
    return quad.get();
}

Material* plain_copy() {
    static Ref<Shader> shader;
    static Ref<Material> material;
    if (!shader) shader = make<Shader>(ShaderDescription::parse(kCopyShader));
    if (!material) material = make<Material>(shader.get());
    return material.get();
}

}  // namespace engine
