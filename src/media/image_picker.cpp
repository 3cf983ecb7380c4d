/*
 * Asks the host for photos and puts pictures from files or the web into widgets. A pick comes back
 * through `PlatformMsgHandler` to `OnPickFinish`, which calls the one stored script function. A
 * load fetches and decodes in a job of `WebRequests`, and its picture reaches the function that
 * follows the job through a shared `image`. `wishes_` then decides whether the widget still wants
 * it, and `made_` tells `show` which textures are the picker's own to destroy.
 */
#include "media/image_picker.h"

#include <filesystem>
#include <stdexcept>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/text/mask_address.h"
#include "engine/application/application.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "net/http/web_requests.h"
#include "platform/bridge_text.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using engine::Image, engine::LuaFunction, engine::Texture2D;

constexpr std::string_view kFileScheme = "file://";
// 64 MiB, or 67108864 bytes. It bounds what comes from the web, not files on disk.
constexpr std::size_t kLargestDownload = 64 << 20;

// A pipe or a device would be read for good.
bool is_file(const std::string& path) {
    // With an error code to fill, a path that can't be examined gives false instead of throwing.
    std::error_code unreadable;
    return std::filesystem::is_regular_file(path, unreadable);
}

// None for an address on the web.
std::optional<std::string> file_at(const std::string& url) {
    if (url.starts_with(kFileScheme)) return url.substr(kFileScheme.size());
    if (url.find("://") == url.npos) return url;
    return std::nullopt;
}

// Failures are thrown, the answer's `error` too, which ends the caller's job before it decodes
// anything.
Bytes fetch(const std::string& url, engine::StopToken stop) {
    if (const auto file = file_at(url)) {
        if (!is_file(*file)) throw std::runtime_error("there is no such file");
        return read_file(*file);
    }
    Bytes bytes;
    const HttpRequest request{.url = url, .leaves_room = true, .stop = stop};
    const HttpResponse answer = http_fetch(request, [&](auto piece) {
        if (bytes.size() > kLargestDownload) throw std::runtime_error("it is too large");
        bytes.insert(bytes.end(), piece.begin(), piece.end());
    });
    if (!answer.error.empty()) throw std::runtime_error(answer.error);
    return bytes;
}

}  // namespace

void PlatformMsgHandler::ImagePicker_OnPickFinish(const std::string& file_name) {
    VLog::Log(">>>>><<<<< ImagePicker_OnPickFinish -> {0}", file_name);
    ImagePicker::Instance().OnPickFinish(file_name);
}

ImagePicker::ImagePicker() = default;
ImagePicker::~ImagePicker() = default;

bool ImagePicker::OpenPhotoLibrary(LuaFunction callback) {
    return ask("OpenPhotoLibrary", std::move(callback));
}

bool ImagePicker::OpenCamera(LuaFunction callback) {
    return ask("OpenCamera", std::move(callback));
}

// Both questions share one function, so the latest replaces the one before, even if that still
// waits for its pick. It is stored before the host is asked, so that an answer given during the
// call would find it.
bool ImagePicker::ask(std::string_view key, LuaFunction callback) {
    VLog::Log(">>>>>>>>>>>>> {0}", key);
    mCallback = std::move(callback);
    PlatformSDK::Instance().CallPlatformFunc(key);
    return true;
}

void ImagePicker::OnPickFinish(const std::string& file_name) const {
    VLog::Log(">>>>>>>>>>>>> OnPickFinish -> {0}", file_name);
    if (!mCallback) return VLog::Log(">>>>on pickfinish failed...");
    VLog::Log(file_name.empty() ? ">>>> file_name is nil" : ">>>> file_name is not nil");
    // The copy keeps the function alive while it runs: it may open the library again, which
    // replaces `mCallback`.
    LuaFunction(mCallback).call(!file_name.empty(), file_name);
}

bool ImagePicker::ResizeJpegImage(const std::string& src_file, const std::string& dest_file,
                                  int width, int height, int quality) const {
    const std::string source = getTempPath() + src_file, destination = getTempPath() + dest_file;
    VLog::Log("ResizeJpegImage-- src_file_path = {0}", source);
    VLog::Log("ResizeJpegImage-- dest_file_path = {0}", destination);
    PlatformSDK::Instance().CallPlatformFunc("ResizeJpegImage",
                                             compact_json({{"src_jpeg_file_path", source},
                                                           {"dest_jpeg_file_path", destination},
                                                           {"width", width},
                                                           {"height", height},
                                                           {"quality", quality}}));
    // The host has been asked; whether it wrote the file isn't known here.
    return true;
}

std::string ImagePicker::getTempPath() const { return engine::Application::folders.temporary; }

Texture2D* ImagePicker::make_picture(Image image) {
    Texture2D* const picture = engine::make<Texture2D>(std::move(image));
    // This holds for `ReadFileByPath` too: if a script puts such a picture into a widget, a later
    // load for that widget destroys it.
    made_.insert(picture->id());
    return picture;
}

Texture2D* ImagePicker::ReadFileByPath(const std::string& path) {
    if (!is_file(path)) return nullptr;
    std::optional<Image> image = engine::decode_image(read_file(path));
    return image ? make_picture(std::move(*image)) : nullptr;
}

void ImagePicker::ReadFileByWWW(const std::string& url, UITexture* widget) {
    ReadFileByWWWCallback(url, widget, nullptr);
}

void ImagePicker::ReadFileByWWWCallback(const std::string& url, UITexture* widget,
                                        LuaFunction callback) {
    // Filled by the job and read by the function after it. It stays empty if the job throws, which
    // is how that function knows of a failure.
    const auto image = std::make_shared<std::optional<Image>>();
    // The id outlives the widget, so its wish can be counted down even when the widget has gone
    // meanwhile. 0 stands for no widget, for which no wish is kept.
    const std::uint32_t id = widget ? widget->id() : 0;
    if (widget) {
        Wish& wish = wishes_[id];
        wish.url = url;
        ++wish.requests;
    }
    WebRequests::Instance().start(
        [url, image](engine::StopToken stop) {
            *image = engine::decode_image(fetch(url, stop));
            if (!*image) throw std::runtime_error("it is no picture");
            return HttpResponse();
        },
        [=, widget = Ref<UITexture>(widget)](const HttpResponse& answer) {
            if (id != 0 && !Instance().end_request(url, id)) return;
            if (!*image) return Instance().fall_back(url, answer.error, widget.get());
            if (!widget) return;
            Instance().show(std::move(**image), *widget);
            callback.call();
        });
}

// The slower of two pictures for one cell of a list isn't always the later.
bool ImagePicker::end_request(const std::string& url, std::uint32_t widget) {
    const auto wish = wishes_.find(widget);
    if (wish == wishes_.end()) return false;
    // A cell asked for A and then B has two requests and the url of B. When A arrives first, it
    // isn't wanted and one request is left; B is wanted and removes the wish. This is worked out
    // before `erase`, which makes `wish` invalid.
    const bool wanted = wish->second.url == url;
    if (--wish->second.requests == 0) wishes_.erase(wish);
    return wanted;
}

void ImagePicker::show(Image image, UITexture& widget) {
    engine::Texture* const before = widget.mainTexture();
    // `erase` gives 1 only for a picture of the picker's, so textures from elsewhere are left
    // alone.
    if (before && made_.erase(before->id())) engine::destroy(before);
    widget.set_mainTexture(make_picture(std::move(image)));
}

void ImagePicker::fall_back(const std::string& url, const std::string& error, UITexture* widget) {
    VLog::Log("ReadFileByWWW {0} error, use ReadFileByPath", mask_address(url));
    // Only a file gets a second try. If that fails too, the widget keeps what it showed.
    if (!file_at(url))
        return VLog::Log("DownLoadFile error : {0} url : {1}", error, mask_address(url));
    if (!widget) return;
    try {
        if (Texture2D* const picture = ReadFileByPath(url)) widget->set_mainTexture(picture);
    } catch (const std::system_error& failure) {
        VLog::LogWarning("ReadFileByPath: {0}", failure.what());
    }
}

void ImagePicker::describe(engine::Describe<ImagePicker>& c) {
    using T = ImagePicker;
    c.base<Singleton<T>>()
        .function<&T::OpenPhotoLibrary>("OpenPhotoLibrary",
                                        "callback(success: boolean, file: string)")
        .function<&T::OpenCamera>("OpenCamera", "callback(success: boolean, file: string)")
        .function<&T::OnPickFinish>("OnPickFinish", "fileName")
        .function<&T::ResizeJpegImage>("ResizeJpegImage",
                                       "srcFile, destFile, width, height, quality")
        .function<&T::ReadFileByPath>("ReadFileByPath", "path")
        .function<&T::ReadFileByWWW>("ReadFileByWWW", "url, widget")
        .function<&T::ReadFileByWWWCallback>("ReadFileByWWWCallback", "url, widget, callback()")
        .function<&T::getTempPath>("getTempPath")
        .function<&T::Free>("Free");
}

}  // namespace client
