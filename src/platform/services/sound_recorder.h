// `SoundRecorder`: voice notes. The host records and plays them; they are files in the writable
// folder's "record", and known by their names within that.
//
//     recorder:StartRecord(function(ok, name, seconds) recorder:PlayRecord(name) end,
//                          function(volume) end)
//     recorder:StopRecord()
//
// The two functions stay until the next start.
#pragma once

#include <string>
#include <string_view>

#include "core/singleton.h"
#include "engine/lua/values.h"

namespace client {

class SoundRecorder : public Singleton<SoundRecorder> {
public:
    static inline engine::LuaFunction m_record_finish_handler, m_volume_change_handler;

    // Both answer true.
    bool StartRecord(engine::LuaFunction finished, engine::LuaFunction volume_changed) const;
    bool StopRecord() const;

    void PlayRecord(const char* name) const;
    void EndRecord() const;  // ends the playing

    // Names come from other players: one that could lead out of "record" throws, as a failure of
    // the disk does. A leading "/" counts from there too.
    static std::string file_of(std::string_view name);
    void RemoveRecord(std::string_view name) const;  // if there is one
    void MoveRecord(std::string_view source, std::string_view destination) const;  // over it

    // What the host tells.
    void nativeOnRecordFinish(std::string_view text) const;
    void nativeOnVolumeChanged(std::string_view text) const;

    static void describe(engine::Describe<SoundRecorder>& c);
};

}  // namespace client
