// `RecordPool<T>`: a pool of records that scripts may hold longer than the pool does.
#pragma once

#include <memory>

#include "core/pools/object_pool.h"

namespace client {

template <typename T>
class RecordPool : public ObjectPool<T, std::shared_ptr<T>> {
public:
    RecordPool(int minNum, int shrinkPoint) { this->Initialize(minNum, shrinkPoint); }

    std::shared_ptr<T> rent() {
        T* const record = this->RentObject();
        return record ? record->shared_from_this() : nullptr;
    }
    int in_use() const { return this->TotalObjCount() - this->IdleObjCount(); }

private:
    std::shared_ptr<T> make() final { return std::make_shared<T>(); }
};

}  // namespace client
