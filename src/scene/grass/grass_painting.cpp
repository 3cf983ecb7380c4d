/*
 * Ties the fields of painted blades and paint groups to the names under which they are stored. The
 * strings repeat the members' spelling, `buttomColor` included.
 */
#include "scene/grass/grass_painting.h"

#include "engine/object/describe.h"

namespace client {

// Renaming a member is harmless to stored maps as long as its string stays the same; changing the
// string cuts it off from what was stored under the old one.
void GrassNode::describe(engine::Describe<GrassNode>& c) {
    c.stored<&GrassNode::matrix>("matrix")
        .stored<&GrassNode::topColor>("topColor")
        .stored<&GrassNode::buttomColor>("buttomColor")
        .stored<&GrassNode::position>("position")
        .stored<&GrassNode::height>("height")
        .stored<&GrassNode::showLevel>("showLevel");
}

void GrassPaintGroup::describe(engine::Describe<GrassPaintGroup>& c) {
    c.base<Component>()
        .stored<&GrassPaintGroup::mCenter>("mCenter")
        .stored<&GrassPaintGroup::mRadius>("mRadius")
        .stored<&GrassPaintGroup::mGroupID>("mGroupID")
        .stored<&GrassPaintGroup::mGrassCount>("mGrassCount")
        .stored<&GrassPaintGroup::mGrassPath>("mGrassPath")
        .stored<&GrassPaintGroup::mGrassPrefabID>("mGrassPrefabID")
        .stored<&GrassPaintGroup::mColorNormal>("mColorNormal")
        .stored<&GrassPaintGroup::mColorSelect>("mColorSelect")
        .stored<&GrassPaintGroup::mSelected>("mSelected")
        .stored<&GrassPaintGroup::mShowBounds>("mShowBounds");
}

}  // namespace client
