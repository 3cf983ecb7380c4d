// `UILine`: a line from point to point, each straight piece drawn with the whole of its sprite.
// The pieces aren't joined at the bends. A new line has the points (0, 0, 0) and (1, 1, 1).
#pragma once

#include <vector>

#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {

class UILine : public UISprite {
public:
    void Add(Vector3 point);  // in the widget's own space
    void ClearPos();

    // These two show only when something else has the line filled anew.
    void Remove(int index);
    void set_lineWidth(int width);
    int lineWidth() const { return mLineWidth; }

    static UILine* Create(SceneObject* parent);

    static void describe(engine::Describe<UILine>& c);

protected:
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;

private:
    std::vector<Vector3> posList{Vector3(0), Vector3(1)};
    int mLineWidth = 1;
};

}  // namespace client
