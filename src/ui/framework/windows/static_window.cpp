/*
 * Turns a copied layout into a hidden window and later starts its widgets' fetching. `InitWindow`
 * collects the sprites, textures and labels and clears their dirty marks; `InitWindowResource`
 * uses up those lists and then marks the panel ready; `show` makes the window visible and lets its
 * panel announce it.
 */
#include "ui/framework/windows/static_window.h"

#include "engine/scene/scene_object.h"
#include "ui/framework/windows/game_ui_panel_base.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

void StaticWindow::InitWindow(SceneObject& windowObj) {
    OBJ = &windowObj;
    PanelBase = windowObj.add_component<GameUIPanelBase>();
    PanelBase->PanelIndex = PanelIndex;
    PanelBase->layoutName = LayoutName;
    PanelBase->groupId = WindowGroup;
    panelRoot = windowObj.component<UIRect>();
    if (panelRoot) panelRoot->set_panelAlpha(0);
    LayoutReady = true;

    for (UIWidget* widget : windowObj.components_in_children<UIWidget>()) {
        if (auto* const sprite = engine::as<UISprite>(widget)) {
            sprites.emplace_back(sprite)->set_dirty(false);
        } else if (auto* const texture = engine::as<UITexture>(widget)) {
            textures.emplace_back(texture)->set_dirty(false);
        } else if (auto* const label = engine::as<UILabel>(widget)) {
            labels.emplace_back(label)->dirty = false;
        }
    }
}

void StaticWindow::InitWindowResource(const std::function<void()>& expect) {
    const auto fetch = [&](const auto& widget, auto ask) {
        // Counted before it is asked, as the answer may come at once and would otherwise bring the
        // group's count to 0 too early.
        expect();
        widget->groupIndex = WindowGroup;
        std::invoke(ask, *widget);
        // Asking can run scripts that destroy the widget.
        if (widget) widget->CreatePanel();
    };
    // The list is moved out first, so nothing that runs in the loop can change it, and a second
    // call finds it empty.
    for (const Ref<UISprite>& sprite : std::exchange(sprites, {})) {
        if (sprite && !sprite->atlas()) fetch(sprite, &UISprite::InitAtlas);
    }
    for (const Ref<UITexture>& texture : std::exchange(textures, {})) {
        if (texture && !texture->mainTexture()) fetch(texture, &UITexture::GetTexture);
    }
    for (const Ref<UILabel>& label : std::exchange(labels, {})) {
        if (label && !label->mainTexture()) label->CreatePanel();
    }
    if (auto* const panel = OBJ ? OBJ->component<UIPanel>() : nullptr) panel->Rebuild();
    if (PanelBase) PanelBase->set_ResourceReady(true);
}

void StaticWindow::show() {
    if (panelRoot) panelRoot->set_panelAlpha(1);
    if (PanelBase) PanelBase->mCanOpen = true;
}

}  // namespace client
