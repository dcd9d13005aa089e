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

// Returns the text without its tags, and in `spans` how each part of it looks.
std::string ReadTags(std::string_view text, std::vector<StyledSpan>& spans, std::vector<Color>& tints) {
    constexpr std::size_t longestTag = 40;
    std::string plain;
    std::vector<StyledSpan> open{{}};  // the look outside all tags, then that within each open tag
    auto endSpan = [&] {
        if (plain.size() > spans.back().to) spans.back().to = plain.size();
    };
    spans.push_back({0, 0});
    for (std::size_t at = 0; at < text.size();) {
        std::size_t end = text[at] == '<' ? text.find('>', at) : text.npos;
        if (end == text.npos || end - at > longestTag) {
            plain += text[at];
            at++;
            continue;
        }
        std::string_view tag = text.substr(at + 1, end - at - 1);
        StyledSpan next = open.back();
        Color color;
        bool closes = tag == "/b" || tag == "/i" || tag == "/color" || tag == "/size";
        if (closes) {
            if (open.size() > 1) open.pop_back();
            next = open.back();
        } else if (tag == "b" || tag == "i")  // italics only show if the whole text has them
            next.bold = next.bold || tag == "b";
        else if (tag.starts_with("color=") && ParseColorName(tag.substr(6), color)) {
            tints.push_back(color);
            next.tint = std::uint16_t(tints.size());
        } else if (tag.starts_with("size="))
            next.size = float(ToDoubleOr0(tag.substr(5)));
        else {  // no tag that is known, so it is shown as it is written
            plain += text[at];
            at++;
            continue;
        }
        if (!closes) open.push_back(next);
        endSpan();
        next.from = next.to = plain.size();
        spans.push_back(next);
        at = end + 1;
    }
    endSpan();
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

// Thai has no blanks between its words, so a dictionary finds them. It is asked again after each loanword.
std::vector<std::size_t> FindThaiWordEnds(std::u32string_view text) {
    static ThBrk* dictionary = th_brk_new(nullptr);
    std::vector<std::size_t> ends;
    for (std::size_t from = 0; from < text.size();) {
        if (std::size_t length = LeadingLoanwordLength(text.substr(from))) {
            from += length;
            ends.push_back(from);
            continue;
        }
        std::vector<thwchar_t> rest(text.begin() + std::ptrdiff_t(from), text.end());
        rest.push_back(0);
        std::vector<int> places(rest.size());
        int count = dictionary ? th_brk_wc_find_breaks(dictionary, rest.data(), places.data(), places.size()) : 0;
        std::size_t next = text.size();
        for (int k = 0; k < count && next == text.size(); k++) {
            ends.push_back(from + std::size_t(places[std::size_t(k)]));
            if (LeadingLoanwordLength(text.substr(ends.back()))) next = ends.back();
        }
        from = next;
    }
    return ends;
}

// Returns for each character, at its first byte, whether and how a line may end after it.
std::vector<std::uint8_t> FindLineBreaks(std::string_view text) {
    std::vector<std::uint8_t> breaks(text.size() + 1, Glyph::None);
    std::vector<std::size_t> starts;
    std::vector<char32_t> letters;
    for (std::size_t at = 0; at < text.size();) {
        starts.push_back(at);
        letters.push_back(NextLetter(text, at));
    }
    for (std::size_t i = 0; i < letters.size(); i++) {
        char32_t c = letters[i], next = i + 1 < letters.size() ? letters[i + 1] : 0;
        if (c == '\n')
            breaks[starts[i]] = Glyph::Line;
        else if (c == ' ' || c == 0x3000)
            breaks[starts[i]] = Glyph::Blank;
        else if (IsHan(c) && next && !CannotStartLine(next) && !CannotEndLine(c))
            breaks[starts[i]] = Glyph::After;
        bool beginsThai = IsThai(c) && (i == 0 || !IsThai(letters[i - 1]));
        if (!beginsThai) continue;
        std::size_t end = i;
        while (end < letters.size() && IsThai(letters[end])) end++;
        for (std::size_t place : FindThaiWordEnds({letters.data() + i, end - i}))
            if (place > 0 && i + place < end) breaks[starts[i + place - 1]] = Glyph::After;
    }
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

struct Line {
    std::size_t from, to;  // indices of glyphs
    float width, height;
};

struct Extent {  // of all lines
    Vec2 size;
    bool splitsWord = false;  // whether a single word is wider than the box
};

// Breaks the text into lines at a font size.
Extent BreakLines(const ShapedText& text, const TextStyle& style, float size, float width, std::vector<Line>& lines) {
    lines.clear();
    auto sizeOf = [&](const Glyph& glyph) { return glyph.size > 0 ? glyph.size * size / style.size : size; };
    Extent all;
    std::size_t start = 0;  // the line's first glyph
    float x = 0;            // its width so far
    struct {
        std::size_t glyph = 0;
        float x = 0;
    } lastBreak;  // where the line could end last: before this glyph, with this width
    auto endLine = [&](std::size_t to, float lineWidth) {
        float tall = size;
        for (std::size_t i = start; i < to; i++) tall = std::max(tall, sizeOf(text.glyphs[i]));
        while (to > start && text.glyphs[to - 1].wrap == Glyph::Blank) {
            to--;
            lineWidth -= text.glyphs[to].advance * sizeOf(text.glyphs[to]);
        }
        lines.push_back({start, to, lineWidth, tall * Fonts::line * style.lineSpacing});
        all.size = {std::max(all.size.x, lineWidth), all.size.y + lines.back().height};
    };
    for (std::size_t i = 0; i < text.glyphs.size(); i++) {
        const Glyph& glyph = text.glyphs[i];
        if (glyph.wrap == Glyph::Line) {
            endLine(i, x);
            start = i + 1;
            x = 0;
            lastBreak = {start, x};
            continue;
        }
        float step = glyph.advance * sizeOf(glyph);
        bool isTooLong = width > 0 && x + step > width + .01f;
        if (isTooLong && i > start && glyph.wrap != Glyph::Blank) {
            bool isOneWord = lastBreak.glyph == start;
            if (isOneWord) {
                lastBreak = {i, x};
                all.splitsWord = true;
            }
            endLine(lastBreak.glyph, lastBreak.x);
            start = lastBreak.glyph;
            x -= lastBreak.x;
            lastBreak.x = 0;
        }
        x += step;
        if (glyph.wrap) lastBreak = {i + 1, x};
    }
    endLine(text.glyphs.size(), x);
    return all;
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

}  // namespace

Vec2 TextLayout::PreferredSize(std::string_view text, const TextStyle& style, float width) {
    std::vector<Line> lines;
    ShapedText number;
    if (ShapeNumber(text, style, number)) return BreakLines(number, style, style.size, 0, lines).size;
    return BreakLines(*ShapeText(text, style), style, style.size, width, lines).size;
}

TextLayout::TextLayout(std::string_view text, const TextStyle& style, Vec2 box) {
    static ShapedText number;  // both are static, so that they keep their memory
    static std::vector<Line> lines;
    std::shared_ptr<const ShapedText> kept;
    const ShapedText* shaped = &number;
    if (!ShapeNumber(text, style, number)) {
        kept = ShapeText(text, style);
        shaped = kept.get();
    }
    tints = shaped->tints;
    italic = style.italic;
    float width = style.wrap ? box.x : 0;
    auto fits = [&](float at) {
        auto [took, splitsWord] = BreakLines(*shaped, style, at, width, lines);
        return !splitsWord && (box.x <= 0 || took.x <= box.x + .5f) && (box.y <= 0 || took.y <= box.y + .5f);
    };
    fontSize = style.size;
    if (style.bestFit) {
        float least = std::max(1.f, style.minSize);
        fontSize = FindLargestFittingSize(least, std::max(least, style.maxSize), fits);
    }
    size = BreakLines(*shaped, style, fontSize, width, lines).size;
    lineCount = int(lines.size());
    enum Column { Left, Center, Right } column = Column(int(style.align) % 3);
    enum Row { Upper, Middle, Lower } row = Row(int(style.align) / 3);
    float y = size.y, room = box.x <= 0 ? size.x : box.x;  // y: upper edge of the next line, from the box's foot
    if (box.y > 0 && row == Upper) y = box.y;
    if (box.y > 0 && row == Middle) y = (box.y + size.y) / 2;
    glyphs.reserve(shaped->glyphs.size());
    for (auto& line : lines) {
        bool isBelowBox = box.y > 0 && y - line.height < -.5f;
        if (isBelowBox && !style.overflow && &line != &lines[0]) break;
        float x = 0;
        if (column == Center) x = (room - line.width) * .5f;
        if (column == Right) x = room - line.width;
        float baseline = y - line.height * (Fonts::ascent / Fonts::line);
        for (std::size_t i = line.from; i < line.to; i++) {
            const Glyph& glyph = shaped->glyphs[i];
            float at = glyph.size > 0 ? glyph.size * fontSize / style.size : fontSize;
            glyphs.push_back({glyph.glyph, glyph.face, glyph.tint, x + glyph.x * at, baseline + glyph.y * at, at});
            x += glyph.advance * at;
        }
        y -= line.height;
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

void TextLayout::Draw(const Look& look) const {
    runs.clear();
    const Flat& m = look.place;
    float scale = std::sqrt(std::fabs(m.a * m.d - m.b * m.c));
    bool upright = m.b == 0 && m.c == 0 && m.a > 0 && !italic;
    if (!(scale > 0)) return;
    auto packed = [&](Color color) { return Pack(Faded(color, look.opacity)); };
    std::uint32_t textColor = packed(look.color), outlineColor = packed(Faded(look.outline, look.color.a));
    auto colorOf = [&](const Placed& glyph) {
        return glyph.tint ? packed(Faded(tints[glyph.tint - 1u], look.color.a)) : textColor;
    };
    bool hasOutline = look.outlineWidth > 0;
    quads.resize(glyphs.size() * (hasOutline ? 2 : 1));
    auto* to = quads.data();
    float size = -1;  // of the last glyph, and what that is in pixels
    int pixels = 0;
    for (bool drawsOutlines : {true, false}) {  // first, so that they never cover a letter
        if (drawsOutlines && !hasOutline) continue;
        int border = drawsOutlines ? std::max(1, ToInt(look.outlineWidth * scale + .5f)) : 0;
        for (auto& glyph : glyphs) {
            if (glyph.size != size) {
                size = glyph.size;
                pixels = std::max(1, ToInt(size * scale + .5f));
            }
            const GlyphPicture& picture = Fonts::Picture(glyph.face, int(glyph.glyph), pixels, border);
            if (!picture.width) continue;
            std::uint32_t tint = drawsOutlines ? outlineColor : colorOf(glyph);
            if (runs.empty() || runs.back().page != picture.page) runs.push_back({picture.page, 0});
            runs.back().count++;
            const Box& uv = picture.uv;
            auto put = [&](Vec2 a, Vec2 b, Vec2 c, Vec2 d) {
                *to = {{{a.x, a.y, uv.left, uv.bottom, tint},
                        {b.x, b.y, uv.right, uv.bottom, tint},
                        {c.x, c.y, uv.right, uv.top, tint},
                        {d.x, d.y, uv.left, uv.top, tint}}};
                to++;
            };
            if (upright) {  // whole pixels keep letters sharp
                Vec2 pen = m * Vec2{glyph.x, glyph.y};
                float left = std::floor(pen.x + .5f) + float(picture.left),
                      top = std::floor(pen.y + .5f) - float(picture.top);
                float right = left + float(picture.width), bottom = top + float(picture.height);
                put({left, bottom}, {right, bottom}, {right, top}, {left, top});
                continue;
            }
            float unit = glyph.size / float(pixels), left = glyph.x + float(picture.left) * unit,
                  top = glyph.y + float(picture.top) * unit;
            float right = left + float(picture.width) * unit, bottom = top - float(picture.height) * unit;
            // Italics lean to the right: what is above the baseline moves there, what is below it to the left.
            float slant = italic ? .2f : 0, atBottom = (bottom - glyph.y) * slant, atTop = (top - glyph.y) * slant;
            put(m * Vec2{left + atBottom, bottom}, m * Vec2{right + atBottom, bottom}, m * Vec2{right + atTop, top},
                m * Vec2{left + atTop, top});
        }
    }
}

}  // namespace engine
