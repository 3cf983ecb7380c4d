// An update of the running game: what players see from then on is what a new start would show.
#include "engine/graphics/textures/image_file.h"
#include "engine/graphics/textures/texture.h"
#include "tests/support/game_fixture.h"
#include "tools/media_writer/sound_writer.h"

namespace client {
namespace {

// Its content of every kind tells the release that it is from.
class Game : public GameTest {
public:
    // The files of the wanted release go into the package, and their names into its list of
    // resources, before start_game(), so the first start already finds them. The sample goes in
    // first, since its list is the one being extended.
    explicit Game(int number) {
        // ask() makes the figure and the effect anew but keeps the first label and the first
        // material, so after an update these two must have taken on the new font and shader by
        // themselves. release_of() turns what it finds back into a release number, with 0 for
        // objects, sounds or splashes that aren't there yet. is_all_of() leaves the kinds that
        // differ in the global wrong, for example "music 1 " while the former music still plays.
        install_script(R"(
            SkinQualityConfig = {}
            local models = 0

            -- Asks for all of it, as a game does at any time.
            function ask()
                if figure then
                    figure:Destroy()
                    glow:Destroy()
                end
                local look = VisualPropertyInfo.New()
                look:setPrefabName("model/prefab/mark.kessab")
                models = models + 1
                figure = ModelDataManager.Instance:CreateModelData(models, ModelData.EntityType.MainRole,
                    function() end, look)
                local info = SceneFx.mSceneBuildInfo
                info:Reset()
                info.fxName, info.fxType = "mark", SceneFx.SceneFxType.PlayLoop
                glow = CSceneFxManager.GetInstance():CreateSceneFx()
                glow:Create(info)

                texture = SyncResLoader.LoadTextureFromBundle("mark/texture.kessab")
                shader = ShaderManager.Instance:FindShader("Test/Mark")
                kept = kept or Engine.Material.New(shader)

                if not label then
                    label = UILabel.Create(GameUIManager.instance.uiRoot)
                    label.useArtFont = true
                    label.useBitmapFont = true
                    label.FontName = "mark"
                    SkeletalAnimLoader.LoadManifest()
                end
                SkeletalAnimLoader.LoadSkeletalAnim("mark", function(object) skeleton = object end)

                local sounds = soundManager.GetInstance()
                sounds:PlaySound("mark", true, 1, 0)
                sounds:PlayBGMusic("mark", true, 1)

                weather = WeatherSystem.WeatherController.GetInstance()
                weather:RegistRainSplashes("mark/weather.kessab")
            end

            function release_of()
                local function clip(source)
                    local playing = Engine.SceneObject.Find(source):GetComponent(Engine.AudioSource).clip
                    return playing and playing.frames / 4410 or 0
                end
                local function place(object)
                    local found = Engine.SceneObject.Find(object)
                    return found and found.transform.localPosition.x or 0
                end
                weather:BeginRainSplashing(Engine.Camera.main.transform, 3)
                local drops = Engine.SceneObject.Find("RainSplashes/Center")
                local splash = drops and drops:GetComponent(Engine.ParticleRenderer).sharedMaterial
                return {
                    figure = place("figure_mark"),
                    effect = place("effect_mark"),
                    texture = texture.width,
                    shader = Engine.Material.New(shader):GetInt("_Release"),
                    material = kept:GetInt("_Release"),
                    font = label.bitmapFont.defaultSize,
                    skeleton = skeleton and tonumber(skeleton.name:match("%d+")) or 0,
                    sound = clip("Sound/NormalSound"),
                    music = clip("Sound/BackgroundMusic"),
                    texts = LoadingModule.en.release,
                    weather = splash and splash.mainTexture.width or 0,
                }
            end
            function is_all_of(release)
                wrong = ""
                for kind, found in pairs(release_of()) do
                    if found ~= release then wrong = wrong .. kind .. " " .. tostring(found) .. " " end
                end
                return wrong == ""
            end
        )");
        install_sample();
        std::string list = content(package + kList);
        for (const auto& [path, bytes] : release(number)) {
            make_file(package + path, bytes);
            // Goes right behind the opening brace. As the new entry ends with a comma, the list
            // must hold at least one entry already: {"x": 1} becomes {"path": {"version": 1}, "x":
            // 1}.
            list.insert(1, "\"" + path + "\": {\"version\": 1}, ");
        }
        make_file(package + kList, list);
        start_game();
    }
    // testing::Test leaves this pure virtual. With an empty body a test can hold a Game as a local
    // variable, choose its release, and end the client by leaving the scope.
    void TestBody() override {}

    // Maps paths below the package to file contents, for the package itself as well as for
    // download(). The release is coded as something that can be measured once loaded, such as a
    // position, a picture's width, a font's size or a name. It has to be above 0, as release_of()
    // uses 0 for what is missing.
    static std::map<std::string, std::string> release(int number) {
        const std::string n = std::to_string(number);
        const std::vector<engine::Color32> pixels(number);
        const std::string picture(as_text(engine::encode_png({number, 1, pixels})));
        // The script divides the frames by 4410 again: release 2 has 8820 samples, and 8820 / 4410
        // = 2.
        const std::string sound = tools::wav_file(std::vector<float>(std::size_t(number) * 4410));
        const auto marked = [&](const std::string& name) {
            return R"({"children": [{"name": ")" + name + R"(", "position": [)" + n + ", 0, 0]}]}";
        };
        return {
            {"/misc/loading.lua", "LoadingModule = {en = {release = " + n + "}}"},
            {path_of("model/prefab/mark"), packed({{"mark.object.json", marked("figure_mark")}})},
            {path_of("effect/mark_prefab"), packed({{"mark.object.json", marked("effect_mark")}})},
            {path_of("mark/texture"), packed({{"texture.png", picture}})},
            {path_of("mark/weather"), packed({{"SplashSequence.png", picture}})},
            {path_of("sound/mark"), packed({{"mark.wav", sound}})},
            {path_of("shader/shaderSVC"),
             packed({{"mark.shader",
                      "shader \"Test/Mark\"\nproperty _Release int " + n + "\npass\n"}})},
            {path_of("gui/Font/mark_bitmap"),
             packed(
                 {{"mark_bitmap.object.json",
                   R"({"name": "mark_bitmap", "components": [{"class": "UIFont", "mFont": {"mSize": )" +
                       n + "}}]}"}})},
            {path_of("kelvo/mark"), packed({{"mark.object.json", "{\"name\": \"" + n + "\"}"}})},
            {Util::GetAssetPath("kelvo/kelvo.xxx"),
             packed({{"AssetBundleManifest.record.json",
                      R"({"class": "BundleManifest", "bundles": [{"name": "mark.kessab"}]})"}})}};
    }

    // Loading takes frames and real time, so this asks once and then polls for up to 200 frames
    // with 5 milliseconds between them. The condition also refreshes wrong, which names the kinds
    // that still differ if the loop runs out.
    void expect_all_of(int number) {
        lua("ask()");
        const std::string all_there = "is_all_of(" + std::to_string(number) + ")";
        for (int i = 0; i < 200 && lua(all_there) != "true"; ++i) {
            frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        EXPECT_EQ(lua("wrong"), "");
    }

private:
    static constexpr const char* kList = "/pack/rawpack/local_res.json";
};

TEST(UpdateWhilePlaying, ShowsAllThatANewStartWould) {
    {
        // The inner scope ends this client before the next one starts. Its second expect_all_of()
        // calls ask() in the same client, with the label and material of release 1 still in use;
        // Game(2) then shows that a new start meets the same expectation.
        Game running(1);
        running.expect_all_of(1);
        for (const auto& [path, bytes] : Game::release(2)) running.download(path, bytes);
        running.finish_update();
        running.expect_all_of(2);
    }
    Game(2).expect_all_of(2);
}

TEST(UpdateWhilePlaying, KeepsNoPictureOfTheFormerContent) {
    Game running(1);
    running.lua("text = UILabel.Create(GameUIManager.instance.uiRoot, 'a', 20)");
    const auto pictures_after_update = [&] {
        running.finish_update();
        running.frames(30);
        return std::ranges::count_if(engine::Asset::all(), [](engine::Asset* asset) {
            return engine::as<engine::Texture>(asset) != nullptr;
        });
    };
    // The first count is dropped, since that update may load things the start left out. No files
    // are downloaded in between, so a picture left behind by a later update would raise the
    // number.
    pictures_after_update();
    const auto before = pictures_after_update();
    EXPECT_EQ(pictures_after_update(), before);
}

}  // namespace
}  // namespace client
