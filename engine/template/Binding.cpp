// Connects the fields of components to the widgets of a .ui template, and taps and changes to operations.
#include <charconv>

#include "engine/template/Builder.h"

namespace engine {

// --- Fields by their path

static const Field* FindOwnField(const ClassInfo& info, std::string_view name) {
    const Field* found = nullptr;
    for (auto& own : info.fields)
        if (own.name == name) found = &own;
    return found;
}

// Moves `slot` from a field to what `rest` names in it, such as "[2].inner"; false if that does not exist. A list grows
// until it has the index.
bool TemplateBuilder::Follow(Slot& slot, std::string_view rest) {
    while (!rest.empty()) {
        const bool exists = rest[0] == '[' ? FollowIndex(slot, rest) : FollowInnerField(slot, rest);
        if (!exists) return false;
    }
    return true;
}

// Moves `slot` from a list to one of its items, and removes the index, such as "[2]", from `rest`.
bool TemplateBuilder::FollowIndex(Slot& slot, std::string_view& rest) {
    const auto index = std::size_t(std::atoi(rest.data() + 1));
    const std::size_t close = std::min(rest.find(']'), rest.size() - 1);  // the end, if there is none
    rest.remove_prefix(close + 1);
    const FieldType& list = *slot.type;
    if (list.kind != FieldType::Kind::List) return false;
    const bool hasIndex = list.count(slot.field) > index || list.resize(slot.field, index + 1);
    if (!hasIndex) return false;
    slot.field = list.at(slot.field, index);
    slot.type = list.element;
    return true;
}

// Moves `slot` from a record to one of its fields, and removes the field's name, such as ".inner", from `rest`.
bool TemplateBuilder::FollowInnerField(Slot& slot, std::string_view& rest) {
    rest.remove_prefix(1);
    const std::string_view name = rest.substr(0, rest.find_first_of("[."));
    const Field* inner = slot.type->record ? slot.type->record->FindField(name) : nullptr;
    if (!inner) return false;
    slot.field = inner->In(slot.field);
    slot.type = inner->type;
    rest.remove_prefix(name.size());
    return true;
}

// Finds "field", "field[2]", "Component.field" or "field[2].inner" on the nearest node, from `from` upwards.
TemplateBuilder::Slot TemplateBuilder::FindSlot(Node& from, std::string_view path) {
    const auto dot = path.find('.');
    const ClassInfo* wanted = dot == path.npos ? nullptr : FindClass(path.substr(0, dot));  // null if it names none
    if (wanted) path.remove_prefix(dot + 1);
    for (Ref<Node> at = &from; at.StillExists() && at != Scenes::Shelf(); at = at->Parent())
        if (Slot slot = FindSlotOn(*at, path, wanted); slot.field) return slot;
    if (!wanted) return {};
    for (auto& component : root->GetAllInChildren<Component>(true))  // a named component may also be elsewhere
        if (component->info->Is(*wanted))
            if (Slot slot = FindSlotOn(*component->node, path, wanted); slot.field) return slot;
    return {};
}

// Looks only at this node's components: at those of the wanted class, or at all if that is null.
TemplateBuilder::Slot TemplateBuilder::FindSlotOn(const Node& node, std::string_view path, const ClassInfo* wanted) {
    const std::string_view first = path.substr(0, path.find_first_of("[."));
    for (auto& component : node.Components()) {
        if (wanted && !component->info->Is(*wanted)) continue;
        for (auto* info = component->info; info; info = info->base) {
            const Field* field = FindOwnField(*info, first);
            if (!field) continue;
            Slot slot{component.get(), field->type, field->In(info->fieldOffsetBase(component.get()))};
            const bool exists = Follow(slot, path.substr(first.size()));
            return exists ? slot : Slot();
        }
    }
    return {};
}

// --- Widgets into fields

bool TemplateBuilder::BindField(const FieldType& type, void* field, Node& widget) {
    return type.kind == FieldType::Kind::Object && type.bind(field, widget);
}

void TemplateBuilder::Bind(const Request& request) {
    std::string path = request.word;
    bool toChildren = path.ends_with('*');
    if (toChildren) path.pop_back();
    // The field is mostly one of a component above the widget. Only if there is none, the widget's own ones count.
    Ref<Node> above = request.at->Parent();
    Slot slot = above != Scenes::Shelf() ? FindSlot(*above, path) : Slot();
    if (!slot.field) slot = FindSlot(*request.at, path);
    if (!slot.field) return ReportError(request.place, "no component has a field \"" + path + "\"");
    if (slot.type->kind == FieldType::Kind::List) return BindList(request, path, slot, toChildren);
    bool isBound = !bound.insert(slot.field).second;
    if (isBound) return ReportError(request.place, path + " is bound twice");
    if (!BindField(*slot.type, slot.field, *request.at))
        ReportError(request.place, request.at->name + " does not fit the field " + path);
}

// Binds a list to the widgets below this one, or adds this widget to it: several widgets may name the same list.
void TemplateBuilder::BindList(const Request& request, const std::string& path, const Slot& list, bool toChildren) {
    const FieldType& type = *list.type;
    bool isBound = !bound.insert(list.field).second;
    if (toChildren && isBound) return ReportError(request.place, path + " is bound twice");
    std::vector<Node*> widgets{request.at.Get()};
    if (toChildren) widgets = request.at->Children();
    std::size_t next = toChildren ? 0 : type.count(list.field);
    for (Node* widget : widgets) {
        if (!type.resize(list.field, next + 1)) return ReportError(request.place, path + " has no room for so many");
        if (!BindField(*type.element, type.at(list.field, next), *widget))
            return ReportError(request.place, widget->name + " does not fit the list " + path);
        next++;
    }
}

// Binds a field to a widget, or a list to all widgets directly below it.
bool TemplateBuilder::BindFieldOrList(const FieldType& type, void* field, Node& widget) {
    if (type.kind != FieldType::Kind::List) return BindField(type, field, widget);
    auto& children = widget.Children();
    bool fits = type.resize(field, children.size());
    for (std::size_t i = 0; i < children.size() && fits; i++)
        fits = BindField(*type.element, type.at(field, i), *children[std::int64_t(i)]);
    return fits;
}

// Binds a field to the only component of its class among `all`, leaving out the field's own component. Returns false if
// there is none, or more than one.
static bool BindOnlyComponent(const FieldType& type, void* field, const List<Ref<Component>>& all,
                              const Ref<Component>& own) {
    bool takesAnyWidget = type.bind == fieldType<Ref<Node>>.bind;
    if (type.kind == FieldType::Kind::List || takesAnyWidget) return false;
    Node* only = nullptr;
    int count = 0;
    for (auto& component : all) {
        if (component == own || component->node.Get() == only) continue;
        if (!type.bind(field, *component->node)) continue;  // binding is the way to try it
        only = component->node.Get();
        count++;
    }
    type.clear(field);  // of the tries
    return count == 1 && type.bind(field, *only);
}

static bool RefersToObjects(const FieldType& type) {
    const FieldType& single = type.kind == FieldType::Kind::List ? *type.element : type;
    return single.kind == FieldType::Kind::Object;
}
static Ref<Node> FindBelow(const Node& home, std::string_view name) {
    for (Node* child : home.Children())
        if (Ref<Node> found = child->FindInTree(name)) return found;
    return {};
}

// Binds fields that no "@" names: to the widget of that name below the component, else to the only component of the
// field's class in the template.
void TemplateBuilder::BindFieldsByName(const AddedComponent& added) {
    const auto all = root->GetAllInChildren<Component>(true);
    for (auto* info = added.component->info; info; info = info->base)
        for (auto& field : info->fields) {
            void* address = field.In(info->fieldOffsetBase(added.component.Get()));
            if (RefersToObjects(*field.type) && !IsBound(*field.type, address))
                BindFieldByName(added, field, address, all);
        }
}

bool TemplateBuilder::IsBound(const FieldType& type, void* field) const {
    const bool isFilledList = type.kind == FieldType::Kind::List && type.count(field) > 0;
    const bool areItemsBound = isFilledList && bound.contains(type.at(field, 0));
    return areItemsBound || bound.contains(field);
}
bool TemplateBuilder::IsOptional(Node& home, std::string_view field) const {
    auto marked = optionalFields.find(&home);
    return marked != optionalFields.end() && marked->second.contains(std::string(field));
}

void TemplateBuilder::BindFieldByName(const AddedComponent& added, const Field& field, void* address,
                                      const List<Ref<Component>>& all) {
    Node& home = *added.component->node;
    if (Ref<Node> widget = FindBelow(home, field.name)) {
        const bool fits = BindFieldOrList(*field.type, address, *widget);
        if (!fits) ReportError(added.place, widget->name + " does not fit the field of that name");
        return;
    }
    const bool isBound = BindOnlyComponent(*field.type, address, all, added.component);
    const bool mustBeBound = added.isExplicit && !IsOptional(home, field.name);
    if (!isBound && mustBeBound)
        ReportError(added.place,
                    std::string(added.component->info->name) + "." + std::string(field.name) + " is bound to nothing");
}

// --- Taps and changes to operations

static Value ReadArgument(std::string word, Node& control) {
    if (word[0] == '"') return word.substr(1, word.size() - 2);
    if (word == "$self") return Ref<Node>(&control);
    if (word == "true" || word == "false") return word == "true";
    float number;
    const char* end = word.data() + word.size();
    if (auto read = std::from_chars(word.data(), end, number); read.ec != std::errc() || read.ptr != end) return word;
    if (word.find('.') == word.npos) return ToInt(number);
    return number;
}

// Splits the arguments of an action, such as `1,"a,b",$value`.
static std::vector<std::string> SplitArguments(std::string_view list) {
    std::vector<std::string> arguments;
    while (!list.empty()) {
        std::size_t closingQuote = list[0] == '"' ? list.find('"', 1) : list.npos;
        std::size_t end = closingQuote == list.npos ? std::min(list.find(','), list.size()) : closingQuote + 1;
        arguments.emplace_back(list.substr(0, end));
        list.remove_prefix(std::min(end + 1, list.size()));  // with the comma
    }
    return arguments;
}

// Adds the arguments of a word like "OnTap(1)" or "OnTap($value)".
static void ReadArguments(std::string_view word, Node& control, Action& action) {
    auto bracket = word.find('(');
    if (bracket == word.npos) return;
    for (auto& argument : SplitArguments(word.substr(bracket + 1, word.size() - bracket - 2))) {
        bool isControlsValue = argument == "$value";  // known only when the control is used
        if (isControlsValue) action.valueAt = int(action.arguments.size());
        action.arguments.push_back(ReadArgument(isControlsValue ? "0" : argument, control));
    }
}

// Finds the component of this node that the action calls, and returns its operation.
static const Operation* FindReceiverOn(const Node& node, const ClassInfo* wanted, Action& action) {
    for (auto& component : node.Components()) {
        if (wanted && !component->info->Is(*wanted)) continue;
        const auto* operation = component->info->FindOperation(action.operation, int(action.arguments.size()));
        if (!operation) continue;
        action.on = component.get();
        return operation;
    }
    return nullptr;
}
// The nearest component counts, from the control upwards, and else the first one in the template.
const Operation* TemplateBuilder::FindReceiver(Action& action, const ClassInfo* wanted, Ref<Node> control) const {
    for (Ref<Node> at = control; at.StillExists() && at != Scenes::Shelf(); at = at->Parent())
        if (auto* operation = FindReceiverOn(*at, wanted, action)) return operation;
    for (auto& component : root->GetAllInChildren<Component>(true))
        if (auto* operation = FindReceiverOn(*component->node, wanted, action)) return operation;
    return nullptr;
}

// Lets a tap on a control, or its change, call what a word like ">OnTap", ">OnTap(1)" or ">LampRow.OnTap($value)"
// names.
void TemplateBuilder::ConnectAction(const Request& request) {
    const std::string& word = request.word;
    const std::string path = word.substr(0, word.find('('));
    const auto dot = path.find('.');
    const bool namesClass = dot != path.npos;
    const ClassInfo* wantedClass = namesClass ? FindClass(path.substr(0, dot)) : nullptr;
    if (namesClass && !wantedClass)
        return ReportError(request.place, "there is no component class " + path.substr(0, dot));

    Action action;
    action.operation = namesClass ? path.substr(dot + 1) : path;
    ReadArguments(word, *request.at, action);
    const Operation* operation = FindReceiver(action, wantedClass, request.at);
    if (!operation) return ReportError(request.place, "nothing lists an operation " + word);
    const bool areArgumentsKnown = action.valueAt < 0;  // otherwise one of them is the control's value
    if (areArgumentsKnown && !operation->fits(action.arguments))
        return ReportError(request.place, "the arguments do not fit " + word);
    AddAction(request, std::move(action));
}

void TemplateBuilder::AddAction(const Request& request, Action action) {
    const Slot slot = FindSlot(*request.at, "actions");  // the list that a button and other controls have
    const bool isControl =
        slot.field && slot.component->node == request.at && slot.type == &fieldType<std::vector<Action>>;
    if (!isControl) return ReportError(request.place, request.at->name + " is nothing that can be tapped or changed");
    static_cast<std::vector<Action>*>(slot.field)->push_back(std::move(action));
}

}  // namespace engine
