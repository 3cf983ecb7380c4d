/*
 * Makes and keeps two meshes in clip space, a triangle over the whole target and a frame of four
 * strips along its edges. The triangle is made once, while the strips are made anew when the
 * camera's size differs from the last one. Both belong to this code, and callers get plain
 * pointers to them.
 */
#include "render/stack/screen_meshes.h"

#include "engine/reset.h"

namespace client {
namespace {

using engine::Mesh;
using engine::Vector3;

engine::Ref<Mesh> s_FullscreenTriangle, s_BorderQUAD;
PixelSize border_size;

const engine::Reset reset{s_FullscreenTriangle, s_BorderQUAD, border_size};

Mesh* make_mesh(std::string_view name, std::span<const Vector3> corners,
                std::span<const std::int32_t> triangles) {
    Mesh* const mesh = engine::make<Mesh>();
    mesh->set_name(name);
    mesh->set_positions(corners);
    mesh->set_triangles(0, triangles);
    mesh->recalculate_bounds();
    return mesh;
}

}  // namespace

Mesh* fullscreen_triangle() {
    if (!s_FullscreenTriangle) {
        // The long side runs through (1, 1), so the square from -1 to 1 just fits inside.
        const Vector3 corners[]{{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}};
        const std::int32_t triangle[]{0, 1, 2};
        s_FullscreenTriangle = make_mesh("Fullscreen Triangle", corners, triangle);
    }
    return s_FullscreenTriangle.get();
}

Mesh* new_border_quad(PixelSize camera) {
    const PixelSize quarter = camera / 4;
    // Clip space is 2 wide, so a texel of a quarter 480 wide takes 2/480, and x is about 0.9958.
    // The upper and lower strips stop at x, so the corners aren't covered twice.
    const float x = 1 - 2 / float(quarter.width), y = 1 - 2 / float(quarter.height);
    const struct {
        float left, low, right, high;
    } strips[]{{-1, -1, -x, 1}, {x, -1, 1, 1}, {-x, y, x, 1}, {-x, -1, x, -y}};

    std::vector<Vector3> corners;
    std::vector<std::int32_t> triangles;
    for (const auto& [left, low, right, high] : strips) {
        // Read before the corners are added, so it is the strip's first index. The third strip has
        // k = 8 and the triangles 8, 9, 10 and 8, 10, 11.
        const int k = int(corners.size());
        triangles.insert(triangles.end(), {k, k + 1, k + 2, k, k + 2, k + 3});
        corners.insert(corners.end(),
                       {{left, low, 0}, {right, low, 0}, {right, high, 0}, {left, high, 0}});
    }
    // Pointers from earlier calls end here, so don't keep one past a call with another size.
    engine::destroy_now(s_BorderQUAD.get());
    s_BorderQUAD = make_mesh("border QUAD", corners, triangles);
    border_size = camera;
    return s_BorderQUAD.get();
}

Mesh* border_quad(PixelSize camera) {
    return s_BorderQUAD && border_size == camera ? s_BorderQUAD.get() : new_border_quad(camera);
}

}  // namespace client
