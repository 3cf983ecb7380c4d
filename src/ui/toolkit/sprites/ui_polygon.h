// Convex polygons as widgets, in the widget's colour. One of four corners can also show a sprite:
// its corners are then the sprite's bottom left, top left, top right and bottom right.
//
//     UIPolygon2* shape = UIPolygon2::Create("skills", parent, corners);
//     shape->SetRes("hud", "glass");
//
// `UIPolygon` draws a mesh of its own, which its panel hides but doesn't clip; a quad of one unit
// holds its place in the panel's order. `UIPolygon2` is drawn by the panel like any other widget.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/lua/values.h"
#include "ui/toolkit/ui_widget.h"

namespace engine {
class Mesh;
class MeshRenderer;
}  // namespace engine

namespace client {

class UIAtlas;

// What the two have in common.
class PolygonWidget : public UIWidget {
public:
    engine::LuaFunction ResLoadCallback;  // the atlas has come

    void SetRes(std::string atlasName, std::string spriteName);

    WidgetType widgetType() const override { return WidgetType::Polygon; }
    Material* material() override;  // its renderer's own
    void ReChangeAlpha() override { Invalidate(true); }
    void FetchAnew() override;

    void awake() override;
    void enable() override;
    void disable() override;

protected:
    PolygonWidget() = default;

    void OnStart() override;
    void OnUpdate() override;
    void OnRelease() override;

    // Its corners, texture coordinates or colour have changed.
    virtual void shape_changed() {}
    Color tint() const { return {mColor.r, mColor.g, mColor.b, finalAlpha}; }

    template <typename Polygon>
    static Polygon* create(std::string_view name, SceneObject* parent,
                           const std::vector<Vector2>& corners);
    template <typename Polygon>
    static void describe_polygon(engine::Describe<Polygon>& c);

    Ref<engine::Mesh> mesh;
    std::vector<Vector3> vertex;
    std::vector<Vector2> uv;

private:
    void set_corners(const std::vector<Vector2>& corners);
    void make_renderer();
    void take_material(Material* material);
    void show_renderer();
    void InitAtlas();
    void fetch_atlas(voidDelegate loaded);
    void InitAfterLoadAtlas();

    Ref<engine::MeshRenderer> render;
    Ref<Material> own_material_;
    Ref<UIAtlas> atlas;
    std::string mAtlasName, spriteName;
    bool mDirty = false;          // the sprite is to be fetched
    bool awaits_sprite_ = false;  // and the renderer hidden meanwhile
};

class UIPolygon : public PolygonWidget {
public:
    // Null with fewer than three corners. The widget reaches as far to each side as the farthest.
    static UIPolygon* Create(std::string_view name, SceneObject* parent,
                             const std::vector<Vector2>& corners);

    static void describe(engine::Describe<UIPolygon>& c);

protected:
    void shape_changed() override;
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;
};

class UIPolygon2 : public PolygonWidget {
public:
    static UIPolygon2* Create(std::string_view name, SceneObject* parent,
                              const std::vector<Vector2>& corners);

    static void describe(engine::Describe<UIPolygon2>& c);

protected:
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;
};

}  // namespace client
