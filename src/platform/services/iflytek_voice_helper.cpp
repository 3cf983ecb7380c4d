/*
 * Sends speech requests to the host by name and passes its later answers to the scripts'
 * functions. A start stores the two functions and then calls the host; `OnVoiceFinish` and
 * `OnVolumeChange` call whichever are stored when the host tells something. They are static, so a
 * second start replaces those of the first.
 */
#include "platform/services/iflytek_voice_helper.h"

#include "engine/application/application.h"
#include "engine/object/describe.h"
#include "platform/bridge_text.h"
#include "platform/platform_sdk.h"
#include "platform/services/voice_result.h"

namespace client {

using engine::LuaFunction;

const engine::Reset IflytekVoiceHelper::reset_{m_voice_finish_handler, m_volume_change_handler};

void IflytekVoiceHelper::VoiceSetPath() const {
    PlatformSDK::Instance().CallPlatformFunc("VoiceSetPath",
                                             engine::Application::folders.persistent);
}

void IflytekVoiceHelper::SetVoiceUseOpencoreCodec(bool use) const {
    PlatformSDK::Instance().CallPlatformFunc("SetVoiceUseOpencoreCodec",
                                             compact_json({{"isUseOpenCore", use}}));
}

bool IflytekVoiceHelper::VoiceStart(LuaFunction finished, LuaFunction volume_changed) const {
    // Stored before the host is asked, so that an early answer finds the new functions and not
    // those of the last start.
    m_voice_finish_handler = std::move(finished);
    m_volume_change_handler = std::move(volume_changed);
    PlatformSDK::Instance().CallPlatformFunc("VoiceStart");
    return true;
}

bool IflytekVoiceHelper::VoiceStop() const {
    PlatformSDK::Instance().CallPlatformFunc("VoiceStop");
    return true;
}

bool IflytekVoiceHelper::VoiceCancel() const {
    PlatformSDK::Instance().CallPlatformFunc("VoiceCancel");
    return true;
}

void IflytekVoiceHelper::OnVoiceFinish(std::string_view text) const {
    // The text "error" alone reaches the script as false, "error", 0 and an empty text. Other text
    // without its number is dropped, and the script hears nothing.
    const std::optional<VoiceResult> result = read_speech_result(text);
    if (!result) return;
    // Called through a copy, because the script may start again from within and so replace the
    // stored function while it runs.
    LuaFunction(m_voice_finish_handler)
        .call(result->ok, result->first, result->second, result->third);
}

void IflytekVoiceHelper::OnVolumeChange(int volume) const {
    LuaFunction(m_volume_change_handler).call(volume);
}

void IflytekVoiceHelper::describe(engine::Describe<IflytekVoiceHelper>& c) {
    using T = IflytekVoiceHelper;
    c.base<Singleton<T>>()
        .function<&T::VoiceSetPath>("VoiceSetPath")
        .function<&T::VoiceStart>("VoiceStart",
                                  "finished(success: boolean, name: string, seconds: integer, "
                                  "words: string), volumeChanged(volume: integer)")
        .function<&T::SetVoiceUseOpencoreCodec>("SetVoiceUseOpencoreCodec", "use")
        .function<&T::VoiceStop>("VoiceStop")
        .function<&T::VoiceCancel>("VoiceCancel");
}

}  // namespace client
