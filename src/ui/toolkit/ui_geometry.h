// `UIGeometry`: the quads of one widget, in its own space and once more in its panel's.
//
// A quad is four vertices, clockwise from the bottom left. `verts`, `uvs` and `cols` hold one entry
// for each vertex. The extra channels may be shorter, or empty: what they lack is drawn as zeros.
#pragma once

#include "ui/toolkit/better_list.h"

namespace client {

// The channels of some quads: a widget's, or all that a draw call has.
struct VertexLists {
    BetterListVector3 verts;
    BetterListVector2 uvs;
    BetterListColor32 cols;
    BetterListVector2 uv2s;   // the mesh's second coordinates
    BetterListVector4 uv3s;   // its tangents
    BetterListVector3 norms;  // its normals

    void Clear();    // keeps the buffers
    void Destroy();  // gives them back
};

// Which of the extra channels there are.
struct ExtraChannels {
    bool uv2 = false, uv3 = false, normal = false;

    bool any() const { return uv2 || uv3 || normal; }
    bool operator==(const ExtraChannels&) const = default;
};

class UIGeometry : public VertexLists {
public:
    ExtraChannels extras;  // of the last fill

    bool hasVertices() const { return verts.size > 0; }
    bool hasTransformed() const { return mRtpVerts.size > 0 && mRtpVerts.size == verts.size; }
    const BetterListVector3& transformed() const { return mRtpVerts; }

    void Clear();
    void Destroy();

    void ApplyTransform(const Matrix4x4& widgetToPanel);

    // Appends the transformed quads; nothing when there are none.
    void WriteToBuffers(VertexLists& to, ExtraChannels extras = {}) const;
    // Writes them over as many vertices that the lists already hold, from `first` on.
    void WriteOver(VertexLists& to, int first, ExtraChannels extras) const;

private:
    BetterListVector3 mRtpVerts;
};

}  // namespace client
