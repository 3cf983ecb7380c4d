/*
 * A reference holds only while its record exists, is alive and has the same `lives_` as when it
 * was taken.
 */
#include "model/model_ref.h"

#include "model/model_data.h"

namespace client {

ModelRef::ModelRef(ModelData* model) {
    if (!model || !model->alive()) return;
    record_ = model->weak_from_this();
    model_ = model;
    life_ = model->lives_;
}

ModelData* ModelRef::get() const {
    // `expired` has to come first: `model_` is a plain pointer, to be read only while the record
    // exists.
    return !record_.expired() && model_->alive() && model_->lives_ == life_ ? model_ : nullptr;
}

}  // namespace client
