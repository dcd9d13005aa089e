#include "game/core/text/FirstLetters.h"

#include "engine/data/Format.h"

std::string ShowFirstLetters(const std::string& text, int letterCount) {
    std::string shown, hidden;
    int openTags = 0;  // colour tags in `shown` that are not closed yet
    for (std::size_t at = 0, next = 0; at < text.size(); at = next) {
        auto tagEnd = text[at] == '<' ? text.find('>', at) : text.npos;
        if (tagEnd != text.npos) {
            next = tagEnd + 1;
            if (!hidden.empty()) continue;  // hidden letters need no colours
            bool closes = text[at + 1] == '/';
            openTags += closes ? -1 : 1;
            shown += text.substr(at, next - at);
            continue;
        }
        engine::NextLetter(text, next);
        std::string& part = letterCount > 0 ? shown : hidden;
        part += text.substr(at, next - at);
        letterCount--;
    }
    for (; openTags > 0; openTags--) shown += "</color>";
    return hidden.empty() ? shown : shown + "<color=#00000000>" + hidden + "</color>";
}
