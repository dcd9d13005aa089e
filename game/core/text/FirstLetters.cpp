#include "game/core/text/FirstLetters.h"

#include "engine/data/Format.h"

std::string ShowFirstLetters(const std::string& text, int letterCount) {
    std::string shown, hidden;
    int open = 0;
    for (std::size_t at = 0; at < text.size();) {
        auto end = text[at] == '<' ? text.find('>', at) : text.npos;
        if (end != text.npos) {
            if (hidden.empty()) {
                open += text[at + 1] == '/' ? -1 : 1;
                shown += text.substr(at, end + 1 - at);
            }
            at = end + 1;
            continue;
        }
        std::size_t begin = at;
        engine::NextLetter(text, at);
        std::string& part = letterCount > 0 ? shown : hidden;
        part += text.substr(begin, at - begin);
        letterCount--;
    }
    for (; open > 0; open--) shown += "</color>";
    return hidden.empty() ? shown : shown + "<color=#00000000>" + hidden + "</color>";
}
