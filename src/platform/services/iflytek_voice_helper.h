// `IflytekVoiceHelper`: has the host turn the player's speech into text.
//
//     speech:VoiceStart(function(ok, first, second, third) end, function(volume) end)
//     speech:VoiceStop()          -- the result comes later; its fields are in `voice_result.h`
//
// The two functions stay until the next start.
#pragma once

#include <string_view>

#include "core/singleton.h"
#include "engine/lua/values.h"
#include "engine/reset.h"

namespace client {

class IflytekVoiceHelper : public Singleton<IflytekVoiceHelper> {
public:
    static inline engine::LuaFunction m_voice_finish_handler, m_volume_change_handler;

    void VoiceSetPath() const;  // tells the host the writable folder
    void SetVoiceUseOpencoreCodec(bool use) const;

    // All three answer true.
    bool VoiceStart(engine::LuaFunction finished, engine::LuaFunction volume_changed) const;
    bool VoiceStop() const;
    bool VoiceCancel() const;

    // What the host tells.
    void OnVoiceFinish(std::string_view text) const;
    void OnVolumeChange(int volume) const;

    static void describe(engine::Describe<IflytekVoiceHelper>& c);

private:
    static const engine::Reset reset_;
};

}  // namespace client
