// Font files, the order in which they are asked for a character, and their glyphs as pictures.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

namespace engine {

// `left` and `top` lead from the pen's position to the picture's left and top edges, in pixels.
struct GlyphPicture {
    int page = -1, width = 0, height = 0, left = 0, top = 0;
    Box uv;
};

class Fonts {
public:
    // Returns a font's number for its name ("", "NotoSansCJKkr-Black"). A font stands for a list of files, so that
    // every language finds its characters. Bold picks the heavier files.
    static int Find(std::string_view name, bool bold);
    // Sets how fonts that are found from now on draw Han characters: "Chinese" and "Korean" write some of them
    // differently.
    static void SetLanguage(std::string_view language);

    struct Face;
    static int FindFaceWithLetter(int font, char32_t letter);  // the first font file that has the letter
    static void* HarfbuzzFont(int face);                       // an hb_font_t in thousandths of an em
    static int GlyphIndex(int face, char32_t letter);
    static float Advance(int face, int glyph);  // in em
    struct Letter {
        int face = -1, glyph = 0;
        float advance = 0;
    };
    // Returns the glyph of an ASCII character, and remembers it for the next call.
    static const Letter& AsciiLetter(int font, char letter);
    // Returns the picture of a glyph at a size in pixels, grown by `outlineWidth` pixels on all sides. The picture is
    // empty if no time is left in this frame to draw it.
    static const GlyphPicture& Picture(int face, int glyph, int size, int outlineWidth);
    static void DropGlyphsIfTooMany();   // drops all glyph pictures if they take too many texture pages
    static inline unsigned letters = 1;  // grows when all glyph pictures have been dropped

    static constexpr float ascent = .95f, descent = .27f, line = ascent + descent;  // in em, for all fonts
};

}  // namespace engine
