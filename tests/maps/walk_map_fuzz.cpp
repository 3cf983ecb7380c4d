// Any bytes as a walk map. What can be read has a byte for each cell.

#include <cstdlib>

#include "scene/load/walk_map.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    try {
        const client::WalkCells cells = client::WalkMapKind::read({data, size});
        if (std::ssize(cells.data) != std::int64_t(cells.width) * cells.height) std::abort();
        if (cells.at(cells.width - 1, cells.height - 1) != cells.data.back()) std::abort();
    } catch (const engine::ContentError&) {
    }
    return 0;
}
