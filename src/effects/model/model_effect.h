// `ModelEffect`: the base of timed effects on a model's own object. The model adds one on first
// use and starts it (`switches.cpp`); it reaches the materials only through the model.
//
// A run whose model is gone, or has another object by now, ends at its next step, and calls nobody.
// What it shows is on top of the look that scripts have given the model, which returns afterwards.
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

    // Copies of the model's materials, which show in their place. They take what is written into
    // them with `paint`. False when the model has none to copy.
    bool take_cover();
    void drop_cover();
    template <typename Value>
    void paint(engine::Property property, Value value) const {
        for (const auto& material : cover_) {
            if (material) material->set(property, number(value));
        }
    }

    void dismantle() override;

    static float number(float value);
    static Color number(Color value);
    static void set_alpha(engine::Material& material, engine::Property color, float alpha);

    ModelRef mModel;
    Materials cover_;

private:
    bool show(Moment time) final;
};

}  // namespace client
