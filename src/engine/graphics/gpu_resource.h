// What a back end keeps for one texture, mesh or shader pass. The object owns it, the back end
// makes it at the first use and keeps it up to date; it frees itself with the object.
#pragma once

#include <memory>

namespace engine {

class GpuResource {
public:
    virtual ~GpuResource() = default;
};

using GpuSlot = std::unique_ptr<GpuResource>;

}  // namespace engine
