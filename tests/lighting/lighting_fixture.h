// Scenes as their authors write them, and what shaders then get.
#pragma once

#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/class_info.h"
#include "tests/support/stack_fixture.h"

namespace client {

// A global value, and what it should be.
struct Published {
    const char* name;
    Vector4 value;
    std::size_t row = 0;
};

class LightingTest : public StackTest {
public:
    // Brings the tree of an ".object.json" into the scene.
    static SceneObject* place(const std::string& object_json);
    // One object with one component: `fields` is the inside of its JSON.
    template <typename T>
    static T* place(const std::string& fields = "") {
        return place(R"({"components": [{"class": ")" + std::string(class_of<T>().name()) + '"' +
                     (fields.empty() ? "" : ", " + fields) + "}]}")
            ->template component<T>();
    }

    static void expect_near(Vector4 value, Vector4 wanted, std::string_view what);
    static void expect_globals(const std::vector<Published>& wanted);
    static bool keyword(const char* name) { return shader_globals().keywords.has(name); }

    // The sample's island in its own shaders, seen from the south, drawn from now on.
    SceneObject* show_island(int width = 320, int height = 180);
    static testing::AssertionResult shows(const std::string& picture);
};

}  // namespace client
