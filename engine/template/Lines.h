// The text of .ui templates as a tree of lines: words, with quoted texts and brackets kept whole.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct TemplateLine {
    std::string file;
    int number = 0;
    std::vector<std::string> words;  // a quoted one keeps its opening quote
    std::vector<TemplateLine> below;

    std::shared_ptr<const std::string> includedFrom;  // for a line of a def: the place of the `use` that inserted it

    std::string FileAndLine() const { return file + ":" + std::to_string(number); }
    std::string Place() const { return includedFrom ? *includedFrom + " in " + FileAndLine() : FileAndLine(); }
};

// Reads the text of a .ui template. Each level is indented by two blanks; "#" before a blank starts a comment. Throws
// if a line is wrong; the message names the file and line.
std::vector<TemplateLine> ReadTemplateLines(std::string_view text, const std::string& file);

}  // namespace engine
