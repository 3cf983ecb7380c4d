/*
 * Keeps a widget's quads in two spaces and copies the panel-space ones into the lists of a draw
 * call. `ApplyTransform` has to come before either write, because both take their vertex count
 * from `mRtpVerts`. `WriteToBuffers` grows the target lists, while `WriteOver` replaces a range
 * that is already there. The extra channels pass through `copy_padded`, so that one index means
 * the same vertex in each list that is filled.
 */
#include "ui/toolkit/ui_geometry.h"

#include "engine/reset.h"

namespace client {
namespace {

// `BetterList` keeps its pool settings per element type, hence one entry for each type.
template <typename T>
engine::Reset reset_of() {
    using List = BetterList<T>;
    return engine::Reset{List::UsePool, List::timeOut, [] { List::ClearPool(); }};
}
const engine::Reset resets[]{reset_of<int>(), reset_of<Vector2>(), reset_of<Vector3>(),
                             reset_of<Color32>()};

// Writes exactly `count` entries: with 3 in the list and a count of 4, three are copied and one
// zero follows; entries beyond `count` are left out.
template <typename T>
void copy_padded(const BetterList<T>& from, int count, T* to) {
    const int there = std::min(from.size, count);
    std::fill_n(std::copy_n(from.begin(), there, to), count - there, T());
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
    if (extras.uv2) copy_padded(uv2s, count, to.uv2s.Append(count));
    if (extras.uv3) copy_padded(uv3s, count, to.uv3s.Append(count));
    if (extras.normal) copy_padded(norms, count, to.norms.Append(count));
}

void UIGeometry::WriteOver(VertexLists& to, int first, ExtraChannels extras) const {
    const int count = mRtpVerts.size;
    copy_padded(mRtpVerts, count, &to.verts[first]);
    copy_padded(uvs, count, &to.uvs[first]);
    copy_padded(cols, count, &to.cols[first]);
    if (extras.uv2) copy_padded(uv2s, count, &to.uv2s[first]);
    if (extras.uv3) copy_padded(uv3s, count, &to.uv3s[first]);
    if (extras.normal) copy_padded(norms, count, &to.norms[first]);
}

}  // namespace client
