// The engine's types that all of the toolkit speaks in, under their short names.
#pragma once

#include <array>
#include <functional>

#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {
template <typename T>
class Describe;
class Camera;
class Material;
class SceneObject;
class Shader;
class Texture;
class Transform;
}  // namespace engine

namespace client {

using engine::Bounds, engine::Color, engine::Color32, engine::Matrix4x4, engine::Quaternion,
    engine::Rect, engine::Vector2, engine::Vector3, engine::Vector4;
using engine::Camera, engine::Material, engine::Ref, engine::SceneObject, engine::Shader,
    engine::Texture, engine::Transform;

using Corners = std::array<Vector3, 4>;  // bottom left, top left, top right, bottom right
using Sides = std::array<Vector3, 4>;    // the middles of the left, top, right and bottom side

using voidDelegate = std::function<void()>;

}  // namespace client
