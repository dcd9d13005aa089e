#include "game/core/runtime/CoroutineHandler.h"

FIELDS(SingletonParent, Component)
FIELDS(CoroutineHandler, Component)
FIELDS(CoroutineProccessor, SingletonParent)

Ref<CoroutineHandler> CoroutineHandler::Instance() {
    if (!_instance) _instance = Node::Create("CoroutineHandler")->Add<CoroutineHandler>();
    return _instance;
}

Ref<CoroutineProccessor> CoroutineProccessor::Instance() {
    if (!_instance) _instance = Node::Create("CoroutineProccessor")->Add<CoroutineProccessor>();
    return _instance;
}

void CoroutineProccessor::AddCoroutine(Task task) {
    m_Coroutines.push_back(std::move(task));
    if (!m_IsRunning) StartTask(Run());
}

Task CoroutineProccessor::Run() {
    m_IsRunning = true;
    while (!m_Coroutines.empty()) {
        Task next = std::move(m_Coroutines.front());
        m_Coroutines.pop_front();
        TaskHandle running = StartTask(std::move(next));
        try {
            co_await running;
        } catch (const std::exception& failure) {
            LogError(std::string("a queued task: ") + failure.what());
        }
    }
    m_IsRunning = false;
}
