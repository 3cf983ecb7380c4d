// `ModelEffects`: the effects of one model, as far as the model knows them. They belong to a higher
// folder, which puts its own into `ModelData::effects` when a model gets its first effect.
//
// They are destroyed when the record is reset. Any of these calls may run scripts, and those may
// destroy the model: the record and its effects then stay in memory until the call has returned.
#pragma once

namespace client {

class ModelEffects {
public:
    virtual ~ModelEffects() = default;

    // In every frame from the model's first object on, before it turns and animates.
    virtual void update() = 0;
    virtual void animation_changed() = 0;
    // The model has another object. The old one ends with this frame, and so does all that is on it
    // or hangs on its bones.
    virtual void object_changed() = 0;
    virtual void hide(bool hidden) = 0;
    // Once. The model reads as absent already, but still has its object, which ends with the
    // frame.
    virtual void end() = 0;
};

}  // namespace client
