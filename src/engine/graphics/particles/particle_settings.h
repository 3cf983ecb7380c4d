// `ParticleSettings`: all that an author says of a particle system. The system has them as its own
// fields, which may change at any time and may hold anything: what makes no sense bears no
// particles. A particle keeps the start values that it was born with. `docs/effects.md` has their
// names in content.
#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/animation/curve.h"
#include "engine/animation/gradient.h"

namespace engine {

// A constant, or a random value between two, in either order. The parts of a vector are drawn each
// by itself; a colour is a mix of the two.
template <typename T>
struct Between {
    T from{}, to{};

    Between() = default;
    Between(T constant) : from(constant), to(constant) {}
    Between(T one, T other) : from(one), to(other) {}

    T upper() const { return std::max(from, to); }
    bool operator==(const Between&) const = default;
};

// In content a plain value, or {"from": …, "to": …}.
template <typename T>
void write_value(Json& out, const Between<T>& value, const References& refs);
template <typename T>
void read_value(const Json& in, Between<T>& value, const References& refs);

// Where particles are born, and where they head.
struct ParticleShape {
    // A box of size 1 sends them along its +z. A torus lies in its xy plane, and sends them away
    // from the middle of its tube.
    bool torus = false;
    float ring_radius = 1, tube_radius = 0.2f;
    Vector3 rotation{0};  // degrees
    Vector3 scale{1};     // before the rotation; 0 flattens it
    float random_direction = 0;

    static void describe(Describe<ParticleShape>& c);
};

struct ParticleBurst {
    float time = 0;  // within each round
    int count = 0;

    static void describe(Describe<ParticleBurst>& c);
};

// A texture of frames, row by row from the top, which a particle runs through in its life.
struct ParticleSheet {
    int columns = 1, rows = 1;
    float cycles = 1;

    static void describe(Describe<ParticleSheet>& c);
};

struct ParticleSettings {
    static constexpr int kMostParticles = 50'000;

    float duration = 5;  // of one round; with 0, one that loops emits steadily
    bool loop = true;
    Between<float> start_delay = 0;
    int max_particles = 1000;  // lowering it ends no particle
    float playback_speed = 1;
    bool world_space = false;  // particles stay behind when their object moves

    Between<float> start_lifetime = 5, start_speed = 5;
    Between<float> start_size = 1;
    std::optional<Between<Vector2>> start_size_per_axis;  // goes before `start_size`
    Between<float> start_rotation = 0;                    // radians, clockwise
    float reverse_rotation = 0;                           // the share that turns the other way
    Between<Color> start_color = Color{1, 1, 1, 1};

    bool emission = true;
    float rate = 10;  // in a second
    std::vector<ParticleBurst> bursts;
    ParticleShape shape;

    // Added to the start speed for all of a particle's life, along the world's axes or the
    // object's.
    Between<Vector3> velocity = Vector3(0);
    bool velocity_in_world = false;

    // From 0 at the birth to 1; they multiply the start values. Without keys they change nothing.
    Gradient color_over_life;
    Curve size_over_life;
    ParticleSheet sheet;
};

}  // namespace engine
