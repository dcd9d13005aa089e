#include "game/core/older/ScriptManager.h"

ScriptManager& ScriptManager::Instance() {
    static auto& instance = *new ScriptManager;
    return instance;
}

static void AddOncePerClass(auto& list, auto call) {
    if (std::ranges::none_of(list, [&](auto& one) { return one.m_ClassType == call.m_ClassType; }))
        list.Add(std::move(call));
}
void ScriptManager::Add(CallType when, std::string_view classType, std::function<void()> action) {
    AddOncePerClass(m_Actions, CallBack<std::function<void()>>{when, std::string(classType), std::move(action)});
}
void ScriptManager::AddTask(CallType when, std::string_view classType, std::function<Task()> task) {
    AddOncePerClass(m_Coroutine, CallBack<std::function<Task()>>{when, std::string(classType), std::move(task)});
}

bool ScriptManager::Sort(const List<std::string>& classes) {
    if (classes.empty()) return false;
    auto place = [&](const auto& call) {
        int index = classes.IndexOf(call.m_ClassType);
        return index < 0 ? classes.Count() - 1 : index;
    };
    std::ranges::stable_sort(m_Actions, {}, place);
    std::ranges::stable_sort(m_Coroutine, {}, place);
    return true;
}

Task ScriptManager::Start() {
    for (CallType when : {CallType::Begin, CallType::Init}) {
        for (auto& call : m_Actions)
            if (call.m_CallType == when) call.m_Func();
        auto tasks = m_Coroutine;  // a copy, as the tasks may add others
        for (auto& call : tasks)
            if (call.m_CallType == when) co_await call.m_Func();
    }
}
