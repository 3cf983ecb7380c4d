// `LateWidgets`: those that go without their picture, since its bundle couldn't be downloaded.
// Their window doesn't wait for them: they get it later, as soon as it is there for anybody.
//
//     late_.add(path, widget);                                  // its request has failed
//     late_.download(loader, path, [=, this] { load(path); });  // patiently, while one is there
//     for (auto& widget : late_.take(path)) ...                 // the picture has come
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "ui/toolkit/ui_types.h"

namespace client {

class UIWidget;
class WWWLoader;

class LateWidgets {
public:
    using Widgets = std::vector<Ref<UIWidget>>;

    bool expects(const std::string& key) const { return late_.contains(key); }
    void add(const std::string& key, UIWidget* widget);
    void remove(const std::string& key, const UIWidget& widget);
    Widgets take(const std::string& key);
    void serve(const std::string& key);  // each fetches its picture anew

    // For a load that has failed: `load` is called once the bundle is there, unless it exists
    // nowhere.
    void download(const std::shared_ptr<WWWLoader>& failed, const std::string& key,
                  voidDelegate load);

private:
    struct Late {
        Widgets widgets;
        bool downloading = false;
    };

    bool is_missed(const std::string& key) const;

    std::unordered_map<std::string, Late> late_;
};

}  // namespace client
