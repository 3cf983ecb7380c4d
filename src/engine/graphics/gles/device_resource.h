// `DeviceResource`: the base of what this back end keeps for a texture, a mesh or a shader pass. It
// belongs to the device that it was made for:
//
//     GpuMesh& own = DeviceResource::in<GpuMesh>(mesh.gpu());
#pragma once

#include <concepts>

#include "engine/graphics/gles/handle.h"
#include "engine/graphics/gpu_resource.h"

namespace engine::gles {

class DeviceResource : public GpuResource {
public:
    // What the slot has for the device in use; a new one when that is nothing yet.
    template <std::derived_from<DeviceResource> Kept>
    static Kept& in(GpuSlot& slot) {
        auto* kept = static_cast<Kept*>(slot.get());
        if (!kept || kept->device_ != current_device()) {
            slot = std::make_unique<Kept>();
            kept = static_cast<Kept*>(slot.get());
        }
        return *kept;
    }

private:
    const int device_ = current_device();
};

}  // namespace engine::gles
