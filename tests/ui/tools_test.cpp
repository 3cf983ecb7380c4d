/*
 * Checks the toolkit's helpers, partly by direct C++ calls and partly through Lua expressions
 * whose results `lua` hands back as text, joined by commas. Tables of cases keep each input beside
 * the wanted result, and a failing row prints its script or its index. The rows about widgets run
 * in order on the same three widgets, so later rows build on what earlier ones moved or reordered.
 * The last test uses another fixture, starts the game itself and counts the passes of the panels.
 */
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/value.h"
#include "tests/support/ui_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_behaviour_helper.h"
#include "ui/toolkit/bridge/ui_loader.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using testing::ElementsAre;
using Tools = UiTest;

TEST_F(Tools, TheRootChoosesItsHeight) {
    using enum UIRoot::Scaling;
    // Flexible heights follow the screen within limits: 240 is raised to 320 and 2000 is lowered
    // to 1536. The constrained rows agree with a width of 1136 units: 1136 * 768 / 1024 = 852 and
    // 1136 * 500 / 2000 = 284. With neither side fitted, the narrower 1024 x 768 screen gets 640
    // and the wide one 284.
    const struct {
        int width, height;
        UIRoot::Scaling style;
        bool fit_width, fit_height, by_density;
        int wanted;
    } cases[]{{1920, 1080, Flexible, false, true, false, 1080},
              {1280, 240, Flexible, false, true, false, 320},
              {4000, 2000, Flexible, false, true, false, 1536},
              {1600, 1000, Flexible, false, true, true, 600},
              {1024, 768, ConstrainedOnMobiles, false, true, false, 640},
              {1024, 768, Constrained, true, true, false, 852},
              {1024, 768, Constrained, false, false, false, 640},
              {2000, 500, Constrained, false, false, false, 284},
              {2000, 500, Constrained, true, false, false, 284}};
    engine::Screen::density = 0;
    UIRoot& top = *root->root();
    for (const auto& c : cases) {
        engine::Screen::set_size(c.width, c.height);
        std::tie(top.scalingStyle, top.fitWidth, top.fitHeight, top.adjustByDPI) =
            std::tie(c.style, c.fit_width, c.fit_height, c.by_density);
        frame();
        // The root is scaled so that its active height spans two world units, which is why the
        // height can be read back from the scale. As `c` is a reference into the array, the
        // subtraction gives the row's index.
        EXPECT_EQ(top.transform().local_scale().y, 2 / float(c.wanted)) << &c - cases;
    }
}

TEST_F(Tools, ArithmeticAsScriptsSeeIt) {
    // Angles end up above -180 and up to 180, even huge ones: 2^100 leaves 16 when divided by 360.
    // RotateTowards goes the short way over 360 and doesn't wrap its result. A rectangle that fits
    // is pushed back by its overhang, 15 - 12 = 3, but one of width 20 in a space of 12 is aligned
    // at its lower edge, hence -5.
    const std::pair<const char*, const char*> cases[]{
        {"RepeatIndex(-1, 5)", "4"},
        {"ClampIndex(9, 5)", "4"},
        {"WrapAngle(540)", "180"},
        {"WrapAngle(-190)", "170"},
        {"WrapAngle(2^100)", "16"},
        {"RotateTowards(350, 20, 10)", "360"},
        {"HexToDecimal('b')", "11"},
        {"DecimalToHex24(-2)", "FFFFFE"},
        {"IntToBinary(258, 10)", "01 00000010"},
        {"DecimalToHex32(WDGTMath.ColorToInt(WDGTMath.HexToColor(0xFF8001C0)))", "FF8001C0"},
        {"SpringLerp(2, 7, 10000, 0.016)", "7"},
        {"GetPivot(WDGTMath.GetPivotOffset(5))", "5"},
        {"ConstrainRect({x = 5}, {x = 15}, {x = 0}, {x = 12}).x", "-3"},
        {"ConstrainRect({x = 5}, {x = 25}, {x = 0}, {x = 12}).x", "-5"}};
    for (const auto& [call, result] : cases) {
        EXPECT_EQ(lua(std::string("WDGTMath.") + call), result) << call;
    }
}

TEST_F(Tools, ScriptsMeasureAndArrangeWidgets) {
    // 100 x 100 each; one pixel is one unit, and (640, 360) is the middle of the screen.
    for (const auto& [name, x] : {std::pair{"a", 0.f}, {"b", 200.f}, {"c", 400.f}}) {
        UIWidget* const widget = add<UIWidget>(nullptr, {x, 0});
        // Gives depths 0, 4 and 8; the gap of 4 between a and b is what the raycast depth row
        // measures.
        widget->set_depth(int(x) / 50);
        expose(name, widget);
    }
    expose("top", root.get());
    expose("eye", camera.get());
    frame();
    // These are globals because every later `lua` call has to find them. `whole` rounds to the
    // nearest integer, which hides small float errors in the comparison.
    lua(R"(function whole(v) return math.floor(v.x + 0.5) .. " " .. math.floor(v.y + 0.5) end
           at = Vector2.New
           square = {at(0, 0), at(0, 10), at(10, 10), at(10, 0)})");
    // The order of the rows matters. OverlayPosition puts a at x = 200, MoveWidget then takes it
    // to about (0, 3), and the bounds row expects that place. A call without a result shows as nil
    // when another expression follows it. PushBack also closes the gaps between depths, so 0, 4, 8
    // becomes 1, 2, 0 for a, b, c.
    const std::pair<const char*, const char*> cases[]{
        {"WDGTMath.DistanceToRectangle(square, at(13, 14))", "5"},
        {"WDGTMath.DistanceToRectangle(square, at(3, 4))", "0"},
        {"math.floor(WDGTMath.DistanceToRectangle(a.worldCorners, at(697, 360), eye) + 0.5)", "7"},
        {"WDGTMath.DistancePointToLineSegment(at(0, 5), at(-1, 0), at(1, 0))", "5"},
        {"WDGTMath.Wrap01(-0.25), WDGTMath.DecimalToHex8(-2), WDGTMath.IntToColor(255).a",
         "0.75, FE, 1"},
        {"whole(WDGTMath.ScreenToPixels(at(740, 410), b.transform))", "-100 50"},
        {"whole(WDGTMath.ScreenToParentPixels(at(740, 410), b.transform))", "100 50"},
        {"WDGTMath.OverlayPosition(a.transform, b.transform), whole(a.transform.localPosition)",
         "nil, 200 0"},
        {"WDGTMath.MoveWidget(a, -200.4, 2.5), whole(a.transform.localPosition)", "nil, 0 3"},
        {"whole(WDGTMath.CalculateRelativeWidgetBounds(top.transform, a.transform).center)", "0 3"},
        {"WDGTTools.GetTypeName(a), WDGTTools.GetFuncName(a, 'Go'), WDGTTools.GetTypeName(nil)",
         "Widget, UIWidget/Go, Null"},
        {"WDGTTools.GetRoot(a.object) == top.object, WDGTTools.IsChild(top.transform, "
         "a.transform), WDGTTools.IsChild(a.transform, b.transform)",
         "true, true, false"},
        {"WDGTTools.CalculateRaycastDepth(b.object) - WDGTTools.CalculateRaycastDepth(a.object)",
         "4"},
        {"WDGTTools.PushBack(c.object), a.depth, b.depth, c.depth", "nil, 1, 2, 0"},
        {"c:BringtoFront(), a.depth, b.depth, c.depth", "nil, 1, 2, 3"},
        {"WDGTTools.ApplyPMA(WDGTMath.HexToColor(0xFF000000)).r", "0"},
        {"WDGTTools.SetActiveChildren(top.object, false), a.object.active, top.object.active",
         "nil, false, true"},
        {"TweenFOV.Begin(eye.object, 0, 30).value, eye.fieldOfView", "30, 30"},
    };
    for (const auto& [script, expected] : cases) EXPECT_EQ(lua(script), expected) << script;
}

TEST_F(Tools, SpringsMoveAsInStepsOfAMillisecond) {
    float covered = 0;
    // Strength 8 means a share of 8 * 0.001 = 0.008 of the remaining way per millisecond, so 16
    // steps stand for 0.016 seconds and cover about 0.12.
    for (int i = 0; i < 16; ++i) covered = std::lerp(covered, 1.0f, 0.008f);
    EXPECT_NEAR(WDGTMath::SpringLerp(8, 0.016f), covered, 1e-5);

    Vector2 velocity(100, 0);
    // The returned movement is scaled by 60: 100 * 0.1 seconds * 60 = 600. Strength 0 leaves the
    // velocity at 100 for the next call.
    EXPECT_NEAR(WDGTMath::SpringDampen(velocity, 0, 0.1f).x, 600, 1e-3);
    // Each millisecond keeps 0.991 of the velocity, and 0.991^100 is about 0.405, so 40.49
    // remains. The movement is the continuous sum, 100 * (0.405 - 1) / ln(0.991) * 0.06, or about
    // 394.9; adding up separate steps would give about 396.7.
    EXPECT_NEAR(WDGTMath::SpringDampen(velocity, 9, 0.1f).x, 394.9, 0.1);
    EXPECT_NEAR(velocity.x, 40.49, 0.01);
    // At 5000 the factor per millisecond would be 1 - 5 = -4, which has no logarithm, so the
    // result has to be zero instead of NaN.
    EXPECT_EQ(WDGTMath::SpringDampen(velocity, 5000, 0.1f), Vector2(0));
}

TEST_F(Tools, TextureCoordinatesAllowForASmallerDecoding) {
    lua("CommonConst.LuaUIWebpScale = 0.75");
    // 767 / 0.75 is about 1022.7 and 769 / 0.75 about 1025.3; both results are the nearest even
    // number.
    EXPECT_EQ(WDGTMath::UndoWebpScale(767), 1022);
    EXPECT_EQ(WDGTMath::UndoWebpScale(769), 1026);
    // The decoded size 96 x 48 stands for 128 x 64, so x is 32 / 128 = 0.25. Pixels count from the
    // top and coordinates from the bottom, so y is 1 - 16 / 64 = 0.75.
    EXPECT_EQ(WDGTMath::ConvertToTexCoords({32, 0, 32, 16}, 96, 48, true),
              (Rect{.25f, .75f, .25f, .25f}));
    EXPECT_EQ(WDGTMath::ConvertToPixels({.25f, .75f, .25f, .25f}, 128, 64, true),
              (Rect{32, 0, 32, 16}));
}

TEST_F(Tools, FilesStayInTheirFolder) {
    // The text contains a zero byte, so a length of 3 shows that it isn't cut off there on the way
    // to the file or back.
    EXPECT_EQ(lua("WDGTTools.Save('note', 'a\\0b'), #WDGTTools.Load('note')"), "true, 3");
    // Saving nil succeeds and leaves nothing to load, although the line above stored a note under
    // the same name.
    EXPECT_EQ(lua("WDGTTools.Save('note', nil), WDGTTools.Load('note')"), "true, nil");
    EXPECT_EQ(lua("WDGTTools.Save('../note', 'a')"), "false");
}

TEST_F(Tools, ActivatingWakesChildrenOnlyWhereNoneIsOn) {
    Transform& top = add<UIWidget>()->transform();
    Transform& middle = add<UIWidget>(&top)->transform();
    add<UIWidget>(&middle);
    Transform& off = add<UIWidget>(&middle)->transform();
    // The unnamed child of middle stays on. Waking top therefore turns on middle, as top has no
    // active child, but stops there, as middle already has one, and `off` stays off.
    for (Transform* each : {&top, &middle, &off}) WDGTTools::Deactivate(each);
    WDGTTools::SetActive(&top.object(), true);
    EXPECT_TRUE(middle.object().active());
    EXPECT_FALSE(off.object().active());
}

TEST_F(Tools, TheOfflineBridgeFindsShadersAndNoAtlas) {
    ResCommon& bridge = ResCommon::instance();
    EXPECT_TRUE(ResCommon::FindShader("Hidden/Unlit/Transparent Colored_Gray 4"));
    EXPECT_FALSE(bridge.getbundleInStreamingAsset("none.kessab"));
    EXPECT_EQ(logged("getbundleInStreamingAsset: file not exist, path = none.kessab"), 1);

    UIAtlas* atlas = nullptr;
    std::vector<std::string> sprites;
    bool called = false;
    // Entries are split at the bars and lose the part up to their first colon. "plain" has no
    // colon and is dropped, while "two:2" keeps its second one. The callback runs even though no
    // atlas is found.
    bridge.getsprite("a:one|plain|b:two:2", atlas, sprites, nullptr, [&] { called = true; });
    EXPECT_THAT(sprites, ElementsAre("one", "two:2"));
    EXPECT_TRUE(called && !atlas);
}

TEST_F(Tools, TheOfflineLoaderReadsItsSettingsFromTheResources) {
    // Asked before the bundle is written, so the nil here must not keep the loader from finding
    // the settings later.
    EXPECT_EQ(lua("Engine.Resources.Load('UIAtlasSetting')"), "nil");
    const auto bundle = tools::pack_bundle({{"UIAtlasSetting.txt", R"({"mIconDatas": {
        "icons": {"mPanelData": {"mType": 1}, "mDependence": [{"mPath": "a", "mSize": 3}]},
        "letters": {"mPanelData": {"mType": 2}},
        "common": {"mPanelData": {"mType": 1}}}})"}});
    make_file(package + "/resources.kessab", std::string(bundle.begin(), bundle.end()));
    UILoader& loader = UILoader::instance();
    loader.CollectAtlasNames();
    // Just the entries of type 1 are collected, in the order of the document, which is why "icons"
    // precedes "common".
    EXPECT_THAT(loader.Atlas(), ElementsAre("icons", "common"));
    EXPECT_EQ(loader.iconData().GetData("icons")->mDependence.at(0).mSize, 3);
}

TEST_F(Tools, ABehaviourPassesItsLifeAndItsTriggerOn) {
    auto* const object = SceneObject::create("gate");
    auto* const behaviour = object->add_component<UIBehaviourHelper>();
    std::string heard;
    behaviour->StartCall = [&] { heard += 's'; };
    behaviour->updateCall = [&] { heard += 'u'; };
    behaviour->TriggerEnterCall = [&] { heard += 'e'; };
    behaviour->DestroyCall = [&] { heard += 'd'; };
    // One frame gives one start followed by one update. The stay message below has no callback set
    // and must add no letter.
    frame();
    object->send_message("OnTriggerEnter", static_cast<engine::Component*>(&object->transform()));
    object->send_message("OnTriggerStay", static_cast<engine::Component*>(&object->transform()));
    engine::destroy_now(object);
    EXPECT_EQ(heard, "sued");
}

TEST_F(Tools, ScriptsKeepTheirRecorders) {
    // `heard` is a global so that the next call can read it. The stored recorder passes its
    // arguments on unchanged, and a nil recorder stays nil.
    lua("UIHelper.beginRecord = UIHelper.BeginRecord(function(...) heard = {...} end) "
        "UIHelper.beginRecord('bag', 3) UIHelper.endRecord = UIHelper.EndRecord(nil)");
    EXPECT_EQ(lua("heard[1], heard[2], UIHelper.endRecord"), "bag, 3, nil");
}

using Driver = ClientTest;

TEST_F(Driver, MakesTheRootAndRunsThePass) {
    start_game();
    EXPECT_EQ(lua("UIHelper.GameRunning, UIRoot.ActiveMainRoot.camera.depth"), "true, 100");
    lua("widget = UIWidget.Create(UIRoot.ActiveMainRoot.object) widget.alpha = 0.5");
    int passes = 0;
    // Runs once per frame however many panels there are to update, so three frames count three
    // passes.
    UIPanel::profilerUpdate = [&] { ++passes; };
    frames(3);
    EXPECT_EQ(passes, 3);
    EXPECT_EQ(lua("widget.finalAlpha"), "0.5");
    EXPECT_TRUE(ResCommon::FindShader("Hidden/Unlit/Text (TextureClip)"));
}

}  // namespace
}  // namespace client
