// `UISprite`: a widget that draws one sprite of an atlas.
//
//     UISprite* icon = UISprite::Create("icon", parent, "hud", "coin");     // the atlas by name
//     icon->set_atlas(atlas);                                               // or as it is
//
// An atlas that is named is fetched through `ResCommon`, with the next pass, and may come at once
// or frames later. Until then the sprite draws nothing. When it has come, the sprite reports to its
// window's group, holds a reference on it until `Clear`, and calls its two callbacks. Naming an
// atlas empties the sprite's name, so that one is set afterwards.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/lua/values.h"
#include "ui/toolkit/sprites/ui_basic_sprite.h"

namespace client {

class UIAtlas;
class UISpriteData;

class UISprite : public UIBasicSprite {
public:
    // Drops the sprite's reference on its atlas; the resource manager installs it.
    static inline std::function<void(UISprite*, const std::string& atlasName)>
        ReduceAtlasCountHandler;

    // Takes its picture's size when the atlas comes and whenever it shows again, until a script has
    // given it one.
    bool PerfectAfterLoad = false;
    bool ignoreBatch = false;  // fetches by itself, not with the others of its pass
    bool hasRefAtlas = false;
    int groupIndex = -1;  // of the windows that wait for its atlas
    voidDelegate ResLoadCallback;
    engine::LuaFunction resLoadCallback;  // until `Clear`

    UIAtlas* atlas() const;
    void set_atlas(UIAtlas* atlas);  // a sprite without a name takes the first
    const std::string& AtlasName() const { return mAtlasName; }
    void set_AtlasName(std::string name);
    const std::string& spriteName() const { return mSpriteName; }
    void set_spriteName(std::string_view name);

    // Null when the atlas has none of that name.
    std::shared_ptr<UISpriteData> GetAtlasSprite();
    bool isValid() { return GetAtlasSprite() != nullptr; }

    // The named atlas is to be fetched, with the next pass.
    bool dirty() const { return mDirty; }
    void set_dirty(bool dirty);

    void FetchAnew() override;
    virtual void InitAtlas();   // fetches it now
    void InitAfterLoadAtlas();  // it has come
    void CheckNeedOpenWindow() { report_to_window(std::exchange(groupIndex, -1)); }  // once
    void Clear();  // lets go of it, or stops waiting; the names stay

    // Where its shader has no gray twin, it stays in colour.
    bool Gray() const { return mGray; }
    void set_Gray(bool gray);
    void InitGray();

    bool fillCenter() const { return centerType() != AdvancedType::Invisible; }
    void set_fillCenter(bool fill);

    Material* material() override;
    Shader* shader() override;
    void set_shader(Shader* shader) override;  // also for those that share its draw call
    bool premultipliedAlpha() override;
    float pixelSize() override;
    Vector4 border() override;
    int minWidth() override;
    int minHeight() override;
    Vector4 drawingDimensions() override;
    void MakePixelPerfect() override;

    static UISprite* Create(std::string_view name, SceneObject* parent);
    // From the pool if that has one, above all that the parent has. Null without a parent.
    static UISprite* Create(std::string_view name, SceneObject* parent, std::string atlas,
                            std::string_view sprite);

    void disable() override;

    static void describe(engine::Describe<UISprite>& c);

protected:
    void OnStart() override;
    void UpdateRes() override;
    void OnUpdate() override;
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;
    void OnRelease() override { Clear(); }
    void size_was_given() override { keeps_size_ = true; }

    // At its start and when its atlas has come: brings older settings and its size up to date.
    void OnSpriteInit();

    // Asks for the named atlas, unless it has it. If that isn't there yet, the sprite either waits
    // on the resource manager's list for the decoder, or has `loaded` called.
    void request_atlas(bool decoder_serves, bool frameEffect, void (*loaded)(UISprite&));
    UIAtlas* fetch_atlas(voidDelegate loaded, bool frameEffect);

    // Where its sprite lies in the texture, with and without the border. False when it has none.
    bool find_uvs(Rect& outer, Rect& inner);
    void warn_once_of_missing_sprite();

    Ref<UIAtlas> mAtlas;

private:
    UISpriteData* find_sprite();  // as `GetAtlasSprite`, for a look at it
    void adopt(std::shared_ptr<UISpriteData> sprite);
    void adopt_first();
    void take_pictures_size();

    std::string mAtlasName, mSpriteName;
    std::shared_ptr<UISpriteData> mSprite;  // looked up anew for each fill
    std::string missing_;                   // the last name that the log was told of
    Ref<Shader> mShader;
    bool mFillCenter = true;  // only in older layouts
    bool mDirty = true;
    bool mGray = false;
    // What it got from the named atlas. Once it has another, or was given the same, its size stays.
    std::optional<Vector2> pictures_size_;
    bool keeps_size_ = false;
};

}  // namespace client
