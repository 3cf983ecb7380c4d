// `Program`: one pass compiled for one kind of draw, and the values that it holds.
#pragma once

#include <vector>

#include "engine/graphics/commands/draw_call.h"
#include "engine/graphics/gles/device_resource.h"

namespace engine::gles {

struct Uniform {
    int property;
    GLint location;
    GLenum type;
    GLint size;                   // more than one for arrays
    int unit = -1;                // of a texture
    PlainTexture plain{};         // in its place
    Vector4 initial{0};           // while nobody has a value
    std::uint64_t stamp = ~0ull;  // of the value that the program holds; none was given yet
};

// Where the vertex stage finds its inputs, beyond a mesh's first six channels.
inline constexpr GLuint kInstancePlace = 6;  // and the next three
inline constexpr GLuint kBoneIndices = 10, kBoneWeights = 11;
inline constexpr GLuint kInstanceVectors = 12;  // and the next three

// What a pass is compiled for.
struct ProgramKey {
    std::uint64_t keywords = 0;
    int bones_per_vertex = 0;  // 0: not skinned
    bool instanced = false, silhouette = false;
    bool operator==(const ProgramKey&) const = default;
};

class Program {
public:
    // Logs what is wrong, and draws nothing then.
    Program(const ShaderPass& pass, const Shader& shader, const ProgramKey& key);

    GLuint name() const { return handle_.get(); }
    GLint place() const { return place_; }  // of the object's matrix
    std::vector<Uniform>& uniforms() { return uniforms_; }
    std::vector<Uniform>& textures() { return textures_; }

    // The tables that it was last given values from.
    struct Sources {
        std::uint64_t block, material, globals;
        const Material* whose;
        bool operator==(const Sources&) const = default;
    };
    Sources sources{};

private:
    ProgramHandle handle_;
    GLint place_ = -1;
    std::vector<Uniform> uniforms_, textures_;
};

// All programs of one pass.
class PassPrograms : public DeviceResource {
public:
    static PassPrograms& of(ShaderPass& pass) { return in<PassPrograms>(pass.gpu); }

    // Builds it unless it is there.
    Program& find(const ShaderPass& pass, const Shader& shader, const ProgramKey& key);

private:
    struct Entry {
        ProgramKey key;
        std::unique_ptr<Program> program;
    };
    std::vector<Entry> entries_;
};

}  // namespace engine::gles
