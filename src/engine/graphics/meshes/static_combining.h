// Makes things that stand still cheap to draw: their meshes become pieces of a few large ones.
//
//     combine_static(*village);
//
// It takes the active mesh renderers of the object and of all below it. Each stays what it was:
// it is culled and switched by itself, and shows the same faces with its own materials. But its
// filter now has a mesh named "Combined Mesh…", in the world's space and unreadable, of which it
// draws its own piece; and those that are seen and lie side by side there with one material are one
// draw. One that is moved or copied afterwards, or has a property block, is a draw of its own.
//
// Meshes that are unreadable, have bones or are combined already are left alone.
#pragma once

#include <string_view>

namespace engine {

class SceneObject;

inline constexpr std::string_view kCombinedMeshName = "Combined Mesh";  // how their names begin

void combine_static(const SceneObject& root);

}  // namespace engine
