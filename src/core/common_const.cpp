#include "core/common_const.h"

#include "core/vlog.h"

namespace client {

void CommonConst::initLayers(int (*layer_number)(std::string_view name)) {
    if (DefaultLayer >= 0) return;
    VLog::Log("initLayers ... ");
    const struct {
        int& layer;
        std::string_view name;
    } layers[] = {
        {DefaultLayer, "Default"},
        {UILayer, "UI"},
        {UIUpLayer, "UI_UP"},
        {UIDownLayer, "UI_DOWN"},
        {UIUp2Layer, "UI_UP_2"},
        {UIDown2Layer, "UI_DOWN_2"},
        {TerrainLayer, "Terrain"},
        {UserLayer, "Player"},
        {PlayerLayer, "Player"},
        {AvatarLayer, "Avatar"},
        {EffectLayer, "Effect"},
        {AttachEffectLayer, "AttachEffect"},
        {SceneEffectLayer, "SceneEffect"},
        {AirWallLayer, "AirWall"},
        {UI3DLayer, "UI_3D"},
        {ShadowOnlyLayer, "Shadow_Only"},
        {WaterLayer, "Water"},
    };
    for (const auto& [layer, name] : layers) layer = layer_number(name);
}

int CommonConst::GetExtendRenderQueue() {
    extendRenderQueue = extendRenderQueue >= 200 ? 0 : extendRenderQueue + 1;
    return extendRenderQueue;
}

}  // namespace client
