/*
 * Turns a picture into a grid mesh and hands it to the `MeshCollider` beneath, which does the
 * rest. Waking and both setters lead to `build`, which replaces the mesh as a whole; `end`
 * destroys it, as this component owns it.
 */
#include "engine/physics/terrain_collider.h"

#include <algorithm>

#include "engine/application/log.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"

namespace engine {
namespace {

MeshData grid_of(const Texture2D& picture, Vector3 size) {
    const int columns = std::min(picture.width(), TerrainCollider::kMostPoints);
    const int rows = std::min(picture.height(), TerrainCollider::kMostPoints);
    MeshData grid;
    std::vector<std::int32_t>& corners = grid.triangles.emplace_back();
    for (int z = 0; z < rows; ++z) {
        for (int x = 0; x < columns; ++x) {
            // Spreads the samples from the first pixel to the last: 2049 pixels on 1025 points
            // take every second one, and up to 1025 each is taken once. Fewer than two pixels a
            // side would divide by zero, so `build` turns those away first.
            const Color grey = picture.pixel(x * (picture.width() - 1) / (columns - 1),
                                             z * (picture.height() - 1) / (rows - 1));
            const Vector3 point(float(x) / float(columns - 1), grey.r, float(z) / float(rows - 1));
            grid.positions.push_back(point * size);
            if (x == 0 || z == 0) continue;
            // Two triangles for the cell that ends at this point, clockwise from above so that
            // rays from there hit. With 3 columns, point (1, 1) is 4 and `below` is 1, giving 0,
            // 3, 4 and 0, 4, 1.
            const int own = x + z * columns, below = own - columns;
            corners.insert(corners.end(), {below - 1, own - 1, own, below - 1, own, below});
        }
    }
    return grid;
}

}  // namespace

Texture2D* TerrainCollider::heights() const { return heights_.get(); }

void TerrainCollider::set_heights(Texture2D* picture) {
    heights_ = picture;
    build();
}

void TerrainCollider::set_size(Vector3 size) {
    size_ = size;
    build();
}

void TerrainCollider::awake() { build(); }
void TerrainCollider::end() { destroy_now(own_.get()); }

void TerrainCollider::build() {
    destroy_now(own_.get());
    set_mesh(nullptr);
    // The old mesh is gone by now, so each early return leaves no ground. One infinite or NaN side
    // makes the whole sum not finite.
    if (!heights_ || !std::isfinite(size_.x + size_.y + size_.z)) return;
    if (!heights_->readable() || heights_->width() < 2 || heights_->height() < 2) {
        return log_error("\"" + heights_->name() + "\" gives no heights to \"" + name() +
                         "\": it isn't readable, or too small");
    }
    MeshData grid = grid_of(*heights_, size_);
    own_ = MeshKind::make(grid);
    set_mesh(own_.get());
    own_->upload(false);
    own_->uploaded();  // the triangles are all that is needed
}

void TerrainCollider::describe(Describe<TerrainCollider>& c) {
    c.base<MeshCollider>()
        .stored<&TerrainCollider::heights_>("heights")
        .stored<&TerrainCollider::size_>("size")
        .property<&TerrainCollider::heights, &TerrainCollider::set_heights>("heights")
        .property<&TerrainCollider::size, &TerrainCollider::set_size>("size");
}

}  // namespace engine
