/*
 * Turns JSON into scene objects and back. Reading has two stages: `make_one` creates the objects
 * and components and queues their JSON in `waiting_`, then `link_one` reads the fields. All
 * objects must be made before linking starts, since a field may refer to an id that comes later in
 * the file. Writing likewise goes over the trees beforehand to learn which objects need an id.
 * `Prefab` holds a finished tree as an asset and destroys it unless it was handed over.
 */
#include "engine/content/object_tree.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <unordered_set>

#include "engine/nearest_name.h"
#include "engine/object/content_faults.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"

namespace engine {
namespace {

// Also gives null when `in` is no object at all, as `find` then returns the end. A member that is
// present but holds `null` does give a pointer.
const Json* member(const Json& in, const char* name) {
    const auto found = in.find(name);
    return found == in.end() ? nullptr : &*found;
}

const std::string& text(const Json& in) {
    if (!in.is_string()) throw ContentError("expected a text");
    return in.get_ref<const std::string&>();
}

// For plain values, where `read_value` demands a References but none can occur.
struct NoReferences : References {
    void write(Json& out, const AnyRef&) const override { out = nullptr; }
    AnyRef read(const Json&, const ClassInfo&) const override { return nullptr; }
};

// Clamps before narrowing, so that a huge number can't wrap round into a valid one: 4294967301
// would become 5 in 32 bits, but here ends as 1 << 30. Numbers below zero all become -1. Callers
// still have to check the range.
int whole(const Json& in) {
    std::int64_t number = 0;
    read_value(in, number, NoReferences());
    return static_cast<int>(std::clamp<std::int64_t>(number, -1, 1 << 30));
}

// Names and numbers pass the same range check, so a result is always a valid index from 0 to
// `kCount` - 1. Anything else throws.
int layer_of(const Json& in) {
    const int layer = in.is_string() ? Layers::find(text(in)) : whole(in);
    if (layer >= 0 && layer < Layers::kCount) return layer;
    NearestName known(in.is_string() ? text(in) : "");
    for (int i = 0; i < Layers::kCount; ++i) known.consider(Layers::name(i));
    throw ContentError("no layer " + in.dump() + known.hint());
}

// What an object says beside its components and children. Its parent's has been read.
void read_object(const Json& in, SceneObject& object, const References& refs) {
    // Faults are caught member by member, so that a bad tag, once reported, doesn't keep "active"
    // and "layer" from being read.
    const auto read = [&](const char* name, const auto& take) {
        const Json* const value = member(in, name);
        if (!value) return;
        try {
            take(*value);
        } catch (const ContentError& error) {
            ContentFaults::refuse(refs, error.what());
        }
    };
    read("tag", [&](const Json& tag) { object.set_tag(text(tag)); });
    read("active", [&](const Json& stored) {
        bool active = true;
        read_value(stored, active, refs);
        object.set_active(active);
    });
    // The parent's layer is set first and then overridden by the object's own. This relies on
    // `waiting_` holding parents before their children. If the object's own layer is refused, the
    // parent's stays.
    if (const Transform* const parent = object.transform().parent()) {
        object.set_layer(parent->object().layer());
    }
    read("layer", [&](const Json& layer) { object.set_layer(layer_of(layer)); });
    // The names in braces are the members that the lines above or `make_one` take care of.
    read_record(in, &object.transform(), class_of<Transform>(), refs,
                {"name", "tag", "active", "layer", "id", "components", "children"});
}

// Classes are compared by the address of their ClassInfo. The set is looked at as components are
// made, so an entry doesn't affect those that already exist.
std::unordered_set<const ClassInfo*> kept_out;

// A component that could not be made.
void tell_of_class(const Json& in, const References& refs) {
    const Json* const name = member(in, "class");
    if (!name || !name->is_string()) {
        return ContentFaults::refuse(refs, "a component without a class");
    }
    ContentFaults::tell(refs, LogKind::kError,
                        "can't have a component of class " + name->dump() +
                            class_hint(text(*name), class_of<Component>()));
}

// Calls `visit` with the object and everything below it, parents first.
template <typename Visit>
void each_object(const SceneObject& object, const Visit& visit) {
    visit(object);
    for (const Transform* child : object.transform().children()) {
        each_object(child->object(), visit);
    }
}

// The transform is among all components, so its references are visited too.
void each_field_ref(const SceneObject& object, const RefVisitor& visitor) {
    for (Component* component : object.all_components()) {
        each_record_ref(component, component->class_info(), visitor);
    }
}

// The scene object that a reference leads to, be it the object itself or one of its components.
// Null for anything else, such as an asset, which is how the writer tells what can lie inside the
// trees.
const SceneObject* object_of(const Object* target) {
    if (!target) return nullptr;
    if (target->is(class_of<SceneObject>())) return static_cast<const SceneObject*>(target);
    if (!target->is(class_of<Component>())) return nullptr;
    return &static_cast<const Component*>(target)->object();
}

// Writes trees as JSON and is itself the References that their fields are written with. The
// constructor must see all roots: a reference to an object that isn't among them or below them is
// left to `assets_`.
class TreeWriter : public References {
public:
    TreeWriter(std::span<const SceneObject* const> roots, const References& assets)
        : assets_(assets) {
        // Only objects that others refer to get an id.
        std::unordered_set<std::uint32_t> inside;
        const RefVisitor note = [&](AnyRef& ref, const ClassInfo&) {
            const SceneObject* object = object_of(ref.object());
            if (object && inside.contains(object->id())) {
                // Ids are counted up in the order in which objects are first referred to.
                // References to A, B and again A give A "1" and B "2", since `try_emplace` leaves
                // an existing id alone.
                ids_.try_emplace(object->id(), std::to_string(ids_.size() + 1));
            }
        };
        // `inside` must be complete before any reference is looked at, because one may point
        // forward or into another root's tree.
        for (const SceneObject* root : roots) {
            each_object(*root, [&](const SceneObject& object) { inside.insert(object.id()); });
        }
        for (const SceneObject* root : roots) {
            each_object(*root, [&](const SceneObject& object) { each_field_ref(object, note); });
        }
    }

    Json object(const SceneObject& object) const {
        Json out = {{"name", object.name()}};
        if (const auto id = ids_.find(object.id()); id != ids_.end()) out["id"] = id->second;
        out["tag"] = object.tag();
        out["layer"] = object.layer();
        out["active"] = object.active_self();
        // The transform's fields go among the object's own members, as `read_object` expects them,
        // which is why the loop below passes over the transform.
        out.update(fields(object.transform()));
        for (const Component* component : object.all_components()) {
            if (component == &object.transform()) continue;
            Json& added = out["components"].emplace_back(Json::object());
            added["class"] = component->class_info().name();
            added.update(fields(*component));
        }
        for (const Transform* child : object.transform().children()) {
            out["children"].push_back(this->object(child->object()));
        }
        return out;
    }

    // A target inside the trees is written by its id, all else by `assets_`. For a component its
    // place is added, counted over all components: the transform has 0, so the first entry of
    // "components" has 1. `meant_by` counts the same way.
    void write(Json& out, const AnyRef& ref) const override {
        const SceneObject* object = object_of(ref.object());
        const auto id = object ? ids_.find(object->id()) : ids_.end();
        if (id == ids_.end()) return assets_.write(out, ref);
        out = {{"object", id->second}};
        if (object == ref.object()) return;
        const auto& all = object->all_components();
        out["component"] = std::find(all.begin(), all.end(), ref.object()) - all.begin();
    }
    AnyRef read(const Json&, const ClassInfo&) const override { return nullptr; }

private:
    Json fields(const Component& component) const {
        Json out;
        write_record(out, &component, component.class_info(), *this);
        return out;
    }

    const References& assets_;
    std::unordered_map<std::uint32_t, std::string> ids_;
};

}  // namespace

ObjectTree::ObjectTree(const Json& roots) {
    try {
        expect(roots, nullptr, 0);
        while (make_one()) continue;
    } catch (...) {
        // The destructor doesn't run when a constructor throws, and the objects are held by plain
        // pointers, so they have to be destroyed here.
        for (SceneObject* root : roots_) destroy_now(root);
        throw;
    }
}

// The tree keeps pointers into `roots`, first in `unmade_` and then in `waiting_`, so that JSON
// must stay alive and unchanged until linking is done.
ObjectTree ObjectTree::unmade(const Json& roots) {
    ObjectTree tree;
    tree.expect(roots, nullptr, 0);
    return tree;
}

// Puts a list on the stack back to front, since the last entry is made next: a, b, c are stored as
// c, b, a. Just the new part is reversed, so a child list lies above its parent's remaining
// siblings and is finished before them.
void ObjectTree::expect(const Json& list, SceneObject* parent, int depth) {
    const auto before = std::ssize(unmade_);
    for (const Json& content : list) unmade_.push_back({&content, parent, depth});
    std::reverse(unmade_.begin() + before, unmade_.end());
}

bool ObjectTree::make_one() {
    if (unmade_.empty()) return false;
    // Copied, not bound by reference, because the entry is popped at once and `expect` may grow
    // the vector.
    const auto [content, parent, depth] = unmade_.back();
    unmade_.pop_back();
    const Json& in = *content;
    if (!in.is_object()) throw ContentError("expected an object");
    // Roots have depth 0, so the deepest level allowed is `kMostLevels` - 1. The check comes
    // before the object is made and leaves nothing to undo.
    if (depth >= Transform::kMostLevels)
        throw ContentError("objects stand too deep below each other");
    auto* object = engine::make<SceneObject>();
    // The object is given its place before anything below can throw. From here on it can be
    // reached from `roots_`, which is all that a caller has to clean up with.
    if (parent) {
        object->transform().attach(&parent->transform());
    } else {
        roots_.push_back(object);
    }
    if (const Json* name = member(in, "name")) object->set_name(text(*name));
    // When an id occurs twice, the object made later takes it.
    if (const Json* id = member(in, "id")) by_id_[text(*id)] = object;
    // Queued before its components and children, so `link_one` sets the object's own fields first,
    // and a parent's before its child's.
    waiting_.push_back({object, &object->transform(), &in});
    if (const Json* components = member(in, "components")) add_components(*object, *components);
    if (const Json* children = member(in, "children")) expect(*children, object, depth + 1);
    return !unmade_.empty();
}

void ObjectTree::add_components(SceneObject& object, const Json& list) {
    for (const Json& in : list) {
        const Json* name = member(in, "class");
        const ClassInfo* type = name && name->is_string() ? Classes::find(text(*name)) : nullptr;
        Component* component = nullptr;
        if (type && SceneObject::can_add(*type) && !kept_out.contains(type)) {
            component = static_cast<Component*>(type->make_object());
            object.attach(component);
        }
        // An entry whose class is missing, unknown or barred is queued as well, with a null
        // component. The report waits for `link_one`, where there is someone to tell it to.
        waiting_.push_back({&object, component, &in});
    }
    // Runs over a copy, because `add_needs` works on the same object, and a component added there
    // would break a loop over its list.
    for (const Component* component : std::vector(object.all_components())) {
        object.add_needs(component->class_info());
    }
}

void ObjectTree::link(const References& assets) {
    while (link_one(assets)) continue;
}

// Finds what one object refers to, and hears of its faults.
class ObjectTree::From : public References, public ContentFaults {
public:
    From(const ObjectTree& tree, const References& assets, const SceneObject& object)
        : tree_(tree), assets_(assets), object_(object) {}

    void write(Json&, const AnyRef&) const override {}

    AnyRef read(const Json& in, const ClassInfo& wanted) const override {
        const Json* id = member(in, "object");
        if (!id) return assets_.read(in, wanted);
        // Works for ids anywhere in the file, provided that all objects have been made. An unknown
        // id throws, whereas a known object without the wanted component gives a warning and null.
        const auto found = tree_.by_id_.find(text(*id));
        if (found == tree_.by_id_.end()) {
            NearestName known(text(*id));
            for (const auto& [name, object] : tree_.by_id_) known.consider(name);
            throw ContentError("no object of id \"" + text(*id) + '"' + known.hint());
        }
        Object* const meant = meant_by(found->second, in, wanted);
        if (!meant) {
            fault(LogKind::kWarning, "refers to a " + wanted.name() + " of \"" +
                                         found->second->name() + "\", which has none");
        }
        return meant;
    }

    void fault(LogKind kind, const std::string& what) const override {
        // Puts the object's name in front, as in "lamp": expected a text, so that the message can
        // be traced to its place in the tree.
        const std::string& name = object_.name();
        tell(assets_, kind, name.empty() ? what : '"' + name + "\": " + what);
    }
    bool bears_all() const override {
        const ContentFaults* const hears = listener(assets_);
        return hears && hears->bears_all();
    }

private:
    const ObjectTree& tree_;
    const References& assets_;
    const SceneObject& object_;
};

bool ObjectTree::link_one(const References& assets) {
    if (linked_ == waiting_.size()) return false;
    // `linked_` moves on before the fields are read, so after a throw the next call goes on with
    // the following entry instead of failing on the same one again.
    const auto [object, component, fields] = waiting_[linked_++];
    const From refs(*this, assets, *object);
    if (!component) {
        tell_of_class(*fields, refs);
    } else if (component == &object->transform()) {
        read_object(*fields, *object, refs);
    } else {
        read_record(*fields, component, component->class_info(), refs, {"class"});
    }
    return linked_ < waiting_.size();
}

// An object that already is of the wanted class is returned as it stands. Otherwise a scene object
// is searched for a component, and anything else gives null.
Object* meant_by(Object* object, const Json& in, const ClassInfo& wanted) {
    if (!object || object->is(wanted)) return object;
    if (!object->is(class_of<SceneObject>())) return nullptr;
    const auto& owner = static_cast<const SceneObject&>(*object);
    const Json* place = member(in, "component");
    if (!place) return owner.component(wanted);
    const auto& components = owner.all_components();
    // A negative place becomes -1 in `whole` and then the largest std::size_t, so the one
    // comparison below turns away both ends of the range.
    const auto index = static_cast<std::size_t>(whole(*place));
    if (index >= components.size() || !components[index]->is(wanted)) return nullptr;
    return components[index];
}

void keep_out_of_content(const ClassInfo& type) { kept_out.insert(&type); }

Json write_objects(std::span<const SceneObject* const> roots, const References& assets) {
    // One writer serves all roots, so references between their trees become ids.
    TreeWriter writer(roots, assets);
    Json out = Json::array();
    for (const SceneObject* root : roots) out.push_back(writer.object(*root));
    return out;
}

void Prefab::hand_over(const SceneObject& root) {
    for (Asset* asset : all()) {
        if (asset->taken() != &root) continue;
        // Cleared before the destroying, as `dismantle` would otherwise take the tree along that
        // the caller is about to own. The cast relies on no other kind of asset giving a scene
        // object as `taken()`.
        static_cast<Prefab*>(asset)->root_ = nullptr;
        // Leaves the loop at once, since destroying an asset may change the list that is being
        // walked.
        return destroy_now(asset);
    }
}

void Prefab::each_ref(const RefVisitor& visitor) {
    visitor(root_, class_of<SceneObject>());
    // Tested after the visit, because the visitor is given `root_` itself and may have changed it.
    if (!root_) return;
    each_object(*root_, [&](const SceneObject& object) { each_field_ref(object, visitor); });
}

void Prefab::each_part(const std::function<void(Object&)>& visitor) {
    visitor(*this);
    if (!root_) return;
    each_object(*root_, [&](const SceneObject& object) {
        // `each_object` passes its objects as const, though the prefab holds its root as
        // non-const.
        visitor(const_cast<SceneObject&>(object));
        for (Component* component : object.all_components()) visitor(*component);
    });
}

void Prefab::dismantle() {
    // The tree goes first, while `root_` can still be used.
    destroy_now(root_.get());
    Asset::dismantle();
}

void Prefab::describe(Describe<Prefab>& c) { c.base<Asset>(); }

}  // namespace engine
