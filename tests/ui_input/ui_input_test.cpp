#include "ui/toolkit/input/ui_input.h"

#include "app/desktop/phone/desktop_activity.h"
#include "engine/application/preferences.h"
#include "engine/application/text_input.h"
#include "tests/support/player.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/input/keyboards.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"

using namespace client;
using engine::ScreenKeyboard;

namespace {

class Fields : public PlayerTest {
protected:
    Fields() {
        install_sample();
        window = add<UIWidget>(nullptr, {0, 8});
        field = add_field({0, -8});
        EventDelegate::Add(field->onSubmit, [this] { ++submits; });
    }
    UIInput* add_field(Vector2 at) {
        UIWidget* const box = add_target<UIWidget>(at, window);
        UIInput* const made = box->object().add_component<UIInput>();
        made->label = UILabel::Create(&box->object(), "Name", 24);
        made->label->set_overflowMethod(UILabel::Overflow::ClampContent);
        made->label->set_maxLineCount(1);
        made->label->set_pivot(UIWidget::Pivot::Left);
        made->label->SetDimensions(100, 30);
        frame();
        return made;
    }
    void focus() { click({0, 0}), frame(); }

    UIWidget* window;
    UIInput* field;
    int submits = 0;
};

TEST_F(Fields, KeepWhatTheirRuleAllows) {
    using enum UIInput::Validation;
    const std::tuple<UIInput::Validation, int, const char*, const char*> cases[] = {
        {Integer, 0, "-12-3", "-123"},
        {Float, 0, "1.2.3", "1.23"},
        {Alphanumeric, 0, "Ab 中1", "Ab1"},
        {Username, 0, "AbC_1", "abc1"},
        {Name, 0, "john  o'Neil'S", "John O'Neils"},
        {Filename, 0, "a/b:中.txt", "ab中.txt"},
        {None, 3, "abcd", "abc"},
        {None, 3, "ab😀c", "ab"}};
    for (const auto& [rule, limit, typed, kept] : cases) {
        field->validation = rule;
        field->characterLimit = limit;
        EXPECT_EQ(field->Validate(typed), kept);
    }
}

TEST_F(Fields, AreEditedWithTheKeys) {
    field->set_value("old");
    focus();
    EXPECT_TRUE(UICamera::inputHasFocus());
    EXPECT_TRUE(engine::InputMethod::wanted_at);
    type("a😀cd");
    strike(Key::kLeft), strike(Key::kLeft), strike(Key::kBackspace);
    EXPECT_EQ(field->value(), "acd");
    field->characterLimit = 4;
    type("xyz");
    EXPECT_EQ(field->value(), "axcd");
    strike(Key::kHome), strike(Key::kDelete);
    Input::press(Key::kLeftShift, true), strike(Key::kEnd);
    Input::type("12"), Input::press(Key::kBackspace, true), type("3");
    EXPECT_EQ(field->value(), "13");
    EXPECT_TRUE(field->caret()->hasVertices());

    strike(Key::kReturn), strike(Key::kEscape);
    EXPECT_EQ(submits, 1);
    EXPECT_FALSE(field->isSelected() || engine::InputMethod::wanted_at ||
                 field->caret()->enabled());
    EXPECT_EQ(window->transform().local_position().y, 8);
}

TEST_F(Fields, HaveWhatCameWithTheReturnKeyOrATapElsewhere) {
    focus();
    std::string sent;
    UICamera::onKey = [&](SceneObject*, Key) { sent = field->value(), field->set_value(""); };
    Input::type("hello"), strike(Key::kReturn);
    EXPECT_EQ(sent, "hello");
    EXPECT_EQ(field->value(), "");
    Input::type("more"), tap({400, 0});
    EXPECT_EQ(field->value(), "more");
}

TEST_F(Fields, FollowAScriptThatSaysWhichHasTheFocus) {
    focus();
    UIInput::selection = nullptr;
    destroy_now(&field->object());
    UIInput* const next = add_field({0, -8});  // in the memory of the one before
    focus(), type("ab");
    EXPECT_EQ(next->value(), "ab");
    UIInput* const other = add_field({0, 40});
    UIInput::selection = other;
    type("cd");
    EXPECT_EQ(next->value() + other->value(), "abcd");
}

TEST_F(Fields, KeepTheCaretInSightWhenTheirLabelNarrows) {
    focus(), type("abcdef");
    field->label->set_width(40);
    frame();
    EXPECT_THAT(field->label->processedText(), testing::EndsWith("ef"));
    EXPECT_LE(field->caret()->geometry.verts[0].x, 40);
}

TEST_F(Fields, ComposeAtTheCaretAndLoseNothing) {
    focus(), type("ab"), strike(Key::kLeft);
    compose("ni");
    EXPECT_EQ(field->label->text(), "anib");
    Input::type("你"), compose("h");
    EXPECT_EQ(field->label->text(), "a你hb");
    type("好");
    EXPECT_EQ(field->value(), "a你好b");
}

TEST_F(Fields, ShowPlaceholderMaskAndTheCaretsPart) {
    EXPECT_EQ(field->label->text(), "Name");
    focus();
    EXPECT_EQ(field->label->text(), "");
    type("abcdefghijklmnopqrstuvwxyz");
    EXPECT_THAT(field->label->text(), testing::EndsWith("xyz"));
    EXPECT_EQ(field->label->pivot(), UIWidget::Pivot::Right);
    strike(Key::kHome);
    EXPECT_THAT(field->label->text(), testing::StartsWith("abc"));
    field->inputType = UIInput::InputType::Password;
    field->set_value("pin");
    EXPECT_EQ(field->label->text(), "***");
}

TEST_F(Fields, DrawTheirCaretAndSelection) {
    draw(320, 64);
    focus(), type("Ann 你好");
    field->set_selectionStart(1), field->set_selectionEnd(5);
    frame();
    EXPECT_TRUE(shows("field", "ui_input/pictures"));
}

TEST_F(Fields, ACopyHasTheHintAndNoCaret) {
    focus(), type("mine");
    SceneObject* const copy = engine::copy(&field->object(), &window->transform());
    frames(2);
    auto* const fresh = copy->component<UIInput>();
    EXPECT_FALSE(fresh->caret()->enabled());
    fresh->set_value("");
    EXPECT_EQ(fresh->label->text(), "Name");
    copy->component<UIInput>()->set_isSelected(true), frames(2);
    EXPECT_FALSE(fresh->caret()->fillGeometry) << "it would be as large as the field";

    auto* const hinted = engine::copy(&field->object(), &window->transform())->component<UIInput>();
    hinted->set_value("");
    hinted->label->set_text("Search");
    frame();
    EXPECT_EQ(hinted->defaultText(), "Search");
}

TEST_F(Fields, ServeScriptsAndKeepTheirValue) {
    expose("field", field);
    lua(R"(changes = 0
        field.savedAs = 'hero'
        field.onValidate = function(_, _, character) return character == 45 and 0 or character end
        field.onChangeCallBack = function() changes = changes + 1 end
        field.value = 'A-nn'
        field.value = 'Ann')");
    EXPECT_EQ(lua("changes"), "1");
    EXPECT_EQ(copy(&field->object())->component<UIInput>()->savedAs, "hero");
    EXPECT_EQ(engine::Preferences::text("hero"), "Ann");

    lua("field.onChangeCallBack = function() WDGTTools.DestroyImmediate(field.transform) end");
    lua("field.isSelected = true");
    frames(2), type("x"), frame();
    EXPECT_FALSE(UIInput::selection || engine::InputMethod::wanted_at);
}

struct FakeKeyboard : ScreenKeyboard {
    void open(std::string_view text, bool) override { line = text, now = Status::kActive; }
    void close() override { now = Status::kHidden; }
    Status status() override { return now; }
    std::string text() override { return line; }
    void set_text(std::string_view text) override { line = text; }

    std::string line;
    Status now = Status::kHidden;
};

class PhoneFields : public Fields {
protected:
    PhoneFields() { ScreenKeyboard::install(std::unique_ptr<ScreenKeyboard>(keyboard)); }
    void enter(std::string line) { keyboard->line = std::move(line), frame(); }

    FakeKeyboard* keyboard = new FakeKeyboard;
};

TEST_F(PhoneFields, FollowTheKeyboardUntilItIsDone) {
    using enum ScreenKeyboard::Status;
    for (const auto ending : {kCanceled, kDone}) {
        focus(), enter("abc"), enter("");
        EXPECT_EQ(field->value(), "abc");
        frames(2);
        EXPECT_EQ(field->value(), "");
        keyboard->now = ending;
        frames(2);
        EXPECT_FALSE(field->isSelected());
        EXPECT_EQ(submits, ending == kDone);
    }
}

TEST_F(PhoneFields, TakeTheLastLettersFromAKeyboardThatIsDone) {
    for (const bool hidden : {false, true}) {
        field->hideInput = hidden;
        field->set_value("");
        focus(), enter(hidden ? "|ab" : "ab");
        keyboard->line = hidden ? "|c" : "abc";
        keyboard->now = ScreenKeyboard::Status::kDone;
        frame();
        EXPECT_EQ(field->value(), "abc");
        EXPECT_EQ(submits, 1 + hidden);
    }
}

TEST_F(PhoneFields, EditInTheLabelWhenTheKeyboardHidesItsLine) {
    field->hideInput = true;
    focus(), enter("|ab");
    field->set_value("xyz");
    frame(), enter("");
    EXPECT_EQ(field->value(), "xy");
    EXPECT_EQ(keyboard->line, "|");
}

TEST_F(PhoneFields, SlideTheirWindowAboveTheKeyboardAndBack) {
    UIInput* const lower = add_field({0, -200});
    field->mIOSMoveObj = lower->mIOSMoveObj = &window->object();
    for (UIInput* each : {field, lower}) {
        each->set_isSelected(true);
        frames(20);
        const Vector3 bottom = root->transform().point_to_local(each->label->worldCorners()[0]);
        EXPECT_NEAR(bottom.y, 20, 0.5);
    }
    lower->RemoveFocus();
    frames(20);
    EXPECT_EQ(window->transform().local_position().y, 8);
    EXPECT_EQ(keyboard->now, ScreenKeyboard::Status::kHidden);
}

TEST_F(PhoneFields, MeasureWhatTheKeyboardCovers) {
    struct Phone : DesktopActivity {
        WindowSizes window_sizes() override { return {1080, 2400, 2400, 1500}; }
    };
    HostActivity::install(std::make_unique<Phone>());
    EXPECT_EQ(VAndroidKeyboard::akeyboardheight(), 0);
    focus();
    EXPECT_EQ(VAndroidKeyboard::GetKeyboardRect(), (Rect{0, 1500, 1080, 900}));
    EXPECT_EQ(logged("android keyboard height=1080"), 1);
}

TEST_F(PhoneFields, AskTheHostThroughTheBridge) {
    std::string sent;
    ResCommon::instance().callPlatformFunc = [&](auto key, auto data, auto) {
        sent = data;
        return std::string(key == "VnkeyboardIsActive" ? "True" : "what?");
    };
    VKeyboard::Open("pin", true, 1);
    EXPECT_THAT(sent, testing::HasSubstr(R"("secure": "True")"));
    EXPECT_TRUE(VKeyboard::active());
    EXPECT_FALSE(VKeyboard::done());
    EXPECT_EQ(VKeyboard::akeyboardheight(), 0);
}

}  // namespace
