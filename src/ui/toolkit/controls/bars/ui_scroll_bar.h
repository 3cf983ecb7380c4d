// `UIScrollBar`: a slider whose foreground is the handle: a part of the track as long as `barSize`,
// which travels from one end to the other. A scroll view sets both size and value.
#pragma once

#include "ui/toolkit/controls/bars/ui_slider.h"

namespace client {

class UIScrollBar : public UISlider {
public:
    float barSize() const { return mSize; }  // 0 to 1
    void set_barSize(float size);

    void ForceUpdate() override;

    static void describe(engine::Describe<UIScrollBar>& c);

protected:
    void Upgrade() override;
    void OnStart() override;
    float LocalToValue(Vector2 localPos) override { return value_at(localPos, half_size()); }

private:
    float half_size() const;

    float mSize = 1;

    // Of older layouts.
    float mScroll = 0;
    Direction mDir = Direction::Upgraded;
};

}  // namespace client
