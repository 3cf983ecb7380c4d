#include "net/http/upload_file.h"

#include <stdexcept>
#include <system_error>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/text/text.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/lua/values.h"
#include "engine/object/describe.h"
#include "net/http/http_address.h"
#include "net/http/web_requests.h"

namespace client {

namespace {

using Encoder = Bytes (*)(const engine::Image& image);

Bytes encode_jpeg(const engine::Image& image) {
    constexpr int kQuality = 75;
    return engine::encode_jpeg(image, kQuality);
}

void save_image(const Bytes& answer, Encoder encode, const std::string& path) {
    const std::optional<engine::Image> image = engine::decode_image(answer);
    if (!image) throw std::runtime_error("the answer is no image");
    const Bytes file = encode(*image);
    if (file.empty() || !FileHelperEx::WriteFile(file, path, false)) {
        throw std::runtime_error("can't write " + path);
    }
}

void download(const std::string& url, UploadFile::CallBack callback, const std::string& path,
              Encoder encode) {
    WebRequests::Instance().start(
        [=](engine::StopToken stop) {
            HttpResponse answer =
                http_fetch({.url = url, .leaves_room = true, .unpack = true, .stop = stop});
            if (answer.error.empty()) save_image(answer.body, encode, path);
            return answer;
        },
        [url, callback = std::move(callback)](HttpResponse answer) {
            const bool success = answer.error.empty();
            if (!success) {
                VLog::Log("DownLoadFile error : {0}  url : {1}", answer.error, mask_address(url));
            }
            if (!callback) return;
            if (success) {
                callback(true, {});
            } else {
                callback(false, answer.error);
            }
        });
}

}  // namespace

void UploadFile::StartUploadFile(const std::string& url, const std::string& path,
                                 CallBack callback) {
    if (!file_exists(path)) VLog::Log("Warning file:{0} is null", path);
    HttpForm form = params_.to_form();
    std::string failure;
    try {
        // At once: scripts may delete the picture, or write the next one there. Whatever it really
        // is, the service expects these.
        form.add_file("myFile", "head.jpg", "image/jpg", std::string(as_text(read_file(path))));
    } catch (const std::system_error& error) {
        failure = error.what();
    }
    WebRequests::Instance().start(
        [url, failure, post = form.encode()](engine::StopToken stop) {
            if (!failure.empty()) throw std::runtime_error(failure);
            return http_fetch({.url = url, .post = post, .unpack = true, .stop = stop});
        },
        [callback = std::move(callback)](HttpResponse answer) {
            const bool success = answer.error.empty();
            const std::string text = success ? valid_utf8(as_text(answer.body)) : answer.error;
            VLog::Log(success ? "UploadFile : {0}" : "UploadFile error : {0}", text);
            if (callback) callback(success, text);
        });
}

void UploadFile::StartDownLoadFile(const std::string& url, CallBack callback,
                                   const std::string& path) {
    download(params_.append_to(url), std::move(callback), path, encode_jpeg);
}

void UploadFile::StartDownLoadPngFile(const std::string& url, CallBack callback,
                                      const std::string& path) {
    download(params_.append_to(url), std::move(callback), path, engine::encode_png);
}

void UploadFile::describe(engine::Describe<UploadFile>& c) {
    c.constructor<>()
        .function<&UploadFile::SetParams>("SetParams", "key, value")
        .function<&UploadFile::StartUploadFile>("StartUploadFile", "url, path, callback")
        .function<&UploadFile::StartDownLoadFile>("StartDownLoadFile", "url, callback, path")
        .function<&UploadFile::StartDownLoadPngFile>("StartDownLoadPngFile", "url, callback, path");
}

}  // namespace client
