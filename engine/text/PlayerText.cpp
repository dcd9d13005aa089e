#include "engine/text/PlayerText.h"

#include "engine/data/Format.h"

namespace engine {

// Whether the character takes room without being seen, or changes the direction of writing.
static bool IsInvisible(char32_t c) {
    static constexpr std::pair<char32_t, char32_t> ranges[] = {
        {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160},   {0x17B4, 0x17B5}, {0x180B, 0x180F},
        {0x200B, 0x200F}, {0x202A, 0x202E}, {0x2060, 0x206F}, {0x3164, 0x3164},   {0xE000, 0xF8FF}, {0xFE00, 0xFE0F},
        {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFF}, {0xE0000, 0x10FFFF}};
    return std::any_of(std::begin(ranges), std::end(ranges),
                       [c](auto& range) { return c >= range.first && c <= range.second; });
}

// How many bytes the character takes in valid UTF-8.
static std::size_t CountBytes(char32_t c) {
    if (c < 0x80) return 1;
    if (c < 0x800) return 2;
    return c < 0x10000 ? 3 : 4;
}

// Whether the character is a blank of any width, a line break or another control character.
static bool IsBlank(char32_t c) {
    static constexpr char32_t others[] = {0x1680, 0x2028, 0x2029, 0x202F, 0x205F, 0x2800, 0x3000};
    return c <= ' ' || (c >= 0x7F && c <= 0xA0) || (c >= 0x2000 && c <= 0x200A) ||
           std::find(std::begin(others), std::end(others), c) != std::end(others);
}

std::string ToCleanSingleLine(std::string_view words, int maxLetters) {
    std::string line;
    int room = maxLetters;
    bool blank = false;  // one or more blanks come before the next letter
    for (std::size_t at = 0; at < words.size() && room > 0;) {
        std::size_t from = at;
        char32_t c = NextLetter(words, at);
        std::size_t bytes = CountBytes(c);
        bool isValid = at - from == bytes && (c < 0xD800 || c >= 0xE000);
        if (!isValid) continue;
        if (IsBlank(c)) {
            blank = !line.empty();
            continue;
        }
        if (IsInvisible(c)) continue;
        if (blank && room == 1) break;  // only the blank would fit, so it is left out, too
        if (blank) {
            line += ' ';
            room--;
        }
        blank = false;
        line += words.substr(from, bytes);
        room--;
    }
    return line;
}

std::string EscapeTags(std::string_view words) {
    std::string plain;
    for (char c : words) {
        plain += c;
        if (c == '<') plain += "\u200D";  // an invisible character, so that no tag begins here
    }
    return plain;
}

}  // namespace engine
