// `ShowMapInfoHelper`: for developers, the walk map in colours: blocked cells red, roads green,
// shadow yellow, flight magenta, water blue and safe ones cyan.
//
//     ShowMapInfoHelper::ShowInfo();         // from the next frame on
//
// It lies flat below the lasting object "mapInfoRoot", 10 above `CommonConst::TerrainHeight`, and
// is made anew from the present walk map whenever it is shown.
#pragma once

#include <array>

#include "engine/graphics/meshes/renderer.h"
#include "engine/reset.h"

namespace client {

class ShowMapInfoHelper : public engine::Component {
public:
    static void CreateInstance();
    static ShowMapInfoHelper* GetInstance();  // one that content has placed goes first

    static void ShowInfo();
    static void HideInfo();
    static void DestroyObject();
    static void SetMeshSize(float width, float height);  // of a cell

    bool showMapInfo = false;
    float alpha = 0.5f;
    std::array<engine::Color, 6> colors{
        {{1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 1}, {0, 0, 1}, {0, 1, 1}}};

    void awake() override;
    void update() override;
    void end() override;

    static void describe(engine::Describe<ShowMapInfoHelper>& c);

private:
    void paint() const;
    void CreateAllMeshForMap();
    void destroy_meshes();

    static inline engine::Ref<engine::SceneObject> mapInfoRoot, componentParentObject;
    static inline float meshWidth = 1, meshHeight = 1;
    static const engine::Reset reset_;

    bool curShowState = false;
    engine::Ref<engine::SceneObject> mapInfoSceneRoot;
    std::array<engine::Ref<engine::Material>, 6> materials_;
};

}  // namespace client
