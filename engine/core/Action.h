// What a template lets a tap or a change of a control do: it calls an operation of a component by name.
#pragma once
#include <string>
#include <vector>

#include "engine/core/ClassInfo.h"

namespace engine {

struct Action {
    Ref<Component> on;
    std::string operation;
    std::vector<Value> arguments;
    int valueAt = -1;  // the index of the argument that is the control's own value ($value); -1: none

    void Run(const Value& value = {}) const;
};

// Runs a copy of the list in order, as an action may destroy the control. A failure ends only its own action.
void RunActions(const std::vector<Action>& actions, const Value& value = {});

// Functions that code adds for an event, such as a tap. A control runs the actions of its template first.
template <class... Values>
class Event {
public:
    using Listener = std::function<void(Values...)>;
    void Add(Listener listener) { listeners.push_back(std::move(listener)); }
    void Clear() { listeners.clear(); }  // removes only these functions; the template's actions stay
    int Count() const { return int(listeners.size()); }
    void Run(Values... values) const {
        auto now = listeners;
        for (auto& listener : now) Guard("listener", [&] { listener(values...); });
    }

private:
    std::vector<Listener> listeners;
};

template <>
struct FieldTraits<std::vector<Value>> {  // copied with the component, but never parsed or stored
    static constexpr FieldType Make() { return detail::MakeFieldType<std::vector<Value>>(FieldType::Kind::Value); }
};

}  // namespace engine
