/*
 * Draws polygons from a list of corners, either through a mesh and renderer of their own or as
 * quads in the panel's buffers. The shared base makes the mesh, renderer and material on awake,
 * and shape_changed passes the current corners, UVs and tint on to the mesh. A sprite is asked for
 * by SetRes, fetched through InitAtlas and applied in InitAfterLoadAtlas, with the renderer hidden
 * in between. The mesh and the material belong to the polygon, which destroys them in OnRelease.
 */
#include "ui/toolkit/sprites/ui_polygon.h"

#include "engine/color.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/sprite_fill.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {

// ---- What both do ----

template <typename Polygon>
Polygon* PolygonWidget::create(std::string_view name, SceneObject* parent,
                               const std::vector<Vector2>& corners) {
    if (corners.size() < 3) return nullptr;
    auto* const polygon = WDGTTools::AddChild<Polygon>(parent);
    polygon->set_name(name);
    polygon->set_corners(corners);
    return polygon;
}

// Appends the corners, so it relies on the list being empty, as it is in a polygon that create has
// just made. The size is twice the farthest reach from the origin: corners (-30, 10), (50, 0) and
// (0, -20) reach (50, 20) and give 100 by 40.
void PolygonWidget::set_corners(const std::vector<Vector2>& corners) {
    Vector2 reach(0);
    for (const Vector2 corner : corners) {
        vertex.emplace_back(corner, 0);
        reach = glm::max(reach, glm::abs(corner));
    }
    // One entry per corner: both kinds of polygon read the two lists side by side.
    uv.assign(vertex.size(), Vector2(0));
    set_width(WDGTMath::RoundToInt(2 * reach.x));
    set_height(WDGTMath::RoundToInt(2 * reach.y));
    // Before awake there is no mesh yet, and make_renderer fills it itself.
    if (mesh) shape_changed();
}

void PolygonWidget::awake() {
    UIWidget::awake();
    make_renderer();
}

// A copy of a polygon comes with a renderer, but needs a mesh and a material of its own.
void PolygonWidget::make_renderer() {
    if (mesh) return;
    mesh = engine::make<engine::Mesh>();
    WDGTTools::AddMissingComponent<engine::MeshFilter>(object())->set_mesh(mesh.get());
    render = WDGTTools::AddMissingComponent<engine::MeshRenderer>(object());
    take_material(engine::make<Material>(ResCommon::FindShader("V/Default")));
    // The corners are stored but the texture coordinates aren't, so a copy arrives with too few of
    // them.
    uv.resize(vertex.size());
    shape_changed();
    show_renderer();
    onDrawCallChanged = [this](UIDrawCall*) { show_renderer(); };
    // The renderer draws apart from the panel's draw call, so it takes over that call's queue and
    // sorting order to stay in its place among the widgets.
    set_onRender([this](Material* drawn_with) {
        if (!drawCall() || !render || !own_material_) return;
        own_material_->set_queue(drawCall()->renderQueue());
        render->set_sorting_order(drawCall()->sortingOrder());
        if (!atlas && drawn_with) drawn_with->set("_Color", tint());
    });
}

// Takes ownership of the material and destroys the one held before, so it must be given one made
// for this polygon and not a shared one. Null just drops the old one.
void PolygonWidget::take_material(Material* material) {
    engine::destroy(std::exchange(own_material_, material).get());
    if (render) render->set_shared_material(material);
}

Material* PolygonWidget::material() { return own_material_.get(); }

void PolygonWidget::show_renderer() {
    if (render) render->set_enabled(active() && drawCall() && !awaits_sprite_);
}

void PolygonWidget::enable() {
    UIWidget::enable();
    show_renderer();
}

void PolygonWidget::disable() {
    UIWidget::disable();
    show_renderer();
}

void PolygonWidget::OnRelease() {
    ResLoadCallback = nullptr;
    take_material(nullptr);
    engine::destroy(mesh.get());
}

// The names are kept for any polygon, but only one with four corners goes on to ask for the
// sprite. Its renderer stays hidden until InitAfterLoadAtlas has applied the sprite.
void PolygonWidget::SetRes(std::string atlasName, std::string spriteName) {
    mAtlasName = std::move(atlasName);
    this->spriteName = std::move(spriteName);
    if (vertex.size() != 4) return;
    mDirty = awaits_sprite_ = true;
    show_renderer();
    request_update();
}

void PolygonWidget::FetchAnew() {
    if (!atlas) SetRes(mAtlasName, spriteName);
}

// Serves a polygon that already has both names when it starts, such as a copy.
void PolygonWidget::OnStart() {
    if (!mAtlasName.empty() && !spriteName.empty()) InitAtlas();
}

// Here and not in the fill, which a polygon that has faded out doesn't get.
void PolygonWidget::OnUpdate() {
    // If the atlas is there at once, this runs ResLoadCallback, which may end the polygon; hence
    // the check after it.
    if (mDirty) InitAtlas();
    if (hasBeenDestroyed || !mesh || !own_material_) return;
    CalculateFinalAlpha();
    if (!atlas) own_material_->set("_Color", tint());
    shape_changed();
}

// Asks when SetRes has raised the flag or there is no atlas yet. When the atlas arrives later, the
// completion fetches a second time, without a completion of its own, and takes what is returned.
// It checks its reference first, as the polygon may have ended meanwhile.
void PolygonWidget::InitAtlas() {
    const bool renamed = std::exchange(mDirty, false);
    if (mAtlasName.empty() || (atlas && !renamed)) return;
    fetch_atlas([self = Ref(this)] {
        if (self) self->fetch_atlas({});
    });
}

void PolygonWidget::fetch_atlas(voidDelegate loaded) {
    const auto& get = ResCommon::instance().getAtlas;
    UIAtlas* const found =
        get ? get(&object(), std::string(mAtlasName), std::move(loaded), false) : nullptr;
    // Null leaves the present atlas and looks as they are.
    if (!found) return;
    atlas = found;
    InitAfterLoadAtlas();
}

void PolygonWidget::InitAfterLoadAtlas() {
    // Called through a copy, since the callback may end the polygon and OnRelease clears the
    // member. It runs before the sprite is applied.
    engine::LuaFunction(ResLoadCallback).call();
    if (hasBeenDestroyed || !atlas || vertex.size() != 4) return;
    const Texture* const texture = atlas->texture();
    const UIAtlas::Entry sprite = atlas->GetSprite(spriteName);
    if (!texture || !sprite) return;
    const Rect part = WDGTMath::ConvertToTexCoords(
        {float(sprite->x), float(sprite->y), float(sprite->width), float(sprite->height)},
        *texture);
    // Unflipped, these come in the order bottom left, top left, top right, bottom right, and are
    // matched to the four corners by index.
    const auto corners = quad_over({}, flipped_uvs(part, SpriteStyle::Flip::Nothing)).uvs;
    uv.assign(corners.begin(), corners.end());
    // A copy of the atlas's material, because the queue is set on it for this polygon alone and
    // take_material destroys it later.
    take_material(engine::make<Material>(static_cast<const Material*>(atlas->spriteMaterial())));
    awaits_sprite_ = false;
    show_renderer();
    set_changed();
    RebindPanel();
}

template <typename Polygon>
void PolygonWidget::describe_polygon(engine::Describe<Polygon>& c) {
    c.template base<UIWidget>()
        .template stored<&PolygonWidget::vertex>("vertex")
        .template stored<&PolygonWidget::mAtlasName>("mAtlasName")
        .template stored<&PolygonWidget::spriteName>("spriteName")
        .template property<&PolygonWidget::ResLoadCallback>("ResLoadCallback", "")
        .template function<&PolygonWidget::SetRes>("SetRes", "atlasName, spriteName")
        .template function<&Polygon::Create>("Create", "name, parent, corners");
}

// ---- With a mesh of its own ----

UIPolygon* UIPolygon::Create(std::string_view name, SceneObject* parent,
                             const std::vector<Vector2>& corners) {
    return create<UIPolygon>(name, parent, corners);
}

void UIPolygon::shape_changed() {
    std::vector<std::int32_t> fan;
    // Five corners give the triangles 0 1 2, 0 2 3 and 0 3 4. This covers the shape correctly only
    // if it is convex.
    for (int k = 2; k < std::ssize(vertex); ++k) fan.insert(fan.end(), {0, k - 1, k});
    mesh->set_positions(vertex);
    mesh->set_coordinates(0, std::span<const Vector2>(uv));
    mesh->set_colors(std::vector(vertex.size(), engine::to_color32(tint())));
    mesh->set_triangles(0, fan);
    mesh->recalculate_bounds();
}

// The quad's alpha is zero; the visible shape is the mesh. The widget still needs its draw call,
// as show_renderer hides the mesh without one and the render callback reads the order from it.
void UIPolygon::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) {
    for (const Vector2 corner : quad_over({0, 0, 1, 1}, {}).positions) {
        verts.Add(corner.x, corner.y);
        uvs.Add(corner);
        cols.Add(engine::to_color32({mColor.r, mColor.g, mColor.b, 0}));  // or it shows as a speck
    }
}

void UIPolygon::describe(engine::Describe<UIPolygon>& c) { describe_polygon(c); }

// ---- Among the panel's quads ----

UIPolygon2* UIPolygon2::Create(std::string_view name, SceneObject* parent,
                               const std::vector<Vector2>& corners) {
    return create<UIPolygon2>(name, parent, corners);
}

// A fan of quads around the first corner; the last may be a triangle.
void UIPolygon2::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) {
    // Also keeps the subtraction below from wrapping around on an empty list.
    if (vertex.size() < 3) return;
    const std::size_t last = vertex.size() - 1;
    // Five corners give last = 4 and two quads, 0 1 2 3 and 0 3 4 4, where the repeated corner
    // makes the second a triangle. Four corners give just 0 1 2 3.
    const int count = 4 * static_cast<int>(last / 2);
    Vector3* position = verts.Append(count);
    Vector2* place = uvs.Append(count);
    std::fill_n(cols.Append(count), count, engine::to_color32(tint()));
    for (std::size_t k = 1; k < last; k += 2) {
        for (const std::size_t corner : {std::size_t{0}, k, k + 1, std::min(k + 2, last)}) {
            *position++ = vertex[corner];
            *place++ = uv[corner];
        }
    }
}

void UIPolygon2::describe(engine::Describe<UIPolygon2>& c) { describe_polygon(c); }

}  // namespace client
