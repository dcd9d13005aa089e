// Font files, the order in which they are asked for a character, and their glyphs as pictures.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

namespace engine {

struct GlyphPicture {  // offsets in pixels from the pen: left, and up to its top edge
    int page = -1, width = 0, height = 0, left = 0, top = 0;
    Box uv;
};

class Fonts {
public:
    // A font is a name ("", "NotoSansCJKkr-Black") and stands for a list of files, so that every language finds its
    // letters. Bold picks the heavier files.
    static int Find(std::string_view name, bool bold);
    // Which Han letters fonts found from now on have: "Chinese" or "Korean", which write some of them differently.
    static void SetLanguage(std::string_view language);

    struct Face;
    static int FaceFor(int font, char32_t letter);  // the first that has it
    static void* HarfbuzzFont(int face);            // an hb_font_t in thousandths of an em
    static int GlyphIndex(int face, char32_t letter);
    static float Advance(int face, int glyph);  // in em
    struct Letter {
        int face = -1, glyph = 0;
        float advance = 0;
    };
    static const Letter& AsciiLetter(int font, char letter);  // all three of a plain one, looked up but once
    // At a size in pixels; `outline` pixels wide around it, 0 for the glyph itself. Empty if there is no time for it.
    static const GlyphPicture& Picture(int face, int glyph, int size, int outlineWidth);
    static void BeginFrame();            // makes room if the pages are full
    static inline unsigned letters = 1;  // grows when all pictures of letters are made anew

    static constexpr float ascent = .95f, descent = .27f, line = ascent + descent;  // in em, for all fonts
};

}  // namespace engine
