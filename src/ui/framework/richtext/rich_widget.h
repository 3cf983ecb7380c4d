// `RichWidget`: stands beside each widget that a rich label has made, and has it show one piece: a
// text, an image, or a text's background. It serves layout after layout, and label after label:
// colliders, listeners and tweens are added on first need, and only switched from then on.
#pragma once

#include <memory>

#include "engine/scene/component.h"
#include "ui/framework/richtext/rich_lines.h"
#include "ui/toolkit/input/tapped_place.h"

namespace client {

class UIWidget;

class RichWidget : public engine::Component {
public:
    enum WidgetType { label, sprite, bgSprite, frameSprite, kTypes };
    using Click = std::function<void(SceneObject*)>;

    static RichWidget* make(WidgetType type, SceneObject& parent);

    Ref<UIWidget> widget;

    void move_under(Transform& parent);
    void show_text(const UIRichNode& node, RichText text);
    void show_image(const UIRichNode& node, std::string_view atlas);
    void when_picture_comes(voidDelegate told);  // that of an image
    void show_background(const RichWidget& text, const UIRichText& style, std::string_view atlas);
    void follow_depth(int labelDepth);  // by the offset that it got with its piece

    // One that shrinks while pressed tells when it has sprung back, and only once. Hiding it ends a
    // press without a click, unless it shows again within the frame, and in its place. None clicks
    // that has become another link under the finger.
    void make_clickable(const UIRichStyle& style, Click told);
    bool has_been_clicked() const { return has_been_clicked_; }  // so scripts may have changed it

    // Shows nothing, out of sight, and hears nothing.
    void ClearRichWidget();

    void enable() override;
    void disable() override;

    static void describe(engine::Describe<RichWidget>& c);

private:
    struct Link {
        Ref<Transform> label;
        int event = -1;
        std::string param;
        bool operator==(const Link&) const = default;
    };

    void OnPress(bool down);
    bool is_another_link() const;  // than the finger means that holds it
    void animate_press(bool down);
    void click();
    void end_press();
    void call_off();
    void OnReuse();
    void outlast_reuse(bool same);

    int depth = 0;
    Link link_, pressed_link_;
    Click click_;
    bool pressed_ = false, has_been_clicked_ = false;
    bool is_due_ = false;  // the click: it has sprung back
    TappedPlace place_{*this, [this](bool same) { outlast_reuse(same); }};
};

}  // namespace client
