/*
 * Passes settings of CommonConst on to the classes that keep them, WWWLoader and TexDecoder, so
 * nothing is stored here.
 */
#include "core/settings/common_const.h"
#include "resources/loading/www_loader.h"
#include "resources/pictures/tex_decoder.h"

namespace client {

bool CommonConst::PrintLoaderURL() { return WWWLoader::printLoadUrl; }
void CommonConst::set_PrintLoaderURL(bool on) { WWWLoader::printLoadUrl = on; }

void CommonConst::SetDecodeTextureThreadCount(int count) {
    TexDecoder::Instance().SetDecodeTextureThreadCount(count);
}

}  // namespace client
