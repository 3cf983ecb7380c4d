/*
 * Registers the skeleton's classes and, in a list of its own, the kind of asset they use.
 */
#include "engine/skeleton/classes.h"

#include "engine/content/asset_kind.h"
#include "engine/object/class_info.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/skeleton/skeleton_file.h"

namespace engine {

void add_skeleton_classes() {
    Classes::add<Skeleton, SkeletonAnimation, SkeletonRenderer>();
    AssetKinds::add<SkeletonKind>();
}

}  // namespace engine
