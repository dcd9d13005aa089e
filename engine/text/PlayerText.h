// Texts from outside: cleans what players write, and fills in texts whose parts a server sends.
#pragma once
#include <string>
#include <string_view>

#include "engine/core/Base.h"

namespace engine {

// Makes one line of at most `maxLetters` characters. Invisible characters are left out, so that names which look the
// same are the same. Game and server use it for names and for what players write.
std::string ToCleanSingleLine(std::string_view words, int maxLetters = 120);
// Changes `words` so that a text with tags shows the tags in them as they are written.
std::string EscapeTags(std::string_view words);

// Replaces {0}, {1}... as `Format` does.
std::string FillPlaceholders(std::string_view pattern, const List<std::string>& parts);

}  // namespace engine
