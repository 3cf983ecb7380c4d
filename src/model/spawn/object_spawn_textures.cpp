// A model's material comes without its textures. A text beside it names the bundle of each, and
// these come in a batch of their own. Small pictures are decoded at once, large ones on the
// decoder's threads.
//
// Templates count the textures that they wait for. So each one that was requested is reported,
// whatever becomes of it. What couldn't be downloaded is set when it comes.
#include <unordered_set>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/material_copy.h"
#include "model/model_data_manager.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/object_spawn.h"
#include "model/spawn/texture_names.h"
#include "model/template_factory.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/loading/batch_manager.h"
#include "resources/pictures/tex_decoder.h"
#include "resources/shaders/shader_manager.h"

namespace client {

// One texture that the cache didn't have when it was asked for. The material is tested again
// wherever the request is used after the download, because it may be destroyed in the meantime.
struct ObjectSpawn::TextureRequest {
    engine::Ref<engine::Material> material;
    std::string key;  // the material's name, then what the texture is kept as
    std::string property, kept_name, path;
    // Stays null until request_textures has made the batch. The completion reads it without a
    // test.
    const WWWLoader* loader = nullptr;
};

namespace {

using engine::Material;
using enum ResCacheType;

// Holds the keys of awaited requests until they are reported. CheckMaterialTextureHasInit looks
// here to learn whether a material from the cache still has textures on their way.
std::unordered_set<std::string> under_way;  // keys

// Of the materials that were loaded while the quality allowed none.
struct NormalMaps {
    // Keeps the spawner alive for as long as the entry is listed, so entries of dead materials are
    // dropped when a new one is added.
    std::shared_ptr<ObjectSpawn> spawner;
    engine::Ref<Material> material;
    std::string resName;
    TextsByName paths;
};
std::vector<NormalMaps> normal_maps_left_out;

const engine::Reset reset{under_way, normal_maps_left_out};

ModelResourceManager& cache() { return ModelResourceManager::GetInstance(); }

// The key leaves the set before the manager is told, so whatever the call sets off already finds
// the texture settled. Requests that nobody awaited have no key in the set, and erasing theirs
// does nothing.
void report(const std::string& key) {
    under_way.erase(key);
    ModelDataManager::Instance().AsyncTextureBack(key);
}

bool set_cached_texture(Material* material, const std::string& property, const std::string& name) {
    return ObjectSpawn::TrySetModelMaterialTexture(property, name,
                                                   cache().TryGetCacheTexture2D(name), material);
}

// The texture goes into the cache first and is then set from there, so that its reference is
// counted in the same way as that of any cached one. A null texture changes nothing, and the
// caller still has to report the key.
void set_new_texture(engine::Texture* texture, EntityType type, Material* material,
                     const std::string& property, const std::string& name) {
    if (!texture) return;
    texture->set_name(texture_name_in(name));
    cache().SetResCache(texture, TextureType, name, type);
    set_cached_texture(material, property, name);
}

// While the picture was being decoded, its material may have gone or another request may have
// cached the same name. In the first case no texture is created, in the second the cached one is
// used. The callback runs in either case, since it is what reports the key.
void take_decoded_texture(const TexDecoderResult& result) {
    const TextureDecoderResponseInfo& picture = *result.response;
    Material* const material = picture.Mat.get();
    const std::string &property = picture.mainTxtPropertyName, &name = picture.Tex_name;
    if (material && !set_cached_texture(material, property, name)) {
        set_new_texture(
            WebPConvert::CreateTextureFromBytes(picture.image, name),
            ModelDataManager::Instance().GetTextureUsedModelType(material->name() + name), material,
            property, name);
    }
    if (picture.Callback) picture.Callback(result.KeyName, picture);
}

}  // namespace

// ---- Materials ----

Material* ObjectSpawn::take_cached_material(const std::string& materialName) {
    // A cached material may still be waiting for textures that another spawner requested, so they
    // are counted for this template as well.
    Material* const material = cache().TryGetCacheMaterial(kept_name(materialName));
    if (material) CheckMaterialTextureHasInit(materialName, *material);
    return material;
}

Material* ObjectSpawn::take_material(const WWWLoader& loader, const std::string& materialName) {
    if (Material* const cached = take_cached_material(materialName)) return cached;
    return LoadMaterialFromBundle(loader, materialName);
}

void ObjectSpawn::spread_render_queue(Material* material) {
    // With a queue of their own, the objects that can be one draw follow each other.
    if (material && material->instancing()) {
        material->set_queue(material->queue() + CommonConst::GetExtendRenderQueue());
    }
}

Material* ObjectSpawn::LoadMaterialFromBundle(const WWWLoader& loader, const std::string& resName) {
    const std::string name = material_name_in(resName);
    engine::Ref<Material> material = loader.Load<Material>(name);
    if (!material) {
        VLog::LogError("Model materil is null ! matPath = {0}, matName = {1}", resName, name);
        return nullptr;
    }
    // Done on loading only. A material from the cache has had its queue moved already, and moving
    // it at each use would add up.
    spread_render_queue(material.get());
    std::optional<TextsByName> paths = pictures_of(loader, resName);
    // Only a text that can't be parsed gives no value, and then a plain material with the default
    // shader takes the place of the loaded one. A bundle without a text gives an empty map and
    // keeps its own material.
    if (!paths) material = engine::make<Material>(ShaderManager::Instance().GetDefaultShader());
    // Cached first: a texture that is missing brings the dummy, and its callback may ask for this.
    cache().SetResCache(material.get(), MaterialType, kept_name(resName), mEntityType);
    LoadAllTextureByConfig(std::move(paths).value_or(TextsByName()), *material, resName);
    return material.get();
}

std::optional<TextsByName> ObjectSpawn::pictures_of(const WWWLoader& loader,
                                                    const std::string& materialName) {
    auto* const config = loader.Load<engine::TextAsset>(material_name_in(materialName) + "_info");
    if (!config) return TextsByName();
    const std::string text = config->text();
    engine::destroy_now(config);
    try {
        return parse_texts_by_name(text);
    } catch (const std::exception& failure) {
        VLog::LogError("{0}: {1}", loader.url(), failure.what());
        return std::nullopt;
    }
}

bool ObjectSpawn::IsMaterialEqual(const Material* a, const Material* b) {
    // Two nulls are equal, a null and a material are not. Below, only the name, the shader's name
    // and the main texture are compared, so materials that differ in another property still count
    // as equal.
    if (a == b || !a || !b) return a == b;
    const auto shader_of = [](const Material* m) { return m->shader() ? m->shader()->name() : ""; };
    return a->name() == b->name() && shader_of(a) == shader_of(b) &&
           a->main_texture() == b->main_texture();
}

// ---- Requesting and counting ----

bool ObjectSpawn::is_left_out(std::string_view property) {
    // The text may stand anywhere in the property's name: "_NormalMap" is left out, "_BumpMap" is
    // not.
    return !HardWareQuality::ModelCanLoadASTCTexture() &&
           property.find("_Normal") != std::string_view::npos;
}

void ObjectSpawn::LoadAllTextureByConfig(TextsByName paths, Material& material,
                                         const std::string& resName) {
    TextsByName kept_names;
    // The names are recorded before the normal maps are taken out, so the cache knows all
    // properties of the material. A normal map that was left out has no key under way and
    // therefore isn't counted later.
    for (const auto& [property, path] : paths) kept_names[property] = kept_name(path);
    cache().AddMaterialTextureProperty(kept_name(resName), std::move(kept_names));
    TextsByName normal_maps;
    std::erase_if(paths, [&](const auto& entry) {
        const bool left_out = is_left_out(entry.first);
        if (left_out) normal_maps.insert(entry);
        return left_out;
    });
    if (!normal_maps.empty()) {
        std::erase_if(normal_maps_left_out, [](const NormalMaps& it) { return !it.material; });
        normal_maps_left_out.push_back({shared_from_this(), &material, resName, normal_maps});
    }
    request_textures(paths, material, resName, true);
}

void ObjectSpawn::LoadNormalMaps() {
    if (normal_maps_left_out.empty() || !HardWareQuality::ModelCanLoadASTCTexture()) return;
    // The list is emptied before the loop, so a second call doesn't request the same maps again.
    // The templates don't wait for these, hence the false.
    for (const NormalMaps& maps : std::exchange(normal_maps_left_out, {})) {
        if (!maps.material) continue;
        maps.spawner->request_textures(maps.paths, *maps.material, maps.resName, false);
    }
}

void ObjectSpawn::request_textures(const TextsByName& paths, Material& material,
                                   const std::string& resName, bool awaited) {
    // Shared with the batch's callback, which is created before the loaders are known and must see
    // them once the loop below has filled them in.
    const auto requests = std::make_shared<std::vector<TextureRequest>>();
    for (const auto& [property, path] : paths) {
        const std::string name = kept_name(path);
        if (property.empty() || path.empty()) continue;
        if (set_cached_texture(&material, property, name)) continue;
        requests->push_back({&material, material.name() + name, property, name, path});
        if (!awaited) continue;
        // The key is noted and the count raised before the batch is started, so that no report can
        // come ahead of its count.
        under_way.insert(requests->back().key);
        AddThreadTextureCnt(material.name(), name);
    }
    // Everything was cached or had no path. Nothing was counted then, since a counted texture is
    // always in the list, and the completion may rely on a first request.
    if (requests->empty()) return;

    BatchOptions options = awaited ? batch_options() : BatchOptions();
    // The material is in the cache by now, and templates of other spawners may count the same
    // keys, so the batch mustn't depend on this spawner's own predicate.
    options.patient = nullptr;
    WWWLoaderBatch batch = BatchManager::Instance().CreateBatchLoader(
        "MatTexturesBatch",
        [self = shared_from_this(), resName, requests](WWWLoaderBatch batch) {
            self->MatTexturesLoadingComplete(batch, resName, *requests);
        },
        std::move(options));
    for (TextureRequest& texture : *requests) {
        texture.loader = &request(batch, GetResPath(texture.path));
    }
    batch.CmpInsertElementToBatch();
}

void ObjectSpawn::CheckMaterialTextureHasInit(const std::string& resName,
                                              const Material& material) {
    const TextsByName* const names = cache().GetMaterialTextureProperty(kept_name(resName));
    if (!names) return;
    // The key has to be built exactly as in request_textures. If a material lists "_MainTex" and
    // "_Normal" and only the key of the first is under way, the count rises by one.
    for (const auto& [property, name] : *names) {
        if (material.has_property(property) && under_way.contains(material.name() + name)) {
            AddThreadTextureCnt(material.name(), name);
        }
    }
}

void ObjectSpawn::AddThreadTextureCnt(const std::string& materialName,
                                      const std::string& textureName) {
    const bool changing = IsChangingElement();
    // Returns before both the registration and the count, which must stay in step: a texture
    // counted without being registered would be waited for without end.
    if (changing && mAlreadyDestroyed) return;
    ModelDataManager::Instance().AddAsyncTexture(materialName, textureName, mId,
                                                 changing ? "" : mTemplateKey);
    ++progress().mTotalThreadTextureCount;
}

// ---- Decoding ----

void ObjectSpawn::MatTexturesLoadingComplete(const WWWLoaderBatch& batch,
                                             const std::string& resName,
                                             const std::vector<TextureRequest>& requests) {
    batch.CheckBatchValid();  // which logs; the model shows without what is missing
    // All requests of a batch are for one material, so the first speaks for the rest.
    if (!requests.front().material) {
        VLog::LogWarningOrError(
            "HandleLoadingMatTexturesComplete error, mat is null when try to decode texture");
    }
    // Keys that need nothing from the decoder. Of three requests, one not downloaded, one small
    // and one large, two are settled here and the decoder's callback reports the third.
    std::vector<std::string> settled;
    for (const TextureRequest& request : requests) {
        const bool usable = request.material && request.loader->loadedSuccess();
        if (!usable || !DecodeTextureFromWebp(request, resName)) settled.push_back(request.key);
    }
    // Started once, after the loop has handed over all large pictures under the same resName.
    if (settled.size() < requests.size()) {
        WebPConvert::HandleModelTextureCallBack = take_decoded_texture;
        TexDecoder::Instance().StartMultiDecode(resName, TexDecodePriority::MODEL);
    }
    get_missing_later(batch, resName, requests);
    for (const std::string& key : settled) report(key);  // last, since scripts may run
}

void ObjectSpawn::get_missing_later(const WWWLoaderBatch& batch, const std::string& resName,
                                    const std::vector<TextureRequest>& requests) {
    TextsByName missing;
    for (const TextureRequest& request : requests) {
        if (!request.loader->loadedSuccess()) missing.emplace(request.property, request.path);
    }
    if (missing.empty()) return;
    // The later request isn't awaited, because the missing textures are reported as settled right
    // after this. Counting them again would hold up templates that already show.
    const engine::Ref<Material> material = requests.front().material;
    BatchManager::Instance().when_downloaded(
        batch.dependentLoaderQueue(), [material] { return bool(material); },
        [self = shared_from_this(), material, resName, missing](bool came) {
            if (came && material) self->request_textures(missing, *material, resName, false);
        });
}

// True when the decoder has it, and reports it later.
bool ObjectSpawn::DecodeTextureFromWebp(const TextureRequest& request, const std::string& resName) {
    const auto& [material, key, property, kept_name, path, loader] = request;
    // Another batch may have brought the same texture since this one was requested.
    if (set_cached_texture(material.get(), property, kept_name)) return false;

    const std::string name = texture_name_in(path);
    // Such an asset is a texture already and needs no decoding. If it is absent, that is logged
    // and set_new_texture ignores the null.
    if (name.ends_with(RawFormatPostFixName)) {
        auto* const texture = loader->Load<engine::Texture>(name);
        if (!texture) {
            VLog::LogError(
                "DecodeTextureFromBundleDirectly failed! matName = {0}, texName={1}, "
                "mainAssetLoader = {2}, url={3} ",
                material->name(), name, "WWWLoader", loader->url());
        }
        set_new_texture(texture, mEntityType, material.get(), property, kept_name);
        return false;
    }

    auto* const file = loader->Load<engine::TextAsset>(name);
    if (!file) {
        VLog::LogError("Load mainText bytes from bundle failed! matName = {0}, texName={1} ",
                       material->name(), name);
        return false;
    }
    Bytes bytes = file->bytes();
    engine::destroy_now(file);
    // Stays empty when the header can't be read. The request then counts as settled, and the model
    // shows without this texture.
    std::optional<WebpInfo> size;
    try {
        size = WebPConvert::GetTextureInfo(bytes, TextureCategory::ModelTexture);
    } catch (const WebpError& failure) {
        VLog::LogError("{0}: {1}", loader->url(), failure.what());
    }
    if (!size) return false;
    if (!IsTextureNeedDecodeInThread(size->width, size->height)) {
        set_new_texture(WebPConvert::ConvertTextureImmediately(bytes, *size, true, true),
                        mEntityType, material.get(), property, kept_name);
        return false;
    }
    // The callback has its own copy of the key, as the list of requests may be gone when the
    // decoder answers.
    TexDecoder::Instance().AddMultiDecodeInfo(
        resName, {.Tex_name = kept_name,
                  .mainTxtPropertyName = property,
                  .Jpg_buf = std::move(bytes),
                  .alpha = size->alpha,
                  .Mat = material,
                  .category = TextureCategory::ModelTexture,
                  .Callback = [key = request.key](const auto&...) { report(key); }});
    return true;
}

bool ObjectSpawn::IsTextureNeedDecodeInThread(int width, int height) {
    // The longer side decides, and a side equal to the threshold is still decoded at once. Were
    // the threshold 256, 256 x 256 would be immediate and 257 x 16 would go to the threads.
    return std::max(width, height) > CommonConst::TextureDecodeInThreadSizeThreshold;
}

bool ObjectSpawn::TrySetModelMaterialTexture(const std::string& property,
                                             const std::string& textureName,
                                             engine::Texture* texture, Material* material) {
    if (!texture || !material) return false;
    // Counts as done, or a texture that the material can't show would be requested. No reference
    // is added, since nothing holds it.
    if (!material->has_property(property)) return true;
    engine::set_with_copies(*material, property, texture);
    cache().AddResRefCount({TextureType, textureName});
    return true;
}

}  // namespace client
