#pragma once
#include <string>
#include <string_view>

namespace engine {

// The results are lower-case hexadecimal digits.
std::string Md5(std::string_view text);
std::string Sha256(std::string_view text);
std::string RandomHex(int digits);  // from a secure random source, so nobody can guess it

}  // namespace engine
