/*
 * Builds a mesh that faces the camera, when one is asked for. The subclass counts its vertices;
 * then the current view and the transform's change count decide whether the last mesh still holds.
 * If not, the subclass writes into arrays that all renderers share, and these are handed to the
 * renderer's own mesh. The arrays keep nothing between calls that a renderer may rely on, except
 * their size and the index lists.
 */
#include "engine/graphics/particles/facing_renderer.h"

#include <bit>

#include "engine/graphics/cameras/camera.h"
#include "engine/scene/transform.h"

namespace engine {
namespace {

// One for all renderers, which stays in the processor's cache.
struct Workbench {
    std::vector<Vector3> positions, centres;
    std::vector<Color32> colors;
    std::vector<Vector2> coordinates;
    std::vector<std::int32_t> quads, strip;

    // Only grows, so it suits the largest renderer so far. The index list for fewer vertices is
    // the beginning of the one for more, which lets `hand_over` take a prefix.
    void make_room(std::size_t count) {
        if (count <= positions.size()) return;
        positions.resize(count);
        centres.resize(count);
        colors.resize(count);
        coordinates.resize(count);
        connect(quads, count, 4);
        connect(strip, count, 2);
    }

    static void connect(std::vector<std::int32_t>& indices, std::size_t count, std::int32_t step) {
        indices.clear();
        for (std::int32_t first = 0; std::size_t(first) + 4 <= count; first += step) {
            for (const std::int32_t corner : {0, 1, 2, 2, 1, 3}) indices.push_back(first + corner);
        }
    }

    void hand_over(Mesh& mesh, std::size_t count, bool as_quads) const {
        // Indices follow from count and layout alone, so the same count needs no new ones. Eight
        // vertices give 8 / 4 * 6 = 12 as quads, but (8 / 2 - 1) * 6 = 18 as a strip.
        if (mesh.positions().size() != count) {
            mesh.set_triangles(0, as_quads ? std::span(quads).first(count / 4 * 6)
                                           : std::span(strip).first((count / 2 - 1) * 6));
        }
        mesh.set_positions(std::span(positions).first(count));
        mesh.set_colors(std::span(colors).first(count));
        mesh.set_coordinates(0, std::span(coordinates).first(count));
        if (as_quads) mesh.set_coordinates(1, std::span(centres).first(count));
    }
};

}  // namespace

const Matrix4x4& FacingRenderer::place() const {
    static const Matrix4x4 world(1);
    return world;
}

void FacingRenderer::end() { destroy_now(mesh_.get()); }

FacingRenderer::View FacingRenderer::current_view() {
    const Camera* const camera = Camera::current() ? Camera::current() : Camera::main();
    if (!camera) return {};
    // From the matrix, not the transform: a mirror's camera has a view of its own.
    const Matrix4x4 view = camera->view();
    // The transpose undoes a pure rotation, so its columns are the camera's axes in the world. The
    // camera looks along its own -z.
    const glm::mat3 axes = glm::transpose(glm::mat3(view));
    return {-(axes * Vector3(view[3])), axes[0], axes[1], -axes[2], camera->orthographic()};
}

Mesh* FacingRenderer::mesh() const {
    // Comes first: counting may call `changed()`, which has to happen before `made_at_` is
    // compared.
    const std::size_t count = vertex_count();
    if (count < 4) return nullptr;
    const View view = current_view();
    const std::uint32_t now = transform().changes();
    if (!mesh_ || now != made_at_ || view != made_for_) {
        made_for_ = view;
        made_at_ = now;
        make_mesh(count);
    }
    return mesh_.get();
}

void FacingRenderer::make_mesh(std::size_t count) const {
    static Workbench bench;
    const bool as_quads = layout_ == Layout::kQuads;
    if (!mesh_) {
        mesh_ = make<Mesh>();
        room_ = 0;
    }
    // A mesh takes just the memory that it needs, and would ask for more with every new record.
    if (count > room_) {
        // 20 vertices get bit_ceil(40) = 64. The whole room is handed over once, whatever it
        // holds, and the real count follows below.
        room_ = std::bit_ceil(count * 2);
        bench.make_room(room_);
        bench.hand_over(*mesh_, room_, as_quads);
    }
    write(made_for_, {bench.positions.data(), bench.colors.data(), bench.coordinates.data(),
                      bench.centres.data()});
    bench.hand_over(*mesh_, count, as_quads);
}

}  // namespace engine
