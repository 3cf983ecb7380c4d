// `UISavedOption`: keeps a control's value in the preferences. Being enabled restores it, and each
// change is stored.
//
// The control is its object's popup list, else its toggle, else its slider. Without any, it is the
// toggles below: the name of the one that is on is stored when this is disabled.
#pragma once

#include <string>

#include "ui/toolkit/input/event_delegate.h"

namespace client {

class UISavedOption : public engine::Component {
public:
    std::string keyName;  // "WDGT State: " and its object's name, unless set

    void SaveSelection();
    void SaveState();
    void SaveProgress();

    void enable() override;
    void disable() override;

    static void describe(engine::Describe<UISavedOption>& c);

private:
    // The control's delegates, and what this adds to them. Null without a control.
    std::pair<EventDelegate::List*, EventDelegate> hook();
    std::string key() const { return keyName.empty() ? "WDGT State: " + name() : keyName; }
    void restore();
};

}  // namespace client
