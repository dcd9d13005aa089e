#include "engine/text/Fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_STROKER_H
#include FT_BITMAP_H
#include <hb-ft.h>
#include <hb.h>

#include "engine/core/Base.h"
#include "engine/draw/Sprite.h"

namespace engine {

namespace {

struct FontFile {
    const char* path;
    int index = 0;
};
struct LoadedFace {
    FT_Face face = nullptr;
    hb_font_t* harfbuzz = nullptr;
};
struct Font {
    std::string name;
    bool bold;
    int hanFaceIndex;
    std::vector<int> faces;
    // Which face has a character, for the first 65536 characters; -1: not looked up yet.
    std::vector<std::int16_t> known;
    std::array<Fonts::Letter, 128> plain;
};

struct State {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    std::map<std::pair<std::string, int>, int> faceByFile;
    std::vector<LoadedFace> faces;
    std::vector<Font> fonts;
    std::unordered_map<std::uint64_t, GlyphPicture> pictures;
    static constexpr int pictureCacheBits = 10;
    // The pictures that were painted lately, which are found faster here than in `pictures`.
    std::array<std::pair<std::uint64_t, const GlyphPicture*>, 1 << pictureCacheBits> last{};
    int hanFaceIndex = 1;  // the face that is taken from each font collection: 1 is the Korean one
};
State& FontState() {
    static auto& state = *[] {
        auto* made = new State;
        FT_Init_FreeType(&made->library);
        FT_Stroker_New(made->library, &made->stroker);
        return made;
    }();
    return state;
}

int LoadFace(const FontFile& file) {
    State& state = FontState();
    auto [known, isNew] = state.faceByFile.emplace(std::pair{std::string(file.path), file.index}, -1);
    if (!isNew) return known->second;
    LoadedFace loaded;
    if (FT_New_Face(state.library, file.path, file.index, &loaded.face) != 0) {
        LogError(std::string("The font ") + file.path + " is missing or damaged. Run tools/install.");
        return -1;
    }
    loaded.harfbuzz = hb_font_create(hb_face_create(hb_blob_create_from_file(file.path), unsigned(file.index)));
    hb_font_set_scale(loaded.harfbuzz, 1000, 1000);
    known->second = int(state.faces.size());
    state.faces.push_back(loaded);
    return known->second;
}

enum class Weight { Regular, Bold, Black };

#define NOTO "/usr/share/fonts/truetype/noto/"
#define CJK "/usr/share/fonts/opentype/noto/"
// Returns the files of a font, in the order in which they are asked for a character.
std::vector<FontFile> FilesOf(Weight weight, int hanFaceIndex) {
    switch (weight) {
        case Weight::Regular:
            return {{NOTO "NotoSans-Regular.ttf"},
                    {NOTO "NotoSansThai-Regular.ttf"},
                    {CJK "NotoSansCJK-Regular.ttc", hanFaceIndex}};
        case Weight::Bold:
            return {
                {NOTO "NotoSans-Bold.ttf"}, {NOTO "NotoSansThai-Bold.ttf"}, {CJK "NotoSansCJK-Bold.ttc", hanFaceIndex}};
        case Weight::Black:  // the CJK file comes first, because only its Latin characters are heavy enough
            return {{CJK "NotoSansCJK-Black.ttc", hanFaceIndex},
                    {NOTO "NotoSans-Bold.ttf"},
                    {NOTO "NotoSansThai-Bold.ttf"}};
    }
    return {};
}

std::vector<int> LoadFaces(const std::vector<FontFile>& files) {
    std::vector<int> faces;
    for (auto& file : files)
        if (int face = LoadFace(file); face >= 0) faces.push_back(face);
    if (faces.empty()) Fail("No fonts found. Run tools/install.");
    return faces;
}
}  // namespace

int Fonts::Find(std::string_view name, bool bold) {
    State& state = FontState();
    bool black = name.find("Black") != name.npos;
    bold = bold || black || name.find("Bold") != name.npos;
    for (std::size_t i = 0; i < state.fonts.size(); i++)
        if (state.fonts[i].name == name && state.fonts[i].bold == bold &&
            state.fonts[i].hanFaceIndex == state.hanFaceIndex)
            return int(i);
    Weight weight = bold ? Weight::Bold : Weight::Regular;
    if (black) weight = Weight::Black;
    state.fonts.push_back({.name = std::string(name),
                           .bold = bold,
                           .hanFaceIndex = state.hanFaceIndex,
                           .faces = LoadFaces(FilesOf(weight, state.hanFaceIndex)),
                           .known = std::vector<std::int16_t>(65536, -1),
                           .plain = {}});
    return int(state.fonts.size()) - 1;
}

void Fonts::SetLanguage(std::string_view language) {
    FontState().hanFaceIndex =
        language == "Chinese" ? 3 : 1;  // 3 is the face with the characters as Taiwan writes them
}

int Fonts::FindFaceWithLetter(int index, char32_t letter) {
    Font& font = FontState().fonts[std::size_t(index)];
    if (letter < 65536 && font.known[letter] >= 0) return font.known[letter];
    int found = font.faces[0];
    for (int face : font.faces)
        if (GlyphIndex(face, letter)) {
            found = face;
            break;
        }
    if (letter < 65536) font.known[letter] = std::int16_t(found);
    return found;
}

void* Fonts::HarfbuzzFont(int face) { return FontState().faces[std::size_t(face)].harfbuzz; }
int Fonts::GlyphIndex(int face, char32_t letter) {
    return int(FT_Get_Char_Index(FontState().faces[std::size_t(face)].face, letter));
}
float Fonts::Advance(int face, int glyph) {
    return float(hb_font_get_glyph_h_advance(FontState().faces[std::size_t(face)].harfbuzz, hb_codepoint_t(glyph))) /
           1000;
}

const Fonts::Letter& Fonts::AsciiLetter(int font, char letter) {
    auto& known = FontState().fonts[std::size_t(font)].plain[std::size_t(letter & 127)];
    if (known.face < 0) {
        int face = FindFaceWithLetter(font, char32_t(letter)), glyph = GlyphIndex(face, char32_t(letter));
        known = {face, glyph, Advance(face, glyph)};
    }
    return known;
}

constexpr FT_Bool replacesGlyph = 1;  // otherwise we would have to free the one before

static void GrowGlyph(FT_Glyph& glyph, int pixels) {
    constexpr int unitsPerPixel = 64;
    constexpr FT_Bool inside = 0;
    FT_Stroker_Set(FontState().stroker, pixels * unitsPerPixel, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&glyph, FontState().stroker, inside, replacesGlyph);
}

// Turns the bitmap, which says how much the glyph covers of each pixel, into a white picture.
static engine::Picture ToWhitePicture(const FT_Bitmap& bitmap) {
    engine::Picture pixels(int(bitmap.width), int(bitmap.rows));
    constexpr std::uint32_t inAllFourBytes = 0x01010101u;
    for (int y = 0; y < int(bitmap.rows); y++)
        for (int x = 0; x < int(bitmap.width); x++)
            pixels.At(x, y) = bitmap.buffer[y * bitmap.pitch + x] * inAllFourBytes;
    return pixels;
}

static void PutOnPage(const FT_BitmapGlyphRec& drawn, GlyphPicture& picture) {
    picture.width = int(drawn.bitmap.width);
    picture.height = int(drawn.bitmap.rows);
    picture.left = drawn.left;
    picture.top = drawn.top;
    if (!picture.width || !picture.height) return;  // a blank
    constexpr bool isGlyph = true;
    auto place = Pages::Add(ToWhitePicture(drawn.bitmap), isGlyph);
    picture.page = place.page;
    picture.uv = place.uv;
}

static GlyphPicture Draw(FT_Face face, int glyphIndex, int size, int outline) {
    GlyphPicture picture;
    picture.page = 0;  // it counts as drawn, also if the glyph has no picture
    FT_Set_Pixel_Sizes(face, 0, FT_UInt(size));
    if (FT_Load_Glyph(face, FT_UInt(glyphIndex), FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return picture;
    FT_Glyph glyph;
    if (FT_Get_Glyph(face->glyph, &glyph) != 0) return picture;
    if (outline) GrowGlyph(glyph, outline);
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, replacesGlyph) == 0)
        PutOnPage(*reinterpret_cast<FT_BitmapGlyph>(glyph), picture);
    FT_Done_Glyph(glyph);
    return picture;
}

const GlyphPicture& Fonts::Picture(int face, int glyph, int size, int outlineWidth) {
    std::uint64_t key =
        std::uint64_t(face) << 48 | std::uint64_t(glyph) << 24 | std::uint64_t(size) << 8 | std::uint64_t(outlineWidth);
    constexpr std::uint64_t spread = 0x9E3779B97F4A7C15u;  // gives keys that are nearly alike different places
    auto& last = FontState().last[key * spread >> (64 - State::pictureCacheBits)];
    if (last.second && last.first == key) return *last.second;
    if (auto known = FontState().pictures.find(key); known != FontState().pictures.end()) {
        last = {key, &known->second};
        return known->second;
    }
    static const GlyphPicture none;
    NewArt timeLeft;
    if (!timeLeft) return none;
    return FontState().pictures[key] =
               Draw(FontState().faces[std::size_t(face)].face, glyph, Clamp(size, 1, 400), outlineWidth);
}

void Fonts::DropGlyphsIfTooMany() {
    constexpr int pages = 8;
    if (Pages::ClearGlyphsIfPagesExceed(pages)) {
        FontState().pictures.clear();
        FontState().last.fill({});
        letters++;  // so that each text is drawn again
    }
}

}  // namespace engine
