/*
 * Puts a video into a plain file, since the player opens a path, and plays it in a new widget.
 * `LoadVideo` starts the routine `ExportVideo`, which fetches the file, builds widget and player
 * and has the player prepare. From there the player's callbacks carry on: the script gets the
 * widget, or a damaged file is dropped and the routine runs once more. Parent and widget can be
 * destroyed during each wait, so they are held as `Ref` and tested afterwards.
 */
#include "media/video_helper.h"

#include <filesystem>
#include <system_error>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/device.h"
#include "engine/application/disk.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/graphics.h"
#include "engine/scene/scene_object.h"
#include "engine/video/video_player.h"
#include "resources/store/exported_video.h"
#include "resources/store/res_service.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using engine::LuaFunction;
using engine::RenderTexture;
using engine::VideoPlayer;

// A failed move is only logged, and the caller goes on with whatever lies at the export path.
void move_download(const std::string& download, const std::string& export_path) try {
    engine::put_in_place(download, export_path);
} catch (const std::system_error& error) {
    VLog::LogError("{0}", error.what());
}

// The strings are taken by value: the coroutine has to own them across its waits.
engine::Routine copy_out(std::string video, std::string bundle_path, std::string export_path) {
    VLog::Log("第一次加载视频，需要解压  -> {0}", export_path);
    ResLoadInfo info = ResService::Instance().GetResLoadInfo(bundle_path);
    if (!info.Exist()) {
        VLog::Log("[KeyPath]播放视频[{0}]出错, 包内不存在视频", video);
        co_return;
    }
    const std::optional<Bytes>& data = info.GetData();
    const bool empty = !data || data->empty();
    if (empty) VLog::LogError("解压视频得到的数据为空或者不存在数据");
    co_await engine::next_frame();
    // Empty data leaves no file behind, so that the next `LoadVideo` tries to copy again instead
    // of taking an empty file for the video.
    if (!empty) FileHelperEx::WriteFile(*data, export_path, false);
    co_await engine::next_frame();
}

// For a video that can't be played. A damaged file goes, and then another copy may do. Whether a
// download is damaged is for the store to say, which knows it in its own place.
bool drop_damaged(const std::string& bundle_path, const std::string& export_path) {
    ResService& store = ResService::Instance();
    const ResLoadInfo info = store.GetResLoadInfo(bundle_path);
    if (info.status() == READ_PERSISTENTDATA) {
        // `ExportVideo` has moved the download away, so it goes back first. When the answer is
        // false no second try follows, and a file that is still there is moved again by the next
        // `LoadVideo`.
        move_download(export_path, Util::GetWritablePath(bundle_path));
        return store.drop_if_damaged(bundle_path);
    }
    std::error_code ignored;
    // The copy is removed only if the store has the video to copy anew. A file that wasn't there
    // or can't be removed gives false, which rules out a second try.
    return info.Exist() && std::filesystem::remove(export_path, ignored);
}

// A widget that shows what its new player plays, and black until then.
VideoPlayer* make_player(UITexture& widget) {
    const Ref<RenderTexture> texture =
        RenderTexture::take({engine::Screen::width(), engine::Screen::height()});
    const engine::TargetPair before = engine::Graphics::target();
    // Clearing works on the current target, so the one that was set is put back right after.
    engine::Graphics::set_target(texture.get());
    engine::Graphics::clear(true, false, {0, 0, 0, 1});
    engine::Graphics::set_target(before.color, before.depth);
    widget.set_mainTexture(texture.get());
    // Not back into the pool: a widget destroys the render texture that it shows.
    widget.OnDestroyCallback.add([texture] { engine::destroy(texture.get()); });

    auto* const player = widget.object().add_component<VideoPlayer>();
    player->target = texture;
    player->audio_source = widget.object().add_component<engine::AudioSource>();
    widget.OnDestroyCallback.add([player = Ref<VideoPlayer>(player)] { destroy(player.get()); });
    return player;
}

engine::Routine ExportVideo(std::string video, Ref<SceneObject> parent, LuaFunction cb,
                            LuaFunction errcb, bool is_second_try = false) {
    // Noted before the first wait: later, a null parent could mean that none was given or that it
    // has been destroyed.
    const bool has_parent = static_cast<bool>(parent);
    const std::string bundle_path =
        Util::NormalizePath(format("/assetbundle/{0}/videos/{1}.kessab", Util::GetOsType(), video));
    VLog::Log("视频原路径为{0}", bundle_path);
    const std::string download = Util::GetWritablePath(bundle_path);
    const std::string export_path = Util::GetWritablePath(exported_video(bundle_path));
    VLog::Log("释放后的视频路径为{0}", export_path);

    // The download is looked for first, because it has to replace a copy of an older version.
    // Otherwise an existing copy is used as it is, and only without one is the store asked.
    if (file_exists(download)) {
        VLog::Log("第一次加载视频，视频为更新文件，重命名 {0}", video);
        move_download(download, export_path);
    } else if (!file_exists(export_path)) {
        co_await copy_out(video, bundle_path, export_path);
    }
    if (has_parent && !parent) co_return;

    const Ref<UITexture> widget = UITexture::Create(parent.get());
    const Ref<VideoPlayer> player = make_player(*widget);
    co_await engine::next_frame();
    if (!widget || !player) co_return;

    player->path = export_path;
    const auto tell_of_error = [video, errcb](VideoPlayer*, const std::string& why) {
        VLog::Log("播放视频[{0}]出错:{1}", video, why);
        errcb.call();
    };
    // The lambda copies all it needs, since the routine has ended by the time the player reports.
    player->on_error = [=](VideoPlayer* failed, const std::string& why) {
        if (widget) engine::destroy(&widget->object());  // nobody else knows it yet
        // On the second try `drop_damaged` isn't asked any more, so a video is tried twice at most
        // before `errcb` comes.
        if (is_second_try || !drop_damaged(bundle_path, export_path)) {
            return tell_of_error(failed, why);
        }
        zClientProxy::StartRoutineFunc(ExportVideo(video, parent, cb, errcb, true));
    };
    player->on_prepared = [video, cb, widget, tell_of_error](VideoPlayer* prepared) {
        // From here on the script has the widget, so a later error is only reported: nothing is
        // destroyed or tried again.
        prepared->on_error = tell_of_error;
        VLog::Log("视频准备完毕[{0}]", video);
        if (widget) cb.call(widget.get(), prepared);
    };
    // Comes last, when both callbacks are in place to hear the result.
    player->prepare();
}

}  // namespace

void VideoHelper::LoadVideo(std::string video, SceneObject* parent, LuaFunction cb,
                            LuaFunction errcb) {
    refuse_parent_segments(video);  // it names a file that is moved
    // Without the proxy no routine can run, and neither callback comes.
    if (!zClientProxy::instance) return;
    zClientProxy::StartRoutineFunc(
        ExportVideo(std::move(video), parent, std::move(cb), std::move(errcb)));
}

void Util::LoadVideo(std::string_view video, SceneObject* parent, const LuaFunction& cb,
                     const std::optional<LuaFunction>& errcb) {
    VideoHelper::LoadVideo(std::string(video), parent, cb, errcb.value_or(nullptr));
}

}  // namespace client
