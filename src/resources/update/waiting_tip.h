// `WaitingTip`: a line at the top of the loading screen that shows that something goes on: every
// second it has one more dot, up to six, and then one again.
#pragma once

#include <string>

#include "resources/update/ui_load_panel.h"

namespace client {

class WaitingTip {
public:
    // `dots` is how many it has after the first second.
    void show(std::string text, int dots = 0) {
        set_text(std::move(text));
        time_ = 0;
        dots_ = dots;
        UILoadPanel::Instance()->ShowTips(text_);
    }
    void set_text(std::string text) { text_ = std::move(text); }  // seen with the next dot

    void update(float seconds) {
        time_ += seconds;
        if (time_ <= 1) return;
        time_ = 0;
        UILoadPanel::Instance()->ShowTips(text_ +
                                          std::string(static_cast<std::size_t>(dots_), '.'));
        dots_ = dots_ == 6 ? 1 : dots_ + 1;
    }

private:
    std::string text_;
    float time_ = 0;
    int dots_ = 0;
};

}  // namespace client
