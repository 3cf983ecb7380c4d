/*
 * Keeps a cone of rain around whichever camera is in front and feeds its material. `late_update`
 * finds that camera and moves the cone there, turns its motion into lean and speed, then adds up
 * how far the rain has fallen. The speed passes from `answer_motion` to `fall` through the
 * material, so their order matters. `CalcVelocity` runs beside them and measures the motion from
 * one frame's end to the next, while `OnUpdate` moves the colour fade on.
 */
#include "scene/weather/rain/rain.h"

#include <algorithm>
#include <cmath>

#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "scene/weather/rain/rain_look.h"

namespace client {

using namespace engine;

namespace {

constexpr Vector3 kDown{0, -1, 0};
constexpr Vector3 kConeScale{1, 6, 1};
constexpr float kStartDistance = 3;
constexpr float kTiltScale = 0.2f;      // weight of the camera's speed in the lean
constexpr float kStillEnoughSpeed = 4;  // up or down, the rain doesn't answer it
constexpr double kMostFallen = 1e9;     // units; that takes years
constexpr float kPace = 1.8f;           // of a layer's texture, for each unit that the rain falls

const Property kRainSpeed = "_RainSpeed", kFallen = "_Fallen", kUvFlipped = "_MainCamUVFlipped";
const Property kLayers[]{"_Layer1Params", "_Layer2Params", "_Layer3Params", "_Layer4Params"};

// A story's camera may leave room for black bars; one for a map has less than half of the picture.
bool wipes_picture(const Camera& camera, const Camera& behind) {
    // More than half of the area is needed: a picture with bars that keeps 0.8 of the height
    // wipes, a map with 0.3 of it doesn't.
    const Rect wiped = camera.viewport(), all = behind.viewport();
    return camera.clear_mode() == ClearMode::kColor &&
           wiped.width * wiped.height > all.width * all.height / 2;
}

}  // namespace

WeatherAssets Rain::InternalInit() {
    rainMat = make<Material>(WeatherSystemGeneralInterface::LoadShader("Weather/Rain"));
    rainMat->set("_StartDistance", kStartDistance);

    SceneObject* const cone = SceneObject::create("RainCone");
    rainConeTrans = &cone->transform();
    rainConeTrans->set_local_scale(kConeScale);
    rainConeTrans->set_parent(&transform());
    cone->add_component<MeshFilter>();
    cone->add_component<MeshRenderer>()->set_shared_material(rainMat.get());

    occlusion_.emplace(transform());
    Stop();
    // `OnLoaded` finds the objects in this order: the texture is 0, the mesh is 1.
    return {{"Textures/RainDiffuse.png", &class_of<Texture2D>()},
            {"Models/DoubleCone.asset", &class_of<Mesh>()}};
}

void Rain::OnLoaded(const WeatherObjects& objects) {
    if (rainMat) rainMat->set_main_texture(as<Texture2D>(objects[0]));
    auto* const filter = cone() ? cone()->component<MeshFilter>() : nullptr;
    if (filter) filter->set_mesh(as<Mesh>(objects[1]));
}

void Rain::enable() {
    OnQualityChanged(quality());
    if (!calcVelocityCo) calcVelocityCo = CalcVelocity();
    start_routine(calcVelocityCo);
}

void Rain::disable() {
    calcVelocityCo.stop();
    if (cone()) cone()->set_active(false);
    if (occlusion_) occlusion_->Disable(rainMat.get());
    // Once the rain is inactive, a step of no time is enough to end a fade: it sets the last
    // colour and calls back.
    step_fade(0);
}

void Rain::end() {
    occlusion_.reset();
    destroy(rainMat.get());
}

SceneObject* Rain::cone() const { return rainConeTrans ? &rainConeTrans->object() : nullptr; }

// The last one whose picture of the rain stays.
Camera* Rain::camera_in_front() const {
    Camera* front = rainCam.get();
    if (!front || !cone()) return nullptr;
    for (Camera* const camera : Camera::all()) {
        const bool shows_rain =
            camera->layers() & Layers::bit(cone()->layer()) && !camera->target();
        const bool takes_over =
            shows_rain && (!rainCam->active() || wipes_picture(*camera, *rainCam));
        // Reaching the given camera puts it back in front, so one listed before it loses even if
        // it would take over. Of those listed after it, the last that takes over wins.
        if (camera == rainCam.get() || takes_over) front = camera;
    }
    return front;
}

void Rain::follow_camera() {
    seen_ = camera_in_front();
    if (!seen_ || !rainMat) return;
    rainConeTrans->set_position(seen_->transform().position());
    if (occlusion_) occlusion_->Update(*seen_, *rainMat);
}

const RainOcclusion* Rain::occlusion() {
    // A caller may come before this frame's `late_update`, with the cone still where the camera
    // was; `late_update` then places it once more.
    if (active()) follow_camera();
    return occlusion_ ? &*occlusion_ : nullptr;
}

void Rain::OnQualityChanged(Quality q) {
    if (q == Quality::None) return;
    set_max_level(q == Quality::High ? 500 : 100);
    if (cone()) cone()->set_active(true);
    if (occlusion_) occlusion_->SetCapturing(q == Quality::High);
}

void Rain::set_max_level(int level) const {
    if (rainMat && rainMat->shader()) rainMat->shader()->set_max_level(level);
}

Routine Rain::CalcVelocity() {
    for (;;) {
        const Ref<Camera> followed = seen_;
        if (!followed) {
            co_await next_frame();
            continue;
        }
        // Both positions are of `followed`, even if `seen_` changes during the wait, since the gap
        // between two cameras would pass for a leap. Moving from x 0 to 0.5 in 0.05 seconds gives
        // -10.
        const Vector3 before = followed->transform().position();
        co_await end_of_frame();
        if (!followed) continue;
        const float seconds = Time::delta();  // 0 while the game is paused
        curVelocity =
            seconds > 0 ? (before - followed->transform().position()) / seconds : Vector3(0);
    }
}

void Rain::OnUpdate() { step_fade(Time::delta()); }

void Rain::late_update() {
    follow_camera();
    if (!seen_ || !rainMat) return;
    if (movingRef) answer_motion();
    fall();
    if (!WeatherSystemGeneralInterface::IsOGLLikeGPU()) {
        bFlipUVVertically |= seen_->allow_hdr || seen_->allow_msaa;
        rainMat->set(kUvFlipped, float(bFlipUVVertically));
    }
}

void Rain::answer_motion() {
    const float rise = curVelocity.y;
    // `rise` is positive while the camera sinks. At a rain speed of 9, sinking at 6 gives 3 and
    // climbing at 6 gives 15; climbing at 12 would give 21 and is held at 18. The lowest is -11,
    // where the layers run backwards.
    rainMat->set(kRainSpeed, std::abs(rise) > kStillEnoughSpeed
                                 ? std::clamp(rainSpeed - rise, rainSpeed - MAX_FALLING_SPEED,
                                              rainSpeed + MAX_INITIAL_TAKEOFF_SPEED)
                                 : rainSpeed);

    const Vector3 along(curVelocity.x, 0, curVelocity.z);
    const float speed = glm::length(along);
    if (speed > movingThreshhold) {
        // The look's tilt is already in `fall`, so `cachedRainQuat` isn't applied again to the
        // result. With upright rain at 9, a speed of 10 weighs 2 and leans it by about 12.5
        // degrees; from 20 on it weighs 4, about 24 degrees.
        const Vector3 lean = direction_of(along) * kTiltScale * std::min(speed, MAX_MOVING_SPEED);
        const Vector3 fall = direction_of(cachedRainQuat * kDown) * rainSpeed;
        rainConeTrans->set_rotation(rotation_between(kDown, lean + fall));
    } else {
        rainConeTrans->set_rotation(cachedRainQuat);
    }
}

// Speed times time would have all streaks leap when the speed changes, and after some hours leave a
// shader no digits for the small steps. So it gets each layer's place within one repeat.
void Rain::fall() {
    fallen_ += double(rainMat->get<float>(kRainSpeed)) * Time::delta();
    // Written as a negation so that NaN, for which the comparison is false, starts again at 0 too.
    if (!(std::abs(fallen_) < kMostFallen)) fallen_ = 0;  // after a speed that makes no sense
    Vector4 places;
    for (int i = 0; i < 4; ++i) {
        const double place = fallen_ * kPace * rainMat->get<Vector4>(kLayers[i]).y;
        // 12 units at a layer speed of 0.5 make 10.8 repeats, which leaves 0.8. Rounding down also
        // works for rain that runs backwards: -0.3 becomes 0.7.
        places[i] = float(place - std::floor(place));
    }
    rainMat->set(kFallen, places);
}

void Rain::Apply(const RainLook& look) {
    rainSpeed = look.rainSpeed;
    movingThreshhold = look.movingThreshhold;
    if (!rainConeTrans || !rainMat) return;
    cachedRainQuat = from_euler({look.rainDirX * 90, 0, look.rainDirZ * 90});
    rainConeTrans->set_rotation(cachedRainQuat);
    const auto set_layer = [this](const std::string& layer, float speedX, float speedY,
                                  float tilingU, float tilingV, float brightness, float depth) {
        // `fall` reads the second number back as the layer's speed, so the order here has to match
        // it.
        rainMat->set(layer + "Params", Vector4(speedX, speedY, brightness, depth));
        rainMat->set(layer + "ST", Vector4(tilingU, tilingV, 0, 0));
    };
    set_layer("_Layer1", look.layer1SpeedX, look.layer1SpeedY, look.layer1TilingU,
              look.layer1TilingV, look.layer1Brightness, look.layer1CoveredDistance);
    set_layer("_Layer2", look.layer2SpeedX, look.layer2SpeedY, look.layer2TilingU,
              look.layer2TilingV, look.layer2Brightness, look.layer2CoveredDistance);
    set_layer("_Layer3", look.layer3SpeedX, look.layer3SpeedY, look.layer3TilingU,
              look.layer3TilingV, look.layer3Brightness, look.layer3CoveredDistance);
    set_layer("_Layer4", look.layer4SpeedX, look.layer4SpeedY, look.layer4TilingU,
              look.layer4TilingV, look.layer4Brightness, look.layer4CoveredDistance);
    rainMat->set("_ColorCutOff", Vector4(look.layer1CutOff, look.layer2CutOff, look.layer3CutOff,
                                         look.layer4CutOff));
    rainMat->set(property::kColor, look.rainColor);
}

void Rain::TweenRainColor(const ColorFade& fade, std::function<void()> completion) {
    fade_ = Fade{fade, std::move(completion)};
    step_fade(0);
}

void Rain::StopFadeOut() {
    // A fade without a completion goes on. One that is dropped leaves the colour where it stands,
    // and its completion isn't called.
    if (fade_ && fade_->completion) fade_.reset();
}

void Rain::step_fade(float seconds) {
    if (!fade_) return;
    const auto& [from, to, duration, type] = fade_->look;
    const float passed = fade_->passed += seconds;
    // A duration of 0 or NaN is over at once. At exactly the full duration the fade still counts
    // as running, and the next step that adds time ends it.
    const bool over = !active() || !(duration > 0 && passed <= duration);
    const float share = over ? 1 : clamp01(Tween::tweenTo(passed / duration, type));
    if (rainMat) rainMat->set(property::kColor, mix(from, to, share));
    if (!over) return;
    // Moved out and cleared before the call, because the completion may start another fade with
    // `TweenRainColor`, which a reset afterwards would throw away.
    const auto completion = std::move(fade_->completion);
    fade_.reset();
    if (completion) completion();
}

void Rain::describe(Describe<Rain>& c) { c.base<Weather>(); }

}  // namespace client
