// `MultiSkinObjectSpawn`: the spawner of an animated model with several parts, which become one
// mesh on one skeleton (`combine_parts.h`). It can change the parts of the living model.
//
// A combined mesh belongs to the object that it was made for, and its name ends in one of the two
// words below: whoever destroys that object destroys the mesh.
#pragma once

#include <optional>

#include "model/spawn/skin_object_spawn.h"

namespace client {

class MultiSkinObjectSpawn : public SkinObjectSpawn {
public:
    static constexpr std::string_view NewMeshName = "_newMesh";  // of a template
    static constexpr std::string_view ChangeElemetMeshName = "_changeElement";

    using SkinObjectSpawn::SkinObjectSpawn;

    // Loads the parts that the look names; one with neither mesh nor material is taken off. Another
    // skeleton or animation set brings a new object. When the load fails all stays as it was, and
    // the model hears `OnChangeElementFailed`; so it stays when the parts can't be combined.
    bool ChangeElement(VisualPropertyInfo& vpi) override;
    Missing fetch_missing(const VisualPropertyInfo& change) override;
    SceneObject* CombineSceneObject(SceneObject* root, bool changeElement) override;

private:
    struct Outfit {
        PartList parts;
        std::string boneName, animName;
        engine::Ref<SceneObject> object, skeleton;
        std::shared_ptr<ResValue> animation;
        bool haveCreatedRes;
    };

    void fetch(const std::vector<std::string>& urls, std::function<bool()> patient,
               BatchComplete done) const;
    void LoadAsset(VisualPropertyInfo& vpi) override;
    void LoadBoneElement(Load& load);
    void LoadBoneAsset(const WWWLoader& loader) override;
    void load_failed() override;
    void undo_change();

    bool mHaveCreatedRes = false;  // else its model got a copy, and it knows no parts
    std::optional<Outfit> mBeforeChange;
};

}  // namespace client
