#include "ui/toolkit/ui_geometry.h"

namespace client {
namespace {

template <typename T>
void append_padded(BetterList<T>& to, const BetterList<T>& from, int count) {
    const int there = std::min(from.size, count);
    std::fill_n(std::copy_n(from.begin(), there, to.Append(count)), count - there, T(0));
}

}  // namespace

void VertexLists::Clear() {
    verts.size = uvs.size = cols.size = uv2s.size = uv3s.size = norms.size = 0;
}

void VertexLists::Destroy() {
    verts.Release();
    uvs.Release();
    cols.Release();
    uv2s.Release();
    uv3s.Release();
    norms.Release();
}

void UIGeometry::Clear() {
    VertexLists::Clear();
    mRtpVerts.Clear();
}

void UIGeometry::Destroy() {
    VertexLists::Destroy();
    mRtpVerts.Release();
}

void UIGeometry::ApplyTransform(const Matrix4x4& widgetToPanel) {
    mRtpVerts.AddRangeWithMatrix(verts, widgetToPanel);
}

void UIGeometry::WriteToBuffers(VertexLists& to, ExtraChannels extras) const {
    const int count = mRtpVerts.size;
    if (count == 0) return;
    to.verts.AddRange(mRtpVerts);
    to.uvs.AddRange(uvs);
    to.cols.AddRange(cols);
    if (extras.uv2) append_padded(to.uv2s, uv2s, count);
    if (extras.uv3) append_padded(to.uv3s, uv3s, count);
    if (extras.normal) append_padded(to.norms, norms, count);
}

}  // namespace client
