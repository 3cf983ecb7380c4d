/*
 * Loads UI atlases from bundles, decodes their textures and hands them to whoever asked. A single
 * load goes from request to InstantiateUIResource and then, at once or after an asynchronous
 * decode, to finish and serve_waiters; GetAtlases enters the same path with a whole batch. An
 * entry in AtlasDic stays hidden from lookups until finish clears its decoding flag. Sprites and
 * askers wait under the bundle's path and are served together. After a failed load, stand_ins_
 * points the key at the default atlas and late_ keeps the widgets that must fetch anew.
 */
#include "ui/framework/assets/atlas_store.h"

#include "core/log/vlog.h"
#include "core/settings/common_proxy.h"
#include "engine/application/time.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/value.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/shaders/shader_manager.h"
#include "ui/framework/assets/resource_holders.h"
#include "ui/framework/assets/ui_bundles.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"
#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {
namespace {

using engine::TextAsset, engine::Texture2D;
using enum ResourceType;

constexpr std::string_view kAlreadyDefault =
    "UIResourceManager.PreLoadDefaultAtlas the default atlas already preload.  atlasname[{0}]";

std::string path_of(const ResourceKey& key) {
    return key.type == Type_Frame ? ui_bundle::frames(key.name) : ui_bundle::atlas(key.name);
}

void destroy_atlas(UIAtlas* atlas) {
    if (!atlas) return;
    atlas->set_replacement(nullptr);  // what that one has is its own
    if (Material* const material = atlas->spriteMaterial()) {
        engine::destroy_now(material->main_texture());
        if (material->values().find("_AlphaTex")) {
            engine::destroy_now(material->get<Texture*>("_AlphaTex"));
        }
        engine::destroy_now(material);
    }
    engine::destroy_now(atlas->grayMaterial());
    engine::destroy_now(&atlas->object());
}

// Null, with a warning, for a bundle that holds no usable atlas.
UIAtlas* take_atlas(const WWWLoader& loader, const std::string& name) {
    SceneObject* const object = take_object(loader, file_name_of(loader));
    UIAtlas* const atlas = object ? object->component<UIAtlas>() : nullptr;
    if (!atlas || !atlas->spriteMaterial()) {
        VLog::LogWarning(
            "[Key path: err happens! show window] InstantiateUIResource waring "
            "atlas.spriteMaterial {0}",
            loader.url());
        engine::destroy_now(object);
        return nullptr;
    }
    if (CommonProxy::debugUILog) {
        VLog::Log("[key:init atlas] [{0,-30}]time:{1:#0.000}", name, engine::Time::real());
    }
    object->set_name(name);
    object->transform().set_parent(&UIResourceManager::instance()->transform(), false);
    // A missing shader costs only a warning: the material keeps the one it came with and the atlas
    // is still used.
    if (Shader* const shader = ShaderManager::Instance().UITranspartColorShader()) {
        atlas->spriteMaterial()->set_shader(shader);
    } else {
        VLog::LogWarning(atlas->beWithPng ? "Unlit/Transparent Colored can't find"
                                          : "V/UI/Transparent_Colored can't find");
    }
    return atlas;
}

Texture2D* read_picture(const TextAsset& file, engine::TextureFormat format,
                        const std::string& name, engine::FilterMode filter) {
    const auto image = engine::decode_image(file.bytes());
    if (!image) return nullptr;
    auto* const texture = engine::make<Texture2D>(image->width, image->height, format);
    texture->set_pixels(0, 0, image->width, image->height, image->pixels);
    texture->set_name(name);
    texture->apply(false);
    texture->set_filter(filter);
    return texture;
}

}  // namespace

AtlasStore::AtlasStore() = default;
AtlasStore::~AtlasStore() = default;

// ---- Looking up ----

ResourceKey AtlasStore::key_of(UISprite& sprite) {
    // The same name can mean two atlases: a UIExFrameASprite with frameEffect on asks for the
    // frame bundle, other sprites for the plain one.
    const auto* const frames = engine::as<UIExFrameASprite>(&sprite);
    return {frames && frames->frameEffect ? Type_Frame : Type_Atlas, sprite.AtlasName()};
}

UIAtlas* AtlasStore::loaded(const ResourceKey& key) const {
    const auto found = AtlasDic.find(key);
    return found == AtlasDic.end() || found->second.decoding ? nullptr : found->second.atlas.get();
}

UIAtlas* AtlasStore::find(const ResourceKey& key) const {
    if (UIAtlas* const own = loaded(key)) return own;
    const auto other = stand_ins_.find(key);
    return other == stand_ins_.end() ? nullptr : loaded(other->second);
}

// Who shows a stand-in holds that, so that it outlasts its time as the default.
UIAtlas* AtlasStore::hold(SceneObject* holder, const ResourceKey& key) {
    // The holder is entered under the key of the atlas it shows. If "hero" has failed and "common"
    // stands in, it holds "common".
    const auto hold_own = [&](const ResourceKey& shown) -> UIAtlas* {
        const auto found = AtlasDic.find(shown);
        if (found == AtlasDic.end() || found->second.decoding || !found->second.atlas) return {};
        ResourceHolders::Instance().add(holder, shown);
        return found->second.atlas.get();
    };
    if (UIAtlas* const own = hold_own(key)) return own;
    const auto other = stand_ins_.find(key);
    return other == stand_ins_.end() ? nullptr : hold_own(other->second);
}

UIAtlas* AtlasStore::GetAtlas(SceneObject* obj, const std::string& name, voidDelegate fun,
                              bool frameEffect) {
    if (name.empty()) {
        VLog::Log("[Key path: err happens!] want to get empty atlas stack:{0}",
                  UIHelper::GetStackTraceModelName());
        if (fun) fun();
        return nullptr;
    }
    const ResourceKey key{frameEffect ? Type_Frame : Type_Atlas, name};
    if (UIAtlas* const atlas = hold(obj, key)) {
        if (obj && !loaded(key)) await_download(*obj, key);
        return atlas;
    }
    // From here fun reports the end, possibly before request returns. The default is therefore
    // looked up afterwards, and is lent only while the bundle is still coming. It isn't held for
    // obj.
    request(key, {obj, std::move(fun)});
    const std::string path = path_of(key);
    UIAtlas* const stand_in = default_ ? loaded(*default_) : nullptr;
    if (!stand_in || !completions_.coming(path) || !ui_bundle::is_outdated(path)) return nullptr;
    VLog::Log("UIResourceManager.GetAtlas use default atlas.   atlasName[{0}]", name);
    return stand_in;
}

void AtlasStore::GetAtlases(const Names& names, const Names& iconPaths, voidDelegate fun) {
    std::vector<ResourceKey> missing;
    Names paths;
    // False for a path already listed, so a name given twice loads once and missing[i] stays level
    // with paths[i].
    const auto add = [&paths](std::string path) {
        const bool is_new = std::ranges::count(paths, path) == 0;
        if (is_new) paths.push_back(std::move(path));
        return is_new;
    };
    // Counts the batch and each atlas that is being decoded. The batch keeps the icons open.
    struct Wait {
        voidDelegate fun;
        // Starts at 1 for the batch itself. With two atlases that decode asynchronously it rises
        // to 3, the batch's step makes it 2, and the two decodes bring it to 0, when fun is
        // called.
        int left = 1;
        WWWLoaderBatch batch = {};
    };
    const auto wait = std::make_shared<Wait>(Wait{std::move(fun)});
    const auto step = [wait] {
        if (--wait->left == 0 && wait->fun) wait->fun();
    };
    const auto await_decoding = [this, wait, step](const ResourceKey& key) {
        const auto found = AtlasDic.find(key);
        if (found == AtlasDic.end() || !found->second.decoding) return false;
        ++wait->left;
        completions_.add(path_of(key), {{}, step});
        return true;
    };

    for (const std::string& name : names) {
        const ResourceKey key{Type_Atlas, name};
        if (name.empty() || loaded(key) || await_decoding(key)) continue;
        if (add(path_of(key))) missing.push_back(key);
    }
    for (const std::string& path : iconPaths) add(ui_bundle::icons(path));
    if (paths.empty()) return step();
    load_ui_bundles(paths, DownloadPRI_High, [=, this](WWWLoaderBatch batch) {
        for (std::size_t i = 0; i < missing.size(); ++i) {
            InstantiateUIResource(batch.dependentLoaderQueue()[i], missing[i]);
            // An atlas that was finished within the call, or has failed, isn't counted any more.
            // The batch's own count keeps fun from being called before the loop ends.
            await_decoding(missing[i]);
        }
        wait->batch = std::move(batch);
        step();
    });
}

void AtlasStore::GetSpritesInAtlas(const std::string& name, engine::LuaFunction callback) {
    const ResourceKey key{Type_Atlas, name};
    const auto answer = [this, key, callback = std::move(callback)] {
        UIAtlas* const atlas = find(key);
        if (!atlas || !callback) return;
        std::vector<engine::Value> names;
        if (loaded(key) && key != default_) {
            for (const UIAtlas::Entry& sprite : atlas->spriteList())
                names.emplace_back(sprite->name);
        }
        UIHelper::callLuaFunction(callback, names);
    };
    // GetAtlas doesn't call answer for an atlas that is already at hand, so that case comes first.
    if (find(key)) return answer();
    GetAtlas(nullptr, name, answer, false);
}

bool AtlasStore::CheckDecodingAtlas(UISprite& sprite) {
    const ResourceKey key = key_of(sprite);
    if (find(key)) return false;
    if (mSyncSpriteList.waits(path_of(key), &sprite)) return true;
    mSyncSpriteList.add(path_of(key), &sprite);
    return false;
}

void AtlasStore::CancelDecodingAtlas(UISprite& sprite) {
    // The path comes from the name the sprite has now, so this must run before its name or
    // frameEffect changes.
    const std::string path = path_of(key_of(sprite));
    mSyncSpriteList.remove(path, &sprite);
    late_.remove(path, sprite);
}

void AtlasStore::adopt_copy(UISprite& sprite) {
    if (sprite.hasRefAtlas) return;
    const ResourceKey key = key_of(sprite);
    if (sprite.atlas() == find(key)) {
        hold(&sprite.object(), key);
        sprite.hasRefAtlas = true;
        if (!loaded(key)) await_download(sprite.object(), key);
    } else if (default_ && sprite.atlas() == loaded(*default_) && !key.name.empty()) {
        sprite.set_atlas(nullptr);
    }
}

std::optional<ResourceKey> AtlasStore::given_to(const UISprite& sprite) const {
    if (!sprite.atlas() || !sprite.AtlasName().empty()) return std::nullopt;
    const auto found = std::ranges::find_if(
        AtlasDic, [&](const auto& entry) { return entry.second.atlas == sprite.atlas(); });
    return found == AtlasDic.end() ? std::nullopt : std::optional(found->first);
}

void AtlasStore::give_again(UISprite& sprite, const ResourceKey& key) {
    // The request may end much later, so the conditions are tested then: the sprite may have
    // ended, or got an atlas or a name meanwhile.
    const auto give = [this, key, to = Ref(&sprite)] {
        if (!loaded(key) || !to || to->atlas() || !to->AtlasName().empty()) return;
        to->set_atlas(hold(&to->object(), key));
        to->hasRefAtlas = true;
    };
    loaded(key) ? give() : request(key, {{}, give, true});
}

// ---- Loading ----

void AtlasStore::request(const ResourceKey& key, Asker asker) {
    // Only the first asker for a path starts a load; later ones join the list and are served with
    // it.
    if (!completions_.add(path_of(key), std::move(asker))) return;
    load_ui_bundle(path_of(key), DownloadPRI_High, [this, key](WWWLoaderBatch batch) {
        InstantiateUIResource(batch.dependentLoaderQueue().front(), key);
    });
}

void AtlasStore::InstantiateUIResource(const std::shared_ptr<WWWLoader>& loader,
                                       const ResourceKey& key) {
    const auto known = AtlasDic.find(key);
    // A batch and a single request can both bring the same bundle. The second stops here, and the
    // waiters of both are served when the first is finished.
    if (known != AtlasDic.end() && (known->second.decoding || known->second.atlas)) return;
    if (!loader->loadedSuccess()) {
        if (default_) stand_ins_.insert_or_assign(key, *default_);
        get_later(loader, key);
        return serve_waiters(key);
    }
    UIAtlas* const atlas = take_atlas(*loader, key.name);
    // The entry must exist before decoding starts, since finish looks it up. expect marks the path
    // as busy, so that a request made during the decode joins it instead of loading again, even if
    // the atlas came in a batch.
    AtlasDic.insert_or_assign(key, Entry{atlas});
    completions_.expect(path_of(key));
    if (!atlas || !begin_decoding(*loader, key, *atlas)) finish(key);
}

void AtlasStore::get_later(const std::shared_ptr<WWWLoader>& loader, const ResourceKey& key) {
    const std::string path = path_of(key);
    // An asker with a widget has it kept in late_, and one that preloads asks again with its own
    // callback. One with neither hears only of this failure.
    for (const Asker& asker : completions_.waiting(path)) {
        if (asker.widget) late_.add(path, asker.widget->component<UIWidget>());
        if (!asker.preloads) continue;
        BatchManager::Instance().when_downloaded({loader}, for_good, [=, this](bool came) {
            if (came) request(key, asker);
        });
    }
    late_.download(loader, path, [this, key] { request(key, {}); });
}

// For a sprite that shows a stand-in, unless that is all there will be.
void AtlasStore::await_download(SceneObject& sprite, const ResourceKey& key) {
    const std::string path = path_of(key);
    // Asked before this sprite joins, so that it speaks of others. If there are some, no further
    // request is made.
    const bool others_wait = late_.expects(path);
    if (!others_wait && !ui_bundle::is_outdated(path)) return;
    late_.add(path, sprite.component<UIWidget>());
    if (!others_wait) request(key, {});
}

// Also those that show the default atlas in its place.
void AtlasStore::serve_late(const ResourceKey& key, const UIAtlas* stand_in) {
    for (const Ref<UIWidget>& widget : late_.take(path_of(key))) {
        auto* const sprite = engine::as<UISprite>(widget.get());
        if (sprite && stand_in && sprite->atlas() == stand_in) {
            ResourceHolders::Instance().let_go(&sprite->object());
            sprite->hasRefAtlas = false;
            sprite->set_atlas(nullptr);
        }
        if (widget) widget->FetchAnew();
    }
}

// False when there is nothing to wait for.
bool AtlasStore::begin_decoding(const WWWLoader& loader, const ResourceKey& key, UIAtlas& atlas) {
    const std::string file = file_name_of(loader);
    // With beWithPng the texture is taken from the bundle as it is. Otherwise WebP data is
    // decoded, asynchronously or at once; without such data the material keeps its texture, and
    // finish checks what is there.
    TextAsset* const webp = atlas.beWithPng ? nullptr : loader.Load<TextAsset>(file);
    if (webp && UIHelper::UIUseAsynDecode) {
        decode_into(*atlas.spriteMaterial(), path_of(key), *webp, atlas.losslessWebp,
                    [this, key] { finish(key); });
        return true;
    }
    if (atlas.beWithPng) atlas.spriteMaterial()->set_main_texture(loader.Load<Texture2D>(file));
    DecodeAltasWithNotPng(atlas, webp);
    return false;
}

void AtlasStore::finish(const ResourceKey& key) {
    // The entry is still there after an asynchronous decode, because release leaves it alone while
    // decoding is set.
    Entry& entry = AtlasDic.at(key);
    if (Texture* const texture = entry.atlas ? entry.atlas->texture() : nullptr) {
        texture->set_name(key.name);
        texture->set_filter(entry.atlas->filterMode);
        const UIAtlas* const stand_in = find(key);
        entry.decoding = false;
        stand_ins_.erase(key);
        hold(nullptr, key);
        serve_late(key, stand_in);
    } else {
        if (entry.atlas) {
            VLog::LogWarning("[Key path: err happens!] When  {0} Atlas's texture is null",
                             key.name);
        }
        destroy_atlas(AtlasDic.extract(key).mapped().atlas.get());
    }
    serve_waiters(key);
}

void AtlasStore::serve_waiters(const ResourceKey& key) {
    // Both lists are emptied before the callbacks run, so whoever asks again from within one
    // starts a new round.
    const std::vector<Asker> askers = completions_.take(path_of(key));
    const std::vector<Ref<UISprite>> sprites = mSyncSpriteList.take(path_of(key));
    const auto waits = [&key](const Ref<UISprite>& sprite) {
        return sprite && !sprite->hasBeenDestroyed && key_of(*sprite) == key;
    };
    // All hold it before the first script hears of it, which may close windows or clear sprites.
    const Ref<UIAtlas> atlas = find(key);
    for (const Ref<UISprite>& sprite : sprites) {
        if (!atlas || !waits(sprite)) continue;
        hold(&sprite->object(), key);
        sprite->hasRefAtlas = true;
    }
    for (const Ref<UISprite>& sprite : sprites) {
        // Tested again for each sprite, since the calls made for an earlier one may have ended it
        // or changed its name. The atlas may have gone as well.
        if (!waits(sprite)) continue;
        if (atlas && sprite->hasRefAtlas) {
            sprite->set_atlas(atlas.get());
            sprite->InitAfterLoadAtlas();
        } else {
            sprite->CheckNeedOpenWindow();
        }
    }
    for (const Asker& asker : askers) {
        if (asker.done) asker.done();
    }
}

void AtlasStore::DecodeAltasWithNotPng(UIAtlas& atlas, TextAsset* mainAsset) {
    if (!mainAsset || !atlas.spriteMaterial()) return;
    Texture2D* const texture = decode_now(*mainAsset, atlas.losslessWebp);
    if (texture) texture->set_filter(atlas.filterMode);
    atlas.spriteMaterial()->set_main_texture(texture);
}

void AtlasStore::DecodeResNormal(UIAtlas& atlas, const TextAsset* mainAsset,
                                 const TextAsset* alphaAsset) {
    using enum engine::TextureFormat;
    Material* const material = atlas.spriteMaterial();
    if (material && mainAsset) {
        material->set_main_texture(
            read_picture(*mainAsset, kRgb24, atlas.name(), atlas.filterMode));
    }
    if (material && alphaAsset) {
        material->set("_AlphaTex",
                      read_picture(*alphaAsset, kAlpha8, atlas.name() + "_a", atlas.filterMode));
    }
}

// ---- Atlases that stay ----

void AtlasStore::PreLoadAtlas(const std::string& atlasname) {
    const ResourceKey key{Type_Atlas, atlasname};
    // After a failure loaded gives null and nothing is pinned. The request is marked as
    // preloading, so get_later repeats it with this callback once the download has come.
    const auto pin = [this, key] {
        if (UIAtlas* const atlas = loaded(key))
            ResourceHolders::Instance().pin(atlas->object(), key);
    };
    loaded(key) ? pin() : request(key, {{}, pin, true});
}

// Makes room for it, unless it is the default already.
bool AtlasStore::replaces_default(const ResourceKey& key) {
    if (!default_ || !loaded(*default_)) return true;
    if (default_ == key) {
        VLog::Log(kAlreadyDefault, key.name);
        return false;
    }
    VLog::Log(
        "UIResourceManager.PreLoadDefaultAtlas change the default atlas. oldAtlas[{0}] "
        "newAtlas[{1}]",
        default_->name, key.name);
    forget_default();
    return true;
}

void AtlasStore::PreLoadDefaultAtlas(const std::string& atlasname, const std::string& spritename) {
    if (atlasname.empty() || spritename.empty()) {
        return VLog::LogError("UIResourceManager.PreLoadDefaultAtlas parameter error.");
    }
    const ResourceKey key{Type_Atlas, atlasname};
    if (!replaces_default(key)) return;
    // Asks replaces_default a second time, as another default may have been set during the load.
    // If B and C are requested together and B is ready first, C then replaces it.
    const auto make_default = [this, key, spritename] {
        UIAtlas* const atlas = loaded(key);
        if (!atlas) return;
        hold(&atlas->object(), key);
        atlas->UseAsDefaultAtlas(spritename);
        if (replaces_default(key)) default_ = key;
    };
    if (!loaded(key)) return request(key, {{}, make_default, true});
    VLog::Log(kAlreadyDefault, atlasname);
    make_default();
}

void AtlasStore::forget_default() {
    // stand_ins_ isn't touched, so names that have failed keep showing this atlas until release
    // removes it.
    const auto key = std::exchange(default_, std::nullopt);
    if (UIAtlas* const atlas = key ? loaded(*key) : nullptr) {
        ResourceHolders::Instance().let_go(&atlas->object());
    }
}

// ---- Releasing ----

void AtlasStore::release(const ResourceKey& key) {
    const auto found = AtlasDic.find(key);
    if (found == AtlasDic.end()) {
        return VLog::Log("[Key path!error!] can't find atlasPath in LoadedResources! {0}",
                         ui_bundle::full(path_of(key)));
    }
    if (found->second.decoding) return;  // it gets a new record when it is there
    std::erase_if(stand_ins_, [&key](const auto& failed) { return failed.second == key; });
    destroy_atlas(AtlasDic.extract(found).mapped().atlas.get());
    if (key.type == Type_Atlas && CommonProxy::debugUILog) {
        VLog::Log("[key:remove atlas] [{0,-30}]time:{1:#0.000}", key.name, engine::Time::real());
    }
}

}  // namespace client
