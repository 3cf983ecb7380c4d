// `ListStage`: the place beside the screen where the cells of a `UIScrollViewSystem` stand still,
// and what brings them to the player. Under the view's object:
//
//     clipWidget            the window on the stage; scrolling moves it
//         renderUICamera    films the window into a texture, and takes the touches within it
//         touchRaycastCam   draws nothing: it sees the stage as if the window were on the screen
//     renderTexture         shows that texture where the list is seen
//
// A stage fits one root, the camera that shows it, and one size of the screen. While its own camera
// is off, the last picture stays. Its end destroys these objects and gives the texture back to the
// pool.
#pragma once

#include <optional>

#include "ui/framework/scrollview/cell_row.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class RenderTexture;
}

namespace client {

class UICamera;
class UIPanel;
class UIRoot;
class UITexture;
class UIWidget;

class ListStage {
public:
    // How the picture is shown. It outlasts a stage.
    struct Look {
        bool bHasMask = false;
        Ref<Texture> maskTexture;
        std::optional<Vector4> border;  // the shares that fade: left, right, bottom, top
    };

    // The panel's clip region becomes the window, and the panel stops clipping. `eye` draws the
    // root. Throws, with nothing made or changed, when the picture would be too large to have.
    ListStage(UIPanel& panel, UIRoot& root, Camera& eye, ListAxis axis, float orthographicSize,
              const Look& look);
    ~ListStage();
    ListStage(const ListStage&) = delete;
    ListStage& operator=(const ListStage&) = delete;

    glm::ivec2 size() const { return size_; }  // of the window
    Vector2 start() const { return start_; }   // its middle before scrolling, in the view's space
    glm::dvec2 scrolled() const { return scrolled_; }  // from there
    void scroll_to(glm::dvec2 scrolled);

    bool filming() const;
    void set_filming(bool on);
    bool fits(const UIRoot& root) const;  // with a camera of that root
    bool fits_screen() const;

    // In each step: the view may have moved on the screen, or pop up. True when its picture has to
    // be filmed anew.
    bool follow_view();
    // A point of the screen in the view's units, from the window's middle.
    Vector2 touch_point(Vector2 screenPosition) const;

    void set_look(const Look& look);
    void fade_border(Vector4 border);

private:
    struct Shot;  // the texture that is filmed into

    void make_cameras();
    Shot shot_of(Vector2 share) const;
    void take_picture(const Shot& shot);
    Vector2 on_screen(Vector2 corner) const;  // of the window, (-1, -1) to (1, 1), as a fraction
    Vector2 share() const;
    void place_cameras();
    void stay_with_draw_calls();
    void dress(Material* material) const;

    Ref<Transform> view_;
    Ref<UIRoot> root_;
    Ref<Camera> eye_;
    Ref<UIWidget> mClipWidget;
    Ref<UITexture> targetTexture;
    Ref<Camera> mCamera, touchRaycastCam;
    Ref<UICamera> uiCamera;
    Ref<engine::RenderTexture> mRenderTexture;
    int film_listener_ = 0;

    float orthographic_size_;
    Look look_;
    glm::ivec2 size_{0};
    Vector2 middle_{0};  // of the window where it is seen, in the view's space
    Vector2 screen_{0};  // that it was made for
    Vector2 start_{0};
    glm::dvec2 scrolled_{0};

    Matrix4x4 seen_{0};     // from the view to the eye
    bool resized_ = false;  // there, since the picture was made for it
};

}  // namespace client
