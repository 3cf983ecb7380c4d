// Reads any bytes as an object with particles or ribbons, plays it and makes its meshes.
#include <nlohmann/json.hpp>

#include "engine/content/object_tree.h"
#include "engine/graphics/classes.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/json_text.h"
#include "engine/scene/classes.h"

using namespace engine;

namespace {

// Puts the input in place of an object's component list, builds the object with references that
// all come back empty, and lets play step its particle systems and ask its renderers for meshes.
// Errors of content and JSON are expected and swallowed; other exceptions and the aborts in play
// reach the fuzzer.
struct NoAssets : References {
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json&, const ClassInfo&) const override { return {}; }
};

void play(SceneObject& object) {
    object.enter_scene();
    for (ParticleSystem* system : object.components<ParticleSystem>()) {
        // A step of no time and one of 10,000 seconds stand between ordinary ones, since both
        // strain the counting of births.
        for (const float seconds : {0.01f, 0.0f, 0.5f, 1e4f, 0.02f}) system->step(seconds);
        if (system->particles().size() > ParticleSettings::kMostParticles) std::abort();
    }
    for (const Renderer* renderer : object.components<Renderer>()) {
        const Mesh* const mesh = renderer->find_bounds() ? renderer->mesh() : nullptr;
        // The highest index a mesh uses must refer to an existing position.
        if (mesh && mesh->sub_meshes()[0].highest >= mesh->positions().size()) std::abort();
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The classes are registered on the first input and stay for the later ones in the same
    // process.
    [[maybe_unused]] static const bool once = (add_scene_classes(), add_graphics_classes(), true);
    SceneObject* object = nullptr;
    try {
        const Json roots = Json::array({{{"components", parse_json<Json>(std::span(data, size))}}});
        ObjectTree tree(roots);
        object = tree.roots().at(0);
        tree.link(NoAssets());
        play(*object);
    } catch (const ContentError&) {
    } catch (const Json::exception&) {
    }
    // This also runs after an exception, when the tree may already have made the object; otherwise
    // the pointer is still null.
    destroy(object);
    Objects::end_frame();
    return 0;
}
