#include "engine/draw/Words.h"

#include <algorithm>
#include <cctype>

namespace engine {

Words::Words(std::string_view name) {
    enum Kind { Other, Small, Large, Digit };
    auto kind = [&](std::size_t at) {
        auto c = static_cast<unsigned char>(at < name.size() ? name[at] : ' ');
        if (std::islower(c) || c > 127) return Small;
        if (std::isupper(c)) return Large;
        return std::isdigit(c) ? Digit : Other;
    };
    for (std::size_t i = 0; i < name.size(); i++) {
        Kind now = kind(i), before = i ? kind(i - 1) : Other;
        if (now == Other) continue;
        bool goesOn = now == before || (now == Small && before == Large);
        // The last of several capitals begins the next word if a small letter follows it: "NPCGuard" is "npc" and
        // "guard".
        if (now == Large && before == Large && kind(i + 1) == Small) goesOn = false;
        if (!goesOn) words.emplace_back();
        words.back() += char(std::tolower(static_cast<unsigned char>(name[i])));
    }
}

bool Words::Have(std::string_view word) const {
    return std::any_of(words.begin(), words.end(), [&](const std::string& one) {
        return one.starts_with(word) && (one.size() == word.size() || one.substr(word.size()) == "s");
    });
}
bool Words::HaveAny(std::initializer_list<std::string_view> candidates) const {
    return std::any_of(candidates.begin(), candidates.end(), [&](auto word) { return Have(word); });
}

}  // namespace engine
