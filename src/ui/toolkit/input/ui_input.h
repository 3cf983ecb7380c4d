// `UIInput`: a field to enter text in. It sits on an object with a collider, and shows its value in
// a label, whose first text and colour are those of the placeholder.
//
//     field.label = label
//     field.characterLimit = 12
//     field.onChangeCallBack = function() print(field.value) end
//
// It has the focus while its object is the camera's selected one, and begins to edit in the next
// frame: through the screen keyboard where there is one, else with the keys and the input method.
// Disabling it ends that. What was typed is in the value before any step of the frame: so whoever
// hears of the return key or of a tap elsewhere has all of it.
//
// Lengths and positions count UTF-16 units, and never halve a character. Callbacks may change or
// destroy the field.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/lua/values.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/ui_widget.h"

namespace engine {
enum class Key : int;
struct Stroke;
}  // namespace engine

namespace client {

class UICamera;
class UILabel;
class UITexture;

class UIInput : public engine::Component {
public:
    enum class InputType { Standard, AutoCorrect, Password };
    enum class Validation { None, Integer, Float, Alphanumeric, Username, Name, Filename };
    enum class KeyboardType {
        Default,
        ASCIICapable,
        NumbersAndPunctuation,
        URL,
        NumberPad,
        PhonePad,
        NamePhonePad,
        EmailAddress
    };
    enum class OnReturnKey { Default, Submit, NewLine };
    enum class EditboxAlign { TOP, CENTER, BOTTOM };
    // Gives the character to put at that position of the text so far; 0 for none.
    using OnValidate = std::function<int(std::string text, int position, int character)>;

    static inline Ref<UIInput> selection;  // has the focus
    static inline Ref<UIInput> current;    // whose list runs; no other's does meanwhile

    Ref<UILabel> label;
    InputType inputType = InputType::Standard;
    OnReturnKey onReturnKey = OnReturnKey::Default;  // a new line where the label has room for any
    Validation validation = Validation::None;
    OnValidate onValidate;   // goes before `validation`
    int characterLimit = 0;  // none unless above 0
    bool selectAllTextOnFocus = true;
    std::string savedAs;  // the preference that keeps the value
    Color activeTextColor{1, 1, 1, 1}, caretColor{1, 1, 1, 0.8f};
    Color selectionColor{1, 0.87451f, 0.552941f, 0.5f};

    EventDelegate::List onSubmit, onChange;
    engine::LuaFunction onChangeCallBack;

    // ---- The screen keyboard ----

    bool hideInput = false;  // the text is edited in the label, not in the keyboard's own line
    bool inputShouldBeHidden() const;
    Ref<SceneObject> mIOSMoveObj;         // slides up, so that the label stays above the keyboard
    static inline int akeyboardtype = 1;  // 0: it doesn't
    EditboxAlign editBoxAlign = EditboxAlign::CENTER;

    Ref<SceneObject> selectOnTab;  // becomes the "down" link of a `UIKeyNavigation` at its start

    // Only kept.
    KeyboardType keyboardType = KeyboardType::Default;
    Color cacheColor{0, 0, 0, 0};
    std::string mTextHolder;

    // ---- The value ----

    const std::string& value();
    void set_value(std::string_view text);
    const std::string& defaultText();
    void set_defaultText(std::string text);
    std::string Validate(std::string_view text);  // what typing it would leave
    virtual void Insert(std::string_view text);   // in place of the selection; "\b" deletes
    void Submit();
    void SaveValue() { SaveToPlayerPrefs(); }
    void LoadValue();

    // ---- Focus and caret. Without the focus, or under the keyboard's own line, it is at the end
    // ----

    bool isSelected() const { return selection.get() == this; }
    void set_isSelected(bool selected);
    void RemoveFocus() { set_isSelected(false); }
    int selectionStart() { return caret_or_end(mSelectionStart); }
    int selectionEnd() { return caret_or_end(mSelectionEnd); }  // where the caret is
    void set_selectionStart(int position) { select(position, mSelectionEnd); }
    void set_selectionEnd(int position) { select(mSelectionStart, position); }
    void set_cursorPosition(int position) { select(position, position); }
    UITexture* caret() const;

    void UpdateLabel();
    static void UpdateAllInput();

    void start() override;
    void update() override;
    void disable() override;
    void end() override;

    static void describe(engine::Describe<UIInput>& c);

protected:
    virtual void OnSelect(bool selected);
    virtual void OnPress(bool pressed);
    virtual void OnDrag(Vector2 delta);
    virtual void Cleanup();
    void OnKey(engine::Key key);

private:
    // The value, in ui_input.cpp.
    void Init();
    void adopt_label();
    void append_valid(std::u16string& to, std::u16string_view text, std::size_t room);
    char32_t validated(const std::u16string& text, char32_t character);
    void report_change();
    void run(EventDelegate::List& list);
    void SaveToPlayerPrefs();
    int length() const;
    int caret_or_end(int position);
    void select(int start, int end);

    // What shows, in ui_input_display.cpp.
    std::u16string shown_text();
    void scroll_to_caret(const std::u16string& shown, int caret);
    void draw_caret();
    UITexture* overlay(Ref<UITexture>& widget, std::string_view name);
    void blink();
    int character_under_pointer();

    // Focus, keys and the screen keyboard, in ui_input_editing.cpp.
    bool edits_in_label() const;
    void begin_editing();
    void end_editing();
    static void read_each_frame();
    void read();
    void read_keyboard();
    void take_text(const std::string& text);
    void read_strokes();
    void edit(const engine::Stroke& stroke);
    void read_camera_keys(UICamera& camera);
    void follow_keyboard_height(int height);
    void slide_above(float height);
    void slide_back();
    void log_text_anchor();

    std::string mValue, mDefaultText;
    std::string written_;  // by this field on its label
    Color mDefaultColor{1, 1, 1, 1};
    UIWidget::Pivot mPivot = UIWidget::Pivot::Center;
    bool mDoInit = true, mLoadSavedValue = true;

    int mSelectionStart = 0, mSelectionEnd = 0;
    int mDrawStart = 0;  // the first character that shows
    Ref<UITexture> mHighlight, mCaret;
    Ref<Texture> mBlankTex;
    float mNextBlink = 0, mLastAlpha = 0;

    std::optional<std::uint32_t> mSelectMe;  // the frame of a focus that isn't set up yet
    std::string mLastIME;                    // what the input method is composing
    std::string mCached;                     // last read from the screen keyboard
    std::uint32_t emptyStringFrameCount = 0;
    bool mWaitForKeyboard = false;
    int akeyboardheight = 0;
    std::optional<Vector3> cacheIOSMoveObjPos;  // from where the object was moved last
    bool keyBoardShow = false;                  // it is away from there
};

}  // namespace client
