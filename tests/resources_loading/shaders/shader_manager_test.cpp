/*
 * Loads shader bundles through ShaderManager and checks what can be found by name, which bundles
 * stay open and what gets built ahead. A test first writes bundles and the two JSON lists of
 * needed shaders, then load() starts the manager and turns frames until it reports completion.
 * After that the test looks shaders up or reads the notes of the recording device. The manager and
 * the dependency loader are shared instances that outlive a test, so the fixture empties both when
 * it ends.
 */
#include "resources/shaders/shader_manager.h"

#include "core/content_age.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/shading/shader_globals.h"
#include "resources/shaders/all_shader_load_manager_ex.h"
#include "tests/resources_loading/loading_fixture.h"

namespace client {
namespace {

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

// The tests count on two details of this text. SOFT is the second keyword, so SOFT alone reaches
// the device as mask 2. The only variant has level 100, so a limit of 50 leaves nothing that is
// supported.
std::string shader_text(const std::string& name) {
    return "shader \"" + name + "\"\nvariant\nlevel 100\npass\nkeywords FOG SOFT\n";
}

class Shaders : public LoadingTest {
protected:
    // Notes what is built ahead of its use.
    struct Device : engine::Recorder {
        // Joins name and keyword mask: Fire with SOFT alone is noted as "Fire2".
        void build(engine::ShaderPass&, const engine::Shader& shader,
                   std::uint64_t keywords) override {
            built.push_back(shader.name() + std::to_string(keywords));
        }
        std::vector<std::string> built;
    };

    // The device must be in place before the first load, or what is built would go unnoted.
    Shaders() {
        auto made = std::make_unique<Device>();
        device = made.get();
        engine::Graphics::set_device(std::move(made));
    }
    // Without this the next test would start with the shaders and open bundles of this one.
    ~Shaders() override {
        AllShaderLoadManagerEx::Instance().ClearAllDependencyShaderBundle();
        ShaderManager::DestroyInstance();  // closes its bundle
    }
    static ShaderManager& shaders() { return ShaderManager::Instance(); }

    // Writes the list into the writable folder and reports the same path to the service. A second
    // call for the same file replaces its text, which lets a test repair a damaged list.
    void config(const std::string& file, const std::string& text) {
        make_file(writable + "/misc/android/" + file, text);
        service().UpdateRes("/misc/android/" + file, 1, "");
    }
    // Both arguments are pasted into JSON arrays, so callers pass quoted items with commas between
    // them. A name belongs to the path at the same position. The bundle holds the same three
    // shaders whatever the table says, so a table can name a shader that isn't there.
    void ship_table(const std::string& names, const std::string& paths) {
        bundle(
            "shader/shaderEX.kessab",
            {{"text.shader", shader_text("Unlit/Text")},
             {"late.shader", shader_text("Late")},
             {"ui/colored.shader", shader_text("Unlit/Transparent Colored")},
             {"ShaderEXConfig.record.json", R"({"class": "ShaderEXConfig", "shaderNames": [)" +
                                                names + R"(], "shaderPaths": [)" + paths + "]}"}});
    }
    // The record asks for the shader of its own bundle with SOFT, so one warm-up gives exactly one
    // note, "Fire2".
    void ship_warm_up() {
        const std::string warm_up =
            R"({"class": "ShaderWarmUp", "shaders": [{"shader": {"asset": "fire"}, "keywords": ["SOFT"]}]})";
        bundle("shader/fire.kessab",
               {{"warm.record.json", warm_up}, {"fire.shader", shader_text("Fire")}});
    }
    // Loading has to take at least one frame. The first check holds for repeated loads too, so a
    // new load must take back the completion of the one before.
    void load() {
        shaders().LoadShaderBundle([this] { ++completed; }, true);
        EXPECT_FALSE(shaders().CheckAllShaderLoadComplete());
        frames_until([] { return shaders().CheckAllShaderLoadComplete(); });
    }

    // Graphics owns it; this pointer only serves to read the notes.
    Device* device;
    int completed = 0;
};

TEST_F(Shaders, ComeFromTheirBundlesByName) {
    ship_table(R"("Unlit/Text", "Unlit/Transparent Colored", "Late", "Gone")",
               R"("text.shader", "ui/colored.shader", "late.shader", "gone.shader")");
    bundle("shader/shaderSVC.kessab", {{"svc.shader", shader_text("Packaged")}});
    ship_warm_up();
    bundle("shader/hair.kessab", {{"hair.shader", shader_text("Hair")}});
    // Both lists name the same two bundles, in opposite order, to see that neither is warmed up
    // twice.
    config("effect.json", R"({"m_ResourcesInfo": {"Shader": ["fire", "hair"]}})");
    config("model_shader.json", R"({"shader": ["hair", "fire"]})");

    load();
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(CommonConst::MaxConcurrentWWWCnt, 3);
    ASSERT_TRUE(shaders().UITranspartColorShader());
    EXPECT_TRUE(shaders().FindShaderWithoutDefault("Unlit/Text")) << "the fonts have asked for it";
    // The order of these two lookups matters. The plain one doesn't find Late yet, while
    // FindShader fetches it from the open bundle at once, so swapping them would fail the first.
    EXPECT_EQ(shaders().FindShaderWithoutDefault("Late"), nullptr);
    EXPECT_TRUE(shaders().FindShader("Late"));
    engine::Shader* text = shaders().FindShader("Unlit/Text");
    ASSERT_TRUE(text);
    EXPECT_EQ(text->name(), "Unlit/Text");
    // Gone stands in the table, but no asset has its path, so the lookup ends in null rather than
    // in a substitute.
    EXPECT_EQ(shaders().FindShader("Gone"), nullptr);
    EXPECT_EQ(shaders().FindShader(""), nullptr);

    // Completion comes before the whole table is loaded. When the rest has arrived, Unlit/Text
    // must still be the same object, since others may already hold it.
    frames_until([] { return has_logged("Load All ShaderEx complete"); });
    EXPECT_EQ(shaders().FindShader("Unlit/Text"), text);
    EXPECT_TRUE(shaders().FindShader("Packaged"));
    // One note, although two lists ask for fire. The hair bundle has no warm-up record and so adds
    // nothing.
    EXPECT_THAT(device->built, ElementsAre("Fire2"));
}

TEST_F(Shaders, OfModelsComeAlsoWhenEffectsNeedNone) {
    ship_warm_up();
    config("effect.json", R"({"m_ResourcesInfo": {"Shader": []}})");
    config("model_shader.json", R"({"shader": ["fire"]})");
    load();
    // Completion may be reported before the warm-up has been played, so a few more frames pass
    // first.
    frames(3);
    EXPECT_THAT(device->built, ElementsAre("Fire2"));
}

// Whatever content comes meanwhile refers to their shaders.
TEST_F(Shaders, StayOpenUntilNewerOnesAre) {
    ship_table(R"("Unlit/Text")", R"("text.shader")");
    ship_warm_up();
    bundle("shader/shaderSVC.kessab", {{"svc.shader", shader_text("Packaged")}});
    config("effect.json", R"({"m_ResourcesInfo": {"Shader": ["fire"]}})");
    config("model_shader.json", R"({"shader": []})");
    load();
    frames_until([] { return has_logged("package svc bundle load complete"); });
    const std::vector<std::string> names{"shaderEX.kessab", "shaderSVC.kessab", "fire.kessab"};
    // Gives null for a bundle that isn't open, which the check on each frame looks for.
    const auto open = [&names] {
        std::vector<engine::Bundle*> bundles;
        for (const std::string& name : names) bundles.push_back(engine::Bundle::find(name));
        return bundles;
    };
    const auto before = open();
    // The first round can open the files anew. For the second they are deleted, and the shaders
    // must survive that as well.
    for (const bool can_be_had : {true, false}) {
        if (!can_be_had) std::filesystem::remove_all(writable + Util::GetAssetPath("shader"));
        ContentAge::begin_next();
        completed = 0;
        shaders().LoadShaderBundle([this] { ++completed; }, false);
        // The expectations run on each frame of the wait, so even a single frame without one of
        // the bundles fails the test.
        frames_until([&] {
            EXPECT_THAT(open(), Not(Contains(nullptr)));
            EXPECT_TRUE(shaders().FindShader("Unlit/Text"));
            return completed == 1;
        });
        frames(4);
        // The old bundles may linger a little after completion, hence the four frames. They are
        // those of the first load in both rounds, as they were noted ahead of the loop.
        EXPECT_THAT(open(), Not(Contains(testing::AnyOfArray(before))));
    }
}

TEST_F(Shaders, ComeWithoutABundleThatCantBeHad) {
    ship_warm_up();
    // The bundle that can't be had stands ahead of fire, so its failure mustn't stop what comes
    // behind it.
    config("effect.json", R"({"m_ResourcesInfo": {"Shader": ["stale", "fire"]}})");
    config("model_shader.json", R"({"shader": ["gone"]})");
    load();
    frames(3);
    EXPECT_TRUE(engine::Bundle::find("fire.kessab"));
    EXPECT_THAT(device->built, ElementsAre("Fire2"));
}

// Neither bundles nor lists exist here. Completion must be reported all the same, because whoever
// waits for it would otherwise wait forever.
TEST_F(Shaders, LetTheGameStartWithoutThem) {
    load();
    EXPECT_EQ(completed, 1);
    EXPECT_TRUE(has_logged("There is no ShaderEXConfig"));
    EXPECT_TRUE(has_logged("Load File effect.json error: "));

    // Two names but one path: the second name has no partner and must be treated as a shader that
    // isn't there.
    ship_table(R"("Unlit/Text", "Unlit/Transparent Colored")", R"("text.shader")");
    frames(4);  // until the failure is forgotten
    load();
    EXPECT_TRUE(shaders().FindShader("Unlit/Text"));
    EXPECT_FALSE(shaders().FindShader("Unlit/Transparent Colored"));
}

TEST_F(Shaders, NameAListThatIsDamaged) {
    // The text breaks off inside a string, so it can't be parsed. load() still has to reach
    // completion, and the error has to name the file.
    config("effect.json", R"({"m_ResourcesInfo": {"Shader": ["fi)");
    load();
    EXPECT_THAT(errors(), Contains(HasSubstr("effect.json")));

    config("effect.json", R"({"m_ResourcesInfo": {"Shader": []}})");
    config("model_shader.json", R"({"sha)");
    load();
    EXPECT_THAT(errors(), Contains(HasSubstr("model_shader.json")));
}

TEST_F(Shaders, CanBeLoadedAnewAtAnyTime) {
    ship_table(R"("Unlit/Text")", R"("text.shader")");
    // Waiting 0 to 7 frames lets each new load interrupt the one before at another stage, with the
    // flag changing each time.
    for (int frames_between = 0; frames_between < 8; ++frames_between) {
        shaders().LoadShaderBundle([this] { ++completed; }, frames_between % 2 == 0);
        frames(frames_between);
    }
    completed = 0;
    load();
    // Time for callbacks of the overtaken loads to turn up; one that did would raise the count
    // above 1.
    frames(20);
    EXPECT_EQ(completed, 1);
    EXPECT_TRUE(shaders().FindShader("Unlit/Text"));
}

TEST_F(Shaders, AreRegisteredOnce) {
    const auto make = [](const std::string& name) {
        return engine::make<engine::Shader>(engine::ShaderDescription::parse(shader_text(name)));
    };
    engine::Shader *first = make("A"), *second = make("A"), *early = make("A"),
                   *hair = make("Hair2");
    // Three shaders share the name A. The one added with true gives way to the next, while one
    // added with false stays, so of early, first and second it is first that remains. Null is
    // ignored.
    shaders().AddShader(early, true);
    EXPECT_EQ(shaders().FindShader("A"), early);
    shaders().AddShader(first, false);
    shaders().AddShader(second, false);
    shaders().AddShader(nullptr, false);
    EXPECT_EQ(shaders().FindShader("A"), first);

    EXPECT_EQ(shaders().GetTransparentVersion(nullptr), nullptr);
    // No transparent shader is registered yet, and this one comes back unchanged.
    EXPECT_EQ(shaders().GetTransparentVersion(hair), hair);
    engine::Shader* clear = make("V/Character/ModelTransparent");
    shaders().AddShader(clear, false);
    EXPECT_EQ(shaders().GetTransparentVersion(first), clear);

    // The variant's level of 100 is above the limit of 50, so no variant is left to use.
    shaders().SetSingleShaderLOD("A", 50);
    EXPECT_FALSE(first->supported());
    shaders().SetSingleShaderLOD("none", 50);
    EXPECT_TRUE(has_logged("SetSingleShaderLOD none failed, shader not found."));
    shaders().SetGlobalShaderLOD(50);
    EXPECT_FALSE(clear->supported());
}

}  // namespace
}  // namespace client
