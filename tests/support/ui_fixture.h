// `UiTest`: a client with a UI root as the game has it, at (-2000, -2000, 0), the sample's shaders,
// and frames that step the tweens and run the panels' pass. One unit is one pixel, and (0, 0) is
// the middle of the screen, which is 1280 x 720 until `draw` says otherwise.
//
//     using Labels = UiTest;
//     TEST_F(Labels, Show) {
//         draw(320, 200);
//         add<UILabel>()->set_text("hello");
//         frame();
//         EXPECT_TRUE(shows("hello"));        // tests/ui/pictures/hello.png
//     }
#pragma once

#include "tests/support/client_fixture.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

class UiTest : public ClientTest {
public:
    UiTest();

    Ref<UIPanel> root;
    Ref<Camera> camera;

    // A new child with that component; of the root, unless a parent is given.
    template <typename T>
    T* add(const engine::Component* parent = nullptr, Vector2 position = {0, 0}) {
        T* const made = WDGTTools::AddChild<T>(&(parent ? parent : root.get())->object());
        made->transform().set_local_position({position, 0});
        return made;
    }

    // A new one with "Unlit/Transparent Colored".
    static Material* new_material(Texture* texture = nullptr);

    // From now on frames are drawn, over a dark blue.
    void draw(int width, int height);
    // Whether the last frame looks like the stored picture; `picture.h` says how to store one.
    static testing::AssertionResult shows(const std::string& name,
                                          const char* folder = "ui/pictures");
    static Color32 pixel(int x, int y);  // of the last frame, from the screen's middle
};

}  // namespace client
