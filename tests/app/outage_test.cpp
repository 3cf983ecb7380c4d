// A player in a tunnel: the studio can't be reached while the scripts ask for what is only there.

#include "core/data/json_helper.h"
#include "core/settings/client_info.h"
#include "engine/animation/animator.h"
#include "engine/audio/audio_clip.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/scene.h"
#include "model/springbone/spring_bone_controller.h"
#include "resources/download/download_queue.h"
#include "tests/effects/effects_fixture.h"
#include "tests/model_spawn/spawn_fixture.h"
#include "tools/studio_service/http_service.h"
#include "ui/framework/assets/atlas_store.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

// Lists the package's bundles and those that a test offers as files of a local studio service, and
// points the client at it. While `away` is set each request is refused with `refusal`; clearing it
// lets the same requests succeed. Tests ask for something while it is away, check what the game
// shows meanwhile, and then let the studio return.
class Outage : public EffectsTest {
protected:
    Outage() {
        const std::filesystem::path bundles = package + "/assetbundle/android";
        for (const auto& entry : std::filesystem::recursive_directory_iterator(bundles)) {
            if (!entry.is_regular_file()) continue;
            offer(entry.path().string().substr(package.size()), content(entry.path()));
        }
        // The spare address leads to the same service, so an outage hits both.
        ClientInfo::resRoot = ClientInfo::resRootBak = studio.url("/res");
        CommonProxy::ResLevel = 0;
        CommonProxy::bPlayResDownload = true;
        DownloadQueue::m_download_max_retry_time = 0;  // so that loads hear of it at once
        ResService::Instance().Start();
        tell();
    }
    ~Outage() override { end_client(); }  // before the studio

    // Size and hash come from the bytes themselves, so that the download matches its entry. `away`
    // is looked at on each request and not now, which lets a test change the answer later. The
    // client learns of the new entry only through tell().
    void offer(const std::string& path, const std::string& bytes) {
        list[path] = {{"size", bytes.size()},
                      {"version", 5000},
                      {"md5", CommonProxy::MD5Buffer(as_bytes(bytes))}};
        studio.answer("/res/" + path, [this, bytes](const service::Request&) {
            return away ? service::Answer{.status = refusal} : service::Answer{.body = bytes};
        });
    }
    // Only the studio has `lacking`.
    void install_figure(const char* recipe, const std::string& lacking) {
        // Everything but `lacking` is installed locally. An empty name matches no bundle, so the
        // figure is then complete.
        for (const auto& [name, files] : SpawnTest::figure("f", recipe)) {
            const std::string bundle = "model/characters/" + name;
            name == lacking ? offer(path_of(bundle), packed(files)) : install(bundle, files);
        }
        tell();
    }
    // Writes the whole list anew and has the client read it again. An offer that isn't followed by
    // this is unknown to the client.
    void tell() const {
        make_file(writable + "/version/remote/android_remote_file.json", JsonHelper::ToJson(list));
        ResService::Instance().ReloadRemoteVersionJson();
    }

    Json list;
    // Tests begin with the studio out of reach. Both this and `refusal` are atomic because the
    // service reads them while the test changes them.
    std::atomic<bool> away = true;
    std::atomic<int> refusal = 503;
    service::HttpService studio;
};

TEST_F(Outage, OnlyDelaysWhatTheGameAsksFor) {
    offer(path_of("gui/Font/late_bitmap"),
          packed({{"late_bitmap.object.json", R"({"components": [{"class": "UIFont"}]})"}}));
    tell();
    // Asks once for each sort of resource while none can be fetched. Nothing below repeats a
    // request, so whatever appears later comes from these calls.
    lua(R"(
        root = GameUIManager.instance.uiRoot
        figure = create(hero(), 'figure')
        effect = place('hit', { fxType = Scene.PlayLoop }, 'effect')
        soundManager.GetInstance():PlayBGMusic('music/island', true, -1)
        soundManager.GetInstance():Play3DSound('crystal/low', Vector3.zero, 20, 2)
        sprite = UISprite.Create('sprite', root, 'seaside', '')
        icon = UITexture.Create('red_apple', root, 'items')
        portrait = UITexture.Create('visitor1', root, 'Dynamic/portraits')
        UIResourceManager.instance:PreLoadAtlas('faces')
        chat = UIRichlabel.Create(root, "<sprite atlas='seaside' sprite='lighthouse'/>", 300, 40)
    )");
    UILabel& score = *UILabel::Create(&GameUIManager::instance->object(), "7", 30);
    score.useArtFont = true;
    score.set_useBitmapFont(true);
    // The label asks for "late" and, as it wants a bitmap font, should end up with the bundle
    // late_bitmap from above.
    score.set_FontName("late");
    // A source counts only once it holds the clip of that name; one that still waits has no clip.
    const auto plays = [](std::string_view name) {
        return std::ranges::any_of(engine::Scene::components<engine::AudioSource>(true),
                                   [&](const engine::AudioSource* it) {
                                       return it->clip() && it->clip()->name() == name;
                                   });
    };
    // Pairs a name for the failure message with a condition that has to be false during the outage
    // and true some time after it.
    const std::pair<std::string, std::function<bool()>> kinds[]{
        {"figure", [this] { return has_heard("figure"); }},
        {"effect", [this] { return has_heard("effect"); }},
        {"music", [&] { return plays("island"); }},
        {"hum", [&] { return plays("low"); }},
        {"sprite", [this] { return lua("sprite.isValid") == "true"; }},
        {"icon", [this] { return lua("icon.mainTexture ~= nil") == "true"; }},
        {"preloaded atlas",
         [] {
             return AtlasStore::Instance().loaded({ResourceType::Type_Atlas, "faces"}) != nullptr;
         }},
        {"portrait", [this] { return lua("portrait.mainTexture ~= nil") == "true"; }},
        {"size of an emoji",
         [this] {
             return lua("chat.transform.childCount > 0 and "
                        "chat.transform:Child(0).object:GetComponent(UISprite).width > 2") ==
                    "true";
         }},
        {"font", [&] { return score.bitmapFont() != nullptr; }},
    };
    // Ten kinds are asked for, so twenty failures mean that loads have really been refused.
    // Without this wait the checks below would pass merely because nothing had been tried yet.
    frames_until([&] { return logged("Download Resource Failed") >= 20; });
    for (const auto& [kind, has_come] : kinds) EXPECT_FALSE(has_come()) << kind;
    away = false;
    // The conditions may come true in any order: one that is already met when its turn comes needs
    // no more waiting.
    for (const auto& [kind, has_come] : kinds) {
        SCOPED_TRACE(kind);
        frames_until(has_come);
    }
}

TEST_F(Outage, ASpriteThatShowsTheDefaultAtlasGetsItsOwnWhenThatComes) {
    away = false;
    lua("UIResourceManager.instance:PreLoadDefaultAtlas('faces', 'glad1')");
    // The default atlas has to be there before the studio goes away, or the sprite would have
    // nothing to show in the meantime.
    frames_until([] { return logged("will force use") > 0; });
    away = true;
    lua("sprite = UISprite.Create('sprite', GameUIManager.instance.uiRoot, 'seaside', '')");
    const auto shows = [this](const std::string& atlas) {
        // The `and` keeps Lua from indexing a sprite without an atlas, which then simply compares
        // as different.
        return lua("sprite.atlas and sprite.atlas.name") == atlas;
    };
    frames_until([&] { return shows("faces"); });
    away = false;
    frames_until([&] { return shows("seaside"); });
}

TEST_F(Outage, AFigureShowsWithoutItsPictureUntilThatComes) {
    // The body is installed and only its picture is missing, so the figures can be made at once.
    install_figure("{}", "f_picture0_png");
    const auto picture_of = [this](const char* name) {
        return SpawnTest::skin(model(name)).shared_material()->main_texture();
    };
    for (const char* name : {"plain", "hidden", "shown"}) make(name, "parts('f', 'f_body')");
    // Two of the three figures are changed while the picture is missing: one becomes half
    // transparent, the other moves into the interface and gets a glow. The late picture has to
    // reach their materials too, not just that of the untouched one.
    lua(R"(hidden:ChangeMaterialAlpha(0.5)
           shown:GetTransform():SetParent(GameUIManager.instance.uiRoot.transform, false)
           UIDepthHelper.Begin(shown:GetInstanceObj(), false)
           shown:SetBackEmissionEffect(1000, 0, 1, 1, Color(1, 0, 0, 1)))");
    EXPECT_FALSE(picture_of("plain"));
    away = false;
    frames_until([&] { return picture_of("plain") != nullptr; });
    // No frame passes after the plain figure has its picture, so all three must get the same
    // texture at the same time.
    EXPECT_EQ(picture_of("hidden"), picture_of("plain"));
    EXPECT_EQ(picture_of("shown"), picture_of("plain"));
}

TEST_F(Outage, AFigureComesThoughTheServersHaveLackedItForMinutes) {
    // The servers now answer, but say that they don't have the file, unlike the 503 of an outage.
    refusal = 404;
    double seconds = engine::Time::real();
    engine::Time::set_clock([&] { return seconds; });
    install_figure("{}", "f_body");
    lua("figure = create(parts('f', 'f_body'), 'figure')");
    const auto failures = [] { return logged("Download Resource Failed"); };
    // After each failure the clock jumps ahead, 118 seconds in all. Each jump has to be enough for
    // the next attempt to begin, so the client's pauses between attempts may grow no faster than
    // 8, 16, 30 and 64 seconds.
    for (const double rest : {8, 16, 30, 64}) {
        // Counted before the frames run, so that only a new failure ends the wait.
        const auto before = failures();
        frames_until([&] { return failures() > before; });
        seconds += rest;
    }
    away = false;
    frames_until([this] { return has_heard("figure"); });
    // The clock refers to the local `seconds`, so it must be taken out before the test returns.
    engine::Time::set_clock({});
}

TEST_F(Outage, ClothesWaitForTheirDownloadsBesideTheFigure) {
    const auto bundles = SpawnTest::figure("f", R"({"parts": {
        "coat": {"mesh": "Badge"}, "coat2": {"mesh": "Badge"}, "sword": {"mesh": "Badge"}}})");
    for (const auto& [name, files] : bundles) {
        const std::string bundle = "model/characters/" + name;
        // The second coat and the sword exist only at the studio. "f_coat" doesn't begin with
        // "f_coat2", so the first coat is installed like the rest.
        const bool is_here = !name.starts_with("f_coat2") && !name.starts_with("f_sword");
        is_here ? install(bundle, files) : offer(path_of(bundle), packed(files));
    }
    tell();
    make("a", "parts('f', 'f_body', 'f_badge')");
    // This look waits for the second coat, and the empty names take the badge off. Both belong to
    // one change, so the badge stays on while the coat is missing.
    lua(R"(look = parts(nil, 'f_coat2')
           look:addPartElement('badge', '', '')
           a:ChangeElement(look, tell('badge off')))");
    // Two changes want the same missing sword, and both have to report when it comes.
    for (const char* event : {"sword", "again"}) {
        lua(format("a:ChangeElement(parts(nil, 'f_sword'), tell('{0}'))", event));
    }
    EXPECT_EQ(lua("a:GetPartElementMat('f_badge') ~= nil"), "true");
    // The installed coat takes the place of the one still awaited. The first look then has nothing
    // left to wait for and finishes during the outage, so "badge off" is heard after "coat".
    lua(R"(look = parts(nil, 'f_coat')
           look:AddSpBoneCtrlInfo('coat', SpringBoneControllerInfo.New())
           a:ChangeElement(look, tell('coat')))");
    wait_for("badge off");
    EXPECT_EQ(lua("a:GetPartElementMat('f_badge')"), "nil");
    away = false;
    frames_until([this] { return has_heard("again"); });
    // Gives the replaced coat time to arrive and do harm, if it were still put on after all.
    frames(50);
    EXPECT_EQ(events(), "a, coat, badge off, sword, again") << "the other coat was the last";
    // The controller came with the newest coat, and exactly one may exist: neither lost nor
    // doubled by the changes that finished later.
    EXPECT_EQ(engine::Scene::components<SpringBoneController>(true).size(), 1u)
        << "as the newest look says";
}

TEST_F(Outage, APictureThatIsLateHoldsUpNoOtherClothes) {
    away = false;
    // Nothing is lacking in the first figure; the second comes wholly from the studio.
    install_figure("{}", "");
    const auto bundles = SpawnTest::figure("g");
    for (const auto& [name, files] : bundles) {
        offer(path_of("model/characters/" + name), packed(files));
    }
    const std::string picture = "/res/" + path_of("model/characters/g_picture0_png");
    std::atomic<bool> is_late = true;
    // Holds the answer for this one picture until `is_late` is cleared, while other requests are
    // answered as usual.
    studio.answer(picture, [&, bytes = packed(bundles.at("g_picture0_png"))](const auto&) {
        is_late.wait(true);
        return service::Answer{.body = bytes};
    });
    tell();
    make("a", "parts('f', 'f_body', 'f_badge')");
    lua("a:ChangeElement(parts(nil, 'g_body'), tell('body'))");
    // Only once the picture has been requested is it certain that the body's change hangs on it.
    frames_until([&] { return !studio.requests(picture).empty(); });
    lua("a:ChangeElement(parts(nil, 'f_badge'), tell('badge'))");
    wait_for("badge");
    // The later change has overtaken the one that waits, and "body" is still missing.
    EXPECT_EQ(events(), "a, badge");
    // The value has to change before the notification, since a woken wait looks at it again. The
    // handler uses this local by reference, so it must be released before the test ends.
    is_late = false;
    is_late.notify_all();
    wait_for("body");
}

TEST_F(Outage, AClipOfASplitFigureIsFetchedAndPlayedWhenItComes) {
    // As the figure is split, the clip has a bundle of its own, and the figure can be made without
    // it.
    install_figure(R"({"split": true})", "f_anim_lower");
    for (const auto& [name, files] : SpawnTest::figure("g")) {
        install("model/characters/" + name, files);
    }
    const ModelData& figure = make("a", "parts('f', 'f_body')");
    const ModelData& changed = make("b", "parts('g', 'g_body', 'g_badge')");
    EXPECT_EQ(lua("a:GetAnimateLength('lower')"), "0");
    // `a` asks for a clip that is missing. `b` plays its own figure's clip of that name and then
    // changes into the figure that lacks it, so the wish has to survive the change.
    lua("a:SetAnimation('lower', Wrap.Once, Fade.False, 0) "
        "b:SetAnimation('lower', Wrap.Loop, Fade.False, 0) "
        "b:ChangeElement(parts('f', 'f_body', 'f_badge'), tell('changed'))");
    wait_for("changed");
    away = false;
    for (const ModelData* model : {&figure, &changed}) {
        // Looked up only now, as the change may have given the model another object. Neither
        // animation is asked for again.
        const auto* const animator = model->GetInstanceObj()->component<engine::Animator>();
        frames_until([&] { return animator->state().name == "lower"; });
    }
    EXPECT_EQ(lua("a:GetAnimateLength('lower')"), "1");
}

TEST_F(Outage, AClipThatComesLateIsPlayedBelowTheOneOfAnotherLayer) {
    install_figure(R"({"split": true, "clips": {"wave": {"from": "Lower", "layer": 1}}})",
                   "f_anim_lower");
    const ModelData& figure = make("a", "parts('f', 'f_body')");
    // The missing clip goes to the base layer and "wave" to layer 1. Both are asked for before the
    // pause, so the late clip arrives at an animator that stands still.
    lua("a:SetAnimation('lower', Wrap.Loop, Fade.True, 0) "
        "a:SetAnimation('wave', Wrap.Once, Fade.True, 0, 1) a:PauseAnimation()");
    away = false;
    const auto* const animator = figure.GetInstanceObj()->component<engine::Animator>();
    // The clip is faded in, and at speed 0 the fade can't finish, so it shows up as the next state
    // and not as the current one.
    frames_until([&] { return animator->next_state().name == "lower"; });
    EXPECT_EQ(animator->speed(), 0);
    // The late clip neither ends the pause nor takes over as the current animation.
    EXPECT_EQ(lua("a:GetCurrentAnimationName()"), "wave");
}

}  // namespace
}  // namespace client
