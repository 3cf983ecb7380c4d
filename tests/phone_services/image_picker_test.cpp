/*
 * Drives the picture picker from Lua: choosing a photo by a setting or an outside program,
 * shrinking it to a JPEG, and loading one from a path or URL into a widget's texture. The fixture
 * writes a photo and leaves `picker` and `widget` as Lua globals, which the tests go on using and
 * replacing. Answers come through `listen` functions in later frames, so a test makes its call,
 * runs frames until something is heard or logged, and only then looks at the texture. A local HTTP
 * service supplies the delays and failures.
 */
#include "engine/graphics/textures/image_file.h"
#include "tests/phone_services/services_fixture.h"
#include "tools/studio_service/http_service.h"

namespace client {
namespace {

// Red below, blue above.
std::string picture(int width, int height) {
    engine::Image image{width, height, {}};
    // The second resize keeps the red pixels and fills only the added ones with blue: 8 by 4 gives
    // 16 red, then 16 blue.
    image.pixels.resize(width * height / 2, {255, 0, 0, 255});
    image.pixels.resize(width * height, {0, 0, 255, 255});
    return std::string(as_text(engine::encode_png(image)));
}

class Photos : public ServicesTest {
protected:
    Photos() {
        make_file(photo, picture(400, 300));
        lua("picker = ImagePicker.GetInstance() widget = "
            "UITexture.Create(GameUIManager.instance.uiRoot.object)");
    }
    // The client has to end here, while `studio` still exists; members are destroyed only after
    // this body.
    ~Photos() override { end_client(); }

    void load(const std::string& url) {
        lua("picker:ReadFileByWWWCallback('" + url + "', widget, listen('shown'))");
    }

    const std::string photo = folder + "/my #1 photo.png";
    service::HttpService studio;
};

TEST_F(Photos, APickedOneIsShrunkAndShown) {
    settle({{"PickedPhoto", photo}});
    lua("picker:OpenPhotoLibrary(listen('picked'))");
    // The script gets the path without `folder` in front, and passes it on in that form.
    EXPECT_EQ(wait_to_hear(), "picked true /my #1 photo.png");

    lua("picker:ResizeJpegImage('/my #1 photo.png', '/face.jpg', 64, 48, 90)");
    const std::string face = lua("picker:getTempPath()") + "/face.jpg";
    // A JPEG starts with the bytes FF D8, so the PNG was encoded anew and not merely copied.
    ASSERT_TRUE(content(face).starts_with("\xff\xd8"));
    const engine::Image small = engine::decode_image(as_bytes(content(face))).value();
    // JPEG loses some colour, so nearly full red and blue will do. Red first and blue last also
    // shows that the rows kept their order.
    EXPECT_GT(small.pixels.front().r, 240);
    EXPECT_GT(small.pixels.back().b, 240);

    load(face);
    EXPECT_EQ(wait_to_hear(), "shown");
    EXPECT_EQ(lua("widget.mainTexture.width, widget.mainTexture.height"), "64, 48");

    // In turn: a target that climbs out of the folder, a target without its leading slash, a width
    // of zero, and a source that doesn't exist. Each is refused with one log line.
    for (const char* refused : {"'/face.jpg', '/../out.jpg', 8, 8", "'/face.jpg', 'out.jpg', 8, 8",
                                "'/face.jpg', '/out.jpg', 0, 8", "'/none.jpg', '/out.jpg', 8, 8"}) {
        forget_log();
        lua(std::string("picker:ResizeJpegImage(") + refused + ", 90)");
        EXPECT_EQ(logged("ResizeJpegImage: "), 1) << refused;
    }
    EXPECT_FALSE(std::filesystem::exists(folder + "/out.jpg"));
}

TEST_F(Photos, ThePlayerChoosesOrDoesnt) {
    const auto pick = [this](const std::string& how = "OpenPhotoLibrary") {
        lua("picker:" + how + "(listen('picked'))");
        return wait_to_hear();
    };
    EXPECT_EQ(pick("OpenCamera"), "picked false ");
    EXPECT_EQ(pick(), "picked false ");  // headless
    open_window();
    player.looks = true;
    EXPECT_EQ(pick(), "picked false ");
    // PATH holds only this test's own folder, so zenity is missing until it is installed below,
    // whatever the machine has.
    EXPECT_EQ(logged("no program zenity"), 1);
    EXPECT_THAT(player.asked, testing::EndsWith("installed: zenity"));
    install_program("zenity", "exit 1");
    EXPECT_EQ(pick(), "picked false ");
    install_program("zenity", "echo '" + photo + "'");
    // A second request takes the place of the one still open, so only 'picked' may be heard.
    lua("picker:OpenPhotoLibrary(listen('replaced'))");
    EXPECT_EQ(pick(), "picked true /my #1 photo.png");

    install_program("zenity", "exec /bin/sleep 1000");  // and the game doesn't wait for it to end
    lua("picker:OpenPhotoLibrary(listen('never'))");
    frames(3);
}

TEST_F(Photos, OnlyThePickersOwnPictureIsDestroyed) {
    studio.answer("/face", {.body = picture(8, 4)});
    lua("shared = Engine.Texture2D.New(2, 2) widget.mainTexture = shared");
    load(studio.url("/face"));
    wait_to_hear();
    // The shared texture came from the script, so it must still be readable after the picker has
    // put its own 8 pixel wide one in its place.
    EXPECT_EQ(lua("first = widget.mainTexture return shared.width, first.width"), "2, 8");
    load("file://" + photo);
    wait_to_hear();
    EXPECT_EQ(lua("widget.mainTexture.width"), "400");
    // The picker made `first` itself and destroyed it on the next load; reading it is now a Lua
    // error.
    EXPECT_NE(lua_failure("return first.width"), "");
}

TEST_F(Photos, TheLaterOfTwoPicturesWins) {
    using namespace std::chrono_literals;
    studio.answer("/slow", {.body = picture(8, 4), .delay = 200ms});
    studio.answer("/slower", {.body = picture(8, 4), .delay = 400ms});
    load(studio.url("/slow"));
    load("file://" + photo);
    EXPECT_EQ(wait_to_hear(), "shown");
    // The new widget's picture takes 400 ms, so waiting for it outlasts the 200 ms answer. Had
    // that late answer still reached the first widget, its width would be 8 and not 400.
    lua("cell = widget widget = UITexture.Create(GameUIManager.instance.uiRoot.object)");
    load(studio.url("/slower"));
    EXPECT_EQ(wait_to_hear(), "shown");
    EXPECT_EQ(lua("cell.mainTexture.width"), "400");
}

// As by a list that is refreshed while its players' pictures are on their way.
TEST_F(Photos, AskingAgainReplacesNoEarlierRequestForTheSame) {
    studio.answer_in_turn(
        "/face",
        {{.body = picture(8, 4), .delay = std::chrono::milliseconds(200)}, {.status = 503}});
    load(studio.url("/face"));
    // The first request must have reached the service before the second call, so that it is surely
    // the one that gets the picture and not the 503.
    frames_until([this] { return !studio.requests("/face").empty(); });
    load(studio.url("/face"));
    EXPECT_EQ(wait_to_hear(), "shown");
}

TEST_F(Photos, AFailedLoadChangesNothingAndCallsNobody) {
    make_file(folder + "/text.png", "no picture");
    studio.answer("/text", {.body = "no picture"});
    EXPECT_EQ(lua("picker:ReadFileByPath('" + folder + "/text.png')"), "nil");
    // This file never ends, so the read has to give up instead of going on for more.
    EXPECT_EQ(lua("picker:ReadFileByPath('/dev/zero')"), "nil");
    lua("widget.mainTexture = picker:ReadFileByPath('" + photo + "')");
    for (const std::string& url : {folder + "/text.png", folder + "/none.png", studio.url("/text"),
                                   studio.url("/missing?token=secret")}) {
        forget_log();
        load(url);
        frames_until([] { return logged("use ReadFileByPath") == 1; });
        // The count is compared with a bool: one download error for a URL, none for a path.
        EXPECT_EQ(logged("DownLoadFile error"), url.starts_with("http"));
        EXPECT_EQ(logged("secret"), 0);
    }
    EXPECT_EQ(lua("widget.mainTexture.width"), "400");
    EXPECT_EQ(news(), "");
}

TEST_F(Photos, AWidgetMayEndWhileItWaits) {
    forget_log();
    load(photo);
    load(folder + "/none.png");
    // Both loads are still under way when their widget goes. The failing one leaves the log line
    // that is waited for below, and neither may call its function.
    lua("Engine.SceneObject.DestroyNow(widget.object)");
    lua("widget = UITexture.Create(GameUIManager.instance.uiRoot.object)");
    frames_until([] { return logged("use ReadFileByPath") == 1; });
    load(photo);
    EXPECT_EQ(wait_to_hear(), "shown");
    frames(5);
    EXPECT_EQ(news(), "");
}

}  // namespace
}  // namespace client
