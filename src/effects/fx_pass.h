// `FxPass<T>`: a walk over effect records, during which scripts may end any of them, or use one
// again for something else. Those are left out. It is kept for its memory.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace client {

template <typename T>
class FxPass {
public:
    template <typename Records, typename Visit>
    void over(const Records& records, Visit visit) {
        auto due = std::move(due_);
        for (const std::shared_ptr<T>& record : records) due.emplace_back(record, record->use());
        for (const auto& [record, use] : due) {
            if (record->use() == use) visit(*record);
        }
        due.clear();
        due_ = std::move(due);
    }

private:
    std::vector<std::pair<std::shared_ptr<T>, std::uint32_t>> due_;
};

}  // namespace client
