/*
 * Runs a popup list from its items to the choice made among them. All lists share one drop-down:
 * opened is the list it belongs to, while current is the list that callbacks should look at. Input
 * leads to Show, which builds the drop-down; a press or a click on the highlighted row goes
 * through OnItemPress to set_value, which tells the listeners, and then to Close. The owner is let
 * go only later, by update, when the fade-out time has passed.
 */
#include "ui/toolkit/controls/selection/ui_popup_list.h"

#include "core/log/vlog.h"
#include "engine/graphics/fonts/font.h"
#include "engine/lua/named_member.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/controls/camera_view.h"
#include "ui/toolkit/controls/feedback/ui_play_sound.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/controls/selection/drop_down.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/localization/localization.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using engine::Key;

constexpr float kRestAfterClosing = 0.1f;  // without an animation
constexpr float kLeastAnimatedTimeScale = 0.1f;

Ref<DropDown> mChild;
Ref<UIPopupList> opened;  // until its fade-out has ended
float mFadeOutComplete = 0;
const engine::Reset reset{mFadeOutComplete};

}  // namespace

// A list still counts as open while its drop-down fades, though mChild is already null by then.
bool UIPopupList::isOpen() { return current && (mChild || mFadeOutComplete > RealTime::time()); }

SceneObject* UIPopupList::source() const { return mSource.get(); }

DropDown* UIPopupList::own_drop_down() const {
    return opened.get() == this ? mChild.get() : nullptr;
}

// ---- Its items ----

void UIPopupList::AddItem(std::string text, engine::Value data) {
    // Items may have been set without data, as LanguageSelection does. Padding the data first
    // keeps the indices paired: with three bare items, the fourth gets data at index 3.
    itemData.resize(items.size());
    items.push_back(std::move(text));
    itemData.push_back(std::move(data));
}

void UIPopupList::remove_item(std::size_t index) {
    // The two are checked apart because the data may be shorter than the items.
    if (index < items.size()) items.erase(items.begin() + std::ptrdiff_t(index));
    if (index < itemData.size()) itemData.erase(itemData.begin() + std::ptrdiff_t(index));
}

void UIPopupList::RemoveItem(const std::string& text) {
    const auto found = std::ranges::find(items, text);
    if (found != items.end()) remove_item(std::size_t(found - items.begin()));
}

void UIPopupList::RemoveItemByData(const engine::Value& data) {
    const auto found = std::ranges::find_if(
        itemData, [&data](const engine::Value& one) { return engine::same_value(one, data); });
    if (found != itemData.end()) remove_item(std::size_t(found - itemData.begin()));
}

void UIPopupList::Clear() {
    items.clear();
    itemData.clear();
}

std::string UIPopupList::caption(const std::string& item) const {
    // An item without a translation shows as empty text, not as its key.
    return isLocalized ? Localization::Get(item).value_or("") : item;
}

void UIPopupList::set_value(std::string item) {
    mSelectedItem = std::move(item);
    TriggerCallbacks();
}

void UIPopupList::adopt_text_label() {
    // Taking the label out of the field keeps it from being added to onChange a second time.
    if (const auto label = std::exchange(textLabel, nullptr))
        EventDelegate::Add(onChange, {label.get(), "SetCurrentSelection"});
}

void UIPopupList::TriggerCallbacks() {
    // A callback that sets the value again stores it but starts no second round; the listeners
    // still to come read the newer value.
    if (std::exchange(mExecuting, true)) return;
    adopt_text_label();
    // When another list's callbacks led here, current must go back to that list, whose remaining
    // listeners still rely on it.
    const bool inside_another = current && current->mExecuting && current.get() != this;
    const Ref<UIPopupList> before = std::exchange(current, this);
    if (const LegacyEvent callback = onSelectionChange) callback(std::string(mSelectedItem));
    execute_or_send(onChange, eventReceiver, functionName, mSelectedItem);
    current = inside_another ? before : opened;  // a callback may have opened a list
    mExecuting = false;
}

// The language may have changed while it was hidden.
void UIPopupList::enable() {
    if (!mSelectedItem.empty()) OnLocalize();
}

void UIPopupList::start() {
    adopt_text_label();
    // An empty selection falls to the first item, and the listeners hear of it as of any other
    // choice.
    if (mSelectedItem.empty() && !items.empty()) set_value(items.front());
}

// ---- Opening and closing ----

bool UIPopupList::opens_above() {
    if (position != Position::Auto) return position == Position::Above;
    UICamera* const events = UICamera::FindCameraForLayer(object().layer());
    // The list opens upwards from the lower half of the view, and downwards when no camera is
    // found.
    return events && place_in_view(*events->cachedCamera(), transform()).y < 0.5f;
}

void UIPopupList::Show() {
    const Ref<UIPanel> panel = UIPanel::Find(&transform());
    // Showing while a drop-down is up closes it instead, even if it belongs to another list.
    if (!active() || mChild || !isValid() || items.empty() || !panel) return Close();

    // What the mouse or the controller last hovered means nothing to a finger.
    const bool hovers = UICamera::currentScheme() != UICamera::ControlScheme::Touch;
    SceneObject* const hovered = hovers ? UICamera::hoveredObject() : nullptr;
    UICamera::set_selectedObject(hovered ? hovered : &object());
    // Read back rather than assumed, since the selection may have ended up elsewhere. This is the
    // object whose loss of selection makes update close the list.
    mSource = UICamera::selectedObject();
    if (!mSource) return VLog::Log("Popup list needs a source object...");
    // Changing the selection can run other code that disables this list, opens one or destroys the
    // panel, so the conditions are tested again.
    if (!active() || mChild || !panel) return;

    current = opened = this;
    mOpenFrame = engine::Time::frame();
    mChild = DropDown::open(*this, *panel, opens_above(), [self = Ref(this)](std::string item) {
        if (self) self->OnItemPress(std::move(item));
    });
    // When time is almost stopped the list appears in full at once.
    if (isAnimated && engine::Time::scale() >= kLeastAnimatedTimeScale) mChild->unfold();
}

void UIPopupList::Close() {
    // Cleared before anything else, so a Close that comes in meanwhile finds nothing to do. The
    // settings are read from opened, as the caller may be a different list.
    const Ref<DropDown> closing = std::exchange(mChild, nullptr);
    if (!closing) return;
    const bool animated = opened && opened->isAnimated;
    mFadeOutComplete = RealTime::time() + (animated ? DropDown::kAnimationTime : kRestAfterClosing);
    closing->close(animated && opened->object().active());
}

void UIPopupList::OnItemPress(std::string item) {
    const Ref<DropDown> pressed_in = own_drop_down();
    if (!pressed_in) return;
    // The listeners may destroy this object, so it is held by a reference that can be tested
    // before the sounds are looked up.
    const Ref<SceneObject> own = &object();
    set_value(std::move(item));
    if (!own) return;
    for (UIPlaySound* sound : own->components<UIPlaySound>()) {
        if (sound->trigger == UIPlaySound::Trigger::OnClick) sound->Play();
    }
    // A listener may have closed this drop-down and opened another, which must stay.
    if (mChild == pressed_in) Close();
}

void UIPopupList::update() {
    if (opened.get() != this) return;
    if (!mSource || UICamera::selectedObject() != mSource.get()) Close();
    if (!isOpen()) current = opened = nullptr;
}

void UIPopupList::disable() {
    if (opened.get() != this) return;
    Close();
    // A disabled list can't wait for update to release it. If current is in the middle of its
    // callbacks it is left alone, since TriggerCallbacks sets it afterwards.
    opened = nullptr;
    if (current && !current->mExecuting) current = nullptr;
}

// ---- Its events ----

void UIPopupList::OnClick() {
    // The click that opened the list may arrive in the same frame and would otherwise pick the
    // highlighted row straight away.
    if (mOpenFrame == engine::Time::frame()) return;
    if (DropDown* const list = own_drop_down()) {
        if (const auto item = list->highlighted()) OnItemPress(*item);
    } else if (openOn == OpenOn::ClickOrTap ||
               (openOn == OpenOn::RightClick &&
                UICamera::currentTouchID == UICamera::kRightButtonID)) {
        Show();
    }
}

void UIPopupList::OnDoubleClick() {
    if (openOn == OpenOn::DoubleClick) Show();
}

void UIPopupList::OnNavigate(Key key) {
    DropDown* const list = own_drop_down();
    if (list && (key == Key::kUp || key == Key::kDown)) list->step(key == Key::kUp ? -1 : 1);
}

void UIPopupList::OnKey(Key key) {
    const UICamera* const events = UICamera::current.get();
    if (own_drop_down() && events && (key == events->cancelKey0 || key == events->cancelKey1))
        Close();
}

// Nothing was chosen, so only the labels hear of it.
void UIPopupList::OnLocalize() {
    if (!isLocalized) return;
    // SetCurrentSelection takes its text from current, so this list has to be current while the
    // labels run.
    const AsCurrent showing(current, this);
    for (EventDelegate& shows : EventDelegate::List(onChange)) {
        if (shows.methodName() == "SetCurrentSelection") shows.Execute();
    }
}

void UIPopupList::describe(engine::Describe<UIPopupList>& c) {
    using P = UIPopupList;
    c.base<UIWidgetContainer>()
        .stored<&P::items>("items")
        .stored<&P::mSelectedItem>("mSelectedItem")
        .stored<&P::atlas>("atlas")
        .stored<&P::bitmapFont>("bitmapFont")
        .stored<&P::trueTypeFont>("trueTypeFont")
        .stored<&P::fontSize>("fontSize")
        .stored<&P::fontStyle>("fontStyle")
        .stored<&P::backgroundSprite>("backgroundSprite")
        .stored<&P::highlightSprite>("highlightSprite")
        .stored<&P::position>("position")
        .stored<&P::alignment>("alignment")
        .stored<&P::padding>("padding")
        .stored<&P::textColor>("textColor")
        .stored<&P::backgroundColor>("backgroundColor")
        .stored<&P::highlightColor>("highlightColor")
        .stored<&P::isAnimated>("isAnimated")
        .stored<&P::isLocalized>("isLocalized")
        .stored<&P::openOn>("openOn")
        .stored<&P::onChange>("onChange")
        .stored<&P::eventReceiver>("eventReceiver")
        .stored<&P::functionName>("functionName")
        .stored<&P::textLabel>("textLabel")
        .property<&P::value, &P::set_value>("value")
        .handler<&P::Show>("Show")
        .handler<&P::OnClick>("OnClick")
        .handler<&P::OnDoubleClick>("OnDoubleClick")
        .handler<&P::OnNavigate>("OnNavigate")
        .handler<&P::OnKey>("OnKey")
        .handler<&P::OnLocalize>("OnLocalize");
}

// Works only while a list is current, as it is during that list's callbacks; otherwise the text
// stays. It shows the caption, so a localized list gives the translation and not the raw value.
void UILabel::SetCurrentSelection() {
    if (const UIPopupList* list = UIPopupList::current.get())
        set_text(list->caption(list->value()));
}

}  // namespace client
