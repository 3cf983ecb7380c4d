// Describes the setters and getters of `HasValues` for scripts.
#pragma once

#include "engine/graphics/shading/convert_property.h"
#include "engine/graphics/shading/shader_value.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"

namespace engine {

template <typename T>
void describe_values(Describe<T>& c) {
    c.template function<[](T& t, Property p, float v) { t.set(p, v); }>("SetFloat")
        .template function<[](T& t, Property p, int v) { t.set(p, float(v)); }>("SetInt")
        .template function<[](T& t, Property p, Vector4 v) { t.set(p, v); }>("SetVector")
        .template function<[](T& t, Property p, Color v) { t.set(p, v); }>("SetColor")
        .template function<[](T& t, Property p, const Matrix4x4& v) { t.set(p, v); }>("SetMatrix")
        .template function<[](T& t, Property p, Texture* v) { t.set(p, v); }>("SetTexture")
        .template function<[](T& t, Property p) { return t.template get<float>(p); }>("GetFloat")
        .template function<[](T& t, Property p) { return t.template get<int>(p); }>("GetInt")
        .template function<[](T& t, Property p) { return t.template get<Vector4>(p); }>("GetVector")
        .template function<[](T& t, Property p) { return t.template get<Color>(p); }>("GetColor")
        .template function<[](T& t, Property p) { return t.template get<Matrix4x4>(p); }>(
            "GetMatrix")
        .template function<[](T& t, Property p) { return t.template get<Texture*>(p); }>(
            "GetTexture");
}

}  // namespace engine
