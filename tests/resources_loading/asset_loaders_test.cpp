/*
 * Checks the loaders that turn bundles and files into textures, materials and scene objects, both
 * directly and from scripts. Each test writes its bundles or pictures first and then asks for them
 * by name. What the tests look at is which results are shared between calls and which are new, how
 * long a bundle stays open, and what is reported when something is missing. The last test runs the
 * asynchronous loader from Lua and follows the order in which its callback gets the textures.
 */
#include "engine/graphics/textures/cube_map.h"
#include "resources/loading/async_res_loader.h"
#include "resources/loading/sync_res_loader.h"
#include "tests/resources_loading/loading_fixture.h"
#include "tests/resources_loading/script_calls.h"
#include "tests/resources_loading/webp_file.h"

namespace client {
namespace {

using engine::Color;
using engine::Texture2D;

class AssetLoaders : public LoadingTest {
protected:
    // The text of a PNG file of one pixel.
    static std::string picture(Color color) {
        // The texture is needed only for encoding and is destroyed here, so that it doesn't stay
        // among the engine's objects.
        auto* texture = engine::make<Texture2D>(1, 1);
        texture->set_pixel(0, 0, color);
        const auto png = texture->to_png();
        engine::destroy_now(texture);
        return std::string(as_text(png));
    }
};

TEST_F(AssetLoaders, ShareTexturesAndMaterialsByName) {
    bundle("a.kessab", {{"a.png", picture({1, 0, 0, 1})}});
    engine::Texture* texture = SyncResLoader::LoadTextureFromBundle("a.kessab");
    ASSERT_TRUE(texture);
    // With the files gone, the second load can succeed only by handing out the texture that is
    // already there.
    std::filesystem::remove_all(writable + "/assetbundle");
    EXPECT_EQ(SyncResLoader::LoadTextureFromBundle("a.kessab"), texture);
    // The kept texture is no cube map, so asking for it as one gives null and not an object of the
    // wrong type.
    EXPECT_EQ(SyncResLoader::LoadCubemapFromBundle("a.kessab"), nullptr);

    bundle("m.kessab", {{"m.material.json", R"({"queue": 3007})"}});
    engine::Material* material = SyncResLoader::LoadMaterialFromBundle("m.kessab", false);
    EXPECT_EQ(SyncResLoader::LoadMaterialFromBundle("m.kessab", false), material);
    // The last argument asks for a copy: each such call gives a new material with the same
    // settings, which the caller may change without touching the shared one.
    engine::Material* copy = SyncResLoader::LoadMaterialFromBundle("m.kessab", true);
    EXPECT_NE(copy, material);
    EXPECT_NE(copy, SyncResLoader::LoadMaterialFromBundle("m.kessab", true));
    EXPECT_EQ(copy->queue(), 3007);
}

TEST_F(AssetLoaders, CloseTheirBundlesAfterSomeFrames) {
    bundle("o.kessab", {{"o.object.json", R"({"name": "lamp"})"}});
    bool missing = true;
    // The reference becomes empty when the bundle is destroyed, which is how the test sees it
    // close.
    engine::Ref<engine::Bundle> own = SyncResLoader::LoadBundle("o.kessab", missing);
    EXPECT_FALSE(missing);
    engine::SceneObject* lamp = SyncResLoader::LoadSceneObjectFromBundle("o.kessab");
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->name(), "lamp");
    // The bundle is still open after seven frames and gone after the eighth.
    Util::DelayToUnload(own.get());
    frames(7);
    EXPECT_TRUE(own);
    frames(1);
    EXPECT_FALSE(own);
    // An object that was loaded outlives the bundle it came from and can still be copied.
    EXPECT_EQ(copy(lamp)->name(), "lamp(Clone)");
}

// The package gets a picture one pixel wide and the writable folder one of two pixels. In the
// second round both files exist, and a width of 2 shows that the writable one is preferred.
TEST_F(AssetLoaders, TakeABundleByItsPlaceInThePackageOrTheWritableFolder) {
    // Gives 0 when nothing could be loaded, as before the first file is written.
    const auto width = [] {
        const std::string place = Util::GetReadablePathForLoadFromFile("a.kessab");
        const engine::Texture* picture = Util::LoadTextureFromBundle(place, "picture");
        return picture ? picture->width() : 0;
    };
    EXPECT_EQ(width(), 0);
    for (const std::string& folder : {package, writable}) {
        const int pixels = folder == package ? 1 : 2;
        const Bytes webp = webp_file(pixels, 1, engine::Color32{1, 2, 3, 255});
        const auto bytes = tools::pack_bundle({{"picture.bytes", std::string(as_text(webp))}});
        make_file(folder + "/a.kessab", as_text(bytes));
        EXPECT_EQ(width(), pixels);
    }
}

// A null bundle has two meanings, and the flag tells them apart: the server lists "new.kessab", so
// it can be fetched, while "none.kessab" is known nowhere. The flag is set back to false by the
// second call and needn't be cleared by the caller.
TEST_F(AssetLoaders, SayWhatIsMissing) {
    CommonProxy::bPlayResDownload = true;
    server_has({{Util::GetAssetPath("new.kessab"), {2}}});
    bool needs_download = false;
    EXPECT_EQ(SyncResLoader::LoadBundle("new.kessab", needs_download), nullptr);
    EXPECT_TRUE(needs_download);
    EXPECT_EQ(SyncResLoader::LoadBundle("none.kessab", needs_download), nullptr);
    EXPECT_FALSE(needs_download);
    EXPECT_EQ(SyncResLoader::LoadTextureFromBundle("none.kessab"), nullptr);
    EXPECT_TRUE(has_logged("SyncResLoader: LoadTextureFromBundle Failed. filePath = none.kessab"));
}

TEST_F(AssetLoaders, MakeTexturesOfFilesAndRawBytes) {
    // LoadTexture() looks for "a.png" under /misc, where this file is placed and recorded.
    make_file(writable + "/misc/a.png", picture({0, 1, 0, 1}));
    service().UpdateRes("/misc/a.png", 1, "");
    make_file(writable + "/misc/text.png", "no picture");
    service().UpdateRes("/misc/text.png", 1, "");
    EXPECT_TRUE(SyncResLoader::LoadTexture("a.png"));
    // Textures of this kind are shared by name, while LoadTextureFromPng() below makes a new one
    // at each call, which its caller has to look after.
    EXPECT_EQ(SyncResLoader::LoadTexture("a.png"), SyncResLoader::LoadTexture("a.png"));
    EXPECT_EQ(SyncResLoader::LoadTexture("text.png"), nullptr);
    EXPECT_TRUE(has_logged("SyncResLoader: Load Texture Failed. filePath = /misc/text.png"));

    make_file(package + "/b.png", picture({0, 0, 1, 1}));
    EXPECT_NE(SyncResLoader::LoadTextureFromPng("b.png"),
              SyncResLoader::LoadTextureFromPng("b.png"));

    // The 24 bytes fit a picture of 3 by 2 pixels at 4 bytes each. One of 3 by 3 would need 36, so
    // it is refused before anything is read past the end.
    bundle("raw.kessab", {{"raw.bytes", std::string(4 * 3 * 2, '\1')}});
    const auto format = engine::TextureFormat::kRgba32;
    EXPECT_EQ(SyncResLoader::LoadTextureFromBytes("raw.kessab", 3, 3, format), nullptr);
    EXPECT_TRUE(has_logged("LoadTextureFromBytes Failed 1"));
    engine::Texture* raw = SyncResLoader::LoadTextureFromBytes("raw.kessab", 3, 2, format);
    ASSERT_TRUE(raw);
    EXPECT_EQ(raw->width(), 3);
}

// The textures come as separate arguments in the order in which they were asked for, not in that
// of their arrival: "t/b.kessab" is loaded first, and yet the next call gives a, b, c.
TEST_F(AssetLoaders, GiveScriptsTexturesInTheOrderOfTheirNames) {
    ScriptCalls scripts = ScriptCalls::knowing<AsyncResLoader, Texture2D, engine::Texture>();
    for (const std::string name : {"a", "b", "c"}) {
        // The text beside the picture shows that the texture is found among other assets.
        bundle("t/" + name + ".kessab", {{"x.txt", ""}, {name + ".png", picture({1, 1, 1, 1})}});
    }
    SyncResLoader::LoadTextureFromBytes("none.kessab", 1, 1, engine::TextureFormat::kRgba32);
    scripts.run(R"(
        calls = ''
        local function note(...)
            for i = 1, select('#', ...) do
                calls = calls .. tostring((select(i, ...) or {name = 'nil'}).name)
            end
            calls = calls .. ';'
        end
        AsyncResLoader.AsyncLoadCommTexFromLua({'t/b.kessab'}, note)
        function more()
            AsyncResLoader.AsyncLoadCommTexFromLua({'t/a.kessab', 't/b.kessab', 't/c.kessab'}, note)
        end
        function again()
            AsyncResLoader.AsyncLoadCommTexFromLua({'t/c.kessab', 't/a.kessab'}, note)
        end
        function wrong()
            AsyncResLoader.AsyncLoadCommTex({'t/c.kessab'}, note, note, nil)
            AsyncResLoader.AsyncLoadCommTex({'t/c.kessab'}, nil, nil, nil)
        end)");
    // The callback comes in a later frame, as the bundle has to be opened first.
    frames_until([&] { return scripts.value("calls") == "b;"; });
    scripts.run("more()");
    frames_until([&] { return scripts.value("calls") == "b;abc;"; });
    scripts.run("again()");
    // No frame passes here: when all textures are already there, the callback is made within the
    // call.
    EXPECT_EQ(scripts.value("calls"), "b;abc;ca;");
    scripts.run("wrong()");
    EXPECT_TRUE(has_logged("Error callback is null"));
    // The frames give a late callback the time to show up; neither of the wrong calls may lead to
    // one.
    frames(5);
    EXPECT_EQ(scripts.value("calls"), "b;abc;ca;");
}

}  // namespace
}  // namespace client
