// What content and scripts see of `UIInput`.
#include "engine/application/input.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_input.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {

// Registers the field under text names in three steps: its enumerations, then what is stored with
// it and which events it handles, then what scripts may read, set and call. The steps differ on
// purpose in what they hold. The callbacks onChangeCallBack and onValidate are properties but not
// stored, so they have to be set at run time, while the lists onSubmit and onChange are stored but
// not offered as properties. A new setting that both content and scripts need therefore has to be
// entered twice.
void UIInput::describe(engine::Describe<UIInput>& c) {
    using F = UIInput;
    // The strings stand apart from the C++ enumerators: renaming an enumerator needs no change to
    // its string, and a value added to one of these enumerations has no name here until it gets
    // its own entry.
    c.base<Component>()
        .enumeration<InputType>("InputType", {{"Standard", InputType::Standard},
                                              {"AutoCorrect", InputType::AutoCorrect},
                                              {"Password", InputType::Password}})
        .enumeration<Validation>("Validation", {{"None", Validation::None},
                                                {"Integer", Validation::Integer},
                                                {"Float", Validation::Float},
                                                {"Alphanumeric", Validation::Alphanumeric},
                                                {"Username", Validation::Username},
                                                {"Name", Validation::Name},
                                                {"Filename", Validation::Filename}})
        .enumeration<KeyboardType>("KeyboardType",
                                   {{"Default", KeyboardType::Default},
                                    {"ASCIICapable", KeyboardType::ASCIICapable},
                                    {"NumbersAndPunctuation", KeyboardType::NumbersAndPunctuation},
                                    {"URL", KeyboardType::URL},
                                    {"NumberPad", KeyboardType::NumberPad},
                                    {"PhonePad", KeyboardType::PhonePad},
                                    {"NamePhonePad", KeyboardType::NamePhonePad},
                                    {"EmailAddress", KeyboardType::EmailAddress}})
        .enumeration<OnReturnKey>("OnReturnKey", {{"Default", OnReturnKey::Default},
                                                  {"Submit", OnReturnKey::Submit},
                                                  {"NewLine", OnReturnKey::NewLine}})
        .enumeration<EditboxAlign>("EditboxAlign", {{"TOP", EditboxAlign::TOP},
                                                    {"CENTER", EditboxAlign::CENTER},
                                                    {"BOTTOM", EditboxAlign::BOTTOM}});

    // From mDoInit on, this is state that a copy of a running field needs. Copied with mDoInit
    // false, it skips Init and calls adopt_label, so without the stored hint, colour and pivot it
    // would fall back to an empty white placeholder. The written text tells the field's own output
    // from a new hint: if the label and written both say "Bob", the hint "Name" stays; if the
    // label says "Nick", that becomes the hint. The caret and highlight are stored for reuse, but
    // mBlankTex isn't, so each field makes and destroys its own.
    c.stored<&F::editBoxAlign>("editBoxAlign")
        .stored<&F::label>("label")
        .stored<&F::inputType>("inputType")
        .stored<&F::onReturnKey>("onReturnKey")
        .stored<&F::keyboardType>("keyboardType")
        .stored<&F::hideInput>("hideInput")
        .stored<&F::selectAllTextOnFocus>("selectAllTextOnFocus")
        .stored<&F::validation>("validation")
        .stored<&F::characterLimit>("characterLimit")
        .stored<&F::savedAs>("savedAs")
        .stored<&F::activeTextColor>("activeTextColor")
        .stored<&F::caretColor>("caretColor")
        .stored<&F::selectionColor>("selectionColor")
        .stored<&F::mIOSMoveObj>("mIOSMoveObj")
        .stored<&F::selectOnTab>("selectOnTab")
        .stored<&F::onSubmit>("onSubmit")
        .stored<&F::onChange>("onChange")
        .stored<&F::mValue>("mValue")
        // Nothing that a layout says: a copy can't learn it from the label any more.
        .stored<&F::mDoInit>("mDoInit")
        .stored<&F::mDefaultText>("mDefaultText")
        .stored<&F::written_>("written")
        .stored<&F::mDefaultColor>("mDefaultColor")
        .stored<&F::mPivot>("mPivot")
        .stored<&F::mHighlight>("mHighlight")
        .stored<&F::mCaret>("mCaret")
        .handler<&F::OnSelect>("OnSelect")
        .handler<&F::OnPress>("OnPress")
        .handler<&F::OnDrag>("OnDrag")
        .handler<&F::OnKey>("OnKey");

    // "value" and "text" share one getter and setter, so both filter the text and report a change.
    // "startingText" writes mValue directly, with no filter, callback or redraw; set before the
    // start, it is filtered there, or serves as the fallback when a saved value is loaded.
    // "cursorPosition" reads the selection's end but sets both ends: 3 puts start and end at 3,
    // leaving nothing selected. "SetRealScreenHeight" takes its argument and does nothing, so
    // calls to it have no effect. "current" and "selection" are shared by all fields.
    c.property<&F::editBoxAlign>("editBoxAlign")
        .property<&F::label>("label")
        .property<&F::inputType>("inputType")
        .property<&F::onReturnKey>("onReturnKey")
        .property<&F::keyboardType>("keyboardType")
        .property<&F::hideInput>("hideInput")
        .property<&F::selectAllTextOnFocus>("selectAllTextOnFocus")
        .property<&F::validation>("validation")
        .property<&F::characterLimit>("characterLimit")
        .property<&F::savedAs>("savedAs")
        .property<&F::activeTextColor>("activeTextColor")
        .property<&F::caretColor>("caretColor")
        .property<&F::selectionColor>("selectionColor")
        .property<&F::mIOSMoveObj>("mIOSMoveObj")
        .property<&F::current>("current")
        .property<&F::selection>("selection")
        .property<&F::onChangeCallBack>("onChangeCallBack", "")
        .property<&F::onValidate>("onValidate", "text, index, added")
        .property<&F::akeyboardtype>("akeyboardtype")
        .property<&F::cacheColor>("cacheColor")
        .property<&F::inputShouldBeHidden>("inputShouldBeHidden")
        .property<&F::caret>("caret")
        .property<&F::value, &F::set_value>("value")
        .property<&F::defaultText, &F::set_defaultText>("defaultText")
        .property<&F::isSelected, &F::set_isSelected>("isSelected")
        .property<&F::selectionStart, &F::set_selectionStart>("selectionStart")
        .property<&F::selectionEnd, &F::set_selectionEnd>("selectionEnd")
        .property<&F::value, &F::set_value>("text")
        .property<&F::selectionEnd, &F::set_cursorPosition>("cursorPosition")
        .property<&F::mValue>("startingText")
        .function<[](F& field, std::string text) { field.mTextHolder = std::move(text); }>(
            "SetHolderString", "text")
        .function<[](F&, int) {}>("SetRealScreenHeight", "height")
        .function<[](F& field, SceneObject* moved) { field.mIOSMoveObj = moved; }>(
            "BindInputMoveObj", "moved")
        .function<&F::Validate>("Validate", "text")
        .operation<&F::Submit>("Submit")
        .operation<&F::UpdateLabel>("UpdateLabel")
        .operation<&F::RemoveFocus>("RemoveFocus")
        .operation<&F::SaveValue>("SaveValue")
        .operation<&F::LoadValue>("LoadValue")
        .function<&F::UpdateAllInput>("UpdateAllInput");
}

}  // namespace client
