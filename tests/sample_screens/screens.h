// `Screens`: the real sample in the whole client, just after its loading screen and the login of
// "Noor", with a player's fingers and keys. The island stands still in the forenoon, and so do its
// figures until a test says `figures.still = false`; the herd isn't baked, since nothing is drawn
// at first. A logged error fails the test.
//
//     TEST_F(Screens, ItRains) {
//         open("Weather");                 // a button of the bar; waits until its screen shows
//         tap("Rain");                     // a label's text, or else an object's name
//         EXPECT_TRUE(shows("weather"));   // pictures/weather.png
//         photograph("rain");              // all that the player sees, to look at
//     }
//
// Places are in the root's units, from the middle of its 1600 x 900. Nothing is drawn until
// the first picture, and every frame from then on.
#pragma once

#include "engine/application/input.h"
#include "engine/math.h"
#include "tests/support/client_fixture.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class Screens : public ClientTest {
public:
    static constexpr int kWidth = 960, kHeight = 540;
    static constexpr const char* kPictures = "sample_screens/pictures";

    Screens();
    ~Screens() override;

    // ---- Finding ----

    static Lines texts();                            // of all active labels
    static Vector2 place_of(std::string_view what);  // an active label's text or object's name
    static Vector2 place_in_world(Vector3 point);

    // ---- Playing. A tap or a drag takes a second of the game's time ----

    void finger(engine::TouchPhase phase, Vector2 at);
    void drag(Vector2 from, Vector2 to);
    void tap(Vector2 at) { drag(at, at); }
    void tap(const char* what) { tap(place_of(what)); }
    void open(const char* button);
    void type(std::string_view text);
    void strike(engine::Key key);

    // ---- Pictures ----

    void start_drawing();  // the first picture does so too
    // Compares the open windows alone with a stored picture, without the world, the bar and the
    // hint: those change with every theme.
    testing::AssertionResult shows(const std::string& name);
    // Writes all of the screen to "<name>.png" in the tests' temporary folder.
    void photograph(const std::string& name);

private:
    std::vector<std::uint8_t> draw();

    bool drawing_ = false;
};

}  // namespace client
