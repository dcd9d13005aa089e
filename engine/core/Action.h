// What a template says that a tap or a change does: an operation of a component, by name.
#pragma once
#include <string>
#include <vector>

#include "engine/core/ClassInfo.h"

namespace engine {

struct Action {
    Ref<Component> on;
    std::string operation;
    std::vector<Value> arguments;
    int valueAt = -1;  // which argument is the control's own value, if one is

    void Run(const Value& value = {}) const;
};

// Runs them in order over a snapshot, as one may destroy the control. A failure ends only its own action.
void RunAll(const std::vector<Action>& actions, const Value& value = {});

// A sender of actions and its code-added listeners; the template's run first.
template <class... Values>
class Event {
public:
    using Listener = std::function<void(Values...)>;
    void Add(Listener listener) { listeners.push_back(std::move(listener)); }
    void Clear() { listeners.clear(); }  // not the template's
    int Count() const { return int(listeners.size()); }
    void Run(Values... values) const {
        auto now = listeners;
        for (auto& listener : now) Guard("listener", [&] { listener(values...); });
    }

private:
    std::vector<Listener> listeners;
};

template <>
struct FieldTraits<std::vector<Value>> {  // only copied
    static constexpr FieldType Make() { return detail::MakeFieldType<std::vector<Value>>(FieldType::Kind::Value); }
};

}  // namespace engine
