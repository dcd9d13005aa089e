// For speeches that appear letter by letter.
#pragma once
#include <string>

// The text, which may have colour tags, with its first `letterCount` letters. The others can't be seen, but take their
// room, so that no word moves.
std::string ShowFirstLetters(const std::string& text, int letterCount);
