/*
 * Turns RGB24 off for WebP conversion where the graphics API is Metal.
 */
#include "render/quality/hard_ware_quality.h"
#include "resources/pictures/webp_convert.h"

namespace client {

bool WebPConvert::UseRGB24() { return !HardWareQuality::IsMetalGraphicAPI(); }

}  // namespace client
