/*
 * Follows animation objects from their bundles to the scripts that ask for them. Apart from the
 * first test, which calls the helpers for bundle needs and paths directly, requests are made in
 * Lua, and frames are turned until a Lua variable or a shader shows that something has arrived. A
 * request needs the manifest to be loaded or on its way. Shader bundles outlast the loading, so
 * whoever opened them here must unload them at the end.
 */
#include "resources/loading/skeletal_anim_loader.h"

#include "resources/loading/bundle_needs.h"
#include "resources/shaders/shader_manager.h"
#include "tests/resources_loading/loading_fixture.h"
#include "tests/resources_loading/script_calls.h"

namespace client {
namespace {

using testing::ElementsAre;

// Needs are listed depth first, each once and after its own needs. From a the walk enters b, which
// puts d first; b's need of a leads back to the start and is skipped; then come b and c, whose d
// is already listed. An unknown name has no needs.
TEST(BundleNeeds, ComeBeforeWhoNeedsThem) {
    auto* manifest = engine::make<engine::BundleManifest>();
    manifest->bundles = {{"a", {"b", "c"}}, {"b", {"d", "a"}}, {"c", {"d"}}, {"d", {}}};
    EXPECT_THAT(all_needs(*manifest, "a"), ElementsAre("d", "b", "c"));
    EXPECT_THAT(all_needs(*manifest, "none"), ElementsAre());
    engine::destroy_now(manifest);
    engine::Objects::end_frame();

    EXPECT_EQ(without_detour("/x/a/../b.kessab"), "/x/b.kessab");
    // Only the first detour is taken out, so the second ".." stays. One at the very start has no
    // folder before it to cancel and stays too.
    EXPECT_EQ(without_detour("/x/a/../b/../c"), "/x/b/../c");
    EXPECT_EQ(without_detour("/../c"), "/../c");
    EXPECT_EQ(without_detour("/x"), "/x");
}

class Animations : public LoadingTest {
protected:
    // The need of hero leads out of the kelvo folder to other/skin. The bundle called empty has a
    // file but no object, and isn't in the manifest.
    Animations() {
        bundle("kelvo/kelvo.xxx", {{"AssetBundleManifest.record.json", R"({
            "class": "BundleManifest",
            "bundles": [{"name": "hero.kessab", "needs": ["../other/skin.kessab", "shader.kessab"]},
                        {"name": "shader.kessab"}, {"name": "shadernotpackage/kelvo.kessab"}]})"}});
        bundle("kelvo/shader.kessab",
               {{"bundle.json", R"({"name": "A"})"}, {"a.shader", "shader A\npass\n"}});
        bundle("kelvo/ShaderNotPackage/Kelvo.kessab",
               {{"bundle.json", R"({"name": "B"})"}, {"b.shader", "shader B\npass\n"}});
        bundle("other/skin.kessab", {{"skin.txt", ""}});
        bundle("kelvo/hero.kessab",
               {{"note.txt", ""}, {"hero.object.json", R"({"name": "hero"})"}});
        bundle("kelvo/empty.kessab", {{"note.txt", ""}});
    }
    // Both shader bundles must be open by the end of each test, as the results of find are used
    // directly.
    ~Animations() override {
        // These stay open for the whole run.
        for (const char* name : {"A", "B"}) engine::Bundle::find(name)->unload(true);
    }
};

// The object is asked for right after the manifest, before any frame has passed, so the request
// has to wait instead of failing.
TEST_F(Animations, WaitForTheManifestAndTheShaders) {
    ScriptCalls scripts = ScriptCalls::knowing<SkeletalAnimLoader, engine::SceneObject>();
    scripts.run(R"(
        SkeletalAnimLoader.LoadManifest()
        SkeletalAnimLoader.LoadSkeletalAnim('hero', function(object) got = object end))");
    frames_until([&] { return scripts.value("tostring(got ~= nil)") == "true"; });
    EXPECT_TRUE(ShaderManager::Instance().FindShaderWithoutDefault("B"));
}

// The request before LoadManifest is dropped, not kept for later: two later requests bring the
// count to exactly 2. Asking for the manifest twice must do no harm.
TEST_F(Animations, ReachScriptsAsCopies) {
    ScriptCalls scripts = ScriptCalls::knowing<SkeletalAnimLoader, engine::SceneObject>();
    scripts.run(R"(
        got = {}
        function load(name)
            SkeletalAnimLoader.LoadSkeletalAnim(name, function(object) got[#got + 1] = object end)
        end
        load('hero')
        SkeletalAnimLoader.LoadManifest()
        SkeletalAnimLoader.LoadManifest())");
    EXPECT_TRUE(has_logged("LoadSkeletalAnim hero: the manifest isn't loaded"));
    frames_until([] { return ShaderManager::Instance().FindShaderWithoutDefault("B"); });
    EXPECT_TRUE(ShaderManager::Instance().FindShaderWithoutDefault("A"));

    // Four requests, two answers: empty holds no object and none has no file, and for neither is
    // the callback called.
    scripts.run("load('hero') load('hero') load('empty') load('none')");
    frames_until([&] { return scripts.value("#got") == "2"; });
    EXPECT_EQ(scripts.value("got[1].name .. tostring(got[1] ~= got[2])"), "hero(Clone)true");
    // With a negative time any cached original is too old, so the next frame releases it. The
    // request made just before must still get its copy, and gets it in that frame rather than
    // within the call.
    CommonConst::KelvoResCacheTime = -1;
    scripts.run("load('hero')");
    EXPECT_EQ(scripts.value("#got"), "2");
    engine::Frame::run();
    CommonConst::KelvoResCacheTime = 60;
    EXPECT_TRUE(has_logged("Kelvo Cache Time out, release hero"));
    EXPECT_EQ(scripts.value("#got"), "3") << "although its original has just ended";
    EXPECT_EQ(scripts.value("got[3].name"), "hero(Clone)");
    // The original is gone now, so this one has to be loaded again.
    scripts.run("load('hero')");
    frames_until([&] { return scripts.value("#got") == "4"; });
    EXPECT_TRUE(has_logged("[KeyPath] Kelvo Bundle Error none"));
}

using LateShaders = Loading<DownloadTest>;

// The client has an old shader bundle while the studio lists a newer one that can't be had at
// first. The animation must come with the old shaders, and the new ones must follow without
// another call from the script.
TEST_F(LateShaders, HoldUpNoAnimationAndComeForLaterOnes) {
    CommonProxy::bPlayResDownload = true;
    double seconds = 0;
    engine::Time::set_clock([&] { return seconds; });
    bundle("kelvo/kelvo.xxx", {{"AssetBundleManifest.record.json", R"({"class": "BundleManifest",
        "bundles": [{"name": "hero.kessab"}, {"name": "shader.kessab"}]})"}});
    bundle("kelvo/hero.kessab", {{"hero.object.json", R"({"name": "hero"})"}});
    bundle("kelvo/shader.kessab",
           {{"bundle.json", R"({"name": "old"})"}, {"old.shader", "shader Old\npass\n"}});
    const std::string path = Util::GetAssetPath("kelvo/shader.kessab");
    const auto bytes =
        tools::pack_bundle({{"bundle.json", R"({"name": "A"})"}, {"a.shader", "shader A\npass\n"}});
    const Files files = {{path, {2, std::string(as_text(bytes))}}};
    server_has(files);
    // Both places that the client could fetch from refuse.
    for (const std::string root : {"/res", "/backup"}) {
        studio.answer(at(path, root), {.status = 404});
    }
    ScriptCalls scripts = ScriptCalls::knowing<SkeletalAnimLoader, engine::SceneObject>();
    scripts.run(R"(
        SkeletalAnimLoader.LoadManifest()
        SkeletalAnimLoader.LoadSkeletalAnim('hero', function(object) got = object end))");
    frames_until([&] { return scripts.value("tostring(got ~= nil)") == "true"; });
    EXPECT_TRUE(ShaderManager::Instance().FindShaderWithoutDefault("Old"));
    publish(files);
    // The test's own clock moves on, so the next attempt falls due without real waiting.
    seconds += 8;
    frames_until([] { return ShaderManager::Instance().FindShaderWithoutDefault("A"); });
    for (const char* name : {"A", "old"}) engine::Bundle::find(name)->unload(true);
    // The clock reads a local variable of this test, so it must be taken away before that variable
    // ends.
    engine::Time::set_clock({});
}

}  // namespace
}  // namespace client
