/*
 * Keeps rows or a texture, and takes a fresh stamp from one shared counter when the content
 * changes.
 */
#include "engine/graphics/shading/shader_value.h"

#include <algorithm>
#include <atomic>

namespace engine {

std::uint64_t ShaderValue::next_stamp() {
    static std::atomic<std::uint64_t> last{0};
    return last.fetch_add(1, std::memory_order_relaxed) + 1;
}

void ShaderValue::assign(std::span<const Vector4> rows) {
    // Unset values already read as one zero row, so without the stamp test a first zero would stay
    // unset.
    if (stamp_ != 0 && !is_texture_ && std::ranges::equal(rows, this->rows())) return;
    if (rows.size() <= std::size(few_)) {
        std::ranges::copy(rows, few_);
        count_ = std::uint8_t(rows.size());
        // `rows()` chooses by whether this is empty.
        many_.clear();
    } else {
        many_.assign(rows.begin(), rows.end());
    }
    texture_ = nullptr;
    is_texture_ = false;
    stamp_ = next_stamp();
}

void ShaderValue::assign(Texture* texture) {
    if (is_texture_ && texture_ == Ref<Texture>(texture)) return;
    many_.clear();
    texture_ = texture;
    is_texture_ = true;
    stamp_ = next_stamp();
}

}  // namespace engine
