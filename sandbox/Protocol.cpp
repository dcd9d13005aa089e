#include "sandbox/Protocol.h"

#include <map>

#include "engine/core/Base.h"
#include "engine/data/Json.h"
#include "sandbox/Json.h"
#include "sandbox/core/Tables.h"

namespace sandbox {

using engine::JSONNode;
using Kind = JSONNode::Kind;

static std::filesystem::path Folder() { return TablesFolder().parent_path() / "protocol"; }

static JSONNode ExampleOf(const JSONNode& example) {
    static const JSONNode shapes = ReadTable(Folder() / "shapes.json");
    const std::string text = example.kind() == Kind::Text ? example.Value() : "";
    return text.starts_with("@") ? ExampleOf(shapes[text.substr(1)]) : example;
}

static std::string leftOut;  // names of the members that the present answer or event has lost

static Json KeepKnown(const JSONNode& value, const JSONNode& known);

static Json KeepKnownMembers(const JSONNode& object, const JSONNode& known) {
    Json kept = Json::Object();
    for (int i = 0; i < object.Count(); i++) {
        const std::string name(object.Key(i));
        const std::string knownName = known.HasKey(name) ? name : "*";
        if (known.HasKey(knownName))
            kept[name] = KeepKnown(object[i], known[knownName]);
        else
            leftOut += " " + name;
    }
    return kept;
}

static Json KeepKnown(const JSONNode& value, const JSONNode& known) {
    const JSONNode example = ExampleOf(known);
    if (value.kind() == Kind::Object && example.kind() == Kind::Object) return KeepKnownMembers(value, example);
    const bool areLists = value.kind() == Kind::Array && example.kind() == Kind::Array;
    if (!areLists) return Json::Raw(value.ToString_NoReplce());
    Json kept = Json::Array();
    for (int i = 0; i < value.Count(); i++) kept.Add(KeepKnown(value[i], example[0]));
    return kept;
}

static void KeepKnownOf(const std::string& name, const JSONNode& example, std::string& json) {
    const bool isPlainText = json.find_first_of("{[") != 0;
    if (isPlainText) return;
    leftOut.clear();
    json = KeepKnown(JSONNode::Parse(json), example).Text();
    if (!leftOut.empty()) engine::Log("left out of " + name + ":" + leftOut);
}

// The examples of all scripts, by path.
static const std::map<std::string, JSONNode>& Scripts() {
    static const auto all = [] {
        std::map<std::string, JSONNode> scripts;
        for (auto& file : std::filesystem::directory_iterator(Folder())) {
            const JSONNode examples = ReadTable(file.path());
            for (int i = 0; i < examples.Count(); i++) scripts.emplace(examples.Key(i), examples[i]);
        }
        return scripts;
    }();
    return all;
}

bool Protocol::HasScript(const std::string& script) { return !isStrict || Scripts().contains(script); }

void Protocol::KeepKnownOfAnswer(const std::string& script, std::string& json) {
    if (isStrict) KeepKnownOf(script, Scripts().at(script), json);
}

bool Protocol::KeepKnownOfEvent(const std::string& event, std::string& json) {
    if (!isStrict) return true;
    static const JSONNode messages = ReadTable(Folder() / "messages.json");
    const bool isOfChannel = event.find(':') != event.npos;  // a line of chat, such as "0:Channel1"
    const std::string name = isOfChannel ? "*" : event;
    if (!messages.HasKey(name)) return false;
    KeepKnownOf(event, messages[name], json);
    return true;
}

}  // namespace sandbox
