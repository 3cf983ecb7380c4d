#include "platform/classes.h"

#include "engine/object/describe.h"
#include "platform/input/cs_sleep_manager.h"
#include "platform/input/input_ctrl.h"
#include "platform/input/joystick_input.h"
#include "platform/platform_sdk.h"
#include "platform/services/iflytek_voice_helper.h"
#include "platform/services/notice_push.h"
#include "platform/services/sound_player.h"
#include "platform/services/sound_recorder.h"
#include "platform/services/web_view.h"
#include "platform/services/web_view_util.h"
#include "platform/zdevice.h"

namespace client {

void add_platform_classes() {
    // Not `PlatformMsgHandler`: layouts could then have one, and call what only the host may.
    engine::Classes::add<PlatformSDK, Singleton<PlatformSDK>, ZDevice, Singleton<ZDevice>>();
    engine::Classes::add<CSSleepManager, InputCtrl, JoystickInput>();
    engine::Classes::add<IflytekVoiceHelper, Singleton<IflytekVoiceHelper>, NoticePush, SoundPlayer,
                         Singleton<SoundPlayer>, SoundRecorder, Singleton<SoundRecorder>, WebView,
                         WebViewUtil>();
}

}  // namespace client
