// Describes the setters and getters of `HasValues` for scripts.
#pragma once

#include "engine/graphics/shading/convert_property.h"
#include "engine/graphics/shading/shader_value.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"

namespace engine {

// Adds one script function for each kind of value to the description of T, so that classes with
// such values needn't repeat the list. T has to offer set(property, value) for the types below and
// a get<type>(property) to match; Material calls this from its own describe. The names carry the
// type because a getter has nothing but the property to go by. Each lambda fixes one C++ type, and
// the conversion of arguments and results follows from its signature.
template <typename T>
void describe_values(Describe<T>& c) {
    // The type of c depends on T, so the word template is needed before function; without it the <
    // would be read as a comparison. SetInt stores a float, which holds whole numbers exactly only
    // up to 16777216.
    c.template function<[](T& t, Property p, float v) { t.set(p, v); }>("SetFloat",
                                                                        "property, value")
        .template function<[](T& t, Property p, int v) { t.set(p, float(v)); }>("SetInt",
                                                                                "property, value")
        .template function<[](T& t, Property p, Vector4 v) { t.set(p, v); }>("SetVector",
                                                                             "property, value")
        .template function<[](T& t, Property p, Color v) { t.set(p, v); }>("SetColor",
                                                                           "property, value")
        .template function<[](T& t, Property p, const Matrix4x4& v) { t.set(p, v); }>(
            "SetMatrix", "property, value")
        .template function<[](T& t, Property p, Texture* v) { t.set(p, v); }>("SetTexture",
                                                                              "property, value")
        .template function<[](T& t, Property p) { return t.template get<float>(p); }>("GetFloat",
                                                                                      "property")
        .template function<[](T& t, Property p) { return t.template get<int>(p); }>("GetInt",
                                                                                    "property")
        .template function<[](T& t, Property p) { return t.template get<Vector4>(p); }>("GetVector",
                                                                                        "property")
        .template function<[](T& t, Property p) { return t.template get<Color>(p); }>("GetColor",
                                                                                      "property")
        .template function<[](T& t, Property p) { return t.template get<Matrix4x4>(p); }>(
            "GetMatrix", "property")
        .template function<[](T& t, Property p) { return t.template get<Texture*>(p); }>(
            "GetTexture", "property");
}

}  // namespace engine
