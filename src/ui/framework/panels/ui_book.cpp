// Building the book, and placing its pages. Turning them: `ui_book_turning.cpp`.
#include "ui/framework/panels/ui_book.h"

#include "core/text/format.h"
#include "core/text/text.h"
#include "engine/application/log.h"
#include "engine/graphics/textures/texture.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/scene/frame.h"
#include "engine/scene/layers.h"
#include "ui/toolkit/controls/relays/ui_event_trigger.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

constexpr std::int64_t kLargestPage = 1 << 16;

// Turns -400 into 400, 0 into 1 and 100000 into 65536. The value is widened first because the
// absolute value of the smallest int does not fit an int. The least size of 1 keeps the division
// by pageHeight in add_mask valid.
int page_size(int wanted) {
    return int(std::clamp<std::int64_t>(std::abs(std::int64_t{wanted}), 1, kLargestPage));
}

// A region holds its middle in x and y and its size in z and w. With a softness of zero the
// clipping ends hard at the border.
void clip_sharply(UIPanel& panel, Vector4 region) {
    panel.set_clipping(UIPanel::Clipping::SoftClip);
    panel.set_clipSoftness({0, 0});
    panel.set_baseClipRegion(region);
}

// A copy called "preface(Clone)" that becomes page 2 is named "preface_pageNum2".
std::string page_name(std::string name, std::size_t number) {
    constexpr std::string_view kClone = "(Clone)";
    for (std::size_t at; (at = name.find(kClone)) != name.npos;) name.erase(at, kClone.size());
    return name + "_pageNum" + std::to_string(number);
}

void destroy_object_of(const engine::Component* component) {
    if (component) engine::destroy_now(&component->object());
}

}  // namespace

// Its step comes after the frame's input and before the panels' pass, which a late step may miss.
void UIBook::enable() {
    listener_ = engine::Frame::animation.add([this] { step(); });
}

void UIBook::start() {
    // Set before building, since step() uses it to tell a book that has yet to start from one that
    // was not built.
    has_started_ = true;
    if (!initialized_) Init();
}

// With five templates a start page of 9 becomes 4, and one of 3 opens the spread at 2, because
// left pages have even numbers. An empty list gives 0.
void UIBook::CheckData() {
    startPageNum = std::clamp(startPageNum, 0, std::max(int(pagesTemplate.size()) - 1, 0));
    CurrentLPageNum = startPageNum - startPageNum % 2;
    pageWidth = page_size(pageWidth);
    pageHeight = page_size(pageHeight);
    // The order of the arguments matters: max returns its first one when the comparison fails, so
    // a speed that is not a number becomes 0.01.
    speed = std::min(std::max(0.01f, speed), 1.0f);
    depth = std::clamp(depth, UIWidget::kMinDepth, UIWidget::kMaxDepth - 1);
}

// Pages are copied before the masks are made, and both exist before pages are placed, since
// placing hangs them onto backgrounds. If a copy fails, the parts made so far are torn down and
// initialized_ stays false.
void UIBook::Init() {
    if (initialized_) Destroy();
    CheckData();
    auto* const container = WDGTTools::AddMissingComponent<UIWidget>(object());
    container->set_pivot(UIWidget::Pivot::Bottom);
    container->SetDimensions(2 * pageWidth, pageHeight);
    container->set_depth(depth);
    for (Side& side : sides_) {
        side.current =
            add_background(object(), side, side.left ? "LeftPageBG" : "RightPageBG", depth);
    }

    // Masks and open pages have one depth: as the younger panels, the masks are drawn over them.
    if (!LoadAllPagesTemplate()) {
        Destroy();
        return engine::log_error(format("UIBook: {0} fail to initialize, Exception: {1}", name(),
                                        "a page can't be copied"));
    }
    for (Side& side : sides_) {
        add_mask(side);
        if (foldShade) add_shade(side);
    }
    // Every spread is first parked, hidden, on the next backgrounds; the open one then moves to
    // the current backgrounds and is shown.
    for (int first = 0; first < Size(); first += 2) place_spread(first, &Side::next, false);
    set_backgrounds(CurrentLPageNum, &Side::current);
    place_spread(CurrentLPageNum, &Side::current, true);

    add_input();
    WDGTTools::SetLayer(&object(), engine::Layers::find("UI"));
    put_masks_away();
    // Set before the callback, so that a listener can already ask GetPagePanel for pages.
    initialized_ = true;
    pageNumChanged();
}

UITexture* UIBook::add_background(SceneObject& parent, const Side& side, std::string_view name,
                                  int at) {
    auto* const background = WDGTTools::AddChild<UITexture>(&parent);
    background->set_name(name);
    background->set_depth(at);
    if (side.left && mirrorBackground) background->set_flip(UITexture::Flip::Horizontally);
    // Both pivots lie at the foot of the spine: at a width of 400 the left background spans -400
    // to 0 and the right one 0 to 400, and a rotation swings either about that point.
    background->set_rawPivot(side.left ? UIWidget::Pivot::BottomRight
                                       : UIWidget::Pivot::BottomLeft);
    background->SetDimensions(pageWidth, pageHeight);
    background->set_mainTexture(defaultBackGround.get());
    return background;
}

void UIBook::add_mask(Side& side) {
    side.mask = WDGTTools::AddChild<UIPanel>(&object());
    side.mask->set_name(side.left ? "LeftPageMask" : "RightPageMask");
    side.mask->set_depth(depth + 1);
    // A page of 400 by 500 has a diagonal of 640, so the mask is 650 long and 530 wide, which
    // leaves room for it to tilt. The middle given below is provisional: lay_masks works it out
    // from the size.
    const int along = int(std::hypot(pageWidth, pageHeight) + 10);
    const auto across = float(std::floor(double(pageWidth) * along / pageHeight + 10));
    clip_sharply(*side.mask, {0, 0, across, along});
    side.next = add_background(side.mask->object(), side,
                               side.left ? "NextLeftPageBG" : "NextRightPageBG", depth + 1);
}

// In a panel of its own, so that it ends with the paper and lies over the page's words.
void UIBook::add_shade(Side& side) {
    auto* const paper = WDGTTools::AddChild<UIPanel>(&side.next->object());
    paper->set_name("FoldShade");
    paper->set_depth(depth + 2);
    // This is the page's own rectangle, seen from the background's pivot at the spine: for a right
    // page of 400 by 500 its middle is (200, 250).
    clip_sharply(
        *paper, {side.sign() * float(pageWidth) / 2, float(pageHeight) / 2, pageWidth, pageHeight});
    side.shade = WDGTTools::AddChild<UITexture>(&paper->object());
    side.shade->set_mainTexture(foldShade.get());
    // For that page the shade is 3600 long, far more than the diagonal, so that its ends stay out
    // of sight at a slant.
    side.shade->SetDimensions(foldShade->width(), 4 * (pageWidth + pageHeight));
}

// Copies are listed in order, so an index in pagesPanelList is a page number. The blank page that
// evens out an odd list stays in pagesTemplate, and a rebuild adds no other. After a failure the
// copies made so far are in the list, where Destroy finds them.
bool UIBook::LoadAllPagesTemplate() {
    if (pagesTemplate.size() % 2 != 0) pagesTemplate.emplace_back();
    for (std::size_t number = 0; number < pagesTemplate.size(); ++number) {
        const UIPanel* const original = pagesTemplate[number].panel.get();
        SceneObject* const made =
            WDGTTools::AddChild(&object(), original ? &original->object() : nullptr);
        if (!made) return false;
        auto* const panel = WDGTTools::AddMissingComponent<UIPanel>(*made);
        pagesPanelList.emplace_back(panel);
        made->set_name(page_name(original ? made->name() : "EmptyPage", number));
        made->set_active(true);  // templates within a layout sleep
        clip_sharply(*panel, {Vector2(panel->baseClipRegion()), pageWidth, pageHeight});
    }
    return true;
}

void UIBook::add_input() {
    WDGTTools::AddWidgetCollider(&object());
    if (auto* const box = object().component<engine::BoxCollider>()) {
        // An expansion of 200 adds 400 to the width and to the height, half of it on each side.
        box->set_size(box->size() + Vector3(2, 2, 0) * float(colliderExpansion));
        turnPageCollider = box;
    }
    if (!eventTrigger) eventTrigger = WDGTTools::AddMissingComponent<UIEventTrigger>(object());
    // The target and name of each delegate must match those that Destroy removes and the handler
    // names in describe.
    EventDelegate::Add(eventTrigger->onPress, {this, "OnPagePress"});
    EventDelegate::Add(eventTrigger->onDragOut, {this, "OnReleaseOrDragOut"});
    EventDelegate::Add(eventTrigger->onRelease, {this, "OnReleaseOrDragOut"});
}

void UIBook::Destroy() {
    initialized_ = false;
    state_ = State::kIdle;
    if (UIEventTrigger* const trigger = std::exchange(eventTrigger, nullptr).get()) {
        EventDelegate::Remove(trigger->onPress, {this, "OnPagePress"});
        EventDelegate::Remove(trigger->onDragOut, {this, "OnReleaseOrDragOut"});
        EventDelegate::Remove(trigger->onRelease, {this, "OnReleaseOrDragOut"});
    }
    for (const Ref<UIPanel>& panel : std::exchange(pagesPanelList, {}))
        destroy_object_of(panel.get());
    // The next backgrounds and the shades lie below the masks and go with them.
    for (const Side& side : sides_) {
        destroy_object_of(side.current.get());
        destroy_object_of(side.mask.get());
    }
    engine::destroy_now(turnPageCollider.get());
}

// A reference empties when something else destroys its object, so initialized_ alone is not
// enough. Shades don't count, as a book may have none.
bool UIBook::is_whole() const {
    const auto whole = [](const Side& side) { return side.current && side.next && side.mask; };
    return initialized_ && std::ranges::all_of(sides_, whole);
}

UIPanel* UIBook::page(int pageNum) const {
    return pageNum >= 0 && pageNum < Size() ? pagesPanelList[std::size_t(pageNum)].get() : nullptr;
}

UIPanel* UIBook::GetPagePanel(int pageNum) const {
    if (!initialized_) {
        engine::log_error(format("UIBook: {0} are not initialized.", name()));
    } else if (pageNum < 0 || pageNum >= Size()) {
        engine::log_error(format("UIBook: {0}: page {1} is out of range.", name(), pageNum));
    }
    return page(pageNum);
}

UIPanel* UIBook::GetCurrentPagePanel(bool pageDir) const {
    return GetPagePanel(CurrentLPageNum + (pageDir == LEFT_PAGE ? 0 : 1));
}

UIPanel* UIBook::GetCurrentPagePanel(std::string_view pageDir) const {
    const std::string side = in_lower_case(pageDir);
    if (side == "left" || side == "right") return GetCurrentPagePanel(side == "left");
    engine::log_error(format("Argument invaild: '{0}'.", pageDir));
    return nullptr;
}

// Centres a page on its half of the book: at 400 by 500, page 2 goes to (-200, 250) and page 3 to
// (200, 250). A hidden page stays active with an alpha of 0. Without a page or a background
// nothing happens.
void UIBook::SetupPagePanel(int pageNum, UITexture* background, bool show) {
    UIPanel* const panel = page(pageNum);
    if (!panel || !background) return;
    Transform& place = panel->transform();
    if (place.parent() != &background->transform()) {
        place.set_parent(&background->transform(), false);
        panel->ParentHasChanged();
    }
    place.set_local_position({(pageWidth >> 1) * (pageNum % 2 == 0 ? -1 : 1), pageHeight >> 1, 0});
    place.set_local_rotation(engine::kNoRotation);
    // The page's own panel and those nested in it all get one depth, just above the background,
    // whatever depths they had.
    for (UIPanel* inner : panel->object().components_in_children<UIPanel>()) {
        inner->set_depth(background->depth() + 1);
    }
    panel->set_alpha(show ? 1 : 0);
}

// The right side adds 1, so the spread at 2 is pages 2 and 3. The member pointer picks the current
// or the next backgrounds.
void UIBook::place_spread(int first, Ref<UITexture> Side::*background, bool show) {
    for (const Side& side : sides_)
        SetupPagePanel(first + !side.left, (side.*background).get(), show);
}

void UIBook::set_backgrounds(int first, Ref<UITexture> Side::*background) {
    for (const Side& side : sides_) {
        // A negative number wraps to a huge one and fails the check below, like one past the end;
        // both get the default picture.
        const auto number = std::size_t(first + !side.left);
        Texture* const own =
            number < pagesTemplate.size() ? pagesTemplate[number].customBG.get() : nullptr;
        if (side.*background)
            (side.*background)->set_mainTexture(own ? own : defaultBackGround.get());
    }
}

// During a turn the open spread and the coming one are both switched off; finish_turn switches on
// the one that then lies open.
void UIBook::SetInteractable(int first, bool value) {
    for (const UIPanel* panel : {page(first), page(first + 1)}) {
        if (!panel) continue;
        for (auto* collider : panel->object().components_in_children<engine::Collider>()) {
            collider->set_enabled(value);
        }
    }
}

void UIBook::Page::describe(engine::Describe<Page>& c) {
    c.stored<&Page::panel>("panel").stored<&Page::customBG>("customBG");
}

// The strings are the names that layouts and delegates use, so they have to stay when a member is
// renamed.
void UIBook::describe(engine::Describe<UIBook>& c) {
    c.base<Component>()
        .stored<&UIBook::pageWidth>("pageWidth")
        .stored<&UIBook::pageHeight>("pageHeight")
        .stored<&UIBook::colliderExpansion>("colliderExpansion")
        .stored<&UIBook::depth>("depth")
        .stored<&UIBook::speed>("speed")
        .stored<&UIBook::defaultBackGround>("defaultBackGround")
        .stored<&UIBook::foldShade>("foldShade")
        .stored<&UIBook::mirrorBackground>("mirrorBackground")
        .stored<&UIBook::startPageNum>("startPageNum")
        .stored<&UIBook::pagesTemplate>("pagesTemplate")
        .stored<&UIBook::eventTrigger>("eventTrigger")
        // Not "OnPress": its object's own presses and releases would reach it by that name.
        .handler<&UIBook::OnPress>("OnPagePress")
        .handler<&UIBook::OnReleaseOrDragOut>("OnReleaseOrDragOut");
}

}  // namespace client
