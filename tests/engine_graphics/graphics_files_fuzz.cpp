// Reads damaged shaders, materials, meshes and pictures. The first byte says which: one of the
// letters below.

#include <nlohmann/json.hpp>

#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/cube_map.h"

using namespace engine;

namespace {

// Resolves each reference to nothing, so that linking runs without any other asset.
struct None : References {
    void write(Json& out, const AnyRef&) const override { out = nullptr; }
    AnyRef read(const Json&, const ClassInfo&) const override { return {}; }
};

template <typename Kind>
void load(std::span<const std::uint8_t> file) {
    // Destruction is asked for before linking, so an asset whose link throws is still given back.
    // It has to stay usable until Objects::end_frame. Kinds without a link step are only read and
    // made.
    auto data = Kind::read(file);
    auto* asset = Kind::make(data);
    destroy(asset);
    if constexpr (requires { &Kind::link; }) Kind::link(*asset, data, None());
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    if (size == 0) return 0;
    const std::span file(bytes + 1, size - 1);
    // ContentError is the proper answer to damaged input and is swallowed; anything else that is
    // thrown gets out and ends the run.
    try {
        switch (bytes[0]) {
            case 's':
                load<ShaderKind>(file);
                break;
            case 'm':
                load<MaterialKind>(file);
                break;
            case 't':
                load<MeshKind>(file);
                break;
            case 'p':
                load<PngKind>(file);
                break;
            case 'c':
                load<CubeMapKind>(file);
                break;
            default:
                break;
        }
    } catch (const ContentError&) {
    }
    // Also reached after an error, so assets do not pile up over many inputs.
    Objects::end_frame();
    return 0;
}
