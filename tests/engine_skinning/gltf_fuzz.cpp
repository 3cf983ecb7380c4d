// Reads damaged glTF files, binary or not, and uses what comes of them as a mesh and its parts.

#include "engine/graphics/meshes/combine.h"
#include "engine/graphics/meshes/gltf_mesh.h"

using namespace engine;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    try {
        MeshData data = GltfMeshKind::read({bytes, size});
        Mesh* mesh = GltfMeshKind::make(data);
        const CombineEntry entries[]{{mesh, 0}, {mesh, 1}};
        destroy(combine(entries, Combined::kOneSubMesh));
        destroy(mesh);
    } catch (const ContentError&) {
    }
    Objects::end_frame();
    return 0;
}
