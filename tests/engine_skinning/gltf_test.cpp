/*
 * Checks the glTF reader and writer on the lettered figure, on small documents built here and on
 * sample files installed on the machine. Files live in memory as a folder of names and bytes, and
 * read_from() lets the reader ask that folder for whatever the text refers to. Good input is
 * written as a binary file, read again and compared; damaged input must end in a ContentError,
 * often with a given text in its message.
 */
#include <gmock/gmock.h>

#include <cstring>

#include "engine/content/gltf/document.h"
#include "engine/graphics/meshes/gltf_mesh.h"
#include "engine/json_text.h"
#include "engine/object/field_type.h"
#include "engine/rotations.h"
#include "lettered_figure.h"
#include "tools/files.h"

using namespace engine;
using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

// A name that the folder lacks is answered with nullopt, and it is up to the reader to refuse it.
// The bytes of the file itself are a view into the folder, which has to live until the read is
// over; a temporary passed in the same expression does.
gltf::Document read_from(const tools::FolderFiles& folder, const std::string& file) {
    return gltf::read(bytes_of(folder.at(file)), [&](const std::string& name) {
        return folder.contains(name) ? std::optional(folder.at(name)) : std::nullopt;
    });
}

TEST(Gltf, WhatIsWrittenReadsBackTheSame) {
    const gltf::Document first = read_from(lettered_figure(), "figure.gltf");
    // No lookup for other files is passed here, so the binary file must carry the figure's numbers
    // and its picture within itself.
    const gltf::Document again = gltf::read(gltf::write_glb(first));
    EXPECT_EQ(again.path_of(3), "Hip/Arm/Badge");
    // The text has Arm at x = 0.5; reading mirrors x, so it comes out as -0.5.
    EXPECT_EQ(again.nodes[1].position, Vector3(-0.5f, 0.5f, 0));
    EXPECT_EQ(again.skins[0].bind_poses, first.skins[0].bind_poses);
    EXPECT_EQ(again.shapes[0].mesh.positions, first.shapes[0].mesh.positions);
    EXPECT_EQ(again.shapes[0].mesh.bone_weights, first.shapes[0].mesh.bone_weights);
    EXPECT_EQ(again.shapes[1].mesh.triangles, first.shapes[1].mesh.triangles);
    EXPECT_EQ(again.clips[0].channels[0].values, first.clips[0].channels[0].values);
    EXPECT_EQ(again.pictures[0].file, first.pictures[0].file);
    EXPECT_EQ(again.surfaces[1].color, (Color{1, 0, 0, 1}));
}

// The mesh takes its nodes' turn and scale but not their position: the 5 of "flag" shows up
// nowhere. Point (1, 0, 0) is scaled to (-3, 0, 0) and turned by 90 degrees to (0, 0, 3). Point
// (0, 1, 0) is doubled by the parent and lies on the axis of the turn. The single negative scale
// mirrors the mesh, so the triangle's corners change order to keep its front in front.
TEST(Gltf, AMeshAloneStandsAsItsNodeDoes) {
    MeshData flag;
    flag.positions = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    flag.normals = {{0, 0, -1}, {0, 0, -1}, {0, 0, -1}};
    flag.triangles = {{0, 1, 2}};
    gltf::Document document;
    document.shapes = {{"flag", flag, {-1}}};
    document.nodes = {{.name = "turned", .rotation = rotation_around(kUp, 90), .scale = {1, 2, 1}},
                      {.name = "flag", .parent = 0, .position = {5, 0, 0}, .scale = {-3, 1, 1}}};
    document.nodes[1].shape = 0;
    const MeshData mesh = GltfMeshKind::read(gltf::write_glb(document));
    EXPECT_LT(glm::distance(mesh.positions[1], Vector3(0, 2, 0)), 1e-5f);
    EXPECT_LT(glm::distance(mesh.positions[2], Vector3(0, 0, 3)), 1e-5f);
    EXPECT_LT(glm::distance(mesh.normals[0], Vector3(-1, 0, 0)), 1e-5f);
    EXPECT_EQ(mesh.triangles[0], (std::vector<std::int32_t>{0, 2, 1})) << "mirrored";
}

TEST(Gltf, WhatTheLibraryLetsThroughIsRefused) {
    // Several values sit right at a limit. Accessor 0 needs 96 of its view's 328 bytes, so offset
    // 232 would still fit and 233 doesn't. Its huge count is 2^62 + 1, which times 12 bytes wraps
    // round to 12 in 64 bits and would seem to fit. View 1 at 329 ends at 405 of 404 bytes. Moved
    // to 32, the indices read weights of 255 as corners; moved to 160, the times read 1, 0 from a
    // matrix.
    const struct {
        const char *where, *value, *why;
    } cases[]{
        {"/nodes/3/children", "[0]", "circle"},
        {"/nodes/2/children", "[1]", "two parents"},
        {"/nodes/0/children", "[4]", "out of range"},
        {"/nodes/2/mesh", "2", "out of range"},
        {"/nodes/2/skin", "-7", "out of range"},
        {"/nodes/1/translation", "[1, 2]", "wrong length"},
        {"/nodes/1/translation", "[1, 2, 1e99]", "finite"},
        {"/skins/0/joints", "[0]", "its skin lacks"},
        {"/skins/0/joints", "[0, 9]", "out of range"},
        {"/skins/0/joints", "[0, 1, 2]", "lacks bind poses"},
        {"/accessors/0/count", "4611686018427387905", "outside its view"},
        {"/accessors/0/byteOffset", "233", "outside its view"},
        {"/accessors/0/type", R"("VEC2")", "wrong type"},
        {"/accessors/1/count", "7", "differ in length"},
        {"/accessors/4/byteOffset", "32", "corner is out of range"},
        {"/accessors/6/count", "1", "differ in number"},
        {"/accessors/6/byteOffset", "160", "times of a clip fall"},
        {"/bufferViews/1/byteOffset", "329", "outside its buffer"},
        {"/bufferViews/1/byteOffset", "18446744073709551615", "out of range"},
        {"/buffers/0/uri", R"("/etc/passwd")", "not found"},
        {"/meshes/0/primitives/0/material", "2", "out of range"},
        {"/textures/0/source", "1", "out of range"},
        {"/animations/0/channels/0/sampler", "1", "out of range"},
        {"/animations/0/channels/0/target/node", "4", "out of range"},
        {"/extensionsRequired", R"(["KHR_packed", "EXT_texture_webp"])",
         "KHR_packed: export it without that, and EXT_texture_webp: export it with PNG"},
    };
    // Each round damages a fresh copy of the text in one place. Assigning through a JSON pointer
    // also adds members that the figure lacks, such as the children of node 3.
    for (const auto& wrong : cases) {
        nlohmann::json text = lettered_figure_text();
        text[nlohmann::json::json_pointer(wrong.where)] = nlohmann::json::parse(wrong.value);
        EXPECT_THAT([&] { read_from(lettered_figure(text), "figure.gltf"); },
                    ThrowsMessage<ContentError>(HasSubstr(wrong.why)))
            << wrong.where << " = " << wrong.value;
    }
    // A hundred thousand nested lists could use up the stack of a reader that calls itself for
    // each level; it must end in an ordinary error.
    const std::string deep = R"({"asset": {"version": "2.0"}, "extras": )" +
                             std::string(100'000, '[') + std::string(100'000, ']') + "}";
    EXPECT_THROW(gltf::read(bytes_of(deep)), ContentError);
}

TEST(Gltf, ABinaryFileThatIsCutShortIsRefused) {
    const auto whole = gltf::write_glb(read_from(lettered_figure(), "figure.gltf"));
    for (const std::size_t missing : {1u, 4u, 8u, 500u}) {
        std::vector<std::uint8_t> file(whole.begin(), whole.end() - long(missing));
        const auto length = std::uint32_t(file.size());  // its head agrees, its last chunk doesn't
        // Bytes 8 to 11 of a binary glTF file hold its whole length. Correcting them makes sure
        // that the cut is noticed in the chunks and not by this number.
        std::memcpy(&file[8], &length, 4);
        EXPECT_THROW(gltf::read(file), ContentError) << missing;
    }
}

// Splits a binary file into text and buffer, then lists its one mesh 10,000 times. At 12 bytes for
// each of 30,000 points, 360 kB of positions would grow to 3.6 GB if they were read anew for each
// mesh.
TEST(Gltf, ASmallFileCantAskForGigabytes) {
    gltf::Document document;
    document.shapes.resize(1);
    document.shapes[0].mesh.positions.resize(30'000, Vector3(0));
    document.shapes[0].mesh.triangles.assign(1, {0, 1, 2});
    const auto file = gltf::write_glb(document);
    std::uint32_t length = 0;
    // The JSON chunk's length stands after the 12 bytes of the file's head, and its text starts at
    // 20. The next chunk has 8 bytes of its own head, so the buffer starts at 28 + length.
    std::memcpy(&length, &file[12], 4);
    auto text = parse_json<nlohmann::json>(std::span(file).subspan(20, length));
    text["buffers"][0]["uri"] = "rest";
    text["meshes"] = nlohmann::json(10'000, text["meshes"][0]);
    const tools::FolderFiles folder{{"a.gltf", text.dump()},
                                    {"rest", {file.begin() + 28 + length, file.end()}}};
    EXPECT_THAT([&] { read_from(folder, "a.gltf"); },
                ThrowsMessage<ContentError>(HasSubstr("over and over")));
}

TEST(Gltf, FilesOfOthersAreReadOrRefused) {
    const std::filesystem::path root = "/usr/share/assimp/models/glTF2";
    std::map<std::string, bool> was_read;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
        const std::filesystem::path& path = entry.path();
        if (path.extension() != ".gltf" && path.extension() != ".glb") continue;
        // Starts as false and stays so when the reader refuses the file. An exception other than
        // ContentError leaves the loop and fails the test.
        bool& read = was_read[path.lexically_relative(root)];
        try {
            read_from(tools::read_folder(path.parent_path()), path.filename());
            read = true;
        } catch (const ContentError&) {
        }
    }
    for (const char* good : {"simple_skin/simple_skin.gltf", "BoxTextured-glTF/BoxTextured.gltf",
                             "BoxTextured-glTF-Embedded/BoxTextured.gltf",
                             "2CylinderEngine-glTF-Binary/2CylinderEngine.glb"}) {
        // at() throws for a sample that was not met, so a missing file fails the test instead of
        // passing unnoticed.
        EXPECT_TRUE(was_read.at(good)) << good;
    }
    for (const char* bad : {"IndexOutOfRange/IndexOutOfRange.gltf", "MissingBin/BoxTextured.gltf",
                            "RecursiveNodes/RecursiveNodes.gltf",
                            "BoxWithInfinites-glTF-Binary/BoxWithInfinites.glb"}) {
        EXPECT_FALSE(was_read.at(bad)) << bad;
    }
}

}  // namespace
