// A resource service that downloads from a service on this machine, with frames that the test runs.
#pragma once

#include "core/settings/client_info.h"
#include "tests/resources/res_service_fixture.h"
#include "tests/support/run_frames.h"
#include "tools/studio_service/http_service.h"

namespace client {

class DownloadTest : public ResServiceTest {
protected:
    DownloadTest() {
        ClientInfo::resRoot = studio.url("/res");
        ClientInfo::resRootBak = studio.url("/backup");
        ClientInfo::remoteResVersion = 9;
        make_file(package + "/pack/rawpack/local_res.json", "{\"/other\":{}}");
        service().Reset();
        service().Start();
    }
    ~DownloadTest() override { end_client(); }  // before the service

    // The address that a resource is fetched from, without its query.
    static std::string at(const std::string& path, const std::string& root = "/res") {
        return root + "/" + path;
    }

    void publish(const Files& files) {
        server_has(files);
        for (const auto& [path, file] : files) studio.answer(at(path), {.body = file.content});
    }

    DownResInfo request(const std::string& path, int version, const std::string& content,
                        int priority = DownloadPRI_Common) {
        DownResInfo info;
        info.Path = path;
        info.OutputPath = writable + path;
        info.version = version;
        info.md5 = CommonProxy::MD5Buffer(as_bytes(content));
        info.size = static_cast<std::int64_t>(content.size());
        info.priority = priority;
        info.Callback = heard;
        return info;
    }

    // Runs frames until the condition holds.
    template <typename Condition>
    static void run_until(Condition holds) {
        run_frames_until([] { service().Update(0); }, holds);
    }
    DownResInfo answer() {
        run_until([this] { return !answers.empty(); });
        DownResInfo first = answers.front();
        answers.erase(answers.begin());
        return first;
    }
    // Downloads it once, and returns how that ended.
    DownloadResult download(DownResInfo info) {
        service().CreateNewLoadQuest(std::move(info));
        return answer().Result;
    }

    std::vector<std::string> requested() const {
        std::vector<std::string> paths;
        for (const service::Request& request : studio.requests()) paths.push_back(request.path());
        return paths;
    }

    service::HttpService studio;
    std::vector<DownResInfo> answers;
    const DownloadFileCompleteCallback heard =
        make_download_callback([this](const DownResInfo& info) { answers.push_back(info); });
};

}  // namespace client
