// `CapabilityTest`: the base of tests that find out by drawing what a device can do. One puts up
// planes far from the world, has its own camera look down on them, once, and reads the picture.
// All of that is over, and gone, when `run` returns.
#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/component.h"

namespace engine {
class Camera;
class Material;
class Mesh;
class Texture2D;
enum class TextureFormat;
}  // namespace engine

namespace client {

class CapabilityTest : public engine::Component {
public:
    void after_render() override { evaluate(); }
    void end() override;
    static void describe(engine::Describe<CapabilityTest>& c);

protected:
    static constexpr int texWidth = 8, texHeight = 8;

    CapabilityTest() = default;

    // Makes a test of that class on an object of that name. What it throws passes through.
    static void run(const engine::ClassInfo& type, std::string_view object_name);

    virtual bool CreateTestPlane() = 0;  // false: nothing can be drawn
    virtual void evaluate() = 0;

    // Null without a shader of just that name, and in a game without the tests' layer.
    engine::Material* make_material(std::string_view shader_name);
    // So far below the first place for one.
    void add_plane(std::string_view name, engine::Mesh* mesh, engine::Material* material,
                   float lower = 0);
    const engine::Texture2D& read_picture(engine::TextureFormat format);

    // Has it end with the test.
    template <typename T>
    T* own(T* made) {
        made_.emplace_back(made);
        return made;
    }

private:
    engine::Camera* CreateCamera();

    std::vector<engine::Ref<engine::Object>> made_;
};

}  // namespace client
