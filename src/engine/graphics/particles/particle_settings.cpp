/*
 * Turns particle settings into content and back. Ranges have a pair of functions of their own; the
 * plain structs list their fields with the names that content uses.
 */
#include "engine/graphics/particles/particle_settings.h"

#include <nlohmann/json.hpp>

#include "engine/object/describe.h"

namespace engine {

template <typename T>
void write_value(Json& out, const Between<T>& value, const References& refs) {
    // A constant is written as the bare value: 5 to 5 becomes 5, while 2 to 5 becomes an object
    // with both ends.
    if (value.from == value.to) return write_value(out, value.from, refs);
    write_value(out["from"], value.from, refs);
    write_value(out["to"], value.to, refs);
}

template <typename T>
void read_value(const Json& in, Between<T>& value, const References& refs) {
    // Both keys must be there, as indexing a const Json with a missing key is undefined. Anything
    // else is read as one value into both ends, which makes a constant.
    const bool two = in.contains("from") && in.contains("to");
    read_value(two ? in["from"] : in, value.from, refs);
    read_value(two ? in["to"] : in, value.to, refs);
}

// The header only declares the templates, so each type that is used elsewhere needs its two lines
// here, or it won't link.
template void write_value(Json&, const Between<float>&, const References&);
template void write_value(Json&, const Between<Vector2>&, const References&);
template void write_value(Json&, const Between<Vector3>&, const References&);
template void write_value(Json&, const Between<Color>&, const References&);
template void read_value(const Json&, Between<float>&, const References&);
template void read_value(const Json&, Between<Vector2>&, const References&);
template void read_value(const Json&, Between<Vector3>&, const References&);
template void read_value(const Json&, Between<Color>&, const References&);

void ParticleShape::describe(Describe<ParticleShape>& c) {
    c.stored<&ParticleShape::torus>("torus")
        .stored<&ParticleShape::ring_radius>("ringRadius")
        .stored<&ParticleShape::tube_radius>("tubeRadius")
        .stored<&ParticleShape::rotation>("rotation")
        .stored<&ParticleShape::scale>("scale")
        .stored<&ParticleShape::random_direction>("randomDirection");
}

void ParticleBurst::describe(Describe<ParticleBurst>& c) {
    c.stored<&ParticleBurst::time>("time").stored<&ParticleBurst::count>("count");
}

void ParticleSheet::describe(Describe<ParticleSheet>& c) {
    c.stored<&ParticleSheet::columns>("columns")
        .stored<&ParticleSheet::rows>("rows")
        .stored<&ParticleSheet::cycles>("cycles");
}

}  // namespace engine
