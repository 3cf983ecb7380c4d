/*
 * Drives the widgets that show pictures, with the resource manager replaced by hooks that answer
 * at once or hold back their callbacks until the test calls `arrive`. The hooks write requests,
 * releases and window groups into `events`, so tests can compare their exact order. Other tests
 * count vertices, read drawing sizes, or compare whole frames with stored pictures. Most steps
 * need a frame after a change, since geometry and draw calls are only brought up to date there.
 */
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/sprites/sprite_renderer.h"
#include "tests/ui_sprites/atlas_fixture.h"
#include "ui/toolkit/sprites/ui_2d_sprite.h"
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"
#include "ui/toolkit/sprites/ui_line.h"
#include "ui/toolkit/sprites/ui_polygon.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using namespace testing;
using Type = UISprite::Type;
using Direction = UISprite::FillDirection;
using Part = UISprite::AdvancedType;

// The resource manager's side: everything arrives when `arrive` says so.
class ImageWidgets : public AtlasTest {
public:
    ImageWidgets() {
        ResCommon& hooks = ResCommon::instance();
        // The request is noted before it is answered, so `events` also shows the ones that came
        // too early. A caller that gets null is told later through its callback and then asks
        // again, which is why a late atlas appears twice in the lists below.
        hooks.getAtlas = [this](SceneObject*, std::string_view name, voidDelegate fun,
                                bool effect) {
            events.push_back((effect ? "effect " : "atlas ") + std::string(name));
            if (!there && fun) waiting.push_back(fun);
            return there ? atlas.get() : nullptr;
        };
        // An icon is set straight on the widget when it is there, without a call of `fun`; only a
        // late one goes through `waiting`.
        hooks.getIcon = [this](UITexture* widget, std::string_view, std::string_view,
                               voidDelegate fun, bool) {
            if (there) return widget->set_mainTexture(photo.get());
            if (fun) waiting.push_back(fun);
        };
        hooks.checkWindowOpen = [this](int group) {
            events.push_back("group " + std::to_string(group));
        };
        UISprite::ReduceAtlasCountHandler = [this](UISprite*, const std::string& name) {
            events.push_back("drop " + name);
        };
        UIHelper::UIUseAsynDecode = false;
        expose("root", &root->object());
    }
    // The client has to end in this body, because the hooks write to `events` and `waiting`, and
    // those members are destroyed as soon as the body is done.
    ~ImageWidgets() override { end_client(); }

    void arrive() {
        // The flag comes first, so that a callback which asks again gets its answer now instead of
        // joining the queue.
        there = true;
        // The list is emptied before the calls, so a callback that adds to `waiting` can't disturb
        // the loop.
        for (const voidDelegate& fun : std::exchange(waiting, {})) fun();
    }
    UITexture* texture(Vector2 position) {
        auto* const widget = add<UITexture>(nullptr, position);
        widget->set_mainTexture(photo.get());
        widget->SetDimensions(64, 64);
        return widget;
    }
    static Texture* checkered() {
        auto* const made = engine::make<engine::Texture2D>(paint(128, 128, [](Vector2 at) {
            return (int(at.x * 8) + int(at.y * 8)) % 2 ? compass(at) : Color{0.1f, 0.3f, 0.9f, 1};
        }));
        made->apply();
        return made;
    }

    Ref<Texture> photo = checkered();
    bool there = false;
    std::vector<voidDelegate> waiting;
    Lines events;
};

TEST_F(ImageWidgets, TilesAreAsLargeAtWhateverScaleTheirPictureWasDecoded) {
    UITexture* const wall = texture({});
    wall->SetDimensions(512, 256);
    wall->set_type(Type::Tiled);
    // The picture has 128 pixels but stands for one of 256, so a wall of 512 by 256 takes two
    // tiles of four vertices. Counting decoded pixels would give eight tiles.
    static_cast<engine::Texture2D&>(*photo).set_full_size({256, 256});
    frame();
    EXPECT_EQ(wall->geometry.verts.size, 2 * 4);
}

// As when a script shows an icon that another widget held.
TEST_F(ImageWidgets, ATextureThatEndsLeavesNoWhiteBoxBehind) {
    UITexture* const widget = texture({});
    frame();
    EXPECT_TRUE(widget->drawCall());
    // The widget isn't told that its picture ends. It has to notice by itself in the next frame
    // and give up its draw call.
    engine::destroy_now(photo.get());
    frame();
    EXPECT_FALSE(widget->drawCall());
}

TEST_F(ImageWidgets, EveryFillLooksRight) {
    draw(720, 400);
    // Ten columns from -315 to 315 and five rows from 160 down to -160 fill the 720 by 400
    // picture.
    const auto cell = [](int column, int row) {
        return Vector2(column * 70 - 315, 160 - row * 80);
    };
    for (int flip = 0; flip < 4; ++flip)
        sprite("compass", cell(flip, 0))->set_flip(UISprite::Flip(flip));
    sprite("compass", cell(4, 0))->set_type(Type::MirroredSimple);
    sprite("compass", cell(5, 0), 56, 72)->set_type(Type::Tiled);
    // The four frames are sliced, sliced without a centre, advanced with centre, top and left
    // tiled, and advanced without a right side.
    for (int i = 0; i < 4; ++i) {
        UISprite* const frame = sprite("frame", cell(6 + i, 0), 58, 72);
        frame->set_type(i < 2 ? Type::Sliced : Type::Advanced);
        frame->set_centerType(i == 1 ? Part::Invisible : i == 2 ? Part::Tiled : Part::Sliced);
        if (i == 2) frame->set_topType(Part::Tiled), frame->set_leftType(Part::Tiled);
        if (i == 3) frame->set_rightType(Part::Invisible);
    }
    // The column picks the direction and, from the sixth on, the inversion; the row picks the
    // amount, 0.1, 0.37, 0.64 or 0.91. For i = 27 that is column 7 of the third filled row:
    // direction 2, inverted, 0.64 full.
    for (int i = 0; i < 40; ++i) {
        UISprite* const filled = sprite("compass", cell(i % 10, 1 + i / 10));
        filled->set_type(Type::Filled);
        filled->set_fillDirection(Direction(i % 5));
        filled->set_invert(i % 10 >= 5);
        filled->set_fillAmount(0.1f + 0.27f * float(i / 10));
    }
    frames(2);
    EXPECT_TRUE(shows("fills", "ui_sprites/pictures"));
}

TEST_F(ImageWidgets, APictureGivenAfterBlurIsBlurredToo) {
    draw(64, 64);
    auto* const widget = add<UITexture>();
    // Blur is switched on while there is nothing to blur, so the work has to be done when the
    // picture comes. The width of 32 instead of 128 shows that the widget then holds the smaller
    // blurred copy.
    widget->set_Blur(true);
    frame();
    widget->set_mainTexture(photo.get());
    frame();
    ASSERT_TRUE(widget->hasVertices());
    EXPECT_EQ(widget->mainTexture()->width(), 32);
}

TEST_F(ImageWidgets, GrayBlurFadeAndShapesLookRight) {
    draw(440, 160);
    there = true;
    const auto cell = [](int column, int row) { return Vector2(column * 72 - 180, 38 - row * 76); };
    auto* const gray = add<UISprite>(nullptr, cell(0, 0));
    gray->set_Gray(true);  // before it has an atlas
    gray->set_atlas(atlas.get());
    gray->SetDimensions(64, 64);
    // This one starts with the atlas texture and is given the photo after it was drawn; it must be
    // gray with both.
    UITexture* const changing = texture(cell(1, 0));
    changing->set_mainTexture(atlas->texture());
    changing->set_Gray(true);
    texture(cell(2, 0))->set_Blur(true);
    texture(cell(3, 0))->InitBorderTransparent(0.5f, 0, 0.2f, 0.2f);
    UITexture* const both = texture(cell(4, 0));
    both->set_Gray(true);
    both->set_Blur(true);
    UITexture* const shaped = texture(cell(5, 0));
    shaped->SetDimensions(64, 32);
    shaped->set_fixedAspect(true);

    auto* const line = sprite<UILine>("odd", cell(0, 1));
    line->ClearPos();
    line->set_lineWidth(8);
    // Three points make one bend, so the stored picture also covers the joint between two
    // segments.
    for (const Vector2 point : {Vector2(-28, -24), {-8, 24}, {28, -10}}) line->Add({point, 0});
    const std::vector<Vector2> five{{-20, -28}, {-30, 8}, {0, 30}, {30, 8}, {20, -28}};
    const std::vector<Vector2> four{{-30, -30}, {-20, 20}, {30, 30}, {24, -24}};
    PolygonWidget* const polygons[]{UIPolygon::Create("a", &root->object(), five),
                                    UIPolygon2::Create("b", &root->object(), five),
                                    UIPolygon::Create("c", &root->object(), four),
                                    UIPolygon2::Create("d", &root->object(), four)};
    // Both kinds of polygon appear twice, with five corners in plain colour and with four corners
    // showing a sprite that they fetch by name. `there` is already set, so the sprite comes
    // without waiting.
    for (int i = 0; i < 4; ++i) {
        polygons[i]->transform().set_local_position({cell(1 + i, 1), 0});
        if (i < 2) polygons[i]->set_color({1, 0.5f, 0.2f, 1});
        if (i >= 2) polygons[i]->SetRes("hud", "compass");
    }
    auto* const part = engine::make<engine::Sprite>();
    part->texture = photo;
    part->rect = {0, 96, 32, 32};
    // At one pixel per unit the cut-out of 32 pixels is 32 units wide in the widget and in the
    // plain renderer alike. The offsets of 16 put the two diagonally into one cell.
    part->pixels_per_unit = 1;
    auto* const flat = add<UI2DSprite>(nullptr, cell(5, 1) + Vector2(-16, 16));
    flat->set_sprite2D(part);
    flat->MakePixelPerfect();
    auto* const plain = add<engine::SpriteRenderer>(nullptr, cell(5, 1) + Vector2(16, -16));
    plain->set_shared_material(new_material());
    plain->set_sprite(part);
    frames(2);
    // The change comes after two drawn frames on purpose, so that a material already in use has to
    // take the new picture.
    changing->set_mainTexture(photo.get());
    frames(2);
    EXPECT_TRUE(shows("effects", "ui_sprites/pictures"));

    root->set_alpha(0);
    frames(2);
    // With the panel's alpha at 0 the first polygon must leave bare background. The point at -219
    // lies left of the first column, which ends at -212, and so never shows a widget.
    EXPECT_EQ(pixel(int(cell(1, 1).x), int(cell(1, 1).y)), pixel(-219, 0));
}

TEST_F(ImageWidgets, APolygonWithAMeshOfItsOwnIsHiddenByItsPanel) {
    const std::vector<Vector2> corners{{-20, -20}, {0, 20}, {20, -20}};
    UIPolygon* const polygon = UIPolygon::Create("a", &root->object(), corners);
    // A polygon of this kind is drawn by its own mesh renderer, not by the panel's draw calls, so
    // the panel can hide it only through the renderer's enabled flag.
    const auto shows = [&] {
        frame();
        return polygon->object().component<engine::MeshRenderer>()->enabled();
    };
    EXPECT_TRUE(shows());
    root->set_clipping(UIPanel::Clipping::SoftClip);
    // The corners lie within 20 units of the origin, outside a region placed at x 200. The offset
    // of -200 below brings the region back over them.
    root->set_baseClipRegion({200, 0, 100, 100});
    EXPECT_FALSE(shows());
    root->set_clipOffset({-200, 0});
    EXPECT_TRUE(shows());
    root->set_enabled(false);
    EXPECT_FALSE(shows());
}

TEST_F(ImageWidgets, SizesCountPaddingAndBorders) {
    UISprite* const odd = sprite("odd");
    odd->MakePixelPerfect();
    EXPECT_EQ(Vector2(odd->width(), odd->height()), Vector2(32, 10));

    atlas->GetSprite("frame")->SetPadding(1, 2, 3, 5);
    UISprite* const frame = sprite("frame", {}, 72, 78);
    // Padding is given as left, bottom, right, top. Across, 32 + 1 + 3 = 36 pixels fill 72 units,
    // so a pixel is 2 units: -36 + 2 = -34 and 36 - 6 = 30. Upwards, 32 + 2 + 5 = 39 is odd, so
    // the top padding counts one more: 39 - 2 * 6 = 27, while the bottom is -39 + 4 = -35.
    EXPECT_EQ(frame->drawingDimensions(), Vector4(-34, -35, 30, 27));
    frame->set_flip(UISprite::Flip::Both);
    // A flip moves the padding to the other side along with the picture, the extra pixel included.
    EXPECT_EQ(frame->drawingDimensions(), Vector4(-30, -27, 34, 35));
    frame->set_type(Type::Sliced);
    atlas->set_pixelSize(2);
    EXPECT_EQ(Vector2(frame->minWidth(), frame->minHeight()), Vector2(40, 40));
}

TEST_F(ImageWidgets, APictureOfOnePixelFillsItsWidget) {
    // An odd size normally gets one more pixel of padding. For a picture one pixel wide, that
    // pixel would be as wide as the whole widget, 64 units, and nothing would be left to draw.
    const engine::Image line = paint(1, 16, compass);
    atlas = load("thin", {{"atlas.json", R"({"beWithPng": true})"}, {"line.png", as_png(line)}});
    photo = engine::make<engine::Texture2D>(line);
    const Vector4 whole(-32, -32, 32, 32);
    EXPECT_EQ(sprite("line")->drawingDimensions(), whole);
    EXPECT_EQ(texture({0, 0})->drawingDimensions(), whole);
}

TEST_F(ImageWidgets, TilingStopsWhereTheDrawCallRefuses) {
    // At this size the tiles would number many millions in both directions, so filling has to stop
    // at the vertex limit instead of running through them. Two frames may log the refusal only
    // once.
    sprite("odd", {}, 500'000'000, 500'000'000)->set_type(Type::Tiled);
    frames(2);
    EXPECT_EQ(logged("Too many vertices on one panel: 65000"), 1);
}

TEST_F(ImageWidgets, TheLogNamesAMissingSpriteOnce) {
    UISprite* const misspelt = sprite("fraem");
    frames(2);
    // The new size makes the widget fill its geometry again and so look for the sprite again,
    // which must not log a second time.
    misspelt->SetDimensions(80, 80);
    frames(2);
    EXPECT_EQ(logged("has no sprite fraem"), 1);
}

TEST_F(ImageWidgets, ASpriteFetchesItsAtlasByName) {
    lua(R"(sprite = UISprite.Create("icon", root, "hud", "odd")
           sprite.resLoadCallback = function() width = sprite.width end)");
    auto* const icon = root->object().component_in_children<UISprite>();
    icon->groupIndex = 3;
    // Several frames pass without an answer, and the list below shows that the widget doesn't
    // repeat its request meanwhile.
    frames(3);
    EXPECT_FALSE(icon->hasVertices());
    arrive();
    frame();
    EXPECT_TRUE(icon->drawCall());
    // The script's callback read a width of 32, so the widget takes the size of its picture before
    // it calls back.
    EXPECT_EQ(lua("width, Util.GetChildUISprite(root, 'icon') == sprite"), "32, true");
    EXPECT_THAT(events, ElementsAre("atlas hud", "atlas hud", "group 3"));
    events.clear();
    lua("sprite.AtlasName = 'other'");
    frame();
    EXPECT_THAT(events, ElementsAre("drop hud", "atlas other")) << "it reports only once";
    // The hook returns the same atlas for "other", yet the sprite name odd doesn't survive the
    // change and the widget ends on compass.
    EXPECT_EQ(icon->spriteName(), "compass");
    EXPECT_EQ(lua("UISprite.Create(root).spriteName"), "");
    EXPECT_NE(lua_failure("UIPolygon.Create(root)"), "") << "it would be a plain widget";
}

TEST_F(ImageWidgets, AKeptSpriteHasTheSizeOfItsNewPictureUnlessAScriptGaveItOne) {
    there = true;
    UISprite* const icon = UISprite::Create("icon", &root->object(), "hud", "odd");
    frames(2);
    // The name changes while the object is inactive, as with a widget that is put away and used
    // again; the frames after waking let it take its size.
    const auto renamed = [&](std::string_view name) {
        icon->object().set_active(false);
        icon->set_spriteName(name);
        icon->object().set_active(true);
        frames(2);
        return icon->localSize();
    };
    icon->transform().set_local_scale(Vector3(2));
    const Vector2 large = renamed("compass");
    EXPECT_GT(large.y, 10);
    EXPECT_EQ(renamed("odd"), Vector2(32, 10));
    EXPECT_EQ(icon->transform().local_scale(), Vector3(2));
    // Even a size equal to the picture's own counts as given by the script and must outlast the
    // new name. MakePixelPerfect ends that: afterwards the widget follows its picture again, which
    // both the second round and the last check rely on.
    for (const Vector2 size : {Vector2(32, 10), Vector2(50, 20)}) {  // its picture's, and another
        icon->SetDimensions(int(size.x), int(size.y));
        EXPECT_EQ(renamed("compass"), size);
        icon->set_spriteName("odd");
        icon->MakePixelPerfect();
    }
    EXPECT_EQ(renamed("compass"), large);
}

TEST_F(ImageWidgets, MayEndWhileTheyWaitOrInTheirCallback) {
    UISprite* const waits = UISprite::Create("a", &root->object(), "hud", "odd");
    UISprite* const ends = UISprite::Create("b", &root->object(), "hud", "odd");
    // The callback destroys the very widget that is calling it, so the widget may not touch itself
    // afterwards.
    ends->ResLoadCallback = [ends] { engine::destroy_now(&ends->object()); };
    SceneObject* const hidden = WDGTTools::AddChild(&root->object());
    hidden->set_active(false);
    UITexture* const asleep = UITexture::Create("face", hidden, "portraits");
    asleep->groupIndex = 5;
    asleep->GetTexture();
    frames(2);
    engine::destroy(&waits->object());
    engine::destroy(hidden);
    frame();
    arrive();
    frame();
    // The first two requests come from `waits` and `ends`. After the arrival only `ends` asks
    // again, and it gives the atlas back when it dies. `waits` ended without an atlas and so drops
    // nothing, and the hidden texture reports its group once.
    EXPECT_THAT(events, ElementsAre("atlas hud", "atlas hud", "group 5", "atlas hud", "drop hud"));
}

TEST_F(ImageWidgets, ATextureFetchesItsImageAndGivesItUp) {
    UITexture::reduceResRefDelegate = [this](SceneObject*, const std::string& key) {
        events.push_back(key);
    };
    lua(R"(face = UITexture.Create("hero", root, "/faces") calls = 0
           face.ResLoadCallback = function() calls = calls + 1 end)");
    auto* const face = root->object().component_in_children<UITexture>();
    frames(2);
    arrive();
    frame();
    EXPECT_EQ(face->drawCall()->mainTexture(), photo.get());
    events.clear();
    lua("face.power = 20 face.Blur = true");
    // The default blur leaves 32 of 128 pixels; a power this high would shrink the copy to
    // nothing, so the width stops at 1. The original is given up as soon as the copy exists, under
    // the key made of name and folder.
    EXPECT_EQ(face->mainTexture()->width(), 1);
    EXPECT_THAT(events, ElementsAre("hero/faces"));
    // Since the original was given up, the widget has to fetch it again, and that second arrival
    // is the second call counted below.
    lua("face.Blur = false");
    frames(2);
    EXPECT_EQ(face->drawCall()->mainTexture(), photo.get());
    EXPECT_EQ(lua("calls"), "2");
}

TEST_F(ImageWidgets, FramesFollowEachOther) {
    there = true;
    auto* const sparks = UIExFrameASprite::CreateFrameEffect("s", &root->object(), "sparks", 3);
    const auto watch = [&](int count) {
        std::string shown;
        // The frame is stepped before the name is read, and the name's last character tells which
        // picture is shown.
        for (int i = 0; i < count; ++i) frame(0.1), shown += sparks->spriteName().back();
        return shown;
    };
    EXPECT_EQ(watch(7), "1223311");
    sparks->set_playStyle(UIExFrameASprite::PlayStyle::Once);
    // The change of style doesn't start over: the run goes on from 1 and then stays on 3 instead
    // of returning to 1.
    EXPECT_EQ(watch(7), "2233333");
    sparks->ResetToBegin();
    sparks->Play();
    EXPECT_EQ(watch(2), "32");
    // The atlas was asked for a single time, through the request for effects.
    EXPECT_THAT(events, ElementsAre("effect sparks"));
}

}  // namespace
}  // namespace client
