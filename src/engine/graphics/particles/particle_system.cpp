/*
 * Simulates the particles on the processor, once a frame. A step moves the living ones and removes
 * the dead, then lets `Births` add those due since the last step, each as old as it would be by
 * now, and at last measures the result for the renderer. `time_` starts below zero for a delay and
 * counts from the first round on. Particles live in the object's space without its scale, or in
 * the world's.
 */
#include "engine/graphics/particles/particle_system.h"

#include <cmath>

#include "engine/application/time.h"
#include "engine/box.h"
#include "engine/color.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Bounds the work when one step spans very many short rounds; the latest ones are kept.
constexpr double kMostRoundsInAStep = 64;
constexpr double kRounding = 1e-4;  // of a particle: frame times don't add up exactly

Dice seeds;
const Reset reset{seeds};

float draw(Dice& dice, const Between<float>& range) {
    // A constant throws no dice, so turning one into a range shifts all that is drawn after it.
    return range.from == range.to ? range.from : dice.between(range.from, range.to);
}
Color draw(Dice& dice, const Between<Color>& range) {
    return mix(range.from, range.to, dice.share());
}
template <int N>
glm::vec<N, float> draw(Dice& dice, const Between<glm::vec<N, float>>& range) {
    glm::vec<N, float> value;
    for (int i = 0; i < N; ++i) value[i] = draw(dice, Between(range.from[i], range.to[i]));
    return value;
}

// A place in the shape and a direction, scaled but not turned.
Ray start_in(const ParticleShape& shape, Dice& dice) {
    if (!shape.torus) return {draw(dice, Between(Vector3(-0.5f), Vector3(0.5f))) * shape.scale};
    const Vector2 around = dice.on_circle(), across = dice.on_circle();
    const Vector3 outward(around * across.x, across.y);
    // The root spreads them evenly over the tube's section: half the radius holds a quarter of the
    // area, and a share of 0.25 gives a depth of 0.5.
    const float depth = shape.tube_radius * std::sqrt(dice.share());
    return {(Vector3(around * shape.ring_radius, 0) + outward * depth) * shape.scale,
            direction_of(outward * shape.scale)};
}

}  // namespace

// The births of one step. There are never more tries than there is room, whatever the numbers say.
class ParticleSystem::Births {
public:
    Births(ParticleSystem& system, double seconds)
        : system_(system),
          dice_(system.dice_),
          seconds_(seconds),
          room_(std::clamp(system.max_particles, 0, kMostParticles) -
                int(system.particles_.size())),
          turn_shape_(from_euler(system.shape.rotation)),
          drift_(system.drift_to_own_space()),
          scale_(system.transform().world_scale()) {
        if (!system.world_space) return;
        turn_ = glm::mat3(system.transform().rotation());
        here_ = system.transform().position();
        // Without an earlier place the way is zero, and all are born where the object is now.
        back_ = system.was_at_.value_or(here_) - here_;
    }

    // Times count from the beginning of the first round; the step ends at the system's time.
    void by_rate(double from, double to) {
        const double rate = system_.rate;
        if (!(rate > 0 && to > from && std::isfinite(rate))) return;
        // The fraction is carried over. At rate 10, a step of 0.25 s owes 2.5: two are born, aged
        // 0.05 and 0.15 s, and 0.5 stays. Because of `kRounding` the rest may fall just below
        // zero, hence the `max` further down.
        const double owed = system_.owed_ + rate * (to - from);
        const double due = std::floor(owed + kRounding);
        system_.owed_ = owed - due;
        // Counted from the newest back, as far as they would still be alive.
        const double youngest = system_.time_ - to + std::max(system_.owed_, 0.0) / rate;
        const double alive =
            std::min(due, std::ceil((system_.start_lifetime.upper() - youngest) * rate));
        if (!(alive > 0)) return;
        const int count = int(std::min<double>(alive, room_));
        // With too little room, those that fit are spread over the whole span: 10 places for 100
        // births take every tenth. The oldest comes first.
        for (int i = count - 1; i >= 0; --i) bear(youngest + i * alive / count / rate);
    }

    void by_bursts(double from) {
        const double now = system_.time_, length = system_.duration;
        if (!(system_.loop && length > 0)) {
            // The end is exclusive, so it is moved up by the smallest amount once time has passed
            // it. A burst at 0 thus fires even when the duration is 0.
            return of_round(0, from,
                            system_.loop ? now : std::nextafter(std::max(length, 0.0), now));
        }
        const double last = std::floor(now / length);
        // With a length of 2, a step from 1.5 to 4.5 looks at the rounds that begin at 0, 2 and 4.
        const double rounds = std::min(last - std::floor(from / length), kMostRoundsInAStep);
        for (double back = rounds; back >= 0; --back) {
            of_round((last - back) * length, from, (last - back + 1) * length);
        }
    }

private:
    void of_round(double begin, double from, double end) {
        for (const ParticleBurst& burst : system_.bursts) {
            const double at = begin + std::max(burst.time, 0.0f), age = system_.time_ - at;
            // A burst exactly at the step's end has age 0 and waits; the next step begins there
            // and takes it, so it fires once. In a loop, a burst at or after the round's length
            // doesn't fire.
            if (!(at >= from && at < end && age > 0 && age < system_.start_lifetime.upper()))
                continue;
            for (int i = std::min(burst.count, room_); i > 0; --i) bear(age);
        }
    }

    void bear(double age) {
        // Counted even if nothing is born, which bounds the number of tries.
        --room_;
        const ParticleSystem& s = system_;
        Particle born;
        born.pace = 1 / draw(dice_, s.start_lifetime);
        born.life = float(age) * born.pace;
        // Rejects lifetimes that are zero, negative or infinite, and a drawn one that is already
        // over: 0.1 s at age 0.15 gives a life of 1.5.
        if (!(born.pace > 0 && born.life < 1)) return;

        const Ray start = start_in(s.shape, dice_);
        Vector3 direction = turn_shape_ * start.direction;
        if (const float random = clamp01(s.shape.random_direction); random > 0) {
            direction = direction_of(glm::mix(direction, dice_.on_sphere(), random));
        }
        born.velocity = turn_ * direction * draw(dice_, s.start_speed);
        born.drift = draw(dice_, s.velocity);
        // Where the object was at the moment of birth: halfway through a step from x = 0 to 10,
        // that is 10 - 10 * 0.5 = 5. The last part is the way flown since then.
        born.position = here_ + back_ * float(age / seconds_) +
                        turn_ * (turn_shape_ * start.origin * scale_) +
                        (born.velocity + drift_ * born.drift) * float(age);
        born.size = s.start_size_per_axis ? draw(dice_, *s.start_size_per_axis)
                                          : Vector2(draw(dice_, s.start_size));
        const float angle = draw(dice_, s.start_rotation);
        const bool reverse = dice_.share() < s.reverse_rotation;
        // The cosine is the same for both directions; only the sine changes its sign.
        born.turn = {std::cos(angle), std::sin(reverse ? -angle : angle)};
        born.color = draw(dice_, s.start_color);
        born.growth = 1;
        const Vector3 sum = born.position + Vector3(born.size, angle);
        // One number that isn't finite spoils the sum, and such a particle would spoil the bounds
        // of all.
        if (std::isfinite(sum.x + sum.y + sum.z)) system_.particles_.push_back(born);
    }

    ParticleSystem& system_;
    Dice& dice_;
    const double seconds_;
    int room_;
    const glm::mat3 turn_shape_, drift_;
    const Vector3 scale_;
    // From the object's space to the system's, and the way that the object has come in this step.
    glm::mat3 turn_{1};
    Vector3 here_{0}, back_{0};
};

// Only for systems that start later; a running one keeps the dice that it took in `play`.
void ParticleSystem::seed(std::uint64_t seed) { seeds = Dice(seed); }

void ParticleSystem::tell_children(void (ParticleSystem::*operation)(bool), bool with_children) {
    if (!with_children) return;
    for (ParticleSystem* system : object().components_in_children<ParticleSystem>()) {
        // Passes false, so that a child doesn't go through its own children again.
        if (system != this) (system->*operation)(false);
    }
}

void ParticleSystem::play(bool with_children) {
    tell_children(&ParticleSystem::play, with_children);
    // A paused system just goes on, with its time and dice as they were. Only a fresh start gets
    // past this line; particles left from before a stop fly on.
    if (std::exchange(paused_, false) || running_ || !active()) return;
    running_ = true;
    dice_ = Dice(seeds.bits());
    time_ = -std::max(0.0f, draw(dice_, start_delay));
    owed_ = 0;
    // Random lifetimes would set new records, and ask for memory, long after the start.
    const float most = std::min(rate * start_lifetime.upper(), float(max_particles));
    if (most > 0 && most <= kMostParticles) particles_.reserve(std::size_t(most) + 1);
    was_at_.reset();
}

void ParticleSystem::pause(bool with_children) {
    tell_children(&ParticleSystem::pause, with_children);
    paused_ = active();
    // The object may be moved during the pause, and the next births must not be strewn along that
    // way.
    was_at_.reset();
}

void ParticleSystem::stop(bool with_children) {
    tell_children(&ParticleSystem::stop, with_children);
    // Living particles stay, and `step` goes on moving them until none is left.
    running_ = paused_ = false;
}

void ParticleSystem::clear(bool with_children) {
    tell_children(&ParticleSystem::clear, with_children);
    particles_.clear();
    was_at_.reset();
}

void ParticleSystem::disable() {
    stop(false);
    clear(false);
}

void ParticleSystem::late_update() { step(Time::delta()); }

void ParticleSystem::step(float seconds) {
    seconds *= playback_speed;
    if (paused_ || (!running_ && particles_.empty())) return;
    if (!(seconds > 0 && std::isfinite(seconds))) return;
    // Moving comes before emitting, as newborns have already flown for their age and would
    // otherwise do so twice.
    move(seconds);
    if (running_) emit(seconds);
    measure();
    ++steps_;
}

void ParticleSystem::move(float seconds) {
    const glm::mat3 drift = drift_to_own_space();
    for (std::size_t i = 0; i < particles_.size();) {
        Particle& particle = particles_[i];
        particle.life += particle.pace * seconds;
        if (particle.life < 1) {
            particle.position += (particle.velocity + drift * particle.drift) * seconds;
            ++i;
        } else {
            // The last one fills the gap, and `i` stays so that it gets its turn too. The order of
            // particles is therefore not kept.
            particle = particles_.back();
            particles_.pop_back();
        }
    }
}

void ParticleSystem::emit(double seconds) {
    // Leaves out the delay: from -0.1, a step of 0.25 emits for 0.15 s only.
    const double from = std::max(time_, 0.0);
    time_ += seconds;
    if (emission && time_ > 0) {
        Births births(*this, seconds);
        // Bursts come before the steady stream, and so get the room first.
        if (!bursts.empty()) births.by_bursts(from);
        births.by_rate(from, loop ? time_ : std::min<double>(time_, duration));
    }
    // Set after the births, which need the place from the step before. It is kept up without
    // emission too, so that switching it on leaves no trail.
    if (world_space) was_at_ = transform().position();
    if (!loop && time_ > std::max(0.0f, duration) && particles_.empty()) running_ = false;
}

void ParticleSystem::measure() {
    if (!size_over_life.keys().empty()) {
        for (Particle& particle : particles_)
            particle.growth = size_over_life.evaluate(particle.life);
    }
    Extent all;
    Vector2 largest(0);
    for (const Particle& particle : particles_) {
        all.add(particle.position);
        // Absolute, as a size or the curve may be negative. The growth has to be up to date by
        // now.
        largest = glm::max(largest, glm::abs(particle.size * particle.growth));
    }
    centres_ = all.bounds();
    largest_size_ = std::max(largest.x, largest.y);
}

Matrix4x4 ParticleSystem::to_world() const {
    if (world_space) return Matrix4x4(1);
    // Scale 1, because births already apply the object's scale to their places. A later change of
    // scale moves no living particle.
    return pose_matrix(transform().position(), transform().rotation(), Vector3(1));
}

glm::mat3 ParticleSystem::drift_to_own_space() const {
    if (world_space == velocity_in_world) return glm::mat3(1);
    const Quaternion rotation = transform().rotation();
    // The conjugate of a unit quaternion is its inverse. It is asked for anew in each step, so the
    // drift follows when the object turns.
    return glm::mat3(world_space ? rotation : glm::conjugate(rotation));
}

void ParticleSystem::describe(Describe<ParticleSystem>& c) {
    using S = ParticleSettings;
    c.base<Component>()
        .needs<ParticleRenderer>()
        .stored<&S::duration>("duration")
        .stored<&S::loop>("loop")
        .stored<&S::start_delay>("startDelay")
        .stored<&S::max_particles>("maxParticles")
        .stored<&S::playback_speed>("playbackSpeed")
        .stored<&S::world_space>("worldSpace")
        .stored<&S::start_lifetime>("startLifetime")
        .stored<&S::start_speed>("startSpeed")
        .stored<&S::start_size>("startSize")
        .stored<&S::start_size_per_axis>("startSizePerAxis")
        .stored<&S::start_rotation>("startRotation")
        .stored<&S::reverse_rotation>("reverseRotation")
        .stored<&S::start_color>("startColor")
        .stored<&S::emission>("emission")
        .stored<&S::rate>("rate")
        .stored<&S::bursts>("bursts")
        .stored<&S::shape>("shape")
        .stored<&S::velocity>("velocity")
        .stored<&S::velocity_in_world>("velocityInWorld")
        .stored<&S::color_over_life>("colorOverLife")
        .stored<&S::size_over_life>("sizeOverLife")
        .stored<&S::sheet>("sheet");
}

}  // namespace engine
