/*
 * Draws the rain's cone with a second, smaller camera and copies that picture over the followed
 * camera's after its transparent things. `awake` makes the camera and the material, `OnBegin`
 * moves the cone to the extra layer and starts the camera, and `OnStop` takes this back, except
 * for the layer bit that the followed camera has lost. `OnBegin` may come before `awake`, which
 * then repeats it. Without the layer `dsCam` stays null, and `OnBegin` only notes its arguments.
 */
#include "scene/weather/rain/rain_down_sampled_adapter.h"

#include <algorithm>
#include <cmath>

#include "engine/application/device.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "render/light_camera.h"
#include "scene/weather/rain/rain.h"

namespace client {

using namespace engine;

namespace {

using Host = WeatherSystemGeneralInterface;

constexpr float kBaseResolutionPixels = 1280 * 720;

Vector2 display_size() { return {float(Screen::width()), float(Screen::height())}; }

}  // namespace

void RainDownSampledAdapter::awake() {
    downsampleLayer = Host::FindLayer("PostProcess");
    if (downsampleLayer < 0) return;

    dsCam = SceneObject::create("PostProcesCam")->add_component<Camera>();
    dsCam->object().keep_across_scenes();  // as the main camera does
    view_.emplace(*dsCam);
    dsCam->set_enabled(false);
    dsCam->set_layers(Layers::bit(downsampleLayer));
    dsCam->allow_hdr = dsCam->allow_msaa = false;
    dsCam->set_near_plane(0.1f);
    dsCam->set_far_plane(20);
    mat = make<Material>(Host::LoadShader("FullSreen/BlitRGBOnly"));
    RegenRT();
    cachedResolution = display_size();
    if (rain_ && refCam) OnBegin(*rain_, *refCam);
}

float RainDownSampledAdapter::GetPreferredDownSamplingPercentage(float min, float max) {
    const Vector2 display = display_size();
    // 1280 x 720 gives 0.0667 + 0.4333 = 0.5. 1920 x 1080 has 2.25 times the pixels and gives
    // 0.583; 2560 x 1440 gives 0.7, which the default maximum cuts to 0.6.
    const float wanted = display.x * display.y / kBaseResolutionPixels * 0.0667f + 0.4333f;
    return std::min(std::max(wanted, min), max);  // scripts may pass them the wrong way round
}

void RainDownSampledAdapter::RegenRT() {
    const float share =
        std::min(GetPreferredDownSamplingPercentage(minPercentage, maxPercentage), 1.0f);
    // Rounded up, so a share of 0.583375 makes 1920 x 1080 into 1121 x 631. A side of zero leaves
    // no target at all.
    const Vector2 size = glm::ceil(share * cachedResolution);
    Host::Log("[WEATHER] DownSampled RT aspect: {0};", share);
    if (size.x >= 1 && size.y >= 1) {
        replace_target(target_, dsCam.get(), "Rain Down Sampled",
                       {int(size.x), int(size.y), 0, PixelFormat::kArgb32}, FilterMode::kBilinear);
    } else {
        release_target(target_, dsCam.get());
    }
    // The recorded copy names the old target, so it is recorded again with each new one.
    overlay_->clear();
    if (target_) overlay_->copy(target_.get(), RenderTarget::camera(), mat.get());
}

void RainDownSampledAdapter::OnBegin(Rain& rain, Camera& camera) {
    rain_ = &rain;
    refCam = &camera;
    if (!dsCam) return;
    // A second begin with the same cone must skip this, or the extra layer would be stored as the
    // cone's own.
    if (SceneObject* const cone = rain.cone(); cone && cone != cone_.get()) {
        put_cone_back();
        cone_ = cone;
        rainConePrevLayer = cone->layer();
        cone->set_layer(downsampleLayer);
    }
    if (!Host::IsOGLLikeGPU()) rain.bFlipUVVertically = true;

    camera.set_layers(camera.layers() & ~Layers::bit(downsampleLayer));
    view_->follow(&camera);
    dsCam->set_depth(camera.depth() - 10);
    dsCam->set_enabled(true);
    if (!target_) RegenRT();
    overlay_.hang(&camera, CameraEvent::kAfterTransparent);
    set_enabled(true);
}

void RainDownSampledAdapter::OnStop() {
    // A stop before `awake` thus cancels the begin that it would repeat.
    rain_ = nullptr;
    set_enabled(false);
    put_cone_back();
    if (dsCam) dsCam->set_enabled(false);
    if (view_) view_->follow(nullptr);
    overlay_.take_down();
    release_target(target_, dsCam.get());
}

void RainDownSampledAdapter::put_cone_back() {
    if (cone_) cone_->set_layer(rainConePrevLayer);
    cone_ = nullptr;
}

void RainDownSampledAdapter::late_update() {
    if (!dsCam || display_size() == cachedResolution) return;
    cachedResolution = display_size();
    RegenRT();
}

void RainDownSampledAdapter::end() {
    OnStop();
    if (dsCam) destroy(&dsCam->object());
    destroy(mat.get());
}

void RainDownSampledAdapter::describe(Describe<RainDownSampledAdapter>& c) { c.base<Component>(); }

}  // namespace client
