// A client that loads bundles of a test's own making, frame by frame.
#pragma once

#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "tests/resources/download_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {

// `Folders` is the fixture below: with or without a service to download from.
template <typename Folders>
class Loading : public Folders {
protected:
    // The resource list is written into the package before the service is reset, so the file is
    // already there when Reset runs.
    Loading() {
        Folders::make_file(this->package + "/pack/rawpack/local_res.json", "{\"/none\":{}}");
        Folders::service().Reset();
        zClientProxy::instance = &engine::SceneObject::create("driver")->transform();
    }
    // Teardown lets delayed unloads finish while the batch manager still exists, then destroys the
    // manager, the scene and the remaining assets, and counts objects last.
    ~Loading() override {
        // The two delays are added, so a bundle that has to wait out both, one after the other, is
        // still covered.
        frames(Util::DelayUnloadFrameConnt + CommonConst::BundleDelayUnLoadFrame);
        BatchManager::DestroyInstance();
        // The roots are copied first because destroying one changes the collection being walked;
        // the assets below are copied for the same reason.
        for (engine::Transform* root : std::vector(engine::Scene::roots())) {
            engine::destroy_now(&root->object());
        }
        for (engine::Asset* asset :
             std::vector(engine::Asset::all().begin(), engine::Asset::all().end())) {
            engine::destroy_now(asset);
        }
        engine::Objects::end_frame();
        EXPECT_EQ(engine::Objects::alive(), 0u) << "a bundle was left open";
    }

    static BatchManager& loads() { return BatchManager::Instance(); }

    // A downloaded bundle; its path.
    std::string bundle(const std::string& name, const tools::BundleFiles& files) {
        // The same path names the file under the writable folder and the service's record of it,
        // so the two have to match.
        const std::string path = Util::GetAssetPath(name);
        const auto bytes = tools::pack_bundle(files);
        Folders::make_file(this->writable + path, as_text(bytes));
        Folders::service().UpdateRes(path, 1, "");
        return path;
    }
    std::string text_bundle(const std::string& name) {
        // For "a" this makes "a.kessab" holding "a.txt" with the text "a", so a loaded asset
        // reveals which bundle it came from.
        return bundle(name + ".kessab", {{name + ".txt", name}});
    }

    // The engine goes first, then the service, and the loads last, so they see what both did in
    // the same frame.
    static void frame() {
        engine::Frame::run();
        Folders::service().Update(0);
        loads().OnLateUpdate();
    }
    // Zero or a negative count runs no frame.
    static void frames(int count) {
        while (count-- > 0) frame();
    }
    template <typename Condition>
    static void frames_until(Condition holds) {
        run_frames_until(frame, holds);
    }

    static bool has_logged(const std::string& text) { return Folders::logged(text) > 0; }
};

using LoadingTest = Loading<ResServiceTest>;

// An object that is not a text asset gives "none", so no test text should be that word.
inline std::string text_of(engine::Object* asset) {
    const auto* text = engine::as<engine::TextAsset>(asset);
    return text ? text->text() : "none";
}

}  // namespace client
