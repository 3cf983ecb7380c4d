#include "ui/toolkit/sprites/ui_texture.h"

#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/render_texture.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/blurred_copy.h"
#include "ui/toolkit/sprites/dynamic_image_source.h"
#include "ui/toolkit/sprites/image_shaders.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

const engine::Reset reset{UITexture::reduceResRefDelegate};

}  // namespace

// ---- Fetching the image ----

void UITexture::ChangeSprite(std::string textureName, std::string texturePath) {
    if (textureName == mTextureName && texturePath == mPath) return;
    Clear();
    mTextureName = std::move(textureName);
    mPath = std::move(texturePath);
    set_dirty(true);
}

void UITexture::set_dirty(bool dirty) {
    mDirty = dirty;
    if (dirty) request_resources();
}

void UITexture::enable() {
    if (!mainTexture()) mDirty = true;
    UIBasicSprite::enable();
}

void UITexture::UpdateRes() {
    // A picture that was stored with it, or given after `Blur`, has no arrival that would blur it.
    if (mBlur && !blurTexture && image()) InitBlur();
    if (hasBeenDestroyed) return;
    const auto& push = ResCommon::instance().pushTextureIntoCreateContentList;
    if (std::exchange(mDirty, false) && push) push(this);
}

void UITexture::ask_for_image(voidDelegate loaded) {
    const ResCommon& hooks = ResCommon::instance();
    const auto& get = isDynamic() && hooks.getDynamic ? hooks.getDynamic : hooks.getIcon;
    if (get) get(this, std::string(mTextureName), std::string(mPath), std::move(loaded), lossless);
    InitAfterResLoad();
}

void UITexture::GetTexture() {
    mDirty = false;
    if (mPath.empty() || mTextureName.empty() || mainTexture()) return CheckNeedOpenWindow();
    ask_for_image([self = Ref(this), name = mTextureName, path = mPath] {
        // One that has another name by now has a request for that.
        if (self && self->mTextureName == name && self->mPath == path) self->ask_for_image({});
    });
}

void UITexture::InitAfterResLoad() {
    if (!mTexture && !mMat) return;
    set_changed();
    if (mGray) InitGray();
    if (mBlur) InitBlur();
    engine::LuaFunction(ResLoadCallback).call();
    CheckNeedOpenWindow();
}

void UITexture::Clear() {
    drop_gray_material();
    engine::destroy(std::exchange(blurTexture, nullptr).get());
    if (isDynamic() || dynamicAtlas.id() != 0) {
        useDynamicAtlas = false;
        if (const Ref atlas = std::exchange(dynamicAtlas, nullptr))
            atlas->ReduceUITextureRef(*this);
    } else {
        if (owns_material_) engine::destroy(mMat.get());
        engine::destroy(engine::as<engine::RenderTexture>(mTexture.get()));
    }
    mMat = nullptr;
    mTexture = nullptr;
    mShader = mGrayShader = nullptr;
    mPMA.reset();
    if (!hasBeenDestroyed) RebindPanel();
    if (reduceResRefDelegate) reduceResRefDelegate(&object(), mTextureName + mPath);
    CheckNeedOpenWindow();
}

void UITexture::OnRelease() {
    Clear();
    ResLoadCallback = nullptr;
}

// ---- What it is drawn with ----

Texture* UITexture::image() const {
    return mTexture ? mTexture.get() : mMat ? mMat->main_texture() : nullptr;
}

Texture* UITexture::mainTexture() { return mBlur ? blurTexture.get() : image(); }

void UITexture::set_mainTexture(Texture* texture) {
    if (texture == mTexture.get()) return;
    if (!drawCall() || drawCall()->widgets.size() != 1 || mMat) return SetTexture(texture);
    mTexture = texture;
    drawCall()->set_mainTexture(mainTexture());
    MarkAsChanged();
}

void UITexture::SetTexture(Texture* texture) {
    mTexture = texture;
    mPMA.reset();
    if (mBlur) request_resources();
    set_changed();
    RebindPanel();
}

Material* UITexture::material() {
    Material* const gray = mGray ? need_gray_material() : nullptr;
    return gray ? gray : mMat.get();
}

void UITexture::set_material(Material* material) {
    if (material == mMat.get()) return;
    mMat = material;
    owns_material_ = true;
    mShader = mGrayShader = nullptr;
    mPMA.reset();
    drop_gray_material();
    set_changed();
    RebindPanel();
}

Shader* UITexture::gray_shader() {
    if (dynamicAtlas) return nullptr;  // which hands out the gray shader and material itself
    if (!mGrayShader) mGrayShader = find_gray_shader(mShader ? mShader->name() : kImageShader);
    return mGrayShader.get();
}

Shader* UITexture::shader() {
    if (Shader* const gray = mGray ? gray_shader() : nullptr) return gray;
    if (!mShader) mShader = ResCommon::FindShader(kImageShader);
    return mShader.get();
}

void UITexture::set_shader(Shader* shader) {
    mShaderName = shader ? shader->name() : "";
    if (shader == mShader.get()) return;
    mShader = shader;
    mGrayShader = nullptr;
    RebindPanel();
}

void UITexture::set_ShaderName(std::string_view name) {
    Shader* const found = ResCommon::FindShader(name);
    if (!found) return;
    set_shader(found);
    mShaderName = name;
    if (!mMat) return;
    mMat->set_shader(found);
    mPMA.reset();
    RebindPanel();
}

bool UITexture::premultipliedAlpha() {
    if (!mPMA) mPMA = material() && is_premultiplied(material()->shader());
    return *mPMA;
}

void UITexture::set_Gray(bool gray) {
    if (std::exchange(mGray, gray) != gray) InitGray();
}

void UITexture::InitGray() {
    if (dynamicAtlas) dynamicAtlas->SetMaterialAndShader(*this);
    if (mGray) need_gray_material();
    RebindPanel();
}

Material* UITexture::need_gray_material() {
    Texture* const shown = mainTexture();
    if (!shown || !gray_shader()) return nullptr;
    if (!grayMaterial) {
        const Shader* const colored = mMat && !mTexture ? mMat->shader() : nullptr;
        Shader* const twin = colored ? find_gray_shader(colored->name()) : nullptr;
        grayMaterial = make_gray_material(twin ? *twin : *mGrayShader, mMat.get());
        if (mMat) grayMaterial->copy_values(*mMat);  // a border fade, for one
    }
    if (grayMaterial->main_texture() != shown) grayMaterial->set_main_texture(shown);
    return grayMaterial.get();
}

void UITexture::drop_gray_material() {
    engine::destroy(grayMaterial.get());
    grayMaterial = nullptr;
}

void UITexture::set_Blur(bool blur) {
    mBlur = blur;
    if (blur) {
        InitBlur();
    } else {
        set_dirty(true);
    }
}

void UITexture::InitBlur() {
    Shader* const blur = ResCommon::FindShader("Hidden/Blur Behind/Blur");
    if (!blur || !image()) return;
    engine::RenderTexture* const copy = blurred_copy(*image(), *blur, power, radius, iterations);
    Clear();
    if (hasBeenDestroyed) return engine::destroy(copy);
    blurTexture = copy;
    RebindPanel();
}

void UITexture::InitBorderTransparent(float borderTop, float borderDown, float borderLeft,
                                      float borderRight) {
    if (!mMat) {
        set_material(engine::make<Material>(shader()));
        set_shader(ResCommon::FindShader("Unlit/CameraRenderAlphaBlend"));
    }
    for (Material* material : {mMat.get(), grayMaterial.get()}) {
        if (!material) continue;
        material->set("_AlphaOffset", Vector4(borderLeft, borderRight, borderDown, borderTop));
    }
    if (drawCall()) drawCall()->RebuildMaterial();
}

// ---- Size and quads ----

bool UITexture::find_on_page(Rect& outer, Rect& inner) {
    return useDynamicAtlas && dynamicAtlas && dynamicAtlas->GetouterAndInner(*this, outer, inner);
}

Vector2 UITexture::image_size(const Texture& texture) {
    Rect part{0, 0, 1, 1}, inner;
    find_on_page(part, inner);
    return glm::round(Vector2(texture.width(), texture.height()) *
                      Vector2(part.width, part.height));
}

void UITexture::set_fixedAspect(bool fixed) {
    if (fixed != mFixedAspect) mDrawRegion = {0, 0, 1, 1};
    change(mFixedAspect, fixed);
}

void UITexture::OnUpdate() {
    if (const Texture* const texture = mFixedAspect ? mainTexture() : nullptr) {
        keep_aspect(glm::ceil(image_size(*texture) / 2.0f));
    }
}

Vector4 UITexture::drawingDimensions() {
    return drawn_area(mTexture ? std::optional(Picture{image_size(*mTexture)}) : std::nullopt,
                      mFixedAspect ? Vector4(0) : mBorder);
}

void UITexture::MakePixelPerfect() {
    UIBasicSprite::MakePixelPerfect();
    if (const Texture* const texture = mainTexture()) take_size(image_size(*texture));
}

void UITexture::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) {
    const Texture* const texture = mainTexture();
    if (!texture) return;
    if (Rect outer, inner; find_on_page(outer, inner)) return Fill(verts, uvs, cols, outer, inner);
    const Vector2 size(WDGTMath::UndoWebpScale(texture->width()),
                       WDGTMath::UndoWebpScale(texture->height()));
    fill_pixels(verts, uvs, cols,
                {mRect.x * size.x, mRect.y * size.y, mRect.width * size.x, mRect.height * size.y},
                size);
}

// ---- Making one ----

UITexture* UITexture::Create(SceneObject* parent) {
    auto* const widget = WDGTTools::AddChild<UITexture>(parent);
    widget->set_name("Sprite");
    return widget;
}

UITexture* UITexture::Create(std::string textureName, SceneObject* parent, std::string texturePath,
                             std::string_view pooledName) {
    const auto& pool = ResCommon::instance().getUITexturePool;
    UITexture* widget = pool ? pool() : nullptr;
    if (widget) {
        widget->settle_under(parent);
        widget->set_name(pooledName);
    } else {
        widget = Create(parent);
        widget->set_name(textureName);
    }
    widget->ChangeSprite(std::move(textureName), std::move(texturePath));
    return widget;
}

void UITexture::describe(engine::Describe<UITexture>& c) {
    c.base<UIBasicSprite>()
        .stored<&UITexture::mRect>("mRect")
        .stored<&UITexture::mTexture>("mTexture")
        .stored<&UITexture::mMat>("mMat")
        .stored<&UITexture::mShader>("mShader")
        .stored<&UITexture::mBorder>("mBorder")
        .stored<&UITexture::mFixedAspect>("mFixedAspect")
        .stored<&UITexture::mTextureName>("mTextureName")
        .stored<&UITexture::mPath>("mPath")
        .stored<&UITexture::lossless>("lossless")
        .stored<&UITexture::mBlur>("mBlur")
        .stored<&UITexture::mGray>("mGray")
        .stored<&UITexture::power>("power")
        .stored<&UITexture::radius>("radius")
        .stored<&UITexture::iterations>("iterations")
        .stored<&UITexture::mShaderName>("mShaderName")
        .property<&UITexture::ResLoadCallback>("ResLoadCallback")
        .property<&UITexture::lossless>("lossless")
        .property<&UITexture::power>("power")
        .property<&UITexture::radius>("radius")
        .property<&UITexture::iterations>("iterations")
        .property<&UITexture::mShaderName>("mShaderName")
        .property<&UITexture::useDynamicAtlas>("useDynamicAtlas")
        .property<&UITexture::dynamicAtlas>("dynamicAtlas")
        .property<&UITexture::isDynamic>("isDynamic")
        .property<&UITexture::dirty, &UITexture::set_dirty>("dirty")
        .property<&UITexture::TextureName, &UITexture::set_TextureName>("TextureName")
        .property<&UITexture::TexturePath, &UITexture::set_TexturePath>("TexturePath")
        .property<&UITexture::Gray, &UITexture::set_Gray>("Gray")
        .property<&UITexture::Blur, &UITexture::set_Blur>("Blur")
        .property<&UITexture::mainTexture, &UITexture::set_mainTexture>("mainTexture")
        .property<&UITexture::ShaderName, &UITexture::set_ShaderName>("ShaderName")
        .property<&UITexture::uvRect, &UITexture::set_uvRect>("uvRect")
        .property<&UITexture::fixedAspect, &UITexture::set_fixedAspect>("fixedAspect")
        .function<&UITexture::SetTexture>("SetTexture", "texture")
        .function<&UITexture::ChangeSprite>("ChangeSprite", "textureName, texturePath")
        .function<&UITexture::SetSize>("SetSize", "width, height")
        .function<[](SceneObject* parent) { return Create(parent); }>("Create", "parent")
        .function<[](std::string name, SceneObject* parent, std::string path) {
            return Create(std::move(name), parent, std::move(path));
        }>("Create", "name, parent, path")
        .function<[](std::string name, SceneObject* parent, std::string path, int /*width*/,
                     int /*height*/) { return Create(name, parent, std::move(path), name); }>(
            "Create", "name, parent, path, width, height");
}

}  // namespace client
