// The choices that a label offers for its text.
#pragma once

namespace client {

enum class TextAlignment { Automatic, Left, Center, Right, Justified };

// Inline symbols: not at all, in their own colours, or in the text's.
enum class TextSymbolStyle { None, Normal, Colored };

enum class TextEffect { None, Shadow, Outline, Outline8, Outline16, Outline32, OutlineAndShadow };

}  // namespace client
