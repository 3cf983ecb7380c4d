/*
 * Times cutting one decal out of a hilly mesh with its search tree, against trying each triangle
 * of the same mesh without one.
 */
#include <cstdlib>

#include "bench/ratio.h"
#include "tests/effects_shadow/hills.h"

namespace {

using namespace client;

const bench::Group decals([] {
    const auto tree = hills(400, 250)->data();
    const MeshTreeData flat = without_tree(*tree);
    const VMeshProjector* const projector = projector_on({31.3f, 0, -17.6f}, {80, 25, 0}, 4.5f);
    MeshTreeSearch search, plain;
    aim(search, *projector);
    aim(plain, *projector);
    bench::ratio(
        "a decal of about 200 triangles out of 200,000, to cutting them all", 0.02,
        [&] { search.Search(*tree); }, [&] { plain.Search(flat); });
    // Speed counts only if both searches find the same faces, and enough of them.
    if (faces_of(search).size() < 150 || faces_of(search) != faces_of(plain)) std::abort();
});

}  // namespace
