/*
 * Raises the intensity property of materials for a while, in three variants with one flow:
 * SetEnable(true) checks for the property and calls begin, then the show method writes one value
 * per call and returns false once the blink is over. The two for models write through ModelEffect
 * and withdraw their value when switched off, while the one for renderers sets the materials
 * directly and goes back to 1. For a model, SetArg comes first, as SetEnable does nothing without
 * one.
 */
#include "effects/model/blinks.h"

#include <cmath>

#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "model/model_data.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

std::vector<BlinkObjectCustomFrame::Keyframe> keyframes;
const engine::Reset reset{keyframes};

}  // namespace

void BlinkObject::SetArg(ModelData& model, float seconds, float to) {
    mModel = &model;
    duration = seconds;
    toIntensity = to;
}

void BlinkObject::SetEnable(bool on) {
    if (!model()) return;
    if (on && model()->MaterialHasProperty(ShaderManager::IntensityId)) return begin();
    set_enabled(false);
    if (!on) model()->withdraw_value(ShaderManager::IntensityId);
}

bool BlinkObject::show_on(ModelData&, Moment time) {
    write(ShaderManager::IntensityId, blink(1, toIntensity, time.before));
    return time.now < duration;
}

void BlinkObject::describe(engine::Describe<BlinkObject>& c) { c.base<ModelEffect>(); }

// ---- By keyframes ----

void BlinkObjectCustomFrame::SetCustomeFrameList(
    const std::optional<std::vector<int>>& frameList,
    const std::optional<std::vector<float>>& intensityList) {
    if (!frameList || !intensityList || frameList->size() != intensityList->size()) return;
    // Built aside, so that one bad entry leaves the old keyframes in place; two empty lists pass
    // and clear them.
    std::vector<Keyframe> list;
    for (std::size_t i = 0; i < frameList->size(); ++i) {
        const Keyframe key{(*frameList)[i], (*intensityList)[i]};
        // The negated test refuses NaN as well. Equal frames pass, and the first frame is held
        // against 0.
        if (key.frame < (list.empty() ? 0 : list.back().frame) || !(key.intensity >= 0)) return;
        list.push_back(key);
    }
    keyframes = std::move(list);
}

void BlinkObjectCustomFrame::SetEnable(bool on) {
    if (!model()) return;
    // Frame 0 at intensity 1 is where head_for(0) measures the first step from, so this goes
    // before that call.
    next_ = {};
    if (on && model()->MaterialHasProperty(ShaderManager::IntensityId) && head_for(0)) {
        return begin();
    }
    set_enabled(false);
    if (!on || elapsed_ > 0) model()->withdraw_value(ShaderManager::IntensityId);
}

bool BlinkObjectCustomFrame::head_for(std::size_t index) {
    if (index >= keyframes.size()) return false;
    const Keyframe from = std::exchange(next_, keyframes[index]);
    curIndex = index;
    curIntensity = from.intensity;
    // Frames 4, 8 with intensities 3, 1 give steps of (3 - 1) / 4 = 0.5, then (1 - 3) / 4 = -0.5.
    // The max avoids a division by 0 between keyframes on the same frame.
    curDeltaIntensity =
        (next_.intensity - from.intensity) / float(std::max(1, next_.frame - from.frame));
    return true;
}

bool BlinkObjectCustomFrame::show_on(ModelData&, Moment time) {
    if (time.now < float(next_.frame)) {
        write(ShaderManager::IntensityId, curIntensity += curDeltaIntensity);
        return true;
    }
    // Writes the keyframe's own value instead of the running sum, so rounding errors end with each
    // stretch.
    write(ShaderManager::IntensityId, next_.intensity);
    return head_for(curIndex + 1);
}

void BlinkObjectCustomFrame::describe(engine::Describe<BlinkObjectCustomFrame>& c) {
    c.base<ModelEffect>().function<&SetCustomeFrameList>("SetCustomeFrameList",
                                                         "frameList, intensityList");
}

// ---- Without a model ----

void Blink2DObject::SetRendereringList(std::vector<engine::Ref<engine::Renderer>> renderers) {
    renderers_ = std::move(renderers);
}

void Blink2DObject::SetArg(float dur, float to) {
    duration = dur;
    toIntensity = to;
}

void Blink2DObject::SetEnable(bool on) {
    if (on && take_materials()) return begin();
    set_enabled(false);
    if (!on) write(1);
}

bool Blink2DObject::take_materials() {
    materials_.clear();
    for (const auto& renderer : renderers_) {
        // One missing renderer stops the whole blink, as does an empty list.
        if (!renderer) return false;
        materials_.emplace_back(renderer->material());
    }
    const engine::Material* const first = materials_.empty() ? nullptr : materials_.front().get();
    return first && first->has_property(ShaderManager::IntensityId);
}

bool Blink2DObject::show(Moment time) {
    write(blink(1, toIntensity, time.before));
    return time.now < duration;
}

void Blink2DObject::write(float intensity) const {
    if (!std::isfinite(intensity)) return;
    for (const auto& material : materials_) {
        if (material) material->set(ShaderManager::IntensityId, intensity);
    }
}

void Blink2DObject::describe(engine::Describe<Blink2DObject>& c) {
    c.base<TimedValue>()
        .stored<&Blink2DObject::renderers_>("renderers")
        .stored<&Blink2DObject::duration>("duration")
        .stored<&Blink2DObject::toIntensity>("toIntensity");
}

}  // namespace client
