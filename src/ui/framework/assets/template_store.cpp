/*
 * Loads window layouts and keeps the originals in `WindowTemplate`, to be used again until they
 * time out or are unloaded. `request` answers from that list or loads the bundle, and may wait for
 * a download and then start over. `done` is moved along through these steps, so that it is
 * answered at the end of whichever path is taken. Expiry isn't automatic: somebody has to call the
 * unload methods.
 */
#include "ui/framework/assets/template_store.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "ui/framework/assets/ui_bundles.h"

namespace client {
namespace {

SceneObject* take_layout(const WWWLoaderBatch& batch, const std::string& layout) {
    // An invalid batch gives null without a log entry here. The message below is for a bundle that
    // lacks the object.
    if (!batch.CheckBatchValid()) return nullptr;
    const WWWLoader& loader = *batch.dependentLoaderQueue().front();
    SceneObject* const original = take_object(loader, file_name_of(loader));
    if (!original) {
        VLog::Log(
            "[Key path: err happens! show window] load window end , but cant Instantiate window! "
            "window name:{0}",
            layout);
    }
    return original;
}

}  // namespace

TemplateStore::TemplateStore() = default;

// Those without a holder are in no scene that would end them.
TemplateStore::~TemplateStore() {
    for (const WindowTemplateInfo& kept : WindowTemplate) engine::destroy_now(kept.windowObj.get());
}

SceneObject* TemplateStore::use_kept(const std::string& layout, float timeOut) {
    // Templates destroyed elsewhere are dropped first, so that a match is one that still exists.
    std::erase_if(WindowTemplate, [](const WindowTemplateInfo& kept) { return !kept.windowObj; });
    const auto kept = std::ranges::find(WindowTemplate, layout, &WindowTemplateInfo::windowName);
    if (kept == WindowTemplate.end()) return nullptr;
    // Each use sets the limit anew: with 30 seconds, a template used at 100 and again at 120
    // expires after 150, not 130.
    kept->timeOut = timeOut;
    kept->startTime = engine::Time::real();
    return kept->windowObj.get();
}

void TemplateStore::request(const std::string& layout, float timeOut, Transform* holder,
                            Once<void(SceneObject*)> done, std::function<bool()> waits) {
    if (SceneObject* const kept = use_kept(layout, timeOut)) return done(kept);
    auto LoadWindowEnd = [this, layout, timeOut, holder = Ref(holder), done = std::move(done),
                          waits = std::move(waits)](WWWLoaderBatch batch) mutable {
        // Another request for this layout may have finished during the load. Without this check
        // the list would hold the layout twice.
        if (SceneObject* const kept = use_kept(layout, timeOut)) return done(kept);
        const WWWLoaderBatch::Loaders& loaders = batch.dependentLoaderQueue();
        if (loaders.front()->may_come_later() && waits && waits()) {
            return BatchManager::Instance().when_downloaded(
                loaders, waits,
                [this, layout, timeOut, holder, waits, done = std::move(done)](bool came) mutable {
                    if (!came) return done(nullptr);
                    // Starts from the beginning, so a template that has been kept in the meantime
                    // is used, and a new failure can lead to another wait.
                    request(layout, timeOut, holder.get(), std::move(done), std::move(waits));
                });
        }
        SceneObject* const original = take_layout(batch, layout);
        if (original) {
            original->set_name(layout);
            // The holder is a `Ref` because it may end during the load. The original then stays
            // without a parent.
            if (holder) original->transform().set_parent(holder.get(), false);
            // Listed before `done` runs, so that a request made from there finds it.
            WindowTemplate.push_back({layout, original, timeOut, engine::Time::real()});
        }
        done(original);
    };
    load_ui_bundle(ui_bundle::layout(layout), DownloadPRI_Layout, std::move(LoadWindowEnd));
}

void TemplateStore::try_again(const std::string& layout) {
    // Just sets the loading going. The result isn't used here, and no template is kept.
    load_ui_bundle(ui_bundle::layout(layout), DownloadPRI_Layout, [](const WWWLoaderBatch&) {});
}

void TemplateStore::LoadTemplate(const std::string& name, engine::LuaFunction callback) {
    load_ui_bundle(ui_bundle::layout(name), DownloadPRI_Superlative,
                   [callback = std::move(callback)](WWWLoaderBatch batch) {
                       if (!batch.CheckBatchValid() || !callback) return;
                       const WWWLoader& loader = *batch.dependentLoaderQueue().front();
                       // Copies the object and leaves the original in the bundle, unlike
                       // `take_layout`, which takes it out for good.
                       const auto* const original = loader.Load<SceneObject>(file_name_of(loader));
                       SceneObject* const made = original ? engine::copy(original) : nullptr;
                       if (made) made->set_name(file_name_of(loader));
                       callback.call(made);
                   },
                   {.patient = for_good});
}

void TemplateStore::unload(Templates::iterator kept) {
    if (kept == WindowTemplate.end()) return;
    // Erasing the entry invalidates `kept`, so the object is remembered first. It leaves the list
    // before it is destroyed.
    const Ref<SceneObject> original = kept->windowObj;
    WindowTemplate.erase(kept);
    engine::destroy_now(original.get());
    zClientProxy::UnloadUnusedAssets(1);
}

void TemplateStore::unload_one_expired() {
    const double now = engine::Time::real();
    // The list is in order of loading, not of last use, and the search stops at the first that has
    // expired.
    unload(std::ranges::find_if(WindowTemplate, [now](const WindowTemplateInfo& kept) {
        return now - kept.startTime > kept.timeOut;
    }));
}

void TemplateStore::unload_first() { unload(WindowTemplate.begin()); }

void TemplateStore::unload_all() {
    while (!WindowTemplate.empty()) unload_first();
}

}  // namespace client
