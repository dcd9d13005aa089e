#pragma once
#include <string>
#include <string_view>

namespace engine {

std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);  // throws if the text is not valid Base64

}  // namespace engine
