/*
 * Joins the UI toolkit to the stores that load and free its resources. The manager is made once,
 * on an object kept across scenes, and fills the toolkit's hooks with lambdas, so a widget's
 * request runs through a hook into the store for that kind of resource. Who shows what is counted
 * apart from the stores: a widget that lets go only changes that count, and a later release pass
 * takes the due keys and sends each to its store. Reload forces that pass between noting what is
 * shown and fetching it anew, so the order of its steps matters.
 */
#include "ui/framework/assets/ui_resource_manager.h"

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/open_bundle.h"
#include "resources/loading/sync_res_loader.h"
#include "resources/pictures/webp_convert.h"
#include "resources/shaders/shader_manager.h"
#include "resources/store/res_service.h"
#include "script/lua_script_mgr.h"
#include "ui/framework/assets/atlas_store.h"
#include "ui/framework/assets/dynamic_store.h"
#include "ui/framework/assets/icon_store.h"
#include "ui/framework/assets/resource_holders.h"
#include "ui/framework/assets/template_store.h"
#include "ui/framework/assets/ui_bundles.h"
#include "ui/framework/assets/widget_requests.h"
#include "ui/framework/richtext/ui_richlabel.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using Text = ResCommon::Text;
using Name = const std::string&;

// Short names for the singletons. They are looked up at each call, so the hooks below need to
// capture nothing.
AtlasStore& atlases() { return AtlasStore::Instance(); }
IconStore& icons() { return IconStore::Instance(); }
DynamicStore& dynamics() { return DynamicStore::Instance(); }
TemplateStore& templates() { return TemplateStore::Instance(); }
ResourceHolders& holders() { return ResourceHolders::Instance(); }
WidgetRequests& requests() { return WidgetRequests::Instance(); }

// A small package gets it while one plays.
void get_font_later(Text path) {
    // The bundle's name is the path from this folder on: "x/gui/Font/a" gives "/gui/Font/a". A
    // path without the folder gives an empty name, and nothing is fetched.
    const std::size_t folder = path.find("/gui/Font/");
    const std::string font(folder == path.npos ? "" : path.substr(folder));
    if (font.empty() || !ui_bundle::is_outdated(font)) return;
    const auto take = [](WWWLoaderBatch batch) {
        // One name was asked for, so the loader at the front is taken as the font's. If it failed,
        // the labels keep what they show.
        const WWWLoader& loader = *batch.dependentLoaderQueue().front();
        if (!loader.loadedSuccess()) return;
        UILabel::FontHasCome(file_name_of(loader));
        for (UIRichlabel* label : engine::Scene::components<UIRichlabel>(true)) label->ReadAnew();
    };
    load_ui_bundle(font, DownloadPRI_High, take,
                   {.patient = for_good, .bears_refusals_for = kAsLongAsWanted});
}

// Tries the service's lists first, then the read-only path of the package. If neither has the
// font, a download may start for later, and the call still goes on to open_bundle with the record
// as it stands. Arial gives null before any look-up.
engine::Bundle* open_font_bundle(Text path) {
    if (path.find("Font/Arial") != path.npos) return nullptr;
    ResLoadInfo where = ResService::Instance().GetResLoadInfo(path);
    // The loading screen asks before the service has read its lists, and a font is asked for once.
    if (!where.Exist() && file_exists(Util::GetReadOnlyPath(where.name()))) {
        where = {where.name(), READ_STREAMINGASSETS};
    }
    if (!where.Exist()) {
        VLog::Log("[KeyPath]Read Font bundle error!\t\tres not exist\tres[{0}]", path);
        get_font_later(path);
    }
    return open_bundle(where);
}

// Sends one key from the release pass to the store that holds it. The switch has no default, so a
// new ResourceType needs a case here or its keys pass through with nothing released.
void RemoveResData(const ResourceKey& key) {
    zClientProxy::UnloadUnusedAssets(1);
    switch (key.type) {
        using enum ResourceType;
        // Atlases of both kinds live in one store, which gets the whole key so that the type can
        // tell them apart. The other stores need only the name.
        case Type_Atlas:
        case Type_Frame:
            return atlases().release(key);
        case Type_Icon:
            return icons().ReleaseIcon(key.name);
        case Type_Texture:
            return icons().ReleaseIconTexture(key.name);
        case Type_DynamicAtlas:
            return dynamics().ReleaseDynamicAtlas(key.name);
    }
}

void ReloadSetting() {
    VLog::Log("UIResourceManager Reload Setting");
    const std::string path = "/misc/" + Util::GetPlatForm() + "/panel_setting.lua";
    ResService& service = ResService::Instance();
    std::string error;
    // Runs the script again only if it failed and the service dropped its file as damaged. An
    // ordinary script error with a sound file ends the loop after one run.
    do {
        // Each round starts without an error, or the first failure would outlive a good second run
        // and keep the loop going.
        error.clear();
        auto script = FileHelperEx::ReadScript(path, service.ReadFileWithVersion(path));
        Singleton<LuaScriptMgr>::Instance().DoFile(script, path, &error);
    } while (!error.empty() && service.drop_if_damaged(path));
}

}  // namespace

const engine::Reset UIResourceManager::reset_{mInstance, mResCacheTime};

// ---- Coming up ----

UIResourceManager* UIResourceManager::instance() {
    // The first call makes the manager and with it installs the hooks. The cast below holds
    // because CreateInstance and start store nothing here but a UIResourceManager.
    if (!mInstance) CreateInstance();
    return static_cast<UIResourceManager*>(mInstance.get());
}

void UIResourceManager::CreateInstance() {
    VLog::Log("UIResourceManager Init");
    if (mInstance) return;
    ResCommon::instance().UIWebpScale = CommonConst::UIWebpScale;
    // An object of this name that is already in the scene is used as it is. Only a new one is
    // moved far from the origin.
    SceneObject* object = engine::Scene::find("UI_Resource");
    if (!object) {
        object = SceneObject::create("UI_Resource");
        object->transform().set_local_position({-10000, -10000, 0});
    }
    object->keep_across_scenes();
    UIResourceManager* manager = object->component<UIResourceManager>();
    // A manager already on the object is kept with its own field values, such as
    // mBetterListTimeout, which the lines below then hand to the pools.
    mInstance = manager = manager ? manager : object->add_component<UIResourceManager>();
    install_hooks();
    BetterListVector3::UsePool = BetterListVector2::UsePool = BetterListColor32::UsePool =
        VaryingIntList::UsePool = true;
    // set_betterListTimeout covers the three vertex lists but not this one, so it gets its time
    // here.
    VaryingIntList::timeOut = manager->mBetterListTimeout;
    manager->set_betterListTimeout(manager->mBetterListTimeout);
}

void UIResourceManager::start() {
    // The first manager stays: one that starts later leaves mInstance alone.
    if (!mInstance) mInstance = this;
}

// Nothing here is bound to one manager: the lambdas reach the stores through their singletons.
// Names come in as views and are copied into strings, which is what the stores take.
void UIResourceManager::install_hooks() {
    ResCommon& hooks = ResCommon::instance();
    hooks.getAtlas = [](SceneObject* obj, Text name, voidDelegate fun, bool frameEffect) {
        return atlases().GetAtlas(obj, std::string(name), std::move(fun), frameEffect);
    };
    // This way in has no icon bundles to wait for, hence the empty list. The member GetAtlases
    // takes them as well.
    hooks.getAtlases = [](const Names& names, voidDelegate fun) {
        atlases().GetAtlases(names, {}, std::move(fun));
    };
    hooks.checkDecodingAtlas = [](UISprite* it) { return atlases().CheckDecodingAtlas(*it); };
    // The hook has to give an answer, and it is true whatever the store found to cancel.
    hooks.cancelDecodingAtlas = [](UISprite* it) {
        atlases().CancelDecodingAtlas(*it);
        return true;
    };
    // Without a window manager the request is dropped.
    hooks.checkWindowOpen = [](int group) {
        if (GameUIManager::instance) GameUIManager::instance->CheckWindowOpen(group);
    };
    hooks.getIcon = [](UITexture* t, Text name, Text path, voidDelegate fun, bool lossless) {
        icons().GetIcon(*t, std::string(name), std::string(path), std::move(fun), lossless);
    };
    hooks.getDynamic = [](UITexture* t, Text name, Text path, voidDelegate fun, bool lossless) {
        dynamics().GetDynamic(t, std::string(name), std::string(path), std::move(fun), lossless);
    };

    // This hook and the next two only queue the widget. The work is done when a panel calls
    // processResRequest, so widgets that start together share one batch.
    hooks.pushSpriteIntoCreateContentList = [](UISprite* it) {
        requests().PushSpriteIntoResInitList(it);
    };
    hooks.pushTextureIntoCreateContentList = [](UITexture* it) {
        requests().PushTextureIntoResInitList(it);
    };
    hooks.pushLabelIntoCreateContentList = [](UILabel* it) {
        requests().PushLabelIntoResInitList(it);
    };
    UIPanel::processResRequest = [] { requests().ProcessResRequest(); };

    // The object alone identifies the holder, so the name that the toolkit passes is ignored here
    // and for textures.
    UISprite::ReduceAtlasCountHandler = [](UISprite* it, Name) { holders().let_go(&it->object()); };
    UITexture::reduceResRefDelegate = [](SceneObject* it, Name) { holders().let_go(it); };
    // Maps each living holder to the name of its resource. Holders that have been destroyed but
    // are still counted are left out.
    UIAtlas::DelGetSpriteAtlasMap = [] {
        UIAtlas::ResourceNames names;
        for (const auto& [object, held] : holders().holders()) {
            if (object) names.emplace(object, held->first.name);
        }
        return names;
    };

    hooks.convertWebpTexture = [](WebPConvert::Bytes bytes, int category, bool useRGB565,
                                  bool noLongerReadable) {
        return WebPConvert::ConvertTextureImmediately(bytes, TextureCategory(category), useRGB565,
                                                      noLongerReadable);
    };
    hooks.loadTextureFromBytes = [](Text name, int width, int height, engine::TextureFormat as) {
        return SyncResLoader::LoadTextureFromBytes(std::string(name), width, height, as);
    };
    hooks.loadTextureFromBundle = [](Text name) {
        return SyncResLoader::LoadTextureFromBundle(std::string(name));
    };
    hooks.delayToUnload = Util::DelayToUnload;
    hooks.getFilePathWithVersion = [](Text path) {
        return ResService::Instance().GetFilePathWithVersion(std::string(path));
    };
    hooks.getbundleInStreamingAsset = open_font_bundle;
    UIHelper::findShader = [](Text name) { return ShaderManager::Instance().FindShader(name); };
    UIHelper::getTransparentVersion = [](Shader* shader) {
        return ShaderManager::Instance().GetTransparentVersion(shader);
    };
}

// ---- Settings ----

void UIResourceManager::set_ResCacheTime(double seconds) {
    // With the default bounds of 60 and 180, 10 becomes 60, 90 stays and 300 becomes 180. The
    // upper bound is applied last, so it wins if the two are ever set the wrong way round. Moving
    // a bound later doesn't change a time that was set before.
    mResCacheTime = std::min(std::max(MinResCacheTime, seconds), MaxResCacheTime);
    VLog::Log("Set Atlas Cache Time={0}", mResCacheTime);
}

void UIResourceManager::set_betterListTimeout(float seconds) {
    mBetterListTimeout = BetterListVector3::timeOut = BetterListVector2::timeOut =
        BetterListColor32::timeOut = seconds;
}

// ---- Loading ----

void UIResourceManager::GetAtlases(const Names& names, const Names& iconPaths, voidDelegate fun) {
    // Works on a copy, since the caller's list is const. Empty paths and bundles that are already
    // there go, so the batch waits only for real loads. The atlas names are passed on whole.
    Names missing = iconPaths;
    std::erase_if(missing, [](Name path) { return path.empty() || icons().has_bundle(path); });
    atlases().GetAtlases(names, missing, std::move(fun));
}

void UIResourceManager::LoadTemplate(Name name, engine::LuaFunction callback,
                                     const std::optional<Names>& dependAtlas) {
    // The atlases are asked for first but with no callback, so the template doesn't wait for them.
    // Without a list nothing is asked for.
    if (dependAtlas) atlases().GetAtlases(*dependAtlas, {}, {});
    TemplateStore::LoadTemplate(name, std::move(callback));
}

// ---- Releasing ----

void UIResourceManager::TryUnloadUIResouce(bool force) {
    const double now = engine::Time::real();
    // With a rate of 1 and a last pass at 10.0, a call at 10.9 returns and one at 11.2 goes on. A
    // forced pass skips the test but still restarts the interval.
    if (!force && now - mLastTickTime <= AtlasRemoveRepeatrate) return;
    mLastTickTime = now;
    BetterListVector3::Update();
    BetterListVector2::Update();
    BetterListColor32::Update();
    VaryingIntList::Update();
    for (const ResourceKey& key : holders().take_due(force)) RemoveResData(key);
    // One template goes in each pass, forced or not: three that have expired need three passes.
    // That is why Reload calls unload_all itself.
    templates().unload_one_expired();
}

void UIResourceManager::ForceUnLoadWindowTemplate() { templates().unload_first(); }

void UIResourceManager::Reload() {
    // Held as Refs and tested before use, since a widget may be destroyed while everything is
    // released and fetched.
    std::vector<Ref<UIWidget>> showing;
    for (const auto& [object, held] : holders().holders()) {
        if (object) showing.emplace_back(object->component<UIWidget>());
    }
    // What scripts have given from one widget to others has no name there, and no holder.
    for (UITexture* texture : engine::Scene::components<UITexture>(true)) {
        if (icons().name_given(*texture)) showing.emplace_back(texture);
    }
    // Atlases that were given to sprites directly are noted with their keys now, while the store
    // can still tell which sprite has which.
    std::vector<std::pair<Ref<UISprite>, ResourceKey>> given;
    for (UISprite* sprite : engine::Scene::components<UISprite>(true)) {
        if (const auto atlas = atlases().given_to(*sprite)) given.emplace_back(sprite, *atlas);
    }
    // With the holders forgotten, the forced pass below finds nothing held and frees what is on
    // screen too. The widgets must have been collected before this line, as the holders are where
    // they come from.
    holders().forget_holders();
    templates().unload_all();
    dynamics().release_all();
    TryUnloadUIResouce(true);
    // Only now may the widgets ask again. Any earlier and they could be served with what is about
    // to be freed.
    for (const Ref<UIWidget>& widget : showing) {
        if (widget) widget->FetchAnew();
    }
    for (const auto& [sprite, atlas] : given) {
        if (sprite) atlases().give_again(*sprite, atlas);
    }
    atlases().forget_default();
    icons().forget_default();
    UILabel::RenewFonts();
    // The settings script runs last, after the widgets have asked for their pictures and the fonts
    // have been renewed.
    ReloadSetting();
}

// No release pass runs here, so what the widgets hold stays loaded.
void UIResourceManager::Clear() {
    panelData.reset();
    atlases().forget_default();
    icons().forget_default();
}

void UIResourceManager::OnDestory() {
    ResCommon::BindResDelegate();
    Clear();
}

void UIResourceManager::ResetGCTime() {
    mNeedGC = true;
    mGCTick = engine::Time::real();
}

// ---- Finding what is missing ----

std::string UIResourceManager::DumpHierarchyTreeEndWith(const Transform* node) {
    // Climbs to the root and joins the names on the way back, so c under b under a gives
    // "a->b->c". A null node gives an empty string.
    if (!node) return {};
    return node->parent() ? DumpHierarchyTreeEndWith(node->parent()) + "->" + node->name()
                          : node->name();
}

void UIResourceManager::CheckUIResExist(const Transform* node, Name fullPath) {
    CheckUIResExist(DumpHierarchyTreeEndWith(node), fullPath);
}

// Only looks the path up and reports. Nothing is loaded, and a file that exists leaves no trace in
// the log.
void UIResourceManager::CheckUIResExist(Text hierarchy, Name fullPath) {
    const ResLoadInfo where = ResService::Instance().GetResLoadInfo(fullPath);
    if (where.Exist()) return;
    VLog::LuaLog(
        kError,
        format("Maybe missing resources.\n->Due To:[hierarchy:{0}],\n->Missed Resources:[{1}]",
               hierarchy, where.ToString()));
}

// ---- Scripts ----

void UIResourceManager::LoadingDynamicTemplate::describe(
    engine::Describe<LoadingDynamicTemplate>& c) {
    c.constructor<>()
        .property<&LoadingDynamicTemplate::uiTexture>("uiTexture")
        .property<&LoadingDynamicTemplate::dynamicPath>("dynamicPath")
        .property<&LoadingDynamicTemplate::iconName>("iconName")
        .property<&LoadingDynamicTemplate::loadComplete>("loadComplete");
}

// Scripts reach LoadTemplate under two names, the second being LoadPrefab. Setting ResCacheTime
// goes through the clamping setter, while its bounds are plain values. The lambdas take a manager
// they don't use so that scripts can call the stores' functions as its methods.
void UIResourceManager::describe(engine::Describe<UIResourceManager>& c) {
    using M = UIResourceManager;
    c.base<Component>()
        .nested<LoadingDynamicTemplate>()
        .property<&M::instance>("instance")
        .property<&M::ResCacheTime, &M::set_ResCacheTime>("ResCacheTime")
        .property<&M::MinResCacheTime>("MinResCacheTime")
        .property<&M::MaxResCacheTime>("MaxResCacheTime")
        .property<&M::IconCacheTime>("IconCacheTime")
        .property<&M::DynamicCacheTime>("DynamicCacheTime")
        .property<&M::AtlasRemoveRepeatrate>("AtlasRemoveRepeatrate")
        .property<&M::ForceUnloadCnt>("ForceUnloadCnt")
        .property<&M::betterListTimeout, &M::set_betterListTimeout>("betterListTimeout")
        .function<&M::LoadTemplate>("LoadTemplate",
                                    "name, callback(object: Engine.SceneObject), dependAtlas")
        .function<&M::LoadTemplate>("LoadPrefab",
                                    "name, callback(object: Engine.SceneObject), dependAtlas")
        .function<[](M&, Name name, engine::LuaFunction callback) {
            atlases().GetSpritesInAtlas(name, std::move(callback));
        }>("GetSpritesInAtlas", "name, callback(...: string)")
        .function<[](M&, Name atlas) { atlases().PreLoadAtlas(atlas); }>("PreLoadAtlas", "atlas")
        .function<[](M&, Name atlas, Name sprite) {
            atlases().PreLoadDefaultAtlas(atlas, sprite);
        }>("PreLoadDefaultAtlas", "atlas, sprite")
        .function<[](M&, UITexture* widget, Name icon, Name path, voidDelegate fun, bool lossless) {
            dynamics().GetDynamic(widget, icon, path, std::move(fun), lossless);
        }>("GetDynamic", "widget, icon, path, fun, lossless")
        .function<[](M&, Name path) { icons().PreLoadIcon(path); }>("PreLoadIcon", "path")
        .function<[](M&, Name path, Name icon) { icons().PreloadDefaultIcon(path, icon); }>(
            "PreloadDefaultIcon", "path, icon");
}

}  // namespace client
