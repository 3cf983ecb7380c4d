/*
 * Tells the player why the update failed and decides when it begins anew. UpdateError has to be
 * set before the step is entered; enter() then works out the rest and shows the message, and
 * update() waits for the rest to pass or for the network to return. Other errors stay until
 * something else restarts the flow, such as the application gaining focus. The counter and the two
 * sizes outlive a visit, so each error is measured against the one before.
 */
#include "resources/update/steps/update_error_state.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/application/device.h"
#include "platform/platform_msg_handler.h"
#include "resources/store/res_service.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"

namespace client {
namespace {

using enum LoadingError;

struct Message {
    LoadingError error;
    std::string_view key, text;
};

// enter() uses the entry it finds without a fallback, so each error that this step can be entered
// with needs a line here.
constexpr Message kMessages[] = {
    {LS_FILE_RELEASE_FAILED, "file_release_error", "文件释放失败"},
    {LS_CONFIG_FILE_ERROR, "request_config_error", "请求配置文件失败，请检查网络"},
    {LS_SDK_ERROR, "force_update", "当前客户端版本过低，请先更新客户端"},
    {LS_FILE_DOWNLOAD_ERROR, "file_download_error", "文件下载失败"},
    {LS_TIMEOUT, "file_download_timeout", "文件下载超时"},
    {LS_MD5_NOT_MATCH, "file_md5_not_match", "文件下载校验失败"},
    {LS_EXTRACT_ERROR, "extract_error", "解压文件失败"},
    {LS_PLATFORM_ERROR, "platform_error", "本地配置文件有误"},
    {LS_NO_INTERNET_ERROR, "wifi_error", "没有网络，请检查网络连接"},
    {LS_SPACE_NOT_ENOUGH, "no_space_error", "内存空间不足"},
    {LS_SD_CARD_UNMOUNT, "sd_card_unmount", "sd卡加载失败"},
    {LS_USER_CANCEL_UPDATE, "cancel_update_error", "您取消了更新"},
    {LS_SERVER_IS_UPDATING, "server_updating", "服务器正在更新资源，请稍等片刻再重试打开游戏"},
    {LS_CONFIG_PARAMTER_ERROR, "config_paramter_error", "请求配置参数错误"},
    {LS_CONFIG_DIFF_FILE_ERROR, "diff_file_error", "差异文件生成失败"},
};

// The last two when the studio releases something in the middle of the update.
bool is_of_a_download(LoadingError error) {
    return error == LS_FILE_DOWNLOAD_ERROR || error == LS_TIMEOUT || error == LS_SPACE_NOT_ENOUGH ||
           error == LS_MD5_NOT_MATCH || error == LS_SERVER_IS_UPDATING;
}

// A failed configuration request is retried by time as well, but does not count as a failed
// download, so failures in a row do not lengthen its rest.
bool may_pass(LoadingError error) {
    return error == LS_CONFIG_FILE_ERROR || is_of_a_download(error);
}

// Seconds.
float rest_after(int failed_downloads) {
    constexpr float kShortest = 10, kLongest = 3600;
    // Doubles with each failure: 10 seconds after the first, 20 after the second, 40 after the
    // third, 2560 after the ninth. The tenth would give 5120 and is cut to 3600. The inner max
    // lets a count of 0 rest for 10 seconds too.
    return std::min(kShortest * std::exp2(float(std::max(failed_downloads - 1, 0))), kLongest);
}

float rest_after_wasted(std::int64_t bytes) {
    constexpr float kForAMegabyte = 2, kLongest = 120;
    // 30 megabytes give 60 seconds; from 60 megabytes on it stays at 120.
    return std::min(kForAMegabyte * float(bytes) / float(1 << 20), kLongest);
}

}  // namespace

void UpdateErrorState::enter() {
    const ResService& service = ResService::Instance();
    const std::int64_t wasted = service.wasted_download_size(), kept = service.kept_download_size();
    // exchange stores the new size and returns the old one, so this is true when more is kept than
    // at the last error.
    const bool has_come = kept > std::exchange(kept_size_, kept);
    if (has_come || !is_of_a_download(UpdateError)) failed_downloads = 0;
    // Adds one for a download error and nothing otherwise. A failure that still brought something
    // was set to 0 just above and so counts as the first.
    failed_downloads += is_of_a_download(UpdateError);
    // The longer rest wins: a first failure that wasted 30 megabytes waits 60 seconds, not 10.
    // Only the bytes wasted since the last error count.
    rest_ = std::max(rest_after(failed_downloads),
                     rest_after_wasted(wasted - std::exchange(wasted_size_, wasted)));
    const auto found = std::ranges::find(kMessages, UpdateError, &Message::error);
    const std::string message = UILoadPanel::text(found->key, found->text);
    UILoadPanel* const panel = UILoadPanel::Instance();
    panel->ShowLoadCircle(false);
    if (UpdateError == LS_USER_CANCEL_UPDATE) {
        panel->ShowTips(message);
    } else {
        panel->ShowErrTips(format("{0}   {1}({2})", message,
                                  UILoadPanel::text("error_code", "错误码"), UpdateError));
    }
    ResService::Instance().StopDownloadOrWriteFile();
    if (UpdateControllerEx::Failed) UpdateControllerEx::Failed();
}

void UpdateErrorState::update(float seconds) {
    if (may_pass(UpdateError)) {
        if ((rest_ -= seconds) > 0) return;
    } else {
        // Of the errors that time does not cure, only a missing network ends by itself, in the
        // first frame in which the device is online.
        if (UpdateError != LS_NO_INTERNET_ERROR || !engine::Device::current().online()) return;
        VLog::Log("[KeyPath] Network back to normal, quit update error state, net type is {0}",
                  PlatformMsgHandler::GetNetType());
    }
    UILoadPanel::Instance()->RestartResUpdate();
}

}  // namespace client
