// For tests of what happens in the scene: a clock that `step` sets forward, and a clean end.
#pragma once

#include <gtest/gtest.h>

#include "engine/application/time.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace engine {

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        Time::set_clock([this] { return clock_; });
        Frame::run();
    }
    ~SceneTest() override {
        Scene::clear();
        Objects::end_frame();
        EXPECT_EQ(Objects::alive(), before_);
        Time::set_clock({});
        Time::set_scale(1);
    }

    void step(double seconds = 0.125) {
        clock_ += seconds;
        Frame::run();
    }

private:
    double clock_ = 0;
    std::size_t before_ = Objects::alive();
};

}  // namespace engine
