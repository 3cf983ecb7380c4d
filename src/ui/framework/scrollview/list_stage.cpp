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
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

constexpr int kHeightsAway = 5;  // of the UI, between the screen and the stage

// What is filmed of a window that takes this share of the screen.
struct Shot {
    engine::RenderTextureFormat format;
    engine::FilterMode filter;
    Rect band{0, 0, 1, 1};  // of the texture, that is the window
};

Shot shot_of(Vector2 share, Vector2 screen, int uiHeight) {
    Shot shot;
    const Vector2 pixels = glm::abs(share) * screen;
    if (pixels.x < pixels.y) {
        shot.band.width = pixels.x / pixels.y;
        shot.band.x = (1 - shot.band.width) / 2;
        share.x = pixels.y / screen.x;
    }
    const std::int64_t width = std::int64_t(screen.x), height = std::int64_t(screen.y);
    const std::int64_t rows = std::min(2 * std::int64_t(uiHeight), height);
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

ListStage::ListStage(UIPanel& panel, UIRoot& root, Camera& eye, ListAxis axis,
                     float orthographicSize, const Look& look)
    : view_(&panel.transform()), look_(look), screen_(WDGTTools::screenSize()) {
    const Corners region = panel.localCorners();
    const Vector2 middle = (region[0] + region[2]) / 2.0f;
    size_ = glm::max(Vector2(region[2] - region[0]), 2.0f);
    const Vector3 low(middle - Vector2(size_) / 2.0f, 0), high(middle + Vector2(size_) / 2.0f, 0);
    const Vector2 share = place_in_view(eye, *view_, high) - place_in_view(eye, *view_, low);
    const Shot shot = shot_of(share, screen_, root.activeHeight());

    targetTexture = add_named<UITexture>(panel.object(), "renderTexture", middle);
    targetTexture->SetDimensions(size_.x, size_.y);
    mClipWidget = add_named<UIWidget>(panel.object(), "clipWidget", middle);
    mClipWidget->SetDimensions(size_.x, size_.y);
    make_cameras(root, orthographicSize);

    mRenderTexture = engine::RenderTexture::take(shot.format);
    mRenderTexture->set_filter(shot.filter);
    mCamera->set_orthographic_size(share.y * orthographicSize);
    mCamera->set_target(mRenderTexture.get());
    targetTexture->set_shader(
        ResCommon::FindShader(look.bHasMask ? "Unlit/CameraRenderMask" : "Unlit/CameraRender"));
    if (look.border && !look.bHasMask) fade_border(*look.border);
    targetTexture->set_mainTexture(mRenderTexture.get());
    targetTexture->set_uvRect(shot.band);
    // Before each drawing, since a draw call makes its material anew at any time.
    targetTexture->set_onRender([this](Material* material) { dress(material); });

    const Vector3 screen_middle = space_between(&root.transform(), view_.get())[3];
    mClipWidgetCorners = {view_->vector_to_world(low - screen_middle),
                          view_->vector_to_world(high - screen_middle)};
    mScreenPanelCorners = {Vector2(0), Vector2(1)};
    if (UIPanel* const top = root.object().component<UIPanel>()) {
        const Corners corners = top->localCorners();
        mScreenPanelCorners = {place_in_view(eye, top->transform(), corners[0]),
                               place_in_view(eye, top->transform(), corners[2])};
    }
    for (Vector2& corner : mScreenPanelCorners) {
        corner = (corner - 0.5f) * view_size(*touchRaycastCam);
    }
    oriPanelWorldPos = lastWorldPos = view_->position();
    place_touch_area();

    start_ = axis.point(0, -double(kHeightsAway) * root.activeHeight());
    scroll_to({0, 0});
    panel.set_clipping(UIPanel::Clipping::None);
}

void ListStage::make_cameras(UIRoot& root, float orthographicSize) {
    const auto add = [&](std::string_view name, float depth, std::uint32_t layers) {
        // By way of the root, for its scale and rotation.
        Camera* const camera = add_named<Camera>(root.object(), name);
        camera->transform().set_parent(&mClipWidget->transform());
        camera->set_depth(depth);
        camera->set_layers(layers);
        camera->set_orthographic(true);
        camera->set_orthographic_size(orthographicSize);
        camera->set_near_plane(-0.1f);
        camera->set_far_plane(0.1f);
        camera->allow_hdr = camera->allow_msaa = false;
        return camera;
    };
    touchRaycastCam = add("touchRaycastCam", -20, 0);
    touchRaycastCam->object().set_active(false);
    const Vector2 screen_middle = space_between(&root.transform(), &mClipWidget->transform())[3];
    touchRaycastCam->transform().set_local_position({screen_middle, 0});

    mCamera = add("renderUICamera", -10, 1u << view_->object().layer());
    mCamera->transform().set_local_position(Vector3(0));
    mCamera->set_clear_mode(engine::ClearMode::kColor);
    mCamera->set_background({0, 0, 0, 0});
    uiCamera = mCamera->object().add_component<UICamera>();
    uiCamera->inputCamera = touchRaycastCam;
}

ListStage::~ListStage() {
    if (mCamera) mCamera->set_target(nullptr);
    // A texture widget would take its render texture with it.
    if (targetTexture) targetTexture->set_mainTexture(nullptr);
    engine::RenderTexture::give_back(mRenderTexture.get());
    if (mClipWidget) engine::destroy_now(&mClipWidget->object());
    if (targetTexture) engine::destroy_now(&targetTexture->object());
}

void ListStage::scroll_to(glm::dvec2 scrolled) {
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

bool ListStage::fits_screen() const { return screen_ == WDGTTools::screenSize(); }

void ListStage::set_look(const Look& look) {
    look_ = look;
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
    targetTexture->InitBorderTransparent(border.w, border.z, border.x, border.y);
}

// ---- Touches ----

void ListStage::follow_view() {
    const Vector3 way = lastWorldPos - view_->position();
    lastWorldPos = view_->position();
    if (!(glm::dot(way, way) > 1e-9f) || !touchRaycastCam) return;
    Transform& place = touchRaycastCam->transform();
    place.set_local_position({Vector2(place.local_position() + view_->vector_to_local(way)), 0});
    place_touch_area();
}

void ListStage::place_touch_area() {
    if (!uiCamera) return;
    const auto on_screen = [&](Vector2 corner) {
        const auto [low, high] = mScreenPanelCorners;
        corner += Vector2(lastWorldPos - oriPanelWorldPos);
        return glm::max((corner - low) / (high - low) * WDGTTools::screenSize(), 0.0f);
    };
    uiCamera->raycastRect = {on_screen(mClipWidgetCorners[0]), on_screen(mClipWidgetCorners[1])};
}

// Not by way of the world, where the far end of a long list is only coarsely known.
Vector2 ListStage::touch_point(Vector2 screenPosition) const {
    if (!mCamera || !touchRaycastCam) return {0, 0};
    const Vector2 seen = touchRaycastCam->screen_to_viewport({screenPosition, 0});
    const Transform &from = touchRaycastCam->transform(), &to = mCamera->transform();
    const Vector3 way = from.direction_to_world({(seen - 0.5f) * view_size(*touchRaycastCam), 0});
    return Vector3(space_between(&from, &to)[3]) + to.vector_to_local(way);
}

}  // namespace client
