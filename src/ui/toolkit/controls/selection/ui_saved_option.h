// `UISavedOption`: keeps a control's value in the preferences. Being enabled restores it, and each
// change is stored.
//
// The control is its object's popup list, else its toggle, else its slider. Without any, it is the
// toggles below: what is stored is the name of the one that is on.
#pragma once

#include <string>
#include <utility>
#include <vector>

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
    // The controls' delegates, and what this adds to them.
    std::pair<std::vector<EventDelegate::List*>, EventDelegate> hook();
    void SaveChoice();
    std::string key() const { return keyName.empty() ? "WDGT State: " + name() : keyName; }
    void restore();
};

}  // namespace client
