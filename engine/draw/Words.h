// The words of a name: "BounceSmoke2" has "bounce", "smoke" and "2", but "Storm Heron" has no "hero".
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Words {
public:
    explicit Words(std::string_view name);
    bool Have(std::string_view word) const;  // `word` is in lower case; its plural counts, too
    bool HaveAny(std::initializer_list<std::string_view> candidates) const;

private:
    std::vector<std::string> words;
};

}  // namespace engine
