// `MediaTest`: a UI with the loaders behind it, ticked as the driver does.
#pragma once

#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/scene/frame.h"
#include "resources/loading/batch_manager.h"
#include "resources/store/res_service.h"
#include "tests/media/ear.h"
#include "tests/support/player.h"

namespace client {

class MediaTest : public PlayerTest {
protected:
    // Lists one packaged resource at version 1 and has the list in place before the service is
    // reset. The driver object stands in for the client proxy and survives scene changes.
    explicit MediaTest(const std::string& packaged = "/none") {
        make_file(package + "/pack/rawpack/local_res.json",
                  "{\"" + packaged + "\": {\"version\": 1}}");
        ResService::Instance().Reset();
        SceneObject* const driver = SceneObject::create("driver");
        driver->keep_across_scenes();
        zClientProxy::instance = &driver->transform();
    }
    ~MediaTest() override { engine::Frame::overlay.remove(ticks_); }

    // As an update leaves it.
    void download(const std::string& name, std::string_view content) const {
        // The same path serves for the file and for the service's record, so the two agree.
        const std::string path = Util::GetAssetPath(name + ".kessab");
        make_file(writable + path, content);
        ResService::Instance().UpdateRes(path, 1, "");
    }

    void pass(double seconds) { frames(int(seconds / kFrameTime)); }

private:
    // Ticks the batch manager in each frame's overlay step. The number is kept so that the
    // destructor can remove it, or the ticks would go on into later tests.
    const int ticks_ = engine::Frame::overlay.add([] { BatchManager::Instance().OnLateUpdate(); });
};

}  // namespace client
