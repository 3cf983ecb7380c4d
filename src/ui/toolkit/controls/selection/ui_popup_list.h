// `UIPopupList`: a control that drops down a list of texts to choose one from.
//
//     list->AddItem("Deutsch");
//     EventDelegate::Add(list->onChange, {label, "SetCurrentSelection"});
//
// Only one list is open at a time. Opening selects the hovered object, its source, and the list
// closes when that loses the selection, on a cancel key, or when an item is pressed.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/fonts/font_style.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/input/ui_widget_container.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class Font;
enum class Key : int;
}  // namespace engine

namespace client {

class DropDown;
class UIAtlas;
class UIFont;
class UILabel;

class UIPopupList : public UIWidgetContainer {
public:
    enum class Position { Auto, Above, Below };  // `Auto`: above in the lower half of the view
    enum class OpenOn { ClickOrTap, RightClick, DoubleClick, Manual };
    using LegacyEvent = std::function<void(const std::string& item)>;

    // The one whose notifications are running; else the one that is open or fading out.
    static inline Ref<UIPopupList> current;
    static bool isOpen();
    SceneObject* source() const;

    // ---- Its items ----

    std::vector<std::string> items;
    std::vector<engine::Value> itemData;  // may be shorter
    bool isLocalized = false;             // items are keys of the localization

    void AddItem(std::string text, engine::Value data = {});
    void RemoveItem(const std::string& text);
    void RemoveItemByData(const engine::Value& data);
    void Clear();

    // Each write is told, also of the same text. It starts with the first item, unless it has one.
    const std::string& value() const { return mSelectedItem; }
    void set_value(std::string item);
    std::string caption(const std::string& item) const;  // as it is shown

    LegacyEvent onSelectionChange;  // before the others
    EventDelegate::List onChange;
    Ref<SceneObject> eventReceiver;
    std::string functionName = "OnSelectionChange";

    // ---- Its looks. It opens only with an atlas and one of the fonts ----

    Ref<UIAtlas> atlas;
    std::string backgroundSprite, highlightSprite;
    Ref<UIFont> bitmapFont;
    Ref<engine::Font> trueTypeFont;
    int fontSize = 16;
    engine::FontStyle fontStyle = engine::FontStyle::kNormal;
    TextAlignment alignment = TextAlignment::Left;
    Vector2 padding{4, 4};
    Color textColor{1, 1, 1, 1}, backgroundColor{1, 1, 1, 1};
    Color highlightColor{0.882353f, 0.784314f, 0.588235f, 1};
    Position position = Position::Auto;
    bool isAnimated = true;
    OpenOn openOn = OpenOn::ClickOrTap;

    bool isValid() const { return atlas && (bitmapFont || trueTypeFont); }
    void Show();  // closes instead when it can't open, or a list is open
    static void Close();

    void enable() override;
    void start() override;
    void update() override;
    void disable() override;

    static void describe(engine::Describe<UIPopupList>& c);

private:
    void OnClick();
    void OnDoubleClick();
    void OnNavigate(engine::Key key);
    void OnKey(engine::Key key);
    void OnLocalize();
    void OnItemPress(std::string item);
    void TriggerCallbacks();
    void adopt_text_label();
    void remove_item(std::size_t index);
    bool opens_above();
    DropDown* own_drop_down() const;  // null unless it is the open one

    std::string mSelectedItem;
    Ref<UILabel> textLabel;  // of older layouts: shows the selection
    Ref<SceneObject> mSource;
    std::uint32_t mOpenFrame = 0;
    bool mExecuting = false;
};

}  // namespace client
