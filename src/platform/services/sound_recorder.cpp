/*
 * Has the host record and play voice notes, and looks after their files in the "record" folder. A
 * start stores the scripts' two functions, makes the folder and then asks the host; the host's
 * later texts are parsed and go to the functions stored at that time. Removing and moving happen
 * here without the host, with names turned into paths by `file_of`.
 */
#include "platform/services/sound_recorder.h"

#include <filesystem>
#include <stdexcept>

#include "core/files/files.h"
#include "engine/application/application.h"
#include "engine/object/describe.h"
#include "platform/bridge_text.h"
#include "platform/platform_sdk.h"
#include "platform/services/voice_result.h"

namespace client {

namespace fs = std::filesystem;
using engine::Application, engine::LuaFunction;

bool SoundRecorder::StartRecord(LuaFunction finished, LuaFunction volume_changed) const {
    m_record_finish_handler = std::move(finished);
    m_volume_change_handler = std::move(volume_changed);
    // The folder is there before the host begins to record. If it can't be made, this throws and
    // the host isn't asked, though the new functions are already stored.
    fs::create_directories(file_of("local"));
    PlatformSDK::Instance().CallPlatformFunc("StartRecord", Application::folders.persistent);
    return true;
}

bool SoundRecorder::StopRecord() const {
    PlatformSDK::Instance().CallPlatformFunc("StopRecord");
    return true;
}

void SoundRecorder::PlayRecord(const char* name) const {
    PlatformSDK::Instance().CallPlatformFunc(
        "PlayRecord",
        compact_json({{"recordName", name}, {"path", Application::folders.persistent}}));
}

void SoundRecorder::EndRecord() const { PlatformSDK::Instance().CallPlatformFunc("EndRecord"); }

std::string SoundRecorder::file_of(std::string_view name) {
    // The system reads a path only up to a zero byte, so a name with one could mean another file
    // than the one checked here.
    if (name.find('\0') != name.npos) throw std::invalid_argument("this is no name of a record");
    // This looks at the name as it came; after `lexically_normal` the parent segments would be
    // resolved and no longer seen.
    refuse_parent_segments(name);
    // Joined as text because the path operator "/" would drop the folder before a name that begins
    // with "/". So "/local/1.ogg" ends as "record/local/1.ogg" in the writable folder.
    return fs::path(Application::folders.persistent + "/record/" + std::string(name))
        .lexically_normal();
}

void SoundRecorder::RemoveRecord(std::string_view name) const {
    if (const std::string file = file_of(name); file_exists(file)) fs::remove(file);
}

void SoundRecorder::MoveRecord(std::string_view source, std::string_view destination) const {
    // Both names are checked before the disk is touched.
    const fs::path from = file_of(source), to = file_of(destination);
    // The paths are compared in normal form, so "local//1.ogg" and "local/1.ogg" are one file and
    // nothing is moved.
    if (from == to) return;
    if (!file_exists(from)) throw std::runtime_error("there is no record " + std::string(source));
    // `rename` makes no folders, so a move to "a/b/1.ogg" needs "record/a/b" first.
    fs::create_directories(to.parent_path());
    fs::rename(from, to);
}

void SoundRecorder::nativeOnRecordFinish(std::string_view text) const {
    // Unlike with speech, a bare "error" has no number and is dropped; "error@0" reaches the
    // script as a failure.
    const std::optional<VoiceResult> result = read_record_result(text);
    if (!result) return;
    // A copy, since the script may start the next record from within and replace the stored
    // function.
    LuaFunction(m_record_finish_handler).call(result->ok, result->first, result->second);
}

void SoundRecorder::nativeOnVolumeChanged(std::string_view text) const {
    if (const auto volume = read_whole_number(text))
        LuaFunction(m_volume_change_handler).call(*volume);
}

void SoundRecorder::describe(engine::Describe<SoundRecorder>& c) {
    using T = SoundRecorder;
    c.base<Singleton<T>>()
        .property<&T::m_record_finish_handler>("m_record_finish_handler",
                                               "success: boolean, name: string, seconds: integer")
        .property<&T::m_volume_change_handler>("m_volume_change_handler", "volume: integer")
        .function<&T::StartRecord>("StartRecord",
                                   "finished(success: boolean, name: string, seconds: integer), "
                                   "volumeChanged(volume: integer)")
        .function<&T::StopRecord>("StopRecord")
        .function<&T::EndRecord>("EndRecord")
        .function<&T::PlayRecord>("PlayRecord", "name")
        .function<&T::RemoveRecord>("RemoveRecord", "name")
        .function<&T::MoveRecord>("MoveRecord", "source, destination")
        .function<&T::nativeOnRecordFinish>("nativeOnRecordFinish", "text")
        .function<&T::nativeOnVolumeChanged>("nativeOnVolumeChanged", "text");
}

}  // namespace client
