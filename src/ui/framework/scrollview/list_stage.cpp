/*
 * Films cells that stand far to the side of the view and shows the film in a texture widget at the
 * view. The constructor measures the panel, picks a texture format, builds widgets and cameras,
 * and finishes with a first `follow_view` and `scroll_to`. Later calls of `follow_view` move the
 * cameras as soon as the view moves, and swap the texture once a resize has come to rest. `seen_`
 * and `resized_` carry that state from step to step.
 */
#include "ui/framework/scrollview/list_stage.h"

#include <stdexcept>

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/render_texture.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/controls/camera_view.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_draw_call.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

constexpr int kHeightsAway = 5;  // of the UI, between the screen and the stage

template <typename T>
T* add_named(SceneObject& parent, std::string_view name, Vector2 place = {0, 0}) {
    T* const made = WDGTTools::AddChild<T>(&parent);
    made->set_name(name);
    made->transform().set_local_position({place, 0});
    return made;
}

// What the camera sees, in the world's units.
Vector2 view_size(const Camera& camera) {
    return 2 * camera.orthographic_size() * Vector2(camera.aspect(), 1);
}

}  // namespace

struct ListStage::Shot {
    engine::RenderTextureFormat format;
    engine::FilterMode filter;
    Rect band{0, 0, 1, 1};  // of the texture, that is the window
};

// For a window that takes this share of the screen.
ListStage::Shot ListStage::shot_of(Vector2 share) const {
    const Vector2 screen = screen_;
    const int uiHeight = root_->activeHeight();
    Shot shot;
    const Vector2 pixels = glm::abs(share) * screen;
    // A window taller than wide gets a square texture and uses a strip in its middle. On a screen
    // of 1920 x 1080, a share of 0.25 x 0.8 is 480 x 864 pixels: the band is 0.556 wide and starts
    // at 0.222, and `share.x` becomes 864 / 1920 = 0.45.
    if (pixels.x < pixels.y) {
        shot.band.width = pixels.x / pixels.y;
        shot.band.x = (1 - shot.band.width) / 2;
        share.x = pixels.y / screen.x;
    }
    const std::int64_t width = std::int64_t(screen.x), height = std::int64_t(screen.y);
    // At most two rows for a unit of the UI's height. With 720 units on a screen of 3840 x 2160,
    // the whole screen would be 1440 rows of 1440 * 3840 / 2160 = 2560 pixels.
    const std::int64_t rows = std::min(2 * std::int64_t(uiHeight), height);
    // The cap comes before the cast, which is undefined for values that an int can't hold.
    // Negative and NaN sides become 0.
    const auto whole = [](double side) { return side > 0 ? int(std::min(side + 0.5, 1e9)) : 0; };
    shot.format = {whole(double(share.x) * double(rows * width / height)),
                   whole(double(share.y) * double(rows)), 16};
    if (ResCommon::instance().OpenScrollViewTextureAntiAliasing) shot.format.samples = 2;
    shot.filter = rows < height ? engine::FilterMode::kBilinear : engine::FilterMode::kPoint;
    try {
        Texture::check_size(shot.format.width, shot.format.height);
    } catch (const std::exception& refusal) {
        throw std::runtime_error(std::string(refusal.what()) +
                                 " width = " + std::to_string(shot.format.width) +
                                 " height = " + std::to_string(shot.format.height));
    }
    return shot;
}

ListStage::ListStage(UIPanel& panel, UIRoot& root, Camera& eye, ListAxis axis,
                     float orthographicSize, const Look& look)
    : view_(&panel.transform()),
      root_(&root),
      eye_(&eye),
      orthographic_size_(orthographicSize),
      look_(look),
      screen_(WDGTTools::screenSize()) {
    const Corners region = panel.localCorners();
    middle_ = (region[0] + region[2]) / 2.0f;
    size_ = glm::max(Vector2(region[2] - region[0]), 2.0f);
    // A window that pops up gets the picture that it needs in the end.
    const float scale = glm::length(space_between(view_.get(), &root.transform())[0]);
    // At a scale of 0.5, a share of 0.2 is taken as 0.4. This comes before the first `add_named`,
    // because a constructor that throws runs no destructor to remove what it has added.
    const Shot shot = shot_of(share() / (scale < 0.99f ? scale : 1));

    targetTexture = add_named<UITexture>(panel.object(), "renderTexture", middle_);
    targetTexture->SetDimensions(size_.x, size_.y);
    // Beside its parent, which the eye sees, and not as far before that as the view stands.
    targetTexture->transform().set_local_position({middle_, -view_->local_position().z});
    mClipWidget = add_named<UIWidget>(panel.object(), "clipWidget", middle_);
    mClipWidget->SetDimensions(size_.x, size_.y);
    make_cameras();
    targetTexture->set_shader(
        ResCommon::FindShader(look.bHasMask ? "Unlit/CameraRenderMask" : "Unlit/CameraRender"));
    if (look.border && !look.bHasMask) fade_border(*look.border);
    take_picture(shot);
    // Before each drawing, since a draw call makes its material anew at any time.
    targetTexture->set_onRender([this](Material* material) { dress(material); });

    film_listener_ = Camera::on_before_cull().add([this](Camera& camera) {
        if (mCamera == &camera) stay_with_draw_calls();
    });
    follow_view();
    // Away across the axis, so scrolling doesn't bring the stage nearer to the screen: with a UI
    // height of 720, a vertical list starts at (-3600, 0), a horizontal one at (0, -3600).
    // `scroll_to` adds to this, so it has to be set first.
    start_ = axis.point(0, -double(kHeightsAway) * root.activeHeight());
    scroll_to({0, 0});
    panel.set_clipping(UIPanel::Clipping::None);
}

void ListStage::make_cameras() {
    const auto add = [&](std::string_view name, float depth, std::uint32_t layers) {
        // By way of the root, for its scale and rotation.
        Camera* const camera = add_named<Camera>(root_->object(), name);
        camera->transform().set_parent(&mClipWidget->transform());
        camera->transform().set_local_position(Vector3(0));
        camera->set_depth(depth);
        camera->set_layers(layers);
        camera->set_orthographic(true);
        camera->set_orthographic_size(orthographic_size_);
        camera->set_near_plane(-0.1f);
        camera->set_far_plane(0.1f);
        camera->allow_hdr = camera->allow_msaa = false;
        return camera;
    };
    touchRaycastCam = add("touchRaycastCam", -20, 0);
    touchRaycastCam->object().set_active(false);

    mCamera = add("renderUICamera", -10, 1u << view_->object().layer());
    mCamera->set_clear_mode(engine::ClearMode::kColor);
    mCamera->set_background({0, 0, 0, 0});
    uiCamera = mCamera->object().add_component<UICamera>();
    uiCamera->inputCamera = touchRaycastCam;
}

ListStage::~ListStage() {
    Camera::on_before_cull().remove(film_listener_);
    // Camera and widget let go of the texture before the pool gets it back for other uses. The
    // cameras need no call of their own below, being children of the clip widget's object.
    if (mCamera) mCamera->set_target(nullptr);
    // A texture widget would take its render texture with it.
    if (targetTexture) targetTexture->set_mainTexture(nullptr);
    engine::RenderTexture::give_back(mRenderTexture.get());
    if (mClipWidget) engine::destroy_now(&mClipWidget->object());
    if (targetTexture) engine::destroy_now(&targetTexture->object());
}

void ListStage::scroll_to(glm::dvec2 scrolled) {
    // One test for both parts: infinity or NaN in either carries over to the sum, and opposite
    // infinities add up to NaN.
    if (!std::isfinite(scrolled.x + scrolled.y)) return;
    scrolled_ = {on_list_grid(scrolled.x), on_list_grid(scrolled.y)};
    if (!mClipWidget) return;
    mClipWidget->transform().set_local_position({glm::dvec2(start_) + scrolled_, 0});
}

// ---- The picture ----

bool ListStage::filming() const { return mCamera && mCamera->enabled(); }

// Without its texture the camera would clear the screen.
void ListStage::set_filming(bool on) {
    if (mCamera) mCamera->set_enabled(on && mRenderTexture);
}

bool ListStage::fits(const UIRoot& root) const {
    return root_.get() == &root && eye_ && eye_->active() &&
           eye_->transform().is_child_of(&root.transform());
}

bool ListStage::fits_screen() const { return screen_ == WDGTTools::screenSize(); }

void ListStage::take_picture(const Shot& shot) {
    // Camera and widget have the new texture before the old one goes back to the pool. In the
    // constructor there is no old one yet.
    engine::RenderTexture* const picture = engine::RenderTexture::take(shot.format);
    picture->set_filter(shot.filter);
    mCamera->set_target(picture);
    targetTexture->set_mainTexture(picture);
    targetTexture->set_uvRect(shot.band);
    engine::RenderTexture::give_back(mRenderTexture.get());
    mRenderTexture = picture;
}

void ListStage::set_look(const Look& look) {
    look_ = look;
    // Without a draw call, the values wait in `look_` until the render callback runs `dress`. The
    // shader stays the one that the constructor or `fade_border` chose.
    const UIDrawCall* const drawn = targetTexture ? targetTexture->drawCall() : nullptr;
    if (drawn) dress(drawn->dynamicMaterial());
}

void ListStage::dress(Material* material) const {
    static const engine::Property kMask = "_MaskTex", kBorder = "_AlphaOffset", kBand = "_Band";
    if (!material || !targetTexture) return;
    const Rect band = targetTexture->uvRect();
    material->set(kBand, Vector4(band.x, band.y, band.width, band.height));
    if (look_.maskTexture) material->set(kMask, look_.maskTexture.get());
    if (look_.border) material->set(kBorder, *look_.border);
}

void ListStage::fade_border(Vector4 border) {
    if (!targetTexture) return;
    targetTexture->set_shader(ResCommon::FindShader("Unlit/CameraRenderAlphaBlend"));
    // Not in the order of `Look::border`: 0.1, 0.2, 0.3, 0.4 for left, right, bottom, top are
    // passed as 0.4, 0.3, 0.1, 0.2.
    targetTexture->InitBorderTransparent(border.w, border.z, border.x, border.y);
}

// ---- Where it is seen ----

Vector2 ListStage::on_screen(Vector2 corner) const {
    return place_in_view(*eye_, *view_, {middle_ + corner * Vector2(size_) / 2.0f, 0});
}

Vector2 ListStage::share() const { return on_screen({1, 1}) - on_screen({-1, -1}); }

bool ListStage::follow_view() {
    if (!eye_ || !root_ || !mCamera || !touchRaycastCam || !uiCamera) return false;
    const Matrix4x4 now = space_between(view_.get(), &eye_->transform());
    if (now == seen_ && !resized_) return false;
    const Vector2 share = this->share();
    if (share.x == 0 || share.y == 0) return false;  // it has yet to pop up
    if (now != seen_) {
        // The upper 3 x 3 part holds scale and rotation. A mere move returns false, since the film
        // stays the same and shifts with its widget.
        const bool resizes = glm::mat3(now) != glm::mat3(seen_);
        resized_ |= resizes;
        seen_ = now;
        place_cameras();
        return resizes;
    }
    // Reached when the view has stood still for a step after a resize, so a window that grows
    // steadily over 20 steps changes its texture at most once. The flag falls before `shot_of`,
    // which can throw: otherwise a refused size would be tried again in the next step.
    resized_ = false;
    const Shot shot = shot_of(share);
    if (!mRenderTexture || shot.format != mRenderTexture->format()) take_picture(shot);
    return true;
}

void ListStage::place_cameras() {
    // Undoes a shift by `stay_with_draw_calls`.
    mCamera->transform().set_local_position(Vector3(0));
    // A window of half the screen's height needs half the orthographic size that shows the whole
    // screen.
    mCamera->set_orthographic_size(share().y * orthographic_size_);
    // Column 3 is where the root's origin lies in the view's space. With that at x = 0 and the
    // window's middle at 200, the touch camera stands at -200 from the window.
    const Vector2 screen_middle = space_between(&root_->transform(), view_.get())[3];
    touchRaycastCam->transform().set_local_position({screen_middle - middle_, 0});
    const Vector2 low = on_screen({-1, -1}) * screen_, high = on_screen({1, 1}) * screen_;
    uiCamera->raycastRect = {glm::max(low, 0.0f), glm::max(high, 0.0f)};
}

// Draw calls follow a window in the panels' pass. A script that resizes it later in the frame, as
// when it has just shown, would take the camera far away from them.
void ListStage::stay_with_draw_calls() {
    const UIPanel* const panel = view_ ? view_->object().component<UIPanel>() : nullptr;
    if (!panel || panel->drawCalls().empty() || !mClipWidget) return;
    const Transform& drawn = panel->drawCalls().front()->transform();
    // With equal scales the draw calls have caught up. If they are still at 0.1 while the view is
    // at 1, a window at -3600 is drawn about 360 units from the view, and the camera has to go
    // there.
    if (drawn.local_scale() == view_->world_scale()) return;
    const Vector3 window = mClipWidget->transform().local_position();
    mCamera->transform().set_position(drawn.point_to_world(window));
}

// Not by way of the world, where the far end of a long list is only coarsely known.
Vector2 ListStage::touch_point(Vector2 screenPosition) const {
    if (!mCamera || !touchRaycastCam) return {0, 0};
    const Vector2 seen = touchRaycastCam->screen_to_viewport({screenPosition, 0});
    const Transform& eye = touchRaycastCam->transform();
    // From a fraction of the viewport to world units from the camera's middle. A touch in the
    // middle of the screen gives 0, which leaves the camera's own offset: -200 for a window that
    // stands 200 to the right.
    const Vector3 way = eye.direction_to_world({(seen - 0.5f) * view_size(*touchRaycastCam), 0});
    return eye.local_position() + view_->vector_to_local(way);
}

}  // namespace client
