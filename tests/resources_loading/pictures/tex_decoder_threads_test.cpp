/*
 * Runs the texture decoder on small WebP files made in memory and checks what its worker threads
 * hand back. Requests are queued under a key, StartMultiDecode releases that key with a priority,
 * and repeated OnUpdate calls bring in the answers. Each answer is noted in `told`, which the
 * tests compare or count. Start may come before or after the queueing, and some tests depend on
 * which.
 */
#include <gmock/gmock.h>

#include <thread>

#include "core/settings/common_const.h"
#include "resources/pictures/tex_decoder.h"
#include "tests/resources_loading/webp_file.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using engine::Color32;
using testing::ElementsAre;
using testing::IsEmpty;

class Decoder : public ClientTest {
protected:
    static TexDecoder& decoder() { return TexDecoder::Instance(); }

    // Queues one file without starting its key, so several can be gathered before
    // StartMultiDecode. The callback writes to this fixture's `told`.
    engine::Material* add(const std::string& key, const std::string& name, Bytes file,
                          TextureCategory category = TextureCategory::UITexture) {
        auto* material = engine::make<engine::Material>();
        material->set_name(name);
        decoder().AddMultiDecodeInfo(
            key, {.Tex_name = name,
                  .Jpg_buf = std::move(file),
                  .Mat = material,
                  .category = category,
                  .Callback = [this](const std::string& key, const auto& response) {
                      // An answer without pixels is a failure: "key:good" means decoded,
                      // "key:broken failed" means not.
                      told.push_back(key + ":" + response.Tex_name +
                                     (response.image.pixels ? "" : " failed"));
                  }});
        return material;
    }
    // `count` is the total since the test began, not a number of further answers. It has to be
    // reachable, since the loop ends on nothing else.
    void frames_until_told(std::size_t count) {
        while (told.size() < count) {
            const std::size_t before = told.size();
            decoder().OnUpdate();
            // One update may deliver at most one answer, which spreads the work of several
            // textures over several frames.
            EXPECT_LE(told.size(), before + 1);
            std::this_thread::yield();
        }
    }

    const Bytes small = webp_file(8, 8, Color32{1, 2, 3, 255});
    std::vector<std::string> told;
};

// A UI texture is named after its entry, "icon", while a scene texture takes the key, "icons", and
// is clamped. A material that already has a texture keeps it, yet its request is still answered,
// hence three answers.
TEST_F(Decoder, GivesMaterialsTheirTextures) {
    decoder().Start();
    decoder().SetDecodeTextureThreadCount(3);
    engine::Material* icon = add("icons", "icon", small);
    engine::Material* ground = add("icons", "ground", small, TextureCategory::SceneTexture);
    engine::Material* has_one = add("icons", "has_one", small);
    auto* own = engine::make<engine::Texture2D>(1, 1);
    has_one->set_main_texture(own);
    decoder().StartMultiDecode("icons", TexDecodePriority::UI);
    frames_until_told(3);
    ASSERT_TRUE(icon->main_texture());
    EXPECT_EQ(icon->main_texture()->name(), "icon");
    EXPECT_EQ(ground->main_texture()->name(), "icons");
    EXPECT_EQ(ground->main_texture()->wrap(), engine::WrapMode::kClamp);
    EXPECT_EQ(has_one->main_texture(), own);
}

TEST_F(Decoder, TakesTheMostUrgentKeyFirst) {
    add("model", "1", small);
    add("model", "2", small);
    add("window", "1", small);
    decoder().StartMultiDecode("model", TexDecodePriority::MODEL);
    decoder().StartMultiDecode("window", TexDecodePriority::UI);
    // Starting last means both keys are already waiting, so priority decides the order and not
    // timing: "window" overtakes "model" although it was released later.
    decoder().Start();
    frames_until_told(3);
    EXPECT_THAT(told, ElementsAre("window:1", "model:1", "model:2"));
}

TEST_F(Decoder, AnswersWhateverCannotBeDecoded) {
    decoder().Start();
    Bytes broken =
        webp_file(64, 64, [](int x, int y) { return Color32(x * 9, y * 7, x * y, 255); });
    // Half the file keeps the header but loses picture data. The varied pixels keep the file from
    // shrinking to almost nothing, so the cut really removes some.
    broken.resize(broken.size() / 2);
    engine::Material* material = add("key", "broken", broken);
    add("key", "none", {});
    // This file is intact, so its 2,000,000 pixels are the only reason to refuse it.
    add("key", "large", webp_file(2000, 1000, Color32{1, 2, 3, 255}));
    add("key", "text", Bytes(100, 7));
    add("key", "good", small);
    decoder().StartMultiDecode("key", TexDecodePriority::UI);
    frames_until_told(5);
    // Sorted because this test is about which answers arrive, not their order.
    std::ranges::sort(told);
    EXPECT_THAT(told, ElementsAre("key:broken failed", "key:good", "key:large failed",
                                  "key:none failed", "key:text failed"));
    EXPECT_EQ(material->main_texture(), nullptr);
}

// Effects are reported once per key, not per texture: three "fire" entries give one "fire". The
// callbacks from `add` leave nothing in `told` here, and the materials are gone before decoding
// starts.
TEST_F(Decoder, TellsEffectsOfTheirLastTexture) {
    decoder().Start();
    WebPConvert::effect_complete = [this](const TexDecoderResult& result) {
        told.push_back(result.KeyName);
    };
    // Nothing was queued under this key, yet its completion is still reported. Waiting for it
    // first fixes the order of the final list.
    decoder().StartMultiDecode("empty", TexDecodePriority::PARTICLE);
    frames_until_told(1);
    for (const std::string name : {"1", "2", "3"}) {
        engine::destroy_now(add("fire", name, small, TextureCategory::FxTexture));
    }
    decoder().StartMultiDecode("fire", TexDecodePriority::PARTICLE);
    frames_until_told(2);
    EXPECT_THAT(told, ElementsAre("empty", "fire"));
}

TEST_F(Decoder, IsSilentOnceItHasEnded) {
    add("key", "1", small);
    decoder().Start();
    decoder().StartMultiDecode("key", TexDecodePriority::UI);
    decoder().OnDestroy();
    // One request was queued, so twenty updates leave ample room for a late answer to show up.
    for (int i = 0; i < 20; ++i) decoder().OnUpdate();
    EXPECT_THAT(told, IsEmpty());
}

}  // namespace
}  // namespace client
