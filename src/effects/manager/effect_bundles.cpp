/*
 * Turns the loaded bundles of one effect into materials with textures, a few pieces per call, so
 * that its object can be instantiated. The first walk in prepare_some goes over the dependencies
 * and fills looks_ with materials and webp_loaders_ with the sources of WebP texts. Only then do
 * the materials get their textures, since a property map may name any of those sources. Small
 * pictures are converted on the spot; large ones go to TexDecoder and come back through
 * HandleFxTextureCallBack. The texture cache of FxManager saves decoding a picture again.
 */
#include "effects/manager/effect_bundles.h"

#include "core/data/json_helper.h"
#include "core/files/file_name.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "effects/manager/fx_manager.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/textures/texture_2d.h"
#include "resources/pictures/tex_decoder.h"

namespace client {
namespace {

constexpr int kPerFrame = 3;

// Cuts the part out wherever it stands, not only at the end. The search goes on from the cut, so
// text that a cut joins together stays: taking "_mat" from "_m_matat" leaves "_mat".
std::string without(std::string text, std::string_view part) {
    for (auto at = text.find(part); at != std::string::npos; at = text.find(part, at)) {
        text.erase(at, part.size());
    }
    return text;
}

std::optional<Bytes> take_text(const WWWLoader& loader, const std::string& name) {
    auto* const text = loader.Load<engine::TextAsset>(name);
    if (!text) return std::nullopt;
    Bytes bytes = text->bytes();
    engine::destroy_now(text);
    return bytes;
}

std::optional<WebpInfo> texture_info(const Bytes& file) {
    try {
        return WebPConvert::GetTextureInfo(file, TextureCategory::FxTexture);
    } catch (const WebpError&) {
        return std::nullopt;
    }
}

bool IsTextureNeedDecodeInThread(int width, int height) {
    // The longer side decides, and one that equals the threshold is still converted at once.
    return std::max(width, height) > CommonConst::TextureDecodeInThreadSizeThreshold;
}

}  // namespace

EffectBundles::EffectBundles(WWWLoaderBatch batch, std::vector<std::string> dependencies,
                             bool direct)
    : batch_(std::move(batch)), dependencies_(std::move(dependencies)), direct_(direct) {}

// Each loop has its own count, so a call that ends the first with two pieces may still do three of
// the second. The third piece returns false even when it was the last; the next call then finds
// nothing left and returns true.
bool EffectBundles::prepare_some() {
    for (int work = 0; taken_ < dependencies_.size();) {
        const std::string& path = dependencies_[taken_++];
        // By now taken_ has moved on by one, which skips the main bundle at place 0: dependency 0
        // goes with loader 1, dependency 1 with loader 2.
        work +=
            take_dependency(*batch_.dependentLoaderQueue()[taken_], std::string(file_name(path)));
        if (work == kPerFrame) return false;
    }
    for (int work = 0; !direct_ && !looks_.empty();) {
        // The look leaves the map before its textures are handled, so it gets one try, even when a
        // texture fails.
        work += DecodeTextureFromWebp(looks_.extract(looks_.begin()).mapped());
        if (work == kPerFrame) return false;
    }
    return true;
}

engine::SceneObject* EffectBundles::Instantiate() const {
    return batch_.dependentLoaderQueue()[0]->Instantiate();
}

bool EffectBundles::take_dependency(const WWWLoader& loader, const std::string& tag) {
    const engine::Bundle* const bundle = loader.assetBundle();
    const auto assets = bundle ? bundle->asset_names() : std::vector<std::string>();
    if (assets.empty()) return false;
    const std::string& first = assets.front();
    const std::string resName =
        direct_ ? tag : engine::short_name(first, engine::AssetKinds::of_file(first).suffix);

    if (tag.ends_with("_mat")) {
        take_material(loader, tag, without(resName, "_mat"));
        return true;
    }
    // Only noted for the second walk, and not counted as work. The pointer is borrowed from
    // batch_, whose loaders must last as long as this map is used.
    if (tag.ends_with("_png")) webp_loaders_[tag.substr(0, tag.size() - 4)] = &loader;
    FxManager& effects = FxManager::Instance();
    if (!tag.ends_with("_jpg") || effects.TryGetCacheTexture(resName)) return false;
    effects.AddTextureToCache(resName, loader.Load<engine::Texture>(without(resName, "_jpg")));
    return true;
}

// The tag must end in "_mat", as its last four characters are cut off blindly. The asset name is
// tried first, then the tag's base. A bundle needed in two ways comes twice, and then finds its
// entry in looks_ again.
void EffectBundles::take_material(const WWWLoader& loader, const std::string& tag,
                                  std::string resName) {
    const std::string base = tag.substr(0, tag.size() - 4);
    auto* material = loader.Load<engine::Material>(resName);
    if (!material) {
        VLog::LogWarning("mat is null  Effect  Name:  {0}  bundle name {1}   obj Name {2} ",
                         batch_.GetBatchName(), tag, resName);
        material = loader.Load<engine::Material>(base);
    }
    if (!material) return;
    Look& look = looks_[base];
    look.material = material;
    if (direct_) return;
    if (const auto text = take_text(loader, base + "_info")) {
        look.textures = read_property_map(as_text(*text), loader.url());
    }
}

std::optional<EffectBundles::PropertyMap> EffectBundles::read_property_map(std::string_view json,
                                                                           std::string_view file) {
    try {
        return JsonHelper::ToObject<PropertyMap>(json);
    } catch (const std::exception& error) {
        VLog::LogError("The property map in {0} is damaged: {1}", file, error.what());
        return std::nullopt;
    }
}

bool EffectBundles::DecodeTextureFromWebp(const Look& look) const {
    if (!look.textures || !look.material) return true;
    bool work = false;
    for (const auto& [property, texName] : *look.textures) {
        if (engine::Texture* const cached = FxManager::Instance().TryGetCacheTexture(texName)) {
            look.material->put(engine::Property(property), cached);
        } else {
            decode(*look.material, property, texName);
            work = true;
        }
    }
    return work;
}

void EffectBundles::decode(engine::Material& material, const std::string& property,
                           const std::string& texName) const {
    const auto loader = webp_loaders_.find(texName);
    if (loader == webp_loaders_.end()) {
        return VLog::LogWarning(
            "FxManager LoadBytesFromBundle : can't find loader in dictionary, keyName = {0}",
            texName);
    }
    Bytes file = take_text(*loader->second, texName).value_or(Bytes());
    // The size is read before the bytes are moved to the decoder. A missing text arrives here as
    // empty bytes.
    const std::optional<WebpInfo> info = texture_info(file);
    if (!info) {
        return VLog::LogWarning("WebPConvert.GetTextureInfo failed ! texture name = {0}", texName);
    }
    // Nothing is put into the material or the cache on this path; that is left to the callback.
    if (IsTextureNeedDecodeInThread(info->width, info->height)) {
        return TexDecoder::Instance().AddMultiDecodeInfo(batch_.GetBatchName(),
                                                         {.Tex_name = texName,
                                                          .mainTxtPropertyName = property,
                                                          .Jpg_buf = std::move(file),
                                                          .alpha = info->alpha,
                                                          .Mat = &material,
                                                          .category = TextureCategory::FxTexture});
    }
    engine::Texture* const texture =
        WebPConvert::ConvertTextureImmediately(file, *info, true, true);
    if (!texture) return;
    material.put(engine::Property(property), texture);
    FxManager::Instance().AddTextureToCache(texName, texture);
}

void EffectBundles::HandleFxTextureCallBack(const TexDecoderResult& result) {
    const TextureDecoderResponseInfo& response = *result.response;
    FxManager& effects = FxManager::Instance();
    const bool share = CommonConst::ForceEffectTextureShare;
    // With sharing on, a texture already cached under this name is used and the new image is left
    // aside. With it off, each result makes its own texture and the cache isn't touched.
    engine::Texture* texture = share ? effects.TryGetCacheTexture(response.Tex_name) : nullptr;
    if (!texture) texture = WebPConvert::CreateTextureFromBytes(response.image, response.Tex_name);
    if (share) effects.AddTextureToCache(response.Tex_name, texture);
    if (texture) response.Mat->put(engine::Property(response.mainTxtPropertyName), texture);
    // Comes last, so that the callback finds the material already changed. It also runs when there
    // is no texture.
    if (response.Callback) response.Callback(result.KeyName, response);
}

}  // namespace client
