// The view's life, its step and the rules for its camera.
#include "ui/framework/scrollview/ui_scroll_view_system.h"

#include <numeric>

#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/application/device.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/textures/texture.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/layers.h"
#include "ui/framework/panels/ui_depth_helper.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using View = UIScrollViewSystem;

// Views are set apart in depth by their slot: slot 3 lies at z = -600, and the last, 29, at -5800.
constexpr int kDepthSlots = 30;
constexpr float kSlotDepth = -200;

// Used as a stack: a slot given back is the next one handed out.
std::vector<int> freeIndex;
const engine::Reset reset{freeIndex, View::ScreenSizeDirty};

// A view beyond the slots' number shares one.
int take_depth_slot() {
    // Empty means either the first use or that all slots are taken. Both times the numbers 0 to 29
    // are put in anew, and 29 goes out first, so the view after the thirtieth shares that slot.
    if (freeIndex.empty()) {
        freeIndex.resize(kDepthSlots);
        std::iota(freeIndex.begin(), freeIndex.end(), 0);
    }
    const int slot = freeIndex.back();
    freeIndex.pop_back();
    return slot;
}

// The one that shows the root's widgets; any, for null. One that is off only serves where no other
// does. Lists have more that only film them.
Camera* find_eye(const UIRoot* root) {
    // The first active camera ends the search. Failing that, the first inactive one that was met
    // is returned, and null if there is none, so callers must test both for null and for activity.
    Camera* off = nullptr;
    for (UICamera* events : UICamera::list()) {
        if (events->inputCamera) continue;
        if (root && !events->transform().is_child_of(&root->transform())) continue;
        Camera* const camera = events->cachedCamera();
        if (camera && camera->active()) return camera;
        if (!off) off = camera;
    }
    return off;
}

}  // namespace

void Util::SetScreenResolution(int width, int height) {
    engine::Screen::set_size(width, height);
    // Counts as a reason to film in `camera_is_needed`, for each view.
    View::ScreenSizeDirty = true;
}

ChangingList<View>& View::scrollViewList() {
    // Allocated and never deleted, so no static destructor runs for it and a view that ends late
    // can still take itself off.
    static auto* const list = new ChangingList<View>(&View::place_);
    return *list;
}

// The count is only stored here and gets applied in the view's step. An inactive view isn't
// initialised at once: `UpdateAllScrollView` does that when the view is enabled and on the list.
View* View::Create(SceneObject* parent, Vector2 v_size, Vector2 c_size, int c_num,
                   Movement moveMent, SceneObject* templateObj, engine::LuaFunction updateFunc,
                   std::string_view dic, float cameraOrthographicSize, bool haskMask) {
    UIPanel* const panel = WDGTTools::AddChild<UIPanel>(parent);
    panel->set_name("UIScrollView");
    panel->set_clipping(UIPanel::Clipping::SoftClip);
    panel->set_clipSoftness({4, 4});
    panel->set_baseClipRegion({0, 0, v_size.x, v_size.y});

    const Ref<View> view = panel->object().add_component<View>();
    view->cellDefaultSize = c_size;
    view->cells_.onUPdateItem = std::move(updateFunc);
    view->set_movement(moveMent);
    view->mCellCountToSet = c_num;
    view->cameraOrthographicSize = cameraOrthographicSize;
    view->SetDictionary(dic);
    view->look_.bHasMask = haskMask;
    view->cells_.begin_with(templateObj, v_size);
    // The template's arrival may have ended the view, which the `Ref` shows.
    if (view && view->active()) view->Init();
    return view.get();
}

void View::awake() { scrollIndex = take_depth_slot(); }

void View::enable() {
    scrollViewList().add(this);
    OnChildrenChanged();
    // Does nothing as long as `Init` hasn't built a stage. For a view that is enabled again it
    // wakes the camera, whose picture may be out of date.
    request_camera(true);
}

void View::disable() {
    scrollViewList().remove(this);
    mDragging = false;  // it won't hear of the release
    grip_ = {};
}

// Scripts are let go first, so none is called while the rest comes down. The stage goes before the
// mask texture, which it was given with `look_`. That texture is destroyed with the view, so
// whoever passes one to `SetMaskTexture` must not go on using it after that.
void View::end() {
    mClipMoveCallBack = mMoveStopCallBack = mOnRelease = mOnScroll = nullptr;
    cells_.close();
    stage_.reset();
    engine::destroy(look_.maskTexture.get());
    if (panel_) panel_->onDrawCallsChanged.remove(panel_listener_);
    freeIndex.push_back(scrollIndex);
}

// ---- The stage ----

UIRoot* View::root() const {
    UIRoot* const own = WDGTTools::FindInParents<UIRoot>(&object());
    return own ? own : UIRoot::ActiveMainRoot();
}

// Until the view can be seen, each step tries again.
void View::Init() {
    // This part outlives a failed attempt: once the panel is known it is skipped, so repeated
    // calls don't add a second listener.
    if (!panel_) {
        panel_ = object().component<UIPanel>();
        if (!panel_) return;
        panel_listener_ = panel_->onDrawCallsChanged.add([this] { OnChildrenChanged(); });
    }
    UIRoot* const root = this->root();
    Camera* const own = root ? find_eye(root) : nullptr;
    // A root without a camera of its own makes do with any other.
    Camera* const eye = own ? own : find_eye(nullptr);
    if (root && root->enabled()) root->UpdateScale();  // a new one has yet to start
    const Corners region = panel_->localCorners();
    if (!eye || !root || !RecycledCells::has_area(region[2] - region[0])) return;
    const Matrix4x4 seen = space_between(&transform(), &root->transform());
    // A column of zeros means that the view is scaled to nothing along x or y, so no size on the
    // screen can be derived from it yet.
    if (seen[0] == Vector4(0) || seen[1] == Vector4(0)) return;

    // From here on nothing gives up. The returns above leave this false, and that is what makes
    // `UpdateAllScrollView` try again.
    mBInit = true;
    const int layer = engine::Layers::find("UI");
    // The view moves to that layer only if the camera draws it, or it would vanish. The sign is
    // tested first, as shifting by a negative number is undefined.
    if (layer >= 0 && eye->layers() >> layer & 1) object().set_layer(layer);
    // Only measured meshes are culled: else the UI's camera would draw all cells, in vain.
    panel_->rebuildBoundingBox = true;
    // Added to the present z, so this must happen once for each stage; `AdaptScreenSize` sets z
    // back to 0 before it comes here again.
    transform().set_local_position(transform().local_position() +
                                   Vector3(0, 0, kSlotDepth * float(scrollIndex)));
    stage_.emplace(*panel_, *root, *eye, axis(), cameraOrthographicSize, look_);
    initFrameCount = engine::Time::frame();
    cells_.put_template_away();
    if (SceneObject* const original = cells_.templateObj()) {
        original->transform().set_local_position({stage_->start(), 0});
        if (cellDefaultSize == Vector2(0)) cellDefaultSize = cells_.template_size();
    }
    // Copies that were freed before this stage existed go through `released` once more, now that
    // there is one.
    cells_.each_free([this](CellCopy& copy) { released(copy); });
    // Taken out as it is read: a cell still noted while a stage stands would make
    // `UpdateAllScrollView` rebuild at each step. If that cell is gone by now, the view goes to
    // the end.
    if (const auto first = std::exchange(returns_to_, {})) {
        row().has(*first) ? MoveTo(*first, true) : MoveToMax(true);
    }
}

// It may have been moved to another root, or another camera shows that.
bool View::stage_fits() const {
    // Needs a stage. When the root no longer matches, the stage still passes as fitting unless an
    // active camera is there to change to; otherwise the view would be rebuilt each frame to no
    // effect.
    if (!stage_->fits_screen()) return false;
    const UIRoot* const root = this->root();
    if (!root || stage_->fits(*root)) return true;
    const Camera* const eye = find_eye(root);
    return !eye || !eye->active();
}

// Takes the stage down, undoes what it and `Init` did to the panel and the depth, and builds it
// anew. If `Init` can't finish, the noted cell waits for the step that succeeds.
void View::AdaptScreenSize() {
    // A cell noted earlier has precedence: it comes from `set_movement` or from a rebuild that is
    // still waiting, and what is first now need not be what the user last saw.
    if (!returns_to_) returns_to_ = GetFirstCellIndex();
    stage_.reset();
    mBInit = false;
    // A move under way was worked out for the old stage and is dropped.
    mShouldMove = mStopScrollView = false;
    if (panel_) panel_->set_clipping(UIPanel::Clipping::SoftClip);
    transform().set_local_position({Vector2(transform().local_position()), 0});
    UpdateAll();
    Init();
}

void View::set_movement(Movement movement) {
    if ((movement == Movement::Vertical) == axis().vertical) return;
    // Asked before the axis turns, while the row's distances still match what is on the screen.
    // The stage was built for the old axis; the noted cell makes the next step rebuild it and
    // return there.
    if (stage_ && !returns_to_) returns_to_ = GetFirstCellIndex();
    cells_.row.set_axis({movement == Movement::Vertical});
}

void View::SetMaskTexture(Texture* texture) {
    // Kept in `look_` even without a stage, as `Init` passes that to each new one.
    look_.maskTexture = texture;
    if (stage_) stage_->set_look(look_);
}

void View::OpenBorderTransparent(float top, float down, float left, float right) {
    // The order changes here: top 10, down 20, left 30, right 40 is stored as (30, 40, 20, 10).
    look_.border = Vector4(left, right, down, top);
    if (!stage_) return;
    stage_->fade_border(*look_.border);
    stage_->set_look(look_);
}

// ---- Each frame ----

void View::UpdateAllScrollView() {
    scrollViewList().walk([](View& view) {
        if (view.stepping_) return;  // one of its own callbacks has asked
        if (!view.mBInit) view.Init();
        // A noted cell together with a standing stage means that the direction was changed since
        // the last step.
        if (view.returns_to_ && view.stage_) view.AdaptScreenSize();
        view.stepping_ = true;
        view.UpdateSelf();
        view.stepping_ = false;
    });
}

// Each part may call a script that ends the view, and with it the stage.
void View::UpdateSelf() {
    if (stage_ && !mStopScrollView && stage_->follow_view()) {
        OnChildrenChanged();
        request_camera(true);
    }
    // The count comes before the movement, which then works with the row as it will be shown, and
    // the wrap comes last, for the place that the movement has reached.
    apply_requested_count();
    if (stage_) advance();
    if (stage_ && std::exchange(dirty, false)) WrapContent();
}

// True until the first wrap and for `justFrameCount` frames from the one in which the stage was
// built: with 3 and frame 100, in frames 100 to 102. The difference is made signed for the
// comparison, so a negative setting simply ends it at once.
bool View::just_opened() const {
    return firstWrap || std::int64_t(engine::Time::frame() - initFrameCount) < justFrameCount;
}

void View::update() {
    if (!rtCacheEnabled) return;
    request_camera(camera_is_needed());
    // Cleared after the request, which reads it again through `camera_is_needed`. Each wake-up so
    // lasts for one update.
    bForceWakeUpCamera = false;

    if (!stage_ || stage_fits()) return;
    // Here the screen is the same and only this view's root or camera has changed, so the others
    // are left alone. A new screen size concerns all of them, and they are adapted together below.
    if (stage_->fits_screen()) return AdaptScreenSize();
    VLog::Log("[UIScrollViewSystem] AdaptAllScrollView due to screen size changed.");
    scrollViewList().walk([](View& view) {
        if (view.stage_ && !view.stage_fits()) view.AdaptScreenSize();
    });
}

bool View::camera_is_needed() const {
    return bForceWakeUpCamera || ScreenSizeDirty || dirty || mShouldMove || mDragging;
}

void View::request_camera(bool on) {
    if (!rtCacheEnabled || !stage_) return;
    // The children are searched only while there is a reason to film; in between, the last answer
    // holds. With such a component among them the camera stays on.
    if (camera_is_needed()) bShouldChange = object().component_in_children<UIDepthHelper>();
    if (bShouldChange) {
        stage_->set_filming(true);
    } else if (on) {
        // Noted before the camera is switched on, since afterwards `filming` no longer tells. The
        // first request to stop then only clears the flag, and the second stops the camera, so it
        // films for at least one update more.
        bDelayOneFrame2TurnOff |= !stage_->filming();
        stage_->set_filming(true);
    } else if (!std::exchange(bDelayOneFrame2TurnOff, false)) {
        stage_->set_filming(false);
    }
}

void View::describe(engine::Describe<View>& c) {
    c.base<DragReceiver>()
        .enumeration<Movement>(
            "Movement", {{"Horizontal", Movement::Horizontal}, {"Vertical", Movement::Vertical}})
        .enumeration<CheckType>(
            "CheckType", {{"ByVisible", CheckType::ByVisible}, {"ByPage", CheckType::ByPage}})
        .enumeration<MovemenType>(
            "MovemenType", {{"Elastic", MovemenType::Elastic}, {"Clamped", MovemenType::Clamped}})
        .function<[](SceneObject* parent, Vector2 v_size, Vector2 c_size, int c_num,
                     Movement moveMent, SceneObject* templateObj, engine::LuaFunction updateFunc,
                     std::optional<std::string> dic, float cameraOrthographicSize, bool haskMask) {
            // Scripts may leave `dic` out, which counts as no lookups.
            return Create(parent, v_size, c_size, c_num, moveMent, templateObj,
                          std::move(updateFunc), dic.value_or(""), cameraOrthographicSize,
                          haskMask);
        }>("Create",
           "parent, vSize, cSize, cNum, moveMent, templateObj, updateFunc(cell: "
           "Engine.SceneObject, index: integer, ...), dic, "
           "cameraOrthographicSize, haskMask")
        .function<&View::UpdateAllScrollView>("UpdateAllScrollView")
        .function<&View::SetDictionary>("SetDictionary", "dic")
        .function<&View::SetMaskTexture>("SetMaskTexture", "texture")
        .function<&View::OpenBorderTransparent>("OpenBorderTransparent", "top, down, left, right")
        .function<&View::StopScrollView>("StopScrollView")
        .function<&View::StartScrollView>("StartScrollView")
        .property<[](View& self) { return self.cells_.templateObj(); },
                  [](View& self, SceneObject* object) { self.cells_.set_templateObj(object); }>(
            "templateObj")
        .property<&View::movement, &View::set_movement>("movement")
        .property<&View::isReaponseClose>("isReaponseClose")
        .property<&View::GlobalOpenReaponseClose>("GlobalOpenReaponseClose")
        .property<&View::rtCacheEnabled>("rtCacheEnabled")
        .property<[](View& self) { return self.rtCacheBackoffSectionNum; },
                  [](View& self, int number) {
                      // Scripts can't set fewer than one section.
                      self.rtCacheBackoffSectionNum = std::max(number, 1);
                  }>("rtCacheBackoffSectionNum")
        .property<[](View& self) { return self.rtCacheBackoffTime; },
                  [](View& self, float time) {
                      // Zero, negative numbers and NaN all fail the comparison and give 0.033.
                      self.rtCacheBackoffTime = (time > 0) ? time : 0.033f;
                  }>("rtCacheBackoffTime")
        .property<[](View& self) { return self.rtCacheFirstDelay; },
                  [](View& self, float time) { self.rtCacheFirstDelay = std::max(0.0f, time); }>(
            "rtCacheFirstDelay");

    // `Refresh` and `UpdateAll` run the same method. A `cellDefaultSize` of zero is replaced by
    // the template's size when `Init` builds a stage; set to zero later, it stays so until the
    // next rebuild.
    c.property<&View::CellCount, &View::set_CellCount>("CellCount")
        .property<&View::cellDefaultSize>("cellDefaultSize")
        .property<&View::checkType>("checkType")
        .property<&View::pageInRange>("pageInRange")
        .property<&View::pageOutRange>("pageOutRange")
        .property<&View::justFrameCount>("justFrameCount")
        .property<&View::NowPage>("NowPage")
        .function<&View::ResetCellNum>("ResetCellNum", "cellCount")
        .function<&View::DeleteCell>("DeleteCell", "index")
        .function<&View::SetCellWidth>("SetCellWidth", "index, width")
        .function<&View::SetCellHeight>("SetCellHeight", "index, height")
        .function<&View::UpdateAll>("UpdateAll")
        .function<&View::UpdateAll>("Refresh")
        .function<&View::UpdateCellIndex>("UpdateCellIndex", "index")
        .function<&View::GetFirstCellIndex>("GetFirstCellIndex")
        .function<&View::SetClipMoveCallBack>("SetClipMoveCallBack", "callback()")
        .function<&View::SetCellInvisibleCallBack>(
            "SetCellInvisibleCallBack", "callback(cell: Engine.SceneObject, index: integer, ...)");

    c.property<&View::movementType>("movementType")
        .property<&View::scrollTweenType>("scrollTweenType")
        .property<&View::ReduceAcce>("ReduceAcce")
        .property<&View::autoDock>("autoDock")
        .property<&View::maxScrollTime>("maxScrollTime")
        .property<&View::minScrollTime>("minScrollTime")
        .property<&View::maxMoveDistance>("maxMoveDistance")
        .function<&View::MoveTo>("MoveTo", "index, force")
        .function<&View::MoveToMin>("MoveToMin", "force")
        .function<&View::MoveToMax>("MoveToMax", "force")
        .function<&View::ScrollNext>("ScrollNext")
        .function<&View::ScrollPrevious>("ScrollPrevious")
        .function<&View::ForceToStop>("ForceToStop", "stillCallBack")
        .function<&View::SetOnReleaseCallBack>("SetOnReleaseCallBack", "callback(distance: number)")
        .function<&View::SetOnScrollCallBack>("SetOnScrollCallBack", "callback()")
        .function<&View::SetMoveStopCallBack>("SetMoveStopCallBack", "callback()");
}

}  // namespace client
