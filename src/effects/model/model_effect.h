// `ModelEffect`: the base of timed effects on a model's own object. The model adds one on first
// use and starts it (`switches.cpp`); it reaches the materials only through the model.
//
// A run whose model is gone, or has another object by now, ends at its next step, and calls nobody.
#pragma once

#include "effects/timed_value.h"
#include "engine/graphics/shading/material.h"
#include "model/model_ref.h"

namespace client {

class ModelEffect : public TimedValue {
public:
    static void describe(engine::Describe<ModelEffect>& c);

protected:
    using Color = engine::Color;
    using Materials = std::vector<engine::Ref<engine::Material>>;
    using TimedValue::TimedValue;

    ModelData* model() const;

    virtual bool show_on(ModelData& model, Moment time) = 0;

    // Into the model's property block. What is no number goes in as 0.
    void write(engine::Property property, float value) const;
    void write(engine::Property property, Color value) const;

    static float number(float value);
    static Color number(Color value);
    static void set_alpha(engine::Material& material, engine::Property color, float alpha);

    ModelRef mModel;

private:
    bool show(Moment time) final;
};

}  // namespace client
