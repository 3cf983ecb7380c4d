/*
 * Turns a list of points into one textured quad per pair of neighbours. Add and ClearPos mark the
 * widget as changed, and the next OnFill builds all the quads anew from the whole list, with the
 * UVs that find_uvs gets from the base sprite.
 */
#include "ui/toolkit/sprites/ui_line.h"

#include "engine/object/describe.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void UILine::Add(Vector3 point) {
    posList.push_back(point);
    set_changed();
}

void UILine::ClearPos() {
    posList.clear();
    set_changed();
}

void UILine::Remove(int index) {
    if (index >= 0 && index < std::ssize(posList)) posList.erase(posList.begin() + index);
}

void UILine::set_lineWidth(int width) {
    if (std::exchange(mLineWidth, width) != width) set_dirty(true);
}

void UILine::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) {
    // Without a texture or sprite, or with fewer than two points, nothing is appended.
    if (Rect inner; !find_uvs(mOuterUV, inner) || posList.size() < 2) return;
    const auto corner_uvs = quad_over({}, drawingUVs()).uvs;
    // Three points make two pieces and so 8 vertices. The loop must write exactly this many, as
    // the room is appended beforehand.
    const int count = 4 * static_cast<int>(posList.size() - 1);
    Vector3* position = verts.Append(count);
    Vector2* uv = uvs.Append(count);
    std::fill_n(cols.Append(count), count, drawingColor());
    for (std::size_t i = 1; i < posList.size(); ++i) {
        const Vector3 from = posList[i - 1], to = posList[i];
        const float length = glm::distance(from, to);
        // Two points in the same place would divide by zero; their quad shrinks to a point instead
        // and still fills its four places.
        const Vector3 along = length > 1e-5f ? (to - from) / length : Vector3(0);
        // For a piece running along +x with width 4 this is (0, -2, 0), so the corners go bottom
        // left, top left, top right, bottom right.
        const Vector3 right = Vector3(along.y, -along.x, 0) * (float(mLineWidth) * 0.5f);
        for (const Vector3 corner : {from + right, from - right, to - right, to + right}) {
            *position++ = corner;
        }
        uv = std::ranges::copy(corner_uvs, uv).out;
    }
}

UILine* UILine::Create(SceneObject* parent) { return WDGTTools::AddChild<UILine>(parent); }

void UILine::describe(engine::Describe<UILine>& c) {
    c.base<UISprite>()
        .stored<&UILine::posList>("posList")
        .stored<&UILine::mLineWidth>("mLineWidth")
        .property<&UILine::lineWidth, &UILine::set_lineWidth>("lineWidth")
        .function<&UILine::Add>("Add", "point")
        .function<&UILine::Remove>("Remove", "index")
        .function<&UILine::ClearPos>("ClearPos")
        .function<&UILine::Create>("Create", "parent");
}

}  // namespace client
