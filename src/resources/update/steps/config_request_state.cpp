#include "resources/update/steps/config_request_state.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/settings/client_info.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/device.h"
#include "engine/application/time.h"
#include "net/http/http_address.h"
#include "platform/activity_helper.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"
#include "resources/download/www_downloader2.h"
#include "resources/store/res_service.h"
#include "resources/update/download_manager.h"
#include "resources/update/launch/http_parser.h"
#include "resources/update/launch/launch_request.h"
#include "resources/update/launch/launch_settings.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"

namespace client {
namespace {

constexpr float kAskAgain = 15;  // seconds
constexpr int kAskAgainTimes = 3;
constexpr float kAskSecondAddress = 1;
constexpr double kCheckingPerFrame = 0.005;  // seconds

void finish() {
    UILoadPanel::Instance()->SetProcess(1);
    UpdateControllerEx::Instance().ToUpdateFinish();
}

void fail(LoadingError error) { UpdateControllerEx::Instance().ToUpdateError(error); }

bool pays_for_data() {
    const ZDevice& device = ZDevice::Instance();
    return !device.isWifiConnected() &&
           (device.is2GConnected() || device.is3GConnected() || device.is4GConnected());
}

// What the client has downloaded of a list in that very version, but with another content: the
// studio has corrected it since. One query for all takes a tenth of the time of one for each.
std::unordered_set<std::string_view> corrected(const DiffFileList& files) {
    std::unordered_set<std::string_view> found;
    if (!WWWDownloader2::BCheckMd5) return found;
    ResService::Instance().for_each_download([&](const ResDatabase::FileRow& file) {
        const auto listed = files.list.find(file.path);
        if (listed == files.list.end()) return;
        const auto& [path, info] = *listed;
        if (info.version == file.version && !info.md5.empty() &&
            in_lower_case(info.md5) != in_lower_case(file.md5)) {
            found.insert(path);
        }
    });
    return found;
}

// Leaves in the answer what a broken-off update still lacks. The studio may have corrected its list
// since, so the note of it stands in only where the answer has none. That is tried once.
void resume(MobileJsonTable& answer) {
    VLog::Log("[keypath] update with tmp_download.json");
    ResService& service = ResService::Instance();
    service.SetTempVersion(ResService::kNoBrokenOffUpdate);
    DiffFileList unfinished;
    try {
        unfinished = JsonHelper::ToObject<DiffFileList>(
            FileHelperEx::ReadAllText(DownloadManager::kCheckpoint));
    } catch (const JsonError&) {
        return VLog::Log("[KeyPath] tmp_download.json is broken, go to download diff list");
    }
    DiffFileList& files = answer.diff_file_list;
    // Archives and plain files can't stand in for each other.
    if (unfinished.file_type != files.file_type) return;
    if (!answer.has_diff_file_list) {
        files = std::move(unfinished);
        return;
    }
    // What is there of archives is looked at as they are handed out.
    if (files.file_type == FileType::ZipFile) return;
    DiffFileList lacking{.list = {}, .size = 0, .file_type = files.file_type};
    const auto others = corrected(files);
    for (const auto& [path, info] : files.list) {
        if (unfinished.list.count(path) > 0 || others.contains(path) ||
            service.CheckIsNeedUpdate(path, info.version)) {
            lacking.add(path, info);
        }
    }
    files = std::move(lacking);
}

template <typename Unwanted>
void leave_out(DiffFileList& files, Unwanted is_unwanted) {
    const auto listed = std::exchange(files.list, {});
    for (const auto& [path, info] : listed) {
        if (is_unwanted(path, info)) {
            files.size = std::max<std::int64_t>(files.size - info.size, 0);
        } else {
            files.list.emplace(path, info);
        }
    }
}

void leave_out_what_cant_come(DiffFileList& files) {
    leave_out(files, [](const std::string& path, const DataInfo&) {
        return !ResService::Instance().can_come(path);
    });
}

// Of all archives that there are, which is what the service tells a small client.
void leave_out_what_was_unpacked(MobileJsonTable& answer) {
    if (answer.diff_file_list.file_type != FileType::ZipFile) return;
    for (DiffFileList* const files : {&answer.diff_file_list, &answer.archives}) {
        leave_out(*files, [](const std::string& path, const DataInfo& info) {
            return ResService::Instance().has_unpacked(path, info);
        });
    }
}

}  // namespace

const engine::Reset ConfigRequestState::reset_{prelogin_flag};

void ConfigRequestState::enter() {
    _bConfigResponsed = _resendConfig = _isConfirmingUpdate = false;
    _bConfigResponseFailedTimes = _requestCount = 0;
    _requestTime = _resendConfigTime = 0;

    // Services on this machine, as developers run them, answer without any network too.
    if (!ClientInfo::bIsAppstore && !is_on_this_machine(ClientInfo::ConfigUrl) &&
        !engine::Device::current().online()) {
        return fail(LoadingError::LS_NO_INTERNET_ERROR);
    }
    if (!ActivityHelper::checkSDCardUsable()) return fail(LoadingError::LS_SD_CARD_UNMOUNT);
    tip_.show(UILoadPanel::text("request_mobile_config", "正在发送更新请求"));

    DownloadManager::Instance().set_aside();
    ResService& service = ResService::Instance();
    service.has_lost_files = false;  // what was lost so far comes now
    service.StopDownloadOrWriteFile();
    service.Start();
    StartMobileConfigReqGet(ClientInfo::ConfigUrl);
}

void ConfigRequestState::quit() {
    _bConfigResponsed = true;
    _isConfirmingUpdate = false;
    check_.stop();
}

void ConfigRequestState::update(float seconds) {
    if (!_isConfirmingUpdate) tip_.update(seconds);
    if (_bConfigResponsed) return;

    _requestTime += seconds;
    if (_requestTime > kAskAgain) {
        if (_requestCount >= kAskAgainTimes) return fail(LoadingError::LS_CONFIG_FILE_ERROR);
        StartMobileConfigReqGet(ClientInfo::ConfigUrl);
        _requestTime = 0;
        ++_requestCount;
    }
    if (_requestTime < 10) UILoadPanel::Instance()->SetProcess(_requestTime / 100);

    if (_resendConfig) return;
    _resendConfigTime += seconds;
    if (_resendConfigTime > kAskSecondAddress) {
        _resendConfig = true;
        StartMobileConfigReqGet(ClientInfo::ConfigUrl2);
    }
}

void ConfigRequestState::StartMobileConfigReqGet(const std::string& configUrl) {
    request_launch_configuration(
        configUrl, [this](const HttpRequestResult& result) { MobileConfigCallBack(result); });
}

void ConfigRequestState::MobileConfigCallBack(const HttpRequestResult& result) {
    VLog::Log("[KeyPath] MobileConfigCallBack nCode: {0}", result.Status);
    if (!result.Error.empty()) {
        VLog::LogError("[KeyPath] MobileConfigCallBack error: {0}", result.Error);
    }
    if (_bConfigResponsed) {
        return VLog::Log("[KeyPath] mobile config already success, ignore the second config");
    }
    if (result.Status != 200) {
        if (result.Status == 404 && ++_bConfigResponseFailedTimes == 2) {
            VLog::LogError("[KeyPath] 404 at first two times, directory to config error");
            fail(LoadingError::LS_CONFIG_FILE_ERROR);
        }
        return;
    }
    const std::optional<std::string> answer = launch_configuration_text(result);
    if (!answer || answer->empty()) {
        return VLog::Log("[KeyPath] MobileConfigCallBack empry response");
    }

    MobileJsonTable table;
    try {
        table = read_mobile_json(HTTPParser::ParseVarneloJson(*answer));
        if (table.status == MobileJsonTable::kNoDifferenceList) {
            VLog::LogError(
                "[KeyPath] MobileConfig return status is 2, this lead to LS_CONFIG_DIFF_FILE_ERROR,"
                " check it.");
            return fail(LoadingError::LS_CONFIG_DIFF_FILE_ERROR);
        }
        if (table.status == MobileJsonTable::kConfigError) {
            VLog::LogError(
                "[KeyPath] MobileConfig return status is 1, this lead to LS_CONFIG_FILE_ERROR, "
                "check it.");
            return fail(LoadingError::LS_CONFIG_FILE_ERROR);
        }
        run_launch_settings(HTTPParser::ParseVarneloLua(*answer), table.lua_release);
    } catch (const std::exception& error) {
        return VLog::Log("[keypath] http请求更新失败, error = {0}", error.what());
    }
    _bConfigResponsed = true;
    UILoadPanel::Instance()->SetProcess(0.1f);
    follow(std::move(table));
}

void ConfigRequestState::follow(MobileJsonTable table) {
    const ResService& service = ResService::Instance();
    apply_launch_settings();
    VLog::Log("[KeyPath] resRoot: {0}", ClientInfo::resRoot);
    VLog::Log("[KeyPath] localVersion[{0}]  remoteVersion[{1}]  tempVersion[{2}]",
              service.GetGlobalVersion(), ClientInfo::remoteResVersion, service.GetTempVersion());
    VLog::Log("[KeyPath] sdkVersion: {0}", ClientInfo::sdkVersion);
    VLog::Log("[KeyPath] forceUpdateUrl: {0}", ClientInfo::forceUpdateUrl);

    const bool forced = ClientInfo::UpdateOption == ForceUpdateOption::FORCE_UPDATE;
    const bool is_playing = zClientProxy::IsReConnect;  // and so has logged in
    if (ClientInfo::IsUpdateAfterLogin) {
        if (forced && !is_playing) ClientInfo::bSkipUpdate = true;
    } else if (ClientInfo::CheckClientNeedUpdate() && forced) {
        return fail(LoadingError::LS_SDK_ERROR);
    }
    if (ClientInfo::bSkipUpdate) {
        CommonProxy::bSceneResDownload = CommonProxy::bPlayResDownload = false;
        VLog::Log("[KeyPath] Skipped resource update by platforma setting");
        UILoadPanel::Instance()->ShowTips(UILoadPanel::text("enter_game", "进入游戏中.."));
        return finish();
    }

    UILoadPanel::Instance()->ShowLoadCircle(false);
    if (ClientInfo::LoginMode == 1 && ClientInfo::login_in_loading && !is_playing &&
        std::exchange(prelogin_flag, false)) {
        VLog::Log("[KeyPath] login_in_loading");
        PlatformMsgHandler::WebLog("arouse_sdk");
        PlatformSDK::Instance().OpenLogin(nullptr);
    }
    if (ClientInfo::IsFullPackage()) {
        VLog::Log("[KeyPath] no need to open resource download");
        CommonProxy::bSceneResDownload = CommonProxy::bPlayResDownload = false;
        if (service.GetGlobalVersion() == ClientInfo::remoteResVersion) {
            VLog::Log("[KeyPath] MobileConfigCallBack set remote version download is true ");
            return UpdateControllerEx::Instance().ToUpdateFinish();
        }
        VLog::Log("[KeyPath] 游戏资源需要更新");
    } else {
        VLog::Log("[KeyPath] 非满包要走更新流程");
    }
    DoUpdateStaff(std::move(table));
}

void ConfigRequestState::DoUpdateStaff(MobileJsonTable table) {
    const int broken_off = ResService::Instance().GetTempVersion();
    const int local = ResService::Instance().GetGlobalVersion();
    if (broken_off == ClientInfo::remoteResVersion && broken_off != local) {
        if (file_exists(Util::GetWritablePath(DownloadManager::kCheckpoint))) {
            resume(table);
            return GoToDownload(std::move(table));
        }
        VLog::Log("[KeyPath] Can't find tmp_download.json");
    } else if (!ClientInfo::IsFullPackage()) {
        VLog::Log("[keypath] mini packege resource check diff_file_list");
    } else if (broken_off == local) {
        VLog::Log("[keypath] update with diff_file_list");
        return GoToDownload(std::move(table));
    } else {
        VLog::Log("[keypath] resource check diff_file_list");
    }
    check_ = zClientProxy::StartRoutineFunc(ResourceCheck(std::move(table)));
}

engine::Routine ConfigRequestState::ResourceCheck(MobileJsonTable table) {
    const ResService& service = ResService::Instance();
    DiffFileList& files = table.diff_file_list;
    if (!files.list.empty() && files.file_type == FileType::NormalFile) {
        const std::string tip = UILoadPanel::text("resource_check", "正在检查资源");
        tip_.set_text(tip);
        UILoadPanel::Instance()->ShowSimpleTipsPanel(tip);
        co_await engine::next_frame();

        VLog::Log("[keypath] ResourceCheck begin");
        DiffFileList needed;
        double begin = engine::Time::real();
        const auto others = corrected(files);
        for (const auto& [path, info] : files.list) {
            if (others.contains(path) || service.CheckIsNeedUpdate(path, info.version)) {
                needed.add(path, info);
            }
            if (engine::Time::real() - begin < kCheckingPerFrame) continue;
            co_await engine::next_frame();
            begin = engine::Time::real();
        }
        files = std::move(needed);
        VLog::Log("[keypath] ResourceCheck end");
        UILoadPanel::Instance()->CloseSimpletipsPanel();
    }
    VLog::Log(
        "[keypath] GoToDownload  outResList.list.Count[{0}]  ClientInfo.localResVersion[{1}] "
        "ClientInfo.remoteResVersion[{2}]",
        files.list.size(), service.GetGlobalVersion(), ClientInfo::remoteResVersion);
    check_ = nullptr;  // what comes now may end this step, but not this routine
    GoToDownload(std::move(table));
}

void ConfigRequestState::GoToDownload(MobileJsonTable table) {
    ResService& service = ResService::Instance();
    const int version = ClientInfo::remoteResVersion;
    DiffFileList& files = table.diff_file_list;
    leave_out_what_cant_come(files);
    // A full client needs the server's list only to know what is new in the archives.
    const bool full = ClientInfo::IsFullPackage();
    if (!full) leave_out_what_was_unpacked(table);
    const bool needs_list =
        !full || (!table.archives.list.empty() && !table.remote_file_md5.empty());
    DiffFileList lists;
    const auto add_list = [&](const char* name, const std::string& md5, std::int64_t size) {
        lists.add(
            ResService::GetRemoteListPath(name),
            {.priority = DownloadPRI_Necessary, .md5 = md5, .version = version, .size = size});
    };
    if (needs_list) add_list("remote_file", table.remote_file_md5, table.remote_file_size);
    if (!full && !service.ignoreRemainJson) {
        add_list("remain_file", table.remain_file_md5, table.remain_file_size);
    }
    // Only the answer vouches for the lists, and only they for what comes later. Those that a
    // package brings may be of the same release, and yet lack what downloads are checked by.
    const auto holds = [](const auto& list) {
        const auto& [path, info] = list;
        if (info.md5.empty()) return true;
        const std::optional<Bytes> content = FileHelperEx::ReadAllBytes(path);
        return content && (!WWWDownloader2::BCheckMd5 ||
                           CommonProxy::MD5Buffer(*content) == in_lower_case(info.md5));
    };
    if (files.list.empty() && service.GetGlobalVersion() == version &&
        std::ranges::all_of(lists.list, holds)) {
        return finish();
    }
    tip_.show(UILoadPanel::text("downing_files", "正在下载最新文件"));
    for (const auto& [path, info] : lists.list) files.add(path, info);
    if (files.list.empty()) return finish();

    const std::int64_t space = ActivityHelper::getSDCardAvailaleSize();
    VLog::Log("[KeyPath] Available system space: {0}", space);
    if (space < files.size) return fail(LoadingError::LS_SPACE_NOT_ENOUGH);

    UpdateControllerEx::Instance().SetZipFileList(
        std::move(table.archives), needs_list ? std::nullopt : std::optional(version));
    if (!ClientInfo::nowifi_download_tips || !pays_for_data()) {
        return UpdateControllerEx::Instance().ToFileDownload(std::move(files));
    }
    _isConfirmingUpdate = true;
    UILoadPanel* const panel = UILoadPanel::Instance();
    panel->ShowTips(
        UILoadPanel::text("confirm_update_tips", "你当前未使用Wifi，，是否使用手机流量下载资源?"));
    const std::int64_t size = files.size;
    panel->ShowConfirmUpdateButton(true, size, [this, files = std::move(files)](bool sure) {
        // One answer counts, for as long as the question stands.
        if (!std::exchange(_isConfirmingUpdate, false)) return;
        if (sure) {
            VLog::Log("[KeyPath]GoToDownload User sure to download resource without wifi");
            UpdateControllerEx::Instance().ToFileDownload(files);
        } else {
            VLog::Log("[KeyPath]GoToDownload User cancel download");
            fail(LoadingError::LS_USER_CANCEL_UPDATE);
        }
    });
}

}  // namespace client
