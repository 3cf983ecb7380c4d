#include "net/http/upload_file.h"

#include <filesystem>

#include "core/files/files.h"
#include "engine/graphics/textures/image_file.h"
#include "tests/net/http/http_fixture.h"

namespace client {
namespace {

using testing::HasSubstr;

struct Pictures : HttpTest {
    struct Heard {
        bool success;
        std::optional<std::string> text;
    };
    std::vector<Heard> heard;
    UploadFile pictures;

    UploadFile::CallBack hear() {
        return [this](bool success, std::optional<std::string_view> text) {
            heard.push_back({success, std::optional<std::string>(text)});
        };
    }
    Heard answer() {
        frames_until([&] { return !heard.empty(); });
        const Heard first = heard.front();
        heard.erase(heard.begin());
        return first;
    }
};

TEST_F(Pictures, AreKeptInTheFormatThatWasAskedFor) {
    const engine::Image image{2, 1, {{255, 0, 0, 255}, {255, 0, 0, 255}}};
    studio.answer("/head", {.body = std::string(as_text(engine::encode_png(image)))});
    pictures.SetParams("id", "7");
    pictures.StartDownLoadFile(studio.url("/head"), hear(), folder + "/new/head.jpg");
    const Heard first = answer();
    EXPECT_TRUE(first.success && !first.text);
    EXPECT_EQ(studio.requests().back().target, "/head?id=7");
    EXPECT_EQ(read_file(folder + "/new/head.jpg")[0], 0xff);

    pictures.StartDownLoadPngFile(studio.url("/head"), hear(), folder + "/head.png");
    EXPECT_TRUE(answer().success);
    EXPECT_EQ(engine::decode_image(read_file(folder + "/head.png"))->width, 2);
}

TEST_F(Pictures, ReportEveryFailureOnce) {
    studio.answer("/page", {.body = "<html>"});
    for (const char* path : {"/page", "/missing"}) {
        pictures.StartDownLoadFile(studio.url(path), hear(), folder + "/head.jpg");
        const Heard failure = answer();
        EXPECT_FALSE(failure.success);
        EXPECT_NE(failure.text.value_or(""), "");
        EXPECT_FALSE(file_exists(folder + "/head.jpg"));
    }
    pictures.StartUploadFile(studio.url("/upload"), folder + "/none", hear());
    EXPECT_FALSE(answer().success);
}

TEST_F(Pictures, AreUploadedAsAHeadEachWithItsOwnCallback) {
    std::filesystem::create_directories(folder);
    NewFile file(folder + "/any.png");
    file.write(as_bytes("bytes"));
    file.put_in_place();
    studio.answer("/slow", {.body = "slow", .delay = std::chrono::milliseconds(50)});
    studio.answer("/quick", {.body = "quick"});
    std::string slow, quick;
    pictures.StartUploadFile(studio.url("/slow"), folder + "/any.png",
                             [&](bool, auto text) { slow = *text; });
    pictures.StartUploadFile(studio.url("/quick"), folder + "/any.png",
                             [&](bool, auto text) { quick = *text; });
    std::filesystem::remove(folder + "/any.png");  // the next one may be written there
    frames_until([&] { return !slow.empty() && !quick.empty(); });
    EXPECT_EQ(slow, "slow");
    EXPECT_EQ(quick, "quick");
    EXPECT_THAT(
        studio.requests().back().body,
        HasSubstr("name=\"myFile\"; filename=\"head.jpg\"\r\nContent-Type: image/jpg\r\n\r\n"
                  "bytes\r\n"));
}

}  // namespace
}  // namespace client
