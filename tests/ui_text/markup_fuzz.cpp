// Wraps and prints any text, and finds its caret stops. The first three bytes are the settings.

#include <cstdlib>

#include "core/text/text.h"
#include "hand_font.h"
#include "ui/toolkit/text/wdgt_text.h"
#include "ui/toolkit/ui_geometry.h"

using namespace client;

// The first byte is the width, the next two are split into bits, and the rest is the text. Each
// input runs through wrapping, printing and the caret functions, and aborts if their results don't
// agree.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static UIFont* const font = make_hand_font();
    if (size < 3) return 0;
    WDGTText engine;
    engine.bitmapFont = font;
    engine.fontSize = 10;
    engine.encoding = true;
    engine.rectWidth = engine.regionWidth = data[0];
    engine.maxLines = data[1] & 3;
    engine.alignment = TextAlignment((data[1] >> 2) % 5);
    engine.gradient = data[2] & 1;
    // The upper five bits give 0 to 31, so the spacing runs from -16 to 15 and letters may overlap
    // or move backwards.
    engine.spacingX = float(data[2] >> 3) - 16;
    engine.Update();
    engine.useSymbols = data[2] & 2;
    const std::u16string text = to_utf16({reinterpret_cast<const char*>(data) + 3, size - 3});

    std::u16string wrapped;
    engine.WrapText(text, wrapped, data[2] & 4, true);
    // The text is tried as it came and as wrapped, because callers print wrapped text.
    for (const std::u16string& units : {text, wrapped}) {
        VertexLists out;
        engine.Print(units, {out.verts, out.uvs, out.cols, &out.uv2s, &out.uv3s, &out.norms});
        // These lists run parallel, one entry for each vertex.
        for (const int count : {out.uvs.size, out.cols.size, out.uv2s.size, out.norms.size}) {
            if (count != out.verts.size) std::abort();
        }
        engine.CalculatePrintedSize(units);
        engine.GetEndOfLineThatFits(units);
        engine.PrintCaretAndSelection(units, data[0], data[1]);
        WDGTText::GetExactCharacterIndex(engine.PrintExactCharacterPositions(units), {5, -5});
        for (const int index : engine.PrintApproximateCharacterPositions(units).indices) {
            // An index equal to the length is the stop after the last character; an empty text may
            // also give 1.
            if (std::size_t(index) > std::max<std::size_t>(units.size(), 1)) std::abort();
        }
    }
    return 0;
}
