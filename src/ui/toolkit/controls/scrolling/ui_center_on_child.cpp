/*
 * Picks one item and springs the scroll view until it is in the middle. The end of a drag, a start
 * or an enabling leads to `spring_after`, which gathers the candidates, takes the one nearest to
 * where the momentum would carry the view and may turn a page instead, or to `CenterOn` with an
 * item that is already chosen. Both end in `spring_to`, which records the item and starts the
 * spring. The view is joined by `spring_after` or `go_on` when first needed, so an item chosen
 * before that waits in `mCenteredObject`.
 */
#include "ui/toolkit/controls/scrolling/ui_center_on_child.h"

#include <limits>

#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "engine/scene/step_list.h"
#include "ui/toolkit/controls/bars/ui_progress_bar.h"
#include "ui/toolkit/controls/layout/ui_grid.h"
#include "ui/toolkit/controls/motion/spring_panel.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_wrap_content.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

SceneObject* UICenterOnChild::centeredObject() const { return mCenteredObject.get(); }

void UICenterOnChild::enable() {
    if (!mScrollView) return;
    mScrollView->centerOnChild = this;
    // While the view is dragged nothing springs here, as it would pull against the finger; the
    // listener from `join_scroll_view` centers when the drag ends.
    if (!mScrollView->isDragging()) go_on();
}

// What lays out the items or moves the view begins first, though it may have been added later.
void UICenterOnChild::start() {
    // Tested after the loop, since a start that runs there may destroy this component.
    const Ref self = this;
    std::vector<Ref<Component>> earlier{object().component<ChildLayout>(),
                                        object().component<UIWrapContent>()};
    if (const auto* const view = WDGTTools::FindInParents<UIScrollView>(&object())) {
        for (const auto& bar : {view->horizontalScrollBar, view->verticalScrollBar}) {
            earlier.emplace_back(bar.get());
        }
    }
    for (const Ref<Component>& one : earlier) {
        if (one) engine::Steps::starts.run_start(one.get());
    }
    if (self) go_on();
}

void UICenterOnChild::disable() {
    if (mScrollView) mScrollView->centerOnChild = nullptr;
}

bool UICenterOnChild::join_scroll_view() {
    mScrollView = WDGTTools::FindInParents<UIScrollView>(&object());
    if (!mScrollView) {
        VLog::Log("UICenterOnChild requires UIScrollView on a parent object in order to work");
        // Switched off, so that it doesn't search again on its own; a direct call to `Recenter`
        // still would.
        set_enabled(false);
        return false;
    }
    const auto OnDragFinished = [self = Ref(this)] {
        // The listeners are added once and stay on the view and its bars while this is disabled or
        // gone, so each call has to check both.
        if (!self || !self->enabled()) return;
        // Without a touch the view was let go late, and a script may have chosen an item since.
        UICamera::currentTouch ? self->Recenter() : self->go_on();
    };
    mScrollView->centerOnChild = this;
    mScrollView->onDragFinished.add(OnDragFinished);
    for (const auto& bar : {mScrollView->horizontalScrollBar, mScrollView->verticalScrollBar}) {
        if (bar) bar->onDragFinished.add(OnDragFinished);
    }
    return true;
}

void UICenterOnChild::Recenter() {
    if (spring_after(drag())) onCenter(centeredObject());
}

void UICenterOnChild::CenterOnNearest() {
    if (spring_after(Vector3(0))) onCenter(centeredObject());
}

void UICenterOnChild::KeepCentered() {
    // Taken before `spring_after`, which overwrites `mCenteredObject`. While the view coasts this
    // runs in each frame, and the comparison keeps `onCenter` from being told of the same item
    // again and again.
    const Ref<SceneObject> before = mCenteredObject;
    if (spring_after(Vector3(0)) && centeredObject() != before.get()) onCenter(centeredObject());
}

void UICenterOnChild::CenterOn(Transform* target) {
    if (mScrollView) mScrollView->stop_momentum();  // a fling would go on to the nearest
    if (spring_to(target)) onCenter(centeredObject());
}

// The item may lie elsewhere by now. Before there is a view, only a script can have chosen one.
void UICenterOnChild::go_on() {
    // Having no view yet counts as being on the way, so that a script's early choice is kept
    // rather than replaced by the nearest item.
    const bool on_its_way = !mScrollView || mScrollView->is_springing();
    if (!on_its_way || !has(centeredObject())) return CenterOnNearest();
    if (mScrollView || join_scroll_view()) CenterOn(&mCenteredObject->transform());
}

// Recycled items are off while they are out of sight.
bool UICenterOnChild::has(const SceneObject* item) const {
    return item && item->transform().is_child_of(&transform()) &&
           (item->active_self() || object().component<UIWrapContent>());
}

bool UICenterOnChild::spring_after(Vector3 drag) {
    if (!mScrollView && !join_scroll_view()) return false;
    if (transform().children().empty()) return false;
    const std::vector<Ref<Transform>> items = candidates();
    if (!mScrollView || !mScrollView->panel()) return false;
    // With children but no candidate the centered object is cleared and true is returned, so
    // `Recenter` reports null. With no children at all, the return above leaves everything as it
    // was.
    if (items.empty()) return spring_to(nullptr);

    int chosen = nearest_of(items);
    if (const int turn = page_turn(drag); turn != 0 && mCenteredObject) {
        // A quick swipe catches the view on its way there, with an earlier item still nearer.
        const Transform& centered = mCenteredObject->transform();
        const auto place = std::ranges::find(items, &centered, &Ref<Transform>::get);
        // Items lie 100 apart, the one at 200 is centered and a drag of -60 turns the page by 1.
        // If the nearest is still the one at 100, `ahead` is -100, the product is 6000 and the
        // neighbour of the centered item is taken, at 300. If the nearest is already the one at
        // 300, the product is -6000 and it stays chosen; going on from there would not be needed.
        const Vector3 ahead = items[chosen]->local_position() - centered.local_position();
        if (place != items.end() && dot(ahead, drag) >= 0) {
            chosen = neighbour_of(int(place - items.begin()), turn, items);
        }
    }
    return spring_to(items[chosen].get());
}

int UICenterOnChild::neighbour_of(int item, int turn, const std::vector<Ref<Transform>>& items) {
    if (!object().component<UIWrapContent>()) {
        // The order of `items` is the order of pages here. Past either end the index is clamped,
        // so the first or last item stays.
        return WDGTMath::ClampIndex(item + turn, int(items.size()));
    }
    // Recycled ones are in no order: it is the next one that lies there. At an end there is none.
    const bool vertical = mScrollView->movement == UIScrollView::Movement::Vertical;
    const Vector3 way = (vertical ? -engine::kUp : engine::kRight) * float(turn);
    const Vector3 from = items[item]->local_position();
    float least = std::numeric_limits<float>::infinity();
    for (std::size_t i = 0; i < items.size(); ++i) {
        // The distance counts along the direction of the turn alone. Items behind, and the item
        // itself at 0, are left out; if none is ahead, `item` comes back unchanged.
        const float distance = dot(items[i]->local_position() - from, way);
        if (distance > 0 && distance < least) item = int(i), least = distance;
    }
    return item;
}

std::vector<Ref<Transform>> UICenterOnChild::candidates() {
    auto* const grid = object().component<UIGrid>();
    const auto& children = transform().children();
    // A grid gives its own list, so that paging goes by the grid's order; otherwise the children
    // are copied in theirs.
    auto items =
        grid ? grid->GetChildList() : std::vector<Ref<Transform>>(children.begin(), children.end());
    // By their own switch: when all of this is shown again, they wake after it.
    std::erase_if(items, [](const Ref<Transform>& item) { return !item->object().active_self(); });
    return items;
}

// Needs at least one item, as the result is used as an index; `spring_after` returns earlier for
// an empty list.
int UICenterOnChild::nearest_of(const std::vector<Ref<Transform>>& items) {
    const Transform& view = mScrollView->transform();
    // A copy, damped here for two seconds' worth of coasting to foresee the way, without touching
    // the view's own momentum.
    Vector3 momentum = mScrollView->currentMomentum() * mScrollView->momentumAmount;
    const Vector3 fling = WDGTMath::SpringDampen(momentum, Momentum::kDamping, 2) * 0.01f;
    // The content moves with the fling, so what will reach the middle now lies on the opposite
    // side: with the middle at 0 and a fling of 100 to the right, the item nearest to -100 is
    // wanted.
    const Vector3 picked =
        Vector3(Vector2(mScrollView->panel()->finalClipRegion()), 0) - view.vector_to_local(fling);
    const auto nearest = std::ranges::min_element(items, {}, [&](const Ref<Transform>& item) {
        return glm::distance(Vector3(space_between(item.get(), &view)[3]), picked);
    });
    return int(nearest - items.begin());
}

Vector3 UICenterOnChild::drag() const {
    const UICamera::Pointer touch = UICamera::currentTouch;
    // Screen pixels, turned by the rotation of this object. Without a touch the drag is zero,
    // which turns no page.
    return touch ? transform().rotation() * Vector3(touch->totalDelta, 0) : Vector3(0);
}

// -1, 0 or 1.
int UICenterOnChild::page_turn(Vector3 drag) const {
    if (!(nextPageThreshold > 0)) return 0;
    const float delta = mScrollView->movement == UIScrollView::Movement::Horizontal ? drag.x
                        : mScrollView->movement == UIScrollView::Movement::Vertical
                            ? -drag.y  // the next page is below
                            : glm::length(drag);
    // With a threshold of 40, a horizontal drag of -60 gives 1 - 0 = 1, the next item; one of 60
    // gives -1; and one of exactly 40 gives 0.
    return (delta < -nextPageThreshold) - (delta > nextPageThreshold);
}

bool UICenterOnChild::spring_to(Transform* target) {
    // Recorded even when there is no view or panel to move. That is how a choice made before the
    // start survives until `go_on`.
    mCenteredObject = target ? &target->object() : nullptr;
    if (!mScrollView || !mScrollView->panel()) return false;
    if (target) {
        SpringPanel* const spring = mScrollView->spring_to_center(*target, springStrength);
        // Handed over anew each time, so the spring calls what `onFinished` holds as it sets out.
        if (spring) spring->onFinished = onFinished;
    }
    return true;
}

void UICenterOnChild::describe(engine::Describe<UICenterOnChild>& c) {
    using C = UICenterOnChild;
    c.base<Component>()
        .property<&C::centeredObject>("centeredObject")
        .property<&C::onFinished>("onFinished")
        .property<get_callback<&C::onCenter>, set_callback<&C::onCenter>>("onCenter")
        .operation<&C::Recenter>("Recenter")
        .operation<&C::CenterOn>("CenterOn", "target")
        .setting<&C::springStrength>("springStrength")
        .setting<&C::nextPageThreshold>("nextPageThreshold");
}

void UICenterOnClick::OnClick() {
    if (auto* const center = WDGTTools::FindInParents<UICenterOnChild>(&object())) {
        // A disabled `UICenterOnChild` still ends the search: the click then does nothing, rather
        // than moving the view directly.
        if (center->enabled()) center->CenterOn(&transform());
    } else if (const UIPanel* const panel = UIPanel::Find(&transform())) {
        auto* const view = panel->object().component<UIScrollView>();
        if (view) view->spring_to_center(transform(), 6);
    }
}

void UICenterOnClick::describe(engine::Describe<UICenterOnClick>& c) {
    c.base<Component>().handler<&UICenterOnClick::OnClick>("OnClick");
}

}  // namespace client
