/*
 * Writes each scroll-view or picture setting to `ResCommon`'s instance and to `CommonConst` in one
 * chained assignment, so that both copies agree.
 */
#include "core/settings/common_const.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {

void CommonConst::set_LuaUIWebpScale(float scale) {
    UIWebpScale = ResCommon::instance().UIWebpScale = scale;
}

void CommonConst::set_LuaOpenScrollViewTextureAntiAliasing(bool on) {
    OpenScrollViewTextureAntiAliasing = ResCommon::instance().OpenScrollViewTextureAntiAliasing =
        on;
}

}  // namespace client
