#include "engine/core/Action.h"

#include "engine/core/Node.h"

namespace engine {

RECORD(Action, on, operation, arguments, valueAt)

void Action::Run(const Value& value) const {
    std::vector<Value> given = arguments;
    if (valueAt >= 0) given.at(std::size_t(valueAt)) = value;
    on->Call(operation, given);
}

void RunActions(const std::vector<Action>& actions, const Value& value) {
    auto now = actions;
    for (auto& action : now) Guard("action " + action.operation, [&] { action.Run(value); });
}

}  // namespace engine
