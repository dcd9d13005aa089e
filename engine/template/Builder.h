// Turns the lines of one definition in a .ui template into nodes and components.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Action.h"
#include "engine/core/Node.h"
#include "engine/template/Lines.h"

namespace engine {

// What the .ui files define, for use in every definition.
struct TemplateLibrary {
    std::map<std::string, TemplateLine, std::less<>> definitions;         // panels, scenes, objects, defs
    std::map<std::string, std::vector<std::string>, std::less<>> styles;  // the words that a style stands for
    std::map<std::string, std::string, std::less<>> colors;
};

class TemplateBuilder {
public:
    TemplateBuilder(const TemplateLibrary& parts, List<std::string>& errors) : parts(parts), errors(errors) {}
    Ref<Node> Build(const TemplateLine& definition);

private:
    using Words = std::vector<std::string>;
    struct AddedComponent {  // a component that the text names, whose fields must be bound
        Ref<Component> component;
        std::string place;
        bool isExplicit;  // named with "+": an unbound field is an error
    };
    // A binding ("@field") or an action (">Operation") that is connected when all widgets are there.
    struct Request {
        Ref<Node> at;
        std::string word, place;
    };
    struct Slot {  // where a component's field is in memory
        Ref<Component> component;
        const FieldType* type = nullptr;
        void* field = nullptr;
    };

    void BuildLines(const std::vector<TemplateLine>& lines, Node& parent);
    void BuildLine(const TemplateLine& line, Node& parent);
    void Use(const TemplateLine& line, Node& parent);
    bool IsRecursive(const TemplateLine& use);
    void Apply(Node& node, const Words& words, const TemplateLine& line, bool inWorld);
    bool ApplyPlacement(Node& node, const std::string& word, bool inWorld);
    bool ApplyWidgetPlacement(Node& node, const std::string& word, const std::string& name,
                              const std::vector<float>& numbers);
    void ApplyWord(Node& node, const std::string& word, const TemplateLine& line, bool inWorld);
    void SetLayer(Node& node, const std::string& name, const TemplateLine& line);
    void AddCanvas(Node& node, const std::string& order, const TemplateLine& line);
    enum Naming { Implied, Explicit };  // by the line's kind, or with "+"
    void AddComponent(Node& node, std::string_view name, const TemplateLine& line, Naming naming);
    void SetField(Node& node, std::string_view name, const Words& values, const TemplateLine& line);
    bool SetValue(const FieldType& type, void* field, const std::string& value);

    void Bind(const Request& request);
    void BindList(const Request& request, const std::string& path, const Slot& list, bool toChildren);
    Slot FindSlot(Node& from, std::string_view path);
    static Slot FindSlotOn(const Node& node, std::string_view path, const ClassInfo* wanted);
    static bool Follow(Slot& slot, std::string_view rest);
    static bool FollowIndex(Slot& slot, std::string_view& rest);
    static bool FollowInnerField(Slot& slot, std::string_view& rest);
    bool BindField(const FieldType& type, void* field, Node& widget);
    bool BindFieldOrList(const FieldType& type, void* field, Node& widget);
    void BindFieldsByName(const AddedComponent& added);
    void BindFieldByName(const AddedComponent& added, const Field& field, void* address,
                         const List<Ref<Component>>& all);
    bool IsBound(const FieldType& type, void* field) const;
    bool IsOptional(Node& home, std::string_view field) const;
    void ConnectAction(const Request& request);
    void AddAction(const Request& request, Action action);
    const Operation* FindReceiver(Action& action, const ClassInfo* wanted, Ref<Node> control) const;
    void ReportError(const std::string& place, const std::string& what) { errors.push_back(place + ": " + what); }

    const TemplateLibrary& parts;
    List<std::string>& errors;
    Ref<Node> root;
    std::vector<AddedComponent> added;
    std::vector<Request> bindings, actions;
    std::set<void*> bound;
    std::map<Node*, std::set<std::string>> optionalFields;
    std::set<std::string> stylesBeingApplied;
    int depth = 0;
    bool hasRecursiveDefinition = false;  // a def uses itself: then no further def is expanded
};

}  // namespace engine
