/*
 * Shows one named sprite of an atlas that is fetched by name, and derives its size, borders and
 * UVs from the sprite's data. Naming an atlas raises the dirty flag; OnStart then fetches at once
 * or hands the sprite to a list, and InitAfterLoadAtlas tells the window, takes the size and runs
 * the callbacks. The sprite's data is looked up by name when needed and cached in mSprite until
 * the atlas, the name or the widget changes. hasRefAtlas records that a reference to the atlas is
 * held, which Clear gives back.
 */
#include "ui/toolkit/sprites/ui_sprite.h"

#include "core/log/vlog.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

const engine::Reset reset{UISprite::ReduceAtlasCountHandler};

bool decoder_serves_sprites() { return UIHelper::UIUseAsynDecode && UIHelper::GameRunning; }

// Left, bottom, right, top in x, y, z, w, the order that border() uses too.
Vector4 padding_of(const UISpriteData& sprite) {
    return {sprite.paddingLeft, sprite.paddingBottom, sprite.paddingRight, sprite.paddingTop};
}

// A 60 by 40 sprite with the padding (2, 3, 4, 5) comes to 66 by 48.
Vector2 padded_size(const UISpriteData& sprite, Vector4 padding) {
    return Vector2(sprite.width, sprite.height) +
           Vector2(padding.x + padding.z, padding.y + padding.w);
}

Vector2 whole_size(const UISpriteData& sprite) { return padded_size(sprite, padding_of(sprite)); }

}  // namespace

// ---- Which sprite ----

UIAtlas* UISprite::atlas() const { return mAtlas.get(); }

// A sprite name that is already set is kept and looked up in the new atlas; only an empty one
// takes the atlas's first sprite. The panel is rebound because the material comes from the atlas.
void UISprite::set_atlas(UIAtlas* atlas) {
    if (hasBeenDestroyed || atlas == mAtlas.get()) return;
    mAtlas = atlas;
    mSprite = nullptr;
    if (atlas && mSpriteName.empty()) adopt_first();
    set_changed();
    RebindPanel();
}

// Setting the same name again does nothing while the atlas is held, but asks for it anew when
// there is none.
void UISprite::set_AtlasName(std::string name) {
    if (name == mAtlasName && mAtlas) return;
    // Must come before the new name is stored: Clear gives the reference back under mAtlasName,
    // which still has to be the old one.
    Clear();
    mAtlasName = std::move(name);
    // Forgetting the size lets OnSpriteInit take the next picture's size even if the widget was
    // resized since the last one.
    pictures_size_.reset();
    set_spriteName("");
    set_dirty(true);
    set_changed();
}

void UISprite::set_spriteName(std::string_view name) {
    if (name == mSpriteName) return;
    mSpriteName = name;
    mSprite = nullptr;
    set_changed();
}

std::shared_ptr<UISpriteData> UISprite::GetAtlasSprite() {
    return find_sprite() ? mSprite : nullptr;
}

// Returns the cached data or looks it up. An empty name adopts the atlas's first sprite; a name
// the atlas doesn't have gives null, is kept, and is tried again on the next call.
UISpriteData* UISprite::find_sprite() {
    if (!mAtlas) return nullptr;
    if (mSprite) return mSprite.get();
    if (mSpriteName.empty()) {
        adopt_first();
    } else if (auto named = mAtlas->GetSprite(mSpriteName)) {
        adopt(std::move(named));
    }
    return mSprite.get();
}

void UISprite::adopt(std::shared_ptr<UISpriteData> sprite) {
    // Read before the next line moves the pointer away.
    mSpriteName = sprite->name;
    mSprite = std::move(sprite);
    set_changed();
}

void UISprite::adopt_first() {
    if (const auto& all = mAtlas->spriteList(); !all.empty()) adopt(all.front());
}

void UISprite::OnUpdate() {
    // With a change pending, the next use looks the name up again instead of drawing from old
    // data.
    if (changed()) mSprite = nullptr;
}

// ---- Fetching the atlas ----

void UISprite::set_dirty(bool dirty) {
    mDirty = dirty;
    if (dirty) request_resources();
}

// Fetches directly if the sprite ignores batching or windows don't open synchronously; otherwise
// the sprite is pushed into the list, provided it is dirty and has an atlas name.
void UISprite::OnStart() {
    OnSpriteInit();
    if (ignoreBatch || !UIHelper::openWindowSyn) {
        // Lowered before the fetch, so that a callback naming another atlas meanwhile leaves the
        // flag raised.
        mDirty = false;
        return InitAtlas();
    }
    const auto& push = ResCommon::instance().pushSpriteIntoCreateContentList;
    // A copy, to be compared after the push: if "hud" was asked for and the name is now "map", the
    // sprite stays dirty and UpdateRes starts over.
    const std::string asked = mAtlasName;
    if (mDirty && !asked.empty() && push) push(this);
    mDirty = mAtlasName != asked;  // a callback may have named the next one already
}

void UISprite::UpdateRes() {
    if (mDirty) OnStart();
}

void UISprite::FetchAnew() {
    if (!mAtlas) set_dirty(true);
}

void UISprite::disable() {
    // Set directly, since set_dirty would also request resources for a widget being hidden. The
    // next UpdateRes goes through OnStart again.
    mDirty = true;
    UIBasicSprite::disable();
}

UIAtlas* UISprite::fetch_atlas(voidDelegate loaded, bool frameEffect) {
    const auto& get = ResCommon::instance().getAtlas;
    return get ? get(&object(), std::string(mAtlasName), std::move(loaded), frameEffect) : nullptr;
}

// Ends in one of three ways: the window is told at once because there is nothing to wait for, the
// decoder takes over, or the atlas is fetched. A fetch that returns null leaves the rest to the
// completion, if one was given.
void UISprite::request_atlas(bool decoder_serves, bool frameEffect, void (*loaded)(UISprite&)) {
    if (mAtlasName.empty()) return CheckNeedOpenWindow();
    // The copy of a sprite comes with its original's atlas, and has yet to hold it. If that is the
    // default one, it has yet to ask for its own.
    if (mAtlas && !mDirty && (hasRefAtlas || !mAtlas->is_default())) {
        // Fetched only for the reference, as the atlas is already in place. The flag stays false
        // if the fetch gives nothing, so a later request tries again.
        if (!hasRefAtlas) hasRefAtlas = fetch_atlas({}, frameEffect) != nullptr;
        return CheckNeedOpenWindow();
    }
    voidDelegate completion;
    if (decoder_serves) {
        const auto& waits = ResCommon::instance().checkDecodingAtlas;
        // True ends the request here; otherwise the fetch below goes ahead without a completion.
        if (waits && waits(this)) return;
    } else {
        // A sprite that has ended, or names another atlas, has told its window already.
        completion = [self = Ref(this), name = mAtlasName, loaded] {
            if (self && self->mAtlasName == name) loaded(*self);
        };
    }
    if (UIAtlas* const atlas = fetch_atlas(std::move(completion), frameEffect)) {
        // The atlas has to be set first, because the gray material and the size taken in
        // InitAfterLoadAtlas depend on it.
        set_atlas(atlas);
        InitAfterLoadAtlas();
    }
}

void UISprite::InitAtlas() {
    request_atlas(decoder_serves_sprites(), false, [](UISprite& sprite) {
        UIAtlas* const atlas = sprite.fetch_atlas({}, false);
        // This atlas is already in place, and going on would run the load callbacks once more.
        if (atlas && atlas == sprite.atlas()) return;
        sprite.set_atlas(atlas);
        if (atlas) return sprite.InitAfterLoadAtlas();
        VLog::Log("Can't find Atlas {0}", sprite.mAtlasName);
        // The window is told of a failed load too.
        sprite.CheckNeedOpenWindow();
    });
}

void UISprite::InitAfterLoadAtlas() {
    // First: showing the window may end the sprite, which then has to give the reference back.
    hasRefAtlas = true;
    CheckNeedOpenWindow();
    if (hasBeenDestroyed) return;
    // From here on the order matters to the callbacks: they run last and find the material and the
    // size settled.
    set_changed();
    if (mGray) InitGray();
    OnSpriteInit();
    // Both callbacks are called through copies, as they may replace themselves or call Clear,
    // which empties resLoadCallback.
    if (const voidDelegate callback = ResLoadCallback) callback();
    engine::LuaFunction(resLoadCallback).call();
}

// Takes the picture's size, unless the widget was resized in the meantime. If 66 by 48 was taken
// last time and the widget is now 100 by 48, it is left alone; keeps_size_ protects the size even
// when the two are equal. Sliced sprites never take it.
void UISprite::OnSpriteInit() {
    // The exchange turns a stored false into the centre type just once, so a centre type set later
    // isn't overwritten.
    if (!std::exchange(mFillCenter, true)) set_centerType(AdvancedType::Invisible);
    if (!mAtlas || type() == Type::Sliced || !PerfectAfterLoad) return;
    if (pictures_size_ && (keeps_size_ || *pictures_size_ != localSize())) return;
    take_pictures_size();
    pictures_size_ = localSize();
    keeps_size_ = false;
}

// The first time, MakePixelPerfect does the whole job; later only the size is taken.
void UISprite::take_pictures_size() {
    const auto take = [this] {
        if (!pictures_size_) return MakePixelPerfect();
        // Its place and scale may be a script's by now.
        if (const auto* const sprite = find_sprite()) take_size(whole_size(*sprite) * pixelSize());
    };
    if (anchorType == AnchorType::None) return take();
    CheckAnchor();
    const auto points = anchors();
    // The anchors' values are saved after CheckAnchor and put back after the resize, so taking the
    // picture's size leaves the anchoring as it was set.
    std::array<std::pair<float, int>, 4> before;
    for (std::size_t i = 0; i < 4; ++i) before[i] = {points[i]->relative, points[i]->absolute};
    take();
    for (std::size_t i = 0; i < 4; ++i)
        std::tie(points[i]->relative, points[i]->absolute) = before[i];
}

// Gives up the atlas but keeps both names. The exchange makes sure that a reference is given back
// once, even if Clear is called again.
void UISprite::Clear() {
    // Frame sprites wait for the decoder also while the game isn't running.
    const auto& cancel = ResCommon::instance().cancelDecodingAtlas;
    if (cancel && UIHelper::UIUseAsynDecode) cancel(this);
    set_atlas(nullptr);
    if (std::exchange(hasRefAtlas, false) && ReduceAtlasCountHandler) {
        ReduceAtlasCountHandler(this, mAtlasName);
    }
    resLoadCallback = nullptr;
    CheckNeedOpenWindow();
}

// ---- What it is drawn with ----

void UISprite::set_Gray(bool gray) {
    if (std::exchange(mGray, gray) != gray) InitGray();
}

void UISprite::InitGray() {
    // Without an atlas the flag alone is kept, and InitAfterLoadAtlas calls this again.
    if (!mAtlas) return;
    if (mGray) mAtlas->need_gray_material();
    RebindPanel();
}

Material* UISprite::material() {
    if (!mAtlas) return nullptr;
    Material* const gray = mGray ? mAtlas->need_gray_material() : nullptr;
    // If the atlas has no gray material to give, the sprite is drawn with the normal one.
    return gray ? gray : mAtlas->spriteMaterial();
}

Shader* UISprite::shader() { return mShader ? mShader.get() : UIBasicSprite::shader(); }

void UISprite::set_shader(Shader* shader) {
    if (shader == mShader.get()) return;
    mShader = shader;
    // Asks shader() again instead of passing the parameter, so that null falls back to the base's
    // shader.
    if (drawCall()) drawCall()->set_shader(this->shader());
}

bool UISprite::premultipliedAlpha() { return mAtlas && mAtlas->premultipliedAlpha(); }

// ---- Size and quads ----

void UISprite::set_fillCenter(bool fill) {
    if (fill != fillCenter()) set_centerType(fill ? AdvancedType::Sliced : AdvancedType::Invisible);
}

float UISprite::pixelSize() { return mAtlas ? mAtlas->pixelSize() : 1; }

Vector4 UISprite::border() {
    const UISpriteData* const sprite = find_sprite();
    if (!sprite) return UIBasicSprite::border();
    return {sprite->borderLeft, sprite->borderBottom, sprite->borderRight, sprite->borderTop};
}

int UISprite::minWidth() {
    if (type() != Type::Sliced && type() != Type::Advanced) return UIBasicSprite::minWidth();
    const UISpriteData* const sprite = find_sprite();
    const Vector4 padding = sprite ? padding_of(*sprite) : Vector4(0);
    // Left padding 2 and right padding 4 at a pixel size of 0.5 come to 3.
    return smallest(0, WDGTMath::RoundToInt(pixelSize() * (padding.x + padding.z)));
}

int UISprite::minHeight() {
    if (type() != Type::Sliced && type() != Type::Advanced) return UIBasicSprite::minHeight();
    const UISpriteData* const sprite = find_sprite();
    const Vector4 padding = sprite ? padding_of(*sprite) : Vector4(0);
    return smallest(1, WDGTMath::RoundToInt(padding.y + padding.w));  // unscaled, as layouts expect
}

Vector4 UISprite::drawingDimensions() {
    const float scale = pixelSize();
    std::optional<Picture> picture;
    if (const UISpriteData* const sprite = find_sprite()) {
        Vector4 padding = padding_of(*sprite) * scale;
        if (padding != Vector4(0)) {
            // Scaled padding is brought to whole units, halves going to the even number by
            // default: 5 at a pixel size of 0.5 is 2.5 and becomes 2.
            for (int side = 0; side < 4; ++side) padding[side] = std::nearbyint(padding[side]);
        }
        picture = {padded_size(*sprite, padding), padding};
    }
    return drawn_area(picture, border() * scale);
}

// The size includes the padding: 66 by 48 at a pixel size of 0.5 becomes 33 by 24. It also lowers
// keeps_size_, so a later load may set the size again.
void UISprite::MakePixelPerfect() {
    const UISpriteData* const sprite = find_sprite();
    if (!sprite) return;
    UIBasicSprite::MakePixelPerfect();
    take_size(whole_size(*sprite) * pixelSize());
    keeps_size_ = false;
}

void UISprite::warn_once_of_missing_sprite() {
    // Fills come again and again, so a name is reported only when it differs from the last one
    // reported. The caller has checked that there is an atlas.
    if (mSpriteName == missing_) return;
    missing_ = mSpriteName;
    VLog::LogWarning("The atlas {0} has no sprite {1}", mAtlas->name(), mSpriteName);
}

// Gives the UVs of the whole sprite and of the part inside its border, which are the same without
// a border. False means there is nothing to draw.
bool UISprite::find_uvs(Rect& outer, Rect& inner) {
    const Texture* const texture = mainTexture();
    if (!texture || !mAtlas) return false;
    // Stored directly and not through adopt, which would mark the widget as changed in the middle
    // of a fill.
    if (!mSprite) mSprite = mAtlas->GetSprite(mSpriteName);
    if (!mSprite) {
        warn_once_of_missing_sprite();
        return false;
    }
    const Vector4 rect(mSprite->x, mSprite->y, mSprite->width, mSprite->height), by = border();
    outer = WDGTMath::ConvertToTexCoords({rect.x, rect.y, rect.z, rect.w}, *texture);
    inner = outer;
    if (by == Vector4(0)) return true;
    // The sprite's y counts from the top, so the top border moves the start. The rect (10, 20, 60,
    // 40) with left 4, bottom 5, right 6 and top 7 leaves (14, 27, 50, 28).
    inner = WDGTMath::ConvertToTexCoords(
        {rect.x + by.x, rect.y + by.w, rect.z - by.x - by.z, rect.w - by.y - by.w}, *texture);
    return true;
}

void UISprite::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) {
    if (Rect outer, inner; find_uvs(outer, inner)) Fill(verts, uvs, cols, outer, inner);
}

// ---- Making one ----

UISprite* UISprite::Create(std::string_view name, SceneObject* parent) {
    auto* const sprite = WDGTTools::AddChild<UISprite>(parent);
    sprite->set_name(name);
    sprite->PerfectAfterLoad = true;
    return sprite;
}

UISprite* UISprite::Create(std::string_view name, SceneObject* parent, std::string atlas,
                           std::string_view sprite) {
    if (!parent) return nullptr;
    const auto& pool = ResCommon::instance().getSpriteFromPool;
    UISprite* made = pool ? pool() : nullptr;
    if (made) {
        // A sprite from the pool is moved under the parent; only a newly made one is given the
        // next free depth.
        made->settle_under(parent);
        made->set_name(name);
        made->PerfectAfterLoad = true;
    } else {
        made = Create(name, parent);
        made->set_depth(WDGTTools::CalculateNextDepth(parent));
    }
    // The atlas comes first, because set_AtlasName empties the sprite's name.
    made->set_AtlasName(std::move(atlas));
    made->set_spriteName(sprite);
    return made;
}

void UISprite::describe(engine::Describe<UISprite>& c) {
    using Text = std::string_view;
    // hasRefAtlas isn't among the stored fields, so a copy has the atlas without a reference of
    // its own; request_atlas fetches one for it.
    c.base<UIBasicSprite>()
        .stored<&UISprite::mAtlas>("mAtlas")
        .stored<&UISprite::mSpriteName>("mSpriteName")
        .stored<&UISprite::mFillCenter>("mFillCenter")
        .stored<&UISprite::PerfectAfterLoad>("PerfectAfterLoad")
        .stored<&UISprite::mAtlasName>("mAtlasName")
        .stored<&UISprite::mGray>("mGray")
        .stored<&UISprite::ignoreBatch>("ignoreBatch")
        .stored<&UISprite::mShader>("mShader")
        .property<&UISprite::resLoadCallback>("resLoadCallback", "")
        .property<&UISprite::PerfectAfterLoad>("PerfectAfterLoad")
        .property<&UISprite::ignoreBatch>("ignoreBatch")
        .property<&UISprite::isValid>("isValid")
        .property<&UISprite::dirty, &UISprite::set_dirty>("dirty")
        .property<&UISprite::Gray, &UISprite::set_Gray>("Gray")
        .property<&UISprite::AtlasName, &UISprite::set_AtlasName>("AtlasName")
        .property<&UISprite::atlas, &UISprite::set_atlas>("atlas")
        .property<&UISprite::spriteName, &UISprite::set_spriteName>("spriteName")
        .function<&UISprite::Clear>("Clear")
        .function<&UISprite::GetAtlasSprite>("GetAtlasSprite")
        .function<[](SceneObject* parent) { return Create("Sprite", parent); }>("Create", "parent")
        .function<[](Text name, SceneObject* parent) { return Create(name, parent); }>(
            "Create", "name, parent")
        .function<[](Text name, SceneObject* parent, std::string atlas, Text sprite) {
            return Create(name, parent, std::move(atlas), sprite);
        }>("Create", "name, parent, atlas, sprite");
}

}  // namespace client
