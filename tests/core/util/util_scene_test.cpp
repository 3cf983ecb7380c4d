/*
 * Checks that the reported orientation follows the shape of the picture when that contradicts the
 * orientation asked for.
 */
#include "core/util/util.h"
#include "engine/application/device.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using engine::Orientation, engine::Screen;

using UtilScene = ClientTest;

TEST_F(UtilScene, TellsTheOrientationThatThePictureHas) {
    constexpr struct {
        Orientation asked;
        int width, height, told;
    } kCases[] = {
        {Orientation::kLandscapeRight, 1280, 720, 4},
        {Orientation::kLandscapeRight, 720, 1280, 1},
        {Orientation::kPortraitUpsideDown, 720, 1280, 2},
        {Orientation::kPortraitUpsideDown, 1280, 720, 3},
        {Orientation::kPortrait, 720, 720, 1},
    };
    for (const auto& [asked, width, height, told] : kCases) {
        Screen::orientation = asked;
        Screen::set_size(width, height);
        EXPECT_EQ(Util::GetOrientationType(), told) << width << "x" << height;
    }
}

}  // namespace
}  // namespace client
