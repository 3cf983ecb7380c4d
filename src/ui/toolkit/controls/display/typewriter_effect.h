// `TypewriterEffect`: reveals the text of its object's label character by character, in real time.
// Markup takes none.
//
// It begins when it is enabled, with `ResetToBeginning`, and when the label gets another text
// while it types. Disabling it leaves the whole text, and tells nobody.
#pragma once

#include <deque>
#include <optional>
#include <string>

#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UILabel;
class UIScrollView;

class TypewriterEffect : public engine::Component {
public:
    static inline Ref<TypewriterEffect> current;  // whose `onFinished` is running

    int charsPerSecond = 20;  // at least 1
    float fadeInTime = 0;     // of each character
    float delayOnPeriod = 0;  // after a sentence
    float delayOnNewLine = 0;
    bool keepFullDimensions = false;  // the rest is there, but clear
    Ref<UIScrollView> scrollView;     // follows the text
    EventDelegate::List onFinished;

    bool isActive() const { return mActive; }
    void ResetToBeginning();
    void Finish();  // shows it all, and tells

    void enable() override { ResetToBeginning(); }
    void update() override;
    void disable() override { stop(); }

    static void describe(engine::Describe<TypewriterEffect>& c);

private:
    struct FadeEntry {
        std::size_t index;
        double since;
    };

    bool owns_text() const;  // the label still has what this gave it
    void stop();
    std::size_t skip_markup(std::size_t index) const;
    void type_one();
    std::u16string compose(double now) const;
    void write(std::u16string_view text);

    Ref<UILabel> mLabel;
    bool mActive = false;
    std::u16string mFullText;
    std::optional<std::string> written_;
    std::size_t mCurrentOffset = 0;
    double mNextChar = 0;
    std::deque<FadeEntry> mFade;
};

}  // namespace client
