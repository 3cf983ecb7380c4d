/*
 * Makes, activates, destroys and names scene objects, and adds smaller services: key captions, the
 * volume preference, files and two painted textures. The variants that add a component, a widget
 * or a panel build on the first `AddChild`, which places the new object. Several walks down the
 * hierarchy go through `each_below`, which collects what it will visit before the first visit,
 * since a visit can run code that changes the hierarchy. What lasts between calls here are
 * function statics: the random generator and the two textures. Volume and files are read anew at
 * each call.
 */
#include "ui/toolkit/tools/wdgt_tools.h"

#include <filesystem>
#include <random>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "engine/application/application.h"
#include "engine/application/input.h"
#include "engine/application/preferences.h"
#include "engine/color.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/class_info.h"
#include "engine/scene/scene.h"
#include "ui/toolkit/controls/layout/ui_anchor.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/text/wdgt_text.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

// For walks whose steps may move or destroy children.
std::vector<Ref<Transform>> children_of(const Transform& transform) {
    return {transform.children().begin(), transform.children().end()};
}

// Collects first and visits after, so that a visit may add, move or destroy objects without
// upsetting the walk. The references are tested just before each visit, which skips a component
// that an earlier visit did away with. `inactive` also takes in those on inactive objects.
template <typename T, typename Visit>
void each_below(SceneObject* object, bool inactive, Visit visit) {
    if (!object) return;
    const std::vector<T*> found = object->components_in_children<T>(inactive);
    for (const Ref<T>& component : std::vector<Ref<T>>(found.begin(), found.end())) {
        if (component) visit(*component);
    }
}

// Other components pass through unchanged, so destroying one of them leaves its object standing.
engine::Object* with_its_object(engine::Object* object) {
    Transform* const transform = engine::as<Transform>(object);
    return transform ? &transform->object() : object;
}

// Throws for a name that leads out of the folder.
std::string persistent_path(std::string_view fileName) {
    // Checked before the path is put together, so a refused name never reaches the disk. `Save`
    // and `Load` catch the exception and report it like any other failure.
    refuse_parent_segments(fileName);
    return engine::Application::folders.persistent + "/" + std::string(fileName);
}

// Each caller hands in its own static reference: the first call paints the texture pixel by pixel,
// later ones get the same texture back. Callers share it, so a change to it shows wherever it is
// used.
template <typename Paint>
engine::Texture2D* painted(Ref<engine::Texture2D>& kept, Paint paint) {
    constexpr int kSide = 32;
    if (kept) return kept.get();
    kept = engine::make<engine::Texture2D>(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) kept->set_pixel(x, y, paint(x, y));
    }
    kept->apply();
    return kept.get();
}

}  // namespace

// Gives null if the copy fails. Without a parent, the object is returned as it was made, with its
// own place and layer.
SceneObject* WDGTTools::AddChild(SceneObject* parent, SceneObject* prefab) {
    Transform* const under = parent ? &parent->transform() : nullptr;
    const Ref<SceneObject> child = prefab ? engine::copy(prefab, under) : SceneObject::create();
    if (!child || !parent) return child.get();
    Transform& place = child->transform();
    // The parent comes first and the local values after it, so a template's own position, rotation
    // and scale are dropped in favour of the parent's origin.
    place.set_parent(under, false);
    place.set_local_position(Vector3(0));
    place.set_local_rotation(engine::kNoRotation);
    place.set_local_scale(Vector3(1));
    // Sets the layer of the new object alone; what a template has below it keeps its layers.
    // `SetLayer` is the one that goes all the way down.
    child->set_layer(parent->layer());
    return child.get();
}

engine::Component* WDGTTools::AddChild(SceneObject* parent, const engine::ClassInfo& type) {
    SceneObject* const child = AddChild(parent);
    const std::string_view name = type.name();
    // `UISprite` gives an object named "Sprite"; a class without the prefix gives its full name.
    child->set_name(name.starts_with("UI") ? name.substr(2) : name);
    return child->add_component(type);
}

// The child is made and named before the class is looked up. For an unknown class name the result
// is null, yet the named child stays under the parent.
engine::Component* WDGTTools::AddChildComp(std::string_view className, SceneObject* parent,
                                           SceneObject* prefab) {
    SceneObject* const child = AddChild(parent, prefab);
    if (!child) return nullptr;
    child->set_name(className);
    const engine::ClassInfo* const type = engine::Classes::find(className);
    return type ? child->add_component(*type) : nullptr;
}

UIWidget* WDGTTools::AddWidget(SceneObject* parent, const engine::ClassInfo& type) {
    // Worked out before the child exists, so that the new widget doesn't count towards its own
    // depth.
    const int depth = CalculateNextDepth(parent);
    UIWidget* const widget = engine::as<UIWidget>(AddChild(parent, type));
    if (widget) widget->set_depth(depth);
    return widget;
}

UIWidget* WDGTTools::AddWidget(SceneObject* parent) {
    UIWidget* const widget = AddWidget<UIWidget>(parent);
    widget->set_name("Container");
    return widget;
}

UISprite* WDGTTools::AddSprite(SceneObject* parent, UIAtlas* atlas, const std::string& spriteName) {
    UISprite* const sprite = AddWidget<UISprite>(parent);
    sprite->set_spriteName(spriteName);
    sprite->set_atlas(atlas);
    return sprite;
}

UIPanel* WDGTTools::AddPanel(SceneObject* parent) {
    // Asked for before the panel is added, so that the new panel can't influence the answer.
    const int depth = UIPanel::nextUnusedDepth();
    UIPanel* const panel = AddChild<UIPanel>(parent);
    panel->set_depth(depth);
    return panel;
}

void WDGTTools::Destroy(engine::Object* object) {
    object = with_its_object(object);
    engine::destroy(object);
    // The object is still used after `destroy`, which therefore has to be the deferred kind;
    // `DestroyImmediate` must not touch it afterwards. Leaving the parent now means that walks
    // over its children no longer meet the object. A lone component fails the cast and stays where
    // it is.
    if (auto* const whole = engine::as<SceneObject>(object)) whole->transform().set_parent(nullptr);
}

void WDGTTools::DestroyImmediate(engine::Object* object) {
    engine::destroy_now(with_its_object(object));
}

void WDGTTools::DestroyChildren(Transform* transform) {
    if (!transform) return;
    const auto children = children_of(*transform);
    // Goes from the last child to the first, over a copy, because each `Destroy` takes a child out
    // of the parent's own list.
    for (auto child = children.rbegin(); child != children.rend(); ++child) Destroy(child->get());
}

SceneObject* WDGTTools::GetRoot(SceneObject* object) {
    return object ? &object->transform().root().object() : nullptr;
}

bool WDGTTools::IsChild(Transform* parent, Transform* child) {
    return parent && child && child->is_child_of(parent);
}

std::string WDGTTools::GetHierarchy(SceneObject* object) {
    if (!object) return "";
    std::string path = object->name();
    for (Transform* at = object->transform().parent(); at; at = at->parent()) {
        // Walks upwards and puts each parent in front: "button", then "window\button", then
        // "root\window\button".
        path.insert(0, at->name() + "\\");
    }
    return path;
}

std::vector<engine::Component*> WDGTTools::FindActive(const engine::ClassInfo& type) {
    return engine::Scene::components(type);
}

std::string WDGTTools::GetTypeName(engine::Object* object) {
    if (!object) return "Null";
    const std::string& name = object->class_info().name();
    return name.starts_with("UI") ? name.substr(2) : name;
}

// Keeps the "UI" that `GetTypeName` drops: class `UIPanel` with method "Refresh" gives
// "UIPanel/Refresh", and with an empty method just "UIPanel".
std::string WDGTTools::GetFuncName(engine::Object* object, std::string_view method) {
    if (!object) return "<null>";
    const std::string& type = object->class_info().name();
    return method.empty() ? type : type + "/" + std::string(method);
}

void WDGTTools::SetActive(SceneObject* object, bool state, bool compatibilityMode) {
    if (!object) return;
    if (!state) return object->set_active(false);
    // Held by reference because switching on can run code that destroys the object;
    // `CallCreatePanel` then gets null and does nothing.
    const Ref<Transform> transform = &object->transform();
    Activate(transform.get(), compatibilityMode);
    CallCreatePanel(transform.get());
}

void WDGTTools::SetActiveSelf(SceneObject* object, bool state) {
    if (object) object->set_active(state);
}

void WDGTTools::SetActiveChildren(SceneObject* object, bool state) {
    if (!object) return;
    for (const Ref<Transform>& child : children_of(object->transform())) {
        if (child) child->object().set_active(state);
    }
}

// With compatibility mode, goes on downwards as long as no child is switched on. Three children
// that are all off are all activated, and their children are treated alike; if one of the three is
// on, the others stay off.
void WDGTTools::Activate(Transform* transform, bool compatibilityMode) {
    if (!transform) return;
    const Ref<Transform> kept = transform;
    transform->object().set_active(true);
    // `transform` may be gone once `set_active` has run, so `kept` is asked before it is used
    // again.
    if (!compatibilityMode || !kept) return;
    // Looks at the child's own switch, not at whether its parents are on too.
    const auto is_on = [](const Transform* child) { return child->object().active_self(); };
    if (std::ranges::any_of(transform->children(), is_on)) return;
    for (const Ref<Transform>& child : children_of(*transform)) Activate(child.get(), true);
}

void WDGTTools::Deactivate(Transform* transform) {
    if (transform) transform->object().set_active(false);
}

// Reaches widgets on active objects only, so it has to follow the activation, as it does in
// `SetActive`.
void WDGTTools::CallCreatePanel(Transform* transform) {
    if (transform)
        each_below<UIWidget>(&transform->object(), false, std::mem_fn(&UIWidget::CreatePanel));
}

void WDGTTools::MarkParentAsChanged(SceneObject* object) {
    each_below<UIRect>(object, false, std::mem_fn(&UIRect::ParentHasChanged));
}

void WDGTTools::ImmediatelyCreateDrawCalls(SceneObject* root) {
    // All rectangles are started before the first panel refreshes, so that panels work on widgets
    // that are set up. `active` is asked again because starting one rectangle may switch off
    // another.
    each_below<UIRect>(root, false, [](UIRect& rect) {
        if (rect.active()) rect.start();
    });
    each_below<UIPanel>(root, false, std::mem_fn(&UIPanel::Refresh));
}

void WDGTTools::SetLayer(SceneObject* object, int layer) {
    if (!object) return;
    object->set_layer(layer);
    for (Transform* child : object->transform().children()) SetLayer(&child->object(), layer);
}

void WDGTTools::SetChildLayer(Transform* transform, int layer) {
    if (transform) SetLayer(&transform->object(), layer);
}

void WDGTTools::Broadcast(std::string_view name, const engine::Value& argument) {
    engine::Scene::send_message(name, argument);
}

void WDGTTools::Execute(SceneObject* object, const engine::ClassInfo& type, std::string_view name) {
    if (!object) return;
    for (engine::Component* component : object->components(type)) {
        // Looked up in the component's own class rather than in `type`, so a handler that a
        // derived class adds is found. Components without such a handler are skipped.
        if (const auto* handler = component->class_info().handler(name)) handler->call(component);
    }
}

void WDGTTools::ExecuteAll(SceneObject* root, const engine::ClassInfo& type,
                           std::string_view name) {
    // Walks transforms because an object has exactly one, so each object gets one `Execute`,
    // inactive ones included.
    each_below<Transform>(root, true, [&](Transform& at) { Execute(&at.object(), type, name); });
}

Vector3 WDGTTools::Round(Vector3 v) {
    // Halves go to the even neighbour in the default rounding mode: 0.5 gives 0, 1.5 and 2.5 both
    // give 2.
    return {std::nearbyint(v.x), std::nearbyint(v.y), std::nearbyint(v.z)};
}

void WDGTTools::MakePixelPerfect(Transform* transform) {
    if (!transform) return;
    each_below<Transform>(&transform->object(), true, [](Transform& at) {
        if (auto* const widget = at.object().component<UIWidget>()) widget->MakePixelPerfect();
        // Roots and anchors keep their position and scale; rounding would turn a root's scale of
        // 0.4 into 0. A widget on such an object has already been handled by the line above.
        if (at.object().component<UIRoot>() || at.object().component<UIAnchor>()) return;
        at.set_local_position(Round(at.local_position()));
        at.set_local_scale(Round(at.local_scale()));
    });
}

// Multiplies the colour by its alpha, for premultiplied blending: (1, 0.5, 0, 0.5) becomes (0.5,
// 0.25, 0, 0.5).
Color WDGTTools::ApplyPMA(Color c) { return {c.r * c.a, c.g * c.a, c.b * c.a, c.a}; }

std::string WDGTTools::EncodeColor(Color color) { return WDGTText::EncodeColor(color); }
Color WDGTTools::ParseColor(std::string_view text, int offset) {
    return WDGTText::ParseColor(text, offset);
}
std::string WDGTTools::StripSymbols(std::string_view text) { return WDGTText::StripSymbols(text); }

int WDGTTools::RandomRange(int min, int max) {
    // Seeded once, at the first call. Its state is shared without a lock, so calls belong on one
    // thread.
    static std::minstd_rand random{std::random_device{}()};
    // The distribution needs its bounds in order, so they are sorted: `RandomRange(5, 1)` gives 1
    // to 5.
    return std::uniform_int_distribution(std::min(min, max), std::max(min, max))(random);
}

// Tries the named keys first, then printable characters, then the numbered ranges, and gives an
// empty string for the rest. The order matters, since a named key may also lie within a range.
std::string WDGTTools::KeyToCaption(engine::Key key) {
    using enum engine::Key;
    static constexpr std::pair<engine::Key, const char*> kCaptions[]{
        {kBackspace, "BS"},   {kTab, "Tab"},       {kClear, "Clr"},    {kReturn, "NT"},
        {kPause, "PS"},       {kEscape, "Esc"},    {kSpace, "SP"},     {kDelete, "Del"},
        {kKeypadEnter, "NT"}, {kUp, "UP"},         {kDown, "DN"},      {kRight, "RT"},
        {kLeft, "LT"},        {kInsert, "Ins"},    {kHome, "Home"},    {kEnd, "End"},
        {kPageUp, "PU"},      {kPageDown, "PD"},   {kNumLock, "Num"},  {kCapsLock, "Cap"},
        {kScrollLock, "Scr"}, {kRightShift, "RS"}, {kLeftShift, "LS"}, {kRightControl, "RC"},
        {kLeftControl, "LC"}, {kRightAlt, "RA"},   {kLeftAlt, "LA"}};
    static constexpr const char* kPad[]{"(A)",  "(B)",    "(X)",     "(Y)",  "(LB)",
                                        "(RB)", "(Back)", "(Start)", "(LS)", "(RS)"};
    for (const auto& [named, caption] : kCaptions) {
        if (named == key) return caption;
    }
    const int code = static_cast<int>(key);
    int place = 0;
    // Besides answering, leaves the distance from `first` in `place`, which the caption on the
    // same line then uses.
    const auto among = [&](engine::Key first, int count) {
        if (code < static_cast<int>(first)) return false;
        place = code - static_cast<int>(first);
        return place < count;
    };
    if (code > ' ' && code < 127) return {static_cast<char>(std::toupper(code))};
    if (among(kKeypad0, 10)) return "K" + std::to_string(place);
    // Places 0 to 9 were answered above, so 10 to 16 index the seven characters: 10 gives ".", 14
    // gives "+", 16 gives "=".
    if (among(kKeypad0, 17)) return {"./*-+ ="[place - 10]};
    if (among(kF1, 15)) return "F" + std::to_string(place + 1);
    if (among(kMouse0, 7)) return "M" + std::to_string(place);
    // The first ten have names; place 12 gives "J12".
    if (among(kGamepad0, 20)) return place < 10 ? kPad[place] : "J" + std::to_string(place);
    return "";
}

float WDGTTools::soundVolume() { return float(engine::Preferences::number("Sound", 1)); }

void WDGTTools::set_soundVolume(float volume) {
    // Leaves the preferences alone when the volume is unchanged.
    if (volume != soundVolume()) engine::Preferences::set_number("Sound", volume);
}

bool WDGTTools::Save(std::string_view fileName, const std::optional<Bytes>& bytes) {
    try {
        if (!bytes) {
            // Removing a file that doesn't exist is no error, so that gives true as well. Present
            // but empty bytes are another case: they write an empty file.
            std::filesystem::remove(persistent_path(fileName));
            return true;
        }
        NewFile file(persistent_path(fileName));
        file.write(*bytes);
        // Comes last, so a write that throws never gets here and ends in the log and false.
        file.put_in_place();
        return true;
    } catch (const std::exception& error) {
        VLog::Log(error.what());
        return false;
    }
}

std::optional<WDGTTools::Bytes> WDGTTools::Load(std::string_view fileName) {
    try {
        return read_file(persistent_path(fileName));
    } catch (const std::exception&) {
        // Whatever is thrown becomes an empty result, without the log line that `Save` writes.
        return {};
    }
}

engine::Texture2D* WDGTTools::SpriteTexture() {
    static Ref<engine::Texture2D> kept;
    return painted(kept, [](int x, int y) {
        constexpr float kRadius = 8, kEdge = 3;
        // How far the pixel lies outside the inner 16 x 16 square, per axis. Negative parts are
        // cut to 0 below, so straight sides measure along one axis and corners get a round
        // distance.
        const Vector2 beyond = glm::abs(Vector2(x, y) - 15.5f) - (16 - kRadius);
        const float inside = kRadius - glm::length(glm::max(beyond, Vector2(0)));
        // Along row 15 from the left, `inside` is 0.5, 1.5, 2.5, 3.5. The first three have no
        // white and a black of alpha 0, 0.25 and 0.5; the fourth is fully white.
        const float white = engine::clamp01(inside - kEdge + 0.5f);
        const float shade = 0.5f * engine::clamp01((inside - 0.5f) / (kEdge - 1));
        return engine::mix({0, 0, 0, shade}, {1, 1, 1, 1}, white);
    });
}

engine::Texture2D* WDGTTools::SpriteStripTexture() {
    static Ref<engine::Texture2D> kept;
    return painted(kept, [](int x, int y) {
        // Along a row, five white pixels and three grey ones repeat every 8. As 32 is a multiple
        // of 8, the stripes meet when the texture is tiled.
        const float shade = (x + y) % 8 < 5 ? 1 : 186 / 255.0f;
        return Color{shade, shade, shade, 1};
    });
}

}  // namespace client
