// Models of 60 bones that come from the pool and leave a spare, against copies of their template.
#include "bench/ratio.h"
#include "engine/animation/animator.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/spawn/visual_property_info.h"
#include "model/template_factory_manager.h"

namespace client {
namespace {

using namespace engine;

constexpr int kBones = 60, kModels = 50;

// A trunk with six limbs.
SceneObject* figure() {
    SceneObject* const root = SceneObject::create();
    std::vector<Ref<Transform>> bones;
    for (int bone = 0; bone < kBones; ++bone) {
        Transform& made = SceneObject::create("Bip_" + std::to_string(bone))->transform();
        // A bone hangs on the one before it, except that each tenth starts a new limb at bone 0:
        // bone 23 hangs on 22, bone 20 on 0. Bones 1 to 9 are the first limb and 10, 20, 30, 40
        // and 50 begin the other five.
        made.set_parent(bone == 0 ? &root->transform() : bones[bone % 10 ? bone - 1 : 0].get());
        bones.emplace_back(&made);
    }
    auto* const skin = root->add_component<SkinnedMeshRenderer>();
    skin->set_mesh(make<Mesh>());
    skin->set_bones(std::move(bones));
    auto* const stat = make<AnimationClip>(ClipData());
    stat->set_name("stat");
    root->add_component<Animator>()->set_controller(
        make<AnimatorController>(std::vector<AnimatorController::Layer>{{{{"stat", stat, true}}}}));
    return root;
}

const bench::Group pooled_models([] {
    const auto look = std::make_shared<VisualPropertyInfo>();
    // The same name as the factory's below, which ties the models made with this look to that
    // template.
    look->setPrefabName("figure");
    TemplateFactoryManager& factories = TemplateFactoryManager::GetInstance();
    const auto factory = factories.CreateTemplateFactory("figure");
    // The template is handed over and the status set by hand, so nothing has to be loaded from a
    // bundle before the first model is made.
    factory->SetTemplateSceneObject(figure());
    factory->SetFactoryStatus(TemplateFactory::FactoryStatus::Created);
    factory->AddRefCount(0);

    ModelDataManager& models = ModelDataManager::Instance();
    bench::ratio(
        "creating and destroying 50 pooled models against copies of their template", 2,
        [&] {
            ModelData* made[kModels];
            // The reference lets the loop fill the array's slots rather than a copy of each
            // pointer.
            for (ModelData*& model : made) {
                model = models.CreateModelData(0, EntityType::Monster, {}, look, false, {});
            }
            // The managers' updates run while all 50 models are alive, and their cost counts as
            // part of the pool's side.
            factories.update();
            models.OnLateUpdate();
            for (ModelData* model : made) model->Destroy();
            // Both sides end the frame inside the measured work, so neither leaves its clearing up
            // to the other's turn.
            Objects::end_frame();
        },
        [&] {
            SceneObject* made[kModels];
            // Asks the factory for each object directly, with no model data around it, and
            // destroys it without giving it back to the pool.
            for (SceneObject*& object : made) object = factory->Produce();
            for (SceneObject* object : made) destroy(object);
            Objects::end_frame();
        });
});

}  // namespace
}  // namespace client
