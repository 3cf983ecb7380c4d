// `ShaderValue`: the value of one shader property, either numbers in rows of four or a texture.
//
// Every change gives it a new stamp; values with equal stamps are equal, wherever they were copied
// to. So whoever hands values on remembers stamps, and compares nothing else.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/graphics/shading/property.h"
#include "engine/graphics/textures/texture.h"

namespace engine {

class ShaderValue {
public:
    ShaderValue() = default;
    explicit ShaderValue(Vector4 row) { assign({&row, 1}); }

    std::uint64_t stamp() const { return stamp_; }  // 0: never set
    bool is_texture() const { return is_texture_; }

    std::span<const Vector4> rows() const {
        return many_.empty() ? std::span(few_, count_) : std::span<const Vector4>(many_);
    }
    Texture* texture() const { return texture_.get(); }
    AnyRef& texture_ref() { return texture_; }

    void assign(std::span<const Vector4> rows);
    void assign(Texture* texture);

    static std::uint64_t next_stamp();

private:
    std::uint64_t stamp_ = 0;
    bool is_texture_ = false;
    std::uint8_t count_ = 1;
    Vector4 few_[4]{};
    std::vector<Vector4> many_;  // in place of those, when there are more
    Ref<Texture> texture_;
};

// The setters that materials, property blocks and global values share. `Self` has `put` for rows
// and for textures. Colours are stored as their four numbers, whole numbers as floats.
template <typename Self>
class SetsValues {
public:
    void set(Property property, float value) { set(property, Vector4(value, 0, 0, 0)); }
    void set(Property property, const Vector4& value) { self().put(property, {&value, 1}); }
    void set(Property property, const Color& value) {
        set(property, Vector4(value.r, value.g, value.b, value.a));
    }
    void set(Property property, const Matrix4x4& value) { self().put(property, {&value[0], 4}); }
    void set(Property property, std::span<const Vector4> values) { self().put(property, values); }
    void set(Property property, Texture* texture) { self().put(property, texture); }

private:
    Self& self() { return static_cast<Self&>(*this); }
};

// Adds the getters: `get<Color>("_Color")`. `Self` has `find`, null for what isn't set; its getters
// then give zero.
template <typename Self>
class HasValues : public SetsValues<Self> {
public:
    template <typename T>
    T get(Property property) const {
        const ShaderValue* value = static_cast<const Self&>(*this).find(property);
        if constexpr (std::is_same_v<T, Texture*>) {
            return value ? value->texture() : nullptr;
        } else if constexpr (std::is_same_v<T, std::vector<Vector4>>) {
            return value ? T(value->rows().begin(), value->rows().end()) : T();
        } else if constexpr (std::is_same_v<T, Matrix4x4>) {
            if (!value || value->rows().size() < 4) return Matrix4x4(0);
            const auto rows = value->rows();
            return {rows[0], rows[1], rows[2], rows[3]};
        } else {
            const auto rows = value ? value->rows() : std::span<const Vector4>();
            const Vector4 row = rows.empty() ? Vector4(0) : rows[0];
            if constexpr (std::is_same_v<T, Vector4>) {
                return row;
            } else if constexpr (std::is_same_v<T, Color>) {
                return {row.x, row.y, row.z, row.w};
            } else {
                return number_cast<T>(row.x);
            }
        }
    }
};

}  // namespace engine
