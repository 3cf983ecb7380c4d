// For tests of what happens in the scene: frames that are long enough to count with.
#pragma once

#include "engine/application/time.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "tests/support/client_fixture.h"

namespace engine {

class SceneTest : public client::ClientTest {
protected:
    SceneTest() { step(0); }

    void step(double seconds = 0.125) { frame(seconds); }
};

}  // namespace engine
