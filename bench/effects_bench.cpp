// Particles against their bare arithmetic, and a pooled effect against a fresh copy.
#include <filesystem>

#include "app/whole_client.h"
#include "bench/ratio.h"
#include "core/files/files.h"
#include "core/host.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "effects/manager/fx_manager.h"
#include "effects/scene_fx.h"
#include "engine/color.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/store/res_service.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {
namespace {

using namespace engine;

// One sixty-fourth is exact in binary, so time adds up without rounding: 128 steps make one
// lifetime of 2 seconds.
constexpr float kStep = 1.0f / 64, kLifeTime = 2;

// Particles that fade, and start anew when their time is over.
struct PlainParticles {
    // This must stay the first member: the arrays below take their size from it as they are
    // initialised, four vertices to a particle.
    std::vector<Particle> particles;
    std::vector<Vector3> positions{particles.size() * 4}, centres{particles.size() * 4};
    std::vector<Vector2> coordinates{particles.size() * 4};
    std::vector<Color32> colors{particles.size() * 4};

    // Moves each particle and writes its quad in one pass. The vertex index runs on across
    // particles, so particle 3 fills vertices 12 to 15, and nothing is allocated here.
    void step(const Gradient& fade, Vector3 view_right, Vector3 view_up) {
        for (std::size_t vertex = 0; Particle & p : particles) {
            p.life += p.pace * kStep;
            p.position += p.velocity * kStep;
            // Life is a fraction of the whole lifetime. A particle that reaches 1 goes back to the
            // origin instead of being removed, which keeps the count and the array sizes fixed.
            if (p.life >= 1) p.life = 0, p.position = Vector3(0);
            // The turn's x and y serve as cosine and sine that rotate the view's axes. Sizes are
            // halved because the corners go out both ways from the centre.
            const Vector3 right = (view_right * p.turn.x - view_up * p.turn.y) * (p.size.x / 2);
            const Vector3 up = (view_right * p.turn.y + view_up * p.turn.x) * (p.size.y / 2);
            const Color32 color =
                to_color32({p.color.r, p.color.g, p.color.b, p.color.a * fade.evaluate(p.life).a});
            for (int corner = 0; corner < 4; ++corner, ++vertex) {
                // Bit 1 of the corner picks right or left and bit 0 up or down. Corner 2 is right
                // and down, and the same bits give it the coordinates (1, 0).
                positions[vertex] =
                    p.position + (corner & 2 ? right : -right) + (corner & 1 ? up : -up);
                coordinates[vertex] = Vector2(corner >> 1, corner & 1);
                colors[vertex] = color;
                centres[vertex] = p.position;
            }
        }
    }
};

void measure_particles(int count) {
    const Gradient fade({}, {{1, 0}, {0, 1}});
    std::vector<std::pair<ParticleSystem*, Renderer*>> systems;
    std::vector<PlainParticles> plain;
    for (int i = 0; i < 100; ++i) {
        auto* const system = SceneObject::create()->add_component<ParticleSystem>();
        system->max_particles = count * 2;
        system->start_lifetime = kLifeTime;
        // Births balance deaths at the wanted number: for 200 particles it is 100 a second, each
        // living 2 seconds. The maximum of twice the count leaves room above that.
        system->rate = float(count) / kLifeTime;
        system->start_rotation = {0, 6};
        system->color_over_life = fade;
        // One step of a whole lifetime fills the system before anything is timed.
        system->step(kLifeTime);
        systems.emplace_back(system, system->object().component<Renderer>());
        // Copies the particles as they are now, so that both sides start from the same lives,
        // speeds and sizes.
        plain.push_back({{system->particles().begin(), system->particles().end()}});
    }
    bench::ratio(
        format("100 systems of {0} particles made into quads, against a loop over arrays", count),
        2,
        [&] {
            for (const auto& [system, renderer] : systems) {
                system->step(kStep);
                // The mesh is asked for after every step, so that making the quads is part of the
                // measured work.
                if (renderer->find_bounds()) renderer->mesh();
            }
        },
        [&] {
            const Transform& eye = systems[0].first->transform();
            for (PlainParticles& some : plain) some.step(fade, eye.right(), eye.up());
        });
}

const bench::Group particles([] {
    measure_particles(200);
    measure_particles(2000);
});

void install_effect(const std::string& folder) {
    std::string children;
    // Counts from 1 because the root is a node too: 19 children and the root make 20 nodes, and
    // children 1 to 5 carry the particle systems.
    for (int i = 1; i < 20; ++i) {
        children += i == 1 ? "" : ",";
        children += i > 5 ? "{}" : R"({"components": [{"class": "ParticleSystem"}]})";
    }
    const std::string path = Util::GetAssetPath("effect/burst_prefab.kessab");
    create_directories(std::filesystem::path(folder + path).parent_path());
    NewFile file(folder + path);
    file.write(tools::pack_bundle({{"burst.object.json", R"({"children": [)" + children + "]}"}}));
    // The file is put in place before the resource service is told of version 1 of it.
    file.put_in_place();
    ResService::Instance().UpdateRes(path, 1, "");
}

const bench::Group pooling([] {
    const std::string folder = std::filesystem::temp_directory_path() / "effects_bench";
    host().persistent_data_path = [&] { return folder; };
    std::filesystem::create_directories(folder);
    VLog::m_out_to_file = false;
    Util::Initpath();
    add_all_classes();
    zClientProxy::instance = &SceneObject::create("driver")->transform();
    ResService::Instance().Reset();
    install_effect(folder);

    FxManager& effects = FxManager::Instance();
    effects.use_ASTC_packaging_effects = 1;
    effects.PreLoadCommonFxTemplate("burst", nullptr, FxWeight::DontDestroyOnLoad);
    Ref<SceneObject> original;
    // The clone is null until the preloaded template is ready, so frames and late updates are run
    // until one comes. That clone then serves as the original for the plain copies.
    while (!(original = effects.CloneFromTemplate("burst"))) {
        Frame::run();
        BatchManager::Instance().OnLateUpdate();
    }
    SceneFxBuildInfo info;
    info.Reset();
    info.fxName = "burst";
    bench::ratio(
        "a pooled effect of 20 nodes and 5 systems, played, against copying and destroying it", 2.5,
        [&] {
            const auto effect = CSceneFxManager::Instance().CreateSceneFx();
            effect->Create(info);
            effect->Update();
            effect->Destroy();
            // Both sides end the frame within their measured work, so each pays for whatever its
            // destroyed objects leave until then.
            Objects::end_frame();
        },
        [&] {
            destroy(copy(original.get()));
            Objects::end_frame();
        });
    // Objects and services end first, while the folder with their files still exists.
    end_objects_and_services();
    std::filesystem::remove_all(folder);
});

}  // namespace
}  // namespace client
