// Starts the client on this machine.
//
//     --headless=1         draws off screen
//     --width=, --height=  of the window or the picture
//     --frames=300         ends after that many
//     --screenshot=out.png writes the last of them

#include "app/host.h"
#include "app/options.h"
#include "engine/content/classes.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/classes.h"
#include "engine/scene/scene_object.h"

int main(int count, char** words) {
    const client::Options options(count, words);
    engine::add_content_classes();
    engine::add_graphics_classes();

    client::Host host({.title = "Client",
                       .width = options.number("width", 1280),
                       .height = options.number("height", 720),
                       .headless = options.number("headless", 0) != 0,
                       .frames = options.number("frames", 0),
                       .screenshot = options.text("screenshot")});

    engine::SceneObject* eye = engine::SceneObject::create("Main Camera");
    eye->set_tag("MainCamera");
    eye->add_component<engine::Camera>()->set_background({0.16f, 0.2f, 0.26f, 1});
    return host.run();
}
