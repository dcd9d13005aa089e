#include "engine/text/TextLayout.h"

#include <hb.h>
#include <thai/thbrk.h>
#include <thai/thwbrk.h>

#include "engine/core/Base.h"
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "engine/draw/Painter.h"
#include "engine/text/Fonts.h"

namespace engine {

struct ShapedText {
    struct Glyph {
        std::uint32_t glyph;
        std::uint16_t face, tint;
        float advance, x = 0, y = 0;  // in em
        float size = 0;               // 0: the text's own size; otherwise set by a tag
        // Whether a line can end after this glyph. Blank: it can, and the glyph is then left out. Line: it must.
        enum Break : std::uint8_t { None, After, Blank, Line } wrap = None;
    };
    std::vector<Glyph> glyphs;
    std::vector<Color> tints;
};

namespace {

using Glyph = ShapedText::Glyph;

struct StyledSpan {  // a part of the text with one look
    std::size_t from, to;
    std::uint16_t tint = 0;
    float size = 0;
    bool bold = false;
};

bool ParseColorName(std::string_view name, Color& color) {
    std::string lower(name);
    std::erase(lower, '"');
    for (char& c : lower) c = char(std::tolower(static_cast<unsigned char>(c)));
    static const std::map<std::string, std::uint32_t, std::less<>> names{
        {"red", 0xE8453C},      {"yellow", 0xFFD83A}, {"green", 0x4FB35B},  {"blue", 0x4A8FE0},    {"white", 0xFFFFFF},
        {"black", 0x000000},    {"orange", 0xFFA500}, {"lime", 0x7CE05A},   {"cyan", 0x4FD9E8},    {"aqua", 0x4FD9E8},
        {"grey", 0x909A9E},     {"gray", 0x909A9E},   {"purple", 0xA05AD0}, {"magenta", 0xE05AC8}, {"brown", 0x9A6234},
        {"silver", 0xC0C8CC},   {"olive", 0x808000},  {"navy", 0x2C3E70},   {"maroon", 0x8A2F2F},  {"teal", 0x2E8B8B},
        {"lightblue", 0xA8D8F0}};
    if (auto found = names.find(lower); found != names.end()) {
        color = Color::Hex(found->second);
        return true;
    }
    return detail::ParseColor(lower, color);
}

// Returns the tag that begins at this place, without its brackets; empty if none begins there.
std::string_view TagAt(std::string_view text, std::size_t start) {
    constexpr std::size_t longestTag = 40;
    if (text[start] != '<') return {};
    std::size_t end = text.find('>', start);
    if (end == text.npos || end - start > longestTag) return {};
    return text.substr(start + 1, end - start - 1);
}

// Changes a look as an opening tag says. Returns false if the tag is not known.
bool ApplyOpeningTag(std::string_view tag, StyledSpan& look, std::vector<Color>& tints) {
    Color color;
    if (tag == "i") return true;  // italics only show if the whole text has them
    if (tag == "b")
        look.bold = true;
    else if (tag.starts_with("color=") && ParseColorName(tag.substr(6), color)) {
        tints.push_back(color);
        look.tint = std::uint16_t(tints.size());
    } else if (tag.starts_with("size="))
        look.size = float(ToDoubleOr0(tag.substr(5)));
    else
        return false;
    return true;
}

// Follows a tag: `looks` has the look outside all tags, then that within each open tag. Returns false if the tag is not
// known.
bool FollowTag(std::string_view tag, std::vector<StyledSpan>& looks, std::vector<Color>& tints) {
    bool closes = tag == "/b" || tag == "/i" || tag == "/color" || tag == "/size";
    if (closes) {
        if (looks.size() > 1) looks.pop_back();
        return true;
    }
    StyledSpan look = looks.back();
    if (!ApplyOpeningTag(tag, look, tints)) return false;
    looks.push_back(look);
    return true;
}

// Returns the text without its tags, and in `spans` how each part of it looks.
std::string ReadTags(std::string_view text, std::vector<StyledSpan>& spans, std::vector<Color>& tints) {
    std::string plain;
    std::vector<StyledSpan> looks{{}};
    spans.push_back({0, 0});
    for (std::size_t at = 0; at < text.size();) {
        std::string_view tag = TagAt(text, at);
        bool isKnownTag = !tag.empty() && FollowTag(tag, looks, tints);
        if (!isKnownTag) {  // a letter, or a tag that is shown as it is written
            plain += text[at];
            at++;
            continue;
        }
        spans.back().to = plain.size();
        spans.push_back(looks.back());
        spans.back().from = plain.size();
        at += tag.size() + std::string_view("<>").size();
    }
    spans.back().to = plain.size();
    return plain;
}

bool IsHan(char32_t c) {
    return (c >= 0x2E80 && c < 0xA000) || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFF00 && c < 0xFFF0);
}
bool IsThai(char32_t c) { return c >= 0x0E00 && c < 0x0E80; }
bool IsThaiMark(char32_t c) {  // a sign above or below a letter, not a vowel that stands before one
    return c == 0x0E31 || (c >= 0x0E34 && c <= 0x0E3A) || (c >= 0x0E47 && c <= 0x0E4E);
}
bool CannotStartLine(char32_t c) {
    return std::u32string_view(U"、。，．！？）」』】〉》：；,.!?):;%").find(c) != std::u32string_view::npos;
}
bool CannotEndLine(char32_t c) { return std::u32string_view(U"（「『【〈《").find(c) != std::u32string_view::npos; }

// Loanwords that the dictionary lacks: it cuts them in two, or takes them and what follows for one word. It also cuts
// the words for "here" and "there".
constexpr std::u32string_view thaiLoanwords[] = {
    U"กิลด์",     U"เกจ",       U"โกเลม",     U"คริติคอล", U"คอมโบ",   U"คอลเลกชัน", U"คูลดาวน์",    U"เควสต์",
    U"แชท",     U"ดันเจี้ยน",    U"ดาเมจ",     U"ไดมอนด์", U"เทียร์",    U"แทงค์",     U"โทเทม",     U"บัฟ",
    U"แบดเจอร์", U"แพ็กเกจ",    U"แพ็ก",       U"มิธริล",   U"ยูนิค",     U"รีเซ็ต",     U"รูน",        U"เรด",
    U"แรร์",     U"เลเวล",     U"สกิล",       U"ออปชัน",  U"ออร่า",    U"โอริฮัลคอน", U"เซอร์เบอรัส", U"บาโฟเมต",
    U"อาร์กอส",  U"แลนเทิร์นวูด", U"คาร์เนเลียน", U"ซิทริน",   U"มาลาไคต์", U"ลาพิส",     U"ออบซิเดียน",  U"อความารีน",
    U"เพริดอต",  U"แซปไฟร์",    U"โทแพซ",     U"โอนิกซ์",  U"โอปอล",   U"ที่นี่",       U"ที่นั่น"};

std::size_t LeadingLoanwordLength(std::u32string_view text) {
    for (std::u32string_view word : thaiLoanwords)
        if (text.starts_with(word)) {
            char32_t next = text.size() > word.size() ? text[word.size()] : 0;
            bool isVowelSign = next >= 0x0E30 && next <= 0x0E33;
            bool lastLetterBeginsSyllable = IsThaiMark(next) || isVowelSign;  // then it is another word
            if (!lastLetterBeginsSyllable) return word.size();
        }
    return 0;
}

// Thai has no blanks between its words, so a dictionary finds them.
std::vector<std::size_t> FindWordEndsInDictionary(std::u32string_view text) {
    static ThBrk* dictionary = th_brk_new(nullptr);
    if (!dictionary) return {};
    std::vector<thwchar_t> letters(text.begin(), text.end());
    letters.push_back(0);
    std::vector<int> ends(letters.size());
    int count = th_brk_wc_find_breaks(dictionary, letters.data(), ends.data(), ends.size());
    return {ends.begin(), ends.begin() + count};
}

// Adds the ends of all words up to the next loanword, which the dictionary lacks. Returns where that begins.
std::size_t AddWordEndsUpToLoanword(std::u32string_view text, std::size_t from, std::vector<std::size_t>& ends) {
    for (std::size_t length : FindWordEndsInDictionary(text.substr(from))) {
        std::size_t end = from + length;
        ends.push_back(end);
        if (LeadingLoanwordLength(text.substr(end))) return end;
    }
    return text.size();
}

std::vector<std::size_t> FindThaiWordEnds(std::u32string_view text) {
    std::vector<std::size_t> ends;
    for (std::size_t from = 0; from < text.size();) {
        if (std::size_t length = LeadingLoanwordLength(text.substr(from))) {
            from += length;
            ends.push_back(from);
        } else
            from = AddWordEndsUpToLoanword(text, from, ends);
    }
    return ends;
}

// Returns the last letter of each Thai word that another Thai word follows, as an index in `letters`.
std::vector<std::size_t> FindLastLettersOfThaiWords(std::u32string_view letters) {
    std::vector<std::size_t> found;
    std::size_t start = 0;
    while (start < letters.size()) {
        if (!IsThai(letters[start])) {
            start++;
            continue;
        }
        std::size_t end = start;
        while (end < letters.size() && IsThai(letters[end])) end++;
        for (std::size_t wordEnd : FindThaiWordEnds(letters.substr(start, end - start)))
            if (wordEnd > 0 && start + wordEnd < end) found.push_back(start + wordEnd - 1);
        start = end;
    }
    return found;
}

// Returns whether and how a line may end after a letter that is not Thai.
Glyph::Break BreakAfter(char32_t letter, char32_t next) {
    if (letter == '\n') return Glyph::Line;
    if (letter == ' ' || letter == 0x3000) return Glyph::Blank;
    bool canPart = IsHan(letter) && next && !CannotStartLine(next) && !CannotEndLine(letter);
    return canPart ? Glyph::After : Glyph::None;
}

// Returns for each character, at its first byte, whether and how a line may end after it.
std::vector<std::uint8_t> FindLineBreaks(std::string_view text) {
    std::vector<std::size_t> firstBytes;
    std::u32string letters;
    for (std::size_t at = 0; at < text.size();) {
        firstBytes.push_back(at);
        letters += NextLetter(text, at);
    }
    std::vector<std::uint8_t> breaks(text.size() + 1, Glyph::None);
    for (std::size_t i = 0; i < letters.size(); i++)
        breaks[firstBytes[i]] = BreakAfter(letters[i], letters[i + 1]);  // a 0 follows the last letter
    for (std::size_t i : FindLastLettersOfThaiWords(letters)) breaks[firstBytes[i]] = Glyph::After;
    return breaks;
}

void ShapeRun(ShapedText& shaped, const std::string& text, std::size_t from, std::size_t to, int face,
              const StyledSpan& span, const std::vector<std::uint8_t>& breaks) {
    static hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_reset(buffer);
    hb_buffer_add_utf8(buffer, text.data(), int(text.size()), unsigned(from), int(to - from));
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_shape(static_cast<hb_font_t*>(Fonts::HarfbuzzFont(face)), buffer, nullptr, 0);
    unsigned count = 0;
    auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    auto* places = hb_buffer_get_glyph_positions(buffer, &count);
    for (unsigned i = 0; i < count; i++) {
        // Several characters can share glyphs (a cluster). If a line may end after one of them, it ends behind the last
        // of these glyphs.
        auto wrap = Glyph::None;
        unsigned start = infos[i].cluster, end = i + 1 < count ? infos[i + 1].cluster : unsigned(to);
        for (unsigned byte = start; byte < end; byte++)
            if (breaks[byte]) wrap = Glyph::Break(breaks[byte]);
        shaped.glyphs.push_back({infos[i].codepoint, std::uint16_t(face), span.tint, float(places[i].x_advance) / 1000,
                                 float(places[i].x_offset) / 1000, float(places[i].y_offset) / 1000, span.size, wrap});
    }
}

// Shapes a span in runs of letters that are in the same font file.
void ShapeSpan(ShapedText& shaped, const std::string& text, const StyledSpan& span, int font,
               const std::vector<std::uint8_t>& breaks) {
    std::size_t runStart = span.from;
    int runFace = -1;
    for (std::size_t at = span.from; at < span.to;) {
        std::size_t start = at;
        char32_t letter = NextLetter(text, at);
        // Blanks, accents and joiners are taken from the font file of the letter before them.
        bool belongsToLast = letter == ' ' || (letter >= 0x300 && letter < 0x370) || IsThaiMark(letter) ||
                             letter == 0x200D || (letter >= 0xFE00 && letter < 0xFE10);
        int face = belongsToLast && runFace >= 0 ? runFace : Fonts::FindFaceWithLetter(font, letter);
        if (face == runFace && letter != '\n') continue;
        if (runFace >= 0) ShapeRun(shaped, text, runStart, start, runFace, span, breaks);
        runStart = start;
        runFace = face;
        if (letter == '\n') {
            shaped.glyphs.push_back({0, 0, 0, 0, 0, 0, span.size, Glyph::Line});
            runStart = at;
            runFace = -1;
        }
    }
    if (runFace >= 0 && runStart < span.to) ShapeRun(shaped, text, runStart, span.to, runFace, span, breaks);
}

std::shared_ptr<const ShapedText> ShapeText(std::string_view text, const TextStyle& style) {
    static auto& cache = *new std::unordered_map<std::string, std::shared_ptr<const ShapedText>>;
    int font = Fonts::Find(style.font, style.bold);
    std::string key = std::to_string(font * 2 + style.rich) + ":" + std::string(text);
    if (auto found = cache.find(key); found != cache.end()) return found->second;
    auto shaped = std::make_shared<ShapedText>();
    std::vector<StyledSpan> spans;
    std::string plain(text);
    if (style.rich && text.find('<') != text.npos)
        plain = ReadTags(text, spans, shaped->tints);
    else
        spans.push_back({0, plain.size()});
    auto breaks = FindLineBreaks(plain);
    for (auto& span : spans) {
        int spanFont = span.bold && !style.bold ? Fonts::Find(style.font, true) : font;
        ShapeSpan(*shaped, plain, span, spanFont, breaks);
    }
    if (cache.size() > 4000) cache.clear();
    return cache[key] = shaped;
}

// A faster way for numbers, which change often and are never wrapped: it takes their glyphs straight from the font's
// table. Returns false for any other text.
bool ShapeNumber(std::string_view text, const TextStyle& style, ShapedText& shaped) {
    if (text.size() > 20) return false;
    for (char c : text)
        if (std::string_view("0123456789/.,:%+-KMGx").find(c) == text.npos) return false;
    int font = Fonts::Find(style.font, style.bold);
    shaped.glyphs.clear();
    for (char c : text) {
        auto& letter = Fonts::AsciiLetter(font, c);
        shaped.glyphs.push_back({std::uint32_t(letter.glyph), std::uint16_t(letter.face), 0, letter.advance});
    }
    return true;
}

}  // namespace

struct TextLine {
    std::size_t from, to;  // indices of glyphs
    float width, height;
};

namespace {

struct Extent {  // of all lines
    Vec2 size;
    bool splitsWord = false;  // whether a single word is wider than the box
};

float SizeOf(const Glyph& glyph, const TextStyle& style, float textSize) {
    return glyph.size > 0 ? glyph.size * textSize / style.size : textSize;
}

// Puts glyphs into lines, one after the other.
struct LineBreaker {
    const ShapedText& text;
    const TextStyle& style;
    float size, maxWidth;  // maxWidth: 0 sets no limit
    std::vector<TextLine>& lines;
    Extent extent = {};
    std::size_t start = 0;  // the line's first glyph
    float width = 0;        // the line's width so far
    struct Place {
        std::size_t glyph = 0;
        float width = 0;
    } lastBreak = {};  // where the line could end last: before this glyph, with this width

    void Add(std::size_t index) {
        const Glyph& glyph = text.glyphs[index];
        if (glyph.wrap == Glyph::Line) {
            EndLine({index, width});
            start = index + 1;
            width = 0;
            lastBreak = {start, width};
            return;
        }
        float advance = glyph.advance * SizeOf(glyph, style, size);
        bool isTooLong = maxWidth > 0 && width + advance > maxWidth + .01f;
        if (isTooLong && index > start && glyph.wrap != Glyph::Blank) WrapBefore(index);
        width += advance;
        if (glyph.wrap) lastBreak = {index + 1, width};
    }
    // Ends the line where it could end last. What came after that begins the next line.
    void WrapBefore(std::size_t index) {
        bool isOneWord = lastBreak.glyph == start;
        if (isOneWord) {
            lastBreak = {index, width};
            extent.splitsWord = true;
        }
        EndLine(lastBreak);
        start = lastBreak.glyph;
        width -= lastBreak.width;
        lastBreak.width = 0;
    }
    void EndLine(Place end) {
        float tallest = size;
        for (std::size_t i = start; i < end.glyph; i++)
            tallest = std::max(tallest, SizeOf(text.glyphs[i], style, size));
        while (end.glyph > start && text.glyphs[end.glyph - 1].wrap == Glyph::Blank) {
            end.glyph--;
            const Glyph& blank = text.glyphs[end.glyph];
            end.width -= blank.advance * SizeOf(blank, style, size);
        }
        float height = tallest * Fonts::line * style.lineSpacing;
        lines.push_back({start, end.glyph, end.width, height});
        extent.size = {std::max(extent.size.x, end.width), extent.size.y + height};
    }
};

// Breaks the text into lines at a font size.
Extent BreakLines(const ShapedText& text, const TextStyle& style, float size, float width,
                  std::vector<TextLine>& lines) {
    lines.clear();
    LineBreaker breaker{.text = text, .style = style, .size = size, .maxWidth = width, .lines = lines};
    for (std::size_t i = 0; i < text.glyphs.size(); i++) breaker.Add(i);
    breaker.EndLine({text.glyphs.size(), breaker.width});
    return breaker.extent;
}

float FindLargestFittingSize(float low, float high, auto&& fits) {
    if (fits(high)) return high;
    while (true) {
        float middle = std::max(std::floor((low + high) / 2), std::floor(low) + 1);
        if (middle >= high) return low;  // no whole size is left between them
        if (fits(middle))
            low = middle;
        else
            high = middle;
    }
}

// Returns the largest size within the style's limits at which the text fits the box.
float FindBestSize(const ShapedText& text, const TextStyle& style, Vec2 box, std::vector<TextLine>& lines) {
    constexpr float tolerance = .5f;
    auto fits = [&](float size) {
        auto [needed, splitsWord] = BreakLines(text, style, size, style.wrap ? box.x : 0, lines);
        bool fitsWidth = box.x <= 0 || needed.x <= box.x + tolerance;
        bool fitsHeight = box.y <= 0 || needed.y <= box.y + tolerance;
        return !splitsWord && fitsWidth && fitsHeight;
    };
    float least = std::max(1.f, style.minSize);
    return FindLargestFittingSize(least, std::max(least, style.maxSize), fits);
}

// Returns how far above the box's foot the text's upper edge is.
float TopOfText(TextAlign align, float textHeight, float boxHeight) {
    enum Row { Upper, Middle, Lower } row = Row(int(align) / 3);
    if (boxHeight > 0 && row == Upper) return boxHeight;
    if (boxHeight > 0 && row == Middle) return (boxHeight + textHeight) / 2;
    return textHeight;
}

// Returns how far right of the box's left edge a line begins.
float LeftOfLine(TextAlign align, float lineWidth, float boxWidth) {
    enum Column { Left, Center, Right } column = Column(int(align) % 3);
    if (column == Center) return (boxWidth - lineWidth) * .5f;
    if (column == Right) return boxWidth - lineWidth;
    return 0;
}

}  // namespace

Vec2 TextLayout::PreferredSize(std::string_view text, const TextStyle& style, float width) {
    std::vector<TextLine> lines;
    ShapedText number;
    if (ShapeNumber(text, style, number)) return BreakLines(number, style, style.size, 0, lines).size;
    return BreakLines(*ShapeText(text, style), style, style.size, width, lines).size;
}

TextLayout::TextLayout(std::string_view text, const TextStyle& style, Vec2 box) {
    static ShapedText number;  // both are static, so that they keep their memory
    static std::vector<TextLine> lines;
    std::shared_ptr<const ShapedText> words;
    if (!ShapeNumber(text, style, number)) words = ShapeText(text, style);
    const ShapedText& shaped = words ? *words : number;
    tints = shaped.tints;
    italic = style.italic;
    fontSize = style.bestFit ? FindBestSize(shaped, style, box, lines) : style.size;
    size = BreakLines(shaped, style, fontSize, style.wrap ? box.x : 0, lines).size;
    lineCount = int(lines.size());
    PlaceLines(shaped, lines, style, box);
}

void TextLayout::PlaceLines(const ShapedText& text, const std::vector<TextLine>& lines, const TextStyle& style,
                            Vec2 box) {
    glyphs.reserve(text.glyphs.size());
    float boxWidth = box.x <= 0 ? size.x : box.x;
    float top = TopOfText(style.align, size.y, box.y);  // of the next line
    for (auto& line : lines) {
        bool isBelowBox = box.y > 0 && top - line.height < -.5f, isFirst = &line == &lines[0];
        if (isBelowBox && !style.overflow && !isFirst) break;
        Vec2 pen{LeftOfLine(style.align, line.width, boxWidth), top - line.height * (Fonts::ascent / Fonts::line)};
        for (std::size_t i = line.from; i < line.to; i++) {
            const Glyph& glyph = text.glyphs[i];
            float em = SizeOf(glyph, style, fontSize);
            glyphs.push_back({glyph.glyph, glyph.face, glyph.tint, pen.x + glyph.x * em, pen.y + glyph.y * em, em});
            pen.x += glyph.advance * em;
        }
        top -= line.height;
    }
}

void TextLayout::Paint(Painter& painter, const Flat& place, Color color, Color outline, float outlineWidth) const {
    if (painter.IsFullyClipped() || !(color.a > 0)) return;
    Look look{painter.View() * place, color, outline, outlineWidth, painter.opacity, Fonts::letters};
    if (!(look == lastPainted)) {
        Draw(look);
        // draws again in the next frame if glyphs are still missing
        lastPainted = NewArt::HasSkippedArt() ? Look() : look;
    }
    auto from = quads.begin();
    for (auto& run : runs) {
        std::memcpy(painter.AddQuads(run.page, run.count), &*from, std::size_t(run.count) * sizeof *from);
        from += run.count;
    }
}

namespace {
// Turns font sizes into whole pixels. Remembers the last one, because nearly all glyphs of a text have the same size.
struct PixelSizes {
    float scale, lastSize = -1;
    int lastPixels = 0;

    int Find(float size) {
        if (size == lastSize) return lastPixels;
        lastSize = size;
        lastPixels = std::max(1, ToInt(size * scale + .5f));
        return lastPixels;
    }
};

struct Corners {
    Vec2 lowerLeft, lowerRight, upperRight, upperLeft;
};

// Puts a glyph's picture at the pen's position on the screen. Whole pixels keep letters sharp.
Corners CornersOnWholePixels(Vec2 pen, const GlyphPicture& picture) {
    float left = std::floor(pen.x + .5f) + float(picture.left), top = std::floor(pen.y + .5f) - float(picture.top);
    float right = left + float(picture.width), bottom = top + float(picture.height);
    return {{left, bottom}, {right, bottom}, {right, top}, {left, top}};
}

// The same for text that is turned or italic. `unit` is the size of a picture's pixel in the text's own units.
Corners TurnedCorners(const Flat& place, Vec2 pen, const GlyphPicture& picture, float unit, bool italic) {
    float left = pen.x + float(picture.left) * unit, top = pen.y + float(picture.top) * unit;
    float right = left + float(picture.width) * unit, bottom = top - float(picture.height) * unit;
    // Italics lean to the right: what is above the baseline moves there, what is below it to the left.
    float slant = italic ? .2f : 0, atBottom = (bottom - pen.y) * slant, atTop = (top - pen.y) * slant;
    return {place * Vec2{left + atBottom, bottom}, place * Vec2{right + atBottom, bottom},
            place * Vec2{right + atTop, top}, place * Vec2{left + atTop, top}};
}

std::array<Painter::Vertex, 4> MakeQuad(const Corners& at, const Box& uv, std::uint32_t color) {
    return {{{at.lowerLeft.x, at.lowerLeft.y, uv.left, uv.bottom, color},
             {at.lowerRight.x, at.lowerRight.y, uv.right, uv.bottom, color},
             {at.upperRight.x, at.upperRight.y, uv.right, uv.top, color},
             {at.upperLeft.x, at.upperLeft.y, uv.left, uv.top, color}}};
}
}  // namespace

void TextLayout::Draw(const Look& look) const {
    runs.clear();
    const Flat& place = look.place;
    float scale = std::sqrt(std::fabs(place.a * place.d - place.b * place.c));
    if (!(scale > 0)) return;
    bool hasOutline = look.outlineWidth > 0;
    quads.resize(glyphs.size() * (hasOutline ? 2 : 1));  // those of blanks stay unused, at the end
    Quad* next = quads.data();
    if (hasOutline) {  // all outlines come first, so that they never cover a letter
        int outlinePixels = std::max(1, ToInt(look.outlineWidth * scale + .5f));
        next = DrawGlyphs(look, scale, outlinePixels, next);
    }
    DrawGlyphs(look, scale, 0, next);
}

// Draws the outlines of all glyphs, or the glyphs themselves if `outlinePixels` is 0. Writes their quads to `next` and
// behind it, and returns where the quads after them belong.
TextLayout::Quad* TextLayout::DrawGlyphs(const Look& look, float scale, int outlinePixels, Quad* next) const {
    const Flat& place = look.place;
    bool isUpright = place.b == 0 && place.c == 0 && place.a > 0 && !italic;
    Color usual = outlinePixels ? Faded(look.outline, look.color.a) : look.color;
    std::uint32_t usualColor = Pack(Faded(usual, look.opacity));
    PixelSizes sizes{scale};
    for (auto& glyph : glyphs) {
        int pixels = sizes.Find(glyph.size);
        const GlyphPicture& picture = Fonts::Picture(glyph.face, int(glyph.glyph), pixels, outlinePixels);
        if (!picture.width) continue;
        Vec2 pen{glyph.x, glyph.y};
        Corners corners = isUpright ? CornersOnWholePixels(place * pen, picture)
                                    : TurnedCorners(place, pen, picture, glyph.size / float(pixels), italic);
        bool hasTint = glyph.tint && !outlinePixels;
        *next = MakeQuad(corners, picture.uv, hasTint ? TintOf(glyph, look) : usualColor);
        next++;
        CountQuad(picture.page);
    }
    return next;
}

// Returns the colour that a tag gives the glyph.
std::uint32_t TextLayout::TintOf(const Placed& glyph, const Look& look) const {
    Color tint = Faded(tints[glyph.tint - 1u], look.color.a);
    return Pack(Faded(tint, look.opacity));
}

void TextLayout::CountQuad(int page) const {
    if (runs.empty() || runs.back().page != page) runs.push_back({page, 0});
    runs.back().count++;
}

}  // namespace engine
