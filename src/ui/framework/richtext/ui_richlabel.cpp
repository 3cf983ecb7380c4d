/*
 * Turns markup into a document and the document into placed child widgets. Setters only raise
 * flags and ask for an update; OnUpdate then runs Init, which parses the text and asks for its
 * atlases, and ReLayout, which rebuilds the lines. ReLayout first creates each widget to learn its
 * size, and places them once the lines are complete. Answers that come late carry a weak reference
 * to their document and are dropped unless it is still document_.
 */
#include "ui/framework/richtext/ui_richlabel.h"

#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "ui/framework/richtext/rich_budget.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

// Only the exact "<br>" is replaced: "a<br>b" becomes "a", a line feed and "b". Other tags stay
// for the parser.
std::string with_line_feeds(std::string_view text) {
    constexpr std::string_view kBreak = "<br>";
    std::string result;
    for (std::size_t at; (at = text.find(kBreak)) != text.npos;) {
        result.append(text.substr(0, at)) += '\n';
        text.remove_prefix(at + kBreak.size());
    }
    return result.append(text);
}

}  // namespace

// ---- Life and settings ----

UIRichlabel* UIRichlabel::Create(SceneObject* parent, std::string_view text, int width,
                                 int height) {
    auto* const label = WDGTTools::AddChild<UIRichlabel>(parent);
    label->set_name("Richlabel");
    label->set_depth(WDGTTools::CalculateNextDepth(parent));
    label->set_width(width);
    label->set_height(height);
    label->set_text(text);
    return label;
}

// The copy of a label that was laid out comes with copies of its widgets, which nobody would serve.
void UIRichlabel::awake() {
    UIWidget::awake();
    mText = with_line_feeds(mText);  // a layout may hold what `set_text` takes
    // Goes through a copy of the list, since destroying a child may change the original.
    for (Transform* child : std::vector(transform().children())) {
        if (child->object().component<RichWidget>()) WDGTTools::Destroy(child);
    }
}

void UIRichlabel::OnRelease() {
    mText.clear();
    // Without a document, atlas and picture answers that are still on their way find nothing to
    // match and do nothing.
    document_ = nullptr;
    mWidgetList.give_to_pool();
    mCallbackList.clear();
    layoutCallback = nullptr;
}

void UIRichlabel::set_text(std::string_view text) {
    if (text == mText) return;
    mText = with_line_feeds(text);
    ReadAnew();
}

void UIRichlabel::ReadAnew() {
    // Only marks the text as unread, so several changes before the next update cost one parse.
    mDirty = true;
    request_update();
}

void UIRichlabel::set_lineInterval(int interval) {
    if (std::exchange(mLineInterval, interval) != interval) request_layout();
}

void UIRichlabel::set_align(UIHAlign align) {
    if (std::exchange(mAlign, align) != align) request_layout();
}

void UIRichlabel::set_depth(int depth) {
    if (depth == mDepth) return;
    UIWidget::set_depth(depth);
    for (const Ref<RichWidget>& record : mWidgetList.in_use()) {
        // Uses mDepth after the base class has taken the new depth; each widget adds its own
        // offset to it.
        if (record && record->widget) record->follow_depth(mDepth);
    }
}

void UIRichlabel::AddCallback(int eventId, engine::LuaFunction callback) {
    mCallbackList[eventId] = std::move(callback);
}

void UIRichlabel::NodeClickCallback(int eventId, SceneObject* object, std::string_view param) {
    const auto found = mCallbackList.find(eventId);
    // Calls a copy, so the callback may remove or replace its own entry in the list while it runs.
    if (found != mCallbackList.end()) engine::LuaFunction(found->second).call(object, param);
}

// ---- Building ----

void UIRichlabel::OnUpdate() {
    // Init goes first: if it needn't wait for atlases it requests the layout at once, and the
    // check below carries that out in the same pass.
    if (std::exchange(mDirty, false)) Init();
    // Another pivot moves the object below its lines.
    mNeedReLayout |=
        std::exchange(laid_out_from_, pivot()) != pivot() && !mWidgetList.in_use().empty();
    // The flag drops before the call, so a layout that is requested while this one runs is kept
    // for a later pass.
    if (std::exchange(mNeedReLayout, false)) ReLayout();
}

void UIRichlabel::request_layout() {
    mNeedReLayout = true;
    request_update();
}

void UIRichlabel::Init() {
    document_ = nullptr;
    warned_ = false;
    // An empty text takes the old widgets away at once. Any other leaves them in place until its
    // own layout.
    if (mText.empty()) return mWidgetList.ClearWidget();

    const auto document = std::make_shared<RichDocument>(mText);
    document_ = document;
    // Stays set for later texts too, and turns wrapping off in ReLayout.
    mRelayoutByUser |= document->has_positions();
    if (document->styles().met_bad_int) {
        VLog::LogError("[KeyPath] Richlabel parse int error, richlabel : {0}, text : {1}",
                       PrintTransformPath(true), mText);
    }
    if (document->styles().met_bad_float) {
        VLog::LogError("[KeyPath] Richlabel parse float error, richlabel : {0}, text : {1}",
                       PrintTransformPath(true), mText);
    }

    // The weak reference lets a replaced document go while its atlases load, and the comparison
    // drops an answer that belongs to an earlier text.
    const auto atlases_are_there = [self = Ref(this), asked = std::weak_ptr(document)] {
        const auto waiting = asked.lock();
        if (!self || !waiting || waiting != self->document_) return;
        waiting->measure_images();
        self->request_layout();
    };
    const auto& getAtlases = ResCommon::instance().getAtlases;
    const std::vector<std::string> atlases = document->atlases();
    // With nothing to wait for, the answer is given right here, and the layout follows in the same
    // OnUpdate.
    if (!getAtlases || atlases.empty()) return atlases_are_there();
    getAtlases(atlases, atlases_are_there);
}

// ---- Layout ----

void UIRichlabel::ReLayout() {
    // The old widgets become idle before new ones are taken, so this layout can reuse them.
    mWidgetList.ClearWidget();
    // Holds the document for the whole layout: the pieces point at its nodes, and document_ may be
    // replaced by something that is called on the way.
    const std::shared_ptr<RichDocument> document = document_;
    if (!document || document->nodes().empty()) return;

    RichLines lines({width(), !mRelayoutByUser, isWordWrapEnabled});
    RichBudget budget;
    std::vector<Shown> pieces;
    lines.GenerateLine(
        document->nodes(),
        [&](const UIRichNode& node, RichText text) -> std::optional<RichLines::Size> {
            RichWidget* record = nullptr;
            // Asked for each piece, so a label that is destroyed midway makes no further widgets.
            if (hasBeenDestroyed) return std::nullopt;
            if (node.richType == UIRichType::RichTypeText) {
                // The budget may hand back less than it was given, and an empty text gets no
                // widget.
                text = budget.take_text(node, text);
                if (!text.empty()) record = CreateLabelNode(node, text);
            } else if (budget.take_image(node, *document)) {
                record = CreateSpriteNode(node, document);
            }
            if (!record || !record->widget) return std::nullopt;
            // A piece is added exactly when a size is returned, so pieces[i] and places[i] belong
            // together below.
            pieces.push_back({record, &node});
            return RichLines::Size{record->widget->width(), record->widget->height()};
        });
    // Warns once for a text, however often it is laid out; Init lowers the flag for the next one.
    if ((budget.spent() || document->ends_early()) && !std::exchange(warned_, true)) {
        VLog::LogWarning(
            "Richlabel has more than it can show, the rest is left out, richlabel : {0}",
            PrintTransformPath(true));
    }

    // The top left corner as seen from the pivot: with an offset of (0.5, 0.5) and a size of 300
    // by 40 it is (-150, 20).
    const Vector2 top_left = (Vector2(0, 1) - pivotOffset()) * Vector2(width(), height());
    const std::vector<Vector3> places = lines.places(top_left, mAlign, mLineInterval);
    for (std::size_t i = 0; i < pieces.size() && !hasBeenDestroyed; ++i) {
        CreateNodeWidget(pieces[i], places[i], document);
    }

    float widest = 0, heights = 0;
    // Lines of 120 by 20 and 200 by 24 report a width of 200, a height of 44 and 2 lines.
    for (const auto& [Width, Height] : lines.lines()) {
        widest = std::max(widest, float(Width));
        heights += float(Height);
    }
    // Calls a copy, since the script may set another callback from inside it. It comes last, so
    // nothing here touches the label after the script has had it.
    engine::LuaFunction(layoutCallback).call(this, widest, heights, int(lines.lines().size()));
}

RichWidget* UIRichlabel::CreateLabelNode(const UIRichNode& node, RichText text) {
    RichWidget& record = mWidgetList.getEmptyWidget(RichWidget::label, transform());
    record.show_text(node, text);
    return &record;
}

RichWidget* UIRichlabel::CreateSpriteNode(const UIRichNode& node,
                                          const std::shared_ptr<RichDocument>& document) {
    const UIRichImage& image = node.image();
    RichWidget& record = mWidgetList.getEmptyWidget(
        image.frame_count > 1 ? RichWidget::frameSprite : RichWidget::sprite, transform());
    record.show_image(node, document->atlas_name(image.atlasName));
    // Such an image is placed with the size known so far. Once its picture is there the sizes are
    // measured again, and a new layout follows only if measure_images returns true.
    if (document->awaits_size(node)) {
        record.when_picture_comes([self = Ref(this), asked = std::weak_ptr(document)] {
            const auto shown = asked.lock();
            if (!self || !shown || shown != self->document_) return;
            if (shown->measure_images()) self->request_layout();
        });
    }
    return &record;
}

void UIRichlabel::CreateNodeWidget(const Shown& piece, Vector3 place,
                                   const std::shared_ptr<RichDocument>& document) {
    const auto& [record, node] = piece;
    if (!record || !record->widget) return;
    record->transform().set_local_position(place);
    record->follow_depth(mDepth);
    if (node->richType == UIRichType::RichTypeText && node->text().has_background()) {
        // The background becomes a child of its text and so moves with it. It is made only now,
        // when the text has its final size, and as it is no piece it takes no room in the line.
        RichWidget& behind = mWidgetList.getEmptyWidget(RichWidget::bgSprite, record->transform());
        behind.show_background(*record, node->text(), document->atlas_name(node->text().bgAtlas));
        behind.follow_depth(mDepth);
    }
    const UIRichStyle* const style = node->style;
    // A negative event ID means that the piece is no link, and it gets no collider or listener.
    if (style->eventID < 0) return;
    // The document keeps the style: its widgets show on while the next text waits for atlases.
    record->make_clickable(*style, [self = Ref(this), style, document](SceneObject* clicked) {
        if (self) self->NodeClickCallback(style->eventID, clicked, style->param);
    });
}

void UIRichlabel::describe(engine::Describe<UIRichlabel>& c) {
    using L = UIRichlabel;
    c.base<UIWidget>()
        .stored<&L::mText>("mText")
        .stored<&L::mLineInterval>("mLineInterval")
        .stored<&L::mAlign>("mAlign")
        .property<&L::text,
                  [](L& label, std::optional<std::string_view> text) {
                      // A script that assigns nil leaves the text as it is, whereas Create takes a
                      // missing text as empty.
                      if (text) label.set_text(*text);
                  }>("text")
        .property<&L::lineInterval, &L::set_lineInterval>("lineInterval")
        .property<&L::align, &L::set_align>("align")
        .property<&L::layoutCallback>(
            "layoutCallback", "label: UIRichlabel, width: number, height: number, lines: integer")
        .property<&L::isWordWrapEnabled>("isWordWrapEnabled")
        .function<[](SceneObject* parent, std::optional<std::string_view> text, int width,
                     int height) { return Create(parent, text.value_or(""), width, height); }>(
            "Create", "parent, text, width, height")
        .function<&L::AddCallback>("AddCallback",
                                   "eventId, callback(object: Engine.SceneObject, param: string)")
        .function<&L::RemoveCallback>("RemoveCallback", "eventId")
        .enumeration<UIHAlign>("UIHAlign", {{"UIAlign_AtDefault", UIHAlign::UIAlign_AtDefault},
                                            {"UIAlign_AtCenter", UIHAlign::UIAlign_AtCenter},
                                            {"UIAlign_AtLeft", UIHAlign::UIAlign_AtLeft},
                                            {"UIAlign_AtRight", UIHAlign::UIAlign_AtRight}});
}

}  // namespace client
