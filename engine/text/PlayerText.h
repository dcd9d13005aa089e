// What other players write, and texts of which a server tells the parts.
#pragma once
#include <string>
#include <string_view>

#include "engine/core/Base.h"

namespace engine {

// Readable, in one line, of so many letters at most. Nothing unseen stays in it, so that names which look alike are
// alike. Game and server both use it, for names too.
std::string CleanLine(std::string_view words, int maxLetters = 120);
std::string EscapeTags(std::string_view words);  // for texts with tags: shows those in `words` as they are written

std::string FillPlaceholders(std::string_view pattern, const List<std::string>& parts);  // as `Format` does

}  // namespace engine
