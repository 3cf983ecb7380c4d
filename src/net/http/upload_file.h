// `UploadFile`: players' pictures. Scripts send one to a web service, or fetch one and keep it as a
// JPEG or PNG file.
//
// Any number of transfers may run at once. Each has its own callback, which is called once, in a
// later frame, and then let go; the object itself may be gone by then. Main thread.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "net/http/http_params.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class UploadFile {
public:
    // The text is the server's answer to an upload, or what went wrong; a download that succeeds
    // has none.
    using CallBack = std::function<void(bool success, std::optional<std::string_view> text)>;

    // For all transfers from here on: the form's fields of uploads, the query of downloads.
    void SetParams(std::string_view key, std::string_view value) { params_.set(key, value); }

    void StartUploadFile(const std::string& url, const std::string& path, CallBack callback);

    // The path is absolute; its folder is made if it's missing.
    void StartDownLoadFile(const std::string& url, CallBack callback, const std::string& path);
    void StartDownLoadPngFile(const std::string& url, CallBack callback, const std::string& path);

    static void describe(engine::Describe<UploadFile>& c);

private:
    HttpParams params_;
};

}  // namespace client
