/*
 * Works through a queue of effect names, one at a time. `checkMissEffect` fills the queue from the
 * bundle files, and `OnUpdate` takes the next name whenever `mIsCreateSucc` is set. The effect's
 * success callback leads to `FXCreateSuccess`, which inspects the whole object tree and sets that
 * flag again. Once the queue is empty, `OnUpdate` writes both reports and, with the flag left
 * cleared, does nothing more until a new check begins.
 */
#include "diag/checks/effect_check_test.h"

#include <algorithm>
#include <filesystem>

#include "core/files/file_helper_ex.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "effects/manager/fx_manager.h"
#include "effects/scene_fx.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/graphics/particles/trail_renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

namespace fs = std::filesystem;

using engine::Material;
using engine::Renderer;
using engine::SceneObject;

constexpr const char* kTargetFolder = "effect_check_file";

void add_once(EffectCheckTest::Names& names, const std::string& name) {
    if (std::ranges::find(names, name) == names.end()) names.push_back(name);
}

// Shaders are built when they are first drawn; this one has to show now whether it can be.
bool has_working_shader(const Material& material) {
    engine::Shader* const shader = material.shader();
    engine::ShaderVariant* const variant = shader ? shader->variant() : nullptr;
    if (!variant) return false;
    // The passes are built with the keywords of this material and the global ones, as these select
    // what gets compiled. This has to come before `supported()` is asked.
    for (engine::ShaderPass& pass : variant->passes) {
        engine::Graphics::device().build(
            pass, *shader,
            pass.keyword_bits(material.keywords(), engine::shader_globals().keywords));
    }
    return shader->supported();
}

enum class Lack { kNothing, kMaterial, kTexture };

// A missing shader, or one that doesn't work, counts as a missing material. Past that test the
// shader can't be null, which the next line relies on.
Lack lack_of(const Material* material) {
    if (!material || !has_working_shader(*material)) return Lack::kMaterial;
    const engine::Shader& shader = *material->shader();
    // A texture is only missed where the shader has a main texture property at all, and never for
    // the one shader named here, which may go without.
    const bool needs_picture =
        shader.name().find("V/Particles/TransparentRim") == std::string::npos &&
        shader.has_property(ShaderManager::MainTexId);
    return needs_picture && !material->main_texture() ? Lack::kTexture : Lack::kNothing;
}

// In UTF-8 with its mark in front, for editors that ask for it.
void write_report(const std::string& name, const EffectCheckTest::Names& entries,
                  std::string_view fault) {
    std::string text = "\xEF\xBB\xBF";
    for (const std::string& entry : entries) {
        // Only the part before the first space is written, so "fire 01" becomes "fire"; a name
        // without a space is taken whole. The line break comes from `fault`.
        text.append(entry, 0, entry.find(' ')).append(fault);
    }
    const std::string file = std::string(kTargetFolder) + "/" + name;
    if (!FileHelperEx::WriteAllBytesAbs(fs::absolute(file), as_bytes(text))) return;
    VLog::Log("检测成功，文件生成在{0}！！！", file);
}

}  // namespace

void EffectCheckTest::checkMissEffect() {
    VLog::Log("checkMissEffect  正在检查中...");
    file_list.clear();
    miss_mat_prefab_list.clear();
    active_prefab_list.clear();
    obj = SceneObject::create("EffectCheck");

    const fs::path folder = Util::m_streaming_assets_path + "/assetbundle/android/effect";
    // With an error code, a folder that can't be opened gives an empty walk instead of an
    // exception. The queue then stays empty and the next `OnUpdate` writes reports without
    // entries.
    std::error_code none;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, none)) {
        std::string name = entry.path().lexically_relative(folder).generic_string();
        for (const std::string_view ending : {".prefab.kessab", "_prefab.kessab"}) {
            if (!name.ends_with(ending)) continue;
            // Both endings lead to the same form of name: "ui/spark.prefab.kessab" and
            // "ui/spark_prefab.kessab" each give "ui/spark", which `add_once` then keeps once.
            name.resize(name.size() - ending.size());
            add_once(file_list, name);
        }
    }
    std::ranges::sort(file_list);
    mIsCreateSucc = mIsUpdate = true;
}

void EffectCheckTest::OnUpdate() {
    // `mIsUpdate` is tested first, so the flag is consumed only during a check. It is cleared
    // before the effect is created, so a callback that comes while `Create` still runs can set it
    // again without being overwritten.
    if (!mIsUpdate || !std::exchange(mIsCreateSucc, false)) return;
    if (!file_list.empty()) {
        const std::string name = file_list.front();
        file_list.erase(file_list.begin());
        create_effect(name);
    } else if (CreateTargetFolder()) {
        write_report("playing_miss_mat_prefab.log", miss_mat_prefab_list, "   丢失了材质或贴图\n");
        write_report("playing_active_prefab.log", active_prefab_list, "   存在active为false\n");
    }
}

void EffectCheckTest::create_effect(const std::string& name) {
    VLog::Log(name);
    const std::shared_ptr<SceneFx> fx = CSceneFxManager::Instance().CreateSceneFx();
    if (!fx) return;
    SceneFxBuildInfo info;
    info.Reset();
    info.fxName = name;
    // The real one with all its details, however many effects stand there already.
    info.forceCreate = true;
    info.hideFxStrategy = FxHideStrategy::NotHide;
    info.mSuccessCallBack = [](std::shared_ptr<SceneFx> made) {
        Instance().FXCreateSuccess(std::move(made));
    };
    fx->SetEffectName(name);
    fx->Create(info);
    if (SceneObject* const object = fx->GetSceneObject()) {
        object->transform().set_parent(obj ? &obj->transform() : nullptr);
    }
}

void EffectCheckTest::FXCreateSuccess(std::shared_ptr<SceneFx> fx) {
    if (SceneObject* const object = fx->GetSceneObject()) {
        // The active state has to be set before `process`, which reads it to decide whether the
        // effect belongs in `active_prefab_list`.
        object->set_active(FxManager::Instance().was_switched_on(fx->GetEffectName()));
        process(*object, *object);
    }
    // Only effects without a lack are destroyed; the others remain for viewing.
    if (std::ranges::find(miss_mat_prefab_list, fx->GetEffectName()) ==
        miss_mat_prefab_list.end()) {
        fx->Destroy();
    }
    mIsCreateSucc = true;
}

// Goes down the tree and books each finding under the name of `root`, not of the child. Thus an
// effect with five faulty children still has one entry in each list at most.
void EffectCheckTest::process(SceneObject& object, const SceneObject& root) {
    if (!object.active_self()) add_once(active_prefab_list, root.name());

    const auto check = [&](const Renderer* renderer) {
        const Lack lack = renderer ? lack_of(renderer->shared_material()) : Lack::kNothing;
        if (lack != Lack::kNothing) add_once(miss_mat_prefab_list, root.name());
        return lack;
    };
    check(object.component<engine::MeshRenderer>());
    check(object.component<engine::LineRenderer>());
    check(object.component<engine::TrailRenderer>());
    const auto* const particles = object.component<engine::ParticleRenderer>();
    // A particle renderer is checked only while it is enabled, unlike the three kinds above. The
    // order of the conditions matters, since `check` also records what it finds.
    if (particles && particles->enabled() && check(particles) == Lack::kTexture) {
        VLog::Log("EffectCheck ----------");
    }

    for (engine::Transform* const child : object.transform().children()) {
        process(child->object(), root);
    }
}

bool EffectCheckTest::CreateTargetFolder() {
    std::error_code error;
    // A folder that exists already is no error, so a repeated check can write there too.
    fs::create_directories(kTargetFolder, error);
    return !error;
}

}  // namespace client
