// `CameraTwin`: has a camera stand where another one does and see as much, as it is about to draw.
//
//     CameraTwin twin{depth_camera};
//     twin.follow(main_camera);
//
// The twin isn't below the other's object: whoever copies that would get a second one, which drew
// into the same picture. Its layers, planes and target are its own. Main thread.
#pragma once

#include "engine/object/ref.h"

namespace engine {
class Camera;
}

namespace client {

class CameraTwin {
public:
    explicit CameraTwin(engine::Camera& twin);
    ~CameraTwin() { follow(nullptr); }
    CameraTwin(const CameraTwin&) = delete;
    CameraTwin& operator=(const CameraTwin&) = delete;

    void follow(engine::Camera* original);  // null: it stays

private:
    void take_over() const;

    engine::Ref<engine::Camera> twin_, original_;
    int before_cull_ = 0;  // the listener; 0 for none
};

}  // namespace client
