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

// Whether a letter was read from valid UTF-8. Damaged bytes are read as letters, too.
static bool IsValid(char32_t letter, std::size_t readBytes) {
    bool isHalfLetter = letter >= 0xD800 && letter < 0xE000;  // only UTF-16 has these
    return readBytes == CountBytes(letter) && !isHalfLetter;
}

// Whether the character is a blank of any width, a line break or another control character.
static bool IsBlank(char32_t c) {
    static constexpr char32_t others[] = {0x1680, 0x2028, 0x2029, 0x202F, 0x205F, 0x2800, 0x3000};
    return c <= ' ' || (c >= 0x7F && c <= 0xA0) || (c >= 0x2000 && c <= 0x200A) ||
           std::find(std::begin(others), std::end(others), c) != std::end(others);
}

// Reads the letter at `at`, and moves `at` behind it. Returns " " for a blank of any kind, and "" for what is left out.
static std::string_view ReadCleanLetter(std::string_view words, std::size_t& at) {
    std::size_t start = at;
    char32_t letter = NextLetter(words, at);
    std::string_view bytes = words.substr(start, at - start);
    if (!IsValid(letter, bytes.size()) || IsInvisible(letter)) return "";
    return IsBlank(letter) ? " " : bytes;
}

std::string ToCleanSingleLine(std::string_view words, int maxLetters) {
    std::string line;
    int room = maxLetters;
    bool hasBlankBefore = false;  // one or more blanks come before the next letter; they become one
    for (std::size_t at = 0; at < words.size() && room > 0;) {
        std::string_view letter = ReadCleanLetter(words, at);
        if (letter == " ") hasBlankBefore = !line.empty();
        if (letter == " " || letter.empty()) continue;
        int needed = hasBlankBefore ? 2 : 1;
        if (needed > room) break;
        if (hasBlankBefore) line += ' ';
        line += letter;
        room -= needed;
        hasBlankBefore = false;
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
