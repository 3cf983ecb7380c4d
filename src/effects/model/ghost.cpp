/*
 * Makes a still figure from a copy of a model's object. The copy loses its attachments first, if
 * it may have any, and the constructor then strips its components and collects the renderers and
 * materials that are left. Posing goes through the copy's animator, which stays disabled and is
 * stepped by hand. Showing and hiding only switch the collected renderers.
 */
#include "effects/model/ghost.h"

#include "core/settings/common_const.h"
#include "effects/attached_fx.h"
#include "effects/effects_of_model.h"
#include "engine/animation/animator.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "model/model_data.h"
#include "model/model_hierarchy_manager.h"

namespace client {
namespace {

using engine::as;
using engine::Component;
using engine::SceneObject;
using engine::Transform;

// Destroys the first node of that name below the root and stops, as the list may hold nodes that
// went with it. Two nodes of the same name take two calls.
void cut_off(SceneObject& copy, const std::string& name) {
    for (const Transform* node : copy.components_in_children<Transform>(true)) {
        if (node != &copy.transform() && node->name() == name) return destroy_now(&node->object());
    }
}

// The copy's nodes are other objects than the model's, so attachments can be matched by name only.
void cut_off_attachments(SceneObject& copy, ModelData& model) {
    for (const std::string& name : CommonConst::ModelBindBone) cut_off(copy, name);
    const EffectsOfModel& effects = EffectsOfModel::of(model);
    for (const auto* list : {&effects.GetCurrentAnimList(), &effects.GetStaticFxList(),
                             &effects.GetPlayOnceFxList()}) {
        for (const auto& fx : *list) {
            const SceneObject* const effect = fx->GetSceneObject();
            // An effect that isn't under the model's transform wasn't copied along, and cutting by
            // its name could hit an unrelated node.
            if (effect && effect->transform().is_child_of(model.GetTransform())) {
                cut_off(copy, effect->name());
            }
        }
    }
}

// A skinned renderer counts even while it is disabled, a plain mesh renderer only when enabled.
// The constructor destroys the ones that don't count.
bool shows_the_figure(Component* part) {
    return as<engine::SkinnedMeshRenderer>(part) ||
           (as<engine::MeshRenderer>(part) && part->enabled());
}

}  // namespace

Ghost Ghost::of(ModelData& model) {
    bool isRealRaw = false;
    SceneObject* const copy = model.GetRawSceneObjectCopy(isRealRaw);
    if (!copy) return {};
    if (!isRealRaw) cut_off_attachments(*copy, model);
    return Ghost(*copy);
}

Ghost Ghost::twin() const { return Ghost(*engine::copy(object_.get())); }

Ghost::Ghost(SceneObject& copy) : object_(&copy) {
    ModelHierarchyManager::Instance().AddtoTempSceneObjectRoot(&copy);
    for (Component* const part : copy.components_in_children<Component>(true)) {
        if (shows_the_figure(part)) {
            renderers_.emplace_back(static_cast<engine::Renderer*>(part));
        } else if (as<engine::Animator>(part)) {
            // Kept, though disabled, because pose still needs it.
            part->set_enabled(false);
        } else if (!as<Transform>(part) && !as<engine::MeshFilter>(part)) {
            destroy_now(part);
        }
    }
    for (const auto& renderer : renderers_) {
        if (!renderer) continue;
        for (const auto& material : renderer->materials()) materials_.push_back(material);
    }
}

// Takes its argument by value and swaps: the old object and materials end with the parameter's
// destructor.
Ghost& Ghost::operator=(Ghost other) {
    std::swap(object_, other.object_);
    renderers_.swap(other.renderers_);
    materials_.swap(other.materials_);
    return *this;
}

Ghost::~Ghost() {
    // Hidden first, so that nothing is drawn should destroy take effect only later.
    set_shown(false);
    destroy(object_.get());
    for (const auto& material : materials_) destroy(material.get());
}

void Ghost::pose(std::string_view animation, float normalized_time) const {
    auto* const animator = object_->component<engine::Animator>();
    // The disabled animator doesn't advance by itself; a step of zero applies the chosen moment
    // without moving past it.
    if (animator && animator->play(animation, 0, normalized_time)) animator->step(0);
}

void Ghost::set_shown(bool shown) const {
    for (const auto& renderer : renderers_) {
        if (renderer) renderer->set_enabled(shown);
    }
}

}  // namespace client
