// `MaterialCopies`: the materials that a helper has made for the renderers below it.
//
// Those renderers may outlive the helper, and keep their looks. So a copy that is given up ends
// with the next frame only if nothing holds it any more; else it is an asset like any other.
#pragma once

#include <vector>

#include "ui/toolkit/ui_types.h"

namespace client {

class MaterialCopies {
public:
    void add(Material* copy);
    bool contains(const Ref<Material>& material) const;
    void end_unshown();  // those that nothing shows any more
    void give_up();

private:
    std::vector<Ref<Material>> copies_;
};

}  // namespace client
