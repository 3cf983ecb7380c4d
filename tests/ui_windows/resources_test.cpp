/*
 * Follows atlases, icons, dynamic pictures and window layouts from loading to release, mostly
 * through scripts that open, copy and close windows. Widgets count as holders of what they show:
 * kept() lists each loaded resource with its number of holders, and one at 0 stays until its cache
 * time is over. Tests therefore wait for loads, move the clock with pass_seconds() and compare the
 * list. Later fixtures add pages of dynamic pictures, a service that delivers bundles late, and
 * defaults that stand in until the real ones come.
 */
#include "core/data/json_helper.h"
#include "core/settings/client_info.h"
#include "core/z_client_proxy.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/scene.h"
#include "tests/ui_windows/windows_fixture.h"
#include "tools/game_writer/game_writer.h"
#include "tools/studio_service/http_service.h"
#include "ui/framework/assets/atlas_store.h"
#include "ui/framework/assets/icon_store.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

using testing::Contains, testing::ElementsAre, testing::IsEmpty;
using UiResources = WindowsTest;

TEST_F(UiResources, EachGoesAfterItsOwnTime) {
    // The atlas has its own cache time of 10 seconds instead of the usual one, so the two
    // resources part ways after the windows close.
    atlas("common", R"({"CacheTime": 10})");
    lua("open('bag', 1) open('bag', 2)");
    wait_for("display 2");
    EXPECT_THAT(kept(), ElementsAre("common:2", "items:0", "items/red:2"));
    pass_seconds(6);
    // Clears at once what has no holder, here the icon bundle, and leaves what the two windows
    // hold.
    zClientProxy::ImmediateClearCache();
    EXPECT_THAT(kept(), ElementsAre("common:2", "items/red:2"));
    pass_seconds(25);
    EXPECT_EQ(templates(), 0u);
    EXPECT_EQ(lua("part(1, 0, UISprite).isValid"), "true");

    lua("close(1) close(2)");
    // After 9 seconds without holders both are still there. At 12 the atlas is past its 10, and at
    // 62 the icon is past the usual 60.
    pass_seconds(9);
    EXPECT_THAT(kept(), ElementsAre("common:0", "items/red:0"));
    pass_seconds(3);
    EXPECT_THAT(kept(), ElementsAre("items/red:0"));
    pass_seconds(50);
    EXPECT_THAT(kept(), IsEmpty());
}

// Opens and closes windows with each kind of resource and counts what remains, so that a leak
// shows as a count that grows from round to round.
TEST_F(UiResources, NothingIsLeftOfThemWithoutAnyUnloadOfUnusedAssets) {
    atlas("plain", R"({"beWithPng": true})");
    icons("common");  // named as an atlas is
    install(ui_bundle::frames("fire"), atlas_bundle("fire"));
    install(ui_bundle::dynamic("faces"), icon_bundle(tools::kDynamicRecipe));
    layout("all", {icon("Dynamic/faces", "red"), icon("Dynamic/faces", "red"),
                   sprite("common", "left") + R"(, "mGray": true)", sprite("plain", "left"),
                   icon("common", "red"), icon("items", "blue") + R"(, "mGray": true)"});
    const auto round = [&] {
        lua("heard = {} open('all', 1)");
        wait_for("display 1");
        lua("open('all', 2) "
            "fire = UIExFrameASprite.CreateFrameEffect('fire', windows[1], 'fire', 2) "
            "gone = UITexture.Create('blue', windows[1], 'common')");
        // The texture is destroyed one frame after it was asked for, so its picture has to be let
        // go by a widget that no longer exists.
        frame();
        lua("Engine.SceneObject.Destroy(gone.object)");
        wait([] { return kept().size() == 9; });
        lua("close(1) close(2)");
        // Longer than the cache time of 60 seconds, so everything without a holder is due.
        pass_seconds(65);
        UIDrawCall::ReleaseInactive();  // as many as were ever needed at once
        // Bundles are unloaded some frames after their last use, so the counts are taken only once
        // that delay has passed.
        frames(CommonConst::BundleDelayUnLoadFrame + 20);
        EXPECT_THAT(kept(), IsEmpty());
        EXPECT_THAT(UIResourceManager::instance()->transform().children(), IsEmpty());
        // Shaders come in the background, whenever that is.
        return std::pair(engine::Scene::components<Transform>(true).size(),
                         std::ranges::count_if(engine::Asset::all(), [](engine::Asset* asset) {
                             return !engine::as<Shader>(asset);
                         }));
    };
    // Only the second and third rounds are compared, because the first also creates things that
    // then stay.
    round();  // what is left of the start-up goes meanwhile
    const auto before = round();
    EXPECT_EQ(round(), before);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(UiResources, AFrameAnimationMayHaveTheNameOfAnAtlas) {
    install(ui_bundle::frames("common"), atlas_bundle("common"));
    lua("open('bag', 1)");
    wait_for("display 1");
    lua("fire = UIExFrameASprite.CreateFrameEffect('fire', windows[1], 'common', 2)");
    wait_until("fire.atlas ~= nil");
    EXPECT_EQ(lua("fire.atlas == part(1, 0, UISprite).atlas"), "false");
    // The name "common" appears twice, once as an atlas and once as an animation, each with its
    // own holder. One store must not answer for the other.
    EXPECT_THAT(kept(), ElementsAre("common:1", "items:0", "items/red:1", "common:1"));
}

TEST_F(UiResources, ReloadForgetsHoldersAndPins) {
    atlas("pinned");
    atlas("next");
    make_file(writable + "/misc/android/panel_setting.lua", "settings = 1");
    ResService::Instance().UpdateRes("/misc/android/panel_setting.lua", 1, "");
    lua("resources:PreLoadAtlas('pinned') open('bag', 1)");
    wait([&] { return has_heard("display 1") && kept().size() == 4; });
    // A preloaded atlas counts as held although no widget shows it, so clearing the cache leaves
    // it.
    zClientProxy::ImmediateClearCache();
    EXPECT_THAT(kept(), Contains("pinned:1"));

    UIResourceManager::instance()->Reload();
    // Unlike the clearing above, a reload drops everything, also what is pinned or shown by the
    // open window.
    EXPECT_THAT(kept(), IsEmpty());
    EXPECT_EQ(templates(), 0u);
    EXPECT_EQ(lua("settings"), "1");
    lua("part(1, 0, UISprite).AtlasName = 'next'");
    wait_until("part(1, 0, UISprite).isValid");
    pass_seconds(70);
    // The pin doesn't come back: only what the window's widgets name now is held after the cache
    // time.
    EXPECT_THAT(kept(), ElementsAre("next:1", "items/red:1"));
}

// These widgets were given an atlas and a texture as objects, without naming a resource. They have
// to remember where these came from, so that a reload can fetch them again.
TEST_F(UiResources, WhatAWidgetHasFromAnotherComesAgainAfterEachReload) {
    lua("open('bag', 1)");
    wait_for("display 1");
    lua(R"(
        local root = GameUIManager.instance.uiRoot
        sprite, texture = UISprite.Create("sprite", root), UITexture.Create(root)
        sprite.atlas, sprite.spriteName = part(1, 0, UISprite).atlas, "left"
        texture.mainTexture = part(1, 1, UITexture).mainTexture)");
    // The second reload shows that the origin is still known after the widget was filled again,
    // and not used up by the first.
    for (int i = 0; i < 2; ++i) {
        UIResourceManager::instance()->Reload();
        EXPECT_EQ(lua("sprite.isValid, texture.mainTexture"), "false, nil");
        wait_until("sprite.isValid and texture.mainTexture ~= nil");
    }
    // The name stays empty: the origin is remembered apart from the names that scripts read.
    EXPECT_EQ(lua("sprite.spriteName, sprite.AtlasName"), "left, ");
    pass_seconds(70);
    // Two holders each, the window's own widget and the one that took the resource from it.
    EXPECT_THAT(kept(), ElementsAre("common:2", "items/red:2"));
}

TEST_F(UiResources, WhatAWidgetHadFromAnotherStaysAwayOnceAScriptSetsAnything) {
    lua("open('bag', 1)");
    wait_for("display 1");
    // Six widgets take the same picture. Their page is inactive during the reload, so they are
    // still waiting for it when the script below changes some of them.
    lua(R"(
        local root = GameUIManager.instance.uiRoot
        page, slots = WDGTTools.AddChild(root), {}
        for i = 1, 6 do
            slots[i] = UITexture.Create(page)
            slots[i].mainTexture = part(1, 1, UITexture).mainTexture
        end
        page:SetActive(false))");
    UIResourceManager::instance()->Reload();
    wait_until("part(1, 1, UITexture).mainTexture ~= nil");
    // Slots 1 to 4 are changed in four different ways, and each must end the waiting, even where
    // the new value is empty. Slots 5 and 6 are left alone, and 7 is a copy of 5 that has to
    // inherit its waiting.
    lua(R"(
        slots[1].mainTexture = nil
        slots[2]:SetTexture(nil)
        slots[3]:ChangeSprite("", "")
        slots[4].TextureName = "blue"
        slots[7] = Engine.SceneObject.Copy(slots[5].object, page.transform):GetComponent(UITexture)
        page:SetActive(true)
        function shown()
            local all = ""
            for i, it in ipairs(slots) do
                all = all .. (it.mainTexture and i or "") .. it.TexturePath
            end
            return all
        end)");
    frames(3);
    // Only the untouched slots and the copy have a picture. TexturePath is appended too, so a path
    // that was filled in by the refetch would show in the string.
    EXPECT_EQ(lua("shown()"), "567");
    // Clearing a picture after it came back must also be final; switching the page off and on must
    // not fetch it again.
    lua("slots[5].mainTexture = nil slots[7].mainTexture = nil page:SetActive(false) "
        "page:SetActive(true)");
    frames(3);
    EXPECT_EQ(lua("shown()"), "6");
}

// The reload falls between opening window 2 and its display. The window waits for its widgets'
// resources, so a borrowed picture that is taken away must not keep it from appearing.
TEST_F(UiResources, AWindowShowsAlsoIfAReloadTakesWhatAWidgetHasFromAnother) {
    atlas("needed");
    layout("slot", {R"("class": "UITexture")"});
    lua(R"(
        open('bag', 1)
        on['load 2'] = function()
            part(2, 0, UITexture).mainTexture = part(1, 1, UITexture).mainTexture
        end)");
    wait_for("display 1");
    lua("open('slot', 2, {'needed'})");
    UIResourceManager::instance()->Reload();
    wait_for("display 2");
    EXPECT_EQ(lua("part(2, 0, UITexture).mainTexture.name"), "items/red");
}

TEST_F(UiResources, AWidgetGetsOnlyThePictureThatItStillNames) {
    icons("other");
    lua("open('bag', 1)");
    wait_for("display 1");
    lua("cell = part(1, 1, UITexture) cell:ChangeSprite('blue', 'items')");
    // Runs the manager's late update by hand, so that the first request is under way before the
    // second replaces it.
    GameUIManager::instance->OnLateUpdate();  // it waits for the decoder now
    lua("cell:ChangeSprite('red', 'other')");
    // All six are loaded by then, the unwanted blue icon among them, so a late arrival has had its
    // chance to overwrite the picture.
    wait([] { return kept().size() == 6; });
    EXPECT_EQ(lua("cell.mainTexture.name"), "other/red");
    // The blue icon arrived and found no taker, and the widget let go of its first red one.
    EXPECT_THAT(kept(), testing::IsSupersetOf({"items/blue:0", "items/red:0", "other/red:1"}));
}

TEST_F(UiResources, ADynamicPictureGoesOnlyToWidgetsThatStillWantIt) {
    install(ui_bundle::dynamic("faces"), icon_bundle(tools::kDynamicRecipe));
    install(ui_bundle::dynamic("unseen"), icon_bundle(tools::kDynamicRecipe));
    layout("faces", {icon("Dynamic/faces", "red"), icon("Dynamic/unseen", "red")});
    // The callback for 'load 1' has run when open returns, since the next line already uses cell.
    // That widget leaves 'unseen' for 'faces' before its picture can arrive.
    lua(R"(on['load 1'] = function() cell = part(1, 1, UITexture) end
           open('faces', 1)
           cell:ChangeSprite('blue', 'Dynamic/faces')
           loose = UITexture.Create(windows[1])
           resources:GetDynamic(loose, 'blue', 'any/faces.kessab', function() done = true end, true))");
    wait_until("done and cell.mainTexture ~= nil");
    wait([] { return kept().size() == 2; });
    EXPECT_EQ(lua("cell.mainTexture.name, loose.mainTexture.name"), "faces/blue, faces/blue");
    // The three holders of faces are the first cell, the diverted one and the loose texture. The
    // abandoned bundle still arrives, but with no holder.
    EXPECT_THAT(kept(), ElementsAre("faces:3", "unseen:0"));
    // Past the cache time the page's pictures must still be there, because the widgets hold them.
    pass_seconds(70);
    EXPECT_EQ(lua("part(1, 0, UITexture).mainTexture.name"), "faces/red");
    EXPECT_THAT(errors(), IsEmpty());
}

// A label made together with a sprite would otherwise appear before it. Each poll checks that the
// two change together: alpha 0 while the atlas is missing, 1 once it is there.
TEST_F(UiResources, LabelsThatStartWithSpritesWaitForTheirAtlas) {
    lua("local root = GameUIManager.instance.uiRoot "
        "text, back = UILabel.Create(root, 'a', 20), UISprite.Create('s', root, 'common', 'left')");
    frame();
    wait([&] {
        EXPECT_THAT(lua("text.panelAlpha, back.isValid"), testing::AnyOf("0, false", "1, true"));
        return lua("back.isValid") == "true";
    });
}

// A copy takes over the reference to the atlas without having loaded it, so it has to be counted
// as a holder too. Otherwise the atlas would go with the original window.
TEST_F(UiResources, ACopyOfAWidgetHoldsWhatItShows) {
    lua("open('bag', 1)");
    wait_for("display 1");
    GameUIManager& manager = *GameUIManager::instance;
    engine::copy(&manager.GetStaticWindow(1)->OBJ->transform().children()[0]->object(),
                 &manager.transform());
    frames(2);
    lua("close(1)");
    pass_seconds(70);
    // The closed window's share is gone and the one holder left is the copy.
    EXPECT_THAT(kept(), ElementsAre("common:1"));
}

// Such a sprite doesn't come with the batch that takes care of other copies.
TEST_F(UiResources, ACopyOfASpriteThatFetchesItsAtlasAloneHoldsItToo) {
    lua("local root = GameUIManager.instance.uiRoot "
        "first = UISprite.Create('s', root, 'common', 'left') first.ignoreBatch = true");
    wait_until("first.isValid");
    lua("copy = Engine.SceneObject.Copy(first.object, "
        "first.transform.parent):GetComponent(UISprite)");
    frames(2);
    // The original goes while the copy lives, so the atlas survives only if the copy counted
    // itself.
    lua("Engine.SceneObject.Destroy(first.object)");
    pass_seconds(5);
    EXPECT_EQ(lua("copy.isValid"), "true");
    lua("Engine.SceneObject.Destroy(copy.object)");
    pass_seconds(5);
    EXPECT_THAT(kept(), IsEmpty());
}

TEST_F(UiResources, ACopyOfAnIconOutlivesItsOriginal) {
    lua("open('bag', 1)");
    wait_for("display 1");
    // The icon is copied in the same script that opens its window, before a frame has run.
    lua("open('bag', 2) "
        "copy = Engine.SceneObject.Copy(part(2, 1, UITexture).object, windows[1].transform)");
    frames(2);
    lua("close(2)");
    frames(2);
    EXPECT_EQ(lua("copy:GetComponent(UITexture).mainTexture ~= nil"), "true");
    // Window 2 is closed, so the two holders are the icon of window 1 and the copy.
    EXPECT_THAT(kept(), Contains("items/red:2"));
}

// As many as the dynamic atlas packs into a page.
struct DynamicPictures : WindowsTest {
    // Makes nine pictures, a to i, and a window that shows them all, which fills one page.
    DynamicPictures() {
        tools::FolderFiles files;
        Parts parts;
        for (const char name : std::string("abcdefghi")) {
            files[name + std::string(".png")] = picture({1, 0, 0, 1});
            parts.push_back(icon("Dynamic/faces", {name}));
        }
        install(ui_bundle::dynamic("faces"),
                follow_recipe(tools::kDynamicRecipe, "faces", files).begin()->second);
        layout("faces", parts);
    }
    // Display comes first and the packing later, so the wait is for useDynamicAtlas and not just
    // for the window.
    void show() {
        lua("open('faces', 1)");
        wait_for("display 1");
        wait_until("part(1, 0, UITexture).useDynamicAtlas");
    }
};

// As a list's cells are, whose template has been shown.
TEST_F(DynamicPictures, AreCopiedWithTheirPartOfThePage) {
    show();
    lua("copy = Engine.SceneObject.Copy(part(1, 0, UITexture).object, windows[1].transform.parent)"
        ":GetComponent(UITexture)");
    frame();
    // Checked after a single frame: the copy takes the original's place in the page over, and
    // isn't loaded and packed again.
    EXPECT_EQ(lua("copy.useDynamicAtlas"), "true");
    lua("close(1)");
    pass_seconds(70);
    // All nine widgets of the window are gone, and the copy alone keeps the bundle.
    EXPECT_THAT(kept(), ElementsAre("faces:1"));
    EXPECT_EQ(lua("copy.mainTexture ~= nil"), "true");
}

TEST_F(DynamicPictures, GiveWayToATextureOfTheScripts) {
    // Eight pictures are one short of a page, so they are loaded but not yet packed. This lets the
    // script replace one before the packing and another after it.
    lua(R"(photo, faces = Engine.Texture2D.New(4, 4), {}
           function add(name)
               faces[name] = UITexture.Create(name, GameUIManager.instance.uiRoot, "Dynamic/faces")
           end
           for name in ("abcdefgh"):gmatch(".") do add(name) end)");
    wait_until("faces.h.mainTexture ~= nil");
    lua("arrivals = 0  faces.a.mainTexture = photo add('i') "
        "faces.i.ResLoadCallback = function() arrivals = arrivals + 1 end");
    wait_until("faces.i.useDynamicAtlas");
    frames(2);
    // The callback comes once for the picture and not again when it moves into the page.
    EXPECT_EQ(lua("arrivals"), "1");
    // This widget already shows its part of the page, so it must leave the atlas as well as change
    // its texture.
    lua("faces.b.mainTexture = photo");
    frames(2);
    for (const std::string face : {"faces.a", "faces.b"}) {
        EXPECT_EQ(lua(face + ".mainTexture == photo, " + face + ".useDynamicAtlas"), "true, false");
    }
    // Naming a picture again ends the script's claim and brings the widget back to the page.
    lua("faces.b.TextureName = 'c'");
    wait_until("faces.b.useDynamicAtlas");
}

// At whatever stage of its loading the picture is.
TEST_F(DynamicPictures, AndIconsDontReplaceATextureThatCameBeforeThem) {
    lua(R"(photo = Engine.Texture2D.New(4, 4)
           function add(name, path)
               return UITexture.Create(name, GameUIManager.instance.uiRoot, path)
           end)");
    for (int stage = 0; stage < 6; ++stage) {
        SCOPED_TRACE(stage);
        // Empties the stores, so that each stage starts the loading from the beginning and the
        // frames that follow stop it at a different point.
        UIResourceManager::instance()->Reload();
        lua("icon, face = add('red', 'items'), add('a', 'Dynamic/faces')");
        frames(stage);
        // The other two widgets ask for the same pictures. Once theirs have come, the first two
        // requests have had time to arrive as well, and the photo must still be there.
        lua(R"(icon.mainTexture, face.mainTexture = photo, photo
               others = {add('red', 'items'), add('a', 'Dynamic/faces')})");
        wait_until("others[1].mainTexture ~= nil and others[2].mainTexture ~= nil");
        frames(2);
        EXPECT_EQ(lua("icon.mainTexture == photo, face.mainTexture == photo"), "true, true");
    }
}

TEST_F(DynamicPictures, AreBlurredWithoutTheRestOfThePage) {
    show();
    lua("face = part(1, 0, UITexture) face.power = 1 face.Blur = true");
    // The blurred texture has the size of the one picture, 8 x 8. A blur of the widget's whole
    // texture would have taken in the neighbours on the page.
    EXPECT_EQ(lua("face.mainTexture.width, face.mainTexture.height"), "8, 8");
}

TEST_F(UiResources, ScriptsAskForSpritesAndTemplates) {
    // A bundle that exists but holds no layout, as against "gone", which doesn't exist.
    install(ui_bundle::layout("hollow"), packed({{"other.txt", ""}}));
    lua(R"(
        got = {}
        for _, name in ipairs { "missing", "common" } do
            resources:GetSpritesInAtlas(name, function(...) got[name] = table.concat({ ... }, " ") end)
        end
        for _, name in ipairs { "gone", "hollow", "bag" } do
            resources:LoadPrefab(name, function(copy) got[name] = copy and copy.name or "none" end, {})
        end)");
    wait_until("got.common ~= nil and got.bag ~= nil and got.hollow ~= nil");
    // What doesn't exist gets no callback: an empty list would have given an empty string for
    // "missing", not nil. The hollow bundle does call back, with nothing in it.
    EXPECT_EQ(lua("got.missing, got.common, got.gone, got.hollow, got.bag"),
              "nil, left right, nil, none, bag");
    EXPECT_EQ(templates(), 0u);
    // The cache time is kept between 60 and 180 seconds: 10 becomes 60 and 500 becomes 180.
    EXPECT_EQ(
        lua("UIResourceManager.ResCacheTime = 10 local low = UIResourceManager.ResCacheTime "
            "UIResourceManager.ResCacheTime = 500 return low, UIResourceManager.ResCacheTime"),
        "60, 180");
}

TEST_F(UiResources, AnAtlasTakesPictureFilesToo) {
    auto* const made = SceneObject::create("files")->add_component<UIAtlas>();
    // The atlas needs its material first, as the decoded alpha picture is put there and read back
    // below.
    made->set_spriteMaterial(engine::make<Material>());
    const std::string png = picture({1, 0, 0, 1});
    const auto* const file = engine::make<engine::TextAsset>(Bytes(png.begin(), png.end()));
    // The same PNG serves as colour and as alpha; the second becomes a texture of its own with one
    // channel, named after the atlas with _a.
    AtlasStore::DecodeResNormal(*made, file, file);
    const auto* const alpha =
        engine::as<engine::Texture2D>(made->spriteMaterial()->get<Texture*>("_AlphaTex"));
    ASSERT_TRUE(made->texture() && alpha);
    EXPECT_EQ(alpha->name(), "files_a");
    EXPECT_EQ(alpha->format(), engine::TextureFormat::kAlpha8);
}

using PictureFolders = ClientTest;

TEST_F(PictureFolders, BecomeBundlesWhereTheClientLooksForThem) {
    const std::filesystem::path sources[]{folder + "/game"};
    // The place of the recipe file decides the kind and name of the bundle: the folders below Icon
    // or Dynamic become its name, "shop/items" with both levels.
    for (const std::string recipe : {"Icon/shop/items/icons.json", "Dynamic/faces/dynamic.json"}) {
        const std::filesystem::path file = sources[0] / "bundles/gui" / recipe;
        make_file(file, "{}");
        make_file(file.parent_path() / "red.png", WindowsTest::picture({1, 0, 0, 1}));
    }
    const tools::GameFiles game = tools::make_game(sources).files;
    EXPECT_TRUE(game.contains(ui_bundle::full(ui_bundle::icons("shop/items"))));
    EXPECT_TRUE(game.contains(ui_bundle::full(ui_bundle::dynamic("faces"))));
}

// Players of a small package get these bundles while they play.
struct SmallPackage : WindowsTest {
    // This body runs before the member studio is destroyed, and the base class comes only after
    // that. Left to the base, the client would outlive the service it downloads from.
    ~SmallPackage() override { end_client(); }  // before the service

    // Declares the bundles as known but not yet downloaded. The list gives size, version and MD5
    // of the very bytes that the service will send. It has to be written before the client reads
    // it, and the downloads start last.
    void lacks(const std::map<std::string, std::string>& bundles) {
        Json list;
        for (const auto& [path, bytes] : bundles) {
            list[ui_bundle::full(path)] = {{"size", bytes.size()},
                                           {"version", 2},
                                           {"md5", CommonProxy::MD5Buffer(as_bytes(bytes))}};
            // The delay leaves time to see what the client shows before a bundle arrives.
            answer(path, {.body = bytes, .delay = std::chrono::milliseconds(100)});
        }
        make_file(writable + "/version/remote/android_remote_file.json", JsonHelper::ToJson(list));
        ClientInfo::resRoot = studio.url("/res");
        CommonProxy::ResLevel = 0;
        CommonProxy::bPlayResDownload = true;
        ResService::Instance().ReloadRemoteVersionJson();
        ResService::Instance().Start();
    }
    // A later answer for the same path takes the place of the earlier one, which lets a test turn
    // a 404 into a success.
    void answer(const std::string& path, const service::Answer& answer) {
        studio.answer("/res/" + ui_bundle::full(path), answer);
    }

    service::HttpService studio;
};

TEST_F(SmallPackage, AWindowFollowsWhenItsLayoutCanBeHad) {
    const auto layout_named = [](const std::string& name) {
        return std::pair(
            ui_bundle::layout(name),
            packed({{name + ".object.json", R"({"components": [{"class": "UIPanel"}]})"}}));
    };
    const auto late = layout_named("late"), closed = layout_named("closed");
    lacks({late, closed});
    // The downloads fail at first, so the windows that need them stay pending while the bag, which
    // is at hand, opens.
    for (const auto& [path, bytes] : {late, closed}) answer(path, {.status = 404});
    lua("open('late', 1) open('bag', 2) open('closed', 3) open('late', 4)");
    wait_for("display 2");
    // Three ways to change a pending window: 3 is closed, 1 is asked for a second time, and 4 gets
    // another layout that is available.
    lua("close(3) open('late', 1) open('bag', 4)");
    for (const auto& [path, bytes] : {late, closed}) answer(path, {.body = bytes});
    // The clock moves on so that the failed download is tried again, now with an answer.
    pass_seconds(9);
    wait_for("display 1");
    pass_seconds(9);
    // Window 1 appears once despite two requests, 3 never does, and 4 shows only the bag. The
    // second pause gives any surplus window time to turn up in this list.
    EXPECT_EQ(events(), "load 2, display 2, load 4, display 4, load 1, display 1");
}

struct Defaults : SmallPackage {
    Defaults() {
        atlas("spare");
        icons("spare");
        preload();
    }

    // Old messages are dropped first, so that the wait can't be satisfied by an earlier preload.
    // It needs both the atlas and the icon, since they load apart.
    void preload() {
        forget_log();
        lua("resources:PreLoadDefaultAtlas('spare', 'right') "
            "resources:PreloadDefaultIcon('spare', 'blue')");
        wait([&] { return logged("will force use") && IconStore::Instance().has_default(); });
    }
    // Names the atlas and the picture that the first two widgets of a window show, whether real or
    // standing in.
    std::string shown(int index) {
        return lua(format(
            "part({0}, 0, UISprite).atlas.name, part({0}, 1, UITexture).mainTexture.name", index));
    }
};

TEST_F(Defaults, StandInUntilTheRealOnesAreDownloaded) {
    lacks(
        {{ui_bundle::atlas("far"), atlas_bundle("far")}, {ui_bundle::icons("far"), icon_bundle()}});
    layout("far", {sprite("far", "left"), icon("far", "red"),
                   sprite("far", "left") + R"(, "ignoreBatch": true)",
                   icon("far", "red") + R"(, "mBlur": true)"});
    lua("open('far', 1)");
    EXPECT_EQ(shown(1), "spare, blue");
    frame();
    EXPECT_EQ(lua("part(1, 3, UITexture).mainTexture.name"), "blue") << "it would stay, if blurred";
    EXPECT_EQ(lua("windows[1]:GetComponent(UIPanel).panelAlpha"), "1");
    lua("windows[2] = Engine.SceneObject.Copy(windows[1], windows[1].transform.parent)");
    wait([] { return kept().size() == 4; });
    EXPECT_EQ(shown(1), "far, far/red");
    wait([] { return kept().back() == "far/red:2"; });
    EXPECT_EQ(shown(2), "far, far/red") << "a copy doesn't stay with the stand-ins";
    EXPECT_EQ(lua("part(2, 2, UISprite).atlas.name"), "far");
    // Four holders of the far atlas are the two sprites in each of the two windows. The spare
    // atlas keeps one holder though no widget shows it now, because it is still the default.
    EXPECT_THAT(kept(), ElementsAre("far:4", "spare:1", "far:0", "far/red:2"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Defaults, StandInForWhatFailsOnlyAsLongAsTheyLive) {
    layout("lost", {sprite("lost", "left"), icon("lost", "red")});
    lua("open('lost', 1)");
    wait_for("display 1");
    EXPECT_EQ(shown(1), "spare, blue");
    EXPECT_EQ(lua("local count resources:GetSpritesInAtlas('lost', function(...) "
                  "count = select('#', ...) end) return count"),
              "0");

    // Another default replaces the spare one, but the open window keeps what it has, even past the
    // cache time.
    lua("resources:PreLoadDefaultAtlas('common', 'left')");
    wait([] { return logged("atlas[common] will force use") > 0; });
    pass_seconds(70);
    EXPECT_EQ(shown(1), "spare, blue");
    lua("close(1)");
    pass_seconds(70);
    // With the window closed the spare atlas has lost its last holder, whereas common is held as
    // the new default.
    EXPECT_THAT(kept(), ElementsAre("common:1")) << "the former default goes";

    frames(CommonConst::BundleDelayUnLoadFrame + 20);
    atlas("lost");
    lua("open('lost', 2)");
    wait_for("display 2");
    EXPECT_EQ(shown(2), "lost, blue");
}

}  // namespace
}  // namespace client
