// An action that a .ui template attaches to a control: a tap or a change of the control calls an operation of a
// component by its name.
#pragma once
#include <string>
#include <vector>

#include "engine/core/ClassInfo.h"

namespace engine {

struct Action {
    Ref<Component> on;
    std::string operation;
    std::vector<Value> arguments;
    // The index of the argument that the control's value replaces ($value in the .ui template); -1: no argument.
    int valueAt = -1;

    void Run(const Value& value = {}) const;
};

// Runs the actions in order. They are copied first, because an action may destroy the control that owns the list. If
// one throws, the others still run.
void RunActions(const std::vector<Action>& actions, const Value& value = {});

// C++ functions that are called at an event, such as a tap. A control runs the actions of its .ui template first.
template <class... Values>
class Event {
public:
    using Listener = std::function<void(Values...)>;
    void Add(Listener listener) { listeners.push_back(std::move(listener)); }
    void Clear() { listeners.clear(); }  // removes only these functions; the actions of the .ui template stay
    int Count() const { return int(listeners.size()); }
    void Run(Values... values) const {
        auto now = listeners;
        for (auto& listener : now) Guard("listener", [&] { listener(values...); });
    }

private:
    std::vector<Listener> listeners;
};

template <>
// Copied with the component, but never read from a .ui template or written to JSON.
struct FieldTraits<std::vector<Value>> {
    static constexpr FieldType Make() { return detail::MakeFieldType<std::vector<Value>>(FieldType::Kind::Value); }
};

}  // namespace engine
