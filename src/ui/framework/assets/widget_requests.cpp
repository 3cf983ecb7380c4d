/*
 * Gathers widgets as they start and serves them together. The Push methods queue a widget once by
 * its id; ProcessResRequest takes the whole queue, tells the stores of copied widgets, and then
 * either serves at once or asks for all atlases and icon bundles in one batch and serves when that
 * reports back. Widgets may be destroyed in between, so they are held as Refs and tested before
 * use.
 */
#include "ui/framework/assets/widget_requests.h"

#include <algorithm>

#include "ui/framework/assets/atlas_store.h"
#include "ui/framework/assets/dynamic_store.h"
#include "ui/framework/assets/icon_store.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/input/ui_input.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

// Keeps the order of first appearance and says whether the name is new, so a caller can start work
// once for each name.
bool add_once(std::vector<std::string>& names, const std::string& name) {
    const bool is_new = std::ranges::find(names, name) == names.end();
    if (is_new) names.push_back(name);
    return is_new;
}

}  // namespace

WidgetRequests::WidgetRequests() = default;
WidgetRequests::~WidgetRequests() = default;

void WidgetRequests::PushSpriteIntoResInitList(UISprite* sprite) {
    if (queued_.insert(sprite->id()).second) started_.sprites.emplace_back(sprite);
}

void WidgetRequests::PushTextureIntoResInitList(UITexture* texture) {
    if (queued_.insert(texture->id()).second) started_.textures.emplace_back(texture);
}

void WidgetRequests::PushLabelIntoResInitList(UILabel* label) {
    // Hides the label even if it is queued already; serve shows it again.
    label->set_panelAlpha(0);
    if (queued_.insert(label->id()).second) started_.labels.emplace_back(label);
}

void WidgetRequests::ProcessResRequest() {
    if (queued_.empty()) return;
    // The queue is emptied before any widget is served, so one that starts meanwhile lands in the
    // next pass.
    queued_.clear();
    Widgets widgets = std::exchange(started_, {});
    widgets.adopt_copies();
    if (!UIHelper::openWindowSyn) return widgets.serve();

    IconStore& icons = IconStore::Instance();
    std::vector<std::string> atlases, icon_paths;
    for (const Ref<UISprite>& sprite : widgets.sprites) {
        if (!sprite) continue;
        const ResourceKey key = AtlasStore::key_of(*sprite);
        // Sprites with another type of key are left to InitAtlas in serve.
        if (key.type == ResourceType::Type_Atlas) add_once(atlases, key.name);
    }
    // Two textures with the same path start one load. The path also goes to GetAtlases below,
    // which waits for it.
    for (const Ref<UITexture>& texture : widgets.textures) {
        if (texture && icons.needs_bundle(*texture) && add_once(icon_paths, texture->TexturePath()))
            icons.LoadIcon(icon_paths.back(), {});
    }
    // The callback owns the list of widgets, since this call may return long before the batch is
    // complete.
    AtlasStore::Instance().GetAtlases(atlases, icon_paths,
                                      [widgets = std::move(widgets)] { widgets.serve(); });
}

// The copy of a widget comes with its original's picture, and no store knows that it shows it.
void WidgetRequests::Widgets::adopt_copies() const {
    for (const Ref<UISprite>& sprite : sprites) {
        if (sprite && sprite->atlas()) AtlasStore::Instance().adopt_copy(*sprite);
    }
    for (const Ref<UITexture>& texture : textures) {
        if (texture && texture->mainTexture()) IconStore::Instance().adopt_copy(*texture);
        if (texture && texture->mainTexture()) DynamicStore::Instance().adopt_copy(*texture);
    }
}

// Scripts hear of each picture, and may destroy any widget.
void WidgetRequests::Widgets::serve() const {
    for (const Ref<UISprite>& sprite : sprites) {
        if (sprite) sprite->InitAtlas();
        if (sprite) sprite->CreatePanel();
    }
    for (const Ref<UITexture>& texture : textures) {
        if (texture && texture->awaits_image()) texture->GetTexture();
        if (texture) texture->CreatePanel();
    }
    for (const Ref<UILabel>& label : labels) {
        if (label) label->set_panelAlpha(1);
    }
    UIInput::UpdateAllInput();
}

}  // namespace client
