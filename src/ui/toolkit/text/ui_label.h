// `UILabel`: the widget that shows text.
//
//     UILabel* title = UILabel::Create(window, "[FFCC00]Gold[-] 金币", 24);
//     title->set_effectStyle(UILabel::Effect::Outline);
//
// A label names its font. It takes the distance-field font of that name while that has all the
// characters of its text, and the dynamic font otherwise; with `useArtFont`, a bitmap font. Fonts
// are loaded once, for all labels.
//
// Text, size, style and alignment take effect at once: the text is wrapped into `processedText`,
// and shrinks or resizes the label by its `overflowMethod`. Other changes do when somebody asks for
// the text or the size, at the latest in the next pass. Indices count UTF-16 units, and those of
// positions and carets the processed text's. `text_markup.h` has the tags.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "ui/toolkit/text/wdgt_text.h"
#include "ui/toolkit/ui_widget.h"

namespace engine {
enum class Key;
}

namespace client {

class UIFont;

class UILabel : public UIWidget {
public:
    using Effect = TextEffect;
    enum class Overflow { ShrinkContent, ClampContent, ResizeFreely, ResizeHeight };
    enum class Crispness { Never, OnDesktop, Always };

    // In the default font, and as large as its text. The others come from the pool if there is one,
    // and go in front of what the parent has; without a parent they are null. `CreateSilence`
    // neither processes nor checks its text.
    static UILabel* Create(SceneObject* parent);
    static UILabel* Create(SceneObject* parent, std::string_view text, int size);
    static UILabel* Create(SceneObject* parent, std::string_view text, int size,
                           std::string_view fontName);
    static UILabel* CreateSilence(SceneObject* parent, std::string_view text, int size,
                                  std::string_view fontName);

    // ---- The text and its looks ----

    const std::string& text() const { return mText; }
    void set_text(std::string_view text);
    void SilenceSetText(std::string_view text);  // chooses the font, but marks nothing as changed

    void SetCurrentSelection();  // a handler for a popup list's delegates: shows its item
    void SetCurrentProgress();   // for a progress bar's: "0.25"
    void SetCurrentPercent();    // likewise: "25%"

    int fontSize() const { return mFontSize; }
    void set_fontSize(int size);  // 0 to 256
    engine::FontStyle fontStyle() const { return mFontStyle; }
    void set_fontStyle(engine::FontStyle style);  // of a dynamic font
    TextAlignment alignment() const { return mAlignment; }
    void set_alignment(TextAlignment alignment);  // `Automatic` goes by the pivot

    bool supportEncoding() const { return mEncoding; }
    void set_supportEncoding(bool on) { change(mEncoding, on); }
    TextSymbolStyle symbolStyle() const { return mSymbols; }
    void set_symbolStyle(TextSymbolStyle style) { change(mSymbols, style); }

    bool applyGradient() const { return mApplyGradient; }
    void set_applyGradient(bool on) { change(mApplyGradient, on); }
    Color gradientTop() const { return mGradientTop; }
    void set_gradientTop(Color color) { change(mGradientTop, color, mApplyGradient); }
    Color gradientBottom() const { return mGradientBottom; }
    void set_gradientBottom(Color color) { change(mGradientBottom, color, mApplyGradient); }

    int spacingX() const { return mSpacingX; }
    void set_spacingX(int spacing) { change(mSpacingX, spacing); }
    int spacingY() const { return mSpacingY; }
    void set_spacingY(int spacing) { change(mSpacingY, spacing); }
    bool useFloatSpacing() const { return mUseFloatSpacing; }
    void set_useFloatSpacing(bool on) { change(mUseFloatSpacing, on); }
    float floatSpacingX() const { return mFloatSpacingX; }
    void set_floatSpacingX(float spacing) { change_spacing(mFloatSpacingX, spacing); }
    float floatSpacingY() const { return mFloatSpacingY; }
    void set_floatSpacingY(float spacing) { change_spacing(mFloatSpacingY, spacing); }
    float effectiveSpacingX() const { return mUseFloatSpacing ? mFloatSpacingX : float(mSpacingX); }
    float effectiveSpacingY() const { return mUseFloatSpacing ? mFloatSpacingY : float(mSpacingY); }

    // A distance-field font's shader draws the effect; other fonts get copies of their quads, and
    // art fonts none.
    Effect effectStyle() const { return mEffectStyle; }
    void set_effectStyle(Effect effect);
    Color effectColor() const { return mEffectColor; }
    void set_effectColor(Color color) { change(mEffectColor, color, has_effect()); }
    Vector2 effectDistance() const { return mEffectDistance; }
    void set_effectDistance(Vector2 distance) { change(mEffectDistance, distance); }
    float effectOutlineDilate() const { return mEffectOutlineDilate; }
    void set_effectOutlineDilate(float by) { change(mEffectOutlineDilate, by, has_effect()); }
    float effectUnderlayDilate() const { return mEffectUnderlayDilate; }
    void set_effectUnderlayDilate(float by) { change(mEffectUnderlayDilate, by, has_effect()); }
    float GetOutLineThickness(Effect effect) const;
    int quadsPerCharacter() const;  // 1 for the larger outlines, though they make more
    int timesPrinted() const { return times_printed_; }  // in the last fill, one after the other

    // The same without a word to the label: they show with its next fill.
    Vector2 mEffectDistance{1, 1};
    float mEffectOutlineDilate = 0.5f, mEffectUnderlayDilate = 1;

    // Only stored.
    bool Blink() const { return blink; }
    void set_Blink(bool on);
    bool useShaderBold() const { return mUseShaderBold; }
    void set_useShaderBold(bool on) { change(mUseShaderBold, on); }
    static inline int autoUseBitmapMaxFontSize = 24;

    // ---- How it meets the rectangle ----

    Overflow overflowMethod() const { return mOverflow; }
    void set_overflowMethod(Overflow overflow) { change(mOverflow, overflow); }
    bool shrinkToFit() const { return mOverflow == Overflow::ShrinkContent; }
    void set_shrinkToFit(bool on);
    int maxLineCount() const { return mMaxLineCount; }  // 0 for any number
    void set_maxLineCount(int count);
    bool multiLine() const { return mMaxLineCount != 1; }
    void set_multiLine(bool on);
    int lineWidth() const { return width(); }
    void set_lineWidth(int width) { set_width(width); }
    int lineHeight() const { return height(); }
    void set_lineHeight(int height) { set_height(height); }

    bool keepCharactorLine = true;  // false: lines end between any two characters
    // `Always`: a dynamic font is rendered at the size that it has on the screen, not scaled to it.
    Crispness keepCrispWhenShrunk = Crispness::OnDesktop;
    bool keepCrisp() const;

    void ProcessText();
    bool shouldBeProcessed() const { return mShouldBeProcessed; }
    void set_shouldBeProcessed(bool due);
    std::string processedText();
    const std::u16string& processed_units();
    Vector2 printedSize();

    void MakePixelPerfect() override;  // grows until the text fits
    void AssumeNaturalSize();          // takes the size of the text

    // The text engine with the label's settings, ready for use.
    WDGTText UpdateWDGTText();
    int CalculateOffsetToFit(std::string_view text);  // markup counts as text
    bool Wrap(std::string_view text, std::string& finalText, int height = WDGTText::kUnlimited);

    // ---- What stands where. Points of three numbers are in the world, of two in the label. ----

    int GetCharacterIndexAtPosition(Vector3 worldPos, bool precise);
    int GetCharacterIndexAtPosition(Vector2 localPos, bool precise);
    int GetCharacterIndex(Vector3 worldPos) { return GetCharacterIndexAtPosition(worldPos, false); }
    int GetCharacterIndex(Vector2 localPos) { return GetCharacterIndexAtPosition(localPos, false); }
    // Where Up, Down, Home or End take the caret.
    int GetCharacterIndex(int currentIndex, engine::Key key);

    using Found = std::optional<std::string>;
    Found GetWordAtCharacterIndex(int index) const;
    Found GetUrlAtCharacterIndex(int index) const;
    template <typename Point>
    Found GetWordAtPosition(Point point) {
        return GetWordAtCharacterIndex(GetCharacterIndexAtPosition(point, true));
    }
    template <typename Point>
    Found GetUrlAtPosition(Point point) {
        return GetUrlAtCharacterIndex(GetCharacterIndexAtPosition(point, true));
    }

    // Fills the two anew: with the caret at `end`, and with what is selected. Either may be null.
    void PrintOverlay(int start, int end, UIGeometry* caret, UIGeometry* highlight,
                      Color caretColor, Color highlightColor);

    // Moves those vertices and gives them the effect's colour, after appending them as they were.
    void ApplyShadow(const TextLists& lists, int first, int last, float x, float y);

    // ---- Its font ----

    const std::string& FontName() const { return mFontName; }
    void set_FontName(std::string name);  // an unknown one is logged, and gives the default font
    bool useBitmapFont() const { return bUseBitmapFont; }
    void set_useBitmapFont(bool on);

    // It has one of the two.
    UIFont* bitmapFont() const;
    void set_bitmapFont(UIFont* font);
    engine::Font* trueTypeFont() const;  // also that of a dynamic `UIFont`
    void set_trueTypeFont(engine::Font* font);
    engine::Object* ambigiousFont() const;
    void set_ambigiousFont(engine::Object* font);
    bool isValid() const { return mFont || mTrueTypeFont; }
    int defaultFontSize() const;

    // Takes the font that suits the text; true when that is another one. Without `force`, a text
    // is checked only once.
    bool AutoChangeFont(bool force = false);
    void SetForceUseDynamicFont(bool on);
    bool GlyphAvailable(char32_t) const;  // whether a bitmap font has "*", whatever is asked

    std::string mFontName;
    bool useArtFont = false;
    bool forUseDynamicFont = false;

    // ---- The fonts of all labels ----

    static inline std::string defaultFontPrefix = "semibold";
    static std::string DefaultFontName();  // and loads its fonts
    static const std::string& ForceDefaultFontName();
    static void set_ForceDefaultFontName(std::string name);  // there is no way back
    static engine::Font* defaultFont();
    static Ref<engine::Font> sStaticFont;

    // From "assetbundle/PLATFORM/gui/Font/". A font that isn't there is none until `ClearFont`, or
    // until it has come. An art font and a distance-field font can't have the same name.
    static UIFont* GetSDFFont(std::string_view name, bool artFont);
    static engine::Font* GetDynamicFont(std::string_view name);
    static engine::Font* GetDynamicFontByResources(std::string_view) { return nullptr; }
    static void ClearFont();
    static void RenewFonts();  // from the newest bundles, for all labels that use them
    // The bundle of that name was missing: the labels that name its font take it now.
    static void FontHasCome(std::string_view bundle);
    static void ResetBitmapFont();
    static bool IsBitmapFontNull();
    static void ChangeFontParent();  // the fonts' objects go under the main root

    static void UpdateDynamicShader(Shader* shader);
    static void UpdateSDFShader(Shader* shader);
    static void SetFontShadow(std::string_view fontName, float offset);
    static void RequestCharactersInTexture(std::string_view fontName, std::string_view text,
                                           int fontSize);

    static void OnFontChanged(engine::Font& font);  // its texture was rebuilt
    static void OnStaticFontChanged();              // every label chooses its font anew

    // ---- As a widget ----

    bool dirty = true;  // it hasn't started since it was enabled

    WidgetType widgetType() const override { return WidgetType::Label; }
    // Each fill chooses it anew: for a distance-field font, the one that all its labels share.
    Material* material() override;
    void set_material(Material* material) override;
    void ResetMaterial() { mMaterial = nullptr; }
    bool premultipliedAlpha() override;
    bool CanMergeFontDc(UIWidget& other) override;
    void MarkAsChanged() override;
    void MarkMatDirty() { MarkAsChanged(); }
    void CheckSDFMatStateDirty();

    bool isAnchoredHorizontally() const override;
    bool isAnchoredVertically() const override;
    Corners localCorners() override;
    Corners worldCorners() override;
    Sides GetSides(Transform* relativeTo) override;
    Vector2 localSize() override;
    Vector4 drawingDimensions() override;

    void disable() override;

    static void describe(engine::Describe<UILabel>& c);

protected:
    void OnInit() override;
    void OnStart() override;
    void OnAnchor() override;
    void UpgradeFrom265() override;
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols,
                BetterListVector2* uv2s, BetterListVector4* uv3s,
                BetterListVector3* normals) override;
    bool requireUV2() override { return !useArtFont; }
    bool requireUV3() override { return !useArtFont; }
    bool requireNormal() override { return !useArtFont; }

private:
    template <typename T>
    bool change(T& field, const T& value, bool shows = true) {
        if (field == value) return false;
        field = value;
        if (shows) MarkAsChanged();
        return true;
    }
    void change_spacing(float& field, float value);
    bool has_effect() const { return mEffectStyle != Effect::None; }
    static UILabel* take_from_pool(SceneObject& parent, bool resetScale);
    UILabel* finish_creation(SceneObject* parent, int size);

    void process_if_due();
    void process(bool legacy = false);
    Vector2 fit_text(WDGTText& engine);
    void resize_to_text();
    float pixel_density() const;
    WDGTText text_settings() const;
    Vector2 text_offset() const;  // from where the engine prints to where the text belongs
    WDGTText::CharacterPositions character_positions(bool precise);
    void add_effect_copies(const TextLists& lists, int first);

    void use_font(UIFont* bitmap, engine::Font* dynamic);
    void reload_font();
    void give_font_a_shader();
    bool UpdateMat(Vector4& effectArgs);
    void update_draw_call_material(UIDrawCall* drawCall);
    static void listen_to_engine();
    static void rebind_all();

    static ChangingList<UILabel> mList;  // those that are enabled, and have started
    ListPlace place_in_list_ = 0;

    Ref<Material> mDesignedMat, mMaterial;
    Ref<engine::Font> mTrueTypeFont;
    Ref<UIFont> mFont;
    bool bUseBitmapFont = false;
    struct AutoChangeFontInfo {
        std::string lastText;
        int lastSize = 0;
    } autoChangeFontInfo;

    std::string mText;
    int mFontSize = 16;
    engine::FontStyle mFontStyle = engine::FontStyle::kNormal;
    TextAlignment mAlignment = TextAlignment::Automatic;
    bool mEncoding = true;
    int mMaxLineCount = 0;
    Effect mEffectStyle = Effect::None;
    Color mEffectColor{0, 0, 0, 1};
    TextSymbolStyle mSymbols = TextSymbolStyle::Normal;
    Overflow mOverflow = Overflow::ShrinkContent;
    bool mApplyGradient = false;
    Color mGradientTop{1, 1, 1, 1}, mGradientBottom{0.7f, 0.7f, 0.7f, 1};
    int mSpacingX = 0, mSpacingY = 0;
    bool mUseFloatSpacing = false;
    float mFloatSpacingX = 0, mFloatSpacingY = 0;
    bool blink = false, mUseShaderBold = false;

    // Of older layouts.
    bool mShrinkToFit = false, mMultiline = true;
    int mMaxLineWidth = 0, mMaxLineHeight = 0;
    float mLineWidth = 0;

    // What the last processing found.
    bool mShouldBeProcessed = true;
    bool mPremultiply = false;
    int times_printed_ = 1;
    std::u16string mProcessedText;
    Vector2 mCalculatedSize{0};
    float mScale = 1, mDensity = 1;
    int mPrintedSize = 0;
    int mLastWidth = 0, mLastHeight = 0;
};

}  // namespace client
