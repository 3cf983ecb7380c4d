// `UIRichlabel`: shows markup as lines of child widgets: labels, sprites and animated sprites, any
// of which may be clicked. It draws nothing itself; lines are as wide as it is, and begin at its
// top edge. `docs/rich-text.md` has the markup.
//
//     local text = "<event id='1' param='sword'><u>Sword</u></event>"
//     chat = UIRichlabel.Create(parent, text, 300, 40)
//     chat:AddCallback(1, function(object, param) ... end)
//
// A new text is read in the next pass of the panels (`rich_document.h`), and laid out in the first
// pass that finds its atlases there or failed (`rich_lines.h`). Until then the old one shows. A new
// width alone lays nothing out.
//
// The text may be another player's. Whatever it is, it takes time in proportion to its length, and
// the label stops with one warning where it would cost too much (`rich_budget.h`).
#pragma once

#include <map>

#include "engine/lua/values.h"
#include "ui/framework/richtext/rich_widget_stock.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

class UIRichlabel : public UIWidget {
public:
    // In front of what the parent has.
    static UIRichlabel* Create(SceneObject* parent, std::string_view text, int width, int height);

    // Words aren't cut, unless they are longer than a line.
    static inline bool isWordWrapEnabled = false;

    const std::string& text() const { return mText; }  // with a line feed for each "<br>"
    void set_text(std::string_view text);
    void ReadAnew();  // with the fonts that are there by now
    int lineInterval() const { return mLineInterval; }
    void set_lineInterval(int interval);
    UIHAlign align() const { return mAlign; }
    void set_align(UIHAlign align);
    void set_depth(int depth) override;  // its widgets move along

    // After each layout of anything: the label, the widest line, the lines' heights without the
    // intervals, and their number.
    engine::LuaFunction layoutCallback;

    // The function gets the clicked widget's object, and the event's "param".
    void AddCallback(int eventId, engine::LuaFunction callback);
    void RemoveCallback(int eventId) { mCallbackList.erase(eventId); }
    void NodeClickCallback(int eventId, SceneObject* object, std::string_view param);

    void awake() override;

    static void describe(engine::Describe<UIRichlabel>& c);

protected:
    void OnUpdate() override;
    void OnRelease() override;

private:
    struct Shown {
        Ref<RichWidget> record;
        const UIRichNode* node;
    };

    void Init();
    void request_layout();
    void ReLayout();
    RichWidget* CreateLabelNode(const UIRichNode& node, RichText text);
    RichWidget* CreateSpriteNode(const UIRichNode& node,
                                 const std::shared_ptr<RichDocument>& document);
    void CreateNodeWidget(const Shown& piece, Vector3 place,
                          const std::shared_ptr<RichDocument>& document);

    std::string mText;
    int mLineInterval = 2;
    UIHAlign mAlign = UIHAlign::UIAlign_AtCenter;
    bool mDirty = true, mNeedReLayout = false;
    Pivot laid_out_from_ = Pivot::Center;
    bool mRelayoutByUser = false;  // it has met a position, and never wraps again
    bool warned_ = false;          // that this text is too much

    std::shared_ptr<RichDocument> document_;
    RichWidgetStock mWidgetList;
    std::map<int, engine::LuaFunction> mCallbackList;
};

}  // namespace client
