// Reads damaged grass records, and draws what comes of them: by bands, blade by blade, and all.

#include <nlohmann/json.hpp>

#include "app/whole_client.h"
#include "engine/content/asset_kind.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"
#include "scene/grass/grass_gpu_manager.h"

using namespace engine;
using namespace client;

namespace {

// Every reference reads as empty, so a damaged record can be linked without any other asset being
// present.
struct NoReferences : References {
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json&, const ClassInfo&) const override { return {}; }
};

void draw(GrassData* data) {
    Recorder::install();
    SceneObject *const root = SceneObject::create(), *const kind = SceneObject::create();
    kind->transform().set_parent(&root->transform());
    // The one child supplies a mesh and a material for groups to draw with.
    kind->add_component<MeshFilter>()->set_mesh(screen_quad());
    kind->add_component<MeshRenderer>()->set_shared_material(plain_copy());
    auto* const grass = SceneObject::create()->add_component<GrassGPUManager>();
    grass->MainCamera = grass->object().add_component<Camera>();
    grass->InitData(&root->transform(), data);
    // The camera sits on the manager's object and goes with it, 8 further each frame, up to 48,
    // which takes it through the bands. Frame 2 draws without instancing and frame 4 draws
    // everything, so both switches are also turned back.
    for (int frame = 0; frame < 6; ++frame) {
        grass->transform().translate({0, 0, 8});
        grass->supportInstancing = frame != 2;
        grass->bRenderAll = frame == 4;
        grass->update();
        grass->MainCamera->render();
    }
    destroy(root);
    destroy(&grass->object());
}

}  // namespace

// A record refused with one of the two caught exceptions is a normal end; anything else escapes
// and counts as a finding.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    add_all_classes();
    const AssetKind& kind = AssetKinds::of_file("grass.record.json");
    try {
        const auto content = kind.read({bytes, size});
        Asset* const record = kind.make(content.get());
        // Destruction takes effect at the end of the frame, so the record can still be linked and
        // drawn. Asking for it this early covers the case that linking throws.
        destroy(record);
        kind.link(*record, content.get(), NoReferences());
        draw(as<GrassData>(record));
    } catch (const ContentError&) {
    } catch (const Json::exception&) {
    }
    Objects::end_frame();
    return 0;
}
