// `WidgetRequests`: the widgets that have started since the last pass of the panels. All their
// atlases and bundles of icons come in one batch, and their labels stay hidden until then.
#pragma once

#include <unordered_set>
#include <vector>

#include "core/singleton.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UILabel;
class UISprite;
class UITexture;

class WidgetRequests : public Singleton<WidgetRequests> {
public:
    ~WidgetRequests();

    void PushSpriteIntoResInitList(UISprite* sprite);
    void PushTextureIntoResInitList(UITexture* texture);
    void PushLabelIntoResInitList(UILabel* label);

    void ProcessResRequest();

private:
    friend class Singleton<WidgetRequests>;
    WidgetRequests();

    struct Widgets {
        std::vector<Ref<UISprite>> sprites;
        std::vector<Ref<UITexture>> textures;
        std::vector<Ref<UILabel>> labels;

        void adopt_copies() const;
        void serve() const;
    };

    Widgets started_;
    std::unordered_set<std::uint32_t> queued_;  // their ids
};

}  // namespace client
