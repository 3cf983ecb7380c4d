/*
 * Passes settings of CommonConst on to the loader and the decoder that hold them, so no second
 * copy is kept here.
 */
#include "core/common_const.h"
#include "resources/tex_decoder.h"
#include "resources/www_loader.h"

namespace client {

bool CommonConst::PrintLoaderURL() { return WWWLoader::printLoadUrl; }
void CommonConst::set_PrintLoaderURL(bool on) { WWWLoader::printLoadUrl = on; }

void CommonConst::SetDecodeTextureThreadCount(int count) {
    TexDecoder::Instance().SetDecodeTextureThreadCount(count);
}

}  // namespace client
