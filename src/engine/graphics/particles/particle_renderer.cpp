#include "engine/graphics/particles/particle_renderer.h"

#include <cmath>

#include "engine/box.h"
#include "engine/color.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Where the frames of a sheet lie in its texture.
class Frames {
public:
    explicit Frames(const ParticleSheet& sheet)
        : columns_(std::clamp(sheet.columns, 1, 1024)),
          rows_(std::clamp(sheet.rows, 1, 1024)),
          in_a_life_(float(columns_ * rows_) * 1000 * clamp01(sheet.cycles / 1000)),
          size_(1 / float(columns_), 1 / float(rows_)) {}

    Vector2 size() const { return size_; }

    Vector2 lower_left(float life) const {
        if (columns_ * rows_ == 1) return Vector2(0);
        const int frame = int(life * in_a_life_) % (columns_ * rows_);
        return Vector2(frame % columns_, rows_ - 1 - frame / columns_) * size_;
    }

private:
    int columns_, rows_;
    float in_a_life_;
    Vector2 size_;
};

Color times(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

}  // namespace

const ParticleSystem* ParticleRenderer::system() const {
    if (!system_ && active()) system_ = object().component<ParticleSystem>();
    return system_.get();
}

std::optional<Bounds> ParticleRenderer::extent() const {
    const ParticleSystem* const from = system();
    if (!from || from->particles().empty()) return std::nullopt;
    Bounds box = transformed(from->centres(), from->to_world());
    box.extents += from->largest_size() * std::hypot(1.0f, stretch ? length_scale : 1) / 2;
    const bool finite = std::isfinite(box.extents.x + box.extents.y + box.extents.z);
    return finite ? std::optional(box) : std::nullopt;
}

std::size_t ParticleRenderer::vertex_count() const {
    const ParticleSystem* const from = system();
    if (!from) return 0;
    if (std::exchange(steps_, from->steps()) != from->steps()) changed();
    return from->particles().size() * 4;
}

void ParticleRenderer::write(const View& seen_from, const Vertices& out) const {
    // Copies: for all the compiler knows, each vertex that is written changes the originals.
    const View view = seen_from;
    auto [positions, colors, coordinates, centres] = out;
    const ParticleSystem& from = *system_;
    const Matrix4x4 pose = from.to_world();
    const glm::mat3 turn(pose), drift = from.drift_to_own_space();
    const Vector3 origin = pose[3];
    const Frames frames(from.sheet);
    const Gradient& tint = from.color_over_life;
    const bool tinted = !tint.color_keys().empty() || !tint.alpha_keys().empty();
    const bool local = !from.world_space, stretched = stretch;

    for (const Particle& particle : from.particles()) {
        const Vector3 centre = local ? turn * particle.position + origin : particle.position;
        Vector3 right = view.right * particle.turn.x - view.up * particle.turn.y;
        Vector3 up = view.right * particle.turn.y + view.up * particle.turn.x;
        if (stretched) {
            const Vector3 flight = turn * (particle.velocity + drift * particle.drift);
            const Vector3 side = glm::cross(flight, view.towards(centre));
            if (const float width = glm::length(side); std::isnormal(width)) {
                right = side / width;
                up = flight * (length_scale / glm::length(flight));
            }
        }
        const Vector2 half = particle.size * (particle.growth / 2);
        right *= half.x;
        up *= half.y;
        const Color32 color = to_color32(
            tinted ? times(particle.color, tint.evaluate(particle.life)) : particle.color);
        const Vector2 low = frames.lower_left(particle.life), high = low + frames.size();

        *positions++ = centre - right - up;
        *positions++ = centre - right + up;
        *positions++ = centre + right - up;
        *positions++ = centre + right + up;
        *coordinates++ = low;
        *coordinates++ = {low.x, high.y};
        *coordinates++ = {high.x, low.y};
        *coordinates++ = high;
        colors = std::fill_n(colors, 4, color);
        centres = std::fill_n(centres, 4, centre);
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
