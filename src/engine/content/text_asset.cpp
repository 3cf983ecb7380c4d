/*
 * Describes an asset's bytes to content and scripts, raw and as text.
 */
#include "engine/content/text_asset.h"

#include "engine/object/describe.h"

namespace engine {

void TextAsset::describe(Describe<TextAsset>& c) {
    c.base<Asset>().property<&TextAsset::text>("text").property<&TextAsset::bytes>("bytes");
}

}  // namespace engine
