#include "engine/template/Lines.h"

#include "engine/core/Base.h"

namespace engine {

// Reads a quoted text with its first quote, and moves `at` from there to the last one.
static std::string ReadQuotedText(std::string_view text, std::size_t& at, const TemplateLine& line) {
    std::string quoted = "\"";
    for (at++; at < text.size() && text[at] != '"'; at++) {
        bool isEscaped = text[at] == '\\' && at + 1 < text.size();
        if (isEscaped) at++;
        quoted += isEscaped && text[at] == 'n' ? '\n' : text[at];
    }
    if (at == text.size()) Fail(line.Place() + ": a quote is not closed");
    return quoted;
}

// Reads a word, and moves `at` behind it. Blanks in brackets belong to the word.
static std::string ReadWord(std::string_view text, std::size_t& at, const TemplateLine& line) {
    std::string word;
    int openBrackets = 0;
    for (; at < text.size() && (text[at] != ' ' || openBrackets); at++) {
        if (text[at] == '"') {
            word += ReadQuotedText(text, at, line);
            if (openBrackets) word += '"';
            continue;
        }
        if (text[at] == '(') openBrackets++;
        if (text[at] == ')') openBrackets--;
        word += text[at];
    }
    if (openBrackets) Fail(line.Place() + ": a bracket is not closed");
    return word;
}

static std::vector<std::string> SplitIntoWords(std::string_view text, const TemplateLine& line) {
    std::vector<std::string> words;
    std::size_t at = 0;
    while (at < text.size()) {
        const bool beginsComment = text[at] == '#' && (at + 1 == text.size() || text[at + 1] == ' ');
        if (beginsComment) break;
        if (text[at] == ' ')
            at++;
        else
            words.push_back(ReadWord(text, at, line));
    }
    return words;
}

// Returns the text's first row, and removes it from the text.
static std::string_view TakeRow(std::string_view& text) {
    const std::size_t end = text.find('\n');
    std::string_view row = text.substr(0, end);
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
    if (row.ends_with('\r')) row.remove_suffix(1);
    return row;
}

std::vector<TemplateLine> ReadTemplateLines(std::string_view text, const std::string& file) {
    TemplateLine top;
    std::vector<TemplateLine*> lastOfLevel{&top};  // each is the parent of a line that is one level deeper
    for (int number = 1; !text.empty(); number++) {
        const std::string_view row = TakeRow(text);
        const std::size_t blanks = row.find_first_not_of(' ');
        if (blanks == row.npos) continue;  // an empty row
        TemplateLine line{file, number};
        line.words = SplitIntoWords(row.substr(blanks), line);
        if (line.words.empty()) continue;  // only a comment
        const std::size_t level = blanks / 2;
        const bool isIndentedRight = blanks % 2 == 0 && level < lastOfLevel.size();
        if (!isIndentedRight) Fail(line.Place() + ": each level is set in by two blanks more");
        lastOfLevel.resize(level + 1);
        auto& siblings = lastOfLevel.back()->below;
        siblings.push_back(std::move(line));
        lastOfLevel.push_back(&siblings.back());
    }
    return std::move(top.below);
}

}  // namespace engine
