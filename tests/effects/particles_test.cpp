// The engine's particles and ribbons, against sums done by hand.
#include "engine/box.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/graphics/particles/trail_renderer.h"
#include "engine/scene/scene_object.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using namespace engine;

// Steps particle systems, lines and trails by known times and compares positions, counts and mesh
// data with results worked out by hand. The matchers allow a small distance and print the vector
// that missed. The fixture's still makes a system whose particles stay at one point, so a test
// adds just the movement it is about; run steps it without the game's frames, and around and
// in_world look at the outcome in world space.
MATCHER_P2(IsWithin, distance, wanted, "") {
    *result_listener << "(" << arg.x << ", " << arg.y << ", " << arg.z << ")";
    return glm::distance(arg, wanted) <= distance;
}
auto IsAt(float x, float y, float z) { return IsWithin(1e-3f, Vector3(x, y, z)); }

class Particles : public ClientTest {
public:
    // Bears its particles at one point, where they stay.
    static ParticleSystem& still(int burst = 0) {
        auto& system = *SceneObject::create()->add_component<ParticleSystem>();
        system.start_speed = 0;
        system.shape.scale = Vector3(0);
        // A burst replaces the steady rate, so the system bears exactly that many particles in its
        // first round.
        if (burst > 0) system.rate = 0;
        if (burst > 0) system.bursts = {{0, burst}};
        return system;
    }
    static void run(ParticleSystem& system, float seconds, int in_a_second = 64) {
        // The number of steps is rounded and their length is fixed, so the time that passes is a
        // whole number of steps. At 64 a second the step is exact in binary.
        for (long i = std::lround(seconds * float(in_a_second)); i > 0; --i) {
            system.step(1 / float(in_a_second));
        }
    }
    static Vector3 in_world(const ParticleSystem& system, const Particle& particle) {
        return system.to_world() * Vector4(particle.position, 1);
    }
    // Covers the centres of the particles and leaves out their sizes.
    static Bounds around(const ParticleSystem& system) {
        Extent all;
        for (const Particle& particle : system.particles()) all.add(in_world(system, particle));
        return all.bounds();
    }
    // still adds no renderer itself; the particle system brings it along.
    static Renderer& renderer_of(ParticleSystem& system) {
        return *system.object().component<ParticleRenderer>();
    }
};

// The expected counts follow from 10 births a second unless a case sets another rate. "dying" has
// ages 0, 0.01 up to 0.25 below its lifetime of 0.255, which makes 26; "within a frame" has ages 0
// to 0.004, which makes 5; "delayed" is left with 1.47 seconds and so 14.
TEST_F(Particles, AreAsManyAtAnyFrameRate) {
    const struct {
        const char* what;
        void (*set_up)(ParticleSystem&);
        std::size_t after_two_seconds;
    } cases[]{
        {"by rate", [](ParticleSystem&) {}, 20},
        {"dying", [](ParticleSystem& s) { s.rate = 100, s.start_lifetime = 0.255f; }, 26},
        {"within a frame", [](ParticleSystem& s) { s.rate = 1000, s.start_lifetime = 0.0045f; }, 5},
        {"once", [](ParticleSystem& s) { s.loop = false, s.duration = 1.23f; }, 12},
        {"steadily", [](ParticleSystem& s) { s.duration = 0; }, 20},
        {"delayed", [](ParticleSystem& s) { s.start_delay = 0.53f; }, 14},
        {"faster", [](ParticleSystem& s) { s.playback_speed = 2; }, 40},
        {"limited", [](ParticleSystem& s) { s.rate = 1e30f, s.max_particles = 7; }, 7},
        {"switched off", [](ParticleSystem& s) { s.emission = false; }, 0},
        {"bursts in short rounds",
         [](ParticleSystem& s) {
             // Rounds begin at 0, 0.03 up to 1.98, which is 67 single births. The second burst
             // falls at 0.025 after a beginning, the last time at 1.975, which is 66 pairs.
             s.rate = 0, s.duration = 0.03f, s.bursts = {{0, 1}, {0.025f, 2}};
         },
         67 + 2 * 66},
        {"one burst",
         [](ParticleSystem& s) {
             s.rate = s.duration = 0, s.loop = false, s.bursts = {{0, 9}};
         },
         9},
    };
    for (const auto& [what, set_up, count] : cases) {
        // At 20 steps a second a step of 0.05 is longer than a round of 0.03 or a lifetime of
        // 0.0045, so births and deaths within one step have to be worked out.
        for (const int in_a_second : {20, 120}) {
            ParticleSystem& system = still();
            set_up(system);
            // Stopping and playing again makes the changed settings count from the start.
            system.stop();
            system.play();
            run(system, 2, in_a_second);
            EXPECT_EQ(system.particles().size(), count) << what << " at " << in_a_second;
        }
    }
}

TEST_F(Particles, AreBornWhereAndWhenTheyAreDue) {
    // With two steps a second, five births fall into one step, so their places must be found
    // between the two positions of the object.
    for (const int in_a_second : {2, 120}) {
        ParticleSystem& system = still();
        system.world_space = true;
        system.start_speed = 3;
        // A tiny first step begins the system at the origin before the object moves, and puts the
        // tenth birth, due at 1 second, inside the last step.
        system.step(1e-6f);
        for (int i = 1; i <= in_a_second; ++i) {
            system.transform().set_position({10 * float(i) / float(in_a_second), 0, 0});
            system.step(1 / float(in_a_second));
        }
        ASSERT_EQ(system.particles().size(), 10u);
        for (float n = 1; const Particle& particle : system.particles()) {
            // The object moves 10 units a second and the nth birth is due at n / 10 seconds, hence
            // x = n. It then flies at speed 3 for the rest of the second: the fourth has 0.6
            // seconds and reaches z = 1.8.
            EXPECT_THAT(particle.position, IsAt(n, 0, 3 - 0.3f * n));
            ++n;
        }
    }
}

TEST_F(Particles, MoveInEitherSpace) {
    for (const bool world : {false, true}) {
        for (const bool velocity_in_world : {false, true}) {
            ParticleSystem& system = still(1);
            system.world_space = world;
            system.velocity_in_world = velocity_in_world;
            system.start_speed = 1;
            system.velocity = Vector3(0, 0, 2);
            system.transform().set_euler_angles({0, 90, 0});
            // The scale must change neither the path nor the size, as the expected values below do
            // not contain the 7.
            system.transform().set_local_scale(Vector3(7));
            run(system, 1);
            system.transform().set_position({0, 5, 0});
            // Turned by 90 degrees, forward points along x. The start speed gives x = 1; a local
            // velocity adds 2 to it, a world velocity gives z = 2 instead. The object is raised
            // after the run, so y = 5 shows particles that follow it and y = 0 those that stay in
            // the world.
            EXPECT_THAT(in_world(system, system.particles()[0]),
                        IsAt(velocity_in_world ? 1 : 3, world ? 0 : 5, velocity_in_world ? 2 : 0));
            EXPECT_EQ(system.particles()[0].size, Vector2(1));
        }
    }
}

TEST_F(Particles, OfSplashesCoverTheirFlatRing) {
    ParticleSystem& system = still(1000);
    system.shape = {true, 9.25f, 8.75f, {90, 0, 0}, {1, 1, 0}};
    system.step(0.01f);
    Extent distances;
    for (const Particle& particle : system.particles()) {
        // Distance and height share one vector, so that a single extent gives the range of both.
        distances.add({glm::length(particle.position), particle.position.y, 0});
    }
    // A radius of 9.25 with 8.75 to either side means distances from 0.5 to 18. The height stays 0
    // because the ring is flattened and then laid down.
    EXPECT_THAT(distances.bounds().center, IsWithin(0.3f, Vector3(9.25f, 0, 0)));
    EXPECT_THAT(distances.bounds().extents, IsWithin(0.5f, Vector3(8.75f, 0, 0)));
    EXPECT_LE(distances.bounds().extents.x, 8.75f);
    // A centre near the origin shows that the births are spread around the whole ring.
    EXPECT_THAT(around(system).center, IsWithin(1.5f, Vector3(0)));
}

TEST_F(Particles, OfSnowFallFromTheirTurnedBox) {
    ParticleSystem& flakes = still(1000);
    flakes.shape.rotation = {90, 0, 0};
    flakes.shape.scale = {20, 10, 0};
    flakes.transform().set_local_scale({2, 1, 1});
    flakes.start_speed = {4, 2};
    flakes.start_rotation = 1;
    flakes.reverse_rotation = 0.3f;
    run(flakes, 1);
    // The box is 20 by 10 and turned so that it lies flat; the object's scale doubles its width to
    // 40, half of which is 20. Speeds from 2 to 4 carry the flakes down by 2 to 4 in a second, so
    // their centre is at -3 with 1 to either side.
    EXPECT_THAT(around(flakes).center, IsWithin(0.2f, Vector3(0, -3, 0)));
    EXPECT_THAT(around(flakes).extents, IsWithin(0.2f, Vector3(20, 1, 5)));
    const auto reversed = [](const Particle& particle) { return particle.turn.y < 0; };
    // A share of 0.3 of 1000 flakes is 300, and chance spreads that by about 15, so 50 leaves
    // ample room.
    EXPECT_NEAR(double(std::ranges::count_if(flakes.particles(), reversed)), 300, 50);

    ParticleSystem& streak = still(1);
    streak.velocity = {Vector3(0, -2, 0), Vector3(0, -2, 0)};
    streak.start_size_per_axis = Vector2(0.5f, 1);
    auto& shown = static_cast<ParticleRenderer&>(renderer_of(streak));
    shown.stretch = true;
    shown.length_scale = 4;
    streak.transform().set_position({0, 2, 5});
    run(streak, 1);
    // The particle starts at y = 2 and falls 2, so it is at 0. Its height of 1 times the length
    // scale of 4 reaches from 2 to -2, and its width of 0.5 gives 0.25 to either side.
    EXPECT_THAT(shown.mesh()->positions(),
                testing::ElementsAre(IsAt(0.25f, 2, 5), IsAt(0.25f, -2, 5), IsAt(-0.25f, 2, 5),
                                     IsAt(-0.25f, -2, 5)));
    // The bounds must include the stretched length, or the streak could be left out while part of
    // it is in view.
    EXPECT_GE(shown.bounds().extents.y, 2);
}

TEST_F(Particles, PlayPauseAndStopWithTheirChildrenOrWithout) {
    ParticleSystem &parent = still(), &child = still();
    child.transform().set_parent(&parent.transform());
    const auto after_a_second = [&] {
        frames(8, 0.125);
        return std::pair(int(parent.particles().size()), int(child.particles().size()));
    };
    // A frame without time lets both systems begin, so that the next second counts in full.
    frame(0);
    EXPECT_EQ(after_a_second(), std::pair(10, 10));
    // With false the pause is meant for the parent alone; the child goes on playing but can bear
    // none above its limit.
    parent.pause(false);
    child.max_particles = 5;
    EXPECT_EQ(after_a_second(), std::pair(10, 10)) << "a lower limit ends none";
    child.max_particles = 100;
    parent.play();
    EXPECT_EQ(after_a_second(), std::pair(20, 20));
    // Without an argument the stop reaches the child too, so after being cleared it stays empty,
    // while the parent's living particles remain.
    parent.stop();
    child.clear();
    EXPECT_EQ(after_a_second(), std::pair(20, 0));
    parent.object().set_active(false);
    // Switching the object off drops its particles at once, and switching it on begins anew.
    EXPECT_TRUE(parent.particles().empty());
    parent.object().set_active(true);
    EXPECT_EQ(after_a_second(), std::pair(10, 10));
}

TEST_F(Particles, ShowTheirAgeInFrameColourAndSize) {
    ParticleSystem& system = still(1);
    system.start_lifetime = 1;
    system.start_color = Color{1, 0.5f, 1, 1};
    system.sheet = {4, 2, 2};
    system.color_over_life = {{}, {{1, 0}, {0, 1}}};
    system.size_over_life = Curve::linear(0, 0, 1, 8);
    system.transform().set_position({1, 2, 3});
    // At 0.875 of life two cycles have run 1.75 times, and 0.75 of 8 frames is frame 6.
    system.step(0.875f);  // frame 6 of the second cycle
    const Mesh& mesh = *renderer_of(system).mesh();
    // The size is 8 times 0.875, which is 7, so the first corner lies 3.5 to the left of and below
    // (1, 2).
    EXPECT_THAT(mesh.positions()[0], IsAt(-2.5f, -1.5f, 3));
    // The alpha falls from 1 to 0 and is 0.125 here, which is 32 of 255; the green of 0.5 is
    // rounded up to 128.
    EXPECT_EQ(mesh.colors()[0], (Color32{255, 128, 255, 32}));
    // Frame 6 is the third of four columns in the second row, and v counts from the bottom: u from
    // 0.5 to 0.75, v from 0 to 0.5.
    EXPECT_THAT(mesh.coordinates(0).numbers,
                testing::ElementsAre(0.5, 0, 0.5, 0.5, 0.75, 0, 0.75, 0.5));
    EXPECT_EQ(mesh.coordinates(1).rows()[3], Vector4(1, 2, 3, 0));
}

TEST_F(Particles, ThatNoCameraSeesGetNoMesh) {
    SceneObject::create()->add_component<Camera>();
    ParticleSystem& behind = still();
    behind.transform().set_position({0, 0, -5});
    renderer_of(behind).set_shared_material(make<Material>());
    frames(2);
    // Counted after two frames, when what the first ones create already exists. Twenty more frames
    // behind the camera must add nothing, and one frame in front adds the mesh.
    const std::size_t objects = Objects::alive();
    frames(20);
    EXPECT_EQ(Objects::alive(), objects);
    behind.transform().set_position({0, 0, 5});
    frame();
    EXPECT_EQ(Objects::alive(), objects + 1);
}

using Ribbons = Particles;

TEST_F(Ribbons, ALineNarrowsAlongItsLength) {
    auto& line = *SceneObject::create()->add_component<LineRenderer>();
    // The second and third point are the same, so one piece has no length and no direction of its
    // own.
    line.set_positions(
        std::array{Vector3(0), Vector3(1, 0, 0), Vector3(1, 0, 0), Vector3(4, 0, 0)});
    line.set_widths(2, 0);
    line.set_world_space(false);
    line.transform().set_position({0, 0, 5});
    EXPECT_THAT(line.mesh()->positions()[1], IsAt(0, 1, 5));
    // There are two corners to a point, so number 4 belongs to the third point. A quarter of the
    // length of 4 is behind it, which leaves a width of 1.5 and 0.75 to either side.
    EXPECT_THAT(line.mesh()->positions()[4], IsAt(1, -0.75f, 5));
    // Three pieces of two triangles each make 18 indices, the piece without length included.
    EXPECT_EQ(line.mesh()->sub_meshes()[0].indices.size(), 18u);
    EXPECT_THAT(line.bounds().center, IsAt(2, 0, 5));
    line.set_position(1, Vector3(NAN));
    // A point that is not a number leaves the line without bounds instead of giving it false ones.
    EXPECT_FALSE(line.find_bounds());
}

TEST_F(Ribbons, ATrailReachesBackForItsTime) {
    auto& trail = *SceneObject::create()->add_component<TrailRenderer>();
    trail.time = 0.3f;
    trail.min_distance = 0.7f;
    trail.set_widths(0, 0);
    for (int i = 1; i <= 64; ++i) {
        trail.transform().set_position({float(i) / 8, 0, 5});
        frame();
    }
    EXPECT_THAT(trail.mesh()->positions().front(), IsAt(8, 0, 5));
    // At 8 units a second 0.3 seconds reach back 2.4, to 5.6. The object stopped at multiples of
    // 1/8 and so was never seen there; the end is cut between two kept points.
    EXPECT_THAT(trail.mesh()->positions().back(), IsAt(5.6f, 0, 5));
    frames(32);
    // After half a second at rest the whole trail is older than its time and has shrunk to where
    // the object is.
    EXPECT_THAT(trail.bounds().extents, IsAt(0, 0, 0));
    trail.clear();
    EXPECT_FALSE(trail.mesh());
}

}  // namespace
}  // namespace client
