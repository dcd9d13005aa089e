#include "engine/template/Templates.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/template/Builder.h"

namespace engine {

namespace {
struct State {
    TemplateLibrary parts;
    std::map<std::string, Ref<Node>, std::less<>> built;
    std::set<std::size_t> known;  // hashes of the texts that have been read
    List<std::string> taken;      // errors about names that two files define
};
State& TemplateState() {
    static auto& state = *new State;
    return state;
}
auto& DefinitionReaders() {
    static auto& readers = *new std::map<std::string, void (*)(const TemplateLine&)>;
    return readers;
}
bool IsDefinition(const std::string& word) {
    return word == "panel" || word == "scene" || word == "object" || word == "def";
}

Ref<Node> Build(const std::string& name, List<std::string>& errors) {
    auto found = TemplateState().parts.definitions.find(name);
    if (found == TemplateState().parts.definitions.end() || found->second.words[0] == "def") return {};
    return TemplateState().built[name] = TemplateBuilder(TemplateState().parts, errors).Build(found->second);
}

Ref<Node> BuildAndReport(const std::string& name) {
    auto built = TemplateState().built.find(name);
    if (built != TemplateState().built.end() && built->second) return built->second;
    List<std::string> errors;
    Ref<Node> node = Build(name, errors);
    for (auto& error : errors) LogError(error);
    return node;
}
}  // namespace

// Replaces the definition of this name, and forgets what was built by it.
static void ReadDefinition(const std::string& name, TemplateLine& line) {
    if (auto old = TemplateState().built.find(name); old != TemplateState().built.end()) {
        if (old->second) old->second->Destroy();
        TemplateState().built.erase(old);
    }
    TemplateLine& definition = TemplateState().parts.definitions[name];
    bool isFromOtherFile = !definition.file.empty() && definition.file != line.file;
    if (isFromOtherFile && line.words[0] != "scene")  // two files may define the same scene, but nothing else
        TemplateState().taken.Add(line.Place() + ": " + definition.Place() + " has defined " + name + " already");
    definition = std::move(line);
}

void Templates::Read(std::string_view text, const std::string& file) {
    for (auto& line : ReadTemplateLines(text, file)) {
        const std::string& kind = line.words[0];
        if (line.words.size() < 2) Fail(line.Place() + ": a " + kind + " needs a name");
        if (line.words[1].starts_with('"')) line.words[1].erase(0, 1);  // a name with blanks is quoted
        std::string name = line.words[1].substr(0, line.words[1].find('('));
        if (kind == "color")
            TemplateState().parts.colors[name] = line.words.at(2);
        else if (kind == "style")
            TemplateState().parts.styles[name] = {line.words.begin() + 2, line.words.end()};
        else if (IsDefinition(kind))
            ReadDefinition(name, line);
        else if (auto reader = DefinitionReaders().find(kind); reader != DefinitionReaders().end())
            reader->second(line);
        else
            Fail(line.Place() + ": \"" + kind + "\" is nothing that a file can define");
    }
}

void Templates::ReadFolder(const std::string& folder) {
    std::vector<std::filesystem::path> files;
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".ui") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for (auto& path : files) {
        std::stringstream text;
        text << std::ifstream(path).rdbuf();
        Guard("template", [&] { Update(text.str(), std::filesystem::proximate(path).string()); });
    }
}

void Templates::Update(std::string_view text, const std::string& file) {
    bool isNew = TemplateState().known.insert(std::hash<std::string_view>()(text)).second;
    if (isNew) Read(text, file);
}

Ref<Node> Templates::Find(const std::string& name) { return BuildAndReport(name); }

void Templates::BuildScene(const std::string& name) {
    Ref<Node> scene = BuildAndReport(name);
    if (!scene) Fail("there is no scene " + name);
    scene->SetActive(false);
    Node::Release(scene->Copy());
}

void Templates::AddDefinitionKind(const std::string& kind, void (*read)(const TemplateLine&)) {
    DefinitionReaders()[kind] = read;
}

List<std::string> Templates::Names(std::string_view kind) {
    List<std::string> names;
    for (auto& [name, line] : TemplateState().parts.definitions)
        if (line.words[0] == kind) names.push_back(name);
    return names;
}

List<std::string> Templates::Check() {
    List<std::string> errors = TemplateState().taken;  // begins with the names that two files define
    for (auto& [name, line] : TemplateState().parts.definitions)
        if (line.words[0] != "def")
            if (Ref<Node> node = Build(name, errors)) node->Destroy();
    TemplateState().built.clear();
    return errors;
}

void Templates::Clear() { TemplateState() = {}; }

}  // namespace engine
