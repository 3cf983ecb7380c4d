/*
 * Keeps decoded images for widgets, first as textures of their own and later as parts of shared
 * pages, and remembers which widget shows which image. `GetTexture` looks among the pages, then
 * among the loose images, and last decodes from a bundle; whichever way it succeeds, `show` enters
 * the widget in one of two maps. A new image sets `_rebuild`, and `update` then packs once enough
 * are loose, moves the widgets over and destroys the loose copies. `ReduceUITextureRef` takes a
 * widget out again and may set a time for its image, which `update` checks after packing.
 */
#include "ui/framework/assets/dynamic_atlas/ui_dynamic_atlas.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/pictures/webp_convert.h"
#include "ui/framework/assets/dynamic_atlas/rectangle_packer.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/image_shaders.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using engine::Texture2D;

constexpr int kFirstPageSide = 64, kPadding = 1;

template <typename... Values>
void log_error(std::string_view operation, std::string_view message, const Values&... values) {
    VLog::LogError("[error]error happen when " + std::string(operation) +
                       " in UIDynamicAtlas, error message is : " + std::string(message),
                   values...);
}

}  // namespace

// ---- Life ----

void UIDynamicAtlas::awake() {
    set_MainShader(ResCommon::FindShader(kImageShader));
    set_GrayShader(find_gray_shader(kImageShader));
    for (Look* look : {&main_, &gray_}) {
        if (look->shader) look->material = engine::make<Material>(look->shader.get());
    }
}

void UIDynamicAtlas::update() {
    UpdateDynamicTexture();
    release_due();
}

void UIDynamicAtlas::end() {
    Release(false);
    engine::destroy(&object());
}

void UIDynamicAtlas::Release(bool destoryUITexture) {
    // The widget maps are emptied before anything is destroyed, so a widget that calls
    // `ReduceUITextureRef` while its texture goes finds no entry, and no release is timed for it.
    const ShownImages loose = std::exchange(uiTextureIconMap, {});
    const ShownImages packed = std::exchange(uiTextureAtlasMap, {});
    // A page stands here once for each of its images, so `Destory` may be called on the same page
    // several times.
    for (const auto& [name, page] : std::exchange(atlasTextureMap, {})) page->Destory();
    for (const Loose& image : std::exchange(iconTextureMap, {})) destroy_now(image.texture.get());
    for (const ShownImages* widgets : {&loose, &packed}) {
        for (const auto& [widget, name] : *widgets) {
            if (destoryUITexture) destroy_now(widget.get());
            if (widget) widget->MarkAsChanged();
        }
    }
    for (Look* look : {&main_, &gray_}) destroy_now(std::exchange(look->material, nullptr).get());
    main_.shader = nullptr;
    assetBundleMap.clear();
    // A time left behind would later release a new image of the same name that no widget has shown
    // yet.
    removeRefMap.clear();
    LevelNums.clear();
}

void UIDynamicAtlas::Reset() {
    Release(false);
    _rebuild = false;
    CanUpdateDynamic = true;
    set_name("");
}

// ---- Materials and shaders ----

Material* UIDynamicAtlas::MainMaterial() const { return main_.material.get(); }
Material* UIDynamicAtlas::GrayMaterial() const { return gray_.material.get(); }
Shader* UIDynamicAtlas::MainShader() const { return main_.shader.get(); }
Shader* UIDynamicAtlas::GrayShader() const { return gray_.shader.get(); }

// Takes over the material it is given. Without the early return, setting the current one again
// would destroy the very material that the widgets are drawn with.
void UIDynamicAtlas::replace(Ref<Material>& own, Material* material) {
    if (material == own.get()) return;
    engine::destroy(std::exchange(own, material).get());
    looks_changed();
}

void UIDynamicAtlas::replace(Ref<Shader>& own, Shader* shader) {
    if (std::exchange(own, shader).get() != shader) looks_changed();
}

void UIDynamicAtlas::looks_changed() {
    _rebuild = true;
    for (const ShownImages& widgets : {uiTextureIconMap, uiTextureAtlasMap}) {
        for (const auto& [widget, name] : widgets) {
            if (widget) SetMaterialAndShader(*widget);
        }
    }
}

void UIDynamicAtlas::SetMaterialAndShader(UITexture& uiTexture) const {
    const Look& look = uiTexture.Gray() ? gray_ : main_;
    uiTexture.DrawLikeOthers(look.material.get(), look.shader.get());
}

// ---- Bundles ----

bool UIDynamicAtlas::AddAssetBundle(const std::string& name, engine::Bundle* bundle) {
    if (name.empty() || !bundle) {
        log_error("AddAssetBundle", "name is NullOrEmpty or bundle is null");
        return false;
    }
    if (assetBundleMap.emplace(name, bundle).second) return true;
    log_error("AddAssetBundle", "add {0} when assetBundleMap contains a key named {1}", name, name);
    return false;
}

engine::Bundle* UIDynamicAtlas::GetAssetBundle(const std::string& name) const {
    const auto found = assetBundleMap.find(name);
    return found == assetBundleMap.end() ? nullptr : found->second.get();
}

bool UIDynamicAtlas::UnloadAssetBundle(const std::string& name) {
    assetBundleMap.erase(name);
    return true;
}

bool UIDynamicAtlas::load(const std::string& bundleName, const std::string& iconName,
                          const std::string& name) {
    engine::Bundle* const bundle = GetAssetBundle(bundleName);
    if (!bundle) {
        log_error("GetTexture",
                  "without a AssetBundle named {0} in assetBundleMap or AssetBundle named {1} is "
                  "null",
                  bundleName, bundleName);
        return false;
    }
    engine::Object* const asset = bundle->load(iconName);
    if (!asset)
        log_error("GetTexture", "AssetBundle named {0} not contains {1}", bundleName, iconName);
    auto* const data = engine::as<engine::TextAsset>(asset);
    if (!data) return false;

    const auto& convert = ResCommon::instance().convertWebpTexture;
    Texture2D* const texture =
        convert ? convert(data->bytes(), int(TextureCategory::OtherTexture), true, false) : nullptr;
    destroy_now(data);
    // Named before it is added, because `AddTexture` files a texture under its own name and
    // `GetTexture` looks for exactly this one.
    if (texture) texture->set_name(name);
    return AddTexture(texture);
}

// ---- Showing ----

const UIDynamicAtlas::Loose* UIDynamicAtlas::find_loose(const std::string& name) const {
    const auto found = std::ranges::find(iconTextureMap, name, &Loose::name);
    return found == iconTextureMap.end() ? nullptr : &*found;
}

std::shared_ptr<AtlasTemplate> UIDynamicAtlas::page_of(const std::string& name) const {
    const auto found = atlasTextureMap.find(name);
    return found == atlasTextureMap.end() ? nullptr : found->second;
}

Texture* UIDynamicAtlas::texture_with(const std::string& textureName) const {
    // The page comes first: after `CreatePack` an image is for a moment both packed and loose, and
    // the page is the one that stays.
    if (const auto page = page_of(textureName)) return page->atlasTexture.get();
    const Loose* const loose = find_loose(textureName);
    return loose ? loose->texture.get() : nullptr;
}

bool UIDynamicAtlas::AddTexture(Texture2D* tex) {
    if (!tex) return false;
    if (find_loose(tex->name()) || page_of(tex->name())) {
        VLog::Log(
            "[warning]warning happen when AddTexture in UIDynamicAtlas, warning message is : add a "
            "textName {0} which is already in dynamic",
            tex->name());
        return false;
    }
    iconTextureMap.push_back({tex->name(), tex});
    _rebuild = true;
    return true;
}

bool UIDynamicAtlas::GetTexture(const std::string& bundleName, const std::string& iconName,
                                UITexture* uiTexture) {
    if (!uiTexture) return false;
    const std::string name = bundleName + "/" + iconName;
    if (page_of(name)) {
        if (SetUITextureFromAtlasTexture(*uiTexture, name)) return true;
        VLog::Log(
            "[warning]warning when GetTexture in UIDynamicAtlas, warning message is : get texture "
            "error while atlasTextureMap contains {0}",
            name);
    }
    if (!find_loose(name) && !load(bundleName, iconName, name)) return false;
    Texture2D* const texture = find_loose(name)->texture.get();
    if (!texture) {
        log_error("GetTexture",
                  "get texture error while atlasTextureMap or iconTextureMap contains {0}", name);
        return false;
    }
    show(*uiTexture, name, texture, nullptr);
    return true;
}

bool UIDynamicAtlas::SetUITextureFromAtlasTexture(UITexture& uiTexture,
                                                  const std::string& textureName) {
    const auto page = page_of(textureName);
    if (!page) return false;
    // A name can outlast its place on the page, when the page has ended with the release of
    // another image. Forgetting the name lets `GetTexture` decode the image again.
    if (!page->IsContains(textureName)) {
        VLog::Log(
            "[error]error happen when SetUITextureFromAtlasTexture DynamicAtlas, error message is "
            "{0} is not contains in atlasTemp, remove {0} from atlasTextureMap",
            textureName);
        atlasTextureMap.erase(textureName);
        return false;
    }
    // A widget that stays on its page must not take the page down by leaving it for a moment.
    if (const auto before = uiTextureAtlasMap.find(&uiTexture); before != uiTextureAtlasMap.end()) {
        const auto left = page_of(before->second);
        if (left && left != page) left->ReduceUITextureRef(uiTexture, CacheTime <= 0);
    }
    if (!page->SetTextureByName(uiTexture, textureName)) {
        VLog::Log(
            "[error]error happen when SetUITextureFromAtlasTexture DynamicAtlas, error message is "
            "atlasTemp.SetTextureByName not success");
        return false;
    }
    // Dropped after the page has taken the widget, so a failure above leaves the loose entry as it
    // was. Kept any longer, it would make `ReferenceCount` count the widget twice.
    uiTextureIconMap.erase(&uiTexture);
    show(uiTexture, textureName, page->atlasTexture.get(), &page->textureAssetMap.at(textureName));
    return true;
}

void UIDynamicAtlas::show(UITexture& uiTexture, const std::string& name, Texture* texture,
                          const Rect* part) {
    // Calls off a release that was timed while nobody showed the image. `part` is null for a loose
    // image, which is shown whole, and otherwise gives its place on the page.
    removeRefMap.erase(name);
    (part ? uiTextureAtlasMap : uiTextureIconMap)[&uiTexture] = name;
    uiTexture.ShowDynamic(*this, texture, part);
}

int UIDynamicAtlas::ReferenceCount() const {
    return static_cast<int>(uiTextureIconMap.size() + uiTextureAtlasMap.size());
}

// ---- Packing ----

void UIDynamicAtlas::UpdateDynamicTexture() {
    // The flag is cleared even when there are too few, since the next image sets it again: with a
    // `PackGradient` of 9, the eighth loose image clears it without packing, and the ninth leads
    // to a pass.
    if (!std::exchange(_rebuild, false) || std::ssize(iconTextureMap) < PackGradient) return;
    const std::vector<std::string> packed = CreatePack();
    // The callback is copied, so it may replace `CompleteCallback` while it runs. It is called
    // before the widgets move, and also when no image found room.
    if (const auto callback = CompleteCallback) callback(name(), true, this, {});
    // Walks a copy, because `SetUITextureFromAtlasTexture` erases from the map itself.
    for (const auto& [widget, shown] : ShownImages(uiTextureIconMap)) {
        if (widget && std::ranges::count(packed, shown)) {
            SetUITextureFromAtlasTexture(*widget, shown);
        }
    }
    // Comes last, as the widgets drew with these textures until now. A widget that couldn't be
    // moved is taken off its image here.
    for (const std::string& image : packed) TryReleaseTextureFromIcon(image);
}

std::vector<std::string> UIDynamicAtlas::CreatePack() {
    std::vector<Texture2D*> textures;
    std::vector<std::string> names;
    for (const Loose& image : iconTextureMap) {
        if (!image.texture || !image.texture->readable()) continue;
        textures.push_back(image.texture.get());
        names.push_back(image.name);
    }
    std::size_t packed = 0;
    // One page per round, as long as enough images are left. With 20 images and a `PackGradient`
    // of 9, a first page that takes 12 leaves 8, and those stay loose.
    while (int(names.size() - packed) >= PackGradient) {
        const auto page = std::make_shared<AtlasTemplate>();
        page->name = name() + " atlasTexture " + std::to_string(_currentAtlasId++);
        page->width = page->height = kFirstPageSide;
        Texture2D* texture = nullptr;
        std::vector<Rect> places;
        RectanglePacker::PackTextures(texture, std::span(textures).subspan(packed), page->width,
                                      page->height, kPadding, MaxAtlasSize, places);
        // Not even the first waiting image fits a page. Since the order is kept, those behind it
        // wait too, and another round would only fail again.
        if (!texture) break;
        texture->set_name(page->name);
        page->atlasTexture = texture;
        // The places belong to the first of the textures handed over, so `packed` walks along with
        // them. The page is entered under the name of each image that it holds, and these entries
        // share it.
        for (const Rect& place : places) {
            page->textureAssetMap[names[packed]] = place;
            atlasTextureMap[names[packed++]] = page;
        }
    }
    names.resize(packed);
    return names;
}

int UIDynamicAtlas::GetSizeByNum(int iconNum) const {
    // The first level that suffices wins, so the levels must be listed from small to large. With
    // {256, 18} alone, 18 images give 256 and 19 give `MaxAtlasSize`.
    for (const auto& [side, most] : LevelNums) {
        if (most >= iconNum) return side;
    }
    return MaxAtlasSize;
}

int UIDynamicAtlas::GetAtlasSize(std::span<const Rect> rectangles) const {
    int size = GetSizeByNum(static_cast<int>(rectangles.size()));
    for (const Rect& rectangle : rectangles) {
        const float side = std::max(rectangle.width, rectangle.height);
        if (side > float(size)) size = side > float(MaxAtlasSize) ? -1 : MaxAtlasSize;
    }
    return size;
}

// ---- Releasing ----

void UIDynamicAtlas::ReduceUITextureRef(UITexture& uiTexture) {
    // Looks in both maps, and times a release when no other widget in the same map shows the
    // image. With a `CacheTime` of 30, letting go at 100 makes the image due at 130; if `show`
    // runs for it at 120, that time is struck out.
    for (ShownImages* widgets : {&uiTextureIconMap, &uiTextureAtlasMap}) {
        const auto entry = widgets->extract(&uiTexture);
        if (entry && !widgets->any_shows(entry.mapped())) {
            removeRefMap[entry.mapped()] = engine::Time::real() + CacheTime;
        }
    }
}

void UIDynamicAtlas::release_due() {
    // Collected first, because a release may change `removeRefMap` during the walk. An entry that
    // has vanished by its turn, as when the image is shown again, is skipped.
    std::vector<std::string> due;
    for (const auto& [image, time] : removeRefMap) {
        if (time <= engine::Time::real()) due.push_back(image);
    }
    for (const std::string& image : due) {
        if (removeRefMap.erase(image)) ReleaseTexture(image);
    }
}

void UIDynamicAtlas::ReleaseTexture(const std::string& textureName) {
    TryReleaseTextureFromIcon(textureName);
    TryReleaseTextureFromAtlas(textureName);
}

void UIDynamicAtlas::TryReleaseTextureFromIcon(const std::string& textureName) {
    const auto found = std::ranges::find(iconTextureMap, textureName, &Loose::name);
    if (found == iconTextureMap.end()) return;
    // Holds the texture beyond the erasing of its entry. The widgets are taken off before it is
    // destroyed, so that none is left drawing with it.
    const Ref<Texture2D> texture = found->texture;
    iconTextureMap.erase(found);
    uiTextureIconMap.take_off_all(textureName, texture.get());
    destroy_now(texture.get());
}

void UIDynamicAtlas::TryReleaseTextureFromAtlas(const std::string& textureName) {
    const auto entry = atlasTextureMap.extract(textureName);
    if (!entry) return;
    uiTextureAtlasMap.take_off_all(textureName, entry.mapped()->atlasTexture.get());
    entry.mapped()->ReleaseTexture(textureName);
}

void UIDynamicAtlas::describe(engine::Describe<UIDynamicAtlas>& c) { c.base<DynamicImageSource>(); }

}  // namespace client
