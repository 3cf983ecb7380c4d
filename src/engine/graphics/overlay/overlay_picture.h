// `OverlayPicture`: what the overlay shows in one frame, as coloured quads and as letters. All of
// it becomes two draws, and needs no new memory once it has had its greatest size.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {

class Font;
class Material;
class Mesh;
class Shader;

class OverlayPicture {
public:
    bool empty() const { return corners_.empty() && texts_.empty(); }

    // In clip space: the screen is from (-1, -1), its lower left, to (1, 1). The corners go round.
    void add_quad(const Vector2 (&corners)[4], Color color);

    // In pixels from the top left.
    void add_box(const Rect& area, Color color);
    void add_text(const Rect& area, std::string_view text, int size, Color color, bool centred);

    // Onto the screen, in front of what is there. The picture is empty then.
    void draw(Font* (*find_font)());

private:
    struct Text {
        Rect area;
        std::size_t begin, end;  // in `units_`
        int size;
        Color color;
        bool centred;
    };

    void add(const Rect& pixels, const Rect& uv, Color color);
    void add_letters(Font& font);
    void add_line(const Font& font, const Text& text, std::u16string_view line, float baseline);
    std::u16string_view units_of(const Text& text) const {
        return std::u16string_view(units_).substr(text.begin, text.end - text.begin);
    }

    std::vector<Vector3> corners_;
    std::vector<Vector2> places_;
    std::vector<Color32> colors_;
    std::vector<std::int32_t> indices_;
    std::vector<Text> texts_;
    std::u16string units_;

    Ref<Mesh> mesh_;
    Ref<Shader> shader_;
    Ref<Material> boxes_, letters_;
};

}  // namespace engine
