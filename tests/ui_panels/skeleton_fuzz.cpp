// Reads any bytes as a skeleton, and plays all that it has.
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/skeleton/skeleton_file.h"

using namespace engine;

// A `ContentError` is the one accepted way to refuse the bytes; any other exception leaves the
// function and stops the run.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Skeleton* skeleton = nullptr;
    try {
        SkeletonKind::Data read = SkeletonKind::read({data, size});
        skeleton = SkeletonKind::make(read);
    } catch (const ContentError&) {
        return 0;
    }
    auto* const player = SceneObject::create()->add_component<SkeletonAnimation>();
    player->set_skeleton(skeleton);
    // At this speed a single frame runs far past the end of a short animation.
    player->speed = 1e4f;
    for (const SkeletonData::Animation& animation : skeleton->data().animations) {
        // The parity of the size chooses looping or not, so both ways get played.
        if (!player->Play(animation.name, size % 2 == 0)) std::abort();
        Frame::run();
    }
    destroy(&player->object());
    destroy(skeleton);
    Frame::run();
    return 0;
}
