// `ParticleSystem`: bears particles and moves them; the `ParticleRenderer` beside it shows them.
//
//     auto* sparks = object->add_component<ParticleSystem>();
//     sparks->loop = false;
//     sparks->rate = 0;
//     sparks->bursts = {{.time = 0, .count = 30}};
//     sparks->start_speed = {2, 6};
//     object->component<ParticleRenderer>()->set_shared_material(glow);
//
// It plays when its object becomes active, and is stopped and cleared when that ends. Particles
// move with the late steps. Each is born at its own moment within the frame, and where the object
// was then, so the frame rate doesn't change the look. The object's scale stretches the shape, but
// no particle's size or speed.
#pragma once

#include <span>

#include "engine/dice.h"
#include "engine/graphics/particles/particle_settings.h"
#include "engine/scene/component.h"

namespace engine {

// In the system's space: the world's, or its object's without the scale.
struct Particle {
    Vector3 position, velocity;
    Vector3 drift;  // its share of `ParticleSettings::velocity`, in the space of that
    float life;     // from 0 to 1
    float pace;     // by how much that grows in a second
    float growth;   // what `size_over_life` says now
    Vector2 size;
    Vector2 turn;  // cosine and sine
    Color color;
};

class ParticleSystem : public Component, public ParticleSettings {
public:
    // Each for this system alone, or for all that are below it too. `play` resumes after a pause,
    // and starts from the beginning only what has stopped. After `stop`, particles live on.
    void play(bool with_children = true);
    void pause(bool with_children = true);
    void stop(bool with_children = true);
    void clear(bool with_children = true);

    // One that doesn't loop stops by itself, with its last particle.
    bool playing() const { return running_ && !paused_; }
    bool paused() const { return paused_; }

    void step(float seconds);

    // The systems that start from now on get the same random numbers in every run.
    static void seed(std::uint64_t seed);

    // For the renderer.
    std::span<const Particle> particles() const { return particles_; }
    Matrix4x4 to_world() const;
    glm::mat3 drift_to_own_space() const;
    const Bounds& centres() const { return centres_; }  // around the particles' middles
    float largest_size() const { return largest_size_; }
    std::uint32_t steps() const { return steps_; }

    void enable() override { play(false); }
    void late_update() override;
    void disable() override;

    static void describe(Describe<ParticleSystem>& c);

private:
    class Births;

    void tell_children(void (ParticleSystem::*operation)(bool), bool with_children);
    void move(float seconds);
    void emit(double seconds);
    void measure();

    std::vector<Particle> particles_;
    bool running_ = false, paused_ = false;
    double time_ = 0;  // since the first round began; below 0 during the delay
    double owed_ = 0;  // the part of a particle that the rate has added up
    std::optional<Vector3> was_at_;
    Dice dice_;
    Bounds centres_;
    float largest_size_ = 0;
    std::uint32_t steps_ = 0;
};

}  // namespace engine
