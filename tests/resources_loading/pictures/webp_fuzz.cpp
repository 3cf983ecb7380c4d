// Any bytes as a WebP picture: it becomes a texture in its own size and a smaller one, with 16 bits
// for a pixel and with more.

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "resources/pictures/webp_convert.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace client;
    VLog::m_record_level = -1;
    for (const float scale : {1.0f, 0.3f}) {
        CommonConst::UIWebpScale = scale;
        for (const bool use_16_bits : {false, true}) {
            destroy_now(WebPConvert::ConvertTextureImmediately(
                {data, size}, TextureCategory::UITexture, use_16_bits, false));
        }
    }
    engine::Objects::end_frame();
    return 0;
}
