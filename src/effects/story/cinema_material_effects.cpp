/*
 * Animates the materials of figures: a blink moves the intensity, a dissolve its threshold, a fade
 * the alpha. `start` fills the list of materials unless content did, then `show` writes the
 * current value to all of them through `set`, and returns whether the effect goes on. The blink
 * and the fade gather the renderers' own materials, the dissolve the shared ones. The timing comes
 * from `TimedValue`, which `begin` sets going.
 */
#include "effects/story/cinema_material_effects.h"

#include <cmath>

#include "core/text/format.h"
#include "engine/application/time.h"
#include "engine/content/resources.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

using engine::SkinnedMeshRenderer;

const engine::Property kDissolveThreshold = "_DissolveThreshold";
// Seconds between two steps, so about thirty a second; the 30 in `CinemaDisolveEffect::SetArg`
// counts on this.
constexpr float kDissolveStep = 0.033f;
// The upper limit of the factor, and also the step for a duration of 0 or less, so that the first
// step already ends the dissolve.
constexpr float kAllDissolved = 2;

}  // namespace

CinemaMaterialEffect::CinemaMaterialEffect(Clock clock) : TimedValue(clock) {}
CinemaMaterialEffect::~CinemaMaterialEffect() = default;

// A list from content wins, and a second call adds nothing. If the child with the figure's name
// exists, it alone counts: even when it has no skin, the parts aren't tried.
void CinemaMaterialEffect::gather_own_materials() {
    if (!materials.empty()) return;
    const auto take_from = [this](const engine::Transform* part) {
        auto* const skin = part ? part->object().component<SkinnedMeshRenderer>() : nullptr;
        if (skin) std::ranges::copy(skin->materials(), std::back_inserter(materials));
    };
    if (const engine::Transform* const whole = transform().find(name())) return take_from(whole);
    for (const char* part : {"b", "s", "t"}) take_from(transform().find(part));
}

void CinemaMaterialEffect::set_shader(std::string_view name) {
    engine::Shader* const shader = ShaderManager::Instance().FindShader(name);
    for (const auto& material : materials) {
        // Empty places in the list are skipped, and an unknown shader leaves the materials with
        // the one they have.
        if (material && shader) material->set_shader(shader);
    }
}

template <typename T>
void CinemaMaterialEffect::set(engine::Property property, const T& value) {
    for (const auto& material : materials) {
        if (material) material->set(property, value);
    }
}

void CinemaMaterialEffect::describe(engine::Describe<CinemaMaterialEffect>& c) {
    c.base<TimedValue>().stored<&CinemaMaterialEffect::materials>("materials");
}

// ---- Blink ----

void CinemaBlinkObject::SetArg(float dur, float to) {
    duration = dur;
    fromIntensity = 1;
    toIntensity = to;
}

void CinemaBlinkObject::SetEnable(bool on) {
    // Puts the intensity back at once, since a blink that is switched off halfway would otherwise
    // leave the figure bright.
    if (!on) conclude();
    // An empty list counts as able to blink, since this may be called before `start` has gathered
    // the materials. Otherwise the first material speaks for all.
    const bool can_blink = materials.empty() ||
                           (materials[0] && materials[0]->has_property(ShaderManager::IntensityId));
    if (on && can_blink) {
        begin();
    } else {
        set_enabled(false);
    }
}

bool CinemaBlinkObject::show(Moment time) {
    set(ShaderManager::IntensityId, blink(fromIntensity, toIntensity, time.before));
    return time.now < duration;
}

// Sets a fixed 1, not the value found before the blink, so a material with another intensity ends
// at 1 too.
void CinemaBlinkObject::conclude() { set(ShaderManager::IntensityId, 1.0f); }

void CinemaBlinkObject::describe(engine::Describe<CinemaBlinkObject>& c) {
    using T = CinemaBlinkObject;
    c.base<CinemaMaterialEffect>()
        .stored<&T::duration>("duration")
        .stored<&T::fromIntensity>("fromIntensity")
        .stored<&T::toIntensity>("toIntensity");
}

// ---- Dissolve ----

void CinemaDisolveEffect::SetArg(float dur) { detla = dur > 0 ? 1 / (dur * 30) : kAllDissolved; }

void CinemaDisolveEffect::start() {
    // With a list from content nothing is prepared here: those materials keep their shader, map
    // and colours, and `show` only moves their threshold.
    if (!materials.empty()) return;
    for (const auto* skin : object().components_in_children<SkinnedMeshRenderer>(true)) {
        std::ranges::copy(skin->shared_materials(), std::back_inserter(materials));
    }
    set_shader("K5/ModelEffect/DissolveEffect");
    set("_DissolveMap", engine::Resources::load<engine::Texture>(
                            format("Textures/DissolveMap{0}", dissovleTexIndex)));
    set(kDissolveThreshold, 0.0f);
    set("_ColorFactorA", colorFactorA);
    set("_FlyThreshold", flyThreshold);
    set("_FlyFactor", flyFactor);
    set("_DissolveColorA", dissolveColorA);
    set("_DissolveColorB", dissolveColorB);
}

bool CinemaDisolveEffect::show(Moment) {
    // Makes at most one step per call and drops the time left over, so slow frames stretch the
    // effect. At 0.05 seconds a frame there are 20 steps a second, and a dissolve set to 2 seconds
    // takes about 3.
    timer -= engine::Time::delta();
    if (timer > 0) return true;
    timer = kDissolveStep;
    // For a duration of 2, `detla` is 1/60, so the factor passes 1 after about 60 steps. The first
    // step waits for the initial `timer`, which is longer than the later ones by default.
    dissolveFactor = std::min(kAllDissolved, dissolveFactor + detla);
    set(kDissolveThreshold, dissolveFactor);
    return dissolveFactor <= 1;
}

void CinemaDisolveEffect::describe(engine::Describe<CinemaDisolveEffect>& c) {
    using T = CinemaDisolveEffect;
    c.base<CinemaMaterialEffect>()
        .stored<&T::timer>("timer")
        .stored<&T::dissolveColorA>("dissolveColorA")
        .stored<&T::dissolveColorB>("dissolveColorB")
        .stored<&T::colorFactorA>("colorFactorA")
        .stored<&T::flyThreshold>("flyThreshold")
        .stored<&T::flyFactor>("flyFactor")
        .stored<&T::dissovleTexIndex>("dissovleTexIndex")
        .stored<&T::dissolveFactor>("dissolveFactor")
        .stored<&T::detla>("detla");
}

// ---- Fade ----

void CinemaFadeOutObject::SetArg(float beginAlpha, float endAlpha, float duration) {
    mBeginAlpha = beginAlpha;
    mEndAlpha = endAlpha;
    mDuration = duration;
    begin();
}

// Writes the first alpha together with the new shader, so that the figure doesn't wait for `show`
// to get it.
void CinemaFadeOutObject::start() {
    gather_own_materials();
    set_shader("K5/Character/Unlit/Transparent");
    set_alpha(mBeginAlpha);
}

bool CinemaFadeOutObject::show(Moment time) {
    // From 1 to 0 over 2 seconds, the alpha is 0.75 after half a second. With the default values
    // it runs from 0 to 1, so the figure appears.
    set_alpha(std::lerp(mBeginAlpha, mEndAlpha, share(time.now, mDuration)));
    return time.now < mDuration;
}

// The colour comes from `mOriginalColor`, not from the material, so a tint that the material had
// is overwritten, by white unless content says otherwise.
void CinemaFadeOutObject::set_alpha(float alpha) {
    set(ShaderManager::ColorId,
        engine::Color{mOriginalColor.r, mOriginalColor.g, mOriginalColor.b, alpha});
}

void CinemaFadeOutObject::describe(engine::Describe<CinemaFadeOutObject>& c) {
    using T = CinemaFadeOutObject;
    c.base<CinemaMaterialEffect>()
        .stored<&T::mBeginAlpha>("mBeginAlpha")
        .stored<&T::mEndAlpha>("mEndAlpha")
        .stored<&T::mDuration>("mDuration")
        .stored<&T::mOriginalColor>("mOriginalColor");
}

}  // namespace client
