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

static std::vector<std::string> Split(std::string_view text, const TemplateLine& line) {
    std::vector<std::string> words;
    for (std::size_t i = 0; i < text.size();) {
        if (text[i] == ' ') {
            i++;
            continue;
        }
        if (text[i] == '#' && (i + 1 == text.size() || text[i + 1] == ' ')) break;
        std::string word;
        int brackets = 0;
        for (; i < text.size() && (text[i] != ' ' || brackets); i++) {
            if (text[i] == '"') {
                word += ReadQuotedText(text, i, line);
                if (brackets) word += '"';
                continue;
            }
            if (text[i] == '(') brackets++;
            if (text[i] == ')') brackets--;
            word += text[i];
        }
        if (brackets) Fail(line.Place() + ": a bracket is not closed");
        words.push_back(std::move(word));
    }
    return words;
}

std::vector<TemplateLine> ReadTemplateLines(std::string_view text, const std::string& file) {
    TemplateLine top;
    std::vector<TemplateLine*> open{&top};  // by level: the line that was read last
    for (int number = 1; !text.empty(); number++) {
        std::size_t end = text.find('\n');
        std::string_view row = text.substr(0, end);
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
        if (!row.empty() && row.back() == '\r') row.remove_suffix(1);
        std::size_t blanks = row.find_first_not_of(' ');
        if (blanks == row.npos) continue;
        TemplateLine line{file, number};
        line.words = Split(row.substr(blanks), line);
        if (line.words.empty()) continue;
        if (blanks % 2 || blanks / 2 >= open.size()) Fail(line.Place() + ": each level is set in by two blanks more");
        open.resize(blanks / 2 + 1);
        auto& siblings = open.back()->below;
        siblings.push_back(std::move(line));
        open.push_back(&siblings.back());
    }
    return std::move(top.below);
}

}  // namespace engine
