/*
 * Does two jobs with one component. To show a bolt, `Initialzie` makes the material and the mesh
 * filter, to which the setters and `SetMesh` pass things on. To build one, `Generate` starts a
 * routine that drives `builder_` by the same share in each frame and hands the finished mesh to
 * the callback.
 */
#include "scene/weather/lightning/lightning_core.h"

#include <cmath>
#include <limits>

#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Color;
using engine::Color32;
using engine::Property;
using engine::Vector3;
using engine::Vector4;

const Property UNIFORM_INTENSITY = "_Intensity", UNIFORM_INSIDECOLOR = "_InsideColor",
               UNIFORM_OUTSIDECOLOR = "_OutsideColor";

// How many segments are handled in each frame, so that the whole takes about so many.
int share_of_a_frame(int totalFrames, const BoltShape& bolt) {
    if (totalFrames <= 0) return std::numeric_limits<int>::max();
    // A segment counts twice, since its quad is placed and then dressed, and a split once. 256
    // segments and 255 splits make 767; over 20 frames that is 767 / 21, rounded up to 37, and one
    // more: 38.
    const auto [segments, splits] = BoltBuilder::DryRun(bolt.iteration, bolt.maxForkGeneration);
    const float share = 1 / (float(totalFrames) + 1);
    return int(std::ceil(share * float(splits + 2 * segments))) + 1;
}

}  // namespace

LightningCore::LightningCore() = default;
LightningCore::~LightningCore() = default;

// ---- Showing a bolt ----

void LightningCore::Initialzie(engine::Shader* shader) {
    if (mat || !shader) return;
    transform().set_local_position(Vector3(0));
    transform().set_local_rotation(engine::kNoRotation);
    transform().set_local_scale(Vector3(1));
    mat = engine::make<engine::Material>(shader);
    object().add_component<engine::MeshRenderer>()->set_shared_material(mat.get());
    lightningMF = object().add_component<engine::MeshFilter>();
}

void LightningCore::SetMesh(engine::Mesh* mesh) {
    // The mesh has been handed over, so without a filter to hold it, it has to end here.
    if (!lightningMF) return engine::destroy(mesh);
    // The old mesh goes before the new one is set, so `mesh` must not be the one that is already
    // shown.
    engine::destroy(lightningMF->mesh());
    lightningMF->set_mesh(mesh);
}

float LightningCore::intensity() const { return mat ? mat->get<float>(UNIFORM_INTENSITY) : 1; }
Color32 LightningCore::insideColor() const { return color(UNIFORM_INSIDECOLOR); }
Color32 LightningCore::outsideColor() const { return color(UNIFORM_OUTSIDECOLOR); }

void LightningCore::set_intensity(float intensity) {
    if (mat) mat->set(UNIFORM_INTENSITY, intensity);
}
void LightningCore::set_insideColor(Color32 color) { set_color(UNIFORM_INSIDECOLOR, color); }
void LightningCore::set_outsideColor(Color32 color) { set_color(UNIFORM_OUTSIDECOLOR, color); }

Color32 LightningCore::color(Property property) const {
    return mat ? engine::to_color32(mat->get<Color>(property)) : Color32{255, 255, 255, 255};
}
void LightningCore::set_color(Property property, Color32 c) {
    // Bytes become shares of one: 255 is 1, and 51 is 0.2.
    if (mat) mat->set(property, Vector4(c.r, c.g, c.b, c.a) / 255.0f);
}

// ---- Building bolts ----

engine::Routine LightningCore::Generate(int totalFrames, Vector3 start, Vector3 end,
                                        std::function<void(engine::Mesh*)> afterGenerated) {
    return start_routine(GenerateThread(totalFrames, start, end, std::move(afterGenerated)));
}

// Takes its arguments by value, since the routine goes on after `Generate` has returned and
// references to them would dangle.
engine::Routine LightningCore::GenerateThread(int totalFrames, Vector3 start, Vector3 end,
                                              std::function<void(engine::Mesh*)> afterGenerated) {
    const int most = share_of_a_frame(totalFrames, *this);
    // All builds share this one builder and its storage, so a second one would begin over a bolt
    // that is still unfinished.
    builder_.begin(*this, start, end, std::uint64_t(engine::Time::real() * 1000));
    while (!builder_.step(most)) co_await engine::next_frame();
    afterGenerated(builder_.make_mesh());
}

void LightningCore::end() {
    SetMesh(nullptr);
    engine::destroy(mat.get());
}

void LightningCore::describe(engine::Describe<LightningCore>& c) { c.base<Component>(); }

}  // namespace client
