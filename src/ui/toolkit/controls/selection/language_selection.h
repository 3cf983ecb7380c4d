// `LanguageSelection`: makes the popup list on its object the choice of the UI's language.
#pragma once

#include "engine/scene/component.h"

namespace client {

class LanguageSelection : public engine::Component {
public:
    void Refresh();  // lists the known languages, and selects the current one

    void start() override;

    static void describe(engine::Describe<LanguageSelection>& c);

private:
    void SwitchLanguage();
};

}  // namespace client
