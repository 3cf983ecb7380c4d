/*
 * Measures two ways of loading against the plain calls beneath them. The first group writes small
 * bundles to a temporary folder, registers them with the resource service and loads them as one
 * batch, against opening each file directly. The second encodes one picture and sends it many
 * times through the decoder thread, against calling the WebP library in a loop. Both tidy up
 * engine objects between runs, so that leftovers of one side don't weigh on the other.
 */
#include <webp/decode.h>
#include <webp/encode.h>

#include <cmath>
#include <filesystem>
#include <thread>

#include "bench/ratio.h"
#include "core/files/files.h"
#include "core/host.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/content/bundle.h"
#include "engine/content/classes.h"
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/pictures/tex_decoder.h"
#include "resources/store/res_service.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace {

using namespace client;

// Adds nothing to a component but its description; an instance of it serves as the client proxy.
struct Driver : engine::Component {
    static void describe(engine::Describe<Driver>& c) { c.base<engine::Component>(); }
};

const bench::Group batches([] {
    const auto folder = std::filesystem::temp_directory_path() / "loading_bench";
    std::filesystem::create_directories(folder / "assetbundle/android");
    host().persistent_data_path = [&] { return folder.string(); };
    Util::Initpath();
    VLog::m_out_to_file = false;
    ResService::Instance().Reset();
    engine::add_content_classes();
    zClientProxy::instance = engine::SceneObject::create("driver")->add_component<Driver>();

    std::vector<std::string> paths;
    for (int i = 0; i < 50; ++i) {
        const std::string name = std::to_string(i);
        paths.push_back(Util::GetAssetPath(name + ".kessab"));
        NewFile file(folder.string() + paths.back());
        file.write(tools::pack_bundle({{"a.txt", name}, {"b.txt", std::string(20000, 'b')}}));
        file.put_in_place();
        // Each bundle is registered under the path that the batch later asks for, once its file is
        // in place.
        ResService::Instance().UpdateRes(paths.back(), 1, "");
    }

    BatchManager& loads = BatchManager::Instance();
    bench::ratio(
        "a batch of 50 bundles, to opening the same files by hand", 1.5,
        [&] {
            // Aborts on an invalid batch, so a failed load can't count as a fast one, and then
            // hands the batch back by moving it.
            const auto loaded = [&](WWWLoaderBatch batch) {
                if (!batch.CheckBatchValid()) std::abort();
                loads.TryReleaseBatchImmediate(std::move(batch));
            };
            WWWLoaderBatch batch =
                loads.CreateBatchLoader("bench", loaded, {.immediateCallBack = true});
            for (const std::string& path : paths) {
                loads.AddDependentLoaderToBatch(batch, path, DownloadPRI_FromFile);
            }
            // Comes after all 50 paths were added. Nothing in this work runs a frame or waits; the
            // batch was created with its immediate callback switched on.
            batch.CmpInsertElementToBatch();
        },
        [&] {
            std::vector<engine::Bundle*> bundles;
            for (const std::string& path : paths) {
                bundles.push_back(engine::Bundle::open(folder.string() + path));
            }
            // Unloads in a second loop, so all 50 bundles are open at the same time, as they are
            // in a batch.
            for (engine::Bundle* bundle : bundles) bundle->unload(false);
        },
        engine::Objects::end_frame);
    std::filesystem::remove_all(folder);
});

// A picture with soft shapes, as textures have them.
Bytes picture(int side) {
    Bytes pixels;
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            for (const double part : {0.031, 0.017, 0.023}) {
                // The sum of the two waves lies between -2 and 2, so the value below stays between
                // 1 and 253 and fits a byte. The three factors give the three colour channels
                // different patterns.
                const double wave =
                    std::sin(x * part) * std::cos(y * part) + std::sin(x * y * 1e-4);
                pixels.push_back(static_cast<std::uint8_t>(127 + 63 * wave));
            }
        }
    }
    std::uint8_t* file = nullptr;
    // A row is side * 3 bytes, three to a pixel without padding, and 80 is the quality. The
    // library allocates the output, so it is copied and then given back with WebPFree.
    const std::size_t size = WebPEncodeRGB(pixels.data(), side, side, side * 3, 80, &file);
    Bytes bytes(file, file + size);
    WebPFree(file);
    return bytes;
}

const bench::Group decoding([] {
    constexpr int kSide = 1024, kPictures = 32;
    const Bytes file = picture(kSide);
    TexDecoder& decoder = TexDecoder::Instance();
    decoder.Start();
    // Raised to the whole number of pictures for this measurement and set to 1 after it.
    CommonConst::MaxOneFrameDecodeTextureCount = kPictures;
    bench::ratio(
        "32 WebP pictures through a decoder thread, to the library", 1.05,
        [&] {
            int decoded = 0;
            for (int i = 0; i < kPictures; ++i) {
                // All the pictures are queued under one key, and the decoding is started for that
                // key after the loop.
                decoder.AddMultiDecodeInfo("key", {.Tex_name = "picture",
                                                   .Jpg_buf = file,
                                                   .Mat = engine::make<engine::Material>(),
                                                   .category = TextureCategory::OtherTexture,
                                                   .Callback =
                                                       [&](const auto&, const auto& response) {
                                                           // Counts just the responses that bring pixels. The
                                                           // counter is captured by reference, and the loop
                                                           // below keeps it alive until all 32 have come.
                                                           decoded +=
                                                               response.image.pixels != nullptr;
                                                       },
                                                   .lossless = true});
            }
            decoder.StartMultiDecode("key", TexDecodePriority::UI);
            while (decoded < kPictures) {
                // Updates about once a millisecond, so a short wait after the last picture can be
                // part of the measured time.
                decoder.OnUpdate();
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        },
        [&] {
            for (int i = 0; i < kPictures; ++i) {
                // The configuration names no output memory, so the library allocates it for each
                // picture, and it has to be freed each time.
                WebPDecoderConfig config;
                WebPInitDecoderConfig(&config);
                config.options.no_fancy_upsampling = 1;
                // Flipping writes the rows from the bottom up.
                config.options.flip = 1;
                config.output.colorspace = MODE_RGB;
                WebPDecode(file.data(), file.size(), &config);
                WebPFreeDecBuffer(&config.output);
            }
        },
        [] {
            // Walks over a copy of the list, so that destroying assets can't upset the loop. This
            // also removes the materials made for each picture.
            for (auto* asset :
                 std::vector(engine::Asset::all().begin(), engine::Asset::all().end())) {
                engine::destroy_now(asset);
            }
            engine::Objects::end_frame();
        });
    decoder.OnDestroy();
    CommonConst::MaxOneFrameDecodeTextureCount = 1;
});

}  // namespace
