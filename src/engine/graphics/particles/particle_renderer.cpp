/*
 * Writes a quad for each living particle of the system beside it. The system's step count tells
 * when the mesh is out of date, and its measured bounds and largest size give the extent.
 * Positions go from the system's space to the world here, on the processor, so one mesh serves all
 * particles.
 */
#include "engine/graphics/particles/particle_renderer.h"

#include <cmath>
#include <cstring>

#include "engine/box.h"
#include "engine/color.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "engine/wide.h"

namespace engine {
namespace {

// Where the frames of a sheet lie in its texture.
class Frames {
public:
    // With both sides at most 1024 and the cycles at most 1000, a life has at most about 1.05
    // billion frames, which fits an int.
    explicit Frames(const ParticleSheet& sheet)
        : columns_(std::clamp(sheet.columns, 1, 1024)),
          rows_(std::clamp(sheet.rows, 1, 1024)),
          in_a_life_(float(columns_ * rows_) * 1000 * clamp01(sheet.cycles / 1000)),
          size_(1 / float(columns_), 1 / float(rows_)) {}

    Vector2 size() const { return size_; }

    Vector2 lower_left(float life) const {
        if (columns_ * rows_ == 1) return Vector2(0);
        // Frames count from the top, but texture coordinates from the bottom. With 4 columns, 2
        // rows and one cycle, a life of 0.6 gives int(4.8) = 4: column 0, row 2 - 1 - 1 = 0, the
        // lower left of the texture.
        const int frame = int(life * in_a_life_) % (columns_ * rows_);
        return Vector2(frame % columns_, rows_ - 1 - frame / columns_) * size_;
    }

private:
    int columns_, rows_;
    float in_a_life_;
    Vector2 size_;
};

// Each corner but the last spills into the next, which then covers that.
Vector3* put_corners(Vector3* to, Wide a, Wide b, Wide c, Wide d) {
    auto* const numbers = reinterpret_cast<float*>(to);
    std::memcpy(numbers, &a, sizeof(Wide));
    std::memcpy(numbers + 3, &b, sizeof(Wide));
    std::memcpy(numbers + 6, &c, sizeof(Wide));
    // Only three numbers here, or the last quad would write beyond the end of the array. The
    // corners must be written in ascending order, as each repairs the first number of its own
    // place.
    std::memcpy(numbers + 9, &d, sizeof(Vector3));
    return to + 4;
}

}  // namespace

const ParticleSystem* ParticleRenderer::system() const {
    if (!system_ && active()) system_ = object().component<ParticleSystem>();
    return system_.get();
}

std::optional<Bounds> ParticleRenderer::extent() const {
    const ParticleSystem* const from = system();
    if (!from || from->particles().empty()) return std::nullopt;
    Bounds box = transformed(from->centres(), from->to_world());
    // Particles are measured by their centres, so half a quad's diagonal is added, which holds for
    // any turn. Size 2 without stretching adds 2 * 1.414 / 2 = 1.41 on each side.
    box.extents += from->largest_size() * std::hypot(1.0f, stretch ? length_scale : 1) / 2;
    const bool finite = std::isfinite(box.extents.x + box.extents.y + box.extents.z);
    return finite ? std::optional(box) : std::nullopt;
}

std::size_t ParticleRenderer::vertex_count() const {
    const ParticleSystem* const from = system();
    if (!from) return 0;
    // A step since the last look makes the mesh stale. A paused system takes no steps, and its
    // mesh is kept while the view stays the same.
    if (std::exchange(steps_, from->steps()) != from->steps()) changed();
    return from->particles().size() * 4;
}

void ParticleRenderer::write(const View& seen_from, const Vertices& out) const {
    // Copies: for all the compiler knows, each vertex that is written changes the originals.
    const View view = seen_from;
    auto [positions, colors, coordinates, centres] = out;
    // Needs no check: `mesh()` gets here only after `vertex_count()` has found a system with
    // particles.
    const ParticleSystem& from = *system_;
    const Matrix4x4 pose = from.to_world();
    const glm::mat3 turn(pose), drift = from.drift_to_own_space();
    const Wide view_right = wide(view.right), view_up = wide(view.up);
    const Wide x = wide(pose[0]), y = wide(pose[1]), z = wide(pose[2]), origin = wide(pose[3]);
    const Frames frames(from.sheet);
    const Gradient& tint = from.color_over_life;
    const bool tinted = !tint.color_keys().empty() || !tint.alpha_keys().empty();
    const bool local = !from.world_space, stretched = stretch;

    for (const Particle& particle : from.particles()) {
        const Color32 color = to_color32(
            tinted ? times(particle.color, tint.evaluate(particle.life)) : particle.color);
        const Vector3 at = particle.position;
        const Wide centre = local ? x * at.x + y * at.y + z * at.z + origin : wide(at);
        // `turn` holds cosine and sine. At a quarter turn, (0, 1), up becomes the view's right:
        // clockwise as seen.
        Wide right = view_right * particle.turn.x - view_up * particle.turn.y;
        Wide up = view_right * particle.turn.y + view_up * particle.turn.x;
        if (stretched) {
            const Vector3 flight = turn * (particle.velocity + drift * particle.drift);
            const Vector3 side = glm::cross(flight, view.towards(narrow(centre)));
            // The width is 0 for a particle at rest or one that flies straight along the line of
            // sight. It then has no side to divide by, and keeps the axes from above.
            if (const float width = glm::length(side); std::isnormal(width)) {
                right = wide(side / width);
                up = wide(flight * (length_scale / glm::length(flight)));
            }
        }
        const Vector2 half = particle.size * (particle.growth / 2);
        right *= half.x;
        up *= half.y;
        const Vector2 low = frames.lower_left(particle.life), high = low + frames.size();

        // Same order as the coordinates below; the index lists count on it too.
        positions = put_corners(positions, centre - right - up, centre - right + up,
                                centre + right - up, centre + right + up);
        *coordinates++ = low;
        *coordinates++ = {low.x, high.y};
        *coordinates++ = {high.x, low.y};
        *coordinates++ = high;
        colors = std::fill_n(colors, 4, color);
        centres = put_corners(centres, centre, centre, centre, centre);
    }
}

void ParticleRenderer::describe(Describe<ParticleRenderer>& c) {
    c.base<Renderer>()
        .stored<&ParticleRenderer::stretch>("stretch")
        .stored<&ParticleRenderer::length_scale>("lengthScale")
        .property<&ParticleRenderer::stretch>("stretch")
        .property<&ParticleRenderer::length_scale>("lengthScale");
}

}  // namespace engine
