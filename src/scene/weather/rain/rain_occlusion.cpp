/*
 * Captures the depth of the rain's occluders with two cameras and hands both pictures to the
 * rain's material. `SetCapturing` makes or releases the targets and installs the listeners that
 * move the occluders to the capture layer just before one of the two cameras culls, and back after
 * it has rendered. `Update` runs in each frame: it places the cameras, gathers the occluders again
 * if the marks have changed, and sets the maps, planes and matrix. `zwriteObjects` is shared by
 * the gathering and the switching, and outside a capture each of its entries has the layer -1.
 */
#include "scene/weather/rain/rain_occlusion.h"

#include <algorithm>
#include <utility>

#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "render/light_camera.h"
#include "scene/weather/rain/rain_occluder.h"
#include "scene/weather/weather_system_general_interface.h"

namespace client {

using namespace engine;

namespace {

using Host = WeatherSystemGeneralInterface;

constexpr float kHeight = 30;        // of the camera above the one that it follows
constexpr float kVisibleRange = 60;  // the side of the square that it sees
// Measured from 30 above the followed camera, so the map covers heights from 29 above that camera
// to 30 below it.
constexpr float kCollisionNear = 1, kCollisionFar = 60;
// 60 units over 256 pixels make one pixel about 0.23 units wide, the finest edge of a roof that
// the map can show.
constexpr int kCollisionPixels = 256;
constexpr float kDepthNear = 0.5f, kDepthFar = 50;

const Property kCollisionMap = "_RainCameraCollisionDepthMap", kDepthMap = "_MainCameraDepthMap",
               kPlanes = "_AuxCamParams", kToCollisionMap = "_RainCameraProjectionMatrix";

RenderTextureFormat map_format(int width, int height) {
    const bool one_channel = Graphics::device().can_draw_into(PixelFormat::kR8);
    return {width, height, 16, one_channel ? PixelFormat::kR8 : PixelFormat::kArgb32};
}

}  // namespace

// `make_camera` reads the layer and the shader, so those two must stay declared before the cameras
// in the class: members are initialized in that order, whatever this list says.
RainOcclusion::RainOcclusion(Transform& home)
    : layer_(Host::FindLayer("ZWrite")),
      depthCaptureShader(Host::LoadShader("Replacement/DepthCapture")),
      rainCollisionCam_(make_camera("RainCollisionCamera", home)),
      depthCam(make_camera("MainDepthCamera", home)) {
    rainCollisionCam_->set_near_plane(kCollisionNear);
    rainCollisionCam_->set_far_plane(kCollisionFar);
    depthCam->set_near_plane(kDepthNear);
    depthCam->set_far_plane(kDepthFar);
    view_.emplace(*depthCam);
}

RainOcclusion::~RainOcclusion() {
    // First of all, as the listeners hold `this` and the occluders may need their own layers back.
    SetCapturing(false);
    for (const Ref<Camera>& camera : {rainCollisionCam_, depthCam}) {
        if (camera) destroy(&camera->object());
    }
}

Camera* RainOcclusion::make_camera(const char* name, Transform& parent) const {
    SceneObject* const object = SceneObject::create(name);
    // Inactive until `SetCapturing`, so that it draws nothing while it has no target.
    object->set_active(false);
    object->transform().set_parent(&parent, false);
    auto* const camera = object->add_component<Camera>();
    set_up_light_camera(*camera, 0, kVisibleRange / 2);
    Host::SetDepthCaptureCamClearColor(*camera);
    camera->set_layers(Layers::bit(layer_));
    camera->set_replacement(depthCaptureShader.get(), "RenderType");
    return camera;
}

void RainOcclusion::SetCapturing(bool on) {
    // Without the layer, a call to start takes the path that stops. A repeated start is fine: it
    // makes the targets anew for the present screen.
    on = on && layer_ >= 0;
    for (const Ref<Camera>& camera : {rainCollisionCam_, depthCam}) {
        if (camera) camera->object().set_active(on);
    }
    if (!on) {
        RemoveLayerSwitch();
        view_->follow(nullptr);
        release_target(collision_map_, rainCollisionCam_.get());
        release_target(depth_map_, depthCam.get());
        return;
    }
    InstallLayerSwitch();
    replace_target(collision_map_, rainCollisionCam_.get(), kCollisionMap.name(),
                   map_format(kCollisionPixels, kCollisionPixels), FilterMode::kBilinear);
    // At half the screen's size, with its long side as width.
    const auto [low, high] = std::minmax({float(Screen::width()), float(Screen::height())});
    // A screen of 1080 x 2400 gives a height of 540 and a width of 2400 / 1080 * 540 = 1200, and
    // so does 2400 x 1080. The height is kept at one pixel or more.
    const float height = std::max(low * 0.5f, 1.0f), width = high / low * height;
    replace_target(depth_map_, depthCam.get(), kDepthMap.name(),
                   map_format(int(width + 0.5f), int(height)), FilterMode::kBilinear);
}

void RainOcclusion::Update(Camera& seen, Material& rain) {
    // x and y are the near and far planes of the player's view, z and w those of the view from
    // above. A pair stays zero while its map isn't captured.
    Vector4 planes(0);
    if (depthCam && depth_map_) {
        view_->follow(&seen);
        depthCam->set_depth(seen.depth() - 10);
        depthCam->set_near_plane(std::max(depthCam->near_plane(), seen.near_plane()));
        rain.set(kDepthMap, depth_map_.get());
        planes.x = depthCam->near_plane();
        planes.y = depthCam->far_plane();
    }
    if (!rainCollisionCam_) return;
    Transform& above = rainCollisionCam_->transform();
    above.set_position(seen.transform().position() + kUp * kHeight);
    above.set_euler_angles({90, 0, 0});
    if (collision_map_) {
        // Compares the marks only, which is cheap enough for each frame. A renderer added below a
        // parent that was marked already is found when the list of marks next changes.
        if (!std::ranges::equal(marks_, RainOccluder::all(), {}, &Ref<RainOccluder>::get)) {
            collect_occluders();
        }
        rainCollisionCam_->set_depth(seen.depth() - 10);
        rain.set(kCollisionMap, collision_map_.get());
        planes.z = kCollisionNear;
        planes.w = kCollisionFar;
    }
    rain.set(kPlanes, planes);
    // The splashes set a property of the same name from `GetCameraProjectionMatrix`, which is
    // another matrix, so the two can't be swapped.
    rain.set(kToCollisionMap, world_to_picture(*rainCollisionCam_));
}

void RainOcclusion::Disable(Material* rain) {
    SetCapturing(false);
    if (!rain) return;
    // The material outlives the targets, so it must let go of the maps that were just released.
    rain->set(kToCollisionMap, Matrix4x4(1));
    rain->set(kCollisionMap, static_cast<Texture*>(nullptr));
    rain->set(kDepthMap, static_cast<Texture*>(nullptr));
}

Matrix4x4 RainOcclusion::GetCameraProjectionMatrix() const {
    return rainCollisionCam_ ? world_to_light_clip(*rainCollisionCam_) : Matrix4x4(1);
}

// ---- The occluders ----

void RainOcclusion::InstallLayerSwitch() {
    // `SetCapturing(true)` may come again, for instance for a new screen size. A second pair of
    // listeners would overwrite the numbers of the first, which could then not be removed.
    if (before_cull_) return;
    before_cull_ = Camera::on_before_cull().add([this](Camera& camera) {
        if (captures(camera)) PreSwitchLayer();
    });
    after_render_ = Camera::on_after_render().add([this](Camera& camera) {
        if (captures(camera)) PostSwitchLayer();
    });
}

void RainOcclusion::RemoveLayerSwitch() {
    // Before the list is cleared, since only its entries know the layers to go back to.
    PostSwitchLayer();
    zwriteObjects.clear();
    marks_.clear();
    Camera::on_before_cull().remove(std::exchange(before_cull_, 0));
    Camera::on_after_render().remove(std::exchange(after_render_, 0));
}

void RainOcclusion::collect_occluders() {
    marks_.assign(RainOccluder::all().begin(), RainOccluder::all().end());
    std::vector<SceneObject*> found;
    for (const Ref<RainOccluder>& mark : marks_) {
        const Transform* const parent = mark->transform().parent();
        if (!parent) continue;
        for (const Renderer* const shown : parent->object().components_in_children<Renderer>()) {
            found.push_back(&shown->object());
        }
    }
    // Doubles must go, and `unique` drops only neighbours. With an object listed twice, the second
    // entry would note the capture layer as the object's own, and switching back would leave it
    // there.
    std::ranges::sort(found);  // below several marks, it is found several times
    const auto doubles = std::ranges::unique(found);
    found.erase(doubles.begin(), doubles.end());
    zwriteObjects.clear();
    for (SceneObject* const object : found) zwriteObjects.push_back({object, -1});
}

bool RainOcclusion::captures(const Camera& camera) const {
    return &camera == rainCollisionCam_.get() || &camera == depthCam.get();
}

void RainOcclusion::PreSwitchLayer() {
    for (Occluder& occluder : zwriteObjects) {
        SceneObject* const object = occluder.object.get();
        // An entry that is switched already keeps the layer it noted, so a second call before the
        // switch back does no harm.
        if (!object || occluder.layer >= 0) continue;
        occluder.layer = object->layer();
        object->set_layer(layer_);
    }
}

void RainOcclusion::PostSwitchLayer() {
    for (Occluder& occluder : zwriteObjects) {
        SceneObject* const object = occluder.object.get();
        const int own = std::exchange(occluder.layer, -1);
        if (object && own >= 0) object->set_layer(own);
    }
}

}  // namespace client
