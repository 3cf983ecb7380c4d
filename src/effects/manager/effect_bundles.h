// `EffectBundles`: the open bundles of one effect, on their way to becoming its template. Their
// names tell what they hold:
//
//     NAME_prefab    the effect's objects
//     NAME_mat       a material, and as the text "NAME_info" its textures' names by property
//     NAME_png       the WebP text "NAME"
//     NAME_jpg       an ordinary texture
//
// An effect that is loaded directly has its textures in place, and no use for maps and WebP.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "resources/loading/www_loader_batch.h"

namespace engine {
class Material;
}

namespace client {

struct TexDecoderResult;

class EffectBundles {
public:
    using PropertyMap = std::map<std::string, std::string>;

    // The batch has the main bundle first, then one for each of `dependencies`.
    EffectBundles(WWWLoaderBatch batch, std::vector<std::string> dependencies, bool direct);

    // One frame's share of loading the materials and giving them their textures; true once all is
    // done. Large pictures are left with the decoder under the batch's name, not yet started.
    bool prepare_some();

    engine::SceneObject* Instantiate() const;

    // None, with a logged error that names the file, when the text is no such map.
    static std::optional<PropertyMap> read_property_map(std::string_view json,
                                                        std::string_view file);

    static void HandleFxTextureCallBack(const TexDecoderResult& result);

private:
    struct Look {
        engine::Ref<engine::Material> material;
        std::optional<PropertyMap> textures;
    };

    // Each tells whether it was work that counts.
    bool take_dependency(const WWWLoader& loader, const std::string& tag);
    bool DecodeTextureFromWebp(const Look& look) const;

    void take_material(const WWWLoader& loader, const std::string& tag, std::string resName);
    void decode(engine::Material& material, const std::string& property,
                const std::string& texName) const;

    WWWLoaderBatch batch_;
    std::vector<std::string> dependencies_;
    bool direct_;
    std::size_t taken_ = 0;
    std::map<std::string, Look> looks_;  // those that still wait for their textures
    std::map<std::string, const WWWLoader*> webp_loaders_;
};

}  // namespace client
