#include "game/core/text/FirstLetters.h"

#include "engine/data/Format.h"

// If a tag begins at `at`, moves `at` behind it and returns true.
static bool SkipTag(const std::string& text, std::size_t& at) {
    const auto end = text[at] == '<' ? text.find('>', at) : text.npos;
    if (end == text.npos) return false;
    at = end + 1;
    return true;
}

std::string ShowFirstLetters(const std::string& text, int letterCount) {
    std::string shown, hidden;
    int openTags = 0;  // colour tags in `shown` that are not closed yet
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t begin = at;
        const bool isTag = SkipTag(text, at);
        if (!isTag) engine::NextLetter(text, at);
        const std::string part = text.substr(begin, at - begin);
        if (!isTag) {
            std::string& letters = letterCount > 0 ? shown : hidden;
            letters += part;
            letterCount--;
        } else if (hidden.empty()) {  // hidden letters need no colours
            shown += part;
            openTags += part.starts_with("</") ? -1 : 1;
        }
    }
    for (; openTags > 0; openTags--) shown += "</color>";
    return hidden.empty() ? shown : shown + "<color=#00000000>" + hidden + "</color>";
}
