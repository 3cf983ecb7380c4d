// `VMeshProjector`: the box that a decal is cut with (`mesh_tree_search.h`). It reaches along its
// object's forward direction.
#pragma once

#include "effects/shadow/clip_planes.h"
#include "engine/scene/component.h"

namespace client {

class VMeshProjector : public engine::Component {
public:
    float nearClipPlane() const { return m_nearClipPlane; }
    float farClipPlane() const { return m_farClipPlane; }
    void SetNearClipPlane(float distance) { m_nearClipPlane = distance; }
    void SetFarClipPlane(float distance) { m_farClipPlane = distance; }
    float orthographicSize = 2;  // half the box's height
    float aspectRatio = 1;       // its width by its height
    float fieldOfView = 30;      // only kept

    engine::Vector3 position() const;
    engine::Vector3 direction() const;
    engine::Quaternion rotation() const;

    // Its width and height cut; its depth only culls.
    void GetClipPlanes(ClipPlanes& planes) const;

    // From the world into the box, which goes from 0 to 1: x and y are the decal's coordinates.
    engine::Matrix4x4 uvProjectionMatrix() const;

    static void describe(engine::Describe<VMeshProjector>& c);

private:
    float m_nearClipPlane = 0.1f, m_farClipPlane = 50;
};

}  // namespace client
