// `ErrorWindow`: shows testers the scripts' errors on top of the game, one at a time.
//
//     StatHelper::Instance().SetNeedShowErrorWindow(true);      // makes it
//
// It pops up with the oldest error that waits in `StatHelper`. Its button shows the next one, or
// hides it. It is built from widgets under the first UI root when it first shows, and anew when
// part of it has ended; errors wait until there is a root. Hidden, it takes no touches.
#pragma once

#include "engine/scene/component.h"

namespace engine {
class SceneObject;
}

namespace client {

class UILabel;
class UIPanel;
class UIScrollView;

class ErrorWindow : public engine::Component {
public:
    static ErrorWindow& CreateInstance();  // unless there is one

    void update() override;
    void end() override;
    static void describe(engine::Describe<ErrorWindow>& c);

private:
    bool is_whole() const;
    void take_down();
    void InitWindow();
    void show_next();  // the oldest error that waits
    void confirm();    // the button goes down

    bool showing = false;
    engine::Ref<engine::SceneObject> errorWindow;  // none until it is built
    engine::Ref<UIPanel> errorWindowPanel;
    engine::Ref<UIScrollView> scroll_view_;
    engine::Ref<UILabel> errText, caption_;  // the second is the button's
};

}  // namespace client
