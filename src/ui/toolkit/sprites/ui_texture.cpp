/*
 * Takes a named image from its request to the screen. `ChangeSprite` gives up the old picture,
 * notes the name and sets the dirty flag; `UpdateRes` then passes the widget to the resource
 * manager's list, `GetTexture` makes the request and `InitAfterResLoad` tells of the arrival.
 * Textures given directly replace the image and end a lent name. `Clear` lets go of picture,
 * material and atlas together, and releases the image by the current name, so it has to run before
 * that changes.
 */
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
    // The same name again keeps the picture as it is. A lent one goes on even then, because this
    // widget has yet to request the image itself.
    if (!has_lent_name_ && textureName == mTextureName && texturePath == mPath) return;
    // Comes before `Name`, since it builds the key to release from the old name and path.
    Clear();
    Name(std::move(textureName), std::move(texturePath));
    set_dirty(true);
}

void UITexture::Name(std::string textureName, std::string texturePath, bool lent) {
    mTextureName = std::move(textureName);
    mPath = std::move(texturePath);
    has_lent_name_ = lent;
}

// Once a picture is given directly, the lent name no longer describes what is shown. A window that
// waits is told too, as no image will come for it.
void UITexture::return_name() {
    if (!has_lent_name_) return;
    Name({}, {});
    CheckNeedOpenWindow();
}

void UITexture::set_dirty(bool dirty) {
    mDirty = dirty;
    if (dirty) request_resources();
}

void UITexture::enable() {
    if (awaits_image()) mDirty = true;
    UIBasicSprite::enable();
}

void UITexture::FetchAnew() {
    if (awaits_image()) set_dirty(true);
}

void UITexture::UpdateRes() {
    // A picture that was stored with it, or given after `Blur`, has no arrival that would blur it.
    if (mBlur) InitBlur();
    // `InitBlur` calls `Clear`, whose hooks may end the widget. It must not get onto the list
    // then.
    if (hasBeenDestroyed) return;
    const auto& push = ResCommon::instance().pushTextureIntoCreateContentList;
    // The flag falls first, even where no hook is installed, so one change pushes the widget once.
    if (std::exchange(mDirty, false) && push) push(this);
}

void UITexture::ask_for_image(voidDelegate loaded) {
    const ResCommon& hooks = ResCommon::instance();
    // A "Dynamic" path falls back to the ordinary hook where the dynamic one isn't installed.
    const auto& get = isDynamic() && hooks.getDynamic ? hooks.getDynamic : hooks.getIcon;
    // The hook gets copies of name and path, so a rename during the call can't change them under
    // it.
    if (get) get(this, std::string(mTextureName), std::string(mPath), std::move(loaded), lossless);
    InitAfterResLoad();
}

void UITexture::GetTexture() {
    mDirty = false;
    // Without a full name, or with a picture already there, nothing is requested. The window still
    // gets its report, or it would go on waiting.
    if (mPath.empty() || mTextureName.empty() || !awaits_image()) return CheckNeedOpenWindow();
    ask_for_image([self = Ref(this), name = mTextureName, path = mPath] {
        // One that has another name by now has a request for that.
        if (!self || self->mTextureName != name || self->mPath != path) return;
        // The callback brings no texture. Asking a second time lets the hook hand over the image
        // that has now loaded, and the empty callback keeps this from going round. A picture given
        // in the meantime stays, and only the window is told.
        if (self->dynamicAtlas || self->awaits_image()) return self->ask_for_image({});
        self->CheckNeedOpenWindow();
    });
}

void UITexture::InitAfterResLoad() {
    if (!mainTexture()) return;
    set_changed();
    if (mGray) InitGray();
    if (mBlur) InitBlur();
    // A hook that has the image at hand tells of it before it returns.
    const std::uint32_t shown = Ref(mainTexture()).id();
    // Each picture is told of once: with id 7, the first call changes `told_of_` from 0 to 7 and
    // runs the callback, the second finds 7 and stays silent. The id is stored before the call, so
    // a script that leads back here doesn't start it again. The function is copied because the
    // script may replace the member while it runs.
    if (std::exchange(told_of_, shown) != shown) engine::LuaFunction(ResLoadCallback).call();
    CheckNeedOpenWindow();
}

void UITexture::Clear() {
    engine::destroy(std::exchange(blurTexture, nullptr).get());
    drop_gray_material();
    // With a "Dynamic" path, texture and material are only let go of, not destroyed.
    if (!isDynamic()) {
        if (owns_material_) engine::destroy(mMat.get());
        // The cast gives null for an ordinary texture, so just a render texture is destroyed.
        engine::destroy(engine::as<engine::RenderTexture>(mTexture.get()));
    }
    mMat = nullptr;
    mTexture = nullptr;
    mShader = nullptr;
    told_of_ = 0;
    leave_atlas();
    if (!hasBeenDestroyed) RebindPanel();
    // Name and path are joined without a separator: "hero_07" in "portraits" gives
    // "hero_07portraits". This runs even when the image hasn't come yet.
    if (reduceResRefDelegate) reduceResRefDelegate(&object(), mTextureName + mPath);
    CheckNeedOpenWindow();
}

// A change of name keeps the script's callback; the widget's end drops it.
void UITexture::OnRelease() {
    Clear();
    ResLoadCallback = nullptr;
}

// ---- Its picture ----

Texture* UITexture::mainTexture() {
    if (mBlur && blurTexture) return blurTexture.get();
    return mTexture ? mTexture.get() : mMat ? mMat->main_texture() : nullptr;
}

void UITexture::set_mainTexture(Texture* texture) {
    return_name();
    if (texture == mTexture.get() && !blurTexture) return;
    // The short way swaps the texture on the draw call without a rebuild. It needs a draw call
    // with this widget alone, since a shared one would change the others' picture too, and neither
    // material nor blur, which `SetTexture` takes care of.
    const bool plain = !mMat && !mBlur && !blurTexture;
    if (!plain || !drawCall() || drawCall()->widgets.size() != 1) return SetTexture(texture);
    mTexture = texture;
    drawCall()->set_mainTexture(texture);
    MarkAsChanged();
}

void UITexture::SetTexture(Texture* texture) {
    return_name();
    if (texture != mTexture.get()) leave_atlas();
    // The caller may hand in the blurred copy itself. It then becomes the texture, so it is
    // destroyed only when it is another one.
    const Ref copy = std::exchange(blurTexture, nullptr);
    if (texture != copy.get()) engine::destroy(copy.get());
    mTexture = texture;
    picture_changed();
}

// The setter would end a lent name, so the flag is lowered for the call and put back. `stand_in_`
// is what lets `awaits_image` treat this picture as none.
void UITexture::StandIn(Texture* texture) {
    const bool is_lent = std::exchange(has_lent_name_, false);
    set_mainTexture(texture);
    has_lent_name_ = is_lent;
    stand_in_ = texture;
}

bool UITexture::awaits_image() {
    Texture* const shown = mainTexture();
    return !shown || shown == stand_in_.get();
}

void UITexture::ShowDynamic(DynamicImageSource& atlas, Texture* texture, const Rect* part) {
    engine::destroy(std::exchange(blurTexture, nullptr).get());
    mTexture = texture;
    // Without a part the image has a texture to itself: the whole of it is drawn and
    // `useDynamicAtlas` is off. `dynamicAtlas` is set in both cases, so `leave_atlas` gives back
    // the reference either way.
    part_ = part ? *part : Rect{0, 0, 1, 1};
    useDynamicAtlas = part != nullptr;
    dynamicAtlas = &atlas;
    atlas.SetMaterialAndShader(*this);
    picture_changed();
}

void UITexture::leave_atlas() {
    // Asks for the id, not the object: an atlas that is gone by now must still have its material
    // dropped here. Only the call to it is left out then.
    if (dynamicAtlas.id() == 0) return;
    useDynamicAtlas = false;
    if (!owns_material_) mMat = nullptr;
    if (mGray) mShader = nullptr;  // it finds a gray one by itself
    if (const Ref atlas = std::exchange(dynamicAtlas, nullptr)) atlas->ReduceUITextureRef(*this);
}

void UITexture::picture_changed() {
    // The copy is made with the next pass, in `UpdateRes`.
    if (mBlur) request_resources();
    set_changed();
    RebindPanel();
}

// Turned off, `mainTexture` passes over the copy. The image was given up for that copy, so the
// widget awaits it again and `GetTexture` makes a new request.
void UITexture::set_Blur(bool blur) {
    mBlur = blur;
    if (blur) return InitBlur();
    set_dirty(true);  // its draw call shows the copy until the image is there
}

void UITexture::InitBlur() {
    Shader* const blur = ResCommon::FindShader("Hidden/Blur Behind/Blur");
    Texture* const shown = mainTexture();
    if (!blur || awaits_image() || blurTexture) return;
    // Made before `Clear`, which gives up the image that it is made from, and kept in a local
    // until afterwards, because `Clear` destroys whatever `blurTexture` holds.
    engine::RenderTexture* const copy =
        useDynamicAtlas ? blurred_part(*shown, part_, *blur, power, radius, iterations)
                        : blurred_copy(*shown, *blur, power, radius, iterations);
    Clear();
    // If the widget ended during `Clear`, nothing else would destroy the copy.
    if (hasBeenDestroyed) return engine::destroy(copy);
    blurTexture = copy;
    RebindPanel();
}

// ---- What it is drawn with ----

Material* UITexture::material() {
    Material* const gray = gray_material();
    return gray ? gray : mMat.get();
}

void UITexture::set_material(Material* material) {
    if (material == mMat.get()) return;
    mMat = material;
    owns_material_ = true;
    mShader = nullptr;
    // The gray material was made from the old one. The next call of `gray_material` makes another.
    drop_gray_material();
    picture_changed();
}

Shader* UITexture::shader() {
    if (const Material* const gray = gray_material()) return gray->shader();
    if (!mShader) mShader = ResCommon::FindShader(kImageShader);
    return mShader.get();
}

void UITexture::set_shader(Shader* shader) {
    mShaderName = shader ? shader->name() : "";
    if (shader == mShader.get()) return;
    mShader = shader;
    drop_gray_material();
    RebindPanel();
}

void UITexture::set_ShaderName(std::string_view name) {
    Shader* const found = ResCommon::FindShader(name);
    if (!found) return;
    set_shader(found);
    // `set_shader` has noted the shader's own name; the one asked for takes its place.
    mShaderName = name;
    // The atlas's material is shared, so its shader is left alone.
    if (!mMat || dynamicAtlas) return;
    mMat->set_shader(found);
    RebindPanel();
}

void UITexture::DrawLikeOthers(Material* material, Shader* shader) {
    // The material goes first, because setting it forgets the shader. It also marks the material
    // as owned, which is taken back here, or `Clear` would destroy one that others are drawn with.
    if (material && material != mMat.get()) {
        set_material(material);
        owns_material_ = false;
    }
    if (shader) set_shader(shader);
}

bool UITexture::premultipliedAlpha() {
    const Material* const drawn_with = material();
    return drawn_with && is_premultiplied(drawn_with->shader());
}

void UITexture::set_Gray(bool gray) {
    if (std::exchange(mGray, gray) != gray) InitGray();
}

void UITexture::InitGray() {
    // Without an atlas the rebind is enough, as `gray_material` makes its material when it is next
    // asked.
    if (dynamicAtlas) dynamicAtlas->SetMaterialAndShader(*this);
    RebindPanel();
}

// The dynamic atlas has one for all its widgets.
Material* UITexture::gray_material() {
    Texture* const shown = mGray && !dynamicAtlas ? mainTexture() : nullptr;
    if (!shown) return nullptr;
    // Made on first need and kept until material or shader changes or `Clear` runs. If none can be
    // made, the result is null and the next call tries again.
    if (!grayMaterial) {
        grayMaterial = make_gray_material(mMat.get(), mShader ? mShader->name() : kImageShader);
    }
    if (grayMaterial && grayMaterial->main_texture() != shown)
        grayMaterial->set_main_texture(shown);
    return grayMaterial.get();
}

void UITexture::drop_gray_material() {
    engine::destroy(std::exchange(grayMaterial, nullptr).get());
}

void UITexture::InitBorderTransparent(float borderTop, float borderDown, float borderLeft,
                                      float borderRight) {
    // The fade is stored in a material, so a widget without one gets its own. The shader follows
    // after it, since `set_material` forgets that.
    if (!mMat) {
        set_material(engine::make<Material>(shader()));
        set_shader(ResCommon::FindShader("Unlit/CameraRenderAlphaBlend"));
    }
    for (Material* material : {mMat.get(), grayMaterial.get()}) {
        if (!material) continue;
        // The vector's order differs from the parameters': top 0.1, down 0.2, left 0.3 and right
        // 0.4 are stored as (0.3, 0.4, 0.2, 0.1).
        material->set("_AlphaOffset", Vector4(borderLeft, borderRight, borderDown, borderTop));
    }
    if (drawCall()) drawCall()->RebuildMaterial();
}

// ---- Size and quads ----

Vector2 UITexture::image_size(const Texture& texture) const {
    // A part of 0.25 by 0.5 on a page of 1024 by 512 gives 256 by 256.
    const Vector2 part = useDynamicAtlas ? Vector2(part_.width, part_.height) : Vector2(1);
    return glm::round(Vector2(texture.width(), texture.height()) * part);
}

void UITexture::set_fixedAspect(bool fixed) {
    if (fixed != mFixedAspect) mDrawRegion = {0, 0, 1, 1};
    change(mFixedAspect, fixed);
}

void UITexture::OnUpdate() {
    if (const Texture* const texture = mFixedAspect ? mainTexture() : nullptr) {
        // Half the picture's size, rounded up: 101 by 50 gives 51 by 25.
        keep_aspect(glm::ceil(image_size(*texture) / 2.0f));
    }
}

Vector4 UITexture::drawingDimensions() {
    // Goes by `mTexture`, so a blurred widget, which has given that up, counts as one without a
    // picture.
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
    // The part is already in shares of the page. Outer and inner rectangle are the same, so no
    // border is drawn here.
    if (useDynamicAtlas) return Fill(verts, uvs, cols, part_, part_);
    const Vector2 size = WDGTMath::full_size(*texture);
    // The border is in pixels, so the rectangle is turned into pixels as well: {0.25, 0, 0.5, 1}
    // of 200 by 100 becomes {50, 0, 100, 100}.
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
    // Stays last, since it moves the name away that is still read above.
    widget->ChangeSprite(std::move(textureName), std::move(texturePath));
    return widget;
}

// The `Create` with five arguments ignores width and height, and calls a pooled widget by the
// image's name.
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
        .stored<&UITexture::has_lent_name_>("has_lent_name")
        .stored<&UITexture::lossless>("lossless")
        .stored<&UITexture::mBlur>("mBlur")
        .stored<&UITexture::mGray>("mGray")
        .stored<&UITexture::power>("power")
        .stored<&UITexture::radius>("radius")
        .stored<&UITexture::iterations>("iterations")
        .stored<&UITexture::mShaderName>("mShaderName")
        .property<&UITexture::ResLoadCallback>("ResLoadCallback", "")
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
