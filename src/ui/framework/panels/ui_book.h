// `UIBook`: a book in a layout, whose pages the player turns by their lower corners.
//
//     {"class": "UIBook", "pageWidth": 400, "pageHeight": 500,
//      "defaultBackGround": {"asset": "paper"},
//      "pagesTemplate": [{"panel": {"object": "preface"}}, {}, {"customBG": {"asset": "map"}}]}
//
// It builds itself below its object when it starts, with a copy of every page's panel, and its
// origin at the foot of the spine. A page that is let go on the other side completes its turn; else
// it falls back, as it does when the book is hidden. The corner follows the first finger, or else
// the mouse, with one pixel as one unit.
//
// A turn is two masks that meet at the fold: one shows the back of the page that turns, the other
// the page that this uncovers. `foldShade` lies over both, with its middle on the fold.
#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIEventTrigger;
class UIPanel;
class UITexture;

class UIBook : public engine::Component {
public:
    static constexpr bool LEFT_PAGE = true, RIGHT_PAGE = false;

    struct Page {
        Ref<UIPanel> panel;     // none: a blank page
        Ref<Texture> customBG;  // in place of the default
        static void describe(engine::Describe<Page>& c);
    };

    // Read when it is built.
    int pageWidth = 400, pageHeight = 500;
    int colliderExpansion = 200;  // how far around it presses count
    int depth = 0;                // its panels take the next two
    float speed = 0.5f;           // the share of its way that the corner covers in a frame
    Ref<Texture> defaultBackGround;
    Ref<Texture> foldShade;        // none: paper without a shadow
    bool mirrorBackground = true;  // on left pages
    int startPageNum = 0;
    std::vector<Page> pagesTemplate;   // the first is a left page
    Ref<UIEventTrigger> eventTrigger;  // none: its own object's

    CallbackField<> manualTurningStart, manualTurning2autoTurning, autoTurningEnd;
    CallbackField<> pageNumChanged;  // once built, and after each completed turn

    int CurrentLPageNum = 0;
    int Size() const { return static_cast<int>(pagesPanelList.size()); }  // always even
    bool initialized() const { return initialized_; }
    bool manualTurning() const { return state_ == State::kDragged; }
    bool autoTurning() const { return state_ == State::kReleased; }

    void Init();
    void Destroy();  // all that it has built but its own widget

    // Null, with a logged error, when there is no such page.
    UIPanel* GetPagePanel(int pageNum) const;
    UIPanel* GetCurrentPagePanel(bool pageDir) const;
    UIPanel* GetCurrentPagePanel(std::string_view pageDir) const;  // "left" or "right"

    void OnPress();
    void OnReleaseOrDragOut();

    void enable() override;
    void start() override;
    void disable() override;

    static void describe(engine::Describe<UIBook>& c);

private:
    enum class State { kIdle, kDragged, kReleased, kLanded };

    // One half of the book.
    struct Side {
        bool left;
        Ref<UITexture> current = {}, next = {};  // backgrounds; the next one is below the mask
        Ref<UIPanel> mask = {};
        Ref<UITexture> shade = {};  // on the next one

        float sign() const { return left ? -1 : 1; }
    };

    // Building, in `ui_book.cpp`.
    void CheckData();
    bool LoadAllPagesTemplate();
    UITexture* add_background(SceneObject& parent, const Side& side, std::string_view name, int at);
    void add_mask(Side& side);
    void add_shade(Side& side);
    void add_input();
    bool is_whole() const;

    // Showing pages; a spread is known by its left page.
    UIPanel* page(int pageNum) const;
    void SetupPagePanel(int pageNum, UITexture* background, bool show);
    void place_spread(int first, Ref<UITexture> Side::*background, bool show);
    void set_backgrounds(int first, Ref<UITexture> Side::*background);
    void SetInteractable(int first, bool value);

    // Turning, in `ui_book_turning.cpp`.
    void step();
    void find_origin();
    Vector2 corner(bool left) const;
    int next_spread() const { return CurrentLPageNum + (selectPageDir == LEFT_PAGE ? -2 : 2); }
    void CalculatePointerPos();
    void TurningPage();
    void land();
    void finish_turn();
    void lay_masks(Vector2 shift, float angle);
    void put_masks_away();

    std::array<Side, 2> sides_{{{LEFT_PAGE}, {RIGHT_PAGE}}};
    std::vector<Ref<UIPanel>> pagesPanelList;
    Ref<engine::Component> turnPageCollider;
    bool has_started_ = false, initialized_ = false;
    int listener_ = 0;

    State state_ = State::kIdle;
    bool selectPageDir = LEFT_PAGE, targetTurningDir = LEFT_PAGE;
    Ref<Camera> camera_;                   // through which it was pressed
    Vector2 Origin{0}, AutoPointerPos{0};  // on the screen
};

}  // namespace client
