// `ModelRef`: how anything holds on to a model.
//
//     const ModelRef held = model;
//     callback.call();                  // scripts may destroy any model, and create others
//     if (held) held->SetScale(2);
//
// Records are used again and again, so a plain `ModelData*` is good only until scripts run. This
// reads as absent from the moment the model is destroyed, whoever has its record by then.
#pragma once

#include <cstdint>
#include <memory>

namespace client {

class ModelData;

class ModelRef {
public:
    ModelRef() = default;
    ModelRef(std::nullptr_t) {}
    ModelRef(ModelData* model);

    ModelData* get() const;
    ModelData* operator->() const { return get(); }
    ModelData& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }

private:
    std::weak_ptr<ModelData> record_;
    ModelData* model_ = nullptr;
    std::uint32_t life_ = 0;
};

}  // namespace client
