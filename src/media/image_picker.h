// `ImagePicker`: photos of the player's, and pictures from files or the web in widgets.
//
//     picker:OpenPhotoLibrary(function(ok, name)
//         if not ok then return end
//         picker:ResizeJpegImage(name, "/face.jpg", 128, 128, 80)
//         picker:ReadFileByWWW(picker:getTempPath() .. "/face.jpg", widget)
//     end)
//
// Pictures are PNG or JPEG; other bytes are a failed load. Main thread.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "core/singleton.h"
#include "engine/lua/values.h"

namespace engine {
struct Image;
class Texture2D;
}  // namespace engine

namespace client {

class UITexture;

class ImagePicker : public Singleton<ImagePicker> {
public:
    ImagePicker();
    ~ImagePicker();

    // The function hears every pick until it is replaced: whether there is a picture, and its name
    // within the temporary folder. These two and the resizing answer true.
    bool OpenPhotoLibrary(engine::LuaFunction callback);
    bool OpenCamera(engine::LuaFunction callback);
    void OnPickFinish(const std::string& file_name) const;  // what the host tells

    // Both names are within the temporary folder, and begin with "/".
    bool ResizeJpegImage(const std::string& src_file, const std::string& dest_file, int width,
                         int height, int quality) const;
    std::string getTempPath() const;

    engine::Texture2D* ReadFileByPath(const std::string& path);  // null when there is no picture

    // Fetches and decodes an address or a file on another thread. A picture of the picker's that
    // the widget showed before is destroyed. The function is called only after a success, and only
    // while the widget is there and has been asked for no other picture since.
    void ReadFileByWWW(const std::string& url, UITexture* widget);
    void ReadFileByWWWCallback(const std::string& url, UITexture* widget,
                               engine::LuaFunction callback);

    void Free() const {}  // scripts made for other platforms call it

    static void describe(engine::Describe<ImagePicker>& c);

private:
    // What a widget was last asked to show, and how many of its requests are under way.
    struct Wish {
        std::string url;
        int requests = 0;
    };

    bool ask(std::string_view key, engine::LuaFunction callback);
    engine::Texture2D* make_picture(engine::Image image);
    bool end_request(const std::string& url, std::uint32_t widget);  // true if still wanted
    void show(engine::Image image, UITexture& widget);
    void fall_back(const std::string& url, const std::string& error, UITexture* widget);

    engine::LuaFunction mCallback;
    std::map<std::uint32_t, Wish> wishes_;  // by the widget's `id`
    std::set<std::uint32_t> made_;          // by `id`: a `Ref` would keep them from being unloaded
};

}  // namespace client
