// A client that brings its files up to date, in a process that can be killed:
//
//     downloading_client FOLDER SERVER
//
// It prints a line once it has asked for them. The exit code is 0 when all of them are new.
#include <cstdio>

#include "core/settings/client_info.h"
#include "core/settings/common_proxy.h"
#include "core/util/util.h"
#include "resources/store/res_service.h"
#include "tests/resources/updated_files.h"

int main(int count, char** words) {
    using namespace client;
    using namespace client::updated_files;
    if (count != 3) return 2;
    Util::m_persistent_data_path = words[1];
    ClientInfo::resRoot = words[2];
    WWWDownloader2::sizeAllowResumeDownload = 100'000;
    ResService& service = ResService::Instance();
    service.Reset();
    service.Start();
    int waiting = 0;
    bool failed = false;
    const auto heard = make_download_callback([&](const DownResInfo& info) {
        failed |= info.Result != DownloadResult::SUCCESS;
        --waiting;
    });
    for (int file = 0; file < kCount; ++file) {
        DownResInfo info;
        info.Path = path_of(file);
        if (!service.CheckIsNeedUpdate(info.Path, kNew)) continue;
        const std::string wanted = content_of(file, kNew);
        info.OutputPath = Util::GetWritablePath(info.Path);
        info.md5 = CommonProxy::MD5Buffer(as_bytes(wanted));
        info.size = static_cast<std::int64_t>(wanted.size());
        info.version = kNew;
        info.priority = file < kSmall ? DownloadPRI_Common : DownloadPRI_High;
        info.Callback = heard;
        service.CreateNewLoadQuest(info);
        ++waiting;
    }
    std::puts("downloading");
    std::fflush(stdout);
    while (waiting > 0 && !failed) service.Update(0);
    ResService::DestroyInstance();
    return failed;
}
