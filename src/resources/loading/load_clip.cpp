/*
 * Wraps the loading of one clip into a batch with a single bundle, whose completion looks up the
 * clip and hands it on.
 */
#include "resources/loading/load_clip.h"

#include "core/text/format.h"
#include "core/util/util.h"
#include "engine/audio/audio_clip.h"
#include "resources/loading/batch_manager.h"

namespace client {

void load_clip(std::string_view asker, std::string_view folder, std::string_view name,
               AssetPRI priority, Once<void(engine::AudioClip*)> done, BatchOptions options) {
    const std::string path = Util::GetAssetPath(format("{0}/{1}.kessab", folder, name));
    // The name is copied, since the view may be gone by the time the batch completes.
    auto take = [asset = std::string(clip_name_of(name)),
                 done = std::move(done)](WWWLoaderBatch batch) mutable {
        // An invalid batch ends here without done; a valid one has its only loader at index 0.
        if (!batch.CheckBatchValid()) return;
        auto* const clip = batch.dependentLoaderQueue()[0]->Load<engine::AudioClip>(asset);
        if (clip) clip->load_data();
        done(clip);
    };
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch =
        loads.CreateBatchLoader(std::string(asker) + path, std::move(take), std::move(options));
    loads.AddDependentLoaderToBatch(batch, path, priority);
    batch.CmpInsertElementToBatch();
}

}  // namespace client
