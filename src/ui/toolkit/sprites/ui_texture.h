// `UITexture`: a widget that draws a whole texture, or a rectangle of one.
//
//     UITexture* face = UITexture::Create("hero_07", parent, "portraits");    // the image by name
//     face->set_mainTexture(photo);                                           // or as it is
//
// An image that is named is fetched through `ResCommon`, with the next pass, and may come at once
// or frames later; a path that begins with "Dynamic" is served by the dynamic atlas. When it has
// come, the widget calls `ResLoadCallback` and reports to its window's group.
//
// It shows one picture at a time: a texture that it is given takes the place of the image, also of
// one from the dynamic atlas or still on its way. `Clear`, a new name and the widget's end give the
// picture up. That destroys a render texture and an assigned material, but not of a widget with a
// "Dynamic" path.
#pragma once

#include <string>
#include <string_view>

#include "engine/lua/values.h"
#include "ui/toolkit/sprites/ui_basic_sprite.h"

namespace engine {
class RenderTexture;
}

namespace client {

class DynamicImageSource;

class UITexture : public UIBasicSprite {
public:
    // Drops the object's reference on the image, whose key is its name followed by its path; the
    // resource manager installs it.
    static inline std::function<void(SceneObject*, const std::string& key)> reduceResRefDelegate;

    engine::LuaFunction ResLoadCallback;
    bool lossless = false;                 // how the image is to be decoded
    bool useDynamicAtlas = false;          // it is drawn from a page of the dynamic atlas
    Ref<DynamicImageSource> dynamicAtlas;  // whose picture it shows
    int groupIndex = -1;                   // of the windows that wait for its image
    std::string mShaderName;               // of the shader that was set last

    // How the next blurred copy is made.
    int power = 2;  // each side is halved so often
    float radius = 5;
    int iterations = 2;  // more than 16 count as 16

    WidgetType widgetType() const override { return WidgetType::Texture; }

    const std::string& TextureName() const { return mTextureName; }
    const std::string& TexturePath() const { return mPath; }
    void set_TextureName(std::string name) {
        ChangeSprite(std::move(name), has_lent_name_ ? "" : mPath);
    }
    void set_TexturePath(std::string path) {
        ChangeSprite(has_lent_name_ ? "" : mTextureName, std::move(path));
    }
    void ChangeSprite(std::string textureName, std::string texturePath);
    // What it shows already. Where it has that from another widget the name is lent, until the
    // image has come once more, or a script sets anything.
    void Name(std::string textureName, std::string texturePath, bool lent = false);
    bool has_lent_name() const { return has_lent_name_; }
    bool isDynamic() const { return mPath.starts_with("Dynamic"); }

    // The named image is to be fetched, with the next pass.
    bool dirty() const { return mDirty; }
    void set_dirty(bool dirty);

    void FetchAnew() override;
    void GetTexture();        // fetches it now
    void InitAfterResLoad();  // it may have come
    void CheckNeedOpenWindow() { report_to_window(std::exchange(groupIndex, -1)); }  // once
    void Clear();

    // Its picture: a blurred copy of its own, else its texture, else its material's.
    Texture* mainTexture() override;
    void set_mainTexture(Texture* texture) override;
    void SetTexture(Texture* texture);  // also when it is the same, whose size may be new
    void StandIn(Texture* texture);     // shows that until its image comes
    bool awaits_image();                // it shows no other picture
    // For the dynamic atlas: its image is that texture or, on a page, that part of it.
    void ShowDynamic(DynamicImageSource& atlas, Texture* texture, const Rect* part);
    void DrawLikeOthers(Material* material, Shader* shader);  // both stay the atlas's
    Material* material() override;
    void set_material(Material* material) override;  // forgets the shader: set that afterwards
    Shader* shader() override;                       // never the material's
    void set_shader(Shader* shader) override;
    const std::string& ShaderName() const { return mShaderName; }
    void set_ShaderName(std::string_view name);  // an unknown one changes nothing
    bool premultipliedAlpha() override;

    // Where its shader has no gray twin, it stays in colour.
    bool Gray() const { return mGray; }
    void set_Gray(bool gray);
    void InitGray();

    // While on, it draws nothing but a copy, made once, for which it gives the image up. Turning it
    // off fetches the image again.
    bool Blur() const { return mBlur; }
    void set_Blur(bool blur);
    void InitBlur();

    // Fades the picture out toward its edges, over these shares of the texture.
    void InitBorderTransparent(float borderTop, float borderDown, float borderLeft,
                               float borderRight);

    Rect uvRect() const { return mRect; }
    void set_uvRect(Rect rect) { change(mRect, rect); }
    Vector4 border() override { return mBorder; }  // in the texture's pixels
    void set_border(Vector4 border) override { change(mBorder, border); }
    bool fixedAspect() const { return mFixedAspect; }
    void set_fixedAspect(bool fixed);

    void SetSize(int width, int height) { SetDimensions(width, height); }
    Vector4 drawingDimensions() override;
    void MakePixelPerfect() override;

    static UITexture* Create(SceneObject* parent);
    // From the pool if that has one, which is then called `pooledName`.
    static UITexture* Create(std::string textureName, SceneObject* parent, std::string texturePath,
                             std::string_view pooledName = "UITexture");

    void enable() override;

    static void describe(engine::Describe<UITexture>& c);

protected:
    void UpdateRes() override;
    void OnUpdate() override;
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;
    void OnRelease() override;

private:
    void ask_for_image(voidDelegate loaded);
    void return_name();
    void picture_changed();
    void leave_atlas();
    Vector2 image_size(const Texture& texture) const;  // of its part, if that is a page
    Material* gray_material();                         // null while it shows in colour
    void drop_gray_material();

    Rect mRect{0, 0, 1, 1};
    Vector4 mBorder{0};
    Ref<engine::RenderTexture> blurTexture;
    Ref<Texture> mTexture, stand_in_;
    Rect part_{0, 0, 1, 1};  // of a page
    Ref<Material> mMat, grayMaterial;
    Ref<Shader> mShader;
    std::string mTextureName, mPath;
    bool mFixedAspect = false, mDirty = true, mBlur = false, mGray = false;
    bool has_lent_name_ = false;
    std::uint32_t told_of_ = 0;   // the picture that `ResLoadCallback` has heard of
    bool owns_material_ = false;  // others may be drawn with one from a layout or the atlas too
};

}  // namespace client
