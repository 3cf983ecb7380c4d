// What a tool that paints grass keeps in a map. The game reads none of it: it draws `GrassData`.
#pragma once

#include <string>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace client {

// One painted blade.
struct GrassNode {
    enum class ShowLevel : int { Low, Mid, Hight };

    engine::Matrix4x4 matrix{1};  // its scale's height is multiplied by `height`
    engine::Color topColor, buttomColor;
    engine::Vector3 position{0};
    float height = 1;
    ShowLevel showLevel = ShowLevel::Hight;

    static void describe(engine::Describe<GrassNode>& c);
};

class GrassPaintGroup : public engine::Component {
public:
    engine::Vector3 mCenter{0};
    float mRadius = 0;
    int mGroupID = 0, mGrassCount = 0;
    std::string mGrassPath;
    int mGrassPrefabID = -1;
    engine::Color mColorNormal{0.4f, 0.7f, 0.2f, 0.2f}, mColorSelect{0.1f, 1, 0.2f, 0.5f};
    bool mSelected = false, mShowBounds = false;

    static void describe(engine::Describe<GrassPaintGroup>& c);
};

}  // namespace client
