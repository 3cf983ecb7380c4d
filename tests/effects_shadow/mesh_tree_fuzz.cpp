// Reads damaged trees of triangles; those that are taken are searched, built anew and searched
// again.

#include <cstdlib>
#include <nlohmann/json.hpp>

#include "effects/shadow/mesh_tree.h"
#include "effects/shadow/mesh_tree_search.h"
#include "engine/json_text.h"

using namespace client;
using namespace engine;

namespace {

// Whatever a record refers to is read as null, so an input can bring in no other objects.
struct Unreferenced : References {
    AnyRef read(const Json&, const ClassInfo&) const override { return nullptr; }
    void write(Json&, const AnyRef&) const override {}
};

// The box and the direction are fixed, so only the tree differs between inputs.
void search_in(const MeshTree& tree) {
    MeshTreeSearch search;
    search.m_clipPlanes = {{{kRight, 1}, {kForward, 1}, {-kUp, 9}}, {2, 2, 20}, 2, true};
    search.SetProjectionDir(-kUp, {0, 9, 0});
    tree.Search(search);
    for (const int index : search.triangles()) {
        // The cast turns a negative index such as -1 into a huge number, so one comparison catches
        // both ends.
        if (std::size_t(index) >= search.vertices().size()) std::abort();
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    MeshTree* const tree = make<MeshTree>();
    // The two caught exceptions are the expected refusals of a bad record; any other ends the run
    // as a finding. The tree is destroyed after the handlers, so refused inputs leave nothing
    // behind for the next one either.
    try {
        read_record(parse_json<Json>(std::span(bytes, size)), tree, tree->class_info(),
                    Unreferenced());
        search_in(*tree);
        tree->Build();
        search_in(*tree);
    } catch (const ContentError&) {
    } catch (const Json::exception&) {
    }
    destroy(tree);
    Objects::end_frame();
    return 0;
}
