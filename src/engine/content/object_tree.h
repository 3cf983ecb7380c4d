// `ObjectTree`: scene objects as content. A bundle's `*.object.json` is one tree, from which the
// game makes copies; a `*.scene.json` lists the trees of a whole scene.
//
//     {
//         "name": "lamp", "tag": "light", "layer": 5, "active": true, "id": "lamp",
//         "position": [0, 2, 0], "rotation": [0, 0, 0, 1], "scale": [1, 1, 1],
//         "components": [{"class": "Light", "range": 10, "target": {"object": "glow"}}],
//         "children": [{"name": "glow", "id": "glow"}]
//     }
//
// All members may be left out. A layer may also be given by its name; an object without one is on
// its parent's. Components hold their described fields by name. A reference is `null` or one of
//
//     {"object": "glow"}                            the object of that id in the same file
//     {"asset": "hero"}                             an asset of the same bundle
//     {"asset": "hero", "bundle": "gui/roles.kessab"}   one of another bundle
//
// and, where the field wants a component, means the object's first of the wanted class, or the one
// whose place among all its components `"component": 2` gives; the transform's is 0.
#pragma once

#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/content/asset.h"
#include "engine/scene/scene_object.h"

namespace engine {

// Trees in the making: the objects stand outside the scene, at first without their fields.
class ObjectTree {
public:
    // Main thread. A class that nobody described is told as the fields are read
    // (`content_faults.h`), and left out.
    explicit ObjectTree(const Json& roots);

    // The same bit by bit: nothing is made yet. Each call makes one object or reads one component,
    // and tells whether more are left. After a throw the roots are the caller's to destroy.
    static ObjectTree unmade(const Json& roots);
    bool make_one();
    bool link_one(const References& assets);

    const std::vector<SceneObject*>& roots() const { return roots_; }

    // Reads the fields. `assets` finds what lies outside the tree.
    void link(const References& assets);

private:
    struct Waiting {
        SceneObject* object;
        Component* component;  // the transform for the object's own fields; null if there is none
        const Json* fields;
    };

    struct Unmade {
        const Json* content;
        SceneObject* parent;
        int depth;
    };

    class From;

    ObjectTree() = default;
    void expect(const Json& list, SceneObject* parent, int depth);
    void add_components(SceneObject& object, const Json& list);

    std::vector<SceneObject*> roots_;
    std::vector<Unmade> unmade_;  // the next is the last
    std::vector<Waiting> waiting_;
    std::size_t linked_ = 0;
    std::unordered_map<std::string, SceneObject*> by_id_;
};

// From now on content can't have a component of that class; scripts and the client's own code still
// add it. For what does more than a game's authors may.
void keep_out_of_content(const ClassInfo& type);

// The trees below these objects as content. `assets` names what lies outside them.
Json write_objects(std::span<const SceneObject* const> roots, const References& assets);

// What a field of class `wanted` means by a reference to this object: the object itself or, as told
// above, one of its components. Null when there is no such thing.
Object* meant_by(Object* object, const Json& in, const ClassInfo& wanted);

// What stands for a tree among assets. Whoever takes it from a bundle gets its root object.
class Prefab : public Asset {
public:
    using Taken = SceneObject;

    explicit Prefab(SceneObject* root) : root_(root) {}

    SceneObject* root() const { return root_.get(); }

    // The tree is no asset any more, but the caller's to destroy. Its bundle makes another for the
    // next who asks.
    static void hand_over(const SceneObject& root);

    Object* taken() override { return root_.get(); }
    void each_ref(const RefVisitor& visitor) override;
    void each_part(const std::function<void(Object&)>& visitor) override;

    static void describe(Describe<Prefab>& c);

protected:
    void dismantle() override;

private:
    Ref<SceneObject> root_;
};

}  // namespace engine
