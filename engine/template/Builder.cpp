#include "engine/template/Builder.h"

#include <charconv>

#include "engine/world/Shape.h"

namespace engine {

namespace {

struct Kind {
    std::string_view name;
    std::vector<std::string_view> components;
    bool inWorld = false;
};
const Kind kinds[] = {
    {"panel", {}},
    {"node", {}},
    {"img", {"Image"}},
    {"text", {"Text"}},
    {"btn", {"Image", "Button"}},
    {"toggle", {"Image", "Toggle"}},
    {"slider", {"Slider"}},
    {"drop", {"Image", "DropDown"}},
    {"input", {"Image", "InputField"}},
    {"scroll", {"ScrollView"}},
    {"row", {"Row"}},
    {"col", {"Column"}},
    {"grid", {"Grid"}},
    {"skel", {"SkeletonAnimation"}},
    {"scene", {}, true},
    {"object", {}, true},
    {"obj", {}, true},
    {"sprite", {"SpriteRenderer"}, true},
    {"figure", {"SkeletonAnimation"}, true},
};
const Kind* FindLineKind(std::string_view name) {
    for (auto& kind : kinds)
        if (kind.name == name) return &kind;
    return nullptr;
}

const std::map<std::string_view, Vec2> corners{{"tl", {0, 1}},  {"t", {.5f, 1}},   {"tr", {1, 1}},
                                               {"l", {0, .5f}}, {"c", {.5f, .5f}}, {"r", {1, .5f}},
                                               {"bl", {0, 0}},  {"b", {.5f, 0}},   {"br", {1, 0}}};

// Returns the numbers of a word like "12,-8" or "190x56"; an empty list if the word holds anything else.
std::vector<float> Numbers(std::string_view word, char between) {
    std::vector<float> numbers;
    while (true) {
        float number;
        auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error != std::errc()) return {};
        numbers.push_back(number);
        word.remove_prefix(std::size_t(end - word.data()));
        if (word.empty()) return numbers;
        if (word[0] != between) return {};
        word.remove_prefix(1);
    }
}

std::string ReplaceParameters(std::string text, const std::map<std::string, std::string>& values) {
    for (std::size_t at = text.find('$'); at != text.npos; at = text.find('$', at)) {
        std::size_t braces = text.substr(at, 2) == "${" ? 1 : 0;  // in "${w}x72" they show where the name ends
        std::size_t start = at + 1 + braces, end = start;
        while (end < text.size() && (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '_')) end++;
        auto found = values.find(text.substr(start, end - start));
        end += braces;
        if (found == values.end())
            at = end;
        else {
            text.replace(at, end - at, found->second);
            at += found->second.size();
        }
    }
    return text;
}

void ExpandDefinition(std::vector<TemplateLine>& lines, const std::map<std::string, std::string>& values,
                      const std::vector<TemplateLine>& inserted, const std::shared_ptr<const std::string>& usedAt) {
    std::vector<TemplateLine> filled;
    for (auto& line : lines) {
        if (line.words[0] == "slot") {
            filled.insert(filled.end(), inserted.begin(), inserted.end());
            continue;
        }
        for (auto& word : line.words) word = ReplaceParameters(word, values);
        line.includedFrom = usedAt;
        ExpandDefinition(line.below, values, inserted, usedAt);
        filled.push_back(std::move(line));
    }
    lines = std::move(filled);
}

bool HasSlot(const std::vector<TemplateLine>& lines) {
    return std::any_of(lines.begin(), lines.end(),
                       [](auto& line) { return line.words[0] == "slot" || HasSlot(line.below); });
}

// Returns the parameters of a def and their defaults, from a word like "Purse(label,icon,press,w=208)".
std::map<std::string, std::string> ReadParameters(const std::string& signature) {
    std::map<std::string, std::string> parameters;
    auto bracket = signature.find('(');
    if (bracket == signature.npos) return parameters;
    std::string list = signature.substr(bracket + 1, signature.size() - bracket - 2);
    std::size_t start = 0;
    while (start < list.size()) {
        auto comma = std::min(list.find(',', start), list.size());
        std::string parameter = list.substr(start, comma - start);
        auto equals = parameter.find('=');
        std::string value = equals == parameter.npos ? "" : parameter.substr(equals + 1);
        std::erase(value, '"');
        parameters[parameter.substr(0, equals)] = value;
        start = comma + 1;
    }
    return parameters;
}

// Sets the parameters that a line with `use` gives, such as "w=208". Returns its other words.
std::vector<std::string> SetParameters(std::map<std::string, std::string>& parameters, const TemplateLine& use) {
    std::vector<std::string> others;
    for (std::size_t i = 2; i < use.words.size(); i++) {  // the first two are "use" and the def's name
        const std::string& word = use.words[i];
        const auto equals = word.find('=');
        auto parameter = equals == word.npos ? parameters.end() : parameters.find(word.substr(0, equals));
        if (parameter == parameters.end()) {
            others.push_back(word);
            continue;
        }
        parameter->second = word.substr(equals + 1);
        std::erase(parameter->second, '"');
    }
    return others;
}

}  // namespace

Ref<Node> TemplateBuilder::Build(const TemplateLine& definition) {
    const Kind* kind = FindLineKind(definition.words[0]);
    root = Node::Create(definition.words[1], Scenes::Shelf());
    if (!kind->inWorld) root->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    Apply(*root, {definition.words.begin() + 2, definition.words.end()}, definition, kind->inWorld);
    BuildLines(definition.below, *root);
    for (auto& request : bindings) Bind(request);
    for (auto& component : added) BindFieldsByName(component);
    for (auto& request : actions) ConnectAction(request);
    return root;
}

void TemplateBuilder::BuildLines(const std::vector<TemplateLine>& lines, Node& parent) {
    for (auto& line : lines) BuildLine(line, parent);
}

void TemplateBuilder::BuildLine(const TemplateLine& line, Node& parent) {
    const std::string& first = line.words[0];
    bool setsField = first[0] == '.', describesParent = first[0] == '+';
    if (setsField) return SetField(parent, first.substr(1), {line.words.begin() + 1, line.words.end()}, line);
    if (describesParent) return Apply(parent, line.words, line, !parent.IsWidget());
    if (first == "opt") return optionalFields[&parent].insert(line.words.begin() + 1, line.words.end());
    if (first == "use") return Use(line, parent);
    const Kind* kind = FindLineKind(first);
    if (!kind) return ReportError(line.Place(), "there is no kind \"" + first + "\"");
    bool named = line.words.size() > 1;
    Ref<Node> node = Node::Create(named ? line.words[1] : first, &parent);
    if (named && node->name[0] == '"') node->name.erase(0, 1);  // a name with blanks is quoted
    if (!kind->inWorld) node->SetRect({});
    for (auto component : kind->components) AddComponent(*node, component, line, Implied);
    if (named) Apply(*node, {line.words.begin() + 2, line.words.end()}, line, kind->inWorld);
    BuildLines(line.below, *node);
}

// Builds a line like `use Purse w=208`: inserts the lines below `def Purse(label,w=190)` with these parameters.
void TemplateBuilder::Use(const TemplateLine& line, Node& parent) {
    const std::string name = line.words.size() > 1 ? line.words[1] : "";
    auto found = parts.definitions.find(name);
    const bool isDef = !name.empty() && found != parts.definitions.end() && found->second.words[0] == "def";
    if (!isDef) return ReportError(line.Place(), "there is no def \"" + name + "\"");
    if (IsRecursive(line)) return;

    const TemplateLine& definition = found->second;
    auto parameters = ReadParameters(definition.words[1]);
    const Words wordsForFirstLine = SetParameters(parameters, line);
    auto lines = definition.below;
    if (!line.below.empty() && !HasSlot(lines))
        return ReportError(line.below[0].Place(), "the def " + name + " has no slot for this");
    ExpandDefinition(lines, parameters, line.below, std::make_shared<std::string>(line.Place()));
    if (!lines.empty()) lines[0].words.insert(lines[0].words.end(), wordsForFirstLine.begin(), wordsForFirstLine.end());
    depth++;
    BuildLines(lines, parent);
    depth--;
}

// Whether defs use each other without an end. Only the first line at which this shows is an error.
bool TemplateBuilder::IsRecursive(const TemplateLine& use) {
    constexpr int mostLevels = 20;  // of defs in defs
    if (depth > mostLevels && !hasRecursiveDefinition) {
        hasRecursiveDefinition = true;
        ReportError(use.FileAndLine(), "this def uses itself");
    }
    return hasRecursiveDefinition;
}

void TemplateBuilder::Apply(Node& node, const Words& words, const TemplateLine& line, bool inWorld) {
    for (auto& word : words)
        if (word[0] == '+') AddComponent(node, std::string_view(word).substr(1), line, Explicit);
    // Then the styles. The line's own words come last, so that they replace what a style sets.
    constexpr std::string_view stylePrefix = "style=";  // may stand before a style's name
    for (auto& word : words) {
        const bool hasPrefix = word.starts_with(stylePrefix);
        const std::string_view name = std::string_view(word).substr(hasPrefix ? stylePrefix.size() : 0);
        auto style = parts.styles.find(name);
        const bool isStyle = style != parts.styles.end();
        if (hasPrefix && !isStyle) ReportError(line.Place(), "there is no style \"" + std::string(name) + "\"");
        if (!isStyle) continue;
        const bool usesItself = !stylesBeingApplied.insert(style->first).second;
        if (usesItself) return ReportError(line.Place(), "the style " + style->first + " uses itself");
        Apply(node, style->second, line, inWorld);
        stylesBeingApplied.erase(style->first);
    }
    for (auto& word : words) {
        const bool isDoneAlready = word[0] == '+' || word.starts_with(stylePrefix) || parts.styles.count(word);
        if (!isDoneAlready) ApplyWord(node, word, line, inWorld);
    }
}

void TemplateBuilder::ApplyWord(Node& node, const std::string& word, const TemplateLine& line, bool inWorld) {
    if (word[0] == '"') return SetField(node, "text", {word}, line);
    if (word[0] == '=') return SetField(node, "sprite", {word.substr(1)}, line);
    if (word[0] == '@') return bindings.push_back({&node, word.substr(1), line.Place()});
    if (word[0] == '>') return actions.push_back({&node, word.substr(1), line.Place()});
    if (word == "off") return node.SetActive(false);
    if (word == "nohit") return SetField(node, "hit", {"false"}, line);
    const bool isNamedLayer = word.starts_with("layer=") && !std::isdigit(static_cast<unsigned char>(word[6]));
    if (isNamedLayer) return SetLayer(node, word.substr(6), line);
    if (ApplyPlacement(node, word, inWorld)) return;
    const auto equals = word.find('=');
    if (equals == word.npos || equals == 0) return ReportError(line.Place(), "\"" + word + "\" is not understood");
    const std::string name = word.substr(0, equals), value = word.substr(equals + 1);
    if (name == "canvas") return AddCanvas(node, value, line);
    SetField(node, name, {value}, line);
}

void TemplateBuilder::SetLayer(Node& node, const std::string& name, const TemplateLine& line) {
    try {
        node.layer = std::int8_t(World::Layer(name));
    } catch (const Failure& unknown) {
        ReportError(line.Place(), unknown.what());
    }
}

void TemplateBuilder::AddCanvas(Node& node, const std::string& order, const TemplateLine& line) {
    AddComponent(node, "Canvas", line, Implied);
    AddComponent(node, "Raycaster", line, Implied);
    SetField(node, "overrideSorting", {"true"}, line);
    SetField(node, "Canvas.order", {order}, line);  // names the class, because an Image has an `order`, too
}

// `margins`: left, bottom, right, top.
static void FillParent(Placement& place, const std::vector<float>& margins) {
    place.anchorMin = {0, 0};
    place.anchorMax = {1, 1};
    place.sizeDelta = {-margins[0] - margins[2], -margins[1] - margins[3]};
    place.anchoredPosition = {(margins[0] - margins[2]) / 2, (margins[1] - margins[3]) / 2};
}
// `numbers`: the height, then the margins left and right.
static void StretchAlongX(Placement& place, float edge, const std::vector<float>& numbers) {
    place.anchorMin = {0, edge};
    place.anchorMax = {1, edge};
    place.pivot = {.5f, edge};
    place.sizeDelta = {-numbers[1] - numbers[2], numbers[0]};
    place.anchoredPosition = {(numbers[1] - numbers[2]) / 2, 0};
}
// `numbers`: the width, then the margins below and above.
static void StretchAlongY(Placement& place, float edge, const std::vector<float>& numbers) {
    place.anchorMin = {edge, 0};
    place.anchorMax = {edge, 1};
    place.pivot = {edge, .5f};
    place.sizeDelta = {numbers[0], -numbers[1] - numbers[2]};
    place.anchoredPosition = {0, (numbers[1] - numbers[2]) / 2};
}

// Applies a word that only widgets have, such as "200x72", "tl" or "fill:8,8,8,8", whose numbers are `numbers`. Returns
// false for any other word.
static bool PlaceWidget(Placement& place, const std::string& word, const std::string& name,
                        const std::vector<float>& numbers) {
    constexpr float atStart = 0, atEnd = 1;  // left and right, or bottom and top
    if (auto size = Numbers(word, 'x'); size.size() == 2)
        place.sizeDelta = {size[0], size[1]};
    else if (auto corner = corners.find(word); corner != corners.end())
        place.anchorMin = place.anchorMax = place.pivot = corner->second;
    else if (name == "pivot")
        place.pivot = {numbers[0], numbers[1]};
    else if (name == "fill")
        FillParent(place, numbers);
    else if (name == "top" || name == "bottom")
        StretchAlongX(place, name == "top" ? atEnd : atStart, numbers);
    else if (name == "left" || name == "right")
        StretchAlongY(place, name == "right" ? atEnd : atStart, numbers);
    else
        return false;
    return true;
}

static void SetPosition(Node& node, const std::vector<float>& position, bool inWorld) {
    if (!inWorld) return node.SetAnchoredPosition({position[0], position[1]});
    const float z = position.size() > 2 ? position[2] : 0;
    node.SetLocalPosition({position[0], position[1], z});
}

// Applies a word that places a node, such as its size, position or anchors. Returns false for any other word.
bool TemplateBuilder::ApplyPlacement(Node& node, const std::string& word, bool inWorld) {
    const auto position = Numbers(word, ',');  // empty if the word is not like "12,-8"
    if (position.size() > 1) {
        SetPosition(node, position, inWorld);
        return true;
    }
    // Other words are like "scale:2,1".
    const auto colon = word.find_first_of(":=");
    const std::string name = word.substr(0, colon), value = colon == word.npos ? "" : word.substr(colon + 1);
    auto numbers = Numbers(value, ',');
    const bool isOneNumber = value.find(',') == value.npos;
    numbers.resize(std::max<std::size_t>(numbers.size(), 4));  // those that are missing are 0
    if (name == "tag")
        node.SetTag(value);
    else if (name == "layer")
        node.layer = std::int8_t(numbers[0]);
    else if (name == "scale" && isOneNumber)
        node.SetLocalScale({numbers[0], numbers[0], numbers[0]});
    else if (name == "scale")
        node.SetLocalScale({numbers[0], numbers[1], numbers[2] == 0 ? 1 : numbers[2]});
    else if (name == "turn")
        node.SetLocalRotation({0, 0, numbers[0]});
    else
        return !inWorld && ApplyWidgetPlacement(node, word, name, numbers);
    return true;
}

bool TemplateBuilder::ApplyWidgetPlacement(Node& node, const std::string& word, const std::string& name,
                                           const std::vector<float>& numbers) {
    if (name == "z") {
        const Vec3 at = node.LocalPosition();
        node.SetLocalPosition({at.x, at.y, numbers[0]});
        return true;
    }
    Placement place = node.Rect();
    const bool fillsParent = place.anchorMax == Vec2(1, 1) && place.anchorMin == Vec2();
    const bool isSize = Numbers(word, 'x').size() == 2;
    const bool isRoot = &node == root.Get();
    if (isRoot && isSize && fillsParent) place.anchorMin = place.anchorMax = {.5f, .5f};  // it no longer fills it
    if (!PlaceWidget(place, word, name, numbers)) return false;
    node.SetRect(place);
    return true;
}

void TemplateBuilder::AddComponent(Node& node, std::string_view name, const TemplateLine& line, Naming naming) {
    const ClassInfo* info = FindClass(name);
    if (!info) return ReportError(line.Place(), "there is no component class " + std::string(name));
    auto isThere = [&](auto& component) { return component->info == info; };
    if (naming == Implied && std::ranges::any_of(node.Components(), isThere)) return;
    added.push_back({node.Add(name), line.Place(), naming == Explicit});
}

bool TemplateBuilder::SetValue(const FieldType& type, void* field, const std::string& value) {
    std::string_view plain = value;
    if (plain.starts_with('"')) plain.remove_prefix(1);
    if (&type == &fieldType<Color>)
        if (auto color = parts.colors.find(plain); color != parts.colors.end()) plain = color->second;
    return type.parse && type.parse(field, plain);
}

void TemplateBuilder::SetField(Node& node, std::string_view name, const Words& values, const TemplateLine& line) {
    Slot slot = FindSlot(node, name);
    if (!slot.field || slot.component->node.Get() != &node)
        return ReportError(line.Place(), node.name + " has no field \"" + std::string(name) + "\"");
    bool fits = true;
    if (slot.type->kind == FieldType::Kind::List && slot.type->resize(slot.field, values.size())) {
        for (std::size_t i = 0; i < values.size(); i++)
            if (!SetValue(*slot.type->element, slot.type->at(slot.field, i), values[i])) fits = false;
    } else {
        std::string value;
        for (auto& word : values) value += (value.empty() ? "" : " ") + word;
        fits = SetValue(*slot.type, slot.field, value);
    }
    if (!fits)
        ReportError(line.Place(),
                    "\"" + (values.empty() ? "" : values[0]) + "\" does not fit the field " + std::string(name));
}

}  // namespace engine
