// Panels, scenes and objects written as indented text beside the code that uses them.
// engine/README.md explains the format to someone writing a first screen.
#pragma once
#include <string>
#include <string_view>

#include "engine/core/Node.h"
#include "engine/template/Lines.h"

namespace engine {

class Templates {
public:
    // Adds what a file defines: panel, scene, object, def, style, color. A later definition replaces an earlier one of
    // the same name.
    static void Read(std::string_view text, const std::string& file);
    static void ReadFolder(const std::string& folder);  // every *.ui below it
    // Reads the text, unless the same text has been read before.
    static void Update(std::string_view text, const std::string& file);

    // Returns the template of a panel or object, from which copies are made, or an empty Ref if the name is unknown. It
    // is built on first use.
    static Ref<Node> Find(const std::string& name);
    static void BuildScene(const std::string& name);  // into the active scene; throws if the name is unknown

    // Adds another kind of definition that files may hold; `read` is called for each of them.
    static void AddDefinitionKind(const std::string& kind, void (*read)(const TemplateLine& line));

    // Returns the names of all definitions of one kind: "panel", "scene" or "object".
    static List<std::string> Names(std::string_view kind);
    static List<std::string> Check();  // builds everything; returns the errors with file and line
    static void Clear();
};

}  // namespace engine
