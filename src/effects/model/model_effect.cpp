/*
 * Ties a timed effect to the model whose object it sits on. Each access asks model() first, so a
 * run that has lost its model writes nothing and ends. Values go either into the model's property
 * block or, through a cover, into copies of its materials.
 */
#include "effects/model/model_effect.h"

#include <cmath>

#include "engine/finite.h"
#include "engine/math.h"
#include "engine/object/describe.h"
#include "model/model_data.h"

namespace client {

// A model that has since received another instance object counts as gone.
ModelData* ModelEffect::model() const {
    ModelData* const model = mModel.get();
    return model && model->GetInstanceObj() == &object() ? model : nullptr;
}

bool ModelEffect::show(Moment time) {
    if (ModelData* const on = model()) return show_on(*on, time);
    drop_callback();
    return false;
}

void ModelEffect::write(engine::Property property, float value) const {
    if (ModelData* const on = model()) {
        on->GetRenderPropertyBlock().set(property, number(value));
        on->SetRenderPropertyBlock();
    }
}

void ModelEffect::write(engine::Property property, Color value) const {
    if (ModelData* const on = model()) {
        on->GetRenderPropertyBlock().set(property, number(value));
        on->SetRenderPropertyBlock();
    }
}

bool ModelEffect::take_cover() {
    // The previous cover goes first, so that an effect holds one cover at most.
    drop_cover();
    if (ModelData* const on = model()) cover_ = on->cover_materials();
    return !cover_.empty();
}

void ModelEffect::drop_cover() {
    // Emptied even if the model is gone and there is nothing to uncover.
    const Materials cover = std::exchange(cover_, {});
    if (ModelData* const on = model()) on->uncover_materials(cover);
}

void ModelEffect::dismantle() {
    drop_cover();
    TimedValue::dismantle();
}

float ModelEffect::number(float value) { return engine::finite_or_zero(value); }

engine::Color ModelEffect::number(Color value) {
    return {number(value.r), number(value.g), number(value.b), number(value.a)};
}

// Changes only the alpha and keeps the colour; an alpha of 1.3 is stored as 1.
void ModelEffect::set_alpha(engine::Material& material, engine::Property color, float alpha) {
    Color value = material.get<Color>(color);
    value.a = engine::clamp01(alpha);
    material.set(color, value);
}

void ModelEffect::describe(engine::Describe<ModelEffect>& c) { c.base<TimedValue>(); }

}  // namespace client
