// `UITextList`: a chat log or a long text, of which one label shows the lines that fit it. The
// wheel, drags and a scroll bar move through it by whole lines.
//
//     list:Add("[FFCC00]Ann[-]: hello")
//
// Lists whose objects have the same name share their paragraphs, which outlive them all. A
// paragraph is wrapped once, and again only when the label has another width or font size.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UILabel;
class UIProgressBar;

class UITextList : public engine::Component {
public:
    enum class Style { Text, Chat };  // `Chat` stands on the bottom, and starts at the end

    Ref<UILabel> textLabel;  // the first at or below its object, unless set
    Ref<UIProgressBar> scrollBar;
    Style style = Style::Text;
    int paragraphHistory = 100;  // older ones are dropped

    bool isValid() const;
    float scrollValue() const { return mScroll; }  // from 0 at the top to 1 at the end
    void set_scrollValue(float value);

    void Add(std::string text);
    void Clear();
    void OnScroll(float wheel);
    void OnDrag(Vector2 delta);

    void start() override;
    void update() override;

    static void describe(engine::Describe<UITextList>& c);

    struct History;

private:
    // What the label's text depends on, but for the scroll position.
    struct Shown {
        const History* history = nullptr;
        int width = 0, fontSize = 0;
        int height = 0;
        std::uint64_t added = 0;
        std::size_t paragraphs = 0;
        bool operator==(const Shown&) const = default;
    };

    History& history() const;
    float lineHeight() const;
    int visible_lines() const;
    int hidden_lines() const { return std::max(0, mTotalLines - visible_lines()); }
    void scroll_by(float lines);
    void OnScrollBar();
    void Rebuild();  // if anything has changed
    std::vector<std::string> wrap(const std::string& paragraph);
    void UpdateVisibleText();

    Shown shown_;
    std::deque<std::vector<std::string>> lines_;  // of each paragraph
    int mTotalLines = 0;
    float mScroll = 0;
    bool mStarted = false;
};

}  // namespace client
