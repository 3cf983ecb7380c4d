// `UIScrollViewSystem`: a list of any length for scripts that costs one quad while it rests. Its
// cells stand still beside the screen, and scrolling moves a camera over them (`list_stage.h`).
//
//     ranking = UIScrollViewSystem.Create(parent, Vector2(400, 300), Vector2.zero, 10000,
//         UIScrollViewSystem.Movement.Vertical, template, function(copy, index, name) ... end,
//         "Name|UILabel", 1, false)
//
// `UpdateAllScrollView` steps each enabled view once a frame:
//
//     1. the count that was asked for is applied
//     2. a move goes on, or the speed of a drag is taken
//     3. after any change, the wrap: cells get copies of the template, which a script fills
//
// Cells within `pageInRange` pages, each one window's length, have copies, and keep them up to
// `pageOutRange`. The camera runs while something changes, and always for 3D content. Any callback
// may change or destroy the list.
//
// Views stand up to 5,800 units before their parent, each at a depth of its own so that their
// cameras don't see each other's cells; what the player sees is beside the parent. No panel above
// may clip.
#pragma once

#include <limits>
#include <optional>

#include "core/math/tween.h"
#include "ui/framework/scrollview/list_stage.h"
#include "ui/framework/scrollview/recycled_cells.h"
#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/controls/scrolling/drag_receiver.h"
#include "ui/toolkit/controls/scrolling/grip.h"

namespace client {

class UIScrollViewSystem : public DragReceiver, private CellRules {
public:
    enum class Movement { Horizontal, Vertical };
    enum class CheckType { ByVisible, ByPage };
    enum class MovemenType { Elastic, Clamped };

    // It takes the template in; a cell size of zero is the template's. A view without a size or a
    // usable template is an error line, and an empty list. Under an inactive parent, or while no
    // camera shows it, it is set up by a later step. Throws when its picture would be too large to
    // have.
    static UIScrollViewSystem* Create(SceneObject* parent, Vector2 v_size, Vector2 c_size,
                                      int c_num, Movement moveMent, SceneObject* templateObj,
                                      engine::LuaFunction updateFunc, std::string_view dic,
                                      float cameraOrthographicSize, bool haskMask);
    static void UpdateAllScrollView();

    static inline bool ScreenSizeDirty = false;  // keeps all cameras running; nothing clears it
    // With both, a press is also told to the script's "OverallOnClickCall".
    static inline bool GlobalOpenReaponseClose = false;
    bool isReaponseClose = true;

    Movement movement() const {
        return axis().vertical ? Movement::Vertical : Movement::Horizontal;
    }
    void set_movement(Movement movement);
    void SetDictionary(std::string_view dic) { cells_.add_lookups(dic); }
    void SetMaskTexture(Texture* texture);  // which ends with the view
    // Fades the picture out over these shares of the window.
    void OpenBorderTransparent(float top, float down, float left, float right);
    // While stopped it ignores elastic drags, and that it is moved on the screen.
    void StopScrollView() { mStopScrollView = true; }
    void StartScrollView() { mStopScrollView = false; }
    void OnChildrenChanged() { bForceWakeUpCamera = true; }

    bool rtCacheEnabled = true;  // false: the camera stays as it is, also for a new screen size

    // ---- Cells, in `ui_scroll_view_system_cells.cpp`. Indices without a cell are ignored ----

    Vector2 cellDefaultSize{0};
    CheckType checkType = CheckType::ByPage;  // `ByVisible` holds for one wrap
    int pageInRange = 2, pageOutRange = 4;
    int justFrameCount = 30;  // so long after set-up, only what is seen gets copies, and moves jump
    float NowPage = 0;

    int CellCount() const { return row().count(); }
    void set_CellCount(int count) { mCellCountToSet = count; }  // for the next step, move or size
    void ResetCellNum(int cell_count);
    void DeleteCell(int index);  // the view then goes to the nearer end
    void SetCellWidth(int index, int width) { set_side(index, 0, width); }
    void SetCellHeight(int index, int height) { set_side(index, 1, height); }
    void UpdateAll();
    void UpdateCellIndex(int index);
    int GetFirstCellIndex() const;  // that doesn't begin before the window; else 0

    void SetClipMoveCallBack(engine::LuaFunction f) { mClipMoveCallBack = std::move(f); }
    void SetCellInvisibleCallBack(engine::LuaFunction f) { cells_.mOnCellInvisible = std::move(f); }

    // ---- Motion, in `ui_scroll_view_system_motion.cpp`. All in real time ----
    // A view that has yet to be set up begins where it was last sent.

    MovemenType movementType = MovemenType::Elastic;
    TweenType scrollTweenType = TweenType::Expo_EaseOut;
    float ReduceAcce = 0.3f;  // a fling takes this share of the time that coasting would
    bool autoDock = true;     // and ends on a cell's edge

    void MoveTo(int index, std::optional<bool> force = {});  // jumps there, or else slides
    void MoveToMin(std::optional<bool> force = {});
    void MoveToMax(std::optional<bool> force = {});
    void ScrollNext();
    void ScrollPrevious();
    void ForceToStop(bool stillCallBack);

    // The first is told where the fling will end: from the start, and negative downward.
    void SetOnReleaseCallBack(engine::LuaFunction f) { mOnRelease = std::move(f); }
    void SetOnScrollCallBack(engine::LuaFunction f) { mOnScroll = std::move(f); }
    void SetMoveStopCallBack(engine::LuaFunction f) { mMoveStopCallBack = std::move(f); }

    void Press(bool pressed) override;
    void OnDragStart() override;
    void Drag() override;
    void OnDragEnd() override { mDragging = mDragging && !grip_.holds(); }

    // Only kept for scripts.
    float maxScrollTime = 2, minScrollTime = 0.3f, maxMoveDistance = 10000;
    int rtCacheBackoffSectionNum = 60;
    float rtCacheBackoffTime = 0.033f, rtCacheFirstDelay = 0;

    void awake() override;
    void enable() override;
    void update() override;
    void disable() override;
    void end() override;

    static void describe(engine::Describe<UIScrollViewSystem>& c);

private:
    friend class RecycledCells;

    // One tween of the window; `distance` is forward.
    struct Move {
        glm::dvec2 from{0};
        double distance = 0, began = 0, seconds = 0;
        TweenType ease = TweenType::Linear;
    };

    static ChangingList<UIScrollViewSystem>& scrollViewList();

    Transform& copies_parent() override { return transform(); }
    Vector2 place_of(int index) const override;
    void made(CellCopy& copy) override { copy.widget->is_filmed = true; }
    void taken(CellCopy& copy) override { copy.obj->set_active(true); }
    void released(CellCopy& copy) override;

    const CellRow& row() const { return cells_.row; }
    ListAxis axis() const { return row().axis(); }
    bool just_opened() const;

    // These need the stage. An odd window counts as a unit shorter where its edges matter.
    double view_length() const { return axis().length(stage_->size()); }
    double half_view() const { return axis().length(stage_->size() / 2); }
    double scrolled() const { return axis().along(stage_->scrolled()); }
    double travel() const { return row().length() - view_length(); }
    double end_position() const { return row().length() - 2 * half_view(); }

    UIRoot* root() const;
    void Init();
    bool stage_fits() const;
    void UpdateSelf();
    void AdaptScreenSize();
    bool camera_is_needed() const;
    void request_camera(bool on);

    void apply_requested_count();
    void set_side(int index, int side, int size);
    int first_within() const;
    void WrapContent();
    CellRange cells_in_window() const;
    bool overlaps_window(int index) const;
    bool strays_into_window(int index) const;
    void keep_in_place(int index);
    void full_pass();
    void page_pass();

    Vector2 touch_point() const;
    void drag_clamped(glm::dvec2 to);
    void Release();
    void DockWithCell();
    bool leaves_its_cells();
    void AutoDock();
    void advance();
    bool can_move();
    void begin_move(double distance, double seconds);
    void move_to(double position, std::optional<bool> force);

    RecycledCells cells_{*this};
    int mCellCountToSet = 0;
    bool dirty = true, firstWrap = true;

    std::optional<ListStage> stage_;  // none before set-up, and after one that failed
    ListStage::Look look_;
    float cameraOrthographicSize = 1;
    int scrollIndex = 0;  // its depth slot
    std::uint32_t initFrameCount = 0;
    bool mBInit = false, stepping_ = false;
    static constexpr int kLast = std::numeric_limits<int>::max();
    std::optional<int> returns_to_;  // the cell that comes first, until a new stage shows it
    bool bForceWakeUpCamera = false, bDelayOneFrame2TurnOff = false;
    bool bShouldChange = false;  // it holds a `UIDepthHelper`, whose content moves unnoticed

    Move move_;
    double mMoveSpeed = 0, mLastClipPos = 0;  // both forward
    Grip grip_;
    Vector2 mLastTouchPos{0};
    bool mShouldMove = false, mDragging = false, needDock = false, mStopScrollView = false;

    engine::LuaFunction mClipMoveCallBack, mMoveStopCallBack, mOnRelease, mOnScroll;
    Ref<UIPanel> panel_;
    int panel_listener_ = 0;
    ListPlace place_ = 0;
};

}  // namespace client
