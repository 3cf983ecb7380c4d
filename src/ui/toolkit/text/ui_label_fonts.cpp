// The fonts that all labels share, each label's choice among them, and their materials.

#include <algorithm>
#include <cmath>
#include <map>

#include "core/log/vlog.h"
#include "core/text/text.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/fonts/sdf_font_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/reset.h"
#include "engine/scene/scene.h"
#include "engine/utf16.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/text/ui_label_sdf_ext.h"
#include "ui/toolkit/ui_draw_call.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using engine::Font;
using Sdf = UILabelSDFExt;

// Loads fonts by name from asset bundles, shares them among all labels, and decides which font and
// material a label draws with. GetSDFFont and GetDynamicFont look in a cache, open the bundle on a
// miss and remember the result, failures included. A label goes through reload_font, which tries
// the bitmap font, then the dynamic one, then the default, and use_font puts the choice in place;
// AutoChangeFont repeats the choice when text or size changes. UpdateMat then takes a shared
// material from a pool, and update_draw_call_material writes the label's effect into the draw
// call. The caches and the pool live in one object, fonts.
constexpr std::string_view kArtSuffix = "_bitmap";
constexpr std::string_view kTextShader = "Unlit/Text";
constexpr std::uint32_t kFramesBetweenSweeps = 30;
// A lower bound, not a deadline: the age is checked only when a material is asked for, and one
// sweep removes at most one entry. Five expired entries need five sweeps, each more than 30 frames
// after the last.
constexpr double kSecondsInPool = 180;
// The size at which missing names are dropped. Fonts that did load are kept, so this does not cap
// the cache itself.
constexpr std::size_t kMostFontNames = 256;

// std::less<> lets find take a string_view without building a std::string for each lookup.
template <typename T>
using Cache = std::map<std::string, Ref<T>, std::less<>>;

// One shared material. Name, flag and the material's main texture together are the key by which
// pooled_material finds it.
struct SDFMatPoolInfo {
    std::string fontName;
    bool useBitmapFont;
    Ref<Material> material;
    // When the material was made. A hit does not renew it, so a material in constant use ages as
    // well.
    double time;
};

struct Fonts {
    std::string sForceDefaultFontName;
    bool useForceDefaultFont = false;
    Ref<UIFont> sStaticBitmapFont;
    Ref<Font> mDefaultFont;
    Cache<Font> fontPair;
    Cache<UIFont> sdfFontPair;
    std::vector<SDFMatPoolInfo> sdfMatPool;  // the oldest first
    std::uint32_t checkFrameCount = 0;
} fonts;

// A failed load stays; a font that has been destroyed since, with its root, is loaded again.
template <typename T>
const Ref<T>* cached(const Cache<T>& cache, std::string_view name) {
    // The result has three meanings: a null pointer says the name has to be loaded, a pointer to
    // an empty Ref says it was tried and is missing, and any other points to the font. Callers
    // therefore test the pointer, not the font. An empty Ref with an id other than 0 once held a
    // font, which is how a destroyed one is told from a failed load.
    const auto found = cache.find(name);
    return found != cache.end() && (found->second || found->second.id() == 0) ? &found->second
                                                                              : nullptr;
}

// Other players' markup can name any number of fonts that don't exist: those are forgotten in bulk.
template <typename T>
T* remember(Cache<T>& cache, std::string_view name, T* font) {
    // With 256 names of which 10 loaded, the 246 missing ones go and the new name makes 11. A
    // dropped name is simply tried again when it is next asked for.
    if (cache.size() >= kMostFontNames) {
        std::erase_if(cache, [](const auto& entry) { return !entry.second; });
    }
    cache[std::string(name)] = font;
    return font;
}

std::string without(std::string text, std::string_view part) {
    // Removes the part wherever it occurs, not just at the end, and searches from the start each
    // time: "a_bitmap_bitmap" becomes "a". The part must not be empty, because an empty one is
    // found at 0 for ever and the loop would not end.
    for (std::size_t at; (at = text.find(part)) != text.npos;) text.erase(at, part.size());
    return text;
}

std::string bundle_path(std::string_view asset) {
    return "assetbundle/" + ResCommon::GetOsType() + "/gui/Font/" + std::string(asset) + ".kessab";
}

// Open while it lives.
class FontBundle {
public:
    // The hook may not be set. The bundle then stays empty, and the loaders treat that as a font
    // that does not exist.
    explicit FontBundle(const std::string& path) {
        if (const auto& open = ResCommon::instance().getbundleInStreamingAsset) bundle = open(path);
    }
    // Runs when loading throws as well, so a bundle that was opened is handed back on every path.
    // Do not copy a FontBundle: both copies would unload the same bundle.
    ~FontBundle() {
        const auto& unload = ResCommon::instance().delayToUnload;
        if (bundle && unload) unload(bundle.get());
    }
    Ref<engine::Bundle> bundle;
};

void give_shader(Material* material, Shader* shader) {
    // A shader that was not found leaves the material with the one it has.
    if (material && shader) material->set_shader(shader);
}

UIFont* make_font(engine::Bundle& bundle, const std::string& asset, const std::string& base) {
    const auto* const stored = bundle.load<SceneObject>(asset);
    if (!stored || !stored->component<UIFont>()) return nullptr;
    SceneObject* const object =
        engine::copy(stored, UIRoot::list().empty() ? nullptr : &UIRoot::list()[0]->transform());
    // The name is read later: use_font derives mFontName from it, and RenewFonts tells an art font
    // by its ending. The copy therefore has to be called what the stored object is called.
    object->set_name(stored->name());
    // With no root to hang under, the font would go with the scene it was made in while the cache
    // still points to it.
    if (UIRoot::list().empty()) object->keep_across_scenes();

    UIFont* const font = object->component<UIFont>();
    const std::string table = base + std::string(Sdf::sdfFontAssetSuffix);
    // Without such a table the font keeps its own bitmap glyphs and material, and covers falls
    // back to bmFont.
    if (auto* const fields = bundle.load<engine::SdfFontAsset>(table)) {
        font->sdfFontAsset = fields;
        give_shader(fields->material(), ResCommon::FindShader(Sdf::defaultFontShaderName));
        Sdf::InitSDFMat(fields->material());
        font->set_material(fields->material());
    }
    return font;
}

// True only if the font has every character of the text; a single missing one is enough for false.
// A distance field table, where there is one, decides alone, and the bitmap table is not asked.
bool covers(const UIFont* font, std::string_view text) {
    if (!font) return false;
    const engine::SdfFontAsset* const fields = font->sdfFontAsset.get();
    const BMFont* const table = font->bmFont().get();
    for (std::size_t at = 0; at < text.size();) {
        // take_character moves at forward, which is why the loop has no step of its own.
        const char32_t ch = engine::take_character(text, at);
        if (fields ? !fields->glyph(ch) : !table || !table->ExistChar(ch)) return false;
    }
    return true;
}

Material* pooled_material(const std::string& fontName, bool useBitmapFont, const Material& model) {
    std::vector<SDFMatPoolInfo>& pool = fonts.sdfMatPool;
    // Entries whose material has been destroyed go first, because the search below dereferences
    // each material without a check.
    std::erase_if(pool, [](const SDFMatPoolInfo& entry) { return !entry.material; });
    if (engine::Time::frame() - fonts.checkFrameCount > kFramesBetweenSweeps) {
        fonts.checkFrameCount = engine::Time::frame();
        // New entries are added at the back, so the front is the oldest and the only one worth
        // checking. The sweep comes before the search, so even the wanted material can go: made at
        // second 100 and asked for at 281, it is 181 seconds old, is dropped and is made anew.
        if (!pool.empty() && engine::Time::real() - pool.front().time > kSecondsInPool) {
            pool.erase(pool.begin());
        }
    }
    for (const SDFMatPoolInfo& entry : pool) {
        // The texture tells it from that of a font of the same name that was loaded earlier.
        if (entry.fontName == fontName && entry.useBitmapFont == useBitmapFont &&
            entry.material->main_texture() == model.main_texture()) {
            return entry.material.get();
        }
    }
    // Effects are not part of the key. Two labels with the same font, one outlined and one plain,
    // get the same material here, and their effect values are set on the draw call's material
    // instead.
    pool.push_back({fontName, useBitmapFont, engine::make<Material>(&model), engine::Time::real()});
    return pool.back().material.get();
}

// They would keep its picture.
void forget_materials_of(UIFont& font) {
    const Material* const model = font.material();
    if (!model) return;
    // The comparison is by texture, not by name, so materials of a newer font with the same name
    // survive. Entries already destroyed are left for pooled_material to remove.
    std::erase_if(fonts.sdfMatPool, [model](const SDFMatPoolInfo& entry) {
        return entry.material && entry.material->main_texture() == model->main_texture();
    });
}

}  // namespace

Ref<Font> UILabel::sStaticFont;

namespace {
// Fonts is listed as one item, so a field added to that struct is covered without a line of its
// own here.
const engine::Reset reset{fonts,
                          UILabel::sStaticFont,
                          UILabel::defaultFontPrefix,
                          UILabel::autoUseBitmapMaxFontSize,
                          WDGTText::standardChar,
                          WDGTText::standardString,
                          Sdf::enableSDFExtGlobally,
                          Sdf::enableShaderFontStyleGlobally,
                          Sdf::baselineCorrection,
                          Sdf::advanceCorrection,
                          Sdf::sdfSpaceMultiplier,
                          Sdf::effect_advance};
}  // namespace

// ---- Loading ----

UIFont* UILabel::GetSDFFont(std::string_view name, bool artFont) {
    // Keys are base names without a suffix, so a plain name is found at once and a suffixed one at
    // the second look below. Both variants of a font share one entry: artFont matters only when
    // the font is loaded, and after that whichever came first is returned.
    if (const Ref<UIFont>* known = cached(fonts.sdfFontPair, name)) return known->get();
    std::string base = without(without(std::string(name), kArtSuffix), Sdf::sdfFontSuffix);
    if (base.empty() && fonts.useForceDefaultFont) base = fonts.sForceDefaultFontName;
    if (base.empty()) return nullptr;
    if (const Ref<UIFont>* known = cached(fonts.sdfFontPair, base)) return known->get();

    // The base "hero" is looked for as "hero_bitmap" when an art font is wanted, and with the
    // distance field suffix otherwise.
    const std::string asset = base + std::string(artFont ? kArtSuffix : Sdf::sdfFontSuffix);
    const std::string path = bundle_path(asset);
    VLog::Log("[keypath] GetSDFFont LoadRequest {0}", path);
    UIFont* font = nullptr;
    try {
        // A variable declared in the condition lives through the else branches too, so the bundle
        // is still open while make_font reads from it.
        if (const FontBundle open(path); !open.bundle) {
            VLog::Log("[keypath] GetBitmapFont Font not exist {0}", path);
        } else if (!(font = make_font(*open.bundle, asset, base))) {
            VLog::Log("[keypath] Font {0} Load Failed", path);
        }
    } catch (const std::exception& error) {
        VLog::Log("[keypath] bitmapFont {0} load error", error.what());
    }
    // A failure, an exception included, is remembered as null under the base name, so labels that
    // keep asking do not open the bundle each time. FontHasCome lifts that when the font arrives.
    return remember(fonts.sdfFontPair, base, font);
}

Font* UILabel::GetDynamicFont(std::string_view name) {
    if (name.empty()) return nullptr;
    // Here the name is the key as it stands; no suffix is taken off as in GetSDFFont.
    if (const Ref<Font>* known = cached(fonts.fontPair, name)) return known->get();

    const std::string path = bundle_path(name);
    VLog::Log("[keypath] GetDynamicFont LoadRequest {0}", path);
    Font* font = nullptr;
    try {
        if (const FontBundle open(path); !open.bundle) {
            VLog::Log("[keypath] GetDynamicFont Font not exist {0}", path);
        } else if ((font = open.bundle->load<Font>(name))) {
            give_shader(font->material(), ResCommon::FindShader(kTextShader));
            VLog::Log("[keypath] DynamicFont {0} Load Success", path);
        }
    } catch (const std::exception& error) {
        VLog::Log("[keypath] DynamicFont {0} load error", error.what());
    }
    return remember(fonts.fontPair, name, font);
}

std::string UILabel::DefaultFontName() {
    std::string name = fonts.useForceDefaultFont ? fonts.sForceDefaultFontName : defaultFontPrefix;
    // Asking for the name also fills both static fonts, and FontHasCome calls this for that effect
    // alone. If either is missing both are fetched again, which costs little because the caches
    // answer, failures included.
    if (!fonts.sStaticBitmapFont || !sStaticFont) {
        fonts.sStaticBitmapFont = GetSDFFont(name, false);
        sStaticFont = GetDynamicFont(name);
    }
    return name;
}

const std::string& UILabel::ForceDefaultFontName() { return fonts.sForceDefaultFontName; }

void UILabel::set_ForceDefaultFontName(std::string name) {
    fonts.useForceDefaultFont |= !name.empty();
    fonts.sForceDefaultFontName = std::move(name);
}

Font* UILabel::defaultFont() {
    // Tried again on each call until it succeeds. The result can still be null, and reload_font
    // allows for that.
    if (!fonts.mDefaultFont) fonts.mDefaultFont = GetDynamicFont(DefaultFontName());
    if (!fonts.mDefaultFont) VLog::LogWarning("DefaultFont load error!");
    return fonts.mDefaultFont.get();
}

void UILabel::ClearFont() {
    // Only the two maps are emptied. The static fonts, the material pool and the labels keep what
    // they refer to, while the next request by name loads afresh.
    fonts.fontPair.clear();
    fonts.sdfFontPair.clear();
}

void UILabel::RenewFonts() {
    std::map<const engine::Object*, engine::Object*> successors;
    std::vector<Ref<UIFont>> replaced;
    // The map is emptied before the loop so that GetSDFFont misses and really loads. Names that
    // had failed are not carried over and can be tried again too.
    for (const auto& [name, font] : std::exchange(fonts.sdfFontPair, {})) {
        if (!font) continue;
        UIFont* const next = GetSDFFont(name, font->name().ends_with(kArtSuffix));
        // Without a successor the old font stays in use: it is neither replaced in the labels nor
        // destroyed below.
        if (!next) continue;
        successors[font.get()] = next;
        replaced.push_back(font);
    }
    for (const auto& [name, font] : std::exchange(fonts.fontPair, {})) {
        Font* const next = font ? GetDynamicFont(name) : nullptr;
        if (next) successors[font.get()] = next;
    }
    const auto renew = [&]<typename T>(Ref<T>& font) {
        const auto next = successors.find(font.get());
        if (next != successors.end()) font = static_cast<T*>(next->second);
    };
    renew(fonts.sStaticBitmapFont);
    renew(fonts.mDefaultFont);
    renew(sStaticFont);
    for (UILabel* label : engine::Scene::components<UILabel>(true)) {
        const auto next = successors.find(label->ambigiousFont());
        if (next != successors.end()) label->set_ambigiousFont(next->second);
    }
    // The old fonts go last, once the statics and the labels have moved to their successors. Their
    // pooled materials are dropped first, because finding them needs the old font's material.
    for (const Ref<UIFont>& font : replaced) {
        forget_materials_of(*font);
        engine::destroy(&font->object());
    }
}

void UILabel::FontHasCome(std::string_view bundle) {
    const std::string name = without(without(std::string(bundle), kArtSuffix), Sdf::sdfFontSuffix);
    const auto forget_missing = [&name](auto& cache) {
        const auto found = cache.find(name);
        if (found != cache.end() && !found->second) cache.erase(found);
    };
    // A name that lost nothing in the stripping means a dynamic font, any other a bitmap font:
    // "hero" clears a failure in fontPair, "hero_bitmap" one in sdfFontPair. An entry that holds a
    // font is left alone.
    name == bundle ? forget_missing(fonts.fontPair) : forget_missing(fonts.sdfFontPair);
    DefaultFontName();  // it may be that one
    for (UILabel* label : engine::Scene::components<UILabel>(true)) {
        // Labels of that name are reloaded even if they have a font, since it may be the default
        // standing in. Labels with no font at all are reloaded whatever their name, because the
        // newcomer may be the default.
        if (label->mFontName != name && label->ambigiousFont()) continue;
        label->reload_font();
        label->AutoChangeFont(true);
    }
}

// While this is null AutoChangeFont does nothing. DefaultFontName, or a reload that finds a bitmap
// font, fills it again.
void UILabel::ResetBitmapFont() { fonts.sStaticBitmapFont = nullptr; }
bool UILabel::IsBitmapFontNull() { return !fonts.sStaticBitmapFont; }

void UILabel::ChangeFontParent() {
    const UIRoot* const root = UIRoot::ActiveMainRoot();
    // Fonts hang under a root and would be destroyed with it, so this moves the loaded ones to the
    // root that is active now. Without such a root nothing moves.
    for (const auto& [name, font] : fonts.sdfFontPair) {
        if (root && font) font->transform().set_parent(&root->transform(), false);
    }
}

// ---- Shaders and textures ----

void UILabel::rebind_all() {
    // Callers change the shared materials first and then call this. give_font_a_shader only fills
    // in a missing shader, so it does not undo what they have just set.
    mList.walk([](UILabel& label) {
        label.give_font_a_shader();
        label.MarkAsChanged();
        label.RebindPanel();
    });
}

void UILabel::UpdateDynamicShader(Shader* shader) {
    for (const auto& [name, font] : fonts.fontPair) {
        if (font) give_shader(font->material(), shader);
    }
    rebind_all();
}

void UILabel::UpdateSDFShader(Shader* shader) {
    // Pooled materials are separate from the fonts' own, so both have to be given the shader;
    // otherwise labels already drawing from the pool would keep the old one.
    for (const SDFMatPoolInfo& entry : fonts.sdfMatPool) {
        give_shader(entry.material.get(), shader);
    }
    for (const auto& [name, font] : fonts.sdfFontPair) {
        if (font && font->isUsingSDF()) give_shader(font->material(), shader);
    }
    rebind_all();
}

void UILabel::SetFontShadow(std::string_view fontName, float offset) {
    // The offset goes into the font's own material, so it applies to every label that draws with
    // that material, not to one label.
    Font* const font = GetDynamicFont(fontName);
    if (!font) return;
    Material* const material = font->material();
    give_shader(material, ResCommon::FindShader("Unlit/Text shadow"));
    // If the shader was not found the material still has its previous one, which may not know this
    // property.
    if (material->has_property("_ShadowOffset")) {
        material->set("_ShadowOffset", offset);
    }
    rebind_all();
}

// Content brings no shaders for fonts: they are the game's.
void UILabel::give_font_a_shader() {
    Material* const used = material();
    // Fills a gap only: a shader set earlier, such as the one from SetFontShadow, stays. Fonts
    // with an atlas are left alone.
    if (!used || used->shader() || (mFont && mFont->atlas())) return;
    const bool fields = mFont && mFont->last().isUsingSDF();
    used->set_shader(ResCommon::FindShader(fields ? Sdf::defaultFontShaderName : kTextShader));
}

void UILabel::listen_to_engine() {
    static bool listening = false;
    // The exchange makes the first call register the handlers and each later one return, so they
    // are not added twice.
    if (std::exchange(listening, true)) return;
    Font::texture_rebuilt.add(OnFontChanged);
    engine::Application::paused.add([](bool paused) {
        mList.walk([paused](UILabel& label) {
            // Acts on the return from a pause, not on its start, and only for labels that have a
            // dynamic font.
            if (!paused && label.trueTypeFont()) label.Invalidate(false);
        });
    });
}

// Labels ask for their glyphs now, so that the texture has settled before the first is refilled.
void UILabel::OnFontChanged(Font& font) {
    VLog::IfLog("OnFontTextureChanged  OnFontTextureChanged  OnFontTextureChanged {0}",
                font.name());
    mList.walk([&font](UILabel& label) {
        // Fonts are matched by name, so a label holding another Font object of the same name is
        // refreshed too.
        if (!label.trueTypeFont() || label.trueTypeFont()->name() != font.name()) return;
        WDGTText engine = label.text_settings();
        engine.Update();
        engine.Prepare(to_utf16(label.mText));
        label.MarkAsChanged();
    });
    UIPanel::RefillInThisPass();
}

void UILabel::OnStaticFontChanged() {
    fonts.sStaticBitmapFont = GetSDFFont(defaultFontPrefix, false);
    for (UILabel* label : engine::Scene::components<UILabel>(true)) {
        // Only labels with a bitmap font are reloaded by name; the others get their chance in
        // AutoChangeFont, which is forced because neither text nor size has changed.
        if (label->mFont) label->reload_font();
        label->MarkAsChanged();
        label->AutoChangeFont(true);
    }
}

// ---- One label's font ----

UIFont* UILabel::bitmapFont() const { return mFont.get(); }

Font* UILabel::trueTypeFont() const {
    // The label's own dynamic font comes before the one inside its bitmap font. ambigiousFont asks
    // in the opposite order, bitmap font first.
    return mTrueTypeFont ? mTrueTypeFont.get() : mFont ? mFont->dynamicFont() : nullptr;
}

engine::Object* UILabel::ambigiousFont() const {
    return mFont ? mFont.object() : mTrueTypeFont.object();
}

void UILabel::use_font(UIFont* bitmap, Font* dynamic) {
    // Only a bitmap font rewrites the name. A dynamic one may be the default standing in for a
    // font not yet there, and the label has to keep the wanted name so that FontHasCome can find
    // it.
    if (bitmap) mFontName = without(bitmap->name(), Sdf::sdfFontSuffix);
    mFont = bitmap;
    mTrueTypeFont = dynamic;
    // This material came from the previous font or was set for it, and material() would prefer it
    // to that of the new one. It has to go before give_font_a_shader, which works on what
    // material() returns.
    mDesignedMat = nullptr;
    give_font_a_shader();
    MarkAsChanged();
    RebindPanel();
    if (dynamic) process();
}

void UILabel::set_bitmapFont(UIFont* font) {
    if (font != mFont.get()) use_font(font, nullptr);
}

void UILabel::set_trueTypeFont(Font* font) {
    if (font != mTrueTypeFont.get()) use_font(nullptr, font);
}

void UILabel::set_ambigiousFont(engine::Object* font) {
    if (UIFont* bitmap = engine::as<UIFont>(font)) return set_bitmapFont(bitmap);
    set_trueTypeFont(engine::as<Font>(font));
}

void UILabel::set_FontName(std::string name) {
    if (name == mFontName) return;
    mFontName = std::move(name);
    // reload_font returns at once for an empty name, so the fonts have to be cleared here.
    if (mFontName.empty()) return use_font(nullptr, nullptr);
    reload_font();
}

void UILabel::set_useBitmapFont(bool on) {
    if (std::exchange(bUseBitmapFont, on) != on) reload_font();
}

void UILabel::reload_font() {
    if (mFontName.empty()) return;
    if (UIFont* bitmap = bUseBitmapFont ? GetSDFFont(mFontName, useArtFont) : nullptr) {
        // Any bitmap font that loads becomes the static one, which also switches AutoChangeFont
        // on.
        fonts.sStaticBitmapFont = bitmap;
        return use_font(bitmap, nullptr);
    }
    Font* dynamic = GetDynamicFont(mFontName);
    if (!dynamic) {
        // bUseBitmapFont and mFontName stay as they were, so the label still records what it
        // wanted while it draws with the default.
        dynamic = defaultFont();
        VLog::LogError(
            "UILabel.OnStart  font not found, use defaultFont     useBitmapFont[{0}]  "
            "FontName[{1}]  defaultFont[{2}]",
            bUseBitmapFont, mFontName, dynamic ? dynamic->name() : std::string());
    }
    use_font(nullptr, dynamic);
}

bool UILabel::AutoChangeFont(bool force) {
    AutoChangeFontInfo& checked = autoChangeFontInfo;
    if (useArtFont || mText.empty() || mFontName.empty() || !fonts.sStaticBitmapFont) return false;
    // The covering test walks the whole text, so it is skipped while text and size are the same as
    // at the last check. Callers that have changed the fonts themselves pass force.
    if (!force && mFontSize == checked.lastSize && mText == checked.lastText) return false;
    checked.lastText = mText;
    checked.lastSize = mFontSize;

    const engine::Object* const before = ambigiousFont();
    UIFont* const bitmap = GetSDFFont(mFontName, false);
    // One font serves the whole label: if a single character is missing from the bitmap font, all
    // of the text moves to the dynamic one.
    if (!forUseDynamicFont && covers(bitmap, mText)) {
        set_useBitmapFont(true);
        // The flag may have been on already while the label drew with a fallback.
        // set_useBitmapFont then does nothing, and the font has to be put in place directly.
        if (!mFont) use_font(bitmap, nullptr);
    } else if (!trueTypeFont()) {
        // Set directly, since set_useBitmapFont would skip the reload if the flag were already
        // off.
        bUseBitmapFont = false;
        reload_font();
    }
    return ambigiousFont() != before;
}

void UILabel::SetForceUseDynamicFont(bool on) {
    VLog::LogWarning("SetForceUseDynamicFont {0}", on);
    forUseDynamicFont = on;
    AutoChangeFont();
}

bool UILabel::GlyphAvailable(char32_t) const {
    return mFont && mFont->bmFont() && mFont->bmFont()->GetGlyph('*');
}

// ---- Its material ----

Material* UILabel::material() {
    // The first that is set wins: the designed material, which set_material and UpdateMat write,
    // then the stored one, then that of the bitmap font or the dynamic font.
    if (mDesignedMat) return mDesignedMat.get();
    if (mMaterial) return mMaterial.get();
    return mFont ? mFont->material() : mTrueTypeFont ? mTrueTypeFont->material() : nullptr;
}

void UILabel::set_material(Material* material) {
    if (material == mDesignedMat.get()) return;
    mDesignedMat = material;
    MarkAsChanged();
    RebindPanel();
}

bool UILabel::CanMergeFontDc(UIWidget& other) {
    const UILabel* const label = engine::as<UILabel>(&other);
    // Name and flag say what a label asked for, not what it got. The last test separates a label
    // drawing with its bitmap font from one that asked for the same and fell back to a dynamic
    // font.
    return label && label->mFontName == mFontName && label->bUseBitmapFont == bUseBitmapFont &&
           bool(label->mFont) == bool(mFont);
}

float UILabel::GetOutLineThickness(Effect effect) const {
    if (effect == Effect::OutlineAndShadow) return mEffectOutlineDilate;
    // Relies on the order of the enumerators: the other outline styles have to lie between Outline
    // and Outline32. None and Shadow give 0.
    return effect >= Effect::Outline && effect <= Effect::Outline32 ? Sdf::Default_OutlineWidth : 0;
}

// False for a font that has no pooled material: its effects are copies.
bool UILabel::UpdateMat(Vector4& effectArgs) {
    // Looks only in the cache and loads nothing. On false neither the label's material nor
    // effectArgs has been touched.
    const Ref<UIFont>* const font = cached(fonts.sdfFontPair, mFontName);
    if (!font || !*font || !(*font)->isUsingSDF() || !(*font)->material()) return false;
    mDesignedMat = pooled_material(mFontName, bUseBitmapFont, *(*font)->material());
    const float outline = GetOutLineThickness(mEffectStyle);
    // The layout is offset x, offset y, underlay dilate, outline width. A Shadow style with
    // distance (1, -1) and dilate 0.2 gives (1, -1, 0.2, 0); without a shadow the default offsets
    // are used with a dilate of 0.
    effectArgs =
        mEffectStyle == Effect::Shadow || mEffectStyle == Effect::OutlineAndShadow
            ? Vector4(mEffectDistance, mEffectUnderlayDilate, outline)
            : Vector4(Sdf::Default_UnderlayOffsetX, Sdf::Default_UnderlayOffsetY, 0, outline);
    return true;
}

void UILabel::update_draw_call_material(UIDrawCall* drawCall) {
    // Names and the values below are paired by index, so both lists have to change together.
    static const engine::Property kProperties[]{"_OutlineWidth",    "_OutlineColor",
                                                "_UnderlayOffsetX", "_UnderlayOffsetY",
                                                "_UnderlayColor",   "_UnderlayDilate"};
    Material* const material = drawCall ? drawCall->dynamicMaterial() : nullptr;
    if (!material) return;
    constexpr Vector4 kClear{0};
    const Vector4 color(mEffectColor.r, mEffectColor.g, mEffectColor.b, mEffectColor.a);
    const auto number = [](float value) { return Vector4(value, 0, 0, 0); };
    const bool shadow = mEffectStyle == Effect::Shadow || mEffectStyle == Effect::OutlineAndShadow;
    const bool outline = has_effect() && mEffectStyle != Effect::Shadow;
    // Each property gets a value, also those the style does not use: an unused colour is cleared
    // and an unused offset gets its default, so nothing is left over from a label that used this
    // material before.
    const std::array values{number(GetOutLineThickness(mEffectStyle)),
                            outline ? color : kClear,
                            number(shadow ? mEffectDistance.x : Sdf::Default_UnderlayOffsetX),
                            number(shadow ? mEffectDistance.y : Sdf::Default_UnderlayOffsetY),
                            shadow ? color : kClear,
                            number(shadow ? mEffectUnderlayDilate : Sdf::Default_UnderlayDilate)};

    // The labels of a draw call come one after another, and mostly have the same.
    static auto last = std::pair(~std::uint64_t{0}, values);
    // The memory is shared by all labels. Ten labels in a row with one material and the same
    // effect write once and return nine times. It starts out with the first call's own values, so
    // the odd initial stamp is what makes that call write.
    if (last == std::pair(material->values().stamp(), values)) return;
    for (std::size_t i = 0; i < values.size(); ++i) material->set(kProperties[i], values[i]);
    // The stamp is read after the writes, so that it describes the material as this call left it.
    last = {material->values().stamp(), values};
}

}  // namespace client
