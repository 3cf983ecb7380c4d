/*
 * Builds rich labels from markup inside a running test client and checks what comes out: a
 * picture, the texts and places of the pieces, the layouts told to Lua, the clicks, and the log.
 * The fixture answers the `ResCommon` hooks itself, so a test decides when an atlas arrives and
 * can read which ones were asked for. Work on a label happens during frames, which is why the
 * tests run `frame` or `frames` between a change and its check. Lua sees the newest label as
 * `label` and collects its layout reports in `layouts`. The later tests turn to labels destroyed
 * by their own callbacks, widgets that pass from one label to the next, and texts far too large to
 * show in full.
 */
#include "core/text/text.h"
#include "engine/scene/scene.h"
#include "tests/support/allocations.h"
#include "tests/support/player.h"
#include "tests/ui_sprites/atlas_fixture.h"
#include "ui/framework/richtext/ui_richlabel.h"
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Joins `count` copies; a count of zero or less gives an empty string.
std::string times(int count, std::string_view text) {
    std::string all;
    while (count-- > 0) all += text;
    return all;
}

// `smile` bends the mouth: at its corners, 0.25 from the middle, 2 lifts it by 2 * 0.25 * 0.25 =
// 0.125 and -2 lowers it by as much. That makes "glad" and "sad" differ in shape as well as in
// skin.
std::string face(Color skin, float smile) {
    return as_png(paint(24, 24, [=](Vector2 at) {
        // The absolute value mirrors the left half onto the right, so one eye and half a mouth are
        // enough.
        const Vector2 p(std::abs(at.x - 0.5f), at.y - 0.5f);
        const bool eye = glm::length(p - Vector2(0.17f, 0.13f)) < 0.07f;
        const bool mouth = p.x < 0.25f && std::abs(p.y + 0.22f - smile * p.x * p.x) < 0.045f;
        const Color color = eye || mouth ? Color{0.2f, 0.1f, 0, 1} : skin;
        // The alpha falls from 1 to 0 over the last 1/24 of the width, one pixel of this picture,
        // which smooths the round edge.
        return Color{color.r, color.g, color.b, engine::clamp01((0.5f - glm::length(p)) * 24)};
    }));
}

// The atlas "faces" is there at once; while `slow` is set, it comes when a test calls `waiting`.
class RichLabels : public PlayerTest {
public:
    // Packs the pictures into a real atlas bundle and then puts the fixture in place of the game's
    // resource hooks. The hooks capture `this`, so they read `slow` anew at each call and a test
    // can switch it midway.
    RichLabels() {
        install_sample();
        const auto plate = [](Vector2 at) {
            const Vector2 off = glm::abs(at - 0.5f);
            return std::max(off.x, off.y) > 0.42f ? Color{1, 0.6f, 0.4f, 1}
                                                  : Color{0.5f, 0.1f, 0.1f, 1};
        };
        engine::Bundle* const bundle = atlas_bundle(
            "faces", {{"atlas.json", R"({"beWithPng": true, "borders": {"plate": [2, 2, 2, 2]}})"},
                      {"glad.png", face({1, 0.8f, 0.2f, 1}, 2)},
                      {"sad.png", face({0.4f, 0.8f, 1, 1}, -2)},
                      {"plate.png", as_png(paint(12, 12, plate))},
                      {"odd.png", as_png(paint(21, 30, compass))}});
        atlas = atlas_in(*bundle, "faces");

        ResCommon& hooks = ResCommon::instance();
        // The name is noted before the answer is chosen, so `asked` also holds names that got
        // null.
        hooks.getAtlas = [this](SceneObject*, std::string_view name, voidDelegate, bool) {
            asked.emplace_back(name);
            return name == "faces" && !slow ? atlas.get() : nullptr;
        };
        // When not `slow`, `done` runs inside the request itself, before the label's call returns.
        // Otherwise it is kept in `waiting` in the order of the requests.
        hooks.getAtlases = [this](const Lines& names, voidDelegate done) {
            asked.insert(asked.end(), names.begin(), names.end());
            slow ? waiting.push_back(done) : done();
        };
        hooks.pushSpriteIntoCreateContentList = [](UISprite* sprite) { sprite->InitAtlas(); };
        expose("root", &root->object());
    }
    ~RichLabels() override { end_client(); }

    // Makes a label, names it for Lua, empties `layouts` and runs three frames so that the text is
    // laid out on return. The callback drops its first argument, the label, and joins the rest
    // with spaces: width, height and number of lines, as in "22 30 1". A second call gives the Lua
    // name `label` to the new one.
    UIRichlabel* make(std::string_view text, int width = 400) {
        UIRichlabel* const label = UIRichlabel::Create(&root->object(), text, width, 40);
        label->set_align(UIHAlign::UIAlign_AtLeft);
        expose("label", label);
        lua("layouts = {} label.layoutCallback = function(_, ...)"
            " layouts[#layouts + 1] = table.concat({...}, ' ') end");
        frames(3);
        return label;
    }
    // Reports are parted by ", ", so an exact comparison also proves how many layouts there were.
    std::string layouts() { return lua("table.concat(layouts, ', ')"); }

    template <typename T = UILabel>
    static std::vector<T*> shown(const UIRichlabel* label) {
        // The search finds the label itself too, and pieces put aside at x = -10000; neither
        // counts as shown.
        std::vector<T*> widgets = label->object().components_in_children<T>();
        std::erase_if(widgets, [&](UIWidget* widget) {
            return widget == label || widget->transform().local_position().x == -10000;
        });
        return widgets;
    }
    static Lines texts(const UIRichlabel* label) {
        Lines all;
        for (const UILabel* piece : shown(label)) all.push_back(piece->text());
        return all;
    }
    // The place is relative to the parent, so a test that taps there keeps the label itself at
    // zero.
    static Vector2 place_of(const UIWidget* widget) { return widget->transform().local_position(); }

    Ref<UIAtlas> atlas;
    // Holds back both hooks: `getAtlas` gives null and `getAtlases` queues its callback.
    bool slow = false;
    Lines asked;
    // Entries stay after they were called, so a test can call the same one again later.
    std::vector<voidDelegate> waiting;
};

TEST_F(RichLabels, LookLikeTheirMarkup) {
    draw(420, 230);
    // This is static, so it applies to every label and not just to the one made next.
    UIRichlabel::isWordWrapEnabled = true;
    // Besides proper tags, the text has a lone "<2", a closing tag without an opening one, a tag
    // that is never closed, and "\\n", which reaches the label as a backslash and an n. All of it
    // must come out as the picture shows, without an error in the log.
    UIRichlabel* const label = make(
        "<font size='22'><font color='#FFD060'><b>Mira:</b></font> found the "
        "<event id='1'><font color='#60C0FF'><u>Crystal of Dawn</u></font></event> on the far side "
        "of the island <sprite atlas='faces' sprite='glad'/>"
        "<sprite atlas='faces' sprite='glad' isgray='True'/> 你好，龍 and <s>none</s> "
        "<i>more</i><br>"
        "<bg atlas='faces' sprite='plate'> Guild </bg> "
        "<gradient top='#FFFFFF' bottom='#FF6000'><font size='40'>Big</font></gradient>"
        "<font align='center'> mid</font><font align='bottom'> low </font>"
        "<sprite atlas='faces' sprite='sad' type='tiled' width='72' height='24'/>\\n\\n"
        "<stroke color='#C02080'>Outline</stroke> "
        "<shadow color='#000000' offsetx='2' offsety='2' stroke='0'>Shadow</shadow> "
        "<font bitmap=''>dynamic</font> 1 <2</font> <b>unclosed",
        400);
    label->transform().set_local_position({0, 85, 0});
    frames(2);
    EXPECT_TRUE(shows("rich_text", "ui_richtext/pictures"));
    EXPECT_THAT(errors(), IsEmpty());
}

// Reads markup through `RichDocument` alone, with no label, and checks the style that the one
// resulting text carries.
TEST_F(RichLabels, ReadTheirVocabulary) {
    using Effect = TextEffect;
    // Wraps an "x" in the tags and closes each with "</>", counting the "<" signs:
    // "<shadow><b><stroke>" gets three. The ASSERT leaves only this lambda, so the cases after a
    // failed one still run.
    const auto style_in = [](const std::string& tags, const auto& check) {
        SCOPED_TRACE(tags);
        const RichDocument document(tags + "x" + times(int(std::ranges::count(tags, '<')), "</>"));
        ASSERT_EQ(document.nodes().size(), 1u);
        EXPECT_TRUE(check(document.nodes()[0].text()));
    };
    // A width between two styles takes the lower one: 7 stays a plain outline, and 31, read
    // despite its sign and spaces, gives `Outline16`. A stroke without a type joins the shadow
    // around it, while type 32 replaces it.
    const std::pair<std::string, Effect> effects[]{
        {"<stroke type='7'>", Effect::Outline},
        {"<stroke type='8'>", Effect::Outline8},
        {"<stroke type=' +31 '>", Effect::Outline16},
        {"<shadow><stroke type='32'>", Effect::Outline32},
        {"<shadow><b><stroke>", Effect::OutlineAndShadow}};
    for (const auto& one : effects) {
        style_in(one.first, [&](const UIRichText& t) { return t.effectStyle == one.second; });
    }
    // The first character is skipped whatever it is, and pairs of hex digits follow. In
    // "#zzFFff0011" the unreadable pair gives red 0, then come green 1, blue 1 and alpha 0, and
    // the last pair is left over. In "#ff" the missing colours are 0 and alpha is 1; a single last
    // digit counts for nothing.
    const std::pair<std::string, Color> colors[]{{"#ff", {1, 0, 0, 1}},
                                                 {"你00FF00f", {0, 1, 0, 1}},
                                                 {"#zzFFff0011", {0, 1, 1, 0}},
                                                 {"", {0, 0, 0, 1}}};
    for (const auto& [text, color] : colors) EXPECT_EQ(RichStyles::GetColorFromString(text), color);

    // The later of two sizes wins and is cut to the limit: 999 becomes 256. Nested italic and bold
    // add up.
    style_in("<font size='9' size='999'><i><b>", [](const UIRichText& t) {
        return t.fontSize == 256 && t.fontStyle() == engine::FontStyle::kBoldAndItalic;
    });
    // Here the second value does not replace the first: 2000000000 is cut to 16384 and the 3 has
    // no effect. Positions are cut on the negative side as well.
    style_in("<depth value='2000000000' value='3'><position x='-99999'>", [](const UIRichText& t) {
        return t.depth == 16384 && t.position == Vector3(-16384, 0, 0);
    });
    // An inner tag with a single colour leaves no colour tween at all, although the outer one
    // names two.
    style_in("<tweencolor color='#ff' color='#00'><tweencolor color='#ff'>",
             [](const UIRichText& t) { return t.tweenColorList.empty(); });
    // "druation" is the spelling the markup uses, so its 3 counts and the 5 under "duration" does
    // not. An infinite offset becomes 0, and 2 is as good as 1 for switching randomness on.
    style_in("<tweenletter druation='3' duration='5' posx='inf' randomness='2' style='1'>",
             [](const UIRichText& t) {
                 return t.tweenLettersDuration == 3 && t.letters.pos.x == 0 &&
                        t.letters.randomDurations && t.tweenLettersSl == UITweener::Style::Loop;
             });
}

// A text is cut wherever the font changes, and each piece repeats the style tags around it so that
// it looks the same alone.
TEST_F(RichLabels, DrawWhatTheFieldsLackWithTheDynamicFont) {
    UIHelper::openInterceptChar = true;
    UIRichlabel* const label = make("<depth value='5'><s><b>龍ab龍鳳c</b></s></depth>");
    EXPECT_THAT(texts(label), ElementsAre("[s][b]龍[/b][/s]", "[s][b]ab[/b][/s]",
                                          "[s][b]龍鳳[/b][/s]", "[s][b]c[/b][/s]"));
    label->set_depth(100);
    for (int i = 0; const UILabel* piece : shown(label)) {
        // The runs alternate, starting with the dynamic font, so the odd ones are "ab" and "c",
        // drawn from the distance fields.
        const bool fields = i++ % 2;
        EXPECT_EQ(piece->bitmapFont() != nullptr, fields);
        // The label's 100 and the tag's 5 make 105; dynamic pieces lie 2 above that and pieces
        // with fields 3.
        EXPECT_EQ(piece->depth(), fields ? 108 : 107);
    }
    // One line names both characters, although the text has 龍 twice and was given a new depth
    // since.
    EXPECT_EQ(logged("[key path] InterceptChar 龍鳳"), 1);
}

// Until its atlases have come, a new text leaves the old pieces standing, and a callback for a
// text that was replaced meanwhile must change nothing.
TEST_F(RichLabels, WaitForTheAtlasesOfTheirCurrentText) {
    UIRichlabel* const label = make("<font size='20'>a</font><br><font size='24'>b</font>");
    // The heights of the two lines, 20 and 24, add up to 44. The width in front depends on the
    // font and is left open.
    EXPECT_THAT(layouts(), testing::EndsWith(" 44 2"));
    lua("layouts = {}");
    slow = true;
    for (const char* name : {"other", "faces"}) {
        asked.clear();
        label->set_text(std::string("<sprite atlas='") + name + "' sprite='odd' width='90'/>");
        frames(2);
        EXPECT_THAT(asked, ElementsAre(name));
    }
    // This is the answer for "other", which "faces" has since replaced, so "a" and "b" must still
    // stand.
    waiting[0]();
    frames(2);
    EXPECT_THAT(texts(label), ElementsAre("a", "b"));

    // Cleared before the callback, because `getAtlas` would otherwise still give null to the label
    // that now asks for its sprite.
    slow = false;
    waiting[1]();
    frames(3);
    // The picture is 21 by 30 and takes up 22 by 30; the width of 90 in the tag has no effect on
    // it.
    EXPECT_EQ(layouts(), "22 30 1");
    EXPECT_TRUE(shown<UISprite>(label).at(0)->hasVertices());

    // An empty text takes the pieces away but reports no layout, so the list still holds its one
    // entry.
    label->set_text("");
    frame();
    EXPECT_THAT(shown<UIWidget>(label), IsEmpty());
    EXPECT_EQ(layouts(), "22 30 1");
    destroy_now(&label->object());
    frame();
    // The callback outlives its label and must do nothing then; the test passes if this call
    // returns.
    waiting[1]();
}

// Once a text had a position tag, the label stops breaking lines for later texts too, even where
// they have no such tag. The second text is far wider than 30 and still comes out as one piece.
TEST_F(RichLabels, NeverWrapAgainAfterAPosition) {
    UIRichlabel* const label = make("<position x='5' y='6'>a</position>", 30);
    EXPECT_EQ(place_of(shown(label).at(0)), Vector2(5, 6));
    label->set_text("far too long for it");
    frame();
    EXPECT_THAT(texts(label), ElementsAre("far too long for it"));
}

// The piece is compared in world space, since a new pivot may move the label's own origin.
TEST_F(RichLabels, StayInPlaceWhenTheirPivotChanges) {
    UIRichlabel* const label = make("a");
    const Vector3 before = shown(label).at(0)->transform().position();
    label->set_pivot(UIWidget::Pivot::TopLeft);
    frame();
    EXPECT_NEAR(glm::distance(shown(label).at(0)->transform().position(), before), 0, 1e-3);
}

TEST_F(RichLabels, BreakTheirLinesAlikeOnEveryScreen) {
    const std::string text = "<font bitmap=''>" + times(9, "the quick brown fox ") + "</font>";
    make(text, 300);
    const std::string plain = layouts();
    // `stod` stops at the first space, so this reads only the width of the first report.
    EXPECT_LE(std::stod(plain), 300);
    engine::Screen::set_size(455, 256);  // a unit is 0.8 pixels
    frame();
    // `make` empties `layouts` first, so the comparison is between one fresh layout and another,
    // not with what the older label added.
    make(text, 300);
    EXPECT_EQ(layouts(), plain);
}

// Each repeated `sprite` attribute adds a picture to the sequence.
TEST_F(RichLabels, PlayFramesAndAreStillOtherwise) {
    UIRichlabel* const label =
        make("a<sprite atlas='faces' sprite='glad' sprite='sad' sprite='odd' interval='0.5'/>");
    Lines seen;
    // Three frames of 0.2 seconds make 0.6, a little over the interval of 0.5, so each round moves
    // on by one picture and the fourth is back at the first.
    for (int i = 0; i < 4; ++i, frames(3, 0.2)) {
        seen.push_back(shown<UIExFrameASprite>(label).at(0)->spriteName());
    }
    EXPECT_THAT(seen, ElementsAre("glad", "sad", "odd", "glad"));
    // Counting is not available in every build; where it is, updating panels in which nothing
    // changed must not allocate.
    if (allocations_are_counted()) {
        EXPECT_EQ(allocations_of([] { UIPanel::UpdatePanel(); }), 0);
    }
}

// Pieces are used again for later texts, so a tint or a child that somebody gave to one must be
// gone when it next appears.
TEST_F(RichLabels, PassOnNothingThatWasDoneToTheirPieces) {
    const std::string text = "a<sprite atlas='faces' sprite='glad'/>";
    UIRichlabel* const label = make(text);
    UISprite* const face = shown<UISprite>(label).at(0);
    face->set_color({1, 0, 0, 0.3f});
    SceneObject::create("badge")->transform().set_parent(&face->transform());
    label->set_text(text + "b");
    frames(3);
    EXPECT_EQ(shown<UISprite>(label).at(0)->color(), (Color{1, 1, 1, 1}));
    EXPECT_EQ(engine::Scene::find("badge"), nullptr);
}

// Follows clicks from the finger to the Lua callbacks through drags, cancelled presses, new
// layouts and labels switched off in between. The callback also hangs a "badge" on the clicked
// object, to show later that it does not stay there.
TEST_F(RichLabels, TellScriptsOfClicks) {
    UIRichlabel* const label = make(
        "<event id='1' param='link'>first</event> <event id='2' param='button' scale='true'>"
        "<sprite atlas='faces' sprite='glad'/></event><event id='3'>nobody</event>");
    lua("clicks = '' local function note(object, param)"
        " clicks = clicks .. object.name .. ' ' .. param .. ';'"
        " Engine.SceneObject.New('badge').transform.parent = object.transform end"
        " label:AddCallback(1, note) label:AddCallback(2, note) label:RemoveCallback(9)");
    // Kept for the last check, where the same word stands in the same place without an event.
    const Vector2 link = place_of(shown(label).front());
    UISprite* button = shown<UISprite>(label).at(0);
    tap(link);
    // Event 3 has no callback, so its tap leaves no trace in `clicks`.
    tap(place_of(shown(label).back()));
    EXPECT_EQ(lua("clicks"), "Label link;");

    lua("clicks = ''");
    // `clicks` is not emptied again before the tap below, so the drag, the cancelled press, the
    // long hold and that tap may leave just one entry between them.
    drag(place_of(button), {0, -200});
    frames(20);
    press(place_of(button)), finger(Phase::kCanceled, place_of(button));
    frames(20);
    press(place_of(button));
    // Gives the button time to shrink to 0.9, as its `scale` attribute asks.
    frames(10);
    EXPECT_NEAR(button->transform().local_scale().x, 0.9f, 1e-4);
    lift(place_of(button));
    EXPECT_EQ(lua("clicks"), "");
    frames(20);
    EXPECT_EQ(button->transform().local_scale(), Vector3(1));
    tap(place_of(button));
    // The click of a scaling button is told some frames after the tap, once its movement has had
    // time to end. The checks below rely on that gap.
    frames(20);
    EXPECT_EQ(lua("clicks"), "img button;");

    // Another line interval lays the text out again, which takes back the pieces along with their
    // badges.
    lua("label.lineInterval = 5");
    frames(3);
    EXPECT_EQ(engine::Scene::find("badge"), nullptr) << "nor any tint stays for another text";
    // Fetched again, because after a new layout the sprite may be another widget.
    button = shown<UISprite>(label).at(0);
    tap(place_of(button));
    frames(20);
    EXPECT_EQ(lua("clicks"), "img button;img button;");

    lua("label.lineInterval = 6 clicks = ''");
    frames(3);
    tap(place_of(shown<UISprite>(label).at(0)));
    // Switches the label off and on at another place while its click is still under way. The click
    // has to be dropped.
    lua("label.object:SetActive(false) label.transform.localPosition = Vector3(0, 90, 0) "
        "label.object:SetActive(true)");
    frames(20);
    EXPECT_EQ(lua("clicks"), "") << "it may be another's line now";
    lua("label.transform.localPosition = Vector3.zero");
    frame();
    tap(place_of(shown<UISprite>(label).at(0)));
    // Here the label stays where it is, so the click survives being switched off and on each frame
    // and arrives once.
    for (int i = 0; i < 20; ++i) {
        lua("label.object:SetActive(false) label.object:SetActive(true)"), frame();
    }
    EXPECT_EQ(lua("clicks"), "img button;") << "refreshed in every frame";

    // Now "first" is plain text, and a tap on the old place of the link must find nothing.
    lua("clicks = '' label.text = nil label.text = 'first'");
    frames(3);
    tap(link);
    EXPECT_EQ(lua("clicks"), "");
    EXPECT_THAT(errors(), IsEmpty());
}

// The text changes while the finger is down. The click counts only if the link now under the
// finger has the same param as the pressed one, whatever text stands behind it.
TEST_F(RichLabels, ClickOnlyForTheLinkThatWasPressed) {
    UIRichlabel* const label = make("");
    lua("label:AddCallback(1, function(_, param) clicked = param end)");
    const auto link = [](std::string_view param, std::string_view behind) {
        return std::string("<event id='1' param='").append(param) + "'>first</event>" +
               std::string(behind);
    };
    // In the first case only the text behind the link changes and the click arrives. In the second
    // that text stays and the param changes, so `clicked` remains nil.
    const std::tuple<const char*, std::string, const char*> cases[]{
        {"sword", link("sword", " 11 s"), "sword"}, {"sword", link("shield", " 12 s"), "nil"}};
    for (const auto& [pressed, text, clicked] : cases) {
        lua("clicked = nil");
        label->set_text(link(pressed, " 12 s"));
        frames(3);
        const Vector2 at = place_of(shown(label).front());
        press(at);
        // Takes all pieces away for a frame, so the press has to outlast the widget on which it
        // began.
        label->set_text("");
        frame();
        label->set_text(text);
        frames(3), lift(at);
        EXPECT_EQ(lua("clicked"), clicked);
    }
}

TEST_F(RichLabels, MayBeEndedByTheirCallbacks) {
    // The `Ref` turns false once its object is destroyed, which shows that the callback really
    // ended the label.
    const Ref<UIRichlabel> label = make("<event id='1'>close</event>");
    lua("label:AddCallback(1, function() Engine.SceneObject.DestroyNow(label.object) end)");
    tap(place_of(shown(label.get()).at(0)));
    EXPECT_FALSE(label);
    // The second label ends itself in the middle of its own layout, and the frames after that must
    // pass without errors.
    lua("label = UIRichlabel.Create(root, 'again', 100, 20)"
        " label.layoutCallback = function(own) Engine.SceneObject.DestroyNow(own.object) end");
    frames(3);
    EXPECT_EQ(root->transform().find("Richlabel"), nullptr);
    EXPECT_THAT(errors(), IsEmpty());
}

// Widgets of a destroyed label go to a pool and serve the next one. The test counts them over
// several rounds, then copies a label, and at last destroys the pool itself.
TEST_F(RichLabels, HandTheirWidgetsOn) {
    const std::string text =
        "<event id='1' scroll='true'><bg atlas='faces' sprite='plate'><tweenletter posy='9'>a"
        "</tweenletter></bg></event><sprite atlas='faces' sprite='glad' sprite='sad'/>b";
    UIRichlabel* label = make(text);
    const UILabel* const first = shown(label).at(0);
    // The background hangs below its text's object, has the same size and lies 2 deeper.
    const UISprite* const behind = first->object().component_in_children<UISprite>();
    EXPECT_EQ(Vector3(behind->width(), behind->height(), behind->depth() + 2),
              Vector3(first->width(), first->height(), first->depth()));

    const std::size_t objects = engine::Scene::components<RichWidget>(true).size();
    // Each round lays out, destroys and rebuilds the same text. An unchanged count afterwards
    // shows that widgets neither pile up nor get lost, and the vertices show that reused ones are
    // filled again.
    for (int round = 0; round < 3; ++round) {
        label->set_lineInterval(round);
        frames(2);
        engine::destroy(&label->object());
        frame();
        label = make(text);
        for (const UIWidget* widget : shown<UIWidget>(label)) EXPECT_TRUE(widget->hasVertices());
    }
    EXPECT_EQ(engine::Scene::components<RichWidget>(true).size(), objects);

    // The copy must end up with one set of pieces, not with copied ones beside its own.
    const SceneObject* const twin = engine::copy(&label->object(), &root->transform());
    frames(3);
    EXPECT_THAT(texts(twin->component<UIRichlabel>()), ElementsAre("a", "b"));

    destroy_now(&label->object());
    // With the pool gone too, the next label has to manage without it.
    destroy_now(&root->transform().find("RichWidgetPool")->object());
    EXPECT_THAT(texts(make("fresh")), ElementsAre("fresh"));
}

// Names from markup become parts of paths, so those with a slash, a backslash or ".." are refused
// before a hook or a load request sees them.
TEST_F(RichLabels, LetNoNameLeaveItsFolder) {
    const std::string run = times(20, "no font ");
    UIRichlabel* const label = make(
        "<sprite atlas='../x' sprite='a'/><bg atlas='a/b' sprite='a'>b</bg>"
        "<font bitmap='..\\x'>dropped</font><font size='x' size='y'></font>"
        "<font size='x' size='18x' size='18'><font bitmap='' name='../x'>" +
            run + "</font></font>",
        100);
    EXPECT_THAT(asked, IsEmpty());
    EXPECT_EQ(logged("LoadRequest assetbundle/android/gui/Font/.."), 0);
    // Text under the refused `bitmap` disappears, while text under the refused `name` stays, in
    // one piece despite the width of 100.
    EXPECT_THAT(texts(label), ElementsAre("b", run));
    // Four sizes cannot be read, yet the label reports a single error with the start of its text.
    EXPECT_THAT(errors(), ElementsAre(testing::HasSubstr(
                              "parse int error, richlabel : UI Root->Richlabel, text : <sprite")));
}

// Each text strains another limit. The label has to cut it off, say so once, and still show
// something.
TEST_F(RichLabels, StopWhereTheyWouldCostTooMuch) {
    // Three thousand different characters, so that at size 256 no glyph can serve twice.
    std::u16string ideographs;
    for (char16_t c = u'一'; ideographs.size() < 3000; ++c) ideographs += c;
    // In turn: a change of font at every character, one very long piece, outlines that multiply
    // the vertices, large areas of small tiles, masses of attributes and tags, and huge glyphs.
    const std::string texts[]{
        times(32000, "a龍"),
        "<position>" + times(120000, "a") + "</>",
        "<font bitmap=''><stroke type='32'>[b][u]" + times(9000, "a") + "</></>",
        times(900, "<sprite atlas='faces' sprite='plate' type='tiled' width='400' height='400'/>"),
        "<sprite atlas='faces'" + times(6000, " sprite='a'") + ">" + times(9000, "<x/>") + "</>",
        "<font bitmap='' size='256'>" + to_utf8(ideographs) + "</>",
    };
    UIRichlabel* const label = make("");
    for (const std::string& text : texts) {
        SCOPED_TRACE(text.substr(0, 40));
        // A position tag ends line breaking for good, so that text gets a label of its own and the
        // shared one keeps wrapping.
        UIRichlabel* const fresh = text.starts_with("<position") ? make("") : label;
        // Without this, the notice from the text before would be counted below as well.
        forget_log();
        fresh->set_text(text);
        frames(3);
        int vertices = 0;
        for (const UIWidget* widget : shown<UIWidget>(fresh))
            vertices += widget->geometry.verts.size;
        EXPECT_THAT(shown<UIWidget>(fresh).size(),
                    testing::AllOf(testing::Gt(0), testing::Le(2000)));
        // Four vertices to a quad, so at most 16000 quads for the whole label.
        EXPECT_LE(vertices, 4 * 16000);
        EXPECT_EQ(logged("more than it can show"), 1);
        EXPECT_THAT(errors(), IsEmpty());
        fresh->set_text("");
        frame();
    }
}

}  // namespace
}  // namespace client
